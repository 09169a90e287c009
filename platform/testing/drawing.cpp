/*
 * Counts the drawing objects still open, copies the pixels out of bitmaps and compares pictures
 * pixel by pixel.
 */
#include "testing/drawing.h"

#include <algorithm>
#include <cstdlib>

#include "draw/context.h"

namespace platform {

std::size_t openContexts() {
    return openObjects<draw::Context>();
}

std::size_t openGraphicsObjects() {
    return countObjects([](const Object& object) {
        const auto* graphics = dynamic_cast<const draw::GraphicsObject*>(&object);
        return graphics && !graphics->stock;
    });
}

QImage pictureOf(HBITMAP handle) {
    const auto bitmap = objectOf<draw::Bitmap>(handle);
    if (!bitmap) return {};
    bitmap->takeFromMemory();
    // A copy of its own, so later drawing into the bitmap doesn't change the picture a test holds.
    return bitmap->image().copy();
}

int differingPixels(const QImage& first, const QImage& second, int tolerance) {
    if (first.size() != second.size())
        return std::max(first.width() * first.height(), second.width() * second.height());
    int count = 0;
    for (int y = 0; y < first.height(); ++y)
        for (int x = 0; x < first.width(); ++x) {
            const QRgb a = first.pixel(x, y), b = second.pixel(x, y);
            // The channel that differs most decides, and alpha is ignored. Colours (10, 20, 30)
            // and (12, 20, 25) differ by 5, which counts at a tolerance of 4 but not at 5.
            const int most = std::max({std::abs(qRed(a) - qRed(b)), std::abs(qGreen(a) - qGreen(b)),
                                       std::abs(qBlue(a) - qBlue(b))});
            if (most > tolerance) ++count;
        }
    return count;
}

}  // namespace platform
