// A look at the pages before they are printed, and the printer's own programs.
#pragma once

#include "sheets/settings_group.h"

class PreviewGroup final : public SettingsGroup {
public:
    /// The text of the box: pages have different letters to spare.
    explicit PreviewGroup(SettingsDialog& owner, RowText text = 5152);

    std::span<const SettingRow> rows() const override { return table; }
    void onOpen() override;
    void onButton(int control) override;

private:
    std::vector<SettingRow> table;
};
