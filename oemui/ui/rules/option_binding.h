// Binds the controls of a page to the driver's items: a table says which list or check box shows which item,
// and one call fills, shows or stores them all.
#pragma once

#include <compstui.h>
#include <windows.h>
#include <span>
#include <vector>

#include "frame/czv_ui_context.h"
#include "rules/feature_names.h"

enum class SyncAction {
    Hide,  // the item in the tree; the control isn't touched
    Fill,
    ShowSelection,
    Store,
    TestChanged,
    FillAvailable,  // without the options in conflict
    GetHelpIndex,
};

enum SyncResult : DWORD {
    kSyncDone = 0,
    kSyncNoItem = 2,
    kSyncNoSuchOption = 3,      // the control shows something that is no option
    kSyncNoParameters = 5,      // outside a call of the core, or a keyword that can't be converted
    kSyncFallbackShown = 6,     // the current option isn't in the list; the first that can be had is
    kSyncNothingToChoose = 10,  // the control is hidden
    // Others come from the option items.
};

struct OptionBinding {
    enum Kind { List, Check };

    int control;
    // Which item: by its standard id, else by a feature that has a keyword for each printer language, else by
    // keyword.
    BYTE item = DMPUB_NONE;
    std::optional<DriverFeature> named{};
    const WCHAR* feature = nullptr;
    Kind kind = List;
    DWORD sheet = kDocumentSheet;
};

/// One control and its item, found once.
class BoundControl {
public:
    BoundControl(const CZVUiContext& context, const OptionBinding& binding, HWND control);

    DWORD hide() const;
    DWORD fill() const { return fill(false); }
    DWORD fillAvailable() const { return fill(true); }
    DWORD showSelection() const;
    DWORD store() const;
    /// The option that the control shows.
    DWORD shown(int& option) const;
    int helpIndex() const { return item ? static_cast<int>(item->HelpIndex) : -1; }
    /// Whether the item was found.
    DWORD status() const { return found; }

private:
    DWORD fill(bool availableOnly) const;
    bool isCustomPaperOffered() const;

    const CZVUiContext& context;
    OptionBinding binding;
    HWND control;
    OPTITEM* item = nullptr;
    DWORD found;
};

/// A page's table, at work on its dialog. Rows whose item the printer lacks are passed over.
class BoundControls {
public:
    BoundControls(const CZVUiContext& context, HWND dialog, std::span<const OptionBinding> rows)
        : context(context), dialog(dialog), rows(rows) {}

    void hideItems() const;
    /// Fills the lists and shows the selections.
    void fill() const;
    void showSelections() const;
    void store() const;
    /// For changed(); -1 for a row without an option.
    std::vector<int> selections() const;
    bool changed(std::span<const int> since) const;
    /// The help topic of a control; -1 for one that isn't bound.
    int helpIndex(int control) const;

private:
    const CZVUiContext& context;
    HWND dialog;
    std::span<const OptionBinding> rows;
};
