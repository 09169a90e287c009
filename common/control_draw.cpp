#include "control_draw.h"

#include <algorithm>

#include "child_area.h"
#include "owned.h"

namespace {
SIZE sizeOf(HBITMAP bitmap) {
    BITMAP information{};
    GetObjectW(bitmap, sizeof information, &information);
    return {information.bmWidth, information.bmHeight};
}

/// Pictures are drawn for 96 pixels an inch; a finer screen shows them as large.
SIZE shownSize(HDC context, SIZE own) {
    const int pixels = GetDeviceCaps(context, LOGPIXELSX);
    return {MulDiv(own.cx, pixels, 96), MulDiv(own.cy, pixels, 96)};
}

Bitmap load(HMODULE module, int number) {
    return Bitmap(LoadBitmapW(module, MAKEINTRESOURCEW(number)));
}

/// A bitmap selected into a context of its own.
struct BitmapContext {
    BitmapContext(HDC like, HBITMAP bitmap)
        : context(CreateCompatibleDC(like)), selected(context.get(), bitmap) {}
    HDC get() const { return context.get(); }

    MemoryContext context;
    SelectedObject selected;
};

}  // namespace

void drawMaskedPicture(HWND dialog, HDC context, HMODULE module, const MaskedPicture& picture) {
    const auto area = childArea(dialog, GetDlgItem(dialog, picture.control));
    const bool fineScreen = GetDeviceCaps(context, LOGPIXELSX) > 96;
    Bitmap image = fineScreen ? load(module, picture.image + kFinePicture) : Bitmap();
    const int fineness = image ? 2 : 1;
    if (!image) image = load(module, picture.image);
    const Bitmap mask = load(module, picture.mask + (fineness == 2 ? kFinePicture : 0));
    if (!context || !area || !image || !mask) return;
    const SIZE own = sizeOf(image.get()), whole = shownSize(context, {own.cx / fineness, own.cy / fineness});
    const int width = std::min(whole.cx, area->right - area->left);
    const int height = std::min(whole.cy, area->bottom - area->top);
    const int left = picture.atRight ? area->right - width : area->left;
    const int top = picture.atBottom ? area->bottom - height : area->top;
    const Bitmap composed(CreateCompatibleBitmap(context, width, height));
    if (!composed) return;

    const BitmapContext target(context, composed.get());
    const BitmapContext imageSource(context, image.get());
    const BitmapContext maskSource(context, mask.get());
    if (!target.get() || !imageSource.get() || !maskSource.get()) return;
    BitBlt(target.get(), 0, 0, width, height, context, left, top, SRCCOPY);
    const auto combine = [&](const BitmapContext& source, DWORD operation) {
        StretchBlt(target.get(), 0, 0, whole.cx, whole.cy, source.get(), 0, 0, own.cx, own.cy, operation);
    };
    combine(imageSource, SRCINVERT);
    combine(maskSource, SRCAND);
    combine(imageSource, SRCINVERT);
    BitBlt(context, left, top, width, height, target.get(), 0, 0, SRCCOPY);
}

/// `fineness`: how many times as large as shown it was drawn.
static void paint(HDC context, const RECT& area, HBITMAP bitmap, bool mirrored, int fineness) {
    const BitmapContext source(context, bitmap);
    const SIZE own = sizeOf(bitmap);
    SIZE whole = shownSize(context, {own.cx / fineness, own.cy / fineness});
    // Dialogs don't grow by quite the same factor, so it may have to be a little smaller. Of a much larger
    // one as much is shown as there is room for.
    const double fit = std::min({1.0, static_cast<double>(area.right - area.left) / whole.cx,
                                 static_cast<double>(area.bottom - area.top) / whole.cy});
    if (fit > 0.9) whole = {static_cast<LONG>(whole.cx * fit), static_cast<LONG>(whole.cy * fit)};
    const int width = std::min(whole.cx, area.right - area.left);
    const int height = std::min(whole.cy, area.bottom - area.top);
    const int mode = SetStretchBltMode(context, HALFTONE);
    StretchBlt(context, mirrored ? area.left + width : area.left, area.top, mirrored ? -width : width, height,
               source.get(), 0, 0, MulDiv(own.cx, width, whole.cx), MulDiv(own.cy, height, whole.cy),
               SRCCOPY);
    SetStretchBltMode(context, mode);
}

void paintBitmap(HDC context, const RECT& area, HMODULE module, int number, bool mirrored) {
    const bool fineScreen = GetDeviceCaps(context, LOGPIXELSX) > 96;
    if (const Bitmap fine = fineScreen ? load(module, number + kFinePicture) : Bitmap())
        paint(context, area, fine.get(), mirrored, 2);
    else if (const Bitmap bitmap = load(module, number))
        paint(context, area, bitmap.get(), mirrored, 1);
}

void paintBitmap(HDC context, const RECT& area, HBITMAP bitmap, bool mirrored) {
    paint(context, area, bitmap, mirrored, 1);
}
