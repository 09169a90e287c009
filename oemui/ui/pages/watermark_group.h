// Which watermark lies across the pages.
#pragma once

#include "sheets/settings_group.h"

class WatermarkGroup final : public SettingsGroup {
public:
    using SettingsGroup::SettingsGroup;

    std::span<const SettingRow> rows() const override;
    void onActivate() override;
    void changeEntries(const SettingRow& row, ListEntries& entries) const override;
    void onButton(int control) override;

    /// What people made of their watermarks. False when it can't be stored, and they don't want to lose it.
    bool save() const;
};
