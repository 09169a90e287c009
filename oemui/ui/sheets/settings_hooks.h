// What a table of settings can't say. The frame asks the groups of a dialog or page, then the dialog or page
// itself.
#pragma once

#include "sheets/setting_rows.h"

class SettingsHooks {
public:
    virtual ~SettingsHooks() = default;

    virtual std::span<const SettingRow> rows() const { return {}; }
    /// For rows that depend on what is chosen, before rows() is asked: when the controls exist, and anew when
    /// renewRows() was called. Controls that belong to them can be made and destroyed here.
    virtual void makeRows() {}

    /// The controls exist; what the table says is shown right after.
    virtual void onOpen() {}
    /// What depends on the dialog's own state, beside what the row says.
    virtual bool isShown(const SettingRow&) const { return true; }
    virtual bool isEnabled(const SettingRow&) const { return true; }
    /// What the row shows in place of the sheet's value.
    virtual std::optional<int> ownValue(const SettingRow&) const { return {}; }
    /// The entries of a list: those of the driver or the table, with one's own before, between, behind.
    virtual void changeEntries(const SettingRow&, ListEntries&) const {}
    /// Before a choice takes effect. False takes it back.
    virtual bool mayChoose(const SettingRow&, int /*value*/) { return true; }
    /// An entry of one's own, whose value is below 0.
    virtual void onOwnEntry(const SettingRow&, int /*value*/) {}
    /// Whether the row's macros run after a choice now.
    virtual bool hasMacros(const SettingRow&) const { return true; }
    /// After a choice: the core knows it and the description's rules have run. Then the constraints judge
    /// what else changed, and everything is shown anew. A person who declines what follows gets all back as
    /// it was.
    virtual void onChosen(const SettingRow&) {}
    /// The constraints are content with the choice and all that followed from it.
    virtual void onAccepted(const SettingRow&) {}
    virtual void onButton(int /*control*/) {}
    /// After the table was shown: what depends on more than a row can say.
    virtual void onShow() {}
};
