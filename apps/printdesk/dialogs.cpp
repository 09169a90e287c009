#include "dialogs.h"

#include <windows.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <iostream>
#include <string>
#include <thread>
#include <vector>

#include "kernel/text.h"
#include "window/automation.h"
#include "window/display.h"

namespace printdesk {
namespace {

using platform::automation::textOf;

struct Line {
    RECT place{};
    std::u16string text;
};

BOOL CALLBACK addLine(HWND control, LPARAM lines) {
    WCHAR kind[16] = {};
    GetClassNameW(control, kind, 16);
    Line line{{}, textOf(control)};
    if (platform::equalNoCase(kind, u"Static") && IsWindowVisible(control) && !line.text.empty() &&
        GetWindowRect(control, &line.place))
        reinterpret_cast<std::vector<Line>*>(lines)->push_back(std::move(line));
    return TRUE;
}

/// What stands in the dialog, as one reads it.
std::string textIn(HWND dialog) {
    std::vector<Line> lines;
    EnumChildWindows(dialog, addLine, reinterpret_cast<LPARAM>(&lines));
    std::ranges::stable_sort(lines, [](const Line& first, const Line& second) {
        return std::pair(first.place.top, first.place.left) < std::pair(second.place.top, second.place.left);
    });
    std::string text = platform::toUtf8(textOf(dialog)) + ':';
    for (const Line& line : lines) text += ' ' + platform::toUtf8(line.text);
    std::ranges::replace(text, '\n', ' ');
    std::erase(text, '\r');
    return text;
}

bool onlyTells(HWND dialog) {
    return GetDlgItem(dialog, IDOK) && !GetDlgItem(dialog, IDCANCEL);
}

std::atomic<bool> wasOneWritten = false;

void writeNextDialog() {
    platform::automation::whenDialogOpens(onlyTells, [](HWND dialog) {
        writeNextDialog();
        std::cerr << textIn(dialog) << std::endl;
        wasOneWritten = true;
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

void waitForDialogs(const std::function<bool()>& goOn, bool isOneDue) {
    using Clock = std::chrono::steady_clock;
    const auto latest = Clock::now() + std::chrono::seconds(isOneDue ? 3 : 0);
    bool wasOpen = false;
    const auto isToCome = [&] { return !wasOpen && !wasOneWritten && Clock::now() < latest; };
    while (goOn() && (anyIsOpen() ? (wasOpen = true) : isToCome()))
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
}

}  // namespace printdesk
