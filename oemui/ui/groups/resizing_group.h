// How large pages come out: as they are, on other paper, or at a percentage.
#pragma once

#include "sheets/settings_group.h"

class ResizingGroup final : public SettingsGroup {
public:
    using SettingsGroup::SettingsGroup;

    std::span<const SettingRow> rows() const override;
    void onActivate() override;
    bool isEnabled(const SettingRow& row) const override;
    std::optional<int> ownValue(const SettingRow& row) const override;
    void changeEntries(const SettingRow& row, ListEntries& entries) const override;
    void onAccepted(const SettingRow& row) override;

private:
    bool asksForPercentage = false;  // which may well be 100
};
