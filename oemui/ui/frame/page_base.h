// The base of dialogs and of the pages of a property sheet. The object lies in its window's user data; a
// derived class gives tables and answers the messages it cares about.
#pragma once

#include <prsht.h>
#include <span>

#include "frame/czv_ui_context.h"

struct ControlText {
    int control;
    int number;  // see english_texts.cpp
};
struct ControlHelp {
    int control;
    int topic;
};

class DialogBase : public CZVUiCommon {
public:
    virtual ~DialogBase() = default;

    /// For DialogBoxParamW and its like, with the object as parameter.
    static INT_PTR CALLBACK procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    /// Shows the dialog and waits for its end. A right-to-left language takes the mirrored template.
    INT_PTR showModal(HWND owner, int dialogTemplate, int mirroredTemplate);

protected:
    virtual std::span<const ControlText> captions() const { return {}; }
    virtual std::span<const ControlHelp> helpTopics() const { return {}; }
    virtual const WCHAR* helpFile() const { return nullptr; }
    /// The controls exist and have their texts. TRUE lets the platform choose the focus.
    virtual BOOL onInit() { return TRUE; }
    virtual INT_PTR onMessage(UINT, WPARAM, LPARAM) { return FALSE; }

    HWND window = nullptr;

private:
    friend class PageBase;
    BOOL init(HWND created);
    INT_PTR answer(UINT message, WPARAM wParam, LPARAM lParam);
    bool showHelp(const HELPINFO& help) const;
};

class PageBase : public DialogBase {
public:
    PageBase(CZVUiContext& shared, int position) : context(shared), tabPosition(position) {}

    /// For PROPSHEETPAGEW, whose lParam is the object.
    static INT_PTR CALLBACK pageProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

protected:
    virtual void onActivate() {}
    /// False keeps the page.
    virtual bool onLeave() { return true; }
    virtual void onApply() {}
    /// After onApply() of the last page in tab order that was shown: applies what all pages share.
    virtual void onApplyAll() {}

    CZVUiContext& context;
    const int tabPosition;

private:
    INT_PTR notified(const NMHDR& notification);
};
