/*
 * Decides which extras of print quality go with the chosen paper type, and runs the description's
 * macros that follow from a choice. The tests read the sheet's present options and look up the
 * medium in the description's groups, so their answers change as soon as a macro or a choice
 * changes an option. followCustomQuality therefore runs the macros first and forces passes last.
 * The resolution texts come from the results that macros leave in the description.
 */
#include "rules/quality/custom_quality.h"

#include <algorithm>

#include "options/feature_tests.h"
#include "rules/description/feature_xml.h"
#include "rules/earlier_choices.h"

namespace {
// A missing quality compares unequal, so it is not the best.
bool isBest(const CZVUiContext& sheet) {
    return sheet.options().option(Feature::PrintQuality) == u"Best";
}

// Descriptions name the switch in two ways; a printer without it counts as not set to maximum
// detail.
bool isMaximumDetail(const CZVUiContext& sheet) {
    const auto detail = sheet.options().option(Feature::MaximumDetail);
    return detail == u"Enabled" || detail == u"True";
}
// False without a chosen medium, without a description, or when the description can't supply the
// group.
bool BIsMediaInGroup(const CZVUiContext& sheet, std::u16string_view group) {
    std::vector<std::u16string> first, second;
    const auto medium = sheet.options().option(Feature::MediaType);
    if (!medium || !sheet.description || !sheet.description->groupLists(group, first, second)) return false;
    // Descriptions have the names in either list.
    const auto isMedium = [&](const std::u16string& name) { return equalNoCase(name, *medium); };
    return std::ranges::any_of(first, isMedium) || std::ranges::any_of(second, isMedium);
}
}  // namespace

bool BIsMediaInGlossGroup(const CZVUiContext& sheet) {
    return BIsMediaInGroup(sheet, u"ZVGlossEnhancerMediaGroup");
}

bool BGlossEnhancerApplies(const CZVUiContext& sheet) {
    return exists(sheet.options(), Feature::NKLGlossEnhancer) && BIsMediaInGlossGroup(sheet) && isBest(sheet);
}

bool BMorePassesApplies(const CZVUiContext& sheet) {
    return exists(sheet.options(), Feature::MorePasses) &&
           BIsMediaInGroup(sheet, u"ZVMorePassesMediaGroup") && isBest(sheet);
}

// All three must hold, and BMorePassesApplies brings in the best quality. The medium thus has to
// be in the group for passes and in the one for gloss.
bool areMorePassesForced(const CZVUiContext& sheet) {
    return isMaximumDetail(sheet) && BMorePassesApplies(sheet) && BIsMediaInGlossGroup(sheet);
}

void VRunQualityGroupMacros(CZVUiContext& sheet) {
    runNodeMacros(sheet, Feature::PrintQualityGroup);
    warnOfMostDots(sheet);
}

void warnOfMostDots(CZVUiContext& sheet) {
    const auto quality = sheet.options().option(Feature::PrintQuality);
    if (quality && equalNoCase(*quality, u"4800x1200")) runMacro(sheet, u"macro_pop_up_4800_1200_warning");
}

// The medium picks the macro and the detail picks its ending. The first group that has the medium
// wins, so their order counts: a medium of the first group with detail Disabled runs
// macro_ZVMaximumDetail_PCnLC_D. A medium in none of them gets the general name with the same
// endings.
void VRunMaximumDetailMacro(CZVUiContext& sheet) {
    struct MediaGroup {
        const WCHAR* name;
        const WCHAR* macro;
    };
    constexpr MediaGroup kGroups[] = {{u"ZVPCnLCMediaGroup", u"macro_ZVMaximumDetail_PCnLC"},
                                      {u"ZVGlossEnhancerMediaGroup", u"macro_ZVMaximumDetail_Glossy"},
                                      {u"HWCnDFAMediaGroup", u"macro_ZVMaximumDetail_HWCnDFA"}};
    const auto detail = sheet.options().option(Feature::MaximumDetail);
    if (!detail || !sheet.description || !sheet.description->isLoaded()) return;
    std::u16string macro = u"macro_ZVMaximumDetail";
    for (const MediaGroup& group : kGroups) {
        if (!BIsMediaInGroup(sheet, group.name)) continue;
        macro = group.macro;
        break;
    }
    // Everything but these two words counts as on.
    const bool isOff = equalNoCase(*detail, u"Disabled") || equalNoCase(*detail, u"False");
    sheet.description->runMacro(macro + (isOff ? u"_D" : u"_E"), sheet.core);
}

void followDetail(CZVUiContext& sheet) {
    // A printer with this feature has one macro for it, which takes the place of the one chosen by
    // medium.
    if (exists(sheet.options(), Feature::OptimizeFor)) return runMacro(sheet, u"macro_ZVOptimizeFor");
    VRunMaximumDetailMacro(sheet);
}

void followCustomQuality(CZVUiContext& sheet) {
    VRunQualityGroupMacros(sheet);
    VRunMaximumDetailMacro(sheet);
    // Asked after the macros, since they may have changed what it depends on, and so that they
    // can't undo the selection.
    if (areMorePassesForced(sheet)) sheet.options().select(Feature::MorePasses, 1);
}

std::array<int, 3> resolutionTexts(CZVUiContext& sheet) {
    if (!sheet.description) return {};
    // A reference on purpose: after the macros have run it shows their new results, without being
    // fetched again.
    const std::array<int, 3>& texts = sheet.description->results.messages;
    if (texts[0]) return texts;
    // The macros of a quality tell them, and none has been chosen yet.
    EarlierChoices before(sheet);
    runNodeMacros(sheet, Feature::PrintQualityGroup);
    before.putBack();
    return texts;
}

// Prefers the device's resolution to the general one. Without a chosen option or its name, only
// the leading text is returned.
std::u16string renderResolutionText(const CZVUiContext& sheet) {
    constexpr int kPrefix = 5635;
    const OptionItems options = sheet.options();
    const OPTITEM* item = options.find(Feature::DeviceResolution);
    if (!item) item = options.find(Feature::Resolution);
    const OPTPARAM* const chosen = item ? optionAt(*item, item->Sel) : nullptr;
    const WCHAR* const name = chosen ? nameOf(*chosen) : nullptr;
    return sheet.text(kPrefix) + (name ? u' ' + std::u16string(name) : std::u16string());
}
