#include "preview/preview_renderer.h"

#include "cells.h"
#include "child_area.h"

void PreviewRenderer::ChoosePreviewButton() {
    const bool portrait =
        (shown.orientation == DMORIENT_PORTRAIT) != turnsSheet(pagesOfCode(shown.pagesPerSheetCode));
    ShowWindow(portrait ? shown.landscapeButton : shown.portraitButton, SW_HIDE);
    shownButton = portrait ? shown.portraitButton : shown.landscapeButton;
    ShowWindow(shownButton, SW_SHOW);
}

void PreviewRenderer::PaintPreview() {
    ChoosePreviewButton();
    PAINTSTRUCT paint;
    const HDC context = BeginPaint(shownButton, &paint);
    if (!context) return;
    RECT sheet;
    GetClientRect(shownButton, &sheet);
    Rectangle(context, sheet.left, sheet.top, sheet.right, sheet.bottom);
    EndPaint(shownButton, &paint);
}

RECT GetPreviewInvalidRect(HWND dialog, int firstControl, int secondControl) {
    constexpr int kAround = 10;
    const RECT first = childArea(dialog, GetDlgItem(dialog, firstControl)).value_or(RECT{});
    const RECT second = childArea(dialog, GetDlgItem(dialog, secondControl)).value_or(RECT{});
    RECT both;
    UnionRect(&both, &first, &second);
    InflateRect(&both, kAround, kAround);
    return both;
}
