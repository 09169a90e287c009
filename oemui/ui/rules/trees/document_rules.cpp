// Rules that follow each change of the document's tree.
#include "printer/printer_facts.h"
#include "rules/colour/colour_choice.h"
#include "rules/layout/page_order.h"
#include "rules/setup/install_time.h"
#include "rules/trees/tree_rules.h"

// Runs after a choice, when the page becomes active and again before the settings are applied, so
// the rules must bear being repeated on a tree they have already settled. False means that there
// were no stored settings and no rule ran; it doesn't tell whether a rule changed an item.
bool BApplyChangeRules(CZVUiContext& sheet) {
    if (!sheet.storedSettings()) return false;
    const int pdl = pdlOf(sheet);
    if (pdl == kPostScript) VResetQualityFor300Dpi(sheet);
    if (pdl == kPcl5) VSwitchGraphicsModeToVector(sheet);
    VSyncFirstFeatureItem(sheet);
    BRefreshConstrainedColorItems(sheet);
    disableWithoutUse(sheet);
    return true;
}

void VReadLayoutSelection(CZVUiContext& sheet) {
    // Places count from 0, so 2 is the third. A missing item or a selection outside 0 to 3 leaves
    // the earlier value in the working settings.
    constexpr int kPlace = 2;
    const OPTITEM* const item = sheet.options().findById(DMPUB_NONE, kPlace);
    if (item && item->Sel >= 0 && item->Sel <= 3) sheet.workingSettings.thirdOwnOption = item->Sel;
}

void VResetQualityFor300Dpi(CZVUiContext& sheet) {
    constexpr int kPlace = 2;  // among the driver's own features
    const OPTITEM* const quality = sheet.options().findById(DMPUB_PRINTQUALITY);
    if (!sheet.workingSettings.thirdOwnOption || !quality) return;
    const auto feature = keywordOf(*quality);
    const auto resolution = feature ? sheet.options().option(*feature) : std::nullopt;
    // In "300dpi" the last d is at index 3, which leaves "300" to be read as the number. A keyword
    // without a d, or with another number, ends the rule before an item is touched.
    const std::size_t unit = resolution ? resolution->rfind(u'd') : std::u16string::npos;
    if (unit == std::u16string::npos || leadingNumber(resolution->substr(0, unit)) != 300) return;
    OPTITEM* const limited = sheet.options().findById(DMPUB_NONE, kPlace);
    if (limited && limited->Sel == 2) sheet.options().apply(*limited, {.select = 0});
}

// Only where the choice can't be printed; else a person could never make it.
void VSwitchGraphicsModeToVector(CZVUiContext& sheet) {
    if (isInConflict(sheet.options().find(Feature::GraphicsMode)) &&
        sheet.options().option(Feature::GraphicsMode) == u"RASTERMODE")
        sheet.options().select(Feature::GraphicsMode, u"ZVGL2MODE");
}

/// The driver's feature that stands behind those for layout functions and colour, where it has them.
static OPTITEM* itemBehindColour(CZVUiContext& sheet) {
    // Each of the two conditions that holds moves the wanted feature one place on: with both it is
    // 1 + 1 = 2, with neither 0.
    const int place =
        keepsPages(sheet.core->hPrinter) + (sheet.options().find(Feature::ColorMode) != nullptr);
    return sheet.options().findById(DMPUB_NONE, place);
}

void VApplyTextAsBlackRule(CZVUiContext& sheet) {
    const OPTITEM* const black = sheet.options().find(Feature::TextAsBlack);
    OPTITEM* const coloured = black ? itemBehindColour(sheet) : nullptr;
    // The counted place may turn out to be TextAsBlack itself, which would then switch itself off
    // and lock itself.
    if (!coloured || coloured == black) return;
    // The lock doubles as a memory: when black text is off, only an item that is still disabled
    // gets released, so repeated calls don't mark it as changed each time.
    if (black->Sel == 1) {
        coloured->Sel = 0;
        coloured->Flags |= OPTIF_CHANGED | OPTIF_DISABLED;
    } else if (coloured->Flags & OPTIF_DISABLED) {
        // A shortcut may have chosen for it meanwhile.
        sheet.options().apply(*coloured, {.set = OPTIF_CHANGED | OPTIF_CALLBACK, .clear = OPTIF_DISABLED});
    }
}

bool BForceColorModeForPcl3(CZVUiContext& sheet) {
    OPTITEM* const mode = sheet.core ? itemBehindColour(sheet) : nullptr;
    if (!mode || (mode->Sel != 0 && mode->Sel != 1)) return false;
    // `afterEach` calls this again and again, so an item that is already at 1 and hidden is left
    // alone and still counts as success.
    if (mode->Sel == 1 && mode->Flags & OPTIF_HIDE) return true;
    return sheet.options().apply(*mode, {.select = 1, .set = OPTIF_HIDE | OPTIF_CHANGED});
}

// --- values behind a switch: the switch shows a button, and the button's dialog sets the value

namespace {
struct SwitchedValue {
    Feature choice, value;
};
// Read by `valueBehind` and by the reset below. A further row also needs its switch in the list in
// `showButtons`, or its button wouldn't follow the switch.
constexpr SwitchedValue kSwitchedValues[] = {{Feature::DryTimeOption, Feature::DryTime},
                                             {Feature::InkVolumeOption, Feature::InkVolume},
                                             {Feature::OverSprayOption, Feature::OverSpray}};
}  // namespace

std::optional<Feature> valueBehind(const OPTITEM& choice) {
    for (const SwitchedValue& row : kSwitchedValues)
        if (isFeature(&choice, row.choice)) return row.value;
    return {};
}

void VResetDryTimeValues(CZVUiContext& sheet) {
    for (const SwitchedValue& row : kSwitchedValues) {
        const OPTITEM* const choice = sheet.options().find(row.choice);
        // Only a switch at 0 sends its value back to the install-time one; behind a switch that is
        // on, the person's value stays.
        if (!choice || choice->Sel != 0) continue;
        const std::u16string usual = VGetInstallTimeOption(sheet, row.value);
        const auto current = sheet.options().option(row.value);
        if (!usual.empty() && current && !equalNoCase(*current, usual))
            sheet.options().select(row.value, usual);
    }
}

// The reverse of the reset above: a value that equals the install-time one, whatever its case,
// turns its switch off. False for an item that is no switch, is off already or has no known
// install-time value.
bool BSwitchOffIfDefault(CZVUiContext& sheet, OPTITEM& choice) {
    const auto value = valueBehind(choice);
    if (!value || choice.Sel == 0) return false;
    const std::u16string usual = VGetInstallTimeOption(sheet, *value);
    const auto current = sheet.options().option(*value);
    return !usual.empty() && current && equalNoCase(*current, usual) &&
           sheet.options().apply(choice, {.select = 0, .unmarked = 0});
}
