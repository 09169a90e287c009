// The option tree's page as tests see and use it.
#pragma once

#include <commctrl.h>

#include <algorithm>
#include <string>

#include "testing/windows.h"

namespace option_tree {

inline constexpr int kTree = 1001;
inline constexpr int kUndo = 1003;
inline constexpr int kValue = 2000;  // the list, box or slider of the selected entry
inline constexpr int kBuddy = 2001;  // the box with its number
inline constexpr int kExtCheck = 2005;
inline constexpr int kFirstState = 2100;

struct Entry {
    HTREEITEM item = nullptr;
    std::u16string text;
    bool marked = false;
};

inline Entry entryOf(HWND page, HTREEITEM wanted) {
    WCHAR buffer[200]{};
    TVITEMW item{};
    item.mask = TVIF_TEXT | TVIF_STATE;
    item.hItem = wanted;
    item.pszText = buffer;
    item.cchTextMax = 200;
    SendDlgItemMessageW(page, kTree, TVM_GETITEMW, 0, reinterpret_cast<LPARAM>(&item));
    return {wanted, buffer, (item.state & TVIS_OVERLAYMASK) != 0};
}

inline HTREEITEM next(HWND page, WPARAM relation, HTREEITEM item = nullptr) {
    return reinterpret_cast<HTREEITEM>(
        SendDlgItemMessageW(page, kTree, TVM_GETNEXTITEM, relation, reinterpret_cast<LPARAM>(item)));
}

/// The selected entry.
inline Entry selected(HWND page) {
    return entryOf(page, next(page, TVGN_CARET));
}

/// The first entry, at any depth, whose text begins so.
inline Entry find(HWND page, std::u16string_view start, HTREEITEM from) {
    for (HTREEITEM item = from; item; item = next(page, TVGN_NEXT, item)) {
        if (const Entry entry = entryOf(page, item); entry.text.starts_with(start)) return entry;
        if (const Entry below = find(page, start, next(page, TVGN_CHILD, item)); below.item) return below;
    }
    return {};
}
inline Entry find(HWND page, std::u16string_view start) {
    return find(page, start, next(page, TVGN_ROOT));
}

/// Clicks the entry.
inline bool pick(HWND page, std::u16string_view start,
                 platform::testing::MouseButton button = platform::testing::MouseButton::Left) {
    const HWND tree = GetDlgItem(page, kTree);
    const HTREEITEM item = find(page, start).item;
    if (!item) return false;
    SendMessageW(tree, TVM_ENSUREVISIBLE, 0, reinterpret_cast<LPARAM>(item));
    RECT place{};
    std::copy_n(reinterpret_cast<const char*>(&item), sizeof item, reinterpret_cast<char*>(&place));
    if (!SendMessageW(tree, TVM_GETITEMRECT, TRUE, reinterpret_cast<LPARAM>(&place))) return false;
    MapWindowPoints(tree, nullptr, reinterpret_cast<POINT*>(&place), 2);
    RECT whole{};
    GetWindowRect(tree, &whole);
    return platform::testing::clickAt(tree, (place.left + place.right) / 2 - whole.left,
                                      (place.top + place.bottom) / 2 - whole.top, button);
}

}  // namespace option_tree
