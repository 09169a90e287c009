// The user sees that the sheet waits for the printer.
#pragma once

#include <windows.h>

class WaitCursor {
public:
    WaitCursor() : before(SetCursor(LoadCursorW(nullptr, IDC_WAIT))) {}
    ~WaitCursor() { SetCursor(before); }
    WaitCursor(const WaitCursor&) = delete;
    WaitCursor& operator=(const WaitCursor&) = delete;

private:
    HCURSOR before;
};
