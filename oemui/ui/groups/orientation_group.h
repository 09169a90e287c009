// How pages lie on the paper: upright or on their side, turned, mirrored.
#pragma once

#include "sheets/settings_group.h"

class OrientationGroup final : public SettingsGroup {
public:
    using SettingsGroup::SettingsGroup;

    std::span<const SettingRow> rows() const override;
    void onActivate() override;
};
