// The base of the plug-in's dialogs and of the pages of a property sheet. All services are reached through
// the sheet.
#pragma once

#include <prsht.h>

#include "dialog.h"
#include "rules/ui_context.h"

class DialogBase : public Dialog {
public:
    explicit DialogBase(CZVUiContext& shared) : sheet(shared) {}
    INT_PTR showModal(HWND owner, int dialogTemplate, int mirroredTemplate) {
        return Dialog::showModal(sheet.module, owner, dialogTemplate, mirroredTemplate);
    }

protected:
    void setText(HWND control, int number) const override {
        SetWindowTextW(control, sheet.text(number).c_str());
    }

    CZVUiContext& sheet;
};

class PageBase : public DialogBase {
public:
    PageBase(CZVUiContext& shared, int position) : DialogBase(shared), tabPosition(position) {}

    /// For PROPSHEETPAGEW, whose lParam is the object.
    static INT_PTR CALLBACK pageProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

protected:
    virtual void onActivate() {}
    /// False keeps the page.
    virtual bool onLeave() { return true; }
    virtual void onApply() {}
    /// After onApply() of the last page in tab order that was shown: applies what all pages share.
    virtual void onApplyAll() {}

    const int tabPosition;

private:
    INT_PTR notified(const NMHDR& notification);
};
