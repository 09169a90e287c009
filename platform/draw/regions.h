// Regions and the clipping of contexts.
#pragma once

#include "draw/context.h"

namespace platform::draw {

/// The pixels whose middle lies inside.
QRegion regionOf(const QPainterPath& path, int fillMode);
/// All pixels that a rectangle touches; only those whose middle lies inside where it is turned.
QRegion regionOf(const QTransform& place, const QRectF& area);
/// Brings a region into a context's clipping; device coordinates. The answer tells the kind of region.
int combineClip(Context& context, const QRegion& region, int mode);
int kindOf(const QRegion& region);
QRegion combined(const QRegion& first, const QRegion& second, int mode);

}  // namespace platform::draw
