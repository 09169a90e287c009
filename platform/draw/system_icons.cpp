// The system's own icons and cursors, drawn at any size.
#include <QPainter>
#include <QPainterPath>

#include "draw/icons.h"

namespace platform::draw {
namespace {

// All of them are drawn on a sheet of 32 by 32.
constexpr double kSheet = 32;

// The ground of three of the signs, a little lighter at the top than at the bottom. It relies on
// draw having switched the pen off, else the disc would get an edge. Its brush stays set, so
// callers choose their own afterwards.
void disc(QPainter& painter, QColor colour) {
    QLinearGradient shade(0, 2, 0, 30);
    shade.setColorAt(0, colour.lighter(112));
    shade.setColorAt(1, colour.darker(106));
    painter.setBrush(shade);
    painter.drawEllipse(QRectF(2, 2, 28, 28));
}

// Dot and bar are both centred on 16, the middle of the sheet: 14 + 4 / 2 and 14.25 + 3.5 / 2.
void information(QPainter& painter) {
    disc(painter, QColor(0, 103, 192));
    painter.setBrush(Qt::white);
    painter.drawEllipse(QRectF(14, 7, 4, 4));
    painter.drawRoundedRect(QRectF(14.25, 13.5, 3.5, 11.5), 1.2, 1.2);
}

void question(QPainter& painter) {
    disc(painter, QColor(0, 103, 192));
    QPainterPath hook(QPointF(11.6, 13));
    hook.cubicTo(11.6, 6.6, 20.6, 6.8, 20.4, 12.4);
    hook.cubicTo(20.3, 15.6, 16, 15.6, 16, 19.4);
    // The hook is an open line; with a brush its inside would be filled as well.
    painter.setBrush(Qt::NoBrush);
    painter.setPen(QPen(Qt::white, 3.2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPath(hook);
    // The dot is only filled: the wide pen would make it more than 3 larger.
    painter.setPen(Qt::NoPen);
    painter.setBrush(Qt::white);
    painter.drawEllipse(QRectF(14, 22.4, 4, 4));
}

void warning(QPainter& painter) {
    const QPolygonF triangle{QPointF(16, 4.5), QPointF(28.5, 27), QPointF(3.5, 27)};
    const QColor yellow(255, 200, 30);
    painter.setBrush(yellow);
    // The edge has the colour of the inside, so it isn't seen as a line. Its round joins give the
    // triangle round corners, 1.5 further out than the points say.
    painter.setPen(QPen(yellow, 3, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolygon(triangle);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(50, 40, 10));
    painter.drawRoundedRect(QRectF(14.3, 10.5, 3.4, 9.5), 1.3, 1.3);
    painter.drawEllipse(QRectF(14, 21.8, 4, 4));
}

void error(QPainter& painter) {
    disc(painter, QColor(209, 52, 56));
    painter.setPen(QPen(Qt::white, 3.2, Qt::SolidLine, Qt::RoundCap));
    // The two strokes cross at 16, the middle between 10.8 and 21.2.
    painter.drawLine(QPointF(10.8, 10.8), QPointF(21.2, 21.2));
    painter.drawLine(QPointF(21.2, 10.8), QPointF(10.8, 21.2));
}

void application(QPainter& painter) {
    painter.setPen(QPen(QColor(90, 100, 115), 1));
    painter.setBrush(Qt::white);
    // With a line of width 1, coordinates that end in a half cover whole units, which keeps the
    // frame sharp at size 32.
    painter.drawRoundedRect(QRectF(3.5, 5.5, 25, 21), 2, 2);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0, 103, 192));
    painter.drawRect(QRectF(4, 6, 24, 5));
    painter.setBrush(QColor(205, 213, 224));
    // Three lines of text, the last one shorter: 11 instead of 18.
    for (const double y : {14.5, 18.0, 21.5}) painter.drawRect(QRectF(7, y, y > 21 ? 11 : 18, 1.5));
}

// The tip lies at the sheet's corner, where the cursor points.
void arrow(QPainter& painter) {
    painter.setPen(QPen(Qt::black, 1));
    painter.setBrush(Qt::white);
    painter.drawPolygon(QPolygonF{QPointF(0.5, 0.5), QPointF(0.5, 17.5), QPointF(4.5, 13.6),
                                  QPointF(7.3, 19.8), QPointF(10, 18.6), QPointF(7.2, 12.5),
                                  QPointF(12.5, 12.5)});
}

void beam(QPainter& painter) {
    painter.setPen(QPen(Qt::black, 1));
    painter.drawLine(QPointF(16.5, 8.5), QPointF(16.5, 23.5));
    for (const double y : {7.5, 24.5}) painter.drawLine(QPointF(13.5, y), QPointF(19.5, y));
}

// No brush is set, so the ring stays open in the middle. Qt counts arcs in sixteenths of a degree:
// this one starts at the top and runs 110 degrees clockwise.
void busy(QPainter& painter) {
    painter.setPen(QPen(QColor(190, 215, 240), 4));
    painter.drawEllipse(QRectF(7, 7, 18, 18));
    painter.setPen(QPen(QColor(0, 103, 192), 4, Qt::SolidLine, Qt::RoundCap));
    painter.drawArc(QRectF(7, 7, 18, 18), 90 * 16, -110 * 16);
}

// The outline starts at the left of the forefinger and goes round clockwise. The finger's tip,
// between 11.5 and 14.5 at the top, is where the cursor points.
void hand(QPainter& painter) {
    QPainterPath shape(QPointF(11.5, 15.5));
    for (const QPointF& point :
         {QPointF(11.5, 3.2), QPointF(14.5, 3.2), QPointF(14.5, 10.2), QPointF(22.5, 12), QPointF(22.5, 19),
          QPointF(20.5, 24.5), QPointF(12.5, 24.5), QPointF(6.5, 15.5), QPointF(8.2, 13.6)})
        shape.lineTo(point);
    shape.closeSubpath();
    painter.setPen(QPen(Qt::black, 1.2, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.setBrush(Qt::white);
    painter.drawPath(shape);
    for (const double x : {17.2, 19.9}) painter.drawLine(QPointF(x, 11.5), QPointF(x, 14.5));
}

/// The names aren't constants for the compiler, so that a table of them may be made before they are.
struct Sign {
    const LPCWSTR& name;
    void (*draw)(QPainter&);
    // The place on the sheet that a cursor points with. Icons leave it at 0.
    QPointF point;
};

const Sign kIcons[] = {{IDI_APPLICATION, application, {}},
                       {IDI_ERROR, error, {}},
                       {IDI_QUESTION, question, {}},
                       {IDI_WARNING, warning, {}},
                       {IDI_INFORMATION, information, {}}};
const Sign kCursors[] = {{IDC_ARROW, arrow, {0, 0}},
                         {IDC_IBEAM, beam, {16, 16}},
                         {IDC_WAIT, busy, {16, 16}},
                         {IDC_HAND, hand, {13, 3}}};

// The names are numbers in the shape of pointers, so the pointers are compared and no text is
// read. They are looked up at each call. An unknown number gives nullptr, which both callers
// check.
template <std::size_t N>
const Sign* find(const Sign (&signs)[N], int number) {
    for (const Sign& sign : signs)
        if (sign.name == MAKEINTRESOURCEW(number)) return &sign;
    return nullptr;
}

// An unknown sign or a size below 1 gives a null picture.
QImage draw(const Sign* sign, int size) {
    if (!sign || size <= 0) return {};
    QImage picture(size, size, QImage::Format_ARGB32_Premultiplied);
    // A new QImage holds whatever was in memory; 0 makes it transparent.
    picture.fill(0);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    // From here on the drawing functions count in units of the sheet: at size 48 each unit is 1.5
    // pixels.
    painter.scale(size / kSheet, size / kSheet);
    // A painter starts with a black pen, which would put an edge round the shapes that are only
    // filled.
    painter.setPen(Qt::NoPen);
    sign->draw(painter);
    return picture;
}

}  // namespace

QImage systemIcon(int number, int size) {
    return draw(find(kIcons, number), size);
}
QImage systemCursor(int number, int size) {
    return draw(find(kCursors, number), size);
}

// Scaled like the picture and then rounded: the hand's 13, 3 becomes 20, 5 at size 48. An unknown
// number answers 0, 0.
QPoint systemCursorPoint(int number, int size) {
    const Sign* const sign = find(kCursors, number);
    return sign ? (sign->point * size / kSheet).toPoint() : QPoint();
}

}  // namespace platform::draw
