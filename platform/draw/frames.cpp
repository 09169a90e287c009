// Filled and framed rectangles, and the look of buttons.
#include <winuser.h>

#include <algorithm>
#include <cmath>

#include "draw/context.h"

using namespace platform::draw;

namespace {

/// A brush's handle, or the number of a system colour plus one.
std::shared_ptr<Brush> brushOf(HBRUSH handle) {
    const auto value = reinterpret_cast<std::uintptr_t>(handle);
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

constexpr int kDarkShadow = 21;

void drawTick(QPainter& painter, const QRectF& box, const QColor& colour) {
    painter.setPen(QPen(colour, std::max(box.width() / 8, 1.2), Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin));
    const auto at = [&](double x, double y) {
        return QPointF(box.x() + box.width() * x, box.y() + box.height() * y);
    };
    painter.drawPolyline(QPolygonF{at(0.22, 0.5), at(0.42, 0.7), at(0.78, 0.28)});
}

void drawButton(QPainter& painter, QRectF box, UINT state) {
    const bool inactive = state & DFCS_INACTIVE, pushed = state & DFCS_PUSHED;
    const QColor line = colourOf(GetSysColor(inactive ? COLOR_BTNSHADOW : kDarkShadow));
    const QColor mark = colourOf(GetSysColor(inactive ? COLOR_GRAYTEXT : COLOR_WINDOWTEXT));
    painter.setRenderHint(QPainter::Antialiasing);
    const UINT kind = state & 0x1F;
    if (kind == DFCS_BUTTONPUSH) {
        painter.setPen(line);
        painter.setBrush(
            colourOf(GetSysColor(pushed ? COLOR_BTNSHADOW : COLOR_BTNFACE)).lighter(pushed ? 125 : 102));
        painter.drawRoundedRect(box.adjusted(0.5, 0.5, -0.5, -0.5), 2, 2);
        return;
    }
    // Boxes and rings are square, in the middle of their area.
    const double side = std::min(box.width(), box.height());
    box = QRectF(std::floor(box.x() + (box.width() - side) / 2),
                 std::floor(box.y() + (box.height() - side) / 2), side, side);
    painter.setPen(line);
    painter.setBrush(colourOf(GetSysColor(inactive || pushed ? COLOR_BTNFACE : COLOR_WINDOW)));
    if (kind == DFCS_BUTTONRADIO) {
        painter.drawEllipse(box.adjusted(0.5, 0.5, -0.5, -0.5));
        if (!(state & DFCS_CHECKED)) return;
        painter.setPen(Qt::NoPen);
        painter.setBrush(mark);
        painter.drawEllipse(box.adjusted(side * 0.3, side * 0.3, -side * 0.3, -side * 0.3));
    } else {
        painter.drawRect(box.adjusted(0.5, 0.5, -0.5, -0.5));
        if (state & DFCS_CHECKED) drawTick(painter, box, mark);
    }
}

void drawScrollArrow(QPainter& painter, const QRectF& box, UINT state) {
    drawButton(painter, box, DFCS_BUTTONPUSH | (state & (DFCS_PUSHED | DFCS_INACTIVE)));
    const double turns[] = {0, 180, 270, 90, 180};  // up, down, left, right, the combo box's
    painter.translate(box.center());
    painter.rotate(turns[std::min<UINT>(state & 0x1F, 4)]);
    const double size = std::min(box.width(), box.height()) * 0.2;
    painter.setPen(Qt::NoPen);
    painter.setBrush(colourOf(GetSysColor(state & DFCS_INACTIVE ? COLOR_GRAYTEXT : COLOR_BTNTEXT)));
    painter.drawPolygon(QPolygonF{QPointF(-size, size / 2), QPointF(0, -size / 2), QPointF(size, size / 2)});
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
    dots->pattern = QImage(8, 8, QImage::Format_RGB32);
    for (int y = 0; y < 8; ++y)
        for (int x = 0; x < 8; ++x) dots->pattern.setPixel(x, y, (x + y) % 2 == 0 ? 0xFFFFFFFF : 0xFF000000);
    const auto old = std::exchange(dc->state.brush, dots);
    const int width = area->right - area->left, height = area->bottom - area->top;
    PatBlt(context, area->left, area->top, width, 1, PATINVERT);
    if (height > 1) PatBlt(context, area->left, area->bottom - 1, width, 1, PATINVERT);
    if (height > 2) PatBlt(context, area->left, area->top + 1, 1, height - 2, PATINVERT);
    if (height > 2 && width > 1) PatBlt(context, area->right - 1, area->top + 1, 1, height - 2, PATINVERT);
    dc->state.brush = old;
    return TRUE;
}

BOOL DrawFrameControl(HDC context, LPRECT area, UINT type, UINT state) {
    const auto dc = contextOf(context);
    if (!dc || !area || (type != DFC_BUTTON && type != DFC_SCROLL)) return FALSE;
    const QRect pixels = dc->mapRect(*area);
    paintWith(context, [&](QPainter& painter) {
        type == DFC_BUTTON ? drawButton(painter, pixels, state) : drawScrollArrow(painter, pixels, state);
    });
    return TRUE;
}
