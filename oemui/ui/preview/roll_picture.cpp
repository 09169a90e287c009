/*
 * Places a wide printer's sheet and paper in a button, and makes the shapes that show the roll,
 * the cutter and what covers the sheet. layOutOnRoll() comes first: it measures the sheet upright
 * from the corner 0, 0, decides how far it is turned, and then finds its place on the paper or in
 * the middle of the button. The drawing functions work from a paper rectangle whose upper edge is
 * also the top of the roll, so the roll takes up its first 25 pixels. Nothing is kept between
 * calls.
 */
#include "preview/roll_picture.h"

#include <algorithm>

#include "roll_paper.h"

namespace preview {
namespace {

constexpr LONG kRollHeight = 25, kRollEnd = 15;  // seen a little from the side
constexpr LONG kMargin = 5;                      // right of the paper
constexpr LONG kNarrowest = 50, kWidest = 90;    // papers in the picture

/// Papers are so different in size that only what the printer's feeder can take is shown in proportion.
LONG pixelsOf(double inches, const PreviewRoll& roll) {
    constexpr LONG kLongest = 2000;
    // The two pieces meet at 50 pixels, and 40 more cover the feeder's range: with 8.5 to 42
    // inches, 24 inches give 50 + 15.5 * 40 / 33.5, cut to 68. Wider lengths go on at the same
    // rate. The range is a divisor, so it must not be empty.
    const double length = inches < roll.narrowest
                              ? kNarrowest * inches / roll.narrowest
                              : kNarrowest + (inches - roll.narrowest) * (kWidest - kNarrowest) /
                                                 (roll.widest - roll.narrowest);
    // Limited before the cast, since a double that LONG can't hold has no defined result.
    return static_cast<LONG>(std::clamp<double>(length, 0, kLongest));
}

// Whatever isn't one of these two languages counts as PostScript.
bool isPostScript(const PreviewSettings& settings) {
    return settings.pdl != kPcl3 && settings.pdl != kPlotterLanguage;
}

/// Turned by hand, to save paper, or because it would be too wide.
bool isRotated(const PreviewSettings& settings, const DrawingOnRoll& drawing) {
    // The feeder's sheets follow the setting alone; the two other reasons count for a roll only.
    if (settings.rotated || !settings.rollSource) return settings.rotated;
    return (settings.autoRotate && drawing.savesPaperTurned()) || drawing.isTooWide();
}

}  // namespace

LONG rollWidth(const PreviewRoll& roll) {
    return pixelsOf(roll.loaded, roll);
}

RollLayout layOutOnRoll(const PreviewSettings& settings, const RECT& button, const PreviewRoll& roll) {
    constexpr double kTenthsPerInch = 254;
    RollLayout layout;
    SheetLayout& sheet = layout.sheet;
    sheet.portrait = isShownPortrait(settings);
    const SIZE paper = shownPaper(settings);
    // From tenths of a millimetre to inches: 2540 at 50 percent are 5 inches. With scalesOnPaper
    // the paper keeps its size, and the percentage is left to addCells().
    const double scale = (settings.scalesOnPaper ? 1 : settings.scalePercent / 100.0) / kTenthsPerInch;
    const double inchesWide = paper.cx * scale, inchesLong = paper.cy * scale;
    // Width and length are those of the sheet as it is read, so the paper's sides change places
    // for landscape.
    const DrawingOnRoll drawing{.width = sheet.portrait ? inchesWide : inchesLong,
                                .length = sheet.portrait ? inchesLong : inchesWide,
                                .rollWidth = roll.loaded,
                                .isLandscape = !sheet.portrait,
                                .isPostScript = isPostScript(settings)};
    const LONG width = pixelsOf(inchesWide, roll), length = pixelsOf(inchesLong, roll);
    sheet.sheet = sheet.page = sheet.portrait ? RECT{0, 0, width, length} : RECT{0, 0, length, width};
    addCells(sheet, settings);
    // Without cells there is nothing to turn or place: `place` and `paper` stay empty.
    if (sheet.empty()) return layout;

    // The upper edge comes out first.
    layout.quarterTurns = isRotated(settings, drawing) ? 1 : 2;
    // This leaves 0, 1 or 2 quarter turns. With an even number the sheet's height runs along the
    // paper, with 1 its width does.
    if (drawing.liesAlong()) --layout.quarterTurns;
    const bool upright = layout.quarterTurns % 2 == 0;
    // Has to happen before the sheet is measured for its place, because it shortens it. A sheet on
    // its side loses its left and right ends instead of the upper and lower ones.
    if (settings.saveRollPaper) cutBlankEnds(sheet, settings, upright);
    const LONG across = upright ? widthOf(sheet.sheet) : heightOf(sheet.sheet);
    const LONG along = upright ? heightOf(sheet.sheet) : widthOf(sheet.sheet);
    if (settings.rollSource) {
        const LONG right = button.right - kMargin;
        // Sheet and paper share their right and lower edges, so a sheet that is too wide sticks
        // out on the left and one that is too long at the top. In a button that ends at 120, a
        // roll 90 pixels wide reaches from 25 to 115.
        layout.paper = {right - rollWidth(roll), button.top + kRollHeight / 2, right, button.bottom - 1};
        layout.place = {right - across, layout.paper.bottom - along, right, layout.paper.bottom};
    } else {
        // From the feeder the sheet lies in the middle of the button, and `paper` stays empty.
        const LONG left = (button.left + button.right - across) / 2,
                   top = (button.top + button.bottom - along) / 2;
        layout.place = {left, top, left + across, top + along};
    }
    return layout;
}

Picture drawRoll(const RECT& paper) {
    constexpr COLORREF kCore = RGB(192, 192, 192), kShaft = RGB(90, 90, 90);
    constexpr LONG kCoreInset = kRollHeight / 4;
    const LONG top = paper.top, bottom = top + kRollHeight;
    const auto end = [&](LONG left, LONG width, LONG inset, COLORREF fill, std::optional<Pen> outline) {
        return Oval{{left, top + inset, left + width, bottom - inset}, fill, outline};
    };
    const LONG nearEnd = paper.left - kRollEnd;
    // Listed from the far end on the right to the near end on the left, with the hanging paper
    // between them. The paper starts at half the roll's height.
    return {
        end(paper.right - 6, 11, kCoreInset, kShaft, {}),  // the shaft comes out at the far end
        end(paper.right - 12, 13, 0, kWhite, Pen{kGrey}),
        Box{{paper.left - kRollEnd / 2, top, paper.right - 5, bottom}, kWhite, {}},
        Stroke{{paper.left - kRollEnd / 2, top}, {paper.right - 5, top}, Pen{kGrey}},
        Box{{paper.left, top + kRollHeight / 2, paper.right, paper.bottom}, kWhite, {}},
        Stroke{{paper.right - 1, top + kRollHeight / 2}, {paper.right - 1, paper.bottom}, Pen{kGrey}},
        Stroke{{paper.left, bottom}, {paper.left, paper.bottom}, Pen{kGrey}},
        Stroke{{paper.left, paper.bottom - 1}, {paper.right, paper.bottom - 1}, Pen{kGrey}},
        Stroke{{paper.left - kRollEnd / 2, bottom - 1}, {paper.left, bottom - 1}, Pen{kGrey}},
        end(nearEnd, kRollEnd, 0, kWhite, Pen{kGrey}),
        end(nearEnd + 3, 9, kCoreInset, kCore, Pen{kGrey}),
        end(nearEnd - 2, 10, kCoreInset + 3, kShaft, {}),
    };
}

void addCutter(Picture& picture, const RECT& paper, LONG place, bool withLine) {
    constexpr int kScissors = 379, kCutLine = 368;
    constexpr LONG kBeside = 5, kScissorsHeight = 14, kLineHeight = 3;
    // Half the height of the scissors goes below `place`, so that their middle is at the cut.
    picture.push_back(
        Art{kScissors, Art::BottomRight, {paper.left, place + kScissorsHeight / 2}, {}, Art::White});
    if (!withLine) return;
    const SIZE line = {widthOf(paper) + 2 * kBeside, kLineHeight};
    picture.push_back(Art{kCutLine, Art::BottomLeft, {paper.left - kBeside, place}, line, Art::White});
}

std::vector<RECT> visibleOnRoll(const RECT& paper) {
    constexpr LONG kBeside = 20;
    const LONG below = paper.top + kRollHeight;
    // Only the hanging paper has room beside it, and only on the left, where a sheet that is too
    // wide sticks out.
    return {{paper.left, paper.top, paper.right, below},
            {paper.left - kBeside, below, paper.right, paper.bottom}};
}

Picture drawOverRoll(const PreviewSettings& settings, const RollLayout& layout, COLORREF ground) {
    constexpr BYTE kDark = 100;
    const RECT& paper = layout.paper;
    const LONG below = paper.top + kRollHeight;
    Picture picture;
    // A page that is longer than its paper in the picture goes on round the roll.
    if (layout.longerThanPaper())
        picture.push_back(
            Veil{{std::max(layout.place.left, paper.left), paper.top, paper.right, below}, kBlack, 0, kDark});
    // What doesn't fit on the roll fades.
    if (layout.place.left < paper.left)
        picture.push_back(Veil{{layout.place.left, below, paper.left, paper.bottom}, ground, kFaded, kFaded});
    // Drawn once more, because the same line from drawRoll() lies below the sheet.
    picture.push_back(Stroke{{paper.left, below}, {paper.left, paper.bottom}, Pen{kGrey}});
    if (!settings.autoCutter) return picture;
    constexpr LONG kLowest = 130;
    const bool shown = layout.place.top > paper.top;
    // The cut is at the sheet's upper end, but at most 130 pixels below the top of the roll: with
    // the paper at 12, an end at 60 is cut there and one at 200 at 142. If that end isn't in the
    // picture, the scissors stand 50 pixels down, without a line.
    const LONG cut = shown ? std::min(layout.place.top, paper.top + kLowest) : paper.top + 2 * kRollHeight;
    addCutter(picture, paper, cut, shown);
    return picture;
}

}  // namespace preview
