#include "dialog.h"

#include <shellapi.h>

#include "string_table.h"

HWND showControlHelp(HWND control, int topic, const std::u16string& helpFile, UINT command) {
    const DWORD topics[] = {static_cast<DWORD>(GetDlgCtrlID(control)), static_cast<DWORD>(topic), 0, 0};
    return HtmlHelpW(control, helpFile.c_str(), command, reinterpret_cast<DWORD_PTR>(topics));
}

Dialog* Dialog::objectOf(HWND window) {
    auto* const object = reinterpret_cast<Dialog*>(GetWindowLongPtrW(window, GWLP_USERDATA));
    if (!object) SetLastError(ERROR_INVALID_DATA);
    return object;
}

BOOL Dialog::init(HWND created) {
    window = created;
    SetWindowLongPtrW(window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    showCaptions();
    return onInit();
}

void Dialog::showCaptions() const {
    for (const ControlText& caption : captions())
        setText(GetDlgItem(window, caption.control), caption.number);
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
    switch (message) {
        case WM_HELP:
            if (const auto* const asked = reinterpret_cast<const HELPINFO*>(lParam);
                asked &&
                showHelpAt(static_cast<HWND>(asked->hItemHandle), asked->MousePos, HH_TP_HELP_WM_HELP))
                return TRUE;
            break;
        case WM_CONTEXTMENU:
            if (showHelpAt(reinterpret_cast<HWND>(wParam),
                           {static_cast<short>(LOWORD(lParam)), static_cast<short>(HIWORD(lParam))},
                           HH_TP_HELP_CONTEXTMENU))
                return TRUE;
            break;
        case WM_COMMAND:
            if (onCommand(LOWORD(wParam), HIWORD(wParam))) return TRUE;
            break;
        case WM_DRAWITEM:
            if (lParam && onDraw(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam))) return TRUE;
            break;
        default:
            break;
    }
    return onMessage(message, wParam, lParam);
}

// --- help

std::optional<int> Dialog::helpTopic(int control) const {
    for (const ControlHelp& topic : helpTopics())
        if (topic.control == control) return topic.topic;
    return {};
}

bool Dialog::showHelp(HWND control, UINT command) const {
    const std::u16string file = helpFile();
    const auto topic = file.empty() ? std::nullopt : helpTopic(GetDlgCtrlID(control));
    if (!topic) return false;
    showControlHelp(control, *topic, file, command);
    return true;
}

/// Whatever lies above it, as a frame or a text.
static HWND disabledControlAt(HWND dialog, POINT screen) {
    HWND child = GetWindow(dialog, GW_CHILD);
    RECT area;
    while (child && !(IsWindowVisible(child) && !IsWindowEnabled(child) && GetWindowRect(child, &area) &&
                      PtInRect(&area, screen)))
        child = GetWindow(child, GW_HWNDNEXT);
    return child;
}

/// A click beside the controls, or on a disabled one, is the dialog's own.
bool Dialog::showHelpAt(HWND clicked, POINT place, UINT command) const {
    if (clicked == window) {
        const HWND disabled = disabledControlAt(window, place);
        if (disabled && showHelp(disabled, command)) return true;
        ScreenToClient(window, &place);
        clicked = ChildWindowFromPoint(window, place);
    }
    return clicked && clicked != window && IsWindowVisible(clicked) && showHelp(clicked, command);
}
