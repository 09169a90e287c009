// A dialog made of a table of settings: the base of the sheet's pages and of the dialogs behind their
// buttons. A derived class gives the table and what no table can say.
#pragma once

#include "control_layout.h"
#include "dialog.h"
#include "sheets/setting_rows.h"

/// A dialog's template and its twin for languages that run from right to left.
struct DialogTemplate {
    int usual;
    int mirrored;
};

class SettingsDialog : public Dialog {
public:
    explicit SettingsDialog(CZVUiContext& shared) : sheet(shared) {}

    /// Shows it over a page and waits for its end: IDOK or IDCANCEL. What it found out stands in its members.
    INT_PTR showModal(HWND owner, DialogTemplate dialog);

protected:
    virtual std::span<const SettingRow> rows() const { return {}; }

    /// The controls exist; what the table says is shown right after.
    virtual void onOpen() {}
    /// The entries of a list: those of the driver or the table, with the dialog's own before, between,
    /// behind.
    virtual void changeEntries(const SettingRow&, ListEntries&) const {}
    /// Before a choice takes effect. False takes it back.
    virtual bool mayChoose(const SettingRow&, int /*value*/) { return true; }
    /// An entry of the dialog's own, whose value is below 0.
    virtual void onOwnEntry(const SettingRow&, int /*value*/) {}
    /// As if the value had been chosen in the row's control, with all that follows.
    void choose(const SettingRow& row, int value);
    /// Whether the row's macros run after a choice now.
    virtual bool hasMacros(const SettingRow&) const { return true; }
    /// After a choice: the core knows it and the description's rules have run. Then the constraints judge
    /// what else changed, and everything is shown anew. A person who declines what follows gets all back as
    /// it was.
    virtual void onChosen(const SettingRow&) {}
    virtual void onButton(int /*control*/) {}
    /// A dialog of its own is closed with OK. False leaves it open.
    virtual bool onAccept() { return true; }
    /// Those that don't move up when something above them is hidden.
    virtual std::span<const int> fixedControls() const { return {}; }
    /// After the table was shown: what depends on more than a row can say.
    virtual void onShow() {}

    /// Shows everything as the sheet has it now, and closes the gaps.
    void refresh();
    /// Stores numbers that somebody just typed. They count when they are complete, not at each key.
    void storeTyped();
    bool hasChangedRows() const;
    HWND control(int id) const { return GetDlgItem(window, id); }

    BOOL onInit() final;
    void setText(HWND control, int number) const override;
    bool onCommand(int id, int code) override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;
    INT_PTR onMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    std::optional<int> helpTopic(int control) const override;
    std::u16string helpFile() const override;

    CZVUiContext& sheet;

private:
    void takeChoice(const SettingRow& row);
    void pressed(int id);
    /// False when the person doesn't want what follows from the choice.
    bool take(const SettingRow& row, int value);
    bool acceptsConstraints() const;
    void runMacros(const SettingRow& row) const;
    void showSigns() const;
    void fitToEntries(HWND list);
    void makeLower(int free);
    void scrolled(HWND bar, int code, int place);

    std::optional<SettingRows> settings;
    ControlPlaces places;
    int freeHeight = 0;  // that went with controls
    const SettingRow* typed = nullptr;
    bool isRefreshing = false;
    bool isModal = false;
};
