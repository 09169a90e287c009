/*
 * Paints figures with the context's pen and brush. drawFigure is the usual way in: it adds to a
 * path being gathered, or fills first and strokes afterwards, so that the line lies over the
 * filling's edge. strokeFigure sends hairlines through PixelWalk pixel by pixel and paints other
 * lines with the QPen from paintPen. Both take dashes from dashesOf when the pen has no lengths of
 * its own. Areas handed to Drawing::combine are widened by what rounding and line width may add.
 */
#include "draw/figures.h"

#include <array>
#include <cmath>
#include <vector>

namespace platform::draw {
namespace {

/// Strokes and gaps in pixels of a one-pixel pen, and in widths of a wide one.
struct Dashes {
    std::vector<int> pixels;
    QList<qreal> widths;
};

// Lists begin with a stroke and alternate with gaps: PS_DASH is 18 pixels on and 6 off. Empty
// lists mean an unbroken line, which is also the answer for styles not named here. The lists are
// static, so the reference stays valid.
const Dashes& dashesOf(UINT line) {
    constexpr UINT kAlternate = 8;  // every other pixel
    static const Dashes solid, dash{{18, 6}, {3, 1}}, dot{{3, 3}, {1, 1}},
        dashDot{{9, 6, 3, 6}, {3, 1, 1, 1}}, dashDotDot{{9, 3, 3, 3, 3, 3}, {3, 1, 1, 1, 1, 1}},
        alternate{{1, 1}, {1, 1}};
    switch (line) {
        case PS_DASH:
            return dash;
        case PS_DOT:
            return dot;
        case PS_DASHDOT:
            return dashDot;
        case PS_DASHDOTDOT:
            return dashDotDot;
        case kAlternate:
            return alternate;
        default:
            return solid;
    }
}

// The width in device pixels, at least 1. Width 0 and thin cosmetic pens with their own lengths
// ignore the scale; others grow by the mean of both scales: width 3 at scales 2 and 8 gives 3 * 4
// = 12.
double penWidth(const Context& context) {
    const Pen& pen = *context.state.pen;
    const bool cosmetic = (pen.style & PS_TYPE_MASK) == 0 && pen.width <= 1 && !pen.lengths.empty();
    if (pen.width == 0 || cosmetic) return 1;
    // Keeps the reach in strokeFigure within int: even times 51, the most that a miter adds there,
    // it is about 53 million.
    constexpr double kWidest = 1 << 20;
    return std::clamp(pen.width * std::sqrt(context.scaleX() * context.scaleY()), 1.0, kWidest);
}

/// An ordinary pen knows dashes when it is one unit wide, however large that has become on its way through
/// other drawings, or a pixel of the device that the drawing was made for.
bool knowsDashes(const Context& context) {
    if (context.state.pen->width <= 1) return true;
    // The determinant is a factor of area, so its root is one of length: 4 means twice as long,
    // and pens below 3 pixels still have dashes.
    const double enlarged = context.state.outer ? std::sqrt(std::abs(context.state.outer->determinant())) : 1;
    return penWidth(context) < 1.5 * std::max(enlarged, 1.0);
}

/// Walks along lines and hands over each pixel once, the last one of an open line left out.
class PixelWalk {
public:
    PixelWalk(QPainter& painter, std::vector<int> pattern, const QColor& line, std::optional<QColor> gap)
        : painter_(painter), pattern_(std::move(pattern)), line_(line), gap_(gap) {}
    // Points are only gathered during the walk and painted here, so the painter has to outlive
    // this object.
    ~PixelWalk() { flush(); }

