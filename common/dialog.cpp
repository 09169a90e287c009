#include "dialog.h"

#include <shellapi.h>
#include <algorithm>

#include "string_table.h"

HWND showControlHelp(HWND control, int id, int topic, const WCHAR* helpFile) {
    const DWORD topics[] = {static_cast<DWORD>(id), static_cast<DWORD>(topic), 0, 0};
    return HtmlHelpW(control, helpFile, HH_TP_HELP_WM_HELP, reinterpret_cast<DWORD_PTR>(topics));
}

Dialog* Dialog::objectOf(HWND window) {
    auto* const object = reinterpret_cast<Dialog*>(GetWindowLongPtrW(window, GWLP_USERDATA));
    if (!object) SetLastError(ERROR_INVALID_DATA);
    return object;
}

BOOL Dialog::init(HWND created) {
    window = created;
    SetWindowLongPtrW(window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    for (const ControlText& caption : captions())
        setText(GetDlgItem(window, caption.control), caption.number);
    return onInit();
}

INT_PTR CALLBACK Dialog::procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG && lParam) return reinterpret_cast<Dialog*>(lParam)->init(window);
    auto* const dialog = objectOf(window);
    return dialog ? dialog->answer(message, wParam, lParam) : FALSE;
}

INT_PTR Dialog::showModal(HMODULE templates, HWND owner, int dialogTemplate, int mirroredTemplate) {
    const int chosen = isRightToLeft(uiLanguage()) ? mirroredTemplate : dialogTemplate;
    return DialogBoxParamW(templates, MAKEINTRESOURCEW(chosen), owner, procedure,
                           reinterpret_cast<LPARAM>(this));
}

INT_PTR Dialog::answer(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_HELP && lParam && showHelp(*reinterpret_cast<const HELPINFO*>(lParam))) return TRUE;
    return onMessage(message, wParam, lParam);
}

bool Dialog::showHelp(const HELPINFO& help) const {
    const auto topics = helpTopics();
    const auto found = std::find_if(topics.begin(), topics.end(),
                                    [&](const ControlHelp& topic) { return topic.control == help.iCtrlId; });
    if (found == topics.end() || !helpFile()) return false;
    showControlHelp(static_cast<HWND>(help.hItemHandle), found->control, found->topic, helpFile());
    return true;
}
