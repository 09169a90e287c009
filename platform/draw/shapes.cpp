// Lines, polygons, boxes and arcs.
#include <cmath>

#include "draw/figures.h"

namespace platform::draw {
namespace {

// Points are mapped to device pixels here, so what comes out must not go through Box::placed or
// another mapping.
QPainterPath figureOf(const Context& dc, std::span<const POINT> points, bool closed) {
    QPainterPath path;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const QPointF point = dc.map(points[i].x, points[i].y);
        i == 0 ? path.moveTo(point) : path.lineTo(point);
    }
    if (closed) path.closeSubpath();
    return path;
}

/// Where a box's figure is made: in device pixels when the box stays upright, else in logical units.
struct Box {
    QRectF area;
    // Decides for both functions below in which units they work; the area must be in the same
    // ones.
    bool logical = false;
    // Only a reference: a box must not outlive its context.
    const Context& dc;

    // Brings a point of the caller into the units of the area, so that the two can be compared.
    QPointF point(int x, int y) const { return logical ? QPointF(x, y) : dc.map(x, y); }
    // The last step before a figure is drawn. Upright boxes were mapped when they were made, and a
    // second mapping would shift and scale them twice.
    QPainterPath placed(const QPainterPath& figure) const {
        return logical ? dc.toDevice().map(figure) : figure;
    }
};

/// The right and bottom edge are outside, except in the advanced mode.
Box boxOf(const Context& dc, int left, int top, int right, int bottom) {
    const bool inclusive = dc.state.graphicsMode == GM_ADVANCED;
    // In a turned context a box is no longer upright on the device, so its figure is made in
    // logical units and turned as a whole. Corners are put in order first; only then is it clear
    // which edges lose their unit.
    if (!dc.upright()) {
        const int less = inclusive ? 0 : 1;
        const QRectF area = QRectF(QPointF(left, top), QPointF(right, bottom)).normalized();
        return {area.adjusted(0, 0, -less, -less), true, dc};
    }
    // Smooth devices keep parts of a pixel. The size stops at 0 here, so a box thinner than one
    // pixel still leaves a line instead of counting as empty.
    if (dc.smooth) {
        const QRectF area = QRectF(dc.map(left, top), dc.map(right, bottom)).normalized();
        const int less = inclusive ? 0 : 1;
        return {QRectF(area.x(), area.y(), std::max(area.width() - less, 0.0),
                       std::max(area.height() - less, 0.0)),
                false, dc};
    }
    // Here the box is brought to whole pixels. A mapped width of 10 becomes 9, while a width of 0
    // becomes -1 in the compatible mode, which emptyBox finds.
    const QRect pixels = dc.mapRect({left, top, right, bottom});
    const int less = inclusive ? 0 : 1;
    return {QRectF(pixels.x(), pixels.y(), pixels.width() - less, pixels.height() - less), false, dc};
}

// A size of 0 isn't empty: it is a box one pixel wide whose edges fall together. Callers answer
// TRUE for an empty box, since drawing nothing is no failure.
bool emptyBox(const Box& box) {
    return box.area.width() < 0 || box.area.height() < 0;
}

/// A line inside its box: as far in as half its width.
QRectF insideFrame(const Context& dc, QRectF area) {
    const Pen& pen = *dc.state.pen;
    // Other pens run along the middle of the edge, and a line of width 1 has nothing to move. A
    // pen of 5 at scale 1 moves each side in by (5 - 1) / 2 = 2.
    if (pen.line() != PS_INSIDEFRAME || pen.width <= 1) return area;
    const double half = (pen.width * dc.scaleX() - 1) / 2;
    return area.adjusted(half, half, -half, -half);
}

// Counted as QPainterPath::arcTo wants it: 0 points to the right, and a negative length runs
// clockwise.
struct Sweep {
    double start;
    double length;  // degrees, counter-clockwise
};

/// The angles at which the rays through two points cut the ellipse.
Sweep sweepOf(const Box& box, POINT start, POINT end) {
    const QPointF middle = box.area.center();
    // Dividing by width and height makes the ellipse a circle, for that is how arcTo counts its
    // angles. In a box of 200 by 100, the ray to the right upper corner gives atan2(50 / 100, 100
    // / 200), so 45 degrees. The y is negated because it grows downwards. The small least size
    // keeps flat boxes from dividing by 0.
    const auto angle = [&](POINT ray) {
        const QPointF to = box.point(ray.x, ray.y) - middle;
        return std::atan2(-to.y() / std::max(box.area.height(), 1e-6),
                          to.x() / std::max(box.area.width(), 1e-6)) *
               180 / M_PI;
    };
    const Context& dc = box.dc;
    // A negative determinant means that the mapping mirrors. Whether the direction must be turned
    // round depends on the mode and on whether the figure is mapped before or after the arc is
    // made.
    bool clockwise = dc.state.arcDirection == AD_CLOCKWISE;
    // The direction is what one sees; in the advanced mode it turns with the coordinates.
    if (!box.logical && dc.state.graphicsMode == GM_ADVANCED && dc.toDevice().determinant() < 0)
        clockwise = !clockwise;
    // This figure will be mirrored when it is placed. The compatible mode wants the direction as
    // seen, so it is turned round beforehand to come out right.
    if (box.logical && dc.state.graphicsMode != GM_ADVANCED && dc.toDevice().determinant() < 0)
        clockwise = !clockwise;
    const double from = angle(start);
    double length = angle(end) - from;
    // The difference gets the sign of the direction. From 90 to 0 it is -90: clockwise that stays,
    // counter-clockwise it becomes 270. Two equal angles give a full turn, not an empty arc.
    if (clockwise && length >= 0) length -= 360;
    if (!clockwise && length <= 0) length += 360;
    return {from, length};
}

// Open is the bare arc, Chord joins its ends by a straight line, and Pie joins them through the
// middle.
enum class Ends { Open, Chord, Pie };

BOOL drawArc(HDC context, RECT area, POINT start, POINT end, Ends ends, Emr type) {
    const auto dc = contextOf(context);
    if (!dc) return FALSE;
    // Recorded with the caller's own numbers, and before the box is tested, so an empty arc is
    // recorded too.
    dc->recordBox(type, area, {start.x, start.y, end.x, end.y});
    const Box box = boxOf(*dc, area.left, area.top, area.right, area.bottom);
    if (emptyBox(box)) return TRUE;
    const Sweep sweep = sweepOf(box, start, end);
    QPainterPath path;
    // arcTo draws a line from the current point to the arc's start. From the middle this is the
    // pie's first side, and closing adds the second; arcMoveTo goes to the start itself, so that
    // no line appears.
    if (ends == Ends::Pie)
        path.moveTo(box.area.center());
    else
        path.arcMoveTo(box.area, sweep.start);
    path.arcTo(box.area, sweep.start, sweep.length);
    if (ends != Ends::Open) path.closeSubpath();
    drawFigure(*dc, box.placed(path), ends != Ends::Open);
    return TRUE;
}

BOOL drawPoints(HDC context, const POINT* points, std::int64_t count, int least, Emr type, bool closed) {
    const auto dc = contextOf(context);
    // A negative count fails here too, before it is turned into an unsigned size.
    if (!dc || !points || count < least) return FALSE;
    const std::span all(points, static_cast<std::size_t>(count));
    if (dc->recorder) dc->recorder->points(type, all);
    drawFigure(*dc, figureOf(*dc, all, closed), closed);
    return TRUE;
}

/// Lines and curves that go on from the current position.
BOOL continueLine(Context& dc, std::span<const POINT> points, bool curves) {
    QPainterPath path;
    // While a path is gathered, lines go on in the figure that is still open. After a closed one
    // they need a start of their own.
    const bool joined = dc.gathering && dc.path.elementCount() > 0 && !dc.figureClosed;
    const QPointF start = dc.map(dc.state.position.x, dc.state.position.y);
    QPainterPath& target = dc.gathering ? dc.path : path;
    // A needless moveTo would begin a new figure and break the join between two lines. The small
    // tolerance lets rounding in the mapping pass as the same place.
    if (!joined || (target.currentPosition() - start).manhattanLength() > 0.001) target.moveTo(start);
    dc.figureClosed = false;
    const auto at = [&](std::size_t i) { return dc.map(points[i].x, points[i].y); };
    // Each curve takes three points, two that pull and one where it ends; it starts where the last
    // one ended.
    if (curves)
        for (std::size_t i = 0; i + 2 < points.size(); i += 3) target.cubicTo(at(i), at(i + 1), at(i + 2));
    else
        for (std::size_t i = 0; i < points.size(); ++i) target.lineTo(at(i));
    if (!dc.gathering) drawFigure(dc, path, false);
    // The position is kept in logical units and moves while gathering as well. Without points it
    // stays.
    if (!points.empty()) dc.state.position = points.back();
    return TRUE;
}

/// An arc with a line to its start from the current position, which moves to its end.
BOOL joinArc(Context& dc, const Box& box, const Sweep& sweep) {
    QPainterPath arc;
    arc.arcMoveTo(box.area, sweep.start);
    arc.arcTo(box.area, sweep.start, sweep.length);
    // Brought to the device before it is joined, because the gathered path holds device
    // coordinates.
    arc = box.placed(arc);
    QPainterPath path;
    QPainterPath& target = dc.gathering ? dc.path : path;
    // With an open figure the line to the arc starts at that figure's end, otherwise at the
    // current position.
    if (!dc.gathering || dc.figureClosed || target.isEmpty())
        target.moveTo(dc.map(dc.state.position.x, dc.state.position.y));
    // Adds the straight line to the arc's start together with the arc itself.
    target.connectPath(arc);
    dc.figureClosed = false;
    if (!dc.gathering) drawFigure(dc, path, false);
    // The end is known only on the device, so it goes back through the inverse mapping to become a
    // logical position.
    const QPointF end = dc.toDevice().inverted().map(arc.currentPosition());
    dc.state.position = {pixelAt(end.x()), pixelAt(end.y())};
    return TRUE;
}

// Serves counts of INT and of DWORD. Both have 32 bits, which the cast for the recorder relies on.
template <class Count>
BOOL drawSeveral(HDC context, const POINT* points, const Count* counts, std::int64_t figures, Emr type,
                 bool closed) {
    const auto dc = contextOf(context);
    if (!dc || !points || !counts || figures < 1) return FALSE;
    std::int64_t total = 0;
    // All counts are checked before anything is recorded or drawn, so a bad one leaves nothing
    // half done. Their sum tells the recorder how many points there are.
    for (std::int64_t i = 0; i < figures; ++i) {
        const auto count = static_cast<std::int64_t>(counts[i]);
        if (count < (closed ? 2 : 1)) return FALSE;
        total += count;
    }
    if (dc->recorder)
        dc->recorder->points(type, {points, static_cast<std::size_t>(total)},
                             {reinterpret_cast<const INT*>(counts), static_cast<std::size_t>(figures)});
    // The figures go into one path and are drawn at once, so that they are filled together: a
    // polygon inside another can leave a hole. Counts of 3 and 4 take points 0 to 2 and then 3 to
    // 6.
    QPainterPath path;
    for (std::int64_t i = 0; i < figures; ++i) {
        const auto count = static_cast<std::size_t>(counts[i]);
        path.addPath(figureOf(*dc, {points, count}, closed));
        points += count;
    }
    drawFigure(*dc, path, closed);
    return TRUE;
}

}  // namespace
}  // namespace platform::draw

