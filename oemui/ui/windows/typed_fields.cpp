#include "windows/typed_fields.h"

#include "windows/window_tools.h"

// A field knows by itself whether somebody typed since its text was put there. Who comes back to it starts
// anew.

std::optional<LRESULT> ReplacedText::onMessage(UINT message, WPARAM, LPARAM) {
    const bool isHidden = (GetWindowLongW(window, GWL_STYLE) & ES_PASSWORD) != 0;
    const bool isFirstClick = message == WM_LBUTTONDOWN && (isHidden || !send(EM_GETMODIFY));
    // Posted, since the click sets the caret, and other text may be put there on the way.
    if ((message == WM_SETFOCUS || isFirstClick) && (!replaced || windowText(window) == *replaced))
        PostMessageW(window, EM_SETSEL, 0, -1);
    // Not before the button is up: the click may lead other text here.
    if (message == WM_LBUTTONUP || message == WM_KILLFOCUS) send(EM_SETMODIFY, message == WM_LBUTTONUP);
    return {};
}

/// Ctrl+A, Ctrl+C and Ctrl+Z write no letter.
static bool isTyping(UINT message, WPARAM key) {
    constexpr WPARAM kCut = 24;  // Ctrl+X
    return (message == WM_CHAR && (key >= u' ' || key == VK_BACK || key == kCut)) || message == WM_PASTE ||
           (message == WM_KEYDOWN && key == VK_DELETE);
}

std::optional<LRESULT> AskingField::onMessage(UINT message, WPARAM wParam, LPARAM) {
    if (message == WM_KILLFOCUS) send(EM_SETMODIFY, FALSE);
    // Else the words may be a person's own.
    const bool isUntouched = isTyping(message, wParam) && !send(EM_GETMODIFY);
    if (isUntouched && windowText(window) == question) send(EM_SETSEL, 0, -1);
    return {};
}
