// Paper types of a person's own, from the maker's colour utility: on wide printers for one printer, on others
// for all that take them. Where it is installed the list of types ends with "Add Custom Paper...", and with a
// way to fetch them once it has been started.
#pragma once

#include "sheets/settings_group.h"

class NewPapersGroup final : public SettingsGroup {
public:
    explicit NewPapersGroup(SettingsDialog& owner);

    void changeEntries(const SettingRow& row, ListEntries& entries) const override;
    void onOwnEntry(const SettingRow& row, int value) override;

private:
    std::optional<std::u16string> utility() const;
    void make();
    void fetch();

    const bool isOffered;
    bool mayBeMore = false;
};
