#include "preview/preview_renderer.h"

#include "child_area.h"
#include "owned.h"
#include "preview/sheet_picture.h"

void PreviewRenderer::ChoosePreviewButton() {
    const bool portrait = preview::isShownPortrait(shown);
    ShowWindow(portrait ? shown.landscapeButton : shown.portraitButton, SW_HIDE);
    shownButton = portrait ? shown.portraitButton : shown.landscapeButton;
    ShowWindow(shownButton, SW_SHOW);
}

void PreviewRenderer::PaintPreview() {
    ChoosePreviewButton();
    // All of it, since the page has just erased what lies below.
    const HDC screen = GetDC(shownButton);
    if (!screen) return;
    paintSheet(screen);
    ReleaseDC(shownButton, screen);
    ValidateRect(shownButton, nullptr);
}

void PreviewRenderer::PaintPreview(const DRAWITEMSTRUCT& button) {
    shownButton = button.hwndItem;
    paintSheet(button.hDC);
}

void PreviewRenderer::paintSheet(HDC screen) {
    using namespace preview;
    SetLayout(screen, 0);  // a sheet looks the same in every language
    RECT button;
    GetClientRect(shownButton, &button);
    // The whole picture appears at once.
    const MemoryContext buffer(CreateCompatibleDC(screen));
    const Bitmap bitmap(CreateCompatibleBitmap(screen, button.right, button.bottom));
    if (!buffer || !bitmap) return;
    const SelectedObject selected(buffer.get(), bitmap.get());
    fillBackground(buffer.get(), button);

    const SheetLayout layout = layOutSheet(shown, button);
    const int dotsPerInch = GetDeviceCaps(screen, LOGPIXELSY);
    draw(buffer.get(), drawPages(shown, layout, dotsPerInch), pictures);
    if (shown.mirror) draw(buffer.get(), {Mirror{shown.banner ? layout.page : layout.sheet}}, nullptr);
    draw(buffer.get(), drawMarks(shown, layout, dotsPerInch), pictures);
    BitBlt(screen, 0, 0, button.right, button.bottom, buffer.get(), 0, 0, SRCCOPY);

    constexpr LONG kAround = 9;
    const RECT focused = shrunk(layout.page, -kAround);
    if (GetFocus() == shownButton) DrawFocusRect(screen, &focused);
}

/// The picture lies on the page's own ground.
void PreviewRenderer::fillBackground(HDC context, const RECT& area) const {
    const auto brush = SendMessageW(GetParent(shownButton), WM_CTLCOLORBTN, reinterpret_cast<WPARAM>(context),
                                    reinterpret_cast<LPARAM>(shownButton));
    FillRect(context, &area, reinterpret_cast<HBRUSH>(brush));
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