    void walk(QPoint from, QPoint to) {
        // Level and upright lines without dashes need no single points; one rectangle does.
        if (pattern_.empty() && (from.x() == to.x() || from.y() == to.y())) return straight(from, to);
        const int dx = std::abs(to.x() - from.x()), dy = std::abs(to.y() - from.y());
        const int stepX = from.x() < to.x() ? 1 : -1, stepY = from.y() < to.y() ? 1 : -1;
        // Steps by whole numbers, with the error telling which way is due. From (0, 0) to (3, 1)
        // it starts at 1 and gives (0, 0), (1, 0) and (2, 1); (3, 1) is left to the next line.
        int error = (dx > dy ? dx : -dy) / 2;
        while (from != to) {
            put(from);
            // Both tests need the error from before the step, so that one turn can move in x and y
            // together.
            const int before = error;
            if (before > -dx) {
                error -= dy;
                from.rx() += stepX;
            }
            if (before < dy) {
                error += dx;
                from.ry() += stepY;
            }
        }
    }

private:
    void straight(QPoint from, QPoint to) {
        if (from == to) return;
        // The end is outside, whichever way the line runs.
        const QRect both = QRect(std::min(from.x(), to.x()), std::min(from.y(), to.y()),
                                 std::abs(to.x() - from.x()) + 1, std::abs(to.y() - from.y()) + 1);
        // From x = 2 to 5 this covers 2 to 4, and from 5 to 2 it covers 3 to 5: the start is
        // painted and the end is not.
        painter_.fillRect(both.adjusted(to.x() < from.x(), to.y() < from.y(), to.x() > from.x() ? -1 : 0,
                                        to.y() > from.y() ? -1 : 0),
                          line_);
    }

    // Counts the pattern down pixel by pixel: {3, 3} sends three points to the line and three to
    // the gap. Parts with even numbers are strokes. The count goes on from one call of walk to the
    // next, so dashes run round corners.
    void put(QPoint point) {
        if (!pattern_.empty()) {
            if (left_ == 0) {
                part_ = (part_ + 1) % pattern_.size();
                left_ = pattern_[part_];
            }
            --left_;
        }
        (part_ % 2 == 0 || pattern_.empty() ? onLine_ : inGap_).push_back(point);
    }

    void flush() {
        if (!onLine_.empty()) {
            // Width 0 gives one pixel whatever the painter's scale.
            painter_.setPen(QPen(line_, 0));
            painter_.drawPoints(onLine_.data(), static_cast<int>(onLine_.size()));
        }
        if (gap_ && !inGap_.empty()) {
            painter_.setPen(QPen(*gap_, 0));
            painter_.drawPoints(inGap_.data(), static_cast<int>(inGap_.size()));
        }
        painter_.setPen(Qt::NoPen);
    }

