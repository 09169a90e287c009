/*
 * Takes one page from its computed cell to the spool: the rectangle is adapted to the preview's
 * resolution, turned, scaled and clipped, then the layout is sent to the driver and the page is
 * played. The steps share document, clip, border and turned, and each reads what the earlier ones
 * left there, so their order matters. The world transform is shared as well: every setTransform
 * replaces the one before, so the last step that sets it decides. A failure to set it ends the
 * pass with PassEnded. The upright transform is restored once the page has been played.
 */
#include "placement/page_placer.h"

#include <utility>

namespace {

// Cuts towards zero; a caller that wants the nearest pixel adds 0.5 to a positive value first.
LONG truncated(double value) {
    return static_cast<LONG>(value);
}

constexpr XFORM kUpright = {1, 0, 0, 1, 0, 0};

}  // namespace

void CPagePlacer::PlacePage(const PlacedPage& page) {
    if (job.HasDriverArea() || job.settings.secondAreaWord || job.settings.printableAreaMode == 2) {
        job.layout.pageCount = static_cast<std::int32_t>(job.PageCount());
        job.layout.cells[page.position].orientation = page.devmode->dmOrientation;
    }
    // Both are optional and belong to a single page, so what the page before left must not crop or
    // frame this one.
    border.reset();
    clip.reset();
    ComputeCell(page);
    rescaleForPreview();
    turn(page);
    applyScale(page);
    // With several pages on a side the cell itself is the limit, whatever clip the steps before
    // have set.
    if (job.placedPerSide != 1) clip = document;
    RecordCell(page);
    if (!job.settings.oddPagesSpecial || page.number % 2 == 0) fitImageBox();
    centreImageBox();
    // Sets job.layout.lastSheet, so it has to come before the layout escape. A poster's mark is
    // taken back here and paid by playPosterTiles.
    markLastSheet(page.number);
    // Of a poster only the last tile is the last sheet.
    if (job.settings.posterOn && std::exchange(job.layout.lastSheet, 0)) job.lastMarkOwed = true;
    job.SendEscape(escape::kSheetLayout);
    // Swaps edges of document, so it comes after RecordCell has copied the rectangle into the
    // layout.
    if (job.settings.useTargetGeometry) turnToTarget(page);
    play(page);
    setTransform(kUpright);
}

// Replaces the world transform and doesn't combine it with the current one. A caller that needs
// both a turn and a scale must put them into one matrix.
void CPagePlacer::setTransform(const XFORM& transform) {
    if (!SetWorldTransform(context, &transform)) throw PassEnded();
}

void CPagePlacer::rescaleForPreview() {
    if (job.settings.deviceMode != kPlotterLanguage || !job.InPreviewPass() || job.settings.noRescale) return;
    // dmPrintQuality is negative when it names a quality level instead of dots per inch; the
    // device's own resolution stands in then.
    const int printed =
        job.jobDevmode->dmPrintQuality > 0 ? job.jobDevmode->dmPrintQuality : caps(LOGPIXELSX);
    if (job.settings.renderResolution <= 0 || printed <= 0) return;
    const double scale = static_cast<double>(job.settings.renderResolution) / printed;
    const auto rescale = [&](RECT& area, double rounding) {
        for (LONG RECT::*edge : {&RECT::left, &RECT::top, &RECT::right, &RECT::bottom})
            area.*edge = truncated(area.*edge * scale + rounding);
    };
    // Document edges are rounded and border edges cut. From 600 to 300 dots per inch, an edge at
    // 101 becomes 51 in the document but 50 in the border.
    rescale(document, 0.5);
    if (border) rescale(*border, 0);
    clip = document;
}

