/*
 * Finds the size at which a bitmap or icon appears and draws it there. Picture::draw() takes that
 * size unless it stretches to the area, and icons and bitmaps then go separate ways.
 */
#include "controls/picture.h"

#include "draw/bitmap.h"
#include "draw/screen.h"

namespace platform::controls {

namespace {

QSize bitmapSize(HBITMAP handle) {
    const auto bitmap = objectOf<draw::Bitmap>(handle);
    return bitmap ? bitmap->image().size() : QSize();
}

// A bitmap marked drawnFor96 is reported in scaled measures, while bitmapSize() gives its real
// pixels.
QSize shownSize(HBITMAP handle) {
    const auto bitmap = objectOf<draw::Bitmap>(handle);
    const QSize size = bitmapSize(handle);
    return bitmap && bitmap->drawnFor96 ? QSize(draw::scaled(size.width()), draw::scaled(size.height()))
                                        : size;
}

QSize iconSize(HICON icon) {
    ICONINFO information{};
    if (!GetIconInfo(icon, &information)) return {GetSystemMetrics(SM_CXICON), GetSystemMetrics(SM_CYICON)};
    QSize size = bitmapSize(information.hbmColor);
    if (size.isEmpty()) {  // a black and white icon: both masks in one bitmap
        size = bitmapSize(information.hbmMask);
        // A mask of 32 by 64 pixels therefore means an icon of 32 by 32.
        size.setHeight(size.height() / 2);
    }
    // GetIconInfo() creates both bitmaps for the caller, who has to delete them once the sizes are
    // read.
    DeleteObject(information.hbmColor);
    DeleteObject(information.hbmMask);
    return size;
}

}  // namespace

QSize Picture::size() const {
    if (!handle) return {};
    return type == IMAGE_BITMAP ? shownSize(static_cast<HBITMAP>(handle))
                                : iconSize(static_cast<HICON>(handle));
}

void Picture::draw(HDC context, const RECT& area, bool stretched) const {
    if (!handle) return;
    const QSize shown = size();
    const int width = stretched ? area.right - area.left : shown.width();
    const int height = stretched ? area.bottom - area.top : shown.height();
    if (type != IMAGE_BITMAP) {
        DrawIconEx(context, area.left, area.top, static_cast<HICON>(handle), width, height, 0, nullptr,
                   DI_NORMAL);
        return;
    }
    // The source rectangle needs real pixels; where the shown size differs, StretchBlt() does the
    // scaling.
    const QSize own = bitmapSize(static_cast<HBITMAP>(handle));
    const HDC source = CreateCompatibleDC(context);
    const HGDIOBJ before = SelectObject(source, handle);
    const int mode = SetStretchBltMode(context, HALFTONE);
    StretchBlt(context, area.left, area.top, width, height, source, 0, 0, own.width(), own.height(), SRCCOPY);
    SetStretchBltMode(context, mode);
    // The bitmap has to leave the memory context before that is deleted, and the caller's context
    // gets its stretch mode back.
    SelectObject(source, before);
    DeleteDC(source);
}

}  // namespace platform::controls
