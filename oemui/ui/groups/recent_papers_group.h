// Where papers and their types are chosen from trees, their lists show what was used lately, with "More..."
// for the tree. For pages that have one of these lists or both.
#pragma once

#include "sheets/settings_group.h"

class RecentPapersGroup final : public SettingsGroup {
public:
    using SettingsGroup::SettingsGroup;

    /// Entries of other groups' own stay, and come last.
    void changeEntries(const SettingRow& row, ListEntries& entries) const override;
    void onOwnEntry(const SettingRow& row, int value) override;
    void onActivate() override;
};
