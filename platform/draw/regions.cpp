/*
 * Builds pixel regions from rectangles and paths, combines them and keeps a context's clip.
 * Rectangles come in logical coordinates and pass through placed to become device pixels, while
 * region handles are taken as device pixels already. Both ways end in combineClip, which changes
 * state.clip and tells the kind of the result. Clip changes are also passed on for recording.
 */
#include "draw/regions.h"

#include "draw/figures.h"

namespace platform::draw {
namespace {

// Corners may come in any order. The constructor of QRect takes the last pixel inside, hence the -
// 1: 0 to 10 ends at 9 and is 10 wide.
QRegion rectangleOf(const RECT& area) {
    return QRect(QPoint(std::min(area.left, area.right), std::min(area.top, area.bottom)),
                 QPoint(std::max(area.left, area.right) - 1, std::max(area.top, area.bottom) - 1));
}

/// The part of a polygon on the side of an edge where `distance` isn't below 0.
template <class Distance>
QPolygonF cutAt(const QPolygonF& figure, Distance distance) {
    // Walks round the edges, keeps corners on the right side and adds a point where an edge
    // crosses over. With distances 3 and -1 that point lies 3 / 4 of the way along. The divisor
    // can't be 0, as one distance is negative and the other isn't.
    QPolygonF result;
    for (qsizetype i = 0; i < figure.size(); ++i) {
        const QPointF &from = figure[i], &to = figure[(i + 1) % figure.size()];
        const double before = distance(from), after = distance(to);
        if (before >= 0) result.push_back(from);
        if ((before >= 0) != (after >= 0)) result.push_back(from + (to - from) * (before / (before - after)));
    }
    return result;
}

/// Regions are made row by row: rows that nobody can see would take for ever.
QPolygonF cutTo(const QRectF& area, const QPolygonF& figure) {
    if (area.contains(figure.boundingRect())) return figure;
    QPolygonF result = cutAt(figure, [&](const QPointF& point) { return point.x() - area.left(); });
    result = cutAt(result, [&](const QPointF& point) { return area.right() - point.x(); });
    result = cutAt(result, [&](const QPointF& point) { return point.y() - area.top(); });
    return cutAt(result, [&](const QPointF& point) { return area.bottom() - point.y(); });
}

/// A logical rectangle in the device's pixels, turned as it may be.
QRegion placed(const Context& dc, const RECT& area) {
    // Without a turn a rectangle stays one and can be mapped directly; otherwise its outline is
    // mapped and filled.
    if (dc.upright()) return dc.mapRect(area);
    QPainterPath path;
    path.addRect(QRectF(QPointF(area.left, area.top), QPointF(area.right, area.bottom)));
    return regionOf(dc.toDevice().map(path), ALTERNATE);
}

}  // namespace

QRegion regionOf(const QPainterPath& path, int fillMode) {
    constexpr double kFarthest = 1 << 16;  // beyond every page
    const QRectF within(-kFarthest, -kFarthest, 2 * kFarthest, 2 * kFarthest);
    const Qt::FillRule rule = fillMode == WINDING ? Qt::WindingFill : Qt::OddEvenFill;
    QRegion all;
    if (rule == Qt::OddEvenFill) {
        // Combining the figures by exclusive or gives the odd-even rule over the whole path: what
        // two figures cover drops out again.
        for (const QPolygonF& figure : path.toSubpathPolygons())
            all ^= QRegion(cutTo(within, figure).toPolygon(), rule);
        return all;
    }
    // Windings add up over all figures: the polygons become one, joined by lines that enclose nothing.
    QPolygon joined;
    for (const QPolygonF& figure : path.toSubpathPolygons()) {
        const QPolygon points = cutTo(within, figure).toPolygon();
        if (points.isEmpty()) continue;
        // After each figure the line returns to that figure's first point and then to the very
        // first. Each joining line is thus walked once in either direction, and its windings
        // cancel out.
        joined += points;
        joined.push_back(points.first());
        joined.push_back(joined.first());
    }
    return QRegion(joined, rule);
}

// A right edge that arithmetic leaves at 20.000001 is drawn in to about 19.99, so it doesn't take
// in another column of pixels. A turned or sheared area goes through a path instead.
QRegion regionOf(const QTransform& place, const QRectF& area) {
    constexpr double kHair = 0.01;  // arithmetic may lie that far beside a pixel's edge
    if (place.type() <= QTransform::TxScale)
        return pixelsAround(place.mapRect(area).adjusted(kHair, kHair, -kHair, -kHair));
    QPainterPath path;
    path.addRect(area);
    return regionOf(place.map(path), ALTERNATE);
}

int kindOf(const QRegion& region) {
    return region.isEmpty() ? NULLREGION : region.rectCount() == 1 ? SIMPLEREGION : COMPLEXREGION;
}

QRegion combined(const QRegion& first, const QRegion& second, int mode) {
    switch (mode) {
        case RGN_AND:
            return first & second;
        case RGN_OR:
            return first | second;
        case RGN_XOR:
            return first ^ second;
        case RGN_DIFF:
            return first - second;
        default:
            return second;
    }
}

// No clip means no limit, so a huge rectangle stands in for it; RGN_DIFF needs something to
// subtract from. Afterwards a clip is always set. If it is empty it hides everything, which is the
// opposite of having none.
int combineClip(Context& context, const QRegion& region, int mode) {
    auto& clip = context.state.clip;
    constexpr int kFar = 1 << 24;
    clip = combined(clip ? *clip : QRegion(-kFar, -kFar, 2 * kFar, 2 * kFar), region, mode);
    return kindOf(*clip);
}

}  // namespace platform::draw

