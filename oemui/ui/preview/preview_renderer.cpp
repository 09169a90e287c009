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
    RECT client;
    GetClientRect(shownButton, &client);
    // The whole picture appears at once.
    const MemoryContext buffer(CreateCompatibleDC(screen));
    const Bitmap bitmap(CreateCompatibleBitmap(screen, client.right, client.bottom));
    if (!buffer || !bitmap) return;
    const SelectedObject selected(buffer.get(), bitmap.get());
    fillBackground(buffer.get(), client);

    const double scale = scaleFor(screen);
    const RECT button = {0, 0, static_cast<LONG>(client.right / scale),
                         static_cast<LONG>(client.bottom / scale)};
    const SheetLayout layout = layOutSheet(shown, button);
    draw(buffer.get(), drawPages(shown, layout), pictures);
    if (shown.mirror) draw(buffer.get(), {Mirror{shown.banner ? layout.page : layout.sheet}}, nullptr);
    draw(buffer.get(), drawMarks(shown, layout), pictures);
    BitBlt(screen, 0, 0, client.right, client.bottom, buffer.get(), 0, 0, SRCCOPY);

    constexpr LONG kAround = 9;
    if (GetFocus() == shownButton) draw(screen, {FocusFrame{shrunk(layout.page, -kAround)}}, nullptr);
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
