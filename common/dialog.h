// The base of all dialogs and pages. The object lies in its window's user data; a derived class gives tables
// and answers the messages it cares about.
#pragma once

#include <windows.h>
#include <span>

struct ControlText {
    int control;
    int number;  // see english_texts.cpp
};
struct ControlHelp {
    int control;
    int topic;
};

/// Shows the topic of one control in a small window beside it.
HWND showControlHelp(HWND control, int id, int topic, const WCHAR* helpFile);

class Dialog {
public:
    virtual ~Dialog() = default;

    /// For DialogBoxParamW and its like, with the object as parameter.
    static INT_PTR CALLBACK procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

protected:
    /// Shows the dialog and waits for its end. A right-to-left language takes the mirrored template.
    INT_PTR showModal(HMODULE templates, HWND owner, int dialogTemplate, int mirroredTemplate);

    virtual std::span<const ControlText> captions() const { return {}; }
    virtual std::span<const ControlHelp> helpTopics() const { return {}; }
    virtual const WCHAR* helpFile() const { return nullptr; }
    virtual void setText(HWND control, int number) const = 0;
    /// The controls exist and have their texts. TRUE lets the platform choose the focus.
    virtual BOOL onInit() { return TRUE; }
    virtual INT_PTR onMessage(UINT, WPARAM, LPARAM) { return FALSE; }

    BOOL init(HWND created);
    INT_PTR answer(UINT message, WPARAM wParam, LPARAM lParam);
    /// Null, and the last error ERROR_INVALID_DATA, for a window without one.
    static Dialog* objectOf(HWND window);

    HWND window = nullptr;

private:
    bool showHelp(const HELPINFO& help) const;
};
