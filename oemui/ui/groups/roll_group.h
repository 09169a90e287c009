// Paper on a roll: what is saved of it, whether it is cut, and which way pages lie on it.
#pragma once

#include "sheets/settings_group.h"

class RollGroup final : public SettingsGroup {
public:
    /// Wide printers have these settings on another page than the rest.
    enum Place { WidePrinters, OtherPrinters };
    RollGroup(SettingsDialog& owner, Place place);

    std::span<const SettingRow> rows() const override { return table; }
    void onActivate() override;

private:
    std::vector<SettingRow> table;
};
