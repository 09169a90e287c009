// Texts that appear while the mouse rests on a control.
#pragma once

#include <string>

#include <windows.h>

class ControlTips {
public:
    /// They go with the dialog.
    explicit ControlTips(HWND dialog);
    /// A combo box shows it on its open list.
    void add(HWND control, const std::u16string& text) const;

private:
    HWND tips;
};
