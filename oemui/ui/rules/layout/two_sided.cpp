/*
 * Decides whether the printer's unit or a person turns the paper, and writes that into the
 * settings and the driver's items. The settings' duplex holds what is wanted, and BSyncDuplexItem
 * carries it over, so it has to run again after a change to duplex, to the paper or to the use of
 * the unit. For its decision it asks canUnitTurn, which tries out other options to see what the
 * driver would mark. Whether there is a unit at all is found out once and kept in
 * sheet.duplexUnit.
 */
#include "rules/layout/two_sided.h"

#include <algorithm>

#include "options/feature_tests.h"
#include "options/trial_choice.h"
#include "printer/printer_queries.h"
#include "printer_data.h"
#include "rules/layout/layout_choices.h"
#include "rules/paper/custom_size.h"
#include "rules/paper/paper_rules.h"
#include "settings/settings_codes.h"
#include "system_version.h"

namespace {
// Everything but the two binding edges, DMDUP_SIMPLEX included, is option 0.
int duplexOption(short duplex) {
    return duplex == DMDUP_VERTICAL ? 1 : duplex == DMDUP_HORIZONTAL ? 2 : 0;
}
}  // namespace

/// An administrator's word counts more than the option.
static bool isDuplexUnitOffered(const CZVUiContext& sheet) {
    if (!sheet.duplexUnit) {
        const auto disabled = readPrinterNumber(sheet.core->hPrinter, nullptr, u"QuellorDisableDuplex");
        // A 0 in the printer's data means that the unit is offered, any other number that it
        // isn't. Only without such a number does the driver's option decide.
        sheet.duplexUnit = disabled ? *disabled == 0 : isInstalled(sheet.options(), Feature::DuplexUnit);
    }
    return *sheet.duplexUnit;
}

bool BIsDuplexUnitInstalled(const CZVUiContext& sheet) {
    return sheet.core && exists(sheet.options(), Feature::DuplexUnit) &&
           sheet.options().findById(DMPUB_DUPLEX) && isDuplexUnitOffered(sheet);
}

void showDuplexUnit(CZVUiContext& sheet) {
    if (!sheet.core || !exists(sheet.options(), Feature::DuplexUnit)) return;
    const bool offered = isDuplexUnitOffered(sheet);
    OPTITEM* const item = sheet.options().find(Feature::DuplexUnit);
    if (item && readPrinterNumber(sheet.core->hPrinter, nullptr, u"QuellorUpdateDuplexSetting").value_or(0))
        sheet.options().apply(*item, {.select = offered,
                                      .set = OPTIF_CALLBACK | OPTIF_CHANGED,
                                      .previous = offered,
                                      .sheet = kPrinterSheet});
}

bool BIsManualDuplexAvailable(const CZVUiContext& sheet) {
    if (!sheet.core || !isInstalled(sheet.options(), Feature::ManualDuplex)) return false;
    if (pdlOf(sheet) == kPostScript && !isSystemAtLeast(5, 1)) return false;
    if (sheet.workingSettings.spoolingMode != kAllLayoutFunctions) return false;
    // A dialog that printing waits for would appear on the server, where nobody sees it.
    const auto model = sheet.options().option(Feature::ManualDuplexDialogModel);
    return !(model && equalNoCase(*model, u"Modal") && !isLocalPrinter(sheet.core->hPrinter));
}

int IGetUseAutoDuplexUnit(const CZVUiContext& sheet) {
    const auto use = sheet.options().option(Feature::UseAutoDuplexUnit);
    return !use ? 0 : equalNoCase(*use, u"true") ? 1 : 2;
}

bool BSetDuplexItemFromDevmode(CZVUiContext& sheet, short duplex) {
    return sheet.options().selectById(DMPUB_DUPLEX, duplexOption(duplex));
}

void VSetPrintOnBothSidesManually(CZVUiContext& sheet, bool on) {
    sheet.options().select(Feature::PrintOnBothSidesManually, on ? 1 : 0);
}

bool paperAllows(const CZVUiContext& sheet, const OPTITEM* way, int option, const OPTITEM* otherWay) {
    // Nothing reads this variable, but it has to live until the option was looked at. With the
    // other way at 0, a mark can't come from the two excluding each other.
    const TrialChoice without(sheet.options(), otherWay, 0);
    return way && !isMarked(optionAt(*way, option));
}

