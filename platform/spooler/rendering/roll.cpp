/*
 * Works out how a side lies on roll paper and what is cut from it, in micrometres. Whether pages
 * are turned, and whether the roll moves along their lines, decides which edges of a side count as
 * its ends. The functions keep no state of their own, and cuts come back as a RECT of amounts per
 * edge, not as a position. Blank ends are found by painting the side at a low resolution and
 * searching from both ends for a row that isn't white.
 */
#include "spooler/rendering/roll.h"

#include <algorithm>

#include "common/roll_paper.h"
#include "kernel/text.h"
#include "spooler/rendering/layout_wishes.h"
#include "spooler/rendering/sheets.h"
#include "spooler/rendering/side_copies.h"
#include "standins/device/device_file.h"

namespace platform::spooler {
namespace {

// The first feature that is set wins, even with an empty value, so the order of the names matters.
std::string optionOf(const SheetSettings& settings, std::initializer_list<const char*> features) {
    for (const char* const feature : features)
        if (const auto found = settings.options.find(feature); found != settings.options.end())
            return found->second;
    return {};
}
std::string sourceOf(const SheetSettings& settings) {
    return optionOf(settings, {"InputBin", "InputSlot"});
}
bool usesRoll(const SheetSettings& settings) {
    return !settings.chosen("InstalledRolls", "None") &&
           comesFromRoll(toUtf16(sourceOf(settings)), toUtf16(optionOf(settings, {"PaperSize", "PageSize"})));
}

bool isForDrawings(const SheetSettings& settings) {
    return settings.chosen("ZVPrinterClass", "ZVPlotvane");
}
DrawingOnRoll drawingOf(const SheetSettings& settings) {
    SheetFormat side = settings.format;
    side.place.percent = percentOfPaper(settings);
    const SIZE paper = side.onPaper().paper;
    return {.width = static_cast<double>(paper.cx),
            .length = static_cast<double>(paper.cy),
            .rollWidth = static_cast<double>(settings.rollWidth.value_or(0)),
            .isLandscape = side.landscape,
            .isPostScript = languageOf(settings) == kPostScript};
}
bool liesAlong(const SheetSettings& settings) {
    return isForDrawings(settings) && drawingOf(settings).liesAlong();
}

bool turnsPages(const SheetSettings& settings) {
    return settings.chosen("ZVTransverse", "On") ||
           (settings.chosen("ZVAutorotate", "TRUE") && drawingOf(settings).savesPaperTurned());
}

/// Whether the roll moves along the lines of a page that nobody turns.
bool movesSideways(const SheetSettings& settings) {
    // The roll's width is checked before isTooWide is asked, as drawingOf passes 0 for an unknown
    // one.
    return !turnsPages(settings) &&
           (liesAlong(settings) || (settings.rollWidth && drawingOf(settings).isTooWide()));
}

}  // namespace

std::optional<LONG> widthOfRoll(std::u16string_view printer, const SheetSettings& settings) {
    constexpr int kMostRolls = 3;
    constexpr double kMicrometresPerInch = 25400, kWidest = 44;
    if (!isForDrawings(settings) || !usesRoll(settings)) return {};
    // A printer that chooses by itself may take any.
    const SimulatedDevice device(printer);
    const std::string source = sourceOf(settings);
    double inches = 0;
    for (int number = 1; number <= kMostRolls; ++number) {
        const std::string roll = "roll " + std::to_string(number);
        if (source == "Roll" + std::to_string(number) ||
            (source == "Roll" && device.has(roll + " installed")))
            inches = device.inches(roll + " width").value_or(0);
    }
    // With no width known, 44 inches are taken: 44 * 25400 = 1117600 micrometres.
    return static_cast<LONG>((inches > 0 ? inches : kWidest) * kMicrometresPerInch);
}

bool comesOutTurned(const SheetSettings& settings) {
    return turnsPages(settings) && !liesAlong(settings);
}

RECT beyondRoll(const SheetSettings& settings, const SidePlace& place) {
    if (!settings.rollWidth) return {};
    SheetFormat side = settings.format;
    side.place = place;
    const SIZE paper = side.onPaper().paper;
    const bool sideways = movesSideways(settings);
    // On a roll of 914400, paper that measures 1000000 across leaves 85600 to cut; paper that fits
    // gives 0, not a negative cut.
    const LONG beyond = std::max((sideways ? paper.cy : paper.cx) - *settings.rollWidth, LONG{0});
    // The head comes out first, or the left edge of what is turned.
    if (sideways) return {0, 0, 0, beyond};
    return turnsPages(settings) ? RECT{beyond, 0, 0, 0} : RECT{0, 0, beyond, 0};
}

SheetFormat withoutMarginsBetween(const SheetSettings& settings, SheetFormat side) {
    if (!settings.chosen("ZVRemoveMarginsBetweenPages", "TRUE") || !usesRoll(settings)) return side;
    // The two never hold together, since one needs turned pages and the other unturned ones; so
    // this is true when either does.
    const bool sideways = movesSideways(settings) != comesOutTurned(settings);
    LONG& length = sideways ? side.paper.cx : side.paper.cy;
    LONG& ahead = sideways ? side.strips.left : side.strips.top;
    LONG& behind = sideways ? side.strips.right : side.strips.bottom;
    // With strips of 5000 at both ends, a length of 297000 becomes 287000. A side drawn whole
    // keeps its length and only loses the strips.
    if (!side.drawnWhole) length -= ahead + behind;
    ahead = behind = 0;
    return side;
}

bool cutsBlankEnds(const SheetSettings& settings) {
    // blankEnds looks at a single side, so two-sided sheets are left out: a cut would go through
    // the other side's print as well.
    return settings.chosen("ZVSaveRollPaper", "TRUE") && usesRoll(settings) && !settings.twoSided();
}

RECT blankEnds(const SheetSettings& settings, const SheetFormat& side, const std::vector<BYTE>& recorded) {
    constexpr int kDpi = 25;
    constexpr double kMicrometresPerDot = 25400.0 / kDpi;
    const SheetFormat sheet = side.onPaper();
    QImage seen = finishedSide(sheet, kDpi, [&](QPaintDevice* canvas) { paintSide(side, canvas, recorded); });
    const bool sideways = movesSideways(settings);
    // Swaps x and y, so that columns become rows with the left one first; the search below then
    // serves both directions.
    if (sideways) seen = seen.transformed(QTransform(0, 1, 1, 0, 0, 0));
    const auto isBlank = [&](int row) {
        const auto* const pixels = reinterpret_cast<const QRgb*>(seen.constScanLine(row));
        return std::all_of(pixels, pixels + seen.width(),
                           [](QRgb pixel) { return pixel == qRgb(255, 255, 255); });
    };
    int first = 0, last = seen.height();
    while (first < last && isBlank(first)) ++first;
    // An empty side keeps the cut it had. Past this point some row has print, which is why the
    // next loop needs no bound.
    if (first == last) return side.place.cut;
    while (isBlank(last - 1)) --last;
    const auto blank = [&](int rows, LONG margin) {
        // At 1016 micrometres a dot, 20 blank rows are 20320; a margin of 5000 leaves 15320 to
        // cut. Rows that lie within the margin give 0.
        return std::max(static_cast<LONG>(rows * kMicrometresPerDot) - margin, LONG{0});
    };
    const int behind = seen.height() - last;
    RECT cut = side.place.cut;
    if (sideways) {
        cut.left += blank(first, sheet.strips.left);
        cut.right += blank(behind, sheet.strips.right);
    } else {
        cut.top += blank(first, sheet.strips.top);
        cut.bottom += blank(behind, sheet.strips.bottom);
    }
    return cut;
}

}  // namespace platform::spooler
