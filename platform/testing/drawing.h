// What tests may read of drawing: what is still open, and how far two pictures differ.
#pragma once

#include <wingdi.h>

#include <cstddef>

#include <QImage>

namespace platform {

/// Contexts that nobody has deleted or released.
std::size_t openContexts();
/// Pens, brushes, fonts, bitmaps, regions, palettes and metafiles that nobody has deleted. The system's own
/// don't count.
std::size_t openGraphicsObjects();
/// The pixels of a bitmap, as they are now.
QImage pictureOf(HBITMAP bitmap);
/// How many pixels differ by more than `tolerance` in a colour; all of them when the sizes differ.
int differingPixels(const QImage& first, const QImage& second, int tolerance = 0);

}  // namespace platform
