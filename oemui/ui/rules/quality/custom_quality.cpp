#include "rules/quality/custom_quality.h"

#include "options/feature_tests.h"
#include "rules/description/feature_xml.h"
#include "rules/earlier_choices.h"
#include "rules/quality/quality_rules.h"

namespace {
bool isBest(const CZVUiContext& sheet) {
    return sheet.options().option(Feature::PrintQuality) == u"Best";
}

bool isMaximumDetail(const CZVUiContext& sheet) {
    const auto detail = sheet.options().option(Feature::MaximumDetail);
    return detail == u"Enabled" || detail == u"True";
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

bool BMorePassesForced(const CZVUiContext& sheet) {
    return isMaximumDetail(sheet) && BMorePassesApplies(sheet) && BIsMediaInGlossGroup(sheet);
}

void VRunQualityGroupMacros(const CZVUiContext& sheet) {
    runNodeMacros(sheet, Feature::PrintQualityGroup);
    warnOfMostDots(sheet);
}

void warnOfMostDots(const CZVUiContext& sheet) {
    const auto quality = sheet.options().option(Feature::PrintQuality);
    if (quality && equalNoCase(*quality, u"4800x1200")) runMacro(sheet, u"macro_pop_up_4800_1200_warning");
}

void VFollowCustomQuality(const CZVUiContext& sheet) {
    VRunQualityGroupMacros(sheet);
    VRunMaximumDetailMacro(sheet);
    if (BMorePassesForced(sheet)) sheet.options().select(Feature::MorePasses, 1);
}

std::array<int, 3> resolutionTexts(CZVUiContext& sheet) {
    if (!sheet.description) return {};
    const std::array<int, 3>& texts = sheet.description->results.messages;
    if (texts[0]) return texts;
    // The macros of a quality tell them, and none has been chosen yet.
    const EarlierChoices before(sheet);
    runNodeMacros(sheet, Feature::PrintQualityGroup);
    before.putBack();
    return texts;
}

std::u16string renderResolutionText(const CZVUiContext& sheet) {
    constexpr int kPrefix = 5635;
    const OptionItems options = sheet.options();
    const OPTITEM* item = options.find(Feature::DeviceResolution);
    if (!item) item = options.find(Feature::Resolution);
    const OPTPARAM* const chosen = item ? optionAt(*item, item->Sel) : nullptr;
    const WCHAR* const name = chosen ? nameOf(*chosen) : nullptr;
    return sheet.text(kPrefix) + (name ? u' ' + std::u16string(name) : std::u16string());
}
