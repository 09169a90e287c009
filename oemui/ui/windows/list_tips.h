// Texts that appear while the mouse rests on the open list of a combo box.
#pragma once

#include <string>

#include <windows.h>

class ListTips {
public:
    /// They go with the dialog.
    explicit ListTips(HWND dialog);
    void add(HWND combo, const std::u16string& text) const;

private:
    HWND tips;
};
