// Shows the sides of a job's sheets, one at a time, and asks whether to print them.
#pragma once

#include <optional>
#include <string>

#include "dialog.h"
#include "preview_component.h"
#include "sheet_picture.h"

class PreviewDialog : public Dialog {
public:
    explicit PreviewDialog(const PreviewBlock& block) : job(block) {}
    /// True when the user chose to print.
    bool run();

private:
    std::span<const ControlText> captions() const override;
    void setText(HWND control, int number) const override;
    BOOL onInit() override;
    INT_PTR onMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void onButton(int button);

    void fitToScreen() const;
    void listenToPageKeys();
    static LRESULT CALLBACK buttonWithPageKeys(HWND button, UINT message, WPARAM wParam, LPARAM lParam);
    bool onKey(WPARAM key);

    void turnTo(int side);
    bool isReadAcross() const;
    void enableTurning(int button, bool enabled, int back) const;
    struct SheetSide {
        int sheet;  // from 1
        bool isBack;
    };
    /// Of a side where both are printed. What lies on other paper than the side before begins a sheet.
    SheetSide sheetSide(int side) const;
    std::u16string position() const;
    void paint(HDC context, const RECT& area) const;

    const PreviewBlock job;
    int shown = 0;  // from 1
    std::optional<SheetPicture> picture;
    WNDPROC usualButton = nullptr;
};
