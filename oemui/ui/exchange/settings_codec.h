// Settings that no option of the driver stands for, as tickets write them: "WMColor" is "Red".
#pragma once

#include "options/option_items.h"
#include "private_devmode.h"

/// Landscape on the paper's other side; drivers and tickets call it the same.
inline constexpr WCHAR kOtherLandscape[] = u"Landscape_CC270";

/// False for a feature that isn't kept here. An option that the feature doesn't have changes nothing.
bool writeSetting(PrivateDevmode& settings, std::u16string_view feature, std::u16string_view option);
/// Nothing for other features. A few are told by the document beside its settings.
std::optional<std::u16string> readSetting(const OEMCUIPPARAM& block, const PrivateDevmode& settings,
                                          std::u16string_view feature);
/// Whether a feature is exported from the settings.
bool isSetting(std::u16string_view feature);
/// What other settings say about a feature that is kept here.
void copySetting(std::u16string_view feature, PrivateDevmode& to, const PrivateDevmode& from);

/// A booklet decides how its pages are laid out.
void applyBookletLayout(PrivateDevmode& settings);