using namespace platform::draw;
using platform::objectOf;

namespace {

// Wraps the area in an object of its own and hands out a handle to it.
HRGN give(QRegion area) {
    auto region = std::make_shared<Region>();
    region->area = std::move(area);
    return openObject<HRGN>(std::move(region));
}

// The logical corners are recorded, while the context's own clip gets the device pixels they map
// to.
int clipRect(HDC context, const RECT& area, int mode, Emr type) {
    const auto dc = contextOf(context);
    if (!dc) return ERROR_REGION;
    dc->record(type, {area.left, area.top, area.right, area.bottom});
    return combineClip(*dc, placed(*dc, area), mode);
}

}  // namespace

HRGN CreateRectRgn(int left, int top, int right, int bottom) {
    return give(rectangleOf({left, top, right, bottom}));
}

int GetRgnBox(HRGN handle, LPRECT box) {
    const auto region = objectOf<Region>(handle);
    if (!region || !box) return ERROR_REGION;
    const QRect bounds = region->area.boundingRect();
    *box = {bounds.x(), bounds.y(), bounds.x() + bounds.width(), bounds.y() + bounds.height()};
    return kindOf(region->area);
}

int SelectClipRgn(HDC context, HRGN region) {
    return ExtSelectClipRgn(context, region, RGN_COPY);
}

int ExtSelectClipRgn(HDC context, HRGN handle, int mode) {
    const auto dc = contextOf(context);
    const auto region = objectOf<Region>(handle);
    // A missing region is accepted only as a null handle with RGN_COPY, which lifts the clip. A
    // handle that isn't null but leads to no region is an error, and nothing is recorded or
    // changed then.
    if (!dc || mode < RGN_AND || mode > RGN_COPY || (!region && (handle || mode != RGN_COPY)))
        return ERROR_REGION;
    if (dc->recorder) dc->recorder->selectClip(region ? &region->area : nullptr, mode);
    if (region) return combineClip(*dc, region->area, mode);
    dc->state.clip.reset();
    return SIMPLEREGION;
}

int IntersectClipRect(HDC context, int left, int top, int right, int bottom) {
    return clipRect(context, {left, top, right, bottom}, RGN_AND, Emr::IntersectClipRect);
}

int ExcludeClipRect(HDC context, int left, int top, int right, int bottom) {
    return clipRect(context, {left, top, right, bottom}, RGN_DIFF, Emr::ExcludeClipRect);
}