using namespace platform::draw;

// Answers the operation that was set before. 0 tells failure and can't be mistaken for one, as
// they run from 1 to 16.
int SetROP2(HDC context, int operation) {
    const auto dc = contextOf(context);
    if (!dc || operation < 1 || operation > 16) return 0;
    dc->record(Emr::SetRop2, {operation});
    return std::exchange(dc->state.operation, operation);
}

// An unknown mode is turned away before it reaches the record or the state.
int SetPolyFillMode(HDC context, int mode) {
    const auto dc = contextOf(context);
    if (!dc || (mode != ALTERNATE && mode != WINDING)) return 0;
    dc->record(Emr::SetPolyFillMode, {mode});
    return std::exchange(dc->state.fillMode, mode);
}

// Matters for arcs given by two points, by way of sweepOf. AngleArc doesn't ask for it: there the
// sign of the sweep decides.
int SetArcDirection(HDC context, int direction) {
    const auto dc = contextOf(context);
    if (!dc || (direction != AD_CLOCKWISE && direction != AD_COUNTERCLOCKWISE)) return 0;
    dc->record(Emr::SetArcDirection, {direction});
    return std::exchange(dc->state.arcDirection, direction);
}

BOOL MoveToEx(HDC context, int x, int y, LPPOINT previous) {
    const auto dc = contextOf(context);
    if (!dc) return FALSE;
    dc->record(Emr::MoveTo, {x, y});
    // Read before the new position is stored, or the caller would get the new one.
    if (previous) *previous = dc->state.position;
    dc->state.position = {x, y};
    // Starts a new figure in the gathered path. As it counts as open, the next line finds the
    // path's end already in place and needs no other moveTo.
    if (dc->gathering) {
        dc->path.moveTo(dc->map(x, y));
        dc->figureClosed = false;
    }
    return TRUE;
}

