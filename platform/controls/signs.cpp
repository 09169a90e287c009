/*
 * Draws a warning triangle and two round signs in a square that runs from 0 to 1 each way.
 * paintSign moves and scales the painter so that this square becomes the largest one in the area's
 * middle; pen widths grow along with the shapes.
 */
#include "controls/signs.h"

#include <algorithm>

#include <QPainter>
#include <QPainterPath>

namespace platform::controls {

namespace {

void paintTriangle(QPainter& painter) {
    QPainterPath triangle;
    triangle.moveTo(0.5, 0.06);
    triangle.lineTo(0.97, 0.92);
    triangle.lineTo(0.03, 0.92);
    triangle.closeSubpath();
    painter.setPen(QPen(QColor(160, 110, 0), 0.07, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.setBrush(QColor(255, 200, 40));
    painter.drawPath(triangle);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(50, 35, 0));
    painter.drawRoundedRect(QRectF(0.44, 0.32, 0.12, 0.30), 0.05, 0.05);
    painter.drawEllipse(QRectF(0.43, 0.69, 0.14, 0.14));
}

// Crossed gives a red disc with a white cross, otherwise a white disc with one red stroke from top
// left to bottom right.
void paintDisc(QPainter& painter, bool crossed) {
    painter.setPen(QPen(QColor(150, 20, 20), 0.06));
    painter.setBrush(crossed ? QColor(215, 50, 45) : QColor(255, 255, 255));
    painter.drawEllipse(QRectF(0.06, 0.06, 0.88, 0.88));
    painter.setPen(
        QPen(crossed ? QColor(255, 255, 255) : QColor(215, 50, 45), 0.14, Qt::SolidLine, Qt::RoundCap));
    painter.drawLine(QPointF(0.32, 0.32), QPointF(0.68, 0.68));
    if (crossed) painter.drawLine(QPointF(0.68, 0.32), QPointF(0.32, 0.68));
}

}  // namespace

void paintSign(QPainter& painter, const QRect& area, Sign sign) {
    if (sign == Sign::None) return;
    const int side = std::min(area.width(), area.height());
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    // In an area of 30 by 16 the side is 16 and the sign starts 7 pixels in; 2.0 keeps half
    // pixels.
    painter.translate(area.left() + (area.width() - side) / 2.0, area.top() + (area.height() - side) / 2.0);
    painter.scale(side, side);
    sign == Sign::Warning ? paintTriangle(painter) : paintDisc(painter, sign == Sign::Stop);
    painter.restore();
}

}  // namespace platform::controls
