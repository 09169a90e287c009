#include "controls/picture.h"

namespace platform::controls {

namespace {

QSize bitmapSize(HBITMAP bitmap) {
    BITMAP record{};
    if (!bitmap || !GetObjectW(bitmap, sizeof record, &record)) return {};
    return {record.bmWidth, record.bmHeight};
}

QSize iconSize(HICON icon) {
    ICONINFO information{};
    if (!GetIconInfo(icon, &information)) return {GetSystemMetrics(SM_CXICON), GetSystemMetrics(SM_CYICON)};
    QSize size = bitmapSize(information.hbmColor);
    if (size.isEmpty()) {  // a black and white icon: both masks in one bitmap
        size = bitmapSize(information.hbmMask);
        size.setHeight(size.height() / 2);
    }
    DeleteObject(information.hbmColor);
    DeleteObject(information.hbmMask);
    return size;
}

}  // namespace

QSize Picture::size() const {
    if (!handle) return {};
    return type == IMAGE_BITMAP ? bitmapSize(static_cast<HBITMAP>(handle))
                                : iconSize(static_cast<HICON>(handle));
}

void Picture::draw(HDC context, const RECT& area, bool stretched) const {
    if (!handle) return;
    const QSize own = size();
    const int width = stretched ? area.right - area.left : own.width();
    const int height = stretched ? area.bottom - area.top : own.height();
    if (type != IMAGE_BITMAP) {
        DrawIconEx(context, area.left, area.top, static_cast<HICON>(handle), width, height, 0, nullptr,
                   DI_NORMAL);
        return;
    }
    const HDC source = CreateCompatibleDC(context);
    const HGDIOBJ before = SelectObject(source, handle);
    StretchBlt(context, area.left, area.top, width, height, source, 0, 0, own.width(), own.height(), SRCCOPY);
    SelectObject(source, before);
    DeleteDC(source);
}

}  // namespace platform::controls
