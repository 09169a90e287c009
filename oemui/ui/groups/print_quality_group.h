// How well it is printed: a list of qualities with what belongs to them, or on wide printers a slider between
// speed and quality with settings of one's own.
#pragma once

#include "sheets/settings_group.h"

class PrintQualityGroup final : public SettingsGroup {
public:
    using SettingsGroup::SettingsGroup;

    std::span<const SettingRow> rows() const override;
    void changeEntries(const SettingRow& row, ListEntries& entries) const override;
    void onChosen(const SettingRow& row) override;
    void onButton(int control) override;
    void onShow() override;
    void onLeave() override;

private:
    void showResolutions() const;
};
