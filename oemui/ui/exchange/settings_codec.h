// Settings that no option of the driver stands for, as tickets write them: "WMColor" is "Red".
#pragma once

#include "options/option_items.h"
#include "private_devmode.h"

/// Landscape on the paper's other side; drivers and tickets call it the same.
inline constexpr WCHAR kOtherLandscape[] = u"Landscape_CC270";

class SettingsCodec {
public:
    SettingsCodec(const OEMCUIPPARAM& block, PrivateDevmode& settings) : block(block), settings(settings) {}

    /// The driver's items stay as they are. False for a feature that isn't kept here. An option that the
    /// feature doesn't have changes nothing.
    bool write(std::u16string_view feature, std::u16string_view option);
    /// Nothing for other features.
    std::optional<std::u16string> read(std::u16string_view feature) const;

    /// Whether a feature is exported from the settings.
    static bool holds(std::u16string_view feature);
    /// What other settings say about a feature that is kept here.
    static void copy(std::u16string_view feature, PrivateDevmode& to, const PrivateDevmode& from);

private:
    void setGray(bool gray);
    std::u16string orientation() const;

    const OEMCUIPPARAM& block;
    PrivateDevmode& settings;
};

/// A booklet decides how its pages are laid out.
void applyBookletLayout(PrivateDevmode& settings);
