// The items of tree controls.
#pragma once

#include <commctrl.h>

/// Adds an item at the end: of the tree (level 1), below its last item (level 2), or below the last item of
/// that level (3). The value is for whoever finds the item chosen later.
HTREEITEM insertTreeItem(HWND tree, const WCHAR* text, int level, LPARAM value = 0);
/// The chosen item's value; 0 when none is chosen.
LPARAM chosenTreeValue(HWND tree);
/// Chooses the first item of that value, if any, and scrolls to it.
void chooseTreeValue(HWND tree, LPARAM value);