    QPainter& painter_;
    std::vector<int> pattern_;
    QColor line_;
    std::optional<QColor> gap_;
    // The highest value, so that the first step in put wraps to part 0, a stroke.
    std::size_t part_ = static_cast<std::size_t>(-1);
    int left_ = 0;
    std::vector<QPoint> onLine_, inGap_;
};

// An odd list is doubled so that strokes and gaps still alternate when it repeats: {5, 2, 1}
// becomes {5, 2, 1, 5, 2, 1}. Lengths are at least 1, as a zero would send left_ in put below
// zero.
std::vector<int> pixelPattern(const Pen& pen) {
    if (pen.lengths.empty()) return dashesOf(pen.line()).pixels;
    std::vector<int> pattern;
    for (const DWORD length : pen.lengths)
        pattern.push_back(static_cast<int>(std::clamp<DWORD>(length, 1, 10000)));
    if (pattern.size() % 2 != 0) pattern.insert(pattern.end(), pattern.begin(), pattern.end());
    return pattern;
}

void strokePixels(Context& context, Drawing& drawing, const QPainterPath& figure) {
    const Pen& pen = *context.state.pen;
    const QRect reach = drawing.clip().boundingRect().adjusted(-2, -2, 2, 2);
    const QRect bounds =
        pixelsAround(figure.boundingRect()).adjusted(-1, -1, 1, 1).translated(drawing.origin());
    // Figures outside the clip are left before any pixel is walked.
    if (!bounds.intersects(reach)) return;
    drawing.combine(bounds, [&](QPainter& painter) {
        std::optional<QColor> gap;
        if (context.state.backMode == OPAQUE) gap = context.paintColour(context.state.backColour);
        // One walk serves all parts of the figure, so the pattern runs on between them. It paints
        // when it goes out of scope at the end of this function, while the painter is still there.
        PixelWalk walk(painter, pixelPattern(pen), context.paintColour(context.penColour()), gap);
        for (const QPolygonF& line : figure.toSubpathPolygons()) {
            QPoint last;
            for (qsizetype i = 0; i < line.size(); ++i) {
                // Each corner is rounded once and used for both lines that meet there, so they
                // join without a hole or a doubled pixel.
                const QPoint point = line[i].toPoint() + drawing.origin();
                if (i > 0) walk.walk(last, point);
                last = point;
            }
        }
    });
}

}  // namespace

// Below 1.5 a width rounds to one pixel. Smooth drawing and pens with a filling of their own need
// the painter instead.
bool hairline(const Context& context) {
    return !context.smooth && !context.state.pen->fill && penWidth(context) < 1.5;
}

QPen paintPen(const Context& context) {
    const Pen& pen = *context.state.pen;
    const double width = penWidth(context);
    QPen result(context.paintColour(context.penColour()), width);
    const bool free = pen.geometric();
    if (pen.fill)
        if (const auto brush = context.paintBrush(*pen.fill)) result.setBrush(*brush);
    // The order follows the numbers in the pen's style: PS_ENDCAP_FLAT is 0x200, and shifted by 8
    // it picks entry 2. Joins work the same way with 12 bits, and larger numbers are held at the
    // last entry.
    constexpr std::array caps = {Qt::RoundCap, Qt::SquareCap, Qt::FlatCap};
    constexpr std::array joins = {Qt::RoundJoin, Qt::BevelJoin, Qt::MiterJoin};
    result.setCapStyle(free ? caps[std::min<std::size_t>((pen.style & PS_ENDCAP_MASK) >> 8, 2)]
                            : Qt::RoundCap);
    result.setJoinStyle(free ? joins[std::min<std::size_t>((pen.style & PS_JOIN_MASK) >> 12, 2)]
                             : Qt::RoundJoin);
    result.setMiterLimit(std::min(context.state.miterLimit, 100.0f) /
                         2);  // counted from the middle of the line
    // An ordinary pen that has become wide is drawn unbroken.
    if (!free && !knowsDashes(context)) return result;
    // QPen counts dashes in widths of the pen, hence the division: a length of 10 at scale 2 with
    // a width of 4 gives 5. The lower limit keeps zero lengths out.
    QList<qreal> dashes;
    for (const DWORD length : pen.lengths)
        dashes.push_back(std::max(length * (free ? context.scaleX() : 1.0) / width, 0.01));
    if (dashes.empty() && free) dashes = dashesOf(pen.line()).widths;
    if (dashes.empty()) {
        // One-pixel dashes are made for the screen.
        const double enlarge = std::max(context.device->capability(LOGPIXELSX) / 96.0, 1.0);
        // At 600 dots an inch enlarge is 6.25, so the 3 pixels of PS_DOT become 18.75. A solid pen
        // adds nothing here and stays without a pattern.
        for (const int length : dashesOf(pen.line()).pixels) dashes.push_back(length * enlarge / width);
    }
    if (dashes.size() % 2 != 0) dashes += QList<qreal>(dashes);
    if (!dashes.empty()) {
        result.setDashPattern(dashes);
        // Round ends would reach into the gaps of an ordinary pen and close the short ones.
        result.setCapStyle(free ? result.capStyle() : Qt::FlatCap);
    }
    return result;
}

/// A picture may be coarser than the device that it is painted for: there, too, a line covers a pixel.
static void keepVisible(QPen& pen, const QPaintDevice& canvas) {
    const double thinnest = 1 / canvas.devicePixelRatioF();
    if (pen.widthF() >= thinnest) return;
    QList<qreal> dashes = pen.dashPattern();  // counted in widths
    // Keeps the dashes as long as they were: when a width of 1 is raised to 2, a dash of 3 widths
    // becomes one of 1.5.
    for (qreal& length : dashes) length *= pen.widthF() / thinnest;
    pen.setWidthF(thinnest);
    if (pen.style() == Qt::CustomDashLine) pen.setDashPattern(dashes);
}

void fillFigure(Context& context, Drawing& drawing, const QPainterPath& figure, const Brush& brush) {
    const auto paint = context.paintBrush(brush);
    if (!paint) return;
    QPainterPath placed = figure.translated(drawing.origin());
    // Of two circles inside each other that run the same way, WINDING fills both, while the other
    // mode leaves the inner one empty.
    placed.setFillRule(context.state.fillMode == WINDING ? Qt::WindingFill : Qt::OddEvenFill);
    drawing.combine(pixelsAround(placed.boundingRect()).adjusted(-1, -1, 1, 1),
                    [&](QPainter& painter) { painter.fillPath(placed, *paint); });
}

void strokeFigure(Context& context, Drawing& drawing, const QPainterPath& figure) {
    if (context.state.pen->line() == PS_NULL) return;
    if (hairline(context)) return strokePixels(context, drawing, figure);
    QPen pen = paintPen(context);
    keepVisible(pen, *context.device->canvas());
    // The tip of a miter reaches far beyond the line's width: 10 wide with a limit of 5 gives 10 *
    // 6 + 2 = 62.
    const int reach =
        static_cast<int>(pen.widthF() * (pen.joinStyle() == Qt::MiterJoin ? pen.miterLimit() + 1 : 1)) + 2;
    // Lines run through the middle of pixels. A wide line of whole even width lies between them.
    const double shift = context.smooth || qRound(pen.widthF()) % 2 != 0 ? 0.5 : 0;
    const double sx = context.scaleX(), sy = context.scaleY();
    const QPointF offset = QPointF(drawing.origin()) + QPointF(shift, shift);
    const QRect area =
        pixelsAround(figure.boundingRect().translated(offset)).adjusted(-reach, -reach, reach, reach);
    drawing.combine(area, [&](QPainter& painter) {
        // Scales within five percent of each other count as equal, and a one-pixel line looks the
        // same either way.
        const bool uneven = pen.widthF() > 1 && (sx > sy * 1.05 || sy > sx * 1.05);
        if (!uneven) return painter.strokePath(figure.translated(offset), pen);
        // A pen in units of different width and height: the line is made before they are stretched.
        const double mean = std::sqrt(sx * sy);
        // The pen's width holds the mean scale already, so that is taken out. Scales 2 and 8 have
        // the mean 4 and leave 0.5 and 2: a pen of 12 becomes 6 across and 24 down.
        const QTransform units = context.toDevice() * QTransform::fromScale(1 / mean, 1 / mean);
        QPainterPathStroker stroker(pen);
        // Without the shift, since only the pen's shape is to change: the figure goes back through
        // the inverse, gets its outline, and returns to its old place.
        QTransform linear(units.m11(), units.m12(), units.m21(), units.m22(), 0, 0);
        const QPainterPath line = stroker.createStroke(linear.inverted().map(figure));
        painter.fillPath(linear.map(line).translated(offset), pen.brush());
    });
}

void drawFigure(Context& context, const QPainterPath& figure, bool filled) {
    // While a path is gathered nothing is painted, and `filled` has no meaning yet.
    if (context.gathering) {
        context.path.addPath(figure);
        return;
    }
    // Stands after the gathering, so a path still grows when there is a recorder, but nothing is
    // painted here.
    if (context.recorder) return;
    Drawing drawing(context);
    if (!drawing) return;
    if (filled) fillFigure(context, drawing, figure, *context.state.brush);
    strokeFigure(context, drawing, figure);
}

}  // namespace platform::draw
