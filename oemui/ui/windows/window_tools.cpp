#include "windows/window_tools.h"

#include <algorithm>

#include "text.h"
#include "windows/entry_line.h"

ScreenPixels::operator int() const {
    const HDC screen = GetDC(nullptr);
    const int pixels = MulDiv(usual, GetDeviceCaps(screen, LOGPIXELSX), 96);
    ReleaseDC(nullptr, screen);
    return pixels;
}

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
    const bool isDrawn = GetWindowLongPtrW(combo, GWL_STYLE) & CBS_OWNERDRAWFIXED;
    const int width = widest + (isDrawn ? roomForSign() : 0) + GetSystemMetrics(SM_CXVSCROLL) +
                      2 * GetSystemMetrics(SM_CXEDGE);
    SendMessageW(combo, CB_SETDROPPEDWIDTH, static_cast<WPARAM>(width), 0);
}

void reportClicks(HWND text) {
    // Such a text answers a click with the code that a button has for it.
    static_assert(STN_CLICKED == BN_CLICKED);
    if (text) SetWindowLongPtrW(text, GWL_STYLE, GetWindowLongPtrW(text, GWL_STYLE) | SS_NOTIFY);
}
