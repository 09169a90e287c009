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
constexpr Feature kMargins = Feature::PrintWithMargins;
constexpr int kAutomaticOption = 3;
}  // namespace

BOOL FeatureControlGroup::attachWindows(HWND page, HWND control) {
    if (!IsWindow(page) || !IsWindow(control)) return false;
    dialog = page;
    return tip.attach(control);
}

void FeatureControlGroup::detach() {
    dialog = nullptr;
    tip.detach();
    entries.clear();
}

void FeatureControlGroup::enableControl(int id, bool enable, bool uncheck) const {
    const HWND control = dialog ? GetDlgItem(dialog, id) : nullptr;
    if (!control) return;
    if (uncheck) SendMessageW(control, BM_SETCHECK, BST_UNCHECKED, 0);
    EnableWindow(control, enable);
}

BOOL FeatureControlGroup::enable(bool enable) {
    enabled = enable;
    for (const Entry& entry : entries) EnableWindow(entry.window, enable);
    return !entries.empty();
}

BOOL FeatureControlGroup::setCurrentIndex(int selected) {
    if (selected < 0) return false;
    index = selected;
    return true;
}

BOOL FeatureControlGroup::setCurrentOption(std::u16string_view chosen) {
    option = chosen;
    return true;
}

std::u16string FeatureControlGroup::currentOption() {
    if (const auto current = sheet.options().option(featureKeyword)) option = *current;
    return option;
}

BOOL FeatureControlGroup::addControl(HWND window, int id, std::u16string_view shownOption) {
    if (window && id == 0)
        id = GetDlgCtrlID(window);
    else if (!window && id != 0)
        window = GetDlgItem(dialog, id);
    else
        return false;
    if (shownOption.empty() || id == 0 || !IsWindow(window)) return false;
    entries.push_back({std::u16string(shownOption), window, id});
    return true;
}

BOOL FeatureControlGroup::removeControl(HWND window, int id, std::u16string_view shownOption) {
    return std::erase_if(entries, [&](const Entry& entry) {
               return equalNoCase(entry.option, shownOption) &&
                      (window ? entry.window == window : entry.id == id);
           }) > 0;
}

// --- margins

BOOL MarginsControlGroup::attachWindows(HWND page, HWND control) {
    if (!FeatureControlGroup::attachWindows(page, control)) return false;
    addControl(control, 0, u"AllOptions");
    showState();
    return true;
}

BOOL MarginsControlGroup::enable(bool enable) {
    enabled = enable;
    if (enable) return true;
    enableControl(kAutomaticMargins, false, true);
    enableControl(kMarginsButton, false);
    enableControl(kMarginsInfo, false);
    return true;
}

BOOL MarginsControlGroup::setCurrentIndex(int selected) {
    return sheet.options().select(kMargins, selected);
}

// Several options are "not automatic": the one that the user chose among them stays.
BOOL MarginsControlGroup::setCurrentOption(std::u16string_view chosen) {
    const bool automatic = equalNoCase(chosen, u"AutoOn");
    const bool stays = !automatic && currentOption() == u"AutoOff";
    option = chosen;
    return stays || setCurrentIndex(automatic ? kAutomaticOption : 0);
}

std::u16string MarginsControlGroup::currentOption() {
    if (const auto selected = sheet.options().selectedIndex(kMargins))
        option = selected == kAutomaticOption ? u"AutoOn" : u"AutoOff";
    return option;
}

// --- grayscale

BOOL GrayscaleControlGroup::attachWindows(HWND page, HWND control) {
    if (!FeatureControlGroup::attachWindows(page, control)) return false;
    if (!std::exchange(wasAttached, true)) enabled = IsWindowEnabled(control);
    showState();
    return true;
}

BOOL GrayscaleControlGroup::enable(bool enable) {
    enabled = enable;
    enableControl(kGrayscale, enable && sheet.grayscaleOffered);
    return true;
}

BOOL GrayscaleControlGroup::setCurrentOption(std::u16string_view chosen) {
    constexpr std::u16string_view kOff = u"FALSE";
    if (!equalNoCase(chosen, kOff) && !equalNoCase(chosen, u"GrayandBlackInks") &&
        !equalNoCase(chosen, u"FullSetofInks"))
        return false;
    const auto colours = sheet.options().option(Feature::ColorOptions);
    option = colours && equalNoCase(*colours, u"Color") ? kOff : chosen;
    sheet.options().select(Feature::PrintInGrayScale, option);
    return true;
}

// --- more passes

BOOL MorePassesControlGroup::attachWindows(HWND page, HWND control) {
    if (!FeatureControlGroup::attachWindows(page, control)) return false;
    showState();
    return true;
}

BOOL MorePassesControlGroup::enable(bool enable) {
    enabled = enable;
    enableControl(kMorePasses, enable, !enable);
    return true;
}

BOOL MorePassesControlGroup::setCurrentOption(std::u16string_view chosen) {
    option = chosen;
    if (equalNoCase(chosen, u"Enabled") || equalNoCase(chosen, u"Disabled"))
        sheet.options().select(Feature::MorePasses, chosen);
    return true;
}
