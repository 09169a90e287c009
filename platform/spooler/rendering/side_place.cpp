// How a finished side comes to lie on its paper.
#include <algorithm>
#include <cmath>

#include <QTransform>

#include "spooler/rendering/sheet_settings.h"

namespace platform::spooler {
namespace {

constexpr double kMicrometresPerInch = 25400;

/// Within its room; inches.
QTransform shifted(const SidePlace& place, const QRectF& room) {
    const QPointF shift(place.shift.x / kMicrometresPerInch, place.shift.y / kMicrometresPerInch);
    if (!place.reduced) return QTransform::fromTranslate(shift.x(), shift.y());
    const double lost = std::max(std::abs(shift.x()) / room.width(), std::abs(shift.y()) / room.height());
    const QPointF free = QPointF(room.width(), room.height()) * lost;
    const QPointF corner = room.topLeft() + (free + shift) / 2;
    return QTransform::fromTranslate(-room.x(), -room.y()) * QTransform::fromScale(1 - lost, 1 - lost) *
           QTransform::fromTranslate(corner.x(), corner.y());
}

SIZE lessened(SIZE paper, const RECT& by, int sign = 1) {
    return {paper.cx - sign * (by.left + by.right), paper.cy - sign * (by.top + by.bottom)};
}

}  // namespace

SheetFormat SheetFormat::onPaper() const {
    SheetFormat sheet = *this;
    sheet.place = {};
    sheet.drawnWhole = false;
    const auto scaled = [&](LONG length) {
        return static_cast<LONG>(std::int64_t{length} * place.percent / 100);
    };
    sheet.paper = {scaled(paper.cx), scaled(paper.cy)};
    // The edges of a smaller drawing shrink with it, else they would cover some of it.
    if (place.percent < 100 && !drawnWhole)
        sheet.strips = {scaled(strips.left), scaled(strips.top), scaled(strips.right), scaled(strips.bottom)};
    if (place.larger) sheet.paper = lessened(sheet.paper, sheet.strips, -1);
    if (place.turned) {
        std::swap(sheet.paper.cx, sheet.paper.cy);
        sheet.strips = {sheet.strips.bottom, sheet.strips.left, sheet.strips.top, sheet.strips.right};
        sheet.landscape = !landscape;
    }
    sheet.paper = lessened(sheet.paper, place.cut);
    return sheet;
}

XFORM SheetFormat::wayToPaper() const {
    const SheetFormat sheet = onPaper();
    const QPoint to = sheet.printable().topLeft();
    // By way of inches, which both directions share.
    const QTransform inches =
        QTransform::fromScale(place.percent / 100.0 / dpiX, place.percent / 100.0 / dpiY);
    QTransform way = QTransform::fromTranslate(printable().x(), printable().y()) * inches *
                     shifted(place, inches.mapRect(QRectF(printable())));
    if (place.pastEdges) {
        constexpr double kEnlarged = 1.02;
        const QPointF middle = QPointF(paper.cx, paper.cy) * place.percent / 100 / 2 / kMicrometresPerInch;
        way *= QTransform::fromTranslate(-middle.x(), -middle.y()) *
               QTransform::fromScale(kEnlarged, kEnlarged) *
               QTransform::fromTranslate(middle.x(), middle.y());
    }
    if (place.larger)
        way *= QTransform::fromTranslate(strips.left / kMicrometresPerInch, strips.top / kMicrometresPerInch);
    const RECT& cut = place.cut;
    if (place.turned)
        way *= QTransform(0, 1, -1, 0, (sheet.paper.cx + cut.left + cut.right) / kMicrometresPerInch, 0);
    way *= QTransform::fromTranslate(-cut.left / kMicrometresPerInch, -cut.top / kMicrometresPerInch);
    way *= QTransform::fromScale(dpiX, dpiY) * QTransform::fromTranslate(-to.x(), -to.y());
    const auto part = [](double value) { return static_cast<FLOAT>(value); };
    return {part(way.m11()), part(way.m12()), part(way.m21()),
            part(way.m22()), part(way.dx()),  part(way.dy())};
}

}  // namespace platform::spooler
