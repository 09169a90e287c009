// The margins, and whether pages lie in the middle of the paper.
#pragma once

#include "sheets/settings_group.h"

class MarginsGroup final : public SettingsGroup {
public:
    using SettingsGroup::SettingsGroup;

    std::span<const SettingRow> rows() const override;
    void onLeave() override;
    bool isEnabled(const SettingRow& row) const override;
    void onChosen(const SettingRow& row) override;
};
