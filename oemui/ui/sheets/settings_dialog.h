// A dialog made of a table of settings: the base of the sheet's pages and of the dialogs behind their
// buttons. A derived class gives the table and what no table can say.
#pragma once

#include "control_layout.h"
#include "dialog.h"
#include "sheets/picture_area.h"
#include "sheets/settings_hooks.h"

/// A dialog's template and its twin for languages that run from right to left.
struct DialogTemplate {
    int usual;
    int mirrored;
};

class SettingsGroup;

class SettingsDialog : public Dialog, protected SettingsHooks {
public:
    explicit SettingsDialog(CZVUiContext& shared) : sheet(shared) {}

    /// Shows it over a page and waits for its end: IDOK or IDCANCEL. What it found out stands in its members.
    INT_PTR showModal(HWND owner, DialogTemplate dialog);
    /// Of the groups and the dialog itself.
    std::vector<SettingRow> allRows() const;

protected:
    /// As if the value had been chosen in the row's control, with all that follows.
    void choose(const SettingRow& row, int value);
    /// A dialog of its own is closed with OK. False leaves it open.
    virtual bool onAccept() { return true; }
    /// Those that don't move up when something above them is hidden.
    virtual std::vector<int> fixedControls() const { return {}; }

    /// Shows everything as the sheet has it now, and closes the gaps.
    void refresh();
    /// Stores what somebody just typed. It counts when it is complete, not at each key.
    void storeTyped();
    /// The same at each key, for what has to follow at once.
    void followTyping();
    /// What is chosen now has other rows: rows() is asked anew before everything is shown the next time.
    void renewRows() { hasOldRows = true; }
    /// All of them grow with the window, which had another width.
    void stretchControls(LONG from, LONG to);
    bool hasChangedRows() const;
    /// The sheet's picture, where the template has one. The settings that all share are filled in.
    virtual void describePicture(PreviewSettings&) const {}
    /// Everything was shown, or somebody types.
    virtual void tellWhetherChanged() const {}
    /// The sheet was applied: changes count from here.
    void noteValues() { settings->noteValues(); }
    HWND control(int id) const { return GetDlgItem(window, id); }

    BOOL onInit() final;
    void setText(HWND control, int number) const override;
    bool onCommand(int id, int code) override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;
    INT_PTR onMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    std::optional<int> helpTopic(int control) const override;
    std::u16string helpFile() const override;

    CZVUiContext& sheet;
    PictureArea picture{sheet};
    std::vector<SettingsGroup*> groups;  // members of the derived class

private:
    friend SettingsGroup;

    /// The groups, then the dialog itself.
    std::vector<SettingsHooks*> parts();
    void takeRows();
    void notePlaces();
    void showRows(const std::function<bool(const SettingRow& row)>& wanted);
    void keepArrowKeysInChoices() const;
    bool isChoice(const SettingRow& row, int code) const;
    bool onList(const SettingRow& row, int code);
    bool onField(const SettingRow& row, int code);
    void takeChoice(const SettingRow& row);
    void takeTyped(const SettingRow* row);
    void pressed(int id);
    /// False when the person doesn't want what follows from the choice.
    bool take(const SettingRow& row, int value);
    bool acceptsConstraints() const;
    void runMacros(const SettingRow& row);
    void showSigns() const;
    /// An open list is as high as its entries.
    void closeGaps();
    void makeLower(int free);
    void scrolled(HWND bar, int code, int place);

    std::vector<SettingRow> table;
    std::optional<SettingRows> settings;
    ControlPlaces places;
    int freeHeight = 0;  // that went with controls
    bool hasOldRows = false;
    bool isRefreshing = false;
    bool isModal = false;
};
