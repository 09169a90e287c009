// Controls of a dialog by their numbers.
#include <algorithm>
#include <charconv>

#include "kernel/text.h"
#include "window/core.h"

using namespace platform;
using namespace platform::window;

HWND GetDlgItem(HWND dialog, int id) {
    const WindowPtr window = windowOf(dialog);
    Guard guard(lock());
    // Only direct children are searched, not those inside pages. If a number occurs twice, the
    // child that comes first in tab order wins.
    if (window)
        for (const auto& child : window->children)
            if (static_cast<int>(child->id) == id) return child->handle;
    SetLastError(window ? ERROR_CONTROL_ID_NOT_FOUND : ERROR_INVALID_WINDOW_HANDLE);
    return nullptr;
}

int GetDlgCtrlID(HWND handle) {
    const WindowPtr window = windowOf(handle);
    // A result of 0 can mean a missing window as well as a control numbered 0.
    return window ? static_cast<int>(window->id) : 0;
}

LRESULT SendDlgItemMessageW(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam) {
    const HWND control = GetDlgItem(dialog, id);
    return control ? SendMessageW(control, message, wParam, lParam) : 0;
}

BOOL SetDlgItemTextW(HWND dialog, int id, LPCWSTR text) {
    const HWND control = GetDlgItem(dialog, id);
    return control && SetWindowTextW(control, text);
}

UINT GetDlgItemTextW(HWND dialog, int id, LPWSTR buffer, int characters) {
    // Emptied first, so that a missing control leaves an empty string; GetDlgItemInt reads its
    // buffer without looking at the result.
    if (buffer && characters > 0) buffer[0] = 0;
    const HWND control = GetDlgItem(dialog, id);
    return control ? static_cast<UINT>(GetWindowTextW(control, buffer, characters)) : 0;
}

BOOL SetDlgItemInt(HWND dialog, int id, UINT value, BOOL isSigned) {
    // Both readings fit in 64 bits: 0xFFFFFFFF becomes -1 when signed and 4294967295 when not.
    const auto number = isSigned ? std::int64_t{static_cast<INT>(value)} : std::int64_t{value};
    return SetDlgItemTextW(dialog, id, toUtf16(std::to_string(number)).c_str());
}

UINT GetDlgItemInt(HWND dialog, int id, BOOL* translated, BOOL isSigned) {
    WCHAR buffer[64];
    GetDlgItemTextW(dialog, id, buffer, 64);
    std::string text = toUtf8(buffer);
    // With nothing but blanks the search gives npos, and the whole text is erased; the parse below
    // then fails.
    text.erase(0, text.find_first_not_of(' '));
    std::int64_t value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The entire text must be a number in range: "12a" fails, "-5" fails unless signed, and
    // 4294967295 passes only unsigned. A 0 returned for failure differs from a real 0 only through
    // `translated`.
    const bool good =
        error == std::errc() && end == text.data() + text.size() &&
        (isSigned ? value >= INT32_MIN && value <= INT32_MAX : value >= 0 && value <= UINT32_MAX);
    if (translated) *translated = good;
    return good ? static_cast<UINT>(value) : 0;
}

BOOL CheckDlgButton(HWND dialog, int id, UINT state) {
    const HWND control = GetDlgItem(dialog, id);
    if (control) SendMessageW(control, BM_SETCHECK, state, 0);
    return control != nullptr;
}

UINT IsDlgButtonChecked(HWND dialog, int id) {
    return static_cast<UINT>(SendDlgItemMessageW(dialog, id, BM_GETCHECK, 0, 0));
}
