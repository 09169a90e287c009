#include "windows/tree_view.h"

static HTREEITEM nextItem(HWND tree, WPARAM relation, HTREEITEM item) {
    return reinterpret_cast<HTREEITEM>(
        SendMessageW(tree, TVM_GETNEXTITEM, relation, reinterpret_cast<LPARAM>(item)));
}

static HTREEITEM lastOf(HWND tree, HTREEITEM first) {
    HTREEITEM last = first;
    while (const HTREEITEM next = last ? nextItem(tree, TVGN_NEXT, last) : nullptr) last = next;
    return last;
}

HTREEITEM insertTreeItem(HWND tree, const WCHAR* text, int level, LPARAM value) {
    HTREEITEM parent = nullptr;
    if (level != 1) parent = lastOf(tree, nextItem(tree, TVGN_ROOT, nullptr));
    if (level > 2) {
        // The last item of level 2 may lie before later ones of level 1 that are still empty.
        HTREEITEM child = nullptr;
        while (parent && !(child = lastOf(tree, nextItem(tree, TVGN_CHILD, parent))))
            parent = nextItem(tree, TVGN_PREVIOUS, parent);
        parent = child;
    }
    TVINSERTSTRUCTW insertion{};
    insertion.hParent = parent ? parent : TVI_ROOT;
    insertion.hInsertAfter = TVI_LAST;
    insertion.item.mask = TVIF_TEXT | TVIF_PARAM;
    insertion.item.pszText = const_cast<WCHAR*>(text);
    insertion.item.lParam = value;
    return reinterpret_cast<HTREEITEM>(
        SendMessageW(tree, TVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&insertion)));
}

static LPARAM valueOf(HWND tree, HTREEITEM item) {
    TVITEMW record{};
    record.mask = TVIF_PARAM;
    record.hItem = item;
    return item && SendMessageW(tree, TVM_GETITEMW, 0, reinterpret_cast<LPARAM>(&record)) ? record.lParam : 0;
}

static HTREEITEM findValue(HWND tree, HTREEITEM first, LPARAM value) {
    for (HTREEITEM item = first; item; item = nextItem(tree, TVGN_NEXT, item)) {
        if (valueOf(tree, item) == value) return item;
        if (const HTREEITEM below = findValue(tree, nextItem(tree, TVGN_CHILD, item), value)) return below;
    }
    return nullptr;
}

LPARAM chosenTreeValue(HWND tree) {
    return valueOf(tree, nextItem(tree, TVGN_CARET, nullptr));
}

void chooseTreeValue(HWND tree, LPARAM value) {
    if (const HTREEITEM item = findValue(tree, nextItem(tree, TVGN_ROOT, nullptr), value))
        SendMessageW(tree, TVM_SELECTITEM, TVGN_CARET, reinterpret_cast<LPARAM>(item));
}
