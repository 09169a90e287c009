// The base of the plug-in's dialogs and of the pages of a property sheet: dialogs with the common services.
#pragma once

#include <prsht.h>

#include "dialog.h"
#include "frame/czv_ui_context.h"

// The window keeps the address of the first base.
class DialogBase : public Dialog, public CZVUiCommon {
public:
    INT_PTR showModal(HWND owner, int dialogTemplate, int mirroredTemplate) {
        return Dialog::showModal(module, owner, dialogTemplate, mirroredTemplate);
    }

protected:
    void setText(HWND control, int number) const override { CZVUiCommon::setText(control, number); }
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
