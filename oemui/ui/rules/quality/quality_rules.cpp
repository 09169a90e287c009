/*
 * Moves quality settings between the sheet's options, a macro scan and the feature description.
 * The findings of a scan are selected as options, and the chosen resolution is copied into the
 * sheet as text. Two functions run macros of the description: one takes the answer to the margin
 * question back into an option, the other picks its macro by the chosen medium and the state of
 * maximum detail. A missing item, option or description ends the step concerned without an error.
 */
#include "rules/quality/quality_rules.h"

#include <algorithm>

#include "options/feature_tests.h"
#include "rules/description/feature_xml.h"

// The earlier text stays when the item, its keyword or its option can't be found. Longer names are
// cut to 255 characters.
void VCachePrintQualityOption(CZVUiContext& sheet) {
    const OPTITEM* const item = sheet.options().findById(DMPUB_PRINTQUALITY);
    const auto feature = item ? keywordOf(*item) : std::nullopt;
    if (const auto option = feature ? sheet.options().option(*feature) : std::nullopt)
        sheet.printQuality = option->substr(0, 255);
}

// --- what the feature description knows

void VRestoreQualityOptions(const CZVUiContext& sheet, const MacroScan& scan) {
    if (!sheet.core || !sheet.core->poemuiobj) return;
    if (OPTITEM* const groups = sheet.options().find(Feature::PrintQualityGroup)) {
        // A negative group turns into a huge number here, so the one comparison with the size
        // catches both ends of the range. Group 0 is the option "PQGroup_1".
        const auto place = static_cast<std::size_t>(scan.selectedGroup);
        const bool isHidden = place >= scan.groupHidden.size() || scan.groupHidden[place];
        if (isHidden)
            sheet.options().apply(*groups, {});
        else
            sheet.options().select(Feature::PrintQualityGroup,
                                   formatText(u"PQGroup_%d", {scan.selectedGroup + 1}), kDocumentSheet);
        // Applies even when the group is hidden, but not on a sheet without quality groups.
        if (!scan.printQuality.empty()) sheet.options().select(Feature::PrintQuality, scan.printQuality);
    }
    // "Off" needs both a state other than Disabled and the scan's own finding that it is off;
    // otherwise the first option is chosen.
    if (scan.turboMode == ScanState::Disabled || !scan.turboModeOff)
        sheet.options().select(Feature::TurboMode, 0);
    else
        sheet.options().select(Feature::TurboMode, u"Off");
    sheet.options().select(Feature::PhotoPaperPrinting,
                           scan.photoPaper == ScanState::Disabled ? 0 : scan.photoPaperChoice);

    OPTITEM* const resolution = sheet.options().findById(DMPUB_PRINTQUALITY);
    const auto feature = resolution ? keywordOf(*resolution) : std::nullopt;
    if (feature && !scan.resolution.empty()) sheet.options().select(*feature, scan.resolution);
    if (!scan.quickdot.empty()) sheet.options().select(Feature::Quickdot, scan.quickdot);
    if (!scan.screen.empty()) sheet.options().select(Feature::LpiSelection, scan.screen);
}

void VApplyMinimizeMarginPopup(CZVUiContext& sheet) {
    constexpr WCHAR kQuestion[] = u"macro_pop_up_MinimizeMargin";
    if (!sheet.marginPopupPending) return;
    if (!sheet.description || !sheet.description->isLoaded() || !sheet.description->macros.find(kQuestion))
        return;
    // Reset first, so that an answer to an earlier question can't count for this one. If it is
    // still 0 after the macro, the margins stay as they are.
    sheet.description->popupResult = 0;
    sheet.description->runMacro(kQuestion, sheet.core);
    // Whoever was asked and declined keeps the usual margins.
    if (const int answer = sheet.description->popupResult)
        sheet.options().select(Feature::MinimizeMargins, answer == IDOK);
}

bool BIsMediaInGroup(const CZVUiContext& sheet, std::u16string_view group) {
    std::vector<std::u16string> first, second;
    const auto medium = sheet.options().option(Feature::MediaType);
    if (!medium || !sheet.description || !sheet.description->groupLists(group, first, second)) return false;
    // Descriptions have the names in either list.
    const auto isMedium = [&](const std::u16string& name) { return equalNoCase(name, *medium); };
    return std::ranges::any_of(first, isMedium) || std::ranges::any_of(second, isMedium);
}

void VRunMaximumDetailMacro(const CZVUiContext& sheet) {
    struct MediaGroup {
        const WCHAR* name;
        const WCHAR* macro;
    };
    constexpr MediaGroup kGroups[] = {{u"ZVPCnLCMediaGroup", u"macro_ZVMaximumDetail_PCnLC"},
                                      {u"ZVGlossEnhancerMediaGroup", u"macro_ZVMaximumDetail_Glossy"},
                                      {u"HWCnDFAMediaGroup", u"macro_ZVMaximumDetail_HWCnDFA"}};
    const auto detail = sheet.options().option(Feature::MaximumDetail);
    if (!detail || !sheet.description || !sheet.description->isLoaded()) return;
    // The first group that has the medium decides, and this general name remains when none has it.
    // A medium in the second group with detail "False" runs "macro_ZVMaximumDetail_Glossy_D"; one
    // in no group with "True" runs "macro_ZVMaximumDetail_E".
    std::u16string macro = u"macro_ZVMaximumDetail";
    for (const MediaGroup& group : kGroups) {
        if (!BIsMediaInGroup(sheet, group.name)) continue;
        macro = group.macro;
        break;
    }
    const bool isOff = equalNoCase(*detail, u"Disabled") || equalNoCase(*detail, u"False");
    sheet.description->runMacro(macro + (isOff ? u"_D" : u"_E"), sheet.core);
}
