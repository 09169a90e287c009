// How controls look: one style, one light palette, the platform's fonts.
#pragma once

#include <winuser.h>

#include <functional>
#include <string>

#include "draw/screen.h"

#include <QColor>
#include <QFont>
#include <QFontMetrics>
#include <QPalette>
#include <QRect>

class QPainter;
class QStyle;
class QStyleOption;

namespace platform::controls {

QFont fontOf(HFONT font);  // null: the font of dialogs
/// Measures of a font on this screen: the style takes the sizes of all its signs from them.
QFontMetrics metricsOf(const QFont& font);
const QPalette& palette();
QColor colourOf(COLORREF colour);
QString shown(std::u16string_view text);

/// Paints with the style into a context. (0, 0) is the left upper corner as it is seen, also where the window
/// counts from the right.
void paintStyled(HDC context, const std::function<void(QPainter&, QStyle&)>& paint);

/// For questions about places; no painting.
void askStyle(const std::function<void(QStyle&)>& ask);
/// Measures of the style (QStyle::PixelMetric) and of texts, without painting.
int metric(int pixelMetric);
QSize textSize(const QFont& font, std::u16string_view text,
               int width = 0);  // a width: the text is wrapped in it

/// One line of text in the height's middle, where its direction starts; dots end it when it doesn't fit.
void drawLine(QPainter& painter, const QRect& area, const QFont& font, std::u16string_view text,
              bool rightToLeft);

}  // namespace platform::controls
