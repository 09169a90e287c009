/*
 * Draws pictures on PDF pages so that equal ones share one QImage while it is cached, and only
 * those that look like photographs may be packed with loss. paint cuts out the wanted part, known
 * looks it up by content, and needsEveryPixel judges it when it is new. Other paint engines get
 * the picture directly.
 */
#include "draw/paper_pictures.h"

#include <QPaintEngine>
#include <QPainter>

#include <set>

namespace platform::draw {

static bool needsEveryPixel(const QImage& picture) {
    constexpr int kSmall = 64 * 64;
    constexpr std::size_t kFewColours = 16;
    if (picture.width() * picture.height() <= kSmall) return true;
    const QImage pixels = picture.convertToFormat(QImage::Format_ARGB32);
    std::set<QRgb> colours;
    qint64 flat = 0;
    for (int y = 0; y < pixels.height(); ++y) {
        const auto* row = reinterpret_cast<const QRgb*>(pixels.constScanLine(y));
        const auto* above = reinterpret_cast<const QRgb*>(pixels.constScanLine(std::max(y - 1, 0)));
        for (int x = 0; x < pixels.width(); ++x) {
            // A colour's first pixel in reading order is never flat, so no colour is missed; the
            // set stops at 17, enough to tell more than 16.
            if ((x > 0 && row[x] == row[x - 1]) || (y > 0 && row[x] == above[x]))
                ++flat;
            else if (colours.size() <= kFewColours)
                colours.insert(row[x]);
        }
    }
    return colours.size() <= kFewColours || flat * 2 > qint64{pixels.width()} * pixels.height();
}

PaperPictures::Known PaperPictures::known(const QImage& picture) {
    const std::size_t rowBytes =
        static_cast<std::size_t>(picture.width()) * static_cast<std::size_t>(picture.depth()) / 8;
    std::size_t number = rowBytes;
    for (int y = 0; y < picture.height(); ++y) number = qHashBits(picture.constScanLine(y), rowBytes, number);
    // Equal hashes don't prove equal pictures, so the pixels are compared too.
    if (const Known* const earlier = known_.object(number); earlier && earlier->picture == picture)
        return *earlier;
    const Known fresh{picture, needsEveryPixel(picture)};
    // QCache owns the new object and deletes it at once if its kilobytes exceed the whole budget,
    // so the caller gets a copy.
    known_.insert(number, new Known(fresh), static_cast<int>(picture.sizeInBytes() >> 10));
    return fresh;
}

void PaperPictures::paint(QPainter& painter, const QRectF& area, const QImage& picture, const QRectF& part) {
    if (painter.paintEngine()->type() != QPaintEngine::Pdf) return painter.drawImage(area, picture, part);
    const QRect whole = part.toRect();
    const Known seen = known(whole == picture.rect() ? picture : picture.copy(whole));
    painter.setRenderHint(QPainter::LosslessImageRendering, seen.exact);
    painter.drawImage(area, seen.picture, seen.picture.rect());
}

}  // namespace platform::draw
