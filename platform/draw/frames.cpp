// Filled and framed rectangles.
#include <winuser.h>

#include "draw/context.h"

using namespace platform::draw;

namespace {

/// A brush's handle, or the number of a system colour plus one.
std::shared_ptr<Brush> brushOf(HBRUSH handle) {
    const auto value = reinterpret_cast<std::uintptr_t>(handle);
    // 0 is no colour number and goes on as a handle; 6 means system colour 5.
    if (value > 0 && value <= 0xFF)
        return platform::objectOf<Brush>(GetSysColorBrush(static_cast<int>(value) - 1));
    return platform::objectOf<Brush>(handle);
}

/// Fills with a brush that the context gets for a moment only.
void fill(HDC context, const std::shared_ptr<Brush>& brush, const RECT& area) {
    const HGDIOBJ old = SelectObject(context, brush->handle);
    PatBlt(context, area.left, area.top, area.right - area.left, area.bottom - area.top, PATCOPY);
    SelectObject(context, old);
}

}  // namespace

int FillRect(HDC context, const RECT* area, HBRUSH handle) {
    const auto brush = brushOf(handle);
    if (!contextOf(context) || !area || !brush) return 0;
    fill(context, brush, *area);
    return 1;
}

int FrameRect(HDC context, const RECT* area, HBRUSH handle) {
    const auto brush = brushOf(handle);
    if (!contextOf(context) || !area || !brush || IsRectEmpty(area)) return 0;
    // right and bottom lie outside the area, so with right at 10 the right side fills column 9.
    // The corners are painted twice, which PATCOPY allows.
    fill(context, brush, {area->left, area->top, area->left + 1, area->bottom});
    fill(context, brush, {area->left, area->top, area->right, area->top + 1});
    fill(context, brush, {area->right - 1, area->top, area->right, area->bottom});
    fill(context, brush, {area->left, area->bottom - 1, area->right, area->bottom});
    return 1;
}

BOOL DrawFocusRect(HDC context, const RECT* area) {
    const auto dc = contextOf(context);
    if (!dc || !area) return FALSE;
    if (IsRectEmpty(area)) return TRUE;
    // Every other pixel is turned over: drawing it again takes it away.
    auto dots = std::make_shared<Brush>();
    dots->style = BS_PATTERN;
    // Under PATINVERT white turns a pixel over and black leaves it, so those where x + y is even
    // change.
    dots->pattern = QImage(8, 8, QImage::Format_RGB32);
    for (int y = 0; y < 8; ++y)
        for (int x = 0; x < 8; ++x) dots->pattern.setPixel(x, y, (x + y) % 2 == 0 ? 0xFFFFFFFF : 0xFF000000);
    // The pattern gets no handle here, so it goes straight into the state instead of through
    // SelectObject, and the old brush must be put back before returning.
    const auto old = std::exchange(dc->state.brush, dots);
    const int width = area->right - area->left, height = area->bottom - area->top;
    // No pixel may be hit twice, or the second turn would undo the first. The sides therefore
    // leave out the corners, and a height or width of 1 is drawn once: 5 by 4 covers 5 + 5 + 2 + 2
    // = 14 pixels.
    PatBlt(context, area->left, area->top, width, 1, PATINVERT);
    if (height > 1) PatBlt(context, area->left, area->bottom - 1, width, 1, PATINVERT);
    if (height > 2) PatBlt(context, area->left, area->top + 1, 1, height - 2, PATINVERT);
    if (height > 2 && width > 1) PatBlt(context, area->right - 1, area->top + 1, 1, height - 2, PATINVERT);
    dc->state.brush = old;
    return TRUE;
}
