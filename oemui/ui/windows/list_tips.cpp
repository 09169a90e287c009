/*
 * Creates one tooltip window for a dialog and registers the lists of combo boxes with it. The
 * tooltip watches the mouse over each list itself, so the dialog has no messages to pass on.
 */
#include "windows/list_tips.h"

#include <commctrl.h>

ListTips::ListTips(HWND dialog) {
    constexpr int kWidest = 270, kMilliseconds = 13568;  // long enough to read
    const INITCOMMONCONTROLSEX bars{sizeof bars, ICC_BAR_CLASSES};
    // Registers the tooltip window class, which has to exist before the window is created.
    InitCommonControlsEx(&bars);
    tips = CreateWindowExW(WS_EX_TOPMOST, TOOLTIPS_CLASSW, nullptr, WS_POPUP | TTS_NOPREFIX | TTS_ALWAYSTIP,
                           CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT, dialog, nullptr,
                           nullptr, nullptr);
    // Setting a width also lets longer texts break into several lines.
    SendMessageW(tips, TTM_SETMAXTIPWIDTH, 0, kWidest);
    SendMessageW(tips, TTM_SETDELAYTIME, TTDT_AUTOPOP, kMilliseconds);
}

void ListTips::add(HWND combo, const std::u16string& text) const {
    COMBOBOXINFO box{.cbSize = sizeof box};
    // Anything that isn't a combo box is left without a tip.
    if (!GetComboBoxInfo(combo, &box) || !box.hwndList) return;
    TOOLINFOW tool{.cbSize = sizeof tool,
                   .uFlags = TTF_SUBCLASS,
                   .hwnd = box.hwndList,
                   .lpszText = const_cast<WCHAR*>(text.c_str())};
    // Measured once, at this call: a list that is resized later keeps the old area.
    GetClientRect(box.hwndList, &tool.rect);
    SendMessageW(tips, TTM_ADDTOOLW, 0, reinterpret_cast<LPARAM>(&tool));
}
