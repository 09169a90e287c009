// The rows of a type of document. Each is one choice to a person: an option of the driver, or what several
// settings say together, such as printing on both sides. All of them are numbers here, whose meaning only
// the row knows.
#pragma once

#include "rules/ui_context.h"
#include "shortcuts/document_types.h"

/// How a row is shown, as it is stored with people's own shortcuts.
enum class RowControl { List = 0, Check = 1, Button = 2, Number = 5, Hidden = 8, Slider = 9 };
RowControl controlOf(const CZVUiContext& sheet, const DocFeature& row);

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
    int (*textOf)(int value) = nullptr;  // for a value that the description doesn't name
    /// What follows from a choice. `before` is the option until then, of a feature that has options.
    void (*follow)(CZVUiContext& sheet, std::u16string_view before) = nullptr;
};
const RowRule& ruleOf(const DocFeature& row);

/// Null when the printer has none.
OPTITEM* itemOf(const CZVUiContext& sheet, const DocFeature& row);
/// Nothing for an option that the printer lacks.
std::optional<int> valueOf(const CZVUiContext& sheet, const DocFeature& row, const DocOption& option);
std::optional<int> currentValue(const CZVUiContext& sheet, const DocFeature& row);
/// The place among the row's options of what the sheet has; 0 for anything else.
int currentPlace(const CZVUiContext& sheet, const DocFeature& row);
/// The row's options that can be had now, and what the sheet has.
struct RowEntry {
    std::u16string name;
    int value;
    std::u16string option;  // as descriptions call it
};
std::vector<RowEntry> entriesOf(const CZVUiContext& sheet, const DocFeature& row);
std::u16string optionOf(const CZVUiContext& sheet, const DocFeature& row);

/// As the description selects it, with all that follows.
void chooseSelected(CZVUiContext& sheet, const DocFeature& row);

/// The mark beside the number of copies.
bool isCollating(const CZVUiContext& sheet);
void setCollating(const CZVUiContext& sheet, bool on);
