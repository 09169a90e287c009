#include "windows/link_text.h"

#include <iterator>

void LinkText::draw(const DRAWITEMSTRUCT& item) const {
    WCHAR text[256] = {};
    GetWindowTextW(item.hwndItem, text, static_cast<int>(std::size(text)));
    RECT area = item.rcItem;
    FillRect(item.hDC, &area, GetSysColorBrush(COLOR_BTNFACE));
    const int ground = SetBkMode(item.hDC, TRANSPARENT);
    const COLORREF colour = SetTextColor(item.hDC, GetSysColor(COLOR_BTNTEXT));
    constexpr UINT kLine = DT_SINGLELINE | DT_NOPREFIX | DT_RIGHT;
    DrawTextW(item.hDC, text, -1, &area, kLine);
    if (item.itemState & ODS_FOCUS) {
        RECT words{};
        DrawTextW(item.hDC, text, -1, &words, kLine | DT_CALCRECT);
        area.left = area.right - (words.right - words.left) - 1;
        DrawFocusRect(item.hDC, &area);
    }
    SetTextColor(item.hDC, colour);
    SetBkMode(item.hDC, ground);
}

std::optional<LRESULT> LinkText::onMessage(UINT message, WPARAM, LPARAM) {
    if (message != WM_SETCURSOR) return {};
    SetCursor(LoadCursorW(nullptr, IDC_HAND));
    return TRUE;
}
