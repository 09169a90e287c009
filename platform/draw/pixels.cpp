// Single pixels, flood fills and colour runs.
#include <algorithm>
#include <vector>

#include "draw/figures.h"

using namespace platform::draw;

namespace {

/// All pixels that hang together with the first one, as rows of one pixel height.
std::vector<QRect> connected(const QImage& image, const QRect& within, QPoint start,
                             const std::function<bool(QRgb)>& inside) {
    // Works run by run with a list of its own instead of recursion, so a large area can't exhaust
    // the call stack. start must lie in within, and within in the image, whose pixels are read as
    // 32-bit values.
    std::vector<QRect> rows;
    std::vector<bool> seen(static_cast<std::size_t>(within.width()) *
                           static_cast<std::size_t>(within.height()));
    const auto open = [&](int x, int y) {
        const auto index =
            static_cast<std::size_t>(y - within.y()) * static_cast<std::size_t>(within.width()) +
            static_cast<std::size_t>(x - within.x());
        return !seen[index] && inside(reinterpret_cast<const QRgb*>(image.constScanLine(y))[x]);
    };
    std::vector<QPoint> todo = {start};
    while (!todo.empty()) {
        const QPoint at = todo.back();
        todo.pop_back();
        // A pixel can be queued from the row above and from the one below before either entry is
        // handled, so it is tested again.
        if (!open(at.x(), at.y())) continue;
        int left = at.x(), right = at.x();
        while (left > within.left() && open(left - 1, at.y())) --left;
        while (right < within.right() && open(right + 1, at.y())) ++right;
        const auto first =
            static_cast<std::size_t>(at.y() - within.y()) * static_cast<std::size_t>(within.width());
        for (int x = left; x <= right; ++x) seen[first + static_cast<std::size_t>(x - within.x())] = true;
        rows.emplace_back(left, at.y(), right - left + 1, 1);
        for (const int y : {at.y() - 1, at.y() + 1}) {
            if (y < within.top() || y > within.bottom()) continue;
            // One seed per stretch of open pixels is enough, since it widens to both sides when
            // taken. For a run from 2 to 8 with 3, 4 and 7 open in the next row, only 3 and 7 are
            // queued. Testing x == left first also keeps x - 1 inside within.
            for (int x = left; x <= right; ++x)
                if (open(x, y) && (x == left || !open(x - 1, y))) todo.push_back({x, y});
        }
    }
    return rows;
}

}  // namespace

BOOL ExtFloodFill(HDC context, int x, int y, COLORREF colour, UINT type) {
    const auto dc = contextOf(context);
    if (!dc || type > FLOODFILLSURFACE) return FALSE;
    Drawing drawing(*dc);
    if (!drawing || !drawing.image()) return FALSE;
    const QPoint start = dc->map(x, y).toPoint() + drawing.origin();
    if (!drawing.clip().contains(start)) return FALSE;
    const QRgb wanted = dc->paintColour(colour).rgb() & 0xFFFFFF;
    const bool surface = type == FLOODFILLSURFACE;
    // With FLOODFILLSURFACE the area consists of pixels of the wanted colour; with FLOODFILLBORDER
    // it consists of the others, and that colour stops it.
    const auto inside = [=](QRgb pixel) { return ((pixel & 0xFFFFFF) == wanted) == surface; };
    if (!inside(drawing.image()->pixel(start))) return FALSE;
    // The rows are all found before the first is painted, because painting changes the pixels that
    // inside compares.
    const auto rows = connected(*drawing.image(), drawing.clip().boundingRect(), start, inside);
    if (const auto brush = dc->paintBrush(*dc->state.brush)) {
        QPainter& painter = drawing.painter();
        for (const QRect& row : rows) painter.fillRect(row, *brush);
    }
    return TRUE;
}

COLORREF GetPixel(HDC context, int x, int y) {
    const auto dc = contextOf(context);
    if (!dc) return CLR_INVALID;
    const Drawing drawing(*dc);
    const QPoint point = dc->map(x, y).toPoint() + drawing.origin();
    if (!drawing.image() || !drawing.clip().contains(point)) return CLR_INVALID;
    return colourRef(drawing.image()->pixel(point));
}

COLORREF SetPixel(HDC context, int x, int y, COLORREF colour) {
    const auto dc = contextOf(context);
    if (!dc) return CLR_INVALID;
    // This comes before the clip test, so a pixel outside the clip is passed to the record as
    // well.
    dc->record(Emr::SetPixel, {x, y, colour});
    Drawing drawing(*dc);
    const QPoint point = dc->map(x, y).toPoint() + drawing.origin();
    if (!drawing || !drawing.clip().contains(point)) return CLR_INVALID;
    const QColor painted = dc->paintColour(colour);
    drawing.painter().fillRect(QRect(point, QSize(1, 1)), painted);
    // The colour really painted, which paintColour may have changed from the one asked for.
    return colourRef(painted.rgb());
}