BOOL LineTo(HDC context, int x, int y) {
    const auto dc = contextOf(context);
    if (!dc) return FALSE;
    const POINT end = {x, y};
    // Comes before the line is drawn, because continueLine moves the position that is the line's
    // start.
    dc->recordLine(dc->state.position, end);
    return continueLine(*dc, {&end, 1}, false);
}

// A count of 0 succeeds even without points, and the position stays where it was.
BOOL PolylineTo(HDC context, const POINT* points, DWORD count) {
    const auto dc = contextOf(context);
    if (!dc || (!points && count > 0)) return FALSE;
    if (dc->recorder) dc->recorder->points(Emr::PolylineTo, {points, count});
    return continueLine(*dc, {points, count}, false);
}

// The first curve starts at the current position, so the points come in threes: 6 of them make two
// curves.
BOOL PolyBezierTo(HDC context, const POINT* points, DWORD count) {
    const auto dc = contextOf(context);
    if (!dc || !points || count < 3 || count % 3 != 0) return FALSE;
    if (dc->recorder) dc->recorder->points(Emr::PolyBezierTo, {points, count});
    return continueLine(*dc, {points, count}, true);
}

// Unlike PolylineTo, this neither starts at the current position nor moves it.
BOOL Polyline(HDC context, const POINT* points, int count) {
    return drawPoints(context, points, count, 2, Emr::Polyline, false);
}

