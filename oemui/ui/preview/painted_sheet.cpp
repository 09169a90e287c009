/*
 * Builds the list of figures for one sheet and draws nothing itself: drawSheet passes one Scene
 * through the steps, and they add to its picture. Later figures cover earlier ones, so the order
 * of the steps is the order of the layers, from the back covers to the front covers. The mirror
 * stands between pages and marks because it turns over what came before it, so the marks keep
 * their sides.
 */
#include "preview/painted_sheet.h"

#include "preview/colours.h"
#include "preview/marks.h"
#include "preview/special_pages.h"

namespace preview {
namespace {

/// These are shown without the document's pages.
bool showsFoldsOnly(int foldCode) {
    return foldCode == SheetFold::ThirdsOutward || foldCode == SheetFold::ZFold ||
           foldCode == SheetFold::HalfOutward;
}

bool isOnOtherPaper(const PreviewSettings& settings) {
    return settings.printOnOtherPaper && (settings.documentPaper.cx != settings.outputPaper.cx ||
                                          settings.documentPaper.cy != settings.outputPaper.cy);
}

/// What the printer's margins cut off fades.
void addClippingMargins(const Scene& scene, const RECT& cell) {
    constexpr LONG kSide = 3, kEnd = 7;
    // A cell from 0, 0 to 100, 140 keeps 3, 7 to 97, 133 clear, and the band around that fades to
    // white.
    const RECT inside = {cell.left + kSide, cell.top + kEnd, cell.right - kSide, cell.bottom - kEnd};
    fadeBetween(scene.picture, cell, inside, kWhite);
    scene.add(Box{inside, {}, Pen{kBlack, 1, true}});
}

void addPage(const Scene& scene, const PageCell& given) {
    const PreviewSettings& settings = scene.settings;
    const SheetLayout& layout = scene.layout;
    const bool several = layout.cells.size() > 1;
    if (isOnOtherPaper(settings)) {
        scene.add(Box{given.area, {}, Pen{kGrey, 1, true}});
        scene.add(Box{layout.sheet, {}, Pen{}});
    }
    if (settings.pageBorders && several && !settings.booklet)
        scene.add(Box{given.area, {}, Pen{inked(settings, kBlack)}});
    // A single page on its own paper may use the whole sheet, any other only that part of its cell
    // which lies on the sheet. One pixel less on each side keeps the outlines drawn before from
    // being painted over.
    RECT visible = layout.sheet;
    if (several || settings.printOnOtherPaper) IntersectRect(&visible, &given.area, &layout.sheet);
    scene.add(Clip{shrunk(visible, 1)});
    PageCell cell = given;
    if (settings.envelope)
        addEnvelope(scene, cell.area);
    else
        addPageContent(scene, cell);
    // The page number and the margins below go by the cell that the watermark gives back.
    if (settings.spoolingMode == kAllLayoutFunctions &&
        (!settings.watermark.firstPageOnly || cell.number == 1))
        cell.area = addWatermark(scene, cell.area);
    if (several && !settings.booklet) addPageNumber(scene, cell.area, cell.number);
    // Lifts the limit, which would otherwise hold for the margins and for the pages that follow.
    scene.add(Clip{});
    if (settings.largeFormat && settings.printWithMargins && settings.marginLayout == MarginLayout::Clip)
        addClippingMargins(scene, cell.area);
}

void addPages(const Scene& scene) {
    const PreviewSettings& settings = scene.settings;
    const SheetLayout& layout = scene.layout;
    if (!settings.banner && settings.foldCode != SheetFold::ZFold)
        scene.add(Box{layout.sheet, kWhite, Pen{}});
    if (settings.banner) {
        addBanner(scene);
    } else if (!showsFoldsOnly(settings.foldCode)) {
        for (const PageCell& cell : layout.cells)
            if (widthOf(cell.area) > 0 && heightOf(cell.area) > 0) addPage(scene, cell);
    }
    const bool oneSided = settings.duplex == DMDUP_SIMPLEX;
    if (settings.poster && layout.cells.size() == 1 && oneSided) addPosterTiles(scene);
}

void addMarks(const Scene& scene) {
    const PreviewSettings& settings = scene.settings;
    const bool twoSided = settings.duplex != DMDUP_SIMPLEX;
    if (settings.booklet)
        addBookletFold(scene);
    else if (twoSided && !(settings.stapleCode && settings.punchEdge && settings.foldCode))
        addBindingRings(scene);
    if (twoSided || settings.booklet) addFlipPicture(scene);
    // A staple in the corner comes after the punch holes and so lies over them; elsewhere the
    // holes come last.
    const bool inCorner = hasStapleInCorner(settings);
    if (!inCorner) addStaples(scene);
    addPunchHoles(scene);
    if (inCorner) addStaples(scene);
    addFolds(scene);
}

}  // namespace

Picture drawSheet(const PreviewSettings& settings, const SheetLayout& layout) {
    Picture picture;
    const Scene scene{settings, layout, picture};
    if (layout.empty()) return picture;
    addBackCovers(scene);
    addPages(scene);
    if (settings.mirror) scene.add(Mirror{settings.banner ? layout.page : layout.sheet});
    addMarks(scene);
    addFrontCovers(scene);
    return picture;
}

}  // namespace preview
