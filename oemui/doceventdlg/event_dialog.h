// What the dialogs shown while a job prints have in common: texts from the libraries that the job names, and
// their place in front of what the user is doing.
#pragma once

#include <string>
#include <vector>

#include "dialog.h"
#include "owned.h"

class CEventDialog : public Dialog {
protected:
    /// Paths of resource libraries; the second one is asked for what the first doesn't have.
    explicit CEventDialog(std::u16string_view texts, std::u16string_view moreTexts = {});

    /// Answers the button that ended it; 0 when the dialog can't be shown.
    int run(HWND owner, int dialogTemplate, int mirroredTemplate);
    virtual void fill() = 0;
    virtual void onButton(int) {}
    bool onCommand(int control, int code) override;
    INT_PTR onMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    std::u16string text(int number) const;
    /// The job's own text of that number, else the one that dialogs usually show there.
    std::u16string text(int number, int usual) const;
    void setText(HWND control, int number) const override;
    void show(int control, const std::u16string& text) const;
    void setBold(std::initializer_list<int> controls);
    /// What isn't needed can't be reached by keys either.
    void hide(int control) const;
    /// Hides the only control of a row and closes the gap.
    void removeRow(int control) const;
    /// Makes the control that much taller and the dialog with it: what lies below moves.
    void stretch(int control, int pixels) const;
    /// As tall as its text needs.
    void fitText(int control) const;

private:
    BOOL onInit() final;
    void centre() const;
    void makeTaller(int pixels) const;

    Library library;
    Library secondLibrary;
    Owned<HFONT, DeleteObject> bold;
};
