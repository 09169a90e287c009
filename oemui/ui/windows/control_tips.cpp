/*
 * Creates one tooltip window for a dialog and registers controls with it, each with its text. The
 * tooltip then watches the mouse itself, so the dialog has no messages to pass on.
 */
#include "windows/control_tips.h"

#include <commctrl.h>

ControlTips::ControlTips(HWND dialog) {
    constexpr int kWidest = 270, kMilliseconds = 13568;  // long enough to read
    const INITCOMMONCONTROLSEX bars{sizeof bars, ICC_BAR_CLASSES};
    // Registers the tooltip window class, which CreateWindowExW needs.
    InitCommonControlsEx(&bars);
    tips = CreateWindowExW(WS_EX_TOPMOST, TOOLTIPS_CLASSW, nullptr, WS_POPUP | TTS_NOPREFIX | TTS_ALWAYSTIP,
                           CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT, dialog, nullptr,
                           nullptr, nullptr);
    // A maximum width also makes the tooltip break longer texts into several lines.
    SendMessageW(tips, TTM_SETMAXTIPWIDTH, 0, kWidest);
    SendMessageW(tips, TTM_SETDELAYTIME, TTDT_AUTOPOP, kMilliseconds);
}

void ControlTips::add(HWND control, const std::u16string& text) const {
    COMBOBOXINFO box{.cbSize = sizeof box};
    // The call fails for what is no combo box, and the control itself is used.
    const HWND window = GetComboBoxInfo(control, &box) ? box.hwndList : control;
    if (!window) return;
    TOOLINFOW tool{.cbSize = sizeof tool,
                   .uFlags = TTF_SUBCLASS,
                   .hwnd = window,
                   .lpszText = const_cast<WCHAR*>(text.c_str())};
    // The area is measured once, here; a control that grows later keeps the old one.
    GetClientRect(window, &tool.rect);
    SendMessageW(tips, TTM_ADDTOOLW, 0, reinterpret_cast<LPARAM>(&tool));
}