bool canUnitTurn(const CZVUiContext& sheet) {
    if (!BIsDuplexUnitInstalled(sheet) || sheet.workingSettings.straightPaperPath == 1 ||
        IGetUseAutoDuplexUnit(sheet) == 2 || ICheckCustomSizeDuplexRange(sheet) == 2)
        return false;
    const OptionItems options = sheet.options();
    // A poster and both sides exclude each other; that doesn't leave them to a person.
    const TrialChoice pages(options, options.find(Feature::PosterPrinting), 0);
    const TrialChoice tiles(options, options.find(Feature::PosterPrintingOptionSUI), 0);
    const OPTITEM* const sides = options.findById(DMPUB_DUPLEX);
    const OPTITEM* const manual = options.find(Feature::PrintOnBothSidesManually);
    // With one side chosen, option 1 is judged instead, since option 0 says nothing about turning
    // the paper.
    const int edge = std::max(duplexOption(sheet.workingSettings.duplex), 1);
    // True if the unit's option is marked while the one by hand is free. If both are marked, the
    // reason isn't the unit alone, and this is false. Without an item for turning by hand, the
    // unit's mark is enough.
    const auto isLeftToHand = [&] {
        return sides && !paperAllows(sheet, sides, edge, manual) &&
               (!manual || paperAllows(sheet, manual, 1, sides));
    };
    // The core judges the unit by the document's own paper, too.
    if (isLeftToHand()) return false;
    // The same question again, now with the paper that is really printed in the place of the
    // document's. The unit must pass both times.
    const TrialChoice paper(options, options.findById(DMPUB_FORMNAME), printedPaper(sheet));
    return !isLeftToHand();
}

void BSyncDuplexItem(CZVUiContext& sheet) {
    if (!sheet.core) return;
    const short duplex = sheet.workingSettings.duplex;
    // Cleared first, so that the early return below leaves nothing of an earlier choice by hand.
    sheet.workingSettings.manualTwoSided = sheet.workingSettings.fitPaperManualTwoSided = 0;
    if (!BIsManualDuplexAvailable(sheet)) {
        if (BIsDuplexUnitInstalled(sheet)) BSetDuplexItemFromDevmode(sheet, duplex);
        return VSetPrintOnBothSidesManually(sheet, false);
    }
    const bool byHand = hasBothSides(sheet) && !canUnitTurn(sheet);
    // By hand, the driver's item is set to one side so that the unit doesn't turn the paper as
    // well. The settings' duplex keeps its value and still tells that both sides are wanted.
    BSetDuplexItemFromDevmode(sheet, byHand ? short{DMDUP_SIMPLEX} : duplex);
    sheet.workingSettings.manualTwoSided = byHand;
    sheet.workingSettings.fitPaperManualTwoSided = byHand && sheet.workingSettings.fitToPaper;
    VSetPrintOnBothSidesManually(sheet, byHand);
    // Sheets that are bound or folded can't go back into the printer.
    for (const Feature binds : {Feature::Stapling, Feature::Folding})
        if (byHand) sheet.options().select(binds, 0);
}

void settleBinding(CZVUiContext& sheet) {
    PrivateDevmode& settings = sheet.workingSettings;
    if (!hasBothSides(settings)) return;
    // Has to come before duplexBinding, which derives the edge from the settings. For a booklet
    // the direction follows from the layout and replaces what was chosen.
    if (settings.booklet) settings.flipPagesUp = flipsPagesUp(settings);
    settings.duplex = duplexBinding(settings);
    BSyncDuplexItem(sheet);
}

void VClearDuplexWithoutDuplexer(CZVUiContext& sheet) {
    PrivateDevmode* const stored = sheet.storedSettings();
    // As long as one of the two ways is left, the settings stay as they are.
    if (!stored || BIsDuplexUnitInstalled(sheet) || BIsManualDuplexAvailable(sheet)) return;
    PrivateDevmode& settings = sheet.workingSettings;
    dropBothSides(sheet);
    settings.straightPaperPath = 0;
    // Only duplex and the fields below are carried over; everything else in the stored settings
    // keeps its value.
    stored->duplex = settings.duplex;
    for (const auto field :
         {&PrivateDevmode::flipPagesUp, &PrivateDevmode::straightPaperPath, &PrivateDevmode::booklet,
          &PrivateDevmode::pagesPerSheetCode, &PrivateDevmode::fitToPaper, &PrivateDevmode::fitPaperSize})
        stored->*field = settings.*field;
}
