/*
 * Settles the options that depend on whether the paper comes from a roll. Where autorotation or
 * the quarter turn isn't possible, its option goes back to 0, and what the option then says is
 * copied into the working settings.
 */
#include "rules/layout/rolls.h"

#include <algorithm>

#include "options/feature_tests.h"
#include "printer/printer_facts.h"
#include "rules/feature_questions.h"
#include "rules/layout/sent_as_pictures.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/paper_rules.h"

bool takesSheets(const CZVUiContext& sheet) {
    const auto source = sheet.options().option(Feature::InputBin);
    return (source && equalNoCase(*source, u"Sheet")) || hasNoRolls(sheet.options()) || hasBothSides(sheet);
}

void settleRollOptions(CZVUiContext& sheet) {
    if (takesSheets(sheet))
        for (const Feature feature : kRollOptions) sheet.options().select(feature, 0);
    // Autorotation goes first, because on some printers canTurnByQuarter refuses while autoRotate
    // is set and would otherwise judge by an old value.
    syncAutorotation(sheet);
    settleQuarterTurn(sheet);
}

bool canTurnByQuarter(const CZVUiContext& sheet) {
    constexpr DWORD kProgramTurnsPages = 0x100;
    constexpr double kTenthsPerInch = 254;
    const PrivateDevmode& settings = sheet.workingSettings;
    if (settings.applicationFlags & kProgramTurnsPages) return false;
    if (arePagesFixed(sheet)) return false;
    if (!BIsPlotvanePrinter(sheet)) return true;
    if (takesSheets(sheet)) return false;
    if (pdlOf(sheet) == kPostScript) return true;
    if (settings.autoRotate || settings.rollValue == 1) return false;
    const auto roll = sheet.ports.rolls ? sheet.ports.rolls->loaded() : std::nullopt;
    // Both sides of the comparison are in tenths of a millimetre. A roll of 24 inches has 24 * 254
    // = 6096, so a landscape page may turn if its longer side is 5940, but not if it is 8410.
    // Portrait pages, or a roll that isn't known, pass without this test.
    const SIZE paper = documentSize(sheet);
    return !roll || settings.orientation != DMORIENT_LANDSCAPE ||
           std::max(paper.cx, paper.cy) <= roll->width * kTenthsPerInch;
}

void settleQuarterTurn(CZVUiContext& sheet) {
    if (!canTurnByQuarter(sheet)) sheet.options().select(Feature::Transverse, 0);
    sheet.workingSettings.rotate90 = sheet.options().selectedIndex(Feature::Transverse) == 1;
}

bool canAutorotate(const CZVUiContext& sheet) {
    const bool hasWidth = !sheet.ports.rolls || sheet.ports.rolls->isAnyWidthKnown();
    return hasWidth && !arePagesFixed(sheet) && !takesSheets(sheet);
}

void syncAutorotation(CZVUiContext& sheet) {
    if (!canAutorotate(sheet)) sheet.options().select(Feature::Autorotate, 0);
    sheet.workingSettings.autoRotate = sheet.options().selectedIndex(Feature::Autorotate) == 1;
}
