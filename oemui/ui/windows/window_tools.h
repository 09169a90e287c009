// Small services for windows and their controls.
#pragma once

#include <commctrl.h>
#include <optional>
#include <string>

std::u16string windowText(HWND window);
/// Whether its lines begin at the right.
bool beginsAtRight(HWND control);
/// For a number: its sign stands in front in every language.
void readFromLeft(HWND control);
/// Nothing for an entry that has no text or doesn't exist.
std::optional<std::u16string> comboText(HWND combo, int entry);
/// Makes the list wide enough for its widest entry.
void fitComboDropWidth(HWND combo);

/// Adds an item at the end: of the tree (level 1), below its last item (level 2), or below the last item of
/// that level (3). The value is for whoever finds the item chosen later.
HTREEITEM insertTreeItem(HWND tree, const WCHAR* text, int level, LPARAM value = 0);
/// The chosen item's value; 0 when none is chosen.
LPARAM chosenTreeValue(HWND tree);
/// Chooses the first item of that value, if any, and scrolls to it.
void chooseTreeValue(HWND tree, LPARAM value);

/// A text control reports a click to its page as a button does.
void reportClicks(HWND text);
