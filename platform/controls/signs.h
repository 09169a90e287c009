// Small signs that mark an entry: a conflict, a choice that can't be had.
#pragma once

#include <QRect>

class QPainter;

namespace platform::controls {

enum class Sign { None, Warning, Stop, No };
/// Fills the area's middle; drawn for sizes from 10 pixels up.
void paintSign(QPainter& painter, const QRect& area, Sign sign);

}  // namespace platform::controls
