// Settings that several pages or dialogs show. A group is a member of each of them, and answers for its own
// controls there:
//     PaperSizeGroup paperSize{*this};
#pragma once

#include "sheets/settings_dialog.h"

class SettingsGroup : public SettingsHooks {
public:
    explicit SettingsGroup(SettingsDialog& owner) : sheet(owner.sheet), dialog(owner) {
        dialog.groups.push_back(this);
    }
    SettingsGroup(const SettingsGroup&) = delete;
    SettingsGroup& operator=(const SettingsGroup&) = delete;

    /// A control that the group draws itself. False leaves it to others.
    virtual bool onDraw(const DRAWITEMSTRUCT&) { return false; }
    /// The page comes to the front, or is left. The last group leaves first.
    virtual void onActivate() {}
    virtual void onLeave() {}

protected:
    HWND window() const { return dialog.window; }
    HWND control(int id) const { return dialog.control(id); }
    /// As if the value had been chosen in the row's control, with all that follows.
    void choose(const SettingRow& row, int value) { dialog.choose(row, value); }
    void storeTyped() { dialog.storeTyped(); }
    /// What is chosen now has other rows. They are there when everything is shown the next time.
    void renewRows() { dialog.renewRows(); }

    CZVUiContext& sheet;

private:
    SettingsDialog& dialog;
};
