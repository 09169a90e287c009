/*
 * Carries out what a person chooses about both sides, the unit, the straight path and the margins.
 * A choice is first written to the settings or the driver's option, then what depends on it is
 * settled, mostly through BSyncDuplexItem. The choice needn't last: settleBothSides goes back to
 * one side if the driver still reports a conflict after everything else gave way.
 */
#include "rules/layout/two_sided_choice.h"

#include "options/feature_tests.h"
#include "rules/colour/colour_choice.h"
#include "rules/layout/layout_choices.h"
#include "rules/layout/margin_options.h"
#include "rules/layout/page_order.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/custom_size.h"
#include "rules/paper/disc_media.h"
#include "rules/paper/own_papers.h"
#include "settings/settings_codes.h"

bool canPrintBothSides(const CZVUiContext& sheet) {
    if (isForDisc(sheet)) return false;
    return BIsManualDuplexAvailable(sheet) || ICheckCustomSizeDuplexRange(sheet) != 2;
}

void chooseBothSides(CZVUiContext& sheet, bool on) {
    PrivateDevmode& settings = sheet.workingSettings;
    if (!on) settings.flipPagesUp = 0;
    settings.duplex = on ? duplexBinding(settings) : short{DMDUP_SIMPLEX};
    settleBothSides(sheet);
    orderPagesForSides(sheet);
}

void settleBothSides(CZVUiContext& sheet) {
    ChangeableItems options = sheet.options();
    if (hasBothSides(sheet)) {
        // Not only behind the choice, as others do: what gives way mustn't count as a conflict below.
        makeRoomFor(sheet, LayoutChoice::BothSides);
        VReplaceBlackOnlyGrayscale(sheet);
        // canUnitTurn refuses while the straight path is set, so the path is given up before it is
        // decided who turns the paper.
        if (!canGoStraight(sheet)) VSetStraightPaperPath(sheet, false);
        BSyncDuplexItem(sheet);
        VCheckCustomSizeDuplex(sheet);
        if (isInConflict(options.findById(DMPUB_DEFSOURCE))) options.selectById(DMPUB_DEFSOURCE, 0);
    }
    // Some paper can't be turned at all.
    if (!hasBothSides(sheet) || isInConflict(options.findById(DMPUB_DUPLEX))) dropBothSides(sheet);
    fitSidesToOwnPapers(sheet);
}

void chooseFlipPagesUp(CZVUiContext& sheet, bool up) {
    sheet.workingSettings.flipPagesUp = up;
    settleBinding(sheet);
}

// --- the unit, or a person

bool isTurnedByHand(const CZVUiContext& sheet) {
    if (!BIsManualDuplexAvailable(sheet)) return false;
    // With both sides chosen, this reads what BSyncDuplexItem decided. With one side there is no
    // decision yet, so it tells what would happen.
    return hasBothSides(sheet) ? sheet.workingSettings.manualTwoSided != 0 : !canUnitTurn(sheet);
}

bool canChooseUnit(const CZVUiContext& sheet) {
    const OPTITEM* const unit = sheet.options().findById(DMPUB_DUPLEX);
    const OPTITEM* const hand = sheet.options().find(Feature::PrintOnBothSidesManually);
    // There is a choice only if the paper allows both ways, each judged with the other one off.
    return hasBothSides(sheet) && paperAllows(sheet, unit, 1, hand) && paperAllows(sheet, hand, 1, unit) &&
           ICheckCustomSizeDuplexRange(sheet) != 2;
}

void chooseUnit(CZVUiContext& sheet, bool on) {
    sheet.options().select(Feature::UseAutoDuplexUnit, on);
    BSyncDuplexItem(sheet);
}

bool canGoStraight(const CZVUiContext& sheet) {
    const bool byHand = BIsManualDuplexAvailable(sheet);
    // With this feeder on, the straight path needs both sides and a way to turn them by hand.
    // Otherwise one side is enough, and only both sides need turning by hand.
    if (isOn(sheet.options(), Feature::InkSPPFeeder)) return hasBothSides(sheet) && byHand;
    return !hasBothSides(sheet) || byHand;
}

void VSetStraightPaperPath(CZVUiContext& sheet, bool on) {
    // If the option can't be selected, the setting isn't changed either, so the two don't drift
    // apart.
    if (!sheet.options().select(Feature::StraightPaperPath, on ? 1 : 0)) return;
    sheet.workingSettings.straightPaperPath = on;
    BSyncDuplexItem(sheet);
    // These would bend the paper or lead it elsewhere, so they go back to option 0. Leaving the
    // straight path doesn't bring them back.
    for (const Feature bends : {Feature::OutputBin, Feature::Stapling, Feature::Punching, Feature::Folding})
        if (on) sheet.options().select(bends, 0);
}

// --- margins

bool canKeepLayout(const CZVUiContext& sheet) {
    return usesUnit(sheet) && !sheet.workingSettings.booklet &&
           !isOn(sheet.options(), Feature::EmulateTonvrelMargins);
}

void chooseToKeepLayout(CZVUiContext& sheet, bool on) {
    sheet.options().select(Feature::AutoDuplexScaling, on);
    reportMargins(sheet);
}

void settleMargins(CZVUiContext& sheet) {
    ChangeableItems options = sheet.options();
    // Reads manualTwoSided, so BSyncDuplexItem must have decided before. Sides turned by hand keep
    // their margin options.
    if (usesUnit(sheet)) {
        options.select(Feature::SymmetricMargins, 0);
        options.select(Feature::MinimizeMargins, 0);
        if (isOn(sheet.options(), Feature::EmulateTonvrelMargins))
            settleMarginChoice(sheet, Feature::EmulateTonvrelMargins);
    }
    restoreMargins(sheet);
}
