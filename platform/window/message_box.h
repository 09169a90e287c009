// Message boxes, as tests and recordings see them.
#pragma once

#include <windows.h>

#include <string>

namespace platform::window {

struct MessageBoxCall {
    HWND owner = nullptr;
    std::u16string text;
    std::u16string caption;
    UINT type = 0;
    int answer = 0;
};

/// Told of every message box after its answer.
using MessageBoxWatcher = void (*)(const MessageBoxCall& call);
void watchMessageBoxes(MessageBoxWatcher watcher);
bool isMessageBox(HWND dialog);

}  // namespace platform::window
