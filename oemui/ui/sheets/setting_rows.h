// A table of settings at work on the controls of a dialog.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "rules/ui_context.h"
#include "sheets/entry_lists.h"
#include "sheets/setting_row.h"
#include "windows/typed_fields.h"

class SettingsHooks;

class SettingRows {
public:
    /// The rows live as long. The parts of the dialog are asked beside them.
    SettingRows(CZVUiContext& sheet, HWND dialog, std::span<const SettingRow> rows,
                std::vector<SettingsHooks*> parts);

    /// Others from now on. What is known of those that stay is kept.
    void change(std::span<const SettingRow> others);

    const SettingRow* rowOf(int control) const;
    void setTexts() const;

    // --- from the sheet to the controls
    /// First of all: asks the core which entries lists can offer.
    void judgeOptions();
    /// Whether the printer has it, and it applies now.
    bool isOffered(const SettingRow& row) const;
    bool isEnabled(const SettingRow& row) const;
    /// The entries that a list has by itself.
    ListEntries entriesOf(const SettingRow& row) const;
    void fill(const SettingRow& row, const ListEntries& entries);
    bool draw(const DRAWITEMSTRUCT& entry) const { return lists.draw(entry); }
    /// Brings one control in line with the sheet, but for one that is being typed in, or open.
    void show(const SettingRow& row) const;
    /// A place among the options, or the field's value; nothing when the printer has no such thing.
    std::optional<int> current(const SettingRow& row) const;

    // --- from the controls to the sheet
    std::optional<int> shown(const SettingRow& row) const;
    /// Tells the core as well.
    void store(const SettingRow& row, int value);
    /// Somebody types in it. Letters that a field for words doesn't take are left out.
    void startTyping(const SettingRow& row);
    /// The field, if any.
    const SettingRow* typedIn() const { return typed; }
    const SettingRow* endTyping() { return std::exchange(typed, nullptr); }
    /// False when they are the same as before.
    bool storeWords(const SettingRow& row) const;

    /// Since the sheet was opened or applied, or by what is being typed.
    bool hasChanged(const SettingRow& row) const;
    /// The sheet was applied.
    void noteValues();
    bool isLocked(const SettingRow& row) const { return locked[placeOf(row)]; }
    std::optional<int> helpTopic(const SettingRow& row, int control) const;
    const OPTITEM* itemOf(const SettingRow& row) const { return ::itemOf(sheet, row); }

private:
    void setText(const SettingRow& row) const;
    /// How a row stood that neither an item nor a field stands for.
    struct Note {
        std::optional<int> value;
        std::u16string words;
    };
    Note noteOf(const SettingRow& row) const;
    HWND control(int id) const { return id ? GetDlgItem(dialog, id) : nullptr; }
    int choicesOf(const OPTITEM& item) const;
    bool isOptionLocked(const SettingRow& row) const;
    void offerOwnSizes(const OPTITEM& papers, ListEntries& entries) const;
    std::optional<int> valueOf(const SettingRow& row) const;
    std::u16string textOf(const SettingRow& row, const RowText& text) const;
    std::size_t lettersOf(const SettingRow& row) const;
    std::size_t placeOf(const SettingRow& row) const { return static_cast<std::size_t>(&row - rows.data()); }
    void showNumber(const SettingRow& row, int value) const;
    bool isTypedAnew(const SettingRow& row) const;
    std::pair<int, int> rangeOf(const SettingRow& row) const;

    CZVUiContext& sheet;
    HWND dialog;
    std::span<const SettingRow> rows;
    std::vector<SettingsHooks*> parts;
    std::vector<bool> locked;
    std::set<const OPTPARAM*> ruledOut;  // of lists that offer only what is possible
    std::vector<Note> notes;
    const SettingRow* typed = nullptr;
    EntryLists lists;
    std::map<int, ReplacedText> numbers;  // by their controls
};
