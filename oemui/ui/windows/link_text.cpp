/*
 * Paints a button as plain words and follows the pointer over it. Mouse messages change
 * isUnderPointer and invalidate the button; when the dialog is then asked to draw it, drawWebLink
 * underlines the words by that flag. Both ways of drawing end in drawWords, which chooses the side
 * and adds the focus frame.
 */
#include "windows/link_text.h"

#include "owned.h"
#include "windows/window_tools.h"

namespace {
void drawWords(const DRAWITEMSTRUCT& item, COLORREF colour, bool atEnd) {
    // A mirrored dialog swaps the sides: the end of the line is at the right in a usual one and at
    // the left in a mirrored one.
    const UINT side = atEnd != beginsAtRight(item.hwndItem) ? DT_RIGHT : DT_LEFT;
    const std::u16string text = windowText(item.hwndItem);
    RECT area = item.rcItem;
    FillRect(item.hDC, &area, GetSysColorBrush(COLOR_BTNFACE));
    const int ground = SetBkMode(item.hDC, TRANSPARENT);
    const COLORREF before = SetTextColor(item.hDC, colour);
    const UINT line = DT_SINGLELINE | DT_NOPREFIX | side;
    DrawTextW(item.hDC, text.c_str(), -1, &area, line);
    if (item.itemState & ODS_FOCUS) {
        RECT words{};
        // Only measures. The same options as for drawing make the frame fit the words, and only
        // the width is used, so the frame keeps the height of the item.
        DrawTextW(item.hDC, text.c_str(), -1, &words, line | DT_CALCRECT);
        const LONG width = words.right - words.left + 1;
        if (side == DT_RIGHT)
            area.left = area.right - width;
        else
            area.right = area.left + width;
        DrawFocusRect(item.hDC, &area);
    }
    SetTextColor(item.hDC, before);
    SetBkMode(item.hDC, ground);
}
}  // namespace

void LinkText::draw(const DRAWITEMSTRUCT& item) const {
    drawWords(item, GetSysColor(COLOR_BTNTEXT), true);
}

void LinkText::drawWebLink(const DRAWITEMSTRUCT& item, bool visited) const {
    constexpr COLORREF kNew = RGB(0, 0, 192), kVisited = RGB(128, 0, 128);
    LOGFONTW font{};
    GetObjectW(GetCurrentObject(item.hDC, OBJ_FONT), sizeof font, &font);
    font.lfUnderline = isUnderPointer;
    // Declared before the selection, so that it is destroyed after it: a font must not be deleted
    // while a device context still holds it.
    const Owned<HFONT, DeleteObject> underlined(CreateFontIndirectW(&font));
    const SelectedObject selected(item.hDC, underlined.get());
    drawWords(item, visited ? kVisited : kNew, false);
}

void LinkText::setUnderPointer(bool under) {
    // WM_MOUSEMOVE comes again and again; only a change may repaint and ask for tracking.
    if (under == isUnderPointer) return;
    isUnderPointer = under;
    // No erasing is needed, as drawWords fills the ground itself.
    InvalidateRect(window, nullptr, FALSE);
    TRACKMOUSEEVENT leaving{.cbSize = sizeof leaving, .dwFlags = TME_LEAVE, .hwndTrack = window};
    // Windows sends WM_MOUSELEAVE only on request and once per request, so each entry asks anew.
    // Without it the underline would stay.
    if (under) TrackMouseEvent(&leaving);
}

std::optional<LRESULT> LinkText::onMessage(UINT message, WPARAM, LPARAM) {
    // The button still gets these messages, because no answer is returned for them.
    if (message == WM_MOUSEMOVE || message == WM_MOUSELEAVE) setUnderPointer(message == WM_MOUSEMOVE);
    if (message != WM_SETCURSOR) return {};
    SetCursor(LoadCursorW(nullptr, IDC_HAND));
    // Ends the handling here; otherwise the button's own procedure could set another cursor.
    return TRUE;
}
