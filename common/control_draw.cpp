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

/// The context of a control for painting outside its own messages.
class ControlContext {
public:
    explicit ControlContext(HWND control) : window(control), context(control ? GetDC(control) : nullptr) {}
    ~ControlContext() {
        if (context) ReleaseDC(window, context);
    }
    ControlContext(const ControlContext&) = delete;
    HDC get() const { return context; }

private:
    HWND window;
    HDC context;
};
}  // namespace

void drawMaskedPicture(HWND dialog, HDC context, HMODULE module, const MaskedPicture& picture) {
    const auto area = childArea(dialog, GetDlgItem(dialog, picture.control));
    const Bitmap image = load(module, picture.image);
    const Bitmap mask = load(module, picture.mask);
    if (!context || !area || !image || !mask) return;
    const SIZE whole = sizeOf(image.get());
    const int width = std::min(whole.cx, area->right - area->left);
    const int height = std::min(whole.cy, area->bottom - area->top);
    const int top = picture.atBottom ? area->bottom - height : area->top;
    const Bitmap composed(CreateCompatibleBitmap(context, width, height));
    if (!composed) return;

    const BitmapContext target(context, composed.get());
    const BitmapContext imageSource(context, image.get());
    const BitmapContext maskSource(context, mask.get());
    if (!target.get() || !imageSource.get() || !maskSource.get()) return;
    BitBlt(target.get(), 0, 0, width, height, context, area->left, top, SRCCOPY);
    BitBlt(target.get(), 0, 0, width, height, imageSource.get(), 0, 0, SRCINVERT);
    BitBlt(target.get(), 0, 0, width, height, maskSource.get(), 0, 0, SRCAND);
    BitBlt(target.get(), 0, 0, width, height, imageSource.get(), 0, 0, SRCINVERT);
    BitBlt(context, area->left, top, width, height, target.get(), 0, 0, SRCCOPY);
}

void paintControlBitmap(HWND dialog, HMODULE module, int number, int control, bool mirrored) {
    const HWND window = GetDlgItem(dialog, control);
    const ControlContext context(window);
    RECT area;
    if (context.get() && GetClientRect(window, &area))
        paintBitmap(context.get(), area, module, number, mirrored);
}

void paintBitmap(HDC context, const RECT& area, HMODULE module, int number, bool mirrored) {
    const Bitmap bitmap = load(module, number);
    if (!bitmap) return;
    const BitmapContext source(context, bitmap.get());
    const SIZE size = sizeOf(bitmap.get());
    const int width = std::min(size.cx, area.right - area.left);
    const int height = std::min(size.cy, area.bottom - area.top);
    if (mirrored)
        StretchBlt(context, area.left + width, area.top, -width, height, source.get(), 0, 0, width, height,
                   SRCCOPY);
    else
        BitBlt(context, area.left, area.top, width, height, source.get(), 0, 0, SRCCOPY);
}

void drawControlBitmap(HWND dialog, HMODULE module, int number, int control, bool mirrored) {
    const ControlContext context(GetDlgItem(dialog, control));
    const Bitmap bitmap = load(module, number);
    if (context.get() && bitmap) drawTransparentBitmap(context.get(), bitmap.get(), 0, 0, mirrored);
}

void drawTransparentBitmap(HDC context, HBITMAP bitmap, int x, int y, bool mirrored) {
    const SIZE size = sizeOf(bitmap);
    const BitmapContext source(context, bitmap);
    if (!source.get()) return;
    const COLORREF transparent = GetPixel(source.get(), 0, 0);
    if (!mirrored) {
        TransparentBlt(context, x, y, size.cx, size.cy, source.get(), 0, 0, size.cx, size.cy, transparent);
        return;
    }
    const Bitmap turned(CreateCompatibleBitmap(context, size.cx, size.cy));
    if (!turned) return;
    const BitmapContext target(context, turned.get());
    StretchBlt(target.get(), size.cx, 0, -size.cx, size.cy, source.get(), 0, 0, size.cx, size.cy, SRCCOPY);
    TransparentBlt(context, x, y, size.cx, size.cy, target.get(), 0, 0, size.cx, size.cy, transparent);
}
