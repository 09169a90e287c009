/*
 * Puts an object in front of a control's window procedure. attach stores the object in
 * GWLP_USERDATA, where procedure finds it for each message; what onMessage leaves unanswered goes
 * on to the original procedure. That slot must therefore not be used for anything else while
 * attached.
 */
#include "windows/subclassed_control.h"

void SubclassedControl::attach(HWND control) {
    detach();
    if (!control) return;
    window = control;
    // Set before the procedure is exchanged, so that procedure finds its object from the first
    // message on.
    SetWindowLongPtrW(window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    original = reinterpret_cast<WNDPROC>(
        SetWindowLongPtrW(window, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(procedure)));
}

void SubclassedControl::detach() {
    if (!window) return;
    SetWindowLongPtrW(window, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(original));
    SetWindowLongPtrW(window, GWLP_USERDATA, 0);
    window = nullptr;
}

LRESULT CALLBACK SubclassedControl::procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* const self = reinterpret_cast<SubclassedControl*>(GetWindowLongPtrW(window, GWLP_USERDATA));
    if (!self) return DefWindowProcW(window, message, wParam, lParam);
    if (message == WM_NCDESTROY) {
        // This is the control's last message. Detaching restores the original procedure, so
        // sending the message again reaches the control for its own cleanup.
        self->detach();
        return SendMessageW(window, message, wParam, lParam);
    }
    if (const auto answer = self->onMessage(message, wParam, lParam)) return *answer;
    return CallWindowProcW(self->original, window, message, wParam, lParam);
}

LRESULT SubclassedControl::send(UINT message, WPARAM wParam, LPARAM lParam) const {
    // Goes past onMessage, so a derived class can query its control without meeting its own
    // handling.
    return window ? CallWindowProcW(original, window, message, wParam, lParam) : 0;
}

void SubclassedControl::tellParent(int code) const {
    // Has the form of the control's own notifications: its number in the low word, the code in the
    // high word.
    SendMessageW(GetParent(window), WM_COMMAND,
                 MAKEWPARAM(static_cast<WORD>(GetDlgCtrlID(window)), static_cast<WORD>(code)),
                 reinterpret_cast<LPARAM>(window));
}
