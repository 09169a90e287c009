/*
 * Offers printing on both sides in two forms, as separate check boxes or as one list, along with
 * the settings that depend on it. Both forms read the same two questions, whether there are two
 * sides and whether the stack is turned by hand, and write through chooseBothSides and chooseUnit,
 * so they agree with each other. On activation the duplex item and the custom size are brought
 * into line with the rest.
 */
#include "groups/two_sided_group.h"

#include "options/feature_tests.h"
#include "resources/group_controls.h"
#include "rules/layout/two_sided.h"
#include "rules/layout/two_sided_choice.h"
#include "rules/paper/custom_size.h"

namespace {
using Sheet = const CZVUiContext&;

/// Without a unit, a person may still turn the stack.
bool isOffered(Sheet sheet) {
    return BIsDuplexUnitInstalled(sheet) || BIsManualDuplexAvailable(sheet);
}

constexpr Feature kByHand[] = {Feature::PrintOnBothSidesManually};

// As a list, the two boxes are one choice.
enum Way { OneSide, ByHand, ByUnit };
constexpr ListChoice kWays[] = {{OneSide, 1117}, {ByHand, 146}, {ByUnit, 4823}};
constexpr Feature kWaysToTurn[] = {Feature::PrintOnBothSidesManually, Feature::UseAutoDuplexUnit};

std::optional<int> wayOf(Sheet sheet) {
    // One side is tested first, so a setting for turning by hand that is still there doesn't show
    // while only one side is printed.
    return !hasBothSides(sheet) ? OneSide : isTurnedByHand(sheet) ? ByHand : ByUnit;
}
void chooseWay(CZVUiContext& sheet, int way) {
    // ByHand turns both sides on and the unit off; ByUnit turns on both. OneSide doesn't call
    // chooseUnit, so this function itself leaves the way of turning alone.
    chooseBothSides(sheet, way != OneSide);
    if (way != OneSide) chooseUnit(sheet, way == ByUnit);
}

/// PostScript drivers have one text for both ways.
RowHelp helpOfBothSides(Sheet sheet) {
    // The special texts are for PostScript with the feature for turning by hand. Anything else
    // gets the help of the item, or 15299 if that has none. With a unit installed, 15203 comes
    // before the help of the feature.
    if (pdlOf(sheet) != kPostScript || !exists(sheet.options(), Feature::PrintOnBothSidesManually))
        return RowHelp::ofItemElse(15299);
    if (BIsDuplexUnitInstalled(sheet)) return 15203;
    return RowHelp::of(Feature::PrintOnBothSidesManually);
}

// The box for the unit reads as the reverse of turning by hand, although its field is
// manualTwoSided: turned by hand means the box is off. It appears only where there is both a unit
// and the way by hand, since otherwise there is nothing to choose between.
constexpr SettingRow kRows[] = {
    {.control = IDC_CHK_DUPLEX,
     .textFor = [](Sheet sheet) { return isTurnedByHand(sheet) ? RowText(3003) : RowText(3000); },
     .kind = RowKind::Check,
     .item = DMPUB_DUPLEX,
     .alsoShows = kByHand,
     .read = [](Sheet sheet) { return std::optional<int>(hasBothSides(sheet)); },
     .choose = [](CZVUiContext& sheet, int on) { chooseBothSides(sheet, on != 0); },
     .isShown = isOffered,
     .isEnabled = canPrintBothSides,
     .lock = u"Duplex",
     .helpFor = helpOfBothSides},
    {.control = IDC_CBO_TWO_SIDED_PRINTING,
     .label = IDC_STA_TWO_SIDED_PRINTING,
     .text = 5165,
     .item = DMPUB_DUPLEX,
     .alsoShows = kWaysToTurn,
     .read = wayOf,
     .choose = chooseWay,
     .choices = kWays,
     .isShown = isOffered,
     .isEnabled = canPrintBothSides,
     .lock = u"Duplex",
     .help = 15636},
    {.control = IDC_CHK_USE_AUTO_DUPLEX_UNIT,
     .text = 4992,
     .kind = RowKind::Check,
     .feature = Feature::UseAutoDuplexUnit,
     .field = &PrivateDevmode::manualTwoSided,
     .read = [](Sheet sheet) { return std::optional<int>(!isTurnedByHand(sheet)); },
     .choose = [](CZVUiContext& sheet, int on) { chooseUnit(sheet, on != 0); },
     .needs = Feature::UseAutoDuplexUnit,
     .isShown = [](Sheet sheet) { return BIsDuplexUnitInstalled(sheet) && BIsManualDuplexAvailable(sheet); },
     .isEnabled = canChooseUnit,
     .help = 15558},
    {.control = IDC_CHK_PRESERVE_LAYOUT,
     .text = 3430,
     .kind = RowKind::Check,
     .feature = Feature::AutoDuplexScaling,
     .read =
         [](Sheet sheet) {
             // The option at index 1 is the one that keeps the layout. With one side the box reads
             // as off even if that option is still selected, so the selection can outlast a change
             // to one side.
             const bool isKept = sheet.options().selectedIndex(Feature::AutoDuplexScaling) == 1;
             return std::optional<int>(hasBothSides(sheet) && isKept);
         },
     .choose = [](CZVUiContext& sheet, int on) { chooseToKeepLayout(sheet, on != 0); },
     .needs = Feature::AutoDuplexScaling,
     .isShown =
         [](Sheet sheet) {
             return sheet.workingSettings.spoolingMode == kAllLayoutFunctions &&
                    BIsDuplexUnitInstalled(sheet);
         },
     .isEnabled = canKeepLayout},
    {.control = IDC_CHK_FLIP_PAGES_UP,
     .text = 3001,
     .kind = RowKind::Check,
     .field = &PrivateDevmode::flipPagesUp,
     .choose = [](CZVUiContext& sheet, int up) { chooseFlipPagesUp(sheet, up != 0); },
     .isShown = isOffered,
     .isEnabled = [](Sheet sheet) { return hasBothSides(sheet) && !sheet.workingSettings.booklet; },
     .lock = u"Duplex",
     .help = 15205},
};
}  // namespace

std::span<const SettingRow> TwoSidedGroup::rows() const {
    return kRows;
}

void TwoSidedGroup::changeEntries(const SettingRow& row, ListEntries& entries) const {
    if (row.control != IDC_CBO_TWO_SIDED_PRINTING) return;
    // kWays holds all three ways, and those that the printer can't do are taken out here. With a
    // unit but no turning by hand, OneSide and ByUnit remain; OneSide is never removed.
    std::erase_if(entries, [&](const ListEntry& entry) {
        return (entry.value == ByHand && !BIsManualDuplexAvailable(sheet)) ||
               (entry.value == ByUnit && !BIsDuplexUnitInstalled(sheet));
    });
}

void TwoSidedGroup::onActivate() {
    BSyncDuplexItem(sheet);
    VCheckCustomSizeDuplex(sheet);
}
