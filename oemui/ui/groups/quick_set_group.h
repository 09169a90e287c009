// All settings of the sheet under a name: a list of those that there are, in which a new name can be typed.
#pragma once

#include "sheets/settings_group.h"
#include "shortcuts/shortcuts.h"
#include "windows/typed_fields.h"

class QuickSetGroup final : public SettingsGroup {
public:
    using SettingsGroup::SettingsGroup;

    std::span<const SettingRow> rows() const override;
    void onOpen() override;
    bool isEnabled(const SettingRow& row) const override;
    std::optional<int> ownValue(const SettingRow& row) const override;
    void changeEntries(const SettingRow& row, ListEntries& entries) const override;
    void onAccepted(const SettingRow& row) override;
    void onButton(int control) override;
    void onShow() override;

private:
    const KeptSet* shown() const;
    std::u16string typed() const;
    void save();
    bool mayUse(const std::u16string& name) const;
    void remove();
    int say(int text, UINT kind) const;

    AskingField nameField;
    bool wasDeleted = false;  // the list asks for another name then
};
