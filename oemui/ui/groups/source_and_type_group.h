// Where the paper comes from, and of what type it is.
#pragma once

#include "sheets/settings_group.h"

class SourceAndTypeGroup final : public SettingsGroup {
public:
    explicit SourceAndTypeGroup(SettingsDialog& owner);

    std::span<const SettingRow> rows() const override { return table; }
    bool mayChoose(const SettingRow& row, int value) override;
    void onChosen(const SettingRow& row) override;
    void onLeave() override;

private:
    std::vector<SettingRow> table;
    std::u16string previous;  // type, while another is being chosen
};
