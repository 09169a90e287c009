// Printing on both sides: whether, by whom the paper is turned, and over which edge.
#pragma once

#include "sheets/settings_group.h"

class TwoSidedGroup final : public SettingsGroup {
public:
    using SettingsGroup::SettingsGroup;

    std::span<const SettingRow> rows() const override;
    void changeEntries(const SettingRow& row, ListEntries& entries) const override;
    void onActivate() override;
};