void CPagePlacer::turn(const PlacedPage& page) {
    // Kept from before the flip below, because both decisions on direction depend on how the cell
    // lay, not on how this page will.
    const bool lay = turned;
    const bool upsideDown =
        page.rotation == Rotation::HalfTurn || (lay && page.rotation == Rotation::OtherQuarter);
    // It would be squeezed into a cell of the others' shape; its text runs upwards beside theirs.
    if (page.otherOrientation) turned = !turned;
    // A page that lay and now stands gets its half turn when upsideDown is false. One that stood
    // all along gets it when upsideDown is true.
    if (turned)
        setQuarterTurn(upsideDown);
    else if (upsideDown != lay)
        setHalfTurn();
}

/// The page then lies between 0, 0 and its own extents.
void CPagePlacer::setQuarterTurn(bool otherWay) {
    // For a document from 100, 200 to 500, 800 the usual turn puts the page's 0, 0 at 100, 800 and
    // its far corner 600, 400 at 500, 200. play must therefore pass a rectangle that starts at 0,
    // 0 with the two extents exchanged.
    const auto left = static_cast<FLOAT>(document.left), top = static_cast<FLOAT>(document.top);
    const auto right = static_cast<FLOAT>(document.right), bottom = static_cast<FLOAT>(document.bottom);
    setTransform(otherWay ? XFORM{0, 1, -1, 0, right, top} : XFORM{0, -1, 1, 0, left, bottom});
}

namespace {

/// Just short of a half turn, which devices would take for mirrored text.
constexpr FLOAT kCosine = -0.99999845F, kSine = 0.0017453284F;

}  // namespace

void CPagePlacer::setHalfTurn() {
    // The sums of opposite edges make the page turn about its own middle: what was at left comes
    // to lie at right. The small sine shifts a point by about 9 pixels over a length of 5000.
    setTransform({kCosine, kSine, -kSine, kCosine, static_cast<FLOAT>(document.left + document.right),
                  static_cast<FLOAT>(document.top + document.bottom)});
}

void CPagePlacer::applyScale(const PlacedPage& page) {
    if (job.settings.deviceMode == kPostScript || !job.ScalesPages()) return;
    const double scale = job.settings.scalePercent / 100.0;
    if (job.settings.devmodeLayout) {
        // The paper has been scaled. Where the device couldn't take all of it, the page keeps its width.
        constexpr int kTenthsPerInch = 254;
        // Taken before the right edge may move, so the clip keeps the width that the device
        // accepted.
        clip = document;
        const bool rendered =
            job.settings.deviceMode == kPlotterLanguage && job.InPreviewPass() && !job.settings.noRescale;
        // The wanted width is in tenths of a millimetre: 2540 are 10 inches, or 6000 pixels at 600
        // dots per inch. A rendered preview counts in its own resolution.
        if (job.paperWidthClamped)
            document.right = job.wantedPaperWidth / kTenthsPerInch *
                             (rendered ? job.settings.renderResolution : caps(LOGPIXELSX));
        return;
    }
    const auto factor = static_cast<FLOAT>(scale);
    if (page.rotation == Rotation::HalfTurn) {
        // Turn and scale go into one matrix, as this call replaces the half turn set earlier. At
        // 50 percent a page from 0 to 1000 ends up between 500 and 1000, which is where the clip
        // begins.
        setTransform({kCosine * factor, kSine * factor, -kSine * factor, kCosine * factor,
                      static_cast<FLOAT>(document.left + document.right),
                      static_cast<FLOAT>(document.top + document.bottom)});
        clip = RECT{truncated(document.right * (1 - scale)), truncated(document.bottom * (1 - scale)),
                    document.right, document.bottom};
    } else {
        constexpr LONG kEdge = 10;
        XFORM transform = {factor, 0, 0, factor, 0, 0};
        if (job.HasDriverArea()) {
            // Up to 100 percent the shift follows the scale; above, it turns negative. A
            // difference of 40 gives 20 at 50 percent and -20 at 150.
            const double part = scale <= 1 ? scale : 1 - scale;
            transform.eDx = static_cast<FLOAT>(part * (sheet.leftMargin - sheet.horizontalOffset));
            transform.eDy = static_cast<FLOAT>(part * (sheet.topMargin - sheet.verticalOffset));
        }
        setTransform(transform);
        clip = RECT{document.left, document.top, document.right - kEdge, document.bottom - kEdge};
    }
    // Overrides the clip of either branch above.
    if (job.HasDriverArea()) clip = document;
}

