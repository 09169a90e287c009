/*
 * Answers what a job's settings mean for its sheets: language, pages on a side, turning, scale,
 * shifts, finishing and inserted sheets. The functions keep nothing between calls and build on
 * each other: pagesPerSheet and posterTiles decide whether pageScale applies, and that feeds
 * sidePlace and placedByDriver. The plug-in's block may be absent, so it is looked at only after a
 * check, or in helpers whose callers have made one.
 */
#include "spooler/rendering/layout_wishes.h"

#include <algorithm>
#include <cstdlib>

#include "common/cells.h"
#include "common/page_exceptions_call.h"
#include "spooler/rendering/roll.h"

namespace platform::spooler {

int languageOf(const SheetSettings& settings) {
    // The order must follow the values of Pdl from kPcl5 on, since the place in the list is added
    // to it.
    constexpr const char* kLanguages[] = {"PDL_PCL5", "PDL_PCL6", "PDL_PS", "PDL_PCL3", "PDL_ZVGL2"};
    for (int i = 0; i < 5; ++i)
        if (settings.chosen("ZVPDLType", kLanguages[i])) return kPcl5 + i;
    // A number outside the known languages is taken for PCL 5, as is a missing block.
    return settings.block && settings.block->pdl >= kPcl5 && settings.block->pdl <= kPlotterLanguage
               ? settings.block->pdl
               : kPcl5;
}

bool turnedByHand(const SheetSettings& settings) {
    // Any one of the three is enough: a "FALSE" of the driver doesn't overrule the block.
    return settings.chosen("ZVPrintOnBothSidesManually", "TRUE") ||
           settings.chosen("JCLZVPrintOnBothSidesManually", "TRUE") ||
           (settings.block && settings.block->manualTwoSided == 1);
}

int pagesPerSheet(const SheetSettings& settings) {
    const auto chosen = settings.options.find("PagesPerSheet");
    // The block counts only where the option is missing. Text that begins with no number gives 0,
    // which the checks for a single page treat like several pages.
    if (chosen != settings.options.end()) return std::atoi(chosen->second.c_str());
    return settings.block ? pagesOfCode(settings.block->pagesPerSheetCode) : 1;
}

/// The document's own edge is that of the paper, on which two and six pages lie on their side.
bool flipsPagesUp(const SheetSettings& settings) {
    if (!settings.twoSided()) return settings.block && settings.block->flipPagesUp != 0;
    // One upright page turned over the short edge flips up. With two pages on the same upright
    // paper the reader holds it sideways, and the same edge no longer does.
    const bool readAcross = settings.format.landscape != pagesUsuallyLie(pagesPerSheet(settings));
    return (settings.publicPart.dmDuplex == DMDUP_HORIZONTAL) != readAcross;
}

bool pagesLie(const SheetSettings& side) {
    const SheetFormat& format = side.format;
    // A booklet has two pages on a side, whatever the option for pages per sheet says.
    const int pages = side.block && side.block->booklet ? 2 : pagesPerSheet(side);
    // The leading colons are needed: without them the function would find its own name here
    // instead of the one for cells.
    return ::pagesLie(pages, format.paper.cx, format.paper.cy);
}

/// Whoever turns the side over does so over its upper edge as it is printed.
static bool turnsUp(const SheetSettings& side) {
    // The short edge is the upper one only on an upright side; on a landscape side the long edge
    // takes that place.
    if (side.twoSided()) return (side.publicPart.dmDuplex == DMDUP_HORIZONTAL) != side.format.landscape;
    return (side.block && side.block->flipPagesUp) != pagesLie(side);
}

int posterTiles(const SheetSettings& settings) {
    const char* size =
        settings.chosen("ZVPosterPrinting", "TRUE") ? "ZVPosterPrintingOption" : "ZVPosterPrintingOptionSUI";
    const auto found = settings.options.find(size);
    if (found == settings.options.end() || found->second.empty()) return 0;
    // Only the first character counts: an option that begins with 3 gives 3, one that begins with
    // 1 or 7 gives no poster.
    const int tiles = found->second[0] - '0';
    return tiles >= 2 && tiles <= 5 ? tiles : 0;
}

PageScale pageScale(const SheetSettings& settings) {
    constexpr std::int32_t kLeast = 25, kMost = 1000;  // others mean nothing
    PageScale scale;
    const auto& block = settings.block;
    const int language = languageOf(settings);
    // What a program asks for counts as it does for a sheet that opens: not in PostScript, nor where a page
    // fills its paper.
    const bool asks = settings.scalePercent != 100 && language != kPostScript &&
                      !settings.chosen("ZVBorderLessPhoto", "TRUE");
    // A program's 150 goes before the block's 80, but in PostScript the 80 stays. Without a block
    // the 0 falls below kLeast.
    const int percent = asks ? settings.scalePercent : block ? block->scalePercent : 0;
    // Several pages on a side, posters and pages fitted to the paper have sizes of their own, so
    // the percentage is left at 100 for them.
    if (!block || percent < kLeast || percent > kMost || block->fitToPaper || pagesPerSheet(settings) != 1 ||
        posterTiles(settings) != 0)
        return scale;
    scale.percent = percent;
    const bool keepsPaper = language == kPlotterLanguage && block->rollValue != 0;
    // Asked before PostScript: a plotter changes the paper as well, unless its own language prints
    // on a roll.
    if (settings.chosen("ZVPrinterClass", "ZVPlotvane") && !keepsPaper)
        scale.by = PageScale::Paper;
    else if (language == kPostScript)
        scale.by = PageScale::Driver;
    return scale;
}

int percentOfPaper(const SheetSettings& settings) {
    const PageScale scale = pageScale(settings);
    return scale.by == PageScale::Paper ? scale.percent : 100;
}

/// In micrometres.
static POINT imageShift(const SheetSettings& settings, bool back) {
    // The block must be there; sidePlace returns before it calls this without one.
    const ImageShiftRecord& shift = settings.block->imageShift;
    // A back whose shift is off stays in place, even if the front is to be mirrored.
    if (back ? !shift.backOn : !shift.frontOn) return {};
    POINT millimetres =
        back ? POINT{shift.backRight, shift.backDown} : POINT{shift.frontRight, shift.frontDown};
    // Seen through the sheet, as it is turned.
    if (back && shift.frontOn && shift.mirrorFront)
        millimetres = turnsUp(settings) ? POINT{shift.frontRight, -shift.frontDown}
                                        : POINT{-shift.frontRight, shift.frontDown};
    // Limits the shift before it turns millimetres into micrometres: 300 gives 250000.
    const auto within = [](LONG length) {
        constexpr LONG kMost = 250, kMicrometres = 1000;
        return std::clamp(length, -kMost, kMost) * kMicrometres;
    };
    return {within(millimetres.x), within(millimetres.y)};
}

SidePlace sidePlace(const SheetSettings& settings, bool back) {
    SidePlace place{.percent = percentOfPaper(settings),
                    .turned = comesOutTurned(settings),
                    .larger = settings.chosen("ZVPrintWithMargins", "OversizePaper")};
    // beyondRoll is handed the place, so percent, turned and larger are filled in first.
    place.cut = beyondRoll(settings, place);
    if (settings.chosen("ZVPrintWithMargins", "NoMargins")) {
        // Either the printer enlarges the drawing, or the program did so for paper that is cut smaller.
        constexpr LONG kCut = 4000;
        place.pastEdges = !settings.chosen("ZVBorderless", "Manual");
        // The 4 mm on each edge are added to what the roll already cuts off.
        if (!place.pastEdges)
            for (LONG RECT::*const edge : {&RECT::left, &RECT::top, &RECT::right, &RECT::bottom})
                place.cut.*edge += kCut;
    }
    // Some printers have a box that switches it.
    if (!settings.block || settings.chosen("ZVImageShift", "FALSE")) return place;
    place.shift = imageShift(settings, back);
    // The mirror on the paper would turn the way round.
    if (settings.format.mirrored) (place.turned ? place.shift.y : place.shift.x) *= -1;
    // Reducing belongs to the shift: where the shift is switched off, the early return leaves it
    // out too.
    place.reduced = settings.block->imageShift.reduceToFit != 0;
    return place;
}

Finishing finishingOf(const SheetSettings& side, SIZE paper, int turnsToRead, bool back) {
    constexpr double kMicrometres = 1000, kQuarter = 90;
    const int turns = side.format.turns;
    const QSizeF printed(paper.cx / kMicrometres, paper.cy / kMicrometres);
    // An odd number of quarters between reading and printing swaps the sides: 210 x 297 mm is then
    // read as 297 x 210.
    const QSizeF read = (turnsToRead - turns) % 2 == 0 ? printed : printed.transposed();
    // By way of the paper as it is fed, round its middle.
    QTransform way = QTransform::fromTranslate(-read.width() / 2, -read.height() / 2) *
                     QTransform().rotate(-kQuarter * turnsToRead);
    if (back) {
        // The mirror works on the paper as fed, so the landscape that turnsUp took into account is
        // taken out again. For two-sided jobs only the duplex edge remains.
        const bool overShortEdge = turnsUp(side) != side.format.landscape;
        way *= overShortEdge ? QTransform::fromScale(1, -1) : QTransform::fromScale(-1, 1);
    }
    way *= QTransform().rotate(kQuarter * turns) *
           QTransform::fromTranslate(printed.width() / 2, printed.height() / 2);
    FoldShifts foldShifts{};
    if (side.block) foldShifts = {side.block->foldShifts[0], side.block->foldShifts[1]};
    return moved(finishingFor(side.options, foldShifts, read), way);
}

bool isLastPageFirst(const SheetSettings& settings) {
    // Splits "BackToFront" with beginsWithInnerSides: a booklet goes there, other jobs here, and
    // never both.
    return settings.chosen("PageOrder", "BackToFront") && !(settings.block && settings.block->booklet);
}

bool beginsWithInnerSides(const SheetSettings& settings) {
    return settings.chosen("PageOrder", "BackToFront") && settings.block && settings.block->booklet;
}

bool comesOutFaceUp(const SheetSettings& settings) {
    // A bin like "Left_FaceUp" takes them no other way.
    const auto bin = settings.options.find("OutputBin");
    // The bin's name goes before "FaceControl", and that before the block.
    if (bin != settings.options.end())
        for (const bool up : {true, false})
            if (bin->second.find(up ? "_FaceUp" : "_FaceDown") != std::string::npos) return up;
    const auto chosen = settings.options.find("FaceControl");
    if (chosen != settings.options.end()) return chosen->second == "FaceUp";
    return settings.block && settings.block->outputFaceUp != 0;
}

/// Those in use, where the printer knows any.
static PageExceptionsRecord exceptionsOf(const SheetSettings& settings) {
    // It is enough that the feature is listed, with whatever option. Otherwise the block's record
    // is ignored.
    const bool known = settings.block && settings.options.contains("ZVPageExceptions");
    return known ? settings.block->pageExceptions : PageExceptionsRecord{};
}

bool insertsCover(const SheetSettings& settings, bool front) {
    const auto feeder =
        settings.options.find(front ? "Front_Cover_from_Feeder_InputBin" : "Back_Cover_from_Feeder_InputBin");
    if (feeder != settings.options.end() && feeder->second != "None") return true;
    constexpr int kFront = 1, kBack = 2, kBoth = 4;
    const PageExceptionsRecord exceptions = exceptionsOf(settings);
    // Covers of 4 match front and back; covers of 2 leave the front without one, since 2 & (1 | 4)
    // is 0.
    return exceptions.inUse & kCoverInsertion && exceptions.covers & ((front ? kFront : kBack) | kBoth);
}

/// Those between pages. The device counts sides, so each must be a page.
static PageExceptionsRecord innerExceptions(const SheetSettings& settings) {
    PageExceptionsRecord exceptions = exceptionsOf(settings);
    // Covers are dropped here, as they don't lie between pages; insertsCover looks after them.
    exceptions.inUse &= kChapterPages | kBlankInsertion | kPrintedInsertion;
    // Exceptions in use come from the block, so it can be read once inUse has been checked.
    const bool counts = exceptions.inUse && !settings.block->booklet && !turnedByHand(settings) &&
                        pagesPerSheet(settings) == 1 && posterTiles(settings) == 0;
    return counts ? exceptions : PageExceptionsRecord{};
}

bool beginsSheets(const SheetSettings& settings) {
    return innerExceptions(settings).inUse != 0;
}

bool beginsSheet(const SheetSettings& settings, int page) {
    const PageExceptionsRecord exceptions = innerExceptions(settings);
    // Only chapter pages begin a sheet by themselves; for inserted sheets see sheetsBefore.
    return exceptions.inUse & kChapterPages && namesPage(exceptions, page);
}

int sheetsBefore(const SheetSettings& settings, int page) {
    const PageExceptionsRecord exceptions = innerExceptions(settings);
    if (!namesPage(exceptions, page)) return 0;
    // A page named for both kinds gets two sheets before it.
    return (exceptions.inUse & kPrintedInsertion ? 1 : 0) + (exceptions.inUse & kBlankInsertion ? 1 : 0);
}

XFORM placedByDriver(const SheetSettings& settings, const XFORM& given) {
    const PageScale scale = pageScale(settings);
    // The paper changes size with the page, so the page keeps its place on it.
    if (scale.by == PageScale::Paper) return given;
    XFORM placed = given;
    if (scale.by == PageScale::Driver)
        for (FLOAT XFORM::*part : {&XFORM::eM11, &XFORM::eM12, &XFORM::eM21, &XFORM::eM22})
            placed.*part *= static_cast<FLOAT>(scale.percent) / 100;
    // Centring looks at the percentage, not at who scales: a page that the print processor made
    // smaller is centred too.
    if (scale.percent >= 100 || !settings.chosen("ZVCenterOnPage", "TRUE")) return placed;
    // The middle of a smaller page lies in the middle of the paper.
    const QRect printable = settings.format.printable();
    const QSize paper = settings.format.physical();
    // The middle of the paper, counted from the corner of the printable area, where the device's
    // pixels begin.
    const FLOAT x = static_cast<FLOAT>(paper.width() / 2.0 - printable.x()),
                y = static_cast<FLOAT>(paper.height() / 2.0 - printable.y());
    // Replaces the given offsets by those that leave the middle where it is: with x = 1000 and a
    // factor of 0.5 the offset is 500, and 1000 maps to 1000 again.
    placed.eDx = x - x * placed.eM11 - y * placed.eM21;
    placed.eDy = y - x * placed.eM12 - y * placed.eM22;
    return placed;
}

}  // namespace platform::spooler
