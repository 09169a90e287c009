// Printing shortcuts where people also keep their own: a list of them with what is in each.
#pragma once

#include "groups/preview_group.h"
#include "groups/shortcut_rows_group.h"
#include "sheets/page.h"
#include "shortcuts/shortcuts.h"

class ShortcutsPage final : public Page {
public:
    explicit ShortcutsPage(CZVUiContext& sheet) : Page(sheet, SheetPage::Shortcuts) {}
    DialogTemplate dialogTemplate() const override;

protected:
    std::span<const SettingRow> rows() const override;
    std::vector<int> fixedControls() const override;
    void onOpen() override;
    void onActivate() override;
    bool isEnabled(const SettingRow& row) const override;
    std::optional<int> ownValue(const SettingRow& row) const override;
    void changeEntries(const SettingRow& row, ListEntries& entries) const override;
    void onAccepted(const SettingRow& row) override;
    void onButton(int control) override;
    bool onDraw(const DRAWITEMSTRUCT& item) override;

private:
    void findShortcuts();
    void readAgain();
    void drawEntry(const DRAWITEMSTRUCT& item, const Shortcut& shortcut) const;
    void chooseAgain();
    const Shortcut& shown() const { return shortcuts[place]; }
    bool isOwn() const { return shown().own != nullptr; }
    void save();
    bool mayUse(const std::u16string& name) const;
    void remove();
    int say(int text, std::u16string_view title, UINT kind) const;

    ShortcutRowsGroup choices{*this};
    PreviewGroup preview{*this};
    std::vector<Shortcut> shortcuts;
    std::size_t place = 0;  // of the one that is chosen, or that the settings were made from
    bool wasShown = false;
};
