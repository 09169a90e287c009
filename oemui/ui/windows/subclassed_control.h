// A control of the platform's whose messages one of our objects sees first.
#pragma once

#include <windows.h>
#include <optional>

class SubclassedControl {
public:
    SubclassedControl() = default;
    virtual ~SubclassedControl() { detach(); }
    SubclassedControl(const SubclassedControl&) = delete;
    SubclassedControl& operator=(const SubclassedControl&) = delete;

    /// Ends with the control or with the object, whichever goes first.
    void attach(HWND control);
    void detach();

protected:
    /// Nothing leaves the message to the control.
    virtual std::optional<LRESULT> onMessage(UINT message, WPARAM wParam, LPARAM lParam) = 0;
    /// To the control itself; 0 without one.
    LRESULT send(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const;
    void tellParent(int code) const;

    HWND window = nullptr;

private:
    static LRESULT CALLBACK procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    WNDPROC original = nullptr;
};