// Two points are enough; closing then leads back along the same line.
BOOL Polygon(HDC context, const POINT* points, int count) {
    return drawPoints(context, points, count, 2, Emr::Polygon, true);
}

BOOL PolyPolygon(HDC context, const POINT* points, const INT* counts, int polygons) {
    return drawSeveral(context, points, counts, polygons, Emr::PolyPolygon, true);
}

BOOL PolyPolyline(HDC context, const POINT* points, const DWORD* counts, DWORD polylines) {
    return drawSeveral(context, points, counts, polylines, Emr::PolyPolyline, false);
}

// The first point is the start, and each curve adds three: 4 points make one curve, 7 make two.
// The current position isn't used.
BOOL PolyBezier(HDC context, const POINT* points, DWORD count) {
    const auto dc = contextOf(context);
    if (!dc || !points || count < 4 || count % 3 != 1) return FALSE;
    if (dc->recorder) dc->recorder->points(Emr::PolyBezier, {points, count});
    QPainterPath path(dc->map(points[0].x, points[0].y));
    for (DWORD i = 1; i < count; i += 3)
        path.cubicTo(dc->map(points[i].x, points[i].y), dc->map(points[i + 1].x, points[i + 1].y),
                     dc->map(points[i + 2].x, points[i + 2].y));
    drawFigure(*dc, path, false);
    return TRUE;
}

// Made of the single calls, which do their own recording and move the position from one to the
// next. A wrong type or a curve cut short ends it with FALSE, but what came before has been drawn
// by then.
BOOL PolyDraw(HDC context, const POINT* points, const BYTE* types, int count) {
    const auto dc = contextOf(context);
    if (!dc || !points || !types || count < 1) return FALSE;
    for (int i = 0; i < count; ++i) {
        const POINT& point = points[i];
        // The closing flag may be added to a line or a curve, so it is taken off before the kinds
        // are compared.
        switch (types[i] & ~PT_CLOSEFIGURE) {
            case PT_MOVETO:
                MoveToEx(context, point.x, point.y, nullptr);
                break;
            case PT_LINETO:
                LineTo(context, point.x, point.y);
                break;
            case PT_BEZIERTO:
                if (i + 2 >= count) return FALSE;
                PolyBezierTo(context, points + i, 3);
                // Goes on to the curve's last point, whose flag then tells whether the figure
                // closes there.
                i += 2;
                break;
            default:
                return FALSE;
        }
        if ((types[i] & PT_CLOSEFIGURE) && dc->gathering) CloseFigure(context);
    }
    return TRUE;
}

