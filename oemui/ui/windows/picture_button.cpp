/*
 * Shows one of two bitmaps, stretched to the button, depending on whether it is pressed. The
 * pictures are loaded first and belong to the object; until then draw only fills the ground.
 */
#include "windows/picture_button.h"

#include <algorithm>

namespace {
constexpr int kHand = 390;
// Pixels of exactly this colour in the pictures let the ground show through.
constexpr COLORREF kTransparent = RGB(128, 128, 0);
}  // namespace

bool PictureButton::load(HMODULE module, int normal, int pressed) {
    pictures[0] = Bitmap(LoadBitmapW(module, MAKEINTRESOURCEW(normal)));
    pictures[1] = Bitmap(LoadBitmapW(module, MAKEINTRESOURCEW(pressed)));
    return pictures[0] && pictures[1];
}

bool PictureButton::loadConflictSign(HMODULE module, bool mirrored) {
    // In the mirrored pair the higher number is the normal picture, in the other pair the lower
    // one.
    return mirrored ? load(module, 372, 371) : load(module, 369, 370);
}

void PictureButton::draw(const DRAWITEMSTRUCT& item) const {
    const RECT& area = item.rcItem;
    FillRect(item.hDC, &area, GetSysColorBrush(COLOR_BTNFACE));
    const HBITMAP picture = pictures[item.itemState & ODS_SELECTED ? 1 : 0].get();
    BITMAP size{};
    if (!picture || !GetObjectW(picture, sizeof size, &size)) return;
    const MemoryContext source(CreateCompatibleDC(item.hDC));
    // Declared after source, so the bitmap is released before its context goes.
    const SelectedObject selected(source.get(), picture);
    TransparentBlt(item.hDC, area.left, area.top, area.right - area.left, area.bottom - area.top,
                   source.get(), 0, 0, size.bmWidth, size.bmHeight, kTransparent);
}

std::optional<LRESULT> PictureButton::onMessage(UINT message, WPARAM, LPARAM) {
    if (message != WM_SETCURSOR) return {};
    // The hand comes from the module that created the control; if it has none, the arrow is shown.
    const auto module = reinterpret_cast<HINSTANCE>(GetWindowLongPtrW(window, GWLP_HINSTANCE));
    const HCURSOR hand = LoadCursorW(module, MAKEINTRESOURCEW(kHand));
    SetCursor(hand ? hand : LoadCursorW(nullptr, IDC_ARROW));
    return TRUE;
}
