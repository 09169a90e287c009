// Binds the controls of a page to the driver's items: a table says which list or check box shows which item,
// and one call fills, shows or stores them all.
#pragma once

#include <compstui.h>
#include <span>
#include <vector>

#include "rules/ui_context.h"

struct OptionBinding {
    enum Kind { List, Check };

    int control;
    // Which item: by its standard id, else by feature.
    BYTE item = DMPUB_NONE;
    std::optional<Feature> feature{};
    Kind kind = List;
    DWORD sheet = kDocumentSheet;
};

/// One control and its item, found once. Without an item nothing happens.
class BoundControl {
public:
    BoundControl(const CZVUiContext& sheet, const OptionBinding& binding, HWND control);

    explicit operator bool() const { return item != nullptr; }
    /// The item in the tree; the control isn't touched.
    void hide() const;
    /// False when there is nothing to choose; the control is hidden then.
    bool fill() const { return fill(false); }
    /// Without the options in conflict.
    bool fillAvailable() const { return fill(true); }
    /// False when the current option isn't in the list; the first that can be had is shown.
    bool showSelection() const;
    void store() const;
    /// The option that the control shows; nothing when it is none.
    std::optional<int> shown() const;
    int helpIndex() const { return item ? static_cast<int>(item->HelpIndex) : -1; }

private:
    bool fill(bool availableOnly) const;
    bool isCustomPaperOffered() const;

    const CZVUiContext& sheet;
    const OptionBinding binding;
    HWND control;
    OPTITEM* item = nullptr;
};

/// A page's table, at work on its dialog. Rows whose item the printer lacks are passed over.
class BoundControls {
public:
    BoundControls(const CZVUiContext& sheet, HWND dialog, std::span<const OptionBinding> rows)
        : sheet(sheet), dialog(dialog), rows(rows) {}

    void hideItems() const;
    /// Fills the lists and shows the selections.
    void fill() const;
    void showSelections() const;
    void store() const;
    /// For changed().
    std::vector<std::optional<int>> selections() const;
    bool changed(const std::vector<std::optional<int>>& since) const { return selections() != since; }
    /// The help topic of a control; -1 for one that isn't bound.
    int helpIndex(int control) const;

private:
    BoundControl bound(const OptionBinding& row) const {
        return BoundControl(sheet, row, dialog ? GetDlgItem(dialog, row.control) : nullptr);
    }

    const CZVUiContext& sheet;
    HWND dialog;
    std::span<const OptionBinding> rows;
};

/// The option whose name the combo box's entry shows.
std::optional<int> optionOfEntry(HWND combo, int entry, const OPTITEM& item);

// --- lists that their page draws, see option_list_item.cpp
/// One entry, with the sign of a conflict. False when it can't tell the option.
bool VDrawOptionListItem(const CZVUiContext& sheet, const OPTITEM* item, const DRAWITEMSTRUCT& entry,
                         HWND combo);
/// What kind of paper a medium is that the user added.
std::optional<int> IGetCustomMediaCategory(std::u16string_view medium);
std::optional<int> IFindMediaTypeOptionByText(const CZVUiContext& sheet, std::u16string_view text);
