// The rows of a type of document. Each is one choice to a person: an option of the driver, or what several
// settings say together, such as printing on both sides. All of them are numbers here, whose meaning only
// the row knows.
#pragma once

#include "rules/ui_context.h"
#include "shortcuts/document_types.h"

/// How a row is shown, as it is stored with people's own shortcuts.
enum class RowControl { List = 0, Check = 1, Button = 2, Number = 5, Hidden = 8, Slider = 9 };
RowControl controlOf(const CZVUiContext& sheet, const DocFeature& row);

/// Null when the printer has none.
const OPTITEM* itemOf(const CZVUiContext& sheet, const DocFeature& row);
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
/// What the sheet has, for the person: "Save toner: On".
std::u16string lineOf(const CZVUiContext& sheet, const DocFeature& row);

/// As the description selects it, with all that follows. False when the administrator locked another option.
bool chooseSelected(CZVUiContext& sheet, const DocFeature& row);