BOOL Rectangle(HDC context, int left, int top, int right, int bottom) {
    const auto dc = contextOf(context);
    if (!dc) return FALSE;
    dc->recordBox(Emr::Rectangle, {left, top, right, bottom});
    const Box box = boxOf(*dc, left, top, right, bottom);
    if (emptyBox(box)) return TRUE;
    QPainterPath path;
    // The frame is moved in before the figure is placed, while its sides are still parallel to the
    // axes.
    path.addRect(insideFrame(*dc, box.area));
    drawFigure(*dc, box.placed(path), true);
    return TRUE;
}

BOOL RoundRect(HDC context, int left, int top, int right, int bottom, int width, int height) {
    const auto dc = contextOf(context);
    if (!dc) return FALSE;
    dc->recordBox(Emr::RoundRect, {left, top, right, bottom}, {width, height});
    const Box box = boxOf(*dc, left, top, right, bottom);
    if (emptyBox(box)) return TRUE;
    // The corners are given in logical units. They are scaled only if the box is in device pixels;
    // otherwise placed does it for the whole figure.
    const double sx = box.logical ? 1 : dc->scaleX(), sy = box.logical ? 1 : dc->scaleY();
    QPainterPath path;
    // Width and height are those of the corner's whole ellipse, Qt wants the half of each. A width
    // of 20 at scale 2 gives a radius of 20. The sign doesn't matter.
    path.addRoundedRect(insideFrame(*dc, box.area), std::abs(width) * sx / 2, std::abs(height) * sy / 2);
    drawFigure(*dc, box.placed(path), true);
    return TRUE;
}

// The ellipse touches the four sides of the box that boxOf made, so it loses the same right and
// bottom edge as a rectangle.
BOOL Ellipse(HDC context, int left, int top, int right, int bottom) {
    const auto dc = contextOf(context);
    if (!dc) return FALSE;
    dc->recordBox(Emr::Ellipse, {left, top, right, bottom});
    const Box box = boxOf(*dc, left, top, right, bottom);
    if (emptyBox(box)) return TRUE;
    QPainterPath path;
    path.addEllipse(insideFrame(*dc, box.area));
    drawFigure(*dc, box.placed(path), true);
    return TRUE;
}

// The two points needn't lie on the ellipse: only the direction from its middle to each of them
// counts.
BOOL Arc(HDC context, int left, int top, int right, int bottom, int startX, int startY, int endX, int endY) {
    return drawArc(context, {left, top, right, bottom}, {startX, startY}, {endX, endY}, Ends::Open, Emr::Arc);
}

BOOL Chord(HDC context, int left, int top, int right, int bottom, int startX, int startY, int endX,
           int endY) {
    return drawArc(context, {left, top, right, bottom}, {startX, startY}, {endX, endY}, Ends::Chord,
                   Emr::Chord);
}

BOOL Pie(HDC context, int left, int top, int right, int bottom, int startX, int startY, int endX, int endY) {
    return drawArc(context, {left, top, right, bottom}, {startX, startY}, {endX, endY}, Ends::Pie, Emr::Pie);
}

// As an arc, but joined to the current position, which then moves to the arc's end. With an empty
// box nothing is joined and the position stays.
BOOL ArcTo(HDC context, int left, int top, int right, int bottom, int startX, int startY, int endX,
           int endY) {
    const auto dc = contextOf(context);
    if (!dc) return FALSE;
    dc->recordBox(Emr::ArcTo, {left, top, right, bottom}, {startX, startY, endX, endY});
    const Box box = boxOf(*dc, left, top, right, bottom);
    if (emptyBox(box)) return TRUE;
    const Sweep sweep = sweepOf(box, {startX, startY}, {endX, endY});
    return joinArc(*dc, box, sweep);
}

BOOL AngleArc(HDC context, int x, int y, DWORD radius, FLOAT startAngle, FLOAT sweepAngle) {
    const auto dc = contextOf(context);
    // Numbers that aren't finite are refused here, since the clamp below would let NaN through.
    if (!dc || radius > INT32_MAX / 4 || !std::isfinite(startAngle) || !std::isfinite(sweepAngle))
        return FALSE;
    // As a double, because x minus an unsigned radius would wrap round below 0.
    const double r = radius;
    // Made in logical units even when the context is upright: placed then maps the circle, which
    // becomes an ellipse where the units aren't square.
    const Box box = {QRectF(x - r, y - r, 2 * r, 2 * r), true, *dc};
    // More than a full turn is cut to one: a sweep of 720 draws 360 degrees.
    return joinArc(*dc, box, {startAngle, std::clamp<double>(sweepAngle, -360, 360)});
}
