/*
 * Deals with dialogs that a job opens. Without a display, one that only tells something is written
 * to stderr and answered with OK; after the job, a polling loop waits until no window is visible
 * and the library is no longer at work.
 */
#include "dialogs.h"

#include <windows.h>

#include <algorithm>
#include <chrono>
#include <iostream>
#include <string>
#include <thread>

#include "kernel/text.h"
#include "kernel/threads.h"
#include "window/automation.h"
#include "window/display.h"

namespace printdesk {
namespace {

using platform::automation::textOf;

/// Texts, and fields that only show something.
bool isToRead(HWND control) {
    // A class name that doesn't fit is cut to 15 characters and so matches neither "Edit" nor
    // "Static".
    WCHAR kind[16] = {};
    GetClassNameW(control, kind, 16);
    const auto style = static_cast<DWORD>(GetWindowLongW(control, GWL_STYLE));
    if (platform::equalNoCase(kind, u"Edit")) return (style & ES_READONLY) != 0;
    return platform::equalNoCase(kind, u"Static") && (style & SS_TYPEMASK) != SS_ICON;
}

// Returns TRUE even for controls it skips, as FALSE would end the enumeration.
BOOL CALLBACK addText(HWND control, LPARAM text) {
    const std::u16string words = textOf(control);
    if (isToRead(control) && IsWindowVisible(control) && !words.empty())
        *reinterpret_cast<std::string*>(text) += ' ' + platform::toUtf8(words);
    return TRUE;
}

/// What stands in the dialog, as one reads it.
std::string textIn(HWND dialog) {
    std::string text = platform::toUtf8(textOf(dialog)) + ':';
    EnumChildWindows(dialog, addText, reinterpret_cast<LPARAM>(&text));
    // The two steps together turn "\r\n" into a single space.
    std::ranges::replace(text, '\n', ' ');
    std::erase(text, '\r');
    return text;
}

// A Cancel button means that the dialog wants a decision, and nobody is there to make it.
bool onlyTells(HWND dialog) {
    return GetDlgItem(dialog, IDOK) && !GetDlgItem(dialog, IDCANCEL);
}

void writeNextDialog() {
    platform::automation::whenDialogOpens(onlyTells, [](HWND dialog) {
        // Watches for the next dialog before this one is answered, as the OK below may let the job
        // open another at once.
        writeNextDialog();
        std::cerr << textIn(dialog) << std::endl;
        SendMessageW(dialog, WM_COMMAND, IDOK, 0);
    });
}

BOOL CALLBACK noteVisible(HWND window, LPARAM found) {
    if (IsWindowVisible(window)) *reinterpret_cast<bool*>(found) = true;
    return TRUE;
}

bool anyIsOpen() {
    bool found = false;
    EnumWindows(noteVisible, reinterpret_cast<LPARAM>(&found));
    return found;
}

}  // namespace

void writeDialogsWithoutDisplay() {
    if (!platform::window::hasDisplay()) writeNextDialog();
}

void waitForDialogs(const std::function<bool()>& goOn, const std::u16string& library) {
    // Each has a thread of its own.
    const auto isOneToCome = [&] {
        return !library.empty() && platform::isAtWork(GetModuleHandleW(library.c_str()));
    };
    // `goOn` comes first, so an interrupt ends the wait at the next round, about 50 ms later, even
    // while a window stays open.
    while (goOn() && (anyIsOpen() || isOneToCome()))
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
}

}  // namespace printdesk
