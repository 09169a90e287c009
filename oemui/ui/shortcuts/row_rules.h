// What sets one row of a type of document apart from the others: by what the driver knows it, which numbers
// stand for its options, and what follows from a choice.
#pragma once

#include "rules/ui_context.h"
#include "shortcuts/document_types.h"

struct RowRule {
    std::u16string_view name;  // of the feature, as descriptions call it; none for all others
    // The driver's item: by its standard id, or where it has another name. Else it is called as the row is.
    BYTE item = DMPUB_NONE;
    std::optional<Feature> feature{};
    const WCHAR* lock = nullptr;  // the administrator's name for it
    bool hasMacros = false;       // the description's, for the feature
    bool onlyFitting = false;     // what conflicts with other choices isn't offered

    // What no single item says, and the number behind one of the description's words
    std::optional<int> (*read)(const CZVUiContext& sheet) = nullptr;
    void (*choose)(CZVUiContext& sheet, int value) = nullptr;
    std::optional<int> (*valueOf)(const CZVUiContext& sheet, std::u16string_view option) = nullptr;
    std::u16string (*wordOf)(const CZVUiContext& sheet, int value) = nullptr;  // and back
    bool (*isPossible)(const CZVUiContext& sheet, int value) = nullptr;        // as the printer is fitted
    bool (*isWithinLock)(const CZVUiContext& sheet, int value) = nullptr;      // which leaves it free
    int (*textOf)(int value) = nullptr;  // for a value that the description doesn't name
    /// What people read for a value that isn't one of the item's own options.
    std::u16string (*nameOf)(const CZVUiContext& sheet, int value) = nullptr;
    /// What follows from a choice. `before` is the option until then, of a feature that has options.
    void (*follow)(CZVUiContext& sheet, std::u16string_view before) = nullptr;
};
const RowRule& ruleOf(const DocFeature& row);
