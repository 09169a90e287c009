/*
 * Draws the lines of owner-drawn lists: ground, text, an optional sign, a bitmap or an icon. Each
 * function asks whether the list begins at the right and measures from that edge. Colours and
 * alignment are put back afterwards, since the device context belongs to the caller.
 */
#include "windows/entry_line.h"

#include "control_draw.h"
#include "windows/window_tools.h"

namespace {
void drawText(const DRAWITEMSTRUCT& entry, const std::u16string& text, int room, UINT options = 0) {
    const RECT& area = entry.rcItem;
    TEXTMETRICW metrics{};
    GetTextMetricsW(entry.hDC, &metrics);
    // The edge from which the text runs: in an area from 0 to 200 with a room of 30, x is 30, or
    // 170 in a mirrored list, where TA_RIGHT makes the text end there.
    const int x = beginsAtRight(entry.hwndItem) ? area.right - room : area.left + room;
    const UINT alignBefore = SetTextAlign(entry.hDC, beginsAtRight(entry.hwndItem) ? TA_RIGHT : TA_LEFT);
    ExtTextOutW(entry.hDC, x, (area.top + area.bottom - metrics.tmHeight) / 2, ETO_CLIPPED | options, &area,
                text.c_str(), static_cast<UINT>(text.size()), nullptr);
    SetTextAlign(entry.hDC, alignBefore);
}
}  // namespace

int entryUnit() {
    // The low word is the mean character width, so 8 pixels give a unit of 2.
    return LOWORD(GetDialogBaseUnits()) / 4;
}

int roomForSign() {
    constexpr ScreenPixels kIcon{27};
    return 2 * entryUnit() + kIcon;
}

void drawEntryLine(const DRAWITEMSTRUCT& entry, const EntryLine& line) {
    const HDC dc = entry.hDC;
    const bool selected = (entry.itemState & ODS_SELECTED) != 0;
    const int ground = selected ? COLOR_HIGHLIGHT : COLOR_WINDOW;
    // Selection goes before isPossible, so a selected entry isn't grey.
    const int text = selected ? COLOR_HIGHLIGHTTEXT : line.isPossible ? COLOR_WINDOWTEXT : COLOR_GRAYTEXT;
    const COLORREF textBefore = SetTextColor(dc, GetSysColor(text));
    const COLORREF groundBefore = SetBkColor(dc, GetSysColor(ground));
    FillRect(dc, &entry.rcItem, GetSysColorBrush(ground));
    drawText(entry, line.text, line.room, ETO_OPAQUE);
    // Drawn without ETO_OPAQUE, which would fill the whole line again and wipe out the text.
    if (!line.sign.empty()) drawText(entry, line.sign, 0);
    SetTextColor(dc, textBefore);
    SetBkColor(dc, groundBefore);
    if (entry.itemState & ODS_FOCUS) DrawFocusRect(dc, &entry.rcItem);
}

void drawEntryBitmap(const DRAWITEMSTRUCT& entry, HMODULE module, int bitmap, int width) {
    RECT area = entry.rcItem;
    if (beginsAtRight(entry.hwndItem))
        area.left = area.right - width;
    else
        area.right = area.left + width;
    // Leaves a margin of one unit on each side: with a unit of 2, a width of 40 leaves 36 for the
    // picture.
    InflateRect(&area, -entryUnit(), -entryUnit());
    paintBitmap(entry.hDC, area, module, bitmap, false);
}

void drawEntryIcon(const DRAWITEMSTRUCT& entry, HICON icon, int size) {
    // The icon is a square that hangs from the top of the line, and its size isn't cut to the
    // line's height.
    const int x = beginsAtRight(entry.hwndItem) ? entry.rcItem.right - size : entry.rcItem.left;
    DrawIconEx(entry.hDC, x, entry.rcItem.top, icon, size, size, 0, nullptr, DI_NORMAL);
}
