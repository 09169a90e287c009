// The base of all dialogs and pages. The object lies in its window's user data; a derived class gives tables
// and answers the messages it cares about.
#pragma once

#include <shellapi.h>
#include <windows.h>
#include <optional>
#include <span>
#include <string>

struct ControlText {
    int control;
    int number;  // see english_texts.cpp
};
struct ControlHelp {
    int control;
    int topic;
};

/// Shows the topic of one control in a small window beside it.
HWND showControlHelp(HWND control, int topic, const std::u16string& helpFile,
                     UINT command = HH_TP_HELP_WM_HELP);

class Dialog {
public:
    virtual ~Dialog() = default;

    /// For DialogBoxParamW and its like, with the object as parameter.
    static INT_PTR CALLBACK procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

protected:
    /// Shows the dialog and waits for its end. A right-to-left language takes the mirrored template.
    INT_PTR showModal(HMODULE templates, HWND owner, int dialogTemplate, int mirroredTemplate);

    virtual std::span<const ControlText> captions() const { return {}; }
    virtual void setText(HWND control, int number) const = 0;
    /// The controls exist and have their texts. TRUE lets the platform choose the focus.
    virtual BOOL onInit() { return TRUE; }

    /// A control says something: BN_CLICKED, CBN_SELCHANGE and the like. False leaves it to the platform.
    virtual bool onCommand(int /*control*/, int /*code*/) { return false; }
    /// A control or an entry of a list that its dialog draws.
    virtual bool onDraw(const DRAWITEMSTRUCT&) { return false; }
    /// Whatever else comes.
    virtual INT_PTR onMessage(UINT, WPARAM, LPARAM) { return FALSE; }

    /// For F1, the question mark and the right mouse button; nothing for a control without help. May depend
    /// on the printer. By default as the table says.
    virtual std::optional<int> helpTopic(int control) const;
    virtual std::span<const ControlHelp> helpTopics() const { return {}; }
    virtual std::u16string helpFile() const { return {}; }

    BOOL init(HWND created);
    void showCaptions() const;
    INT_PTR answer(UINT message, WPARAM wParam, LPARAM lParam);
    /// Null, and the last error ERROR_INVALID_DATA, for a window without one.
    static Dialog* objectOf(HWND window);

    HWND window = nullptr;

private:
    bool showHelp(HWND control, UINT command) const;
    bool showHelpAt(HWND clicked, POINT place, UINT command) const;
};
