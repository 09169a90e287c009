// Who matches the colours of a document to those of the printer, and by what.
#pragma once

#include "pages/colour_forms.h"
#include "sheets/settings_group.h"

class ColourMatchingGroup final : public SettingsGroup {
public:
    explicit ColourMatchingGroup(SettingsDialog& page);

    std::span<const SettingRow> rows() const override { return table; }
    void changeEntries(const SettingRow& row, ListEntries& entries) const override;
    void onChosen(const SettingRow& row) override;
    void onShow() override;

private:
    const ColourForm form;
    const std::vector<SettingRow> table;
};
