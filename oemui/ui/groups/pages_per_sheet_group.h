// How many pages share a side, in which order, as a booklet; or how many sheets share a page, as a poster.
#pragma once

#include "sheets/settings_group.h"

class PagesPerSheetGroup final : public SettingsGroup {
public:
    using SettingsGroup::SettingsGroup;

    std::span<const SettingRow> rows() const override;
    void changeEntries(const SettingRow& row, ListEntries& entries) const override;
    void onButton(int control) override;
};
