// Papers and their types in trees with groups, behind the entry "More..." of lists that show only what was
// used lately.
#pragma once

#include "sheets/setting_rows.h"

inline constexpr int kMorePapersEntry = -2;

/// Leaves in the list of papers or of their types what was used lately, with "More..." behind it. Entries of
/// a page's own come last. Other lists, and those of printers without such a tree, stay as they are.
void offerRecentPapers(const CZVUiContext& sheet, const SettingRow& row, ListEntries& entries);

/// Shows the row's tree over a page. Answers the place of the option that was chosen, nothing for none.
std::optional<int> choosePaperFromTree(CZVUiContext& sheet, const SettingRow& row, HWND owner);

/// The papers that are chosen now become the latest.
void rememberPapers(CZVUiContext& sheet);
