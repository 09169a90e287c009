// Paths: figures gathered between BeginPath and EndPath, then drawn, filled or clipped with as a whole.
#include "draw/figures.h"
#include "draw/regions.h"

using namespace platform::draw;

namespace {

/// The context when it holds a finished path.
std::shared_ptr<Context> withPath(HDC context) {
    // Null while figures are still being gathered. A context without any path passes too, with an
    // empty one.
    auto dc = contextOf(context);
    return dc && !dc->gathering ? dc : nullptr;
}

BOOL drawPath(HDC context, Emr type, bool fill, bool stroke) {
    const auto dc = withPath(context);
    if (!dc) return FALSE;
    // The path is used up here, before the early returns, so a second call finds it empty even if
    // nothing was drawn.
    QPainterPath path = std::exchange(dc->path, {});
    if (dc->recorder) {
        dc->recorder->bounded(type, path.boundingRect());
        return TRUE;
    }
    Drawing drawing(*dc);
    if (!drawing) return TRUE;
    if (fill) {
        // fillFigure works on a copy, so nothing it does to the shape reaches the outline, which
        // is stroked afterwards to lie over the fill.
        QPainterPath closed = path;
        fillFigure(*dc, drawing, closed, *dc->state.brush);
    }
    if (stroke) strokeFigure(*dc, drawing, path);
    return TRUE;
}

}  // namespace

BOOL BeginPath(HDC context) {
    const auto dc = contextOf(context);
    if (!dc) return FALSE;
    dc->record(Emr::BeginPath, {});
    // Starting anew drops whatever path was there, finished or half gathered.
    dc->path = {};
    dc->gathering = true;
    dc->figureClosed = true;
    return TRUE;
}

BOOL EndPath(HDC context) {
    const auto dc = contextOf(context);
    if (!dc || !dc->gathering) return FALSE;
    dc->record(Emr::EndPath, {});
    dc->gathering = false;
    return TRUE;
}

BOOL AbortPath(HDC context) {
    const auto dc = contextOf(context);
    if (!dc) return FALSE;
    dc->record(Emr::AbortPath, {});
    // Unlike EndPath, this also succeeds when nothing is being gathered, and then throws away a
    // finished path.
    dc->gathering = false;
    dc->path = {};
    return TRUE;
}

BOOL CloseFigure(HDC context) {
    const auto dc = contextOf(context);
    if (!dc || !dc->gathering) return FALSE;
    dc->record(Emr::CloseFigure, {});
    dc->path.closeSubpath();
    dc->figureClosed = true;
    return TRUE;
}

BOOL FlattenPath(HDC context) {
    const auto dc = withPath(context);
    if (!dc) return FALSE;
    dc->record(Emr::FlattenPath, {});
    QPainterPath flat;
    // toSubpathPolygons turns curves into short straight lines and keeps the figures apart.
    for (const QPolygonF& figure : dc->path.toSubpathPolygons()) flat.addPolygon(figure);
    dc->path = flat;
    return TRUE;
}

BOOL WidenPath(HDC context) {
    const auto dc = withPath(context);
    if (!dc) return FALSE;
    dc->record(Emr::WidenPath, {});
    // The outline of the stroke replaces the path, so filling it later covers what stroking with
    // this pen would have.
    dc->path = QPainterPathStroker(paintPen(*dc)).createStroke(dc->path);
    return TRUE;
}

BOOL FillPath(HDC context) {
    return drawPath(context, Emr::FillPath, true, false);
}

BOOL StrokePath(HDC context) {
    return drawPath(context, Emr::StrokePath, false, true);
}

BOOL StrokeAndFillPath(HDC context) {
    return drawPath(context, Emr::StrokeAndFillPath, true, true);
}

BOOL SelectClipPath(HDC context, int mode) {
    const auto dc = withPath(context);
    if (!dc || mode < RGN_AND || mode > RGN_COPY) return FALSE;
    dc->record(Emr::SelectClipPath, {mode});
    // The path is gone even when combining fails. The fill mode decides which overlapping parts
    // belong to the region.
    const QPainterPath path = std::exchange(dc->path, {});
    return combineClip(*dc, regionOf(path, dc->state.fillMode), mode) != ERROR_REGION;
}

BOOL SetMiterLimit(HDC context, FLOAT limit, FLOAT* previous) {
    const auto dc = contextOf(context);
    // Written as a negation so that NaN, for which limit >= 1 is false, is refused along with
    // limits below 1.
    if (!dc || !(limit >= 1)) return FALSE;
    if (dc->recorder) dc->recorder->writeRecord(Emr::SetMiterLimit, limit);
    if (previous) *previous = dc->state.miterLimit;
    dc->state.miterLimit = limit;
    return TRUE;
}
