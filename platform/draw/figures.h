// Outlines and insides of figures: exact pixels on screen, smooth edges on paper.
#pragma once

#include "draw/context.h"

namespace platform::draw {

/// Draws a figure given in device coordinates with the pen and, when asked, the brush; or adds it to the path
/// that is being gathered.
void drawFigure(Context& context, const QPainterPath& figure, bool filled);

void fillFigure(Context& context, Drawing& drawing, const QPainterPath& figure, const Brush& brush);
void strokeFigure(Context& context, Drawing& drawing, const QPainterPath& figure);

/// The pen for lines wider than a pixel and for smooth ones; its width in device pixels.
QPen paintPen(const Context& context);
/// Whether the pen draws lines of single pixels, each exactly where it belongs.
bool hairline(const Context& context);

}  // namespace platform::draw
