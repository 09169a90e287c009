// A dialog with one control in it, and what that control tells it.
#pragma once

#include <commctrl.h>

#include <functional>
#include <string>
#include <vector>

#include "testing/windows.h"
#include "window/modal.h"

namespace host {

// The button after the control gets kId + 1, and tests find it by that.
inline constexpr int kId = 100;

/// Everything a control sends to its dialog: WM_COMMAND codes and scroll codes, in order.
inline std::vector<int> told;
// Set it before making a Dialog if it has to answer messages that come during creation. The
// destructor empties it, so what it captures need not outlive the test.
inline std::function<INT_PTR(HWND, UINT, WPARAM, LPARAM)> more;  // what a test answers besides

inline std::vector<int> taken() {
    return std::exchange(told, {});
}

// Notes the code before asking more, so a message that a test answers itself is still recorded.
// The sender isn't noted: codes from the second button land in the same list. Commands carry their
// code in the high word, scroll messages in the low one.
inline INT_PTR CALLBACK procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_COMMAND) told.push_back(HIWORD(wParam));
    if (message == WM_HSCROLL || message == WM_VSCROLL) told.push_back(LOWORD(wParam));
    return more ? more(dialog, message, wParam, lParam) : FALSE;
}

/// Shows a dialog with the control, and a push button after it that can take the keyboard.
class Dialog {
public:
    Dialog(std::u16string_view windowClass, DWORD style, std::u16string_view text = {}, SHORT width = 80,
           SHORT height = 12) {
        platform::window::DialogTemplate layout;
        layout.style = WS_POPUP | WS_CAPTION | DS_SHELLFONT;
        layout.title = u"Host";
        layout.font.emplace();
        layout.width = 160;
        layout.height = 90;
        const auto add = [&](std::u16string_view name, std::u16string_view words, DWORD id, DWORD flags,
                             SHORT y, SHORT wide, SHORT high) {
            platform::window::ItemTemplate item;
            item.windowClass.name = name;
            item.title.name = words;
            item.id = id;
            item.style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | flags;
            item.x = 5;
            item.y = y;
            item.width = wide;
            item.height = high;
            layout.items.push_back(std::move(item));
        };
        // The control comes first, ahead of the button. WS_GROUP on the button keeps it out of the
        // control's group.
        add(windowClass, text, kId, style, 5, width, height);
        add(u"Button", u"Other", kId + 1, WS_GROUP, 74, 40, 12);
        told.clear();
        window = platform::window::createDialog(layout, nullptr, nullptr, procedure, 0);
        ShowWindow(window, SW_SHOW);
        control = GetDlgItem(window, kId);
        // Creating and showing the window can send codes too; a test should see just those that it
        // causes.
        told.clear();
    }
    // The window goes first, so that more can still answer what is sent while it is being
    // destroyed.
    ~Dialog() {
        DestroyWindow(window);
        more = {};
    }
    Dialog(const Dialog&) = delete;
    Dialog& operator=(const Dialog&) = delete;

    LRESULT send(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return SendMessageW(control, message, wParam, lParam);
    }
    LRESULT send(UINT message, WPARAM wParam, const char16_t* text) const {
        return send(message, wParam, reinterpret_cast<LPARAM>(text));
    }
    std::u16string text() const { return platform::testing::textOf(control); }
    // Drops the codes that the arrival of the keyboard causes, and any that were waiting.
    void focus() const {
        SetFocus(control);
        told.clear();
    }

    HWND window = nullptr;
    HWND control = nullptr;
};

}  // namespace host
