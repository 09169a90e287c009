#include "windows/window_tools.h"

#include <algorithm>

#include "text.h"

std::u16string windowText(HWND window) {
    std::u16string text(static_cast<std::size_t>(GetWindowTextLengthW(window)) + 1, u'\0');
    text.resize(static_cast<std::size_t>(GetWindowTextW(window, text.data(), static_cast<int>(text.size()))));
    return text;
}

bool beginsAtRight(HWND control) {
    return (GetWindowLongW(control, GWL_EXSTYLE) & WS_EX_RTLREADING) != 0;
}

void readFromLeft(HWND control) {
    const LONG style = GetWindowLongW(control, GWL_EXSTYLE);
    if (control) SetWindowLongW(control, GWL_EXSTYLE, style & ~static_cast<LONG>(WS_EX_RTLREADING));
}

std::optional<std::u16string> comboText(HWND combo, int entry) {
    if (!combo) return {};
    const LRESULT length = SendMessageW(combo, CB_GETLBTEXTLEN, static_cast<WPARAM>(entry), 0);
    if (length < 0) return {};
    std::u16string text(static_cast<std::size_t>(length) + 1, u'\0');
    if (SendMessageW(combo, CB_GETLBTEXT, static_cast<WPARAM>(entry), reinterpret_cast<LPARAM>(text.data())) <
        0)
        return {};
    text.resize(textWithin(text.data(), text.size()).size());
    return text;
}

void fitComboDropWidth(HWND combo) {
    const HDC context = GetDC(combo);
    if (!context) return;
    const auto font = reinterpret_cast<HGDIOBJ>(SendMessageW(combo, WM_GETFONT, 0, 0));
    const HGDIOBJ previous = font ? SelectObject(context, font) : nullptr;
    LONG widest = 0;
    const auto count = static_cast<int>(SendMessageW(combo, CB_GETCOUNT, 0, 0));
    for (int entry = 0; entry < count; ++entry) {
        const auto text = comboText(combo, entry);
        SIZE size{};
        if (text && GetTextExtentPoint32W(context, text->c_str(), static_cast<int>(text->size()), &size))
            widest = std::max(widest, size.cx);
    }
    if (previous) SelectObject(context, previous);
    ReleaseDC(combo, context);
    const int width = widest + GetSystemMetrics(SM_CXVSCROLL) + 2 * GetSystemMetrics(SM_CXEDGE);
    SendMessageW(combo, CB_SETDROPPEDWIDTH, static_cast<WPARAM>(width), 0);
}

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

void reportClicks(HWND text) {
    // Such a text answers a click with the code that a button has for it.
    static_assert(STN_CLICKED == BN_CLICKED);
    if (text) SetWindowLongPtrW(text, GWL_STYLE, GetWindowLongPtrW(text, GWL_STYLE) | SS_NOTIFY);
}