/// For devices that take all pages lying on their side.
void CPagePlacer::turnToTarget(const PlacedPage& page) {
    // Must be taken before the edges are swapped, since it is meant for the rectangle as it was.
    clip = document;
    if (job.settings.fitToPaper) clip = RECT{0, 0, sheet.printableWidth + 1, sheet.printableHeight + 1};
    const int language = job.settings.deviceMode;
    const bool landscape = isLandscape(page.devmode);
    if (language != kPcl3 || landscape) std::swap(document.left, document.top);
    if (language == kPlotterLanguage || (language == kPcl3 && landscape))
        std::swap(document.right, document.bottom);
    // Reads document.right after the swaps: that edge lands at y = 0, and 0 lands at the far end.
    setTransform({0, -1, 1, 0, 0, static_cast<FLOAT>(document.right)});
}

/// Some devices mark the last sheet. It is the one behind which no page follows, in the last copy.
void CPagePlacer::markLastSheet(DWORD page) {
    if (!job.settings.lastSheetMark || !job.settings.lastSheetMarkAllowed) return;
    const DWORD perSide = job.PagesPerSide(), rest = page % perSide;
    // The first page of the neighbouring side in print order, or 0 when reverse printing has
    // reached the front. With four pages per side, page 6 leads to 9 forwards and to 4 in reverse,
    // which is enough to tell whether a side follows.
    const DWORD next =
        job.reverseOrder ? page - (rest ? rest : perSide) : page + (rest ? perSide - rest : 0) + 1;
    // The first page of a side opens a new count, so that its other pages don't raise copyCounter
    // again.
    if (rest == 1 || perSide == 1) job.sheetCounted = false;
    job.layout.lastSheet = 0;
    if (next != 0 && spool.HasPage(next)) return;
    if (!job.collate || job.settings.collateWhenAlone) {
        job.layout.lastSheet = 1;
        return;
    }
    // Collated copies reach this point once per copy. With three copies the first two leave the
    // mark at 0 and the third sets it.
    if (!std::exchange(job.sheetCounted, true)) ++job.copyCounter;
    job.layout.lastSheet = job.copyCounter == job.copies;
}

// Hands the area back unchanged unless millimetre margins apply, so callers needn't check first. A
// margin of 12.7 mm at 600 dots per inch moves an edge by about 300 pixels.
RECT CPagePlacer::insetByMargins(RECT area) const {
    const DriverJobSettings& s = job.settings;
    if (!s.mmMarginsOn || s.deviceMode != kPcl3 || !s.devmodeLayout) return area;
    const auto pixels = [&](float millimetres) { return millimetres / 25.4 * caps(LOGPIXELSX); };
    return {truncated(area.left + pixels(s.marginLeftMm)), truncated(area.top + pixels(s.marginTopMm)),
            truncated(area.right - pixels(s.marginRightMm)),
            truncated(area.bottom - pixels(s.marginBottomMm))};
}

void CPagePlacer::play(const PlacedPage& page) {
    const RECT* const shownBorder = border ? &*border : nullptr;
    if (turned) {
        // The quarter turn already holds the position, so only the extents are passed, height
        // first.
        const RECT onItsSide = {0, 0, document.bottom - document.top, document.right - document.left};
        return spool.Play(page.handle, onItsSide, shownBorder, clip ? &*clip : nullptr);
    }
    if (job.settings.posterOn) return playPosterTiles(page);
    const bool hasMargins =
        job.settings.mmMarginsOn && job.settings.deviceMode == kPcl3 && job.settings.devmodeLayout;
    // A page without a clip gets one here, since the margins need a rectangle to be cut from.
    if (hasMargins) clip = insetByMargins(clip.value_or(document));
    spool.Play(page.handle, document, shownBorder, clip ? &*clip : nullptr);
}
