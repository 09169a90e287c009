#include "rules/description/control_groups.h"

#include "text.h"

namespace {
// Controls of the pages that show these features.
enum Control : int {
    kGrayscale = 917,
    kMorePasses = 999,
    kAutomaticMargins = 1020,
    kMarginsInfo = 1048,
    kMarginsButton = 1050,
};
constexpr std::u16string_view kMargins = u"ZVPrintWithMargins";
constexpr int kAutomaticOption = 3;
}  // namespace

BOOL FeatureControlGroup::BAttachWindows(HWND page, HWND control) {
    if (!IsWindow(page) || !IsWindow(control)) return FALSE;
    dialog = page;
    return tip.BAttach(control);
}

void FeatureControlGroup::BDetach() {
    dialog = nullptr;
    tip.VDetach();
    entries.clear();
}

// The constraints may have spoken before the page was shown. Nothing is written unless they did: looking at a
// page changes no option.
void FeatureControlGroup::showState() {
    BEnable(enabled);
    const std::u16string kept = option;
    if (!kept.empty() && !equalNoCase(currentOption(), kept)) BSetCurrentOption(kept);
}

void FeatureControlGroup::enableControl(int id, bool enable, bool uncheck) const {
    const HWND control = dialog ? GetDlgItem(dialog, id) : nullptr;
    if (!control) return;
    if (uncheck) SendMessageW(control, BM_SETCHECK, BST_UNCHECKED, 0);
    EnableWindow(control, enable);
}

BOOL FeatureControlGroup::BEnable(bool enable) {
    enabled = enable;
    for (const Entry& entry : entries) EnableWindow(entry.window, enable);
    return !entries.empty();
}

BOOL FeatureControlGroup::BSetCurrentIndex(int selected) {
    if (selected < 0) return FALSE;
    index = selected;
    return TRUE;
}

BOOL FeatureControlGroup::BSetCurrentOption(std::u16string_view chosen) {
    option = chosen;
    return TRUE;
}

std::u16string FeatureControlGroup::currentOption() {
    if (const auto current = context.options().option(featureKeyword)) option = *current;
    return option;
}

BOOL FeatureControlGroup::BAddControl(HWND window, int id, std::u16string_view shownOption) {
    if (window && id == 0)
        id = GetDlgCtrlID(window);
    else if (!window && id != 0)
        window = GetDlgItem(dialog, id);
    else
        return FALSE;
    if (shownOption.empty() || id == 0 || !IsWindow(window)) return FALSE;
    entries.push_back({std::u16string(shownOption), window, id});
    return TRUE;
}

BOOL FeatureControlGroup::BRemoveControl(HWND window, int id, std::u16string_view shownOption) {
    return std::erase_if(entries, [&](const Entry& entry) {
               return equalNoCase(entry.option, shownOption) &&
                      (window ? entry.window == window : entry.id == id);
           }) > 0;
}

// --- margins

BOOL MarginsControlGroup::BAttachWindows(HWND page, HWND control) {
    if (!FeatureControlGroup::BAttachWindows(page, control)) return FALSE;
    BAddControl(control, 0, u"AllOptions");
    showState();
    return TRUE;
}

BOOL MarginsControlGroup::BEnable(bool enable) {
    enabled = enable;
    if (enable) return TRUE;
    enableControl(kAutomaticMargins, false, true);
    enableControl(kMarginsButton, false);
    enableControl(kMarginsInfo, false);
    return TRUE;
}

BOOL MarginsControlGroup::BSetCurrentIndex(int selected) {
    return context.options().select(kMargins, selected, kDocumentSheet) == kOptionDone;
}

// Several options are "not automatic": the one that the user chose among them stays.
BOOL MarginsControlGroup::BSetCurrentOption(std::u16string_view chosen) {
    const bool automatic = equalNoCase(chosen, u"AutoOn");
    const bool stays = !automatic && currentOption() == u"AutoOff";
    option = chosen;
    return stays || BSetCurrentIndex(automatic ? kAutomaticOption : 0);
}

std::u16string MarginsControlGroup::currentOption() {
    int selected = 0;
    if (context.options().selectedIndex(kMargins, selected) == kOptionDone)
        option = selected == kAutomaticOption ? u"AutoOn" : u"AutoOff";
    return option;
}

// --- grayscale

BOOL GrayscaleControlGroup::BAttachWindows(HWND page, HWND control) {
    if (!FeatureControlGroup::BAttachWindows(page, control)) return FALSE;
    if (!std::exchange(wasAttached, true)) enabled = IsWindowEnabled(control);
    showState();
    return TRUE;
}

BOOL GrayscaleControlGroup::BEnable(bool enable) {
    enabled = enable;
    enableControl(kGrayscale, enable && context.grayscaleOffered);
    return TRUE;
}

BOOL GrayscaleControlGroup::BSetCurrentOption(std::u16string_view chosen) {
    constexpr std::u16string_view kOff = u"FALSE";
    if (!equalNoCase(chosen, kOff) && !equalNoCase(chosen, u"GrayandBlackInks") &&
        !equalNoCase(chosen, u"FullSetofInks"))
        return FALSE;
    const auto colours = context.options().option(u"ZVColorOptions");
    option = colours && equalNoCase(*colours, u"Color") ? kOff : chosen;
    context.options().select(u"ZVPrintInGrayScale", option, kDocumentSheet);
    return TRUE;
}

// --- more passes

BOOL MorePassesControlGroup::BAttachWindows(HWND page, HWND control) {
    if (!FeatureControlGroup::BAttachWindows(page, control)) return FALSE;
    showState();
    return TRUE;
}

BOOL MorePassesControlGroup::BEnable(bool enable) {
    enabled = enable;
    enableControl(kMorePasses, enable, !enable);
    return TRUE;
}

BOOL MorePassesControlGroup::BSetCurrentOption(std::u16string_view chosen) {
    option = chosen;
    if (equalNoCase(chosen, u"Enabled") || equalNoCase(chosen, u"Disabled"))
        context.options().select(u"ZVMorePasses", chosen, kDocumentSheet);
    return TRUE;
}
