// Pictures in metafiles.
#include <cmath>

#include "draw/player.h"
#include "draw/raster.h"
#include "draw/transfers.h"

namespace platform::draw {
namespace {

// The record's third and fourth numbers are a width and a height: left 10 and width 20 give a
// right edge of 30. The sum is made as a double, since two large LONGs could overflow. A negative
// size puts the right edge left of the left one.
RECT areaAt(const Record& record, std::size_t offset) {
    const auto n = record.at<RECT>(offset);  // a corner and a size
    const auto edge = [](LONG from, LONG length) { return pixelAt(static_cast<double>(from) + length); };
    return {n.left, n.top, edge(n.left, n.right), edge(n.top, n.bottom)};
}

}  // namespace

// Four DWORDs at places give the offset and length of the description, then of the pixels. If
// either length is 0 there is no picture, and the caller decides what that means; a picture that
// is there but can't be read throws.
std::optional<QImage> Player::pictureAt(const Record& record, std::size_t places, std::size_t usage) {
    const std::size_t head = record.at<DWORD>(places), headBytes = record.at<DWORD>(places + 4);
    const std::size_t bits = record.at<DWORD>(places + 8), bitBytes = record.at<DWORD>(places + 12);
    if (headBytes == 0 || bitBytes == 0) return std::nullopt;
    // Formats that refer to palette entries use the palette selected at this moment, so palette
    // records must have been played before.
    const auto format =
        readDibFormat(record.part(head, headBytes), record.at<DWORD>(usage), context_.state.palette->entries);
    if (!format) throw Damaged{"its picture is of no known kind"};
    const auto pixels = record.part(bits, bitBytes);
    // The size of packed pixels can't be foretold from the format, so they skip the next check.
    // For others half is enough: a picture of 1000 bytes is read from 500 but refused with 499.
    const bool runs = format->packed();
    // A picture far larger than its pixels is damage, not emptiness.
    if (!runs && format->imageBytes() / 2 > pixels.size())
        throw Damaged{"its picture lacks most of its pixels"};
    QImage picture = readDibPixels(*format, pixels);
    if (picture.isNull()) throw Damaged{"its picture can't be read"};
    return picture;
}

/// What a transfer without a picture can still do: fill, or turn over what is there.
void Player::transferWithout(const RECT& area, DWORD operation) {
    // PATCOPY, for one, needs no source and still fills the area. SRCCOPY needs one, so nothing is
    // drawn and no damage is reported.
    if (!usesSource(truthTable(operation))) transfer(context_, area, {}, operation);
}

void Player::dibits(const Record& record) {
    constexpr std::size_t kPart = kAfterBox + 8, kPlaces = kAfterBox + 24, kUsage = kAfterBox + 40;
    const bool stretched = record.type() == Emr::StretchDibits;
    const LONG x = record.number(kAfterBox), y = record.number(kAfterBox + 4);
    const auto part = record.at<RECT>(kPart);  // a corner and a size
    // Without stretching, the record has no size of its own for the target. The part's size is
    // used, and the operation is a plain copy.
    const LONG width = stretched ? record.number(kUsage + 8) : part.right,
               height = stretched ? record.number(kUsage + 12) : part.bottom;
    const DWORD operation = stretched ? record.at<DWORD>(kUsage + 4) : SRCCOPY;
    const RECT area = {x, y, pixelAt(static_cast<double>(x) + width),
                       pixelAt(static_cast<double>(y) + height)};
    Source source;
    const auto picture = pictureAt(record, kPlaces, kUsage);
    if (!picture) return transferWithout(area, operation);
    // The part's top has to be turned over, since a QImage counts rows from above. In a picture
    // 100 high, a part 30 high that starts at 10 from below begins at row 100 - 10 - 30 = 60.
    source.picture = *picture;
    // The part counts from the picture's lower edge.
    source.part = QRectF(part.left, static_cast<double>(picture->height()) - part.top - part.bottom,
                         part.right, part.bottom);
    transfer(context_, area, source, operation);
}

void Player::transfers(const Record& record) {
    // The fields at kPart depend on the type: for StretchBlt they are the source's size, for
    // MaskBlt the mask's corner, followed by the mask's usage and places.
    constexpr std::size_t kOperation = kAfterBox + 16, kFrom = kAfterBox + 20, kUsage = kAfterBox + 56,
                          kPlaces = kAfterBox + 60, kPart = kAfterBox + 76;
    const RECT area = areaAt(record, kAfterBox);
    const auto operation = record.at<DWORD>(kOperation);
    Source source;
    const auto picture = pictureAt(record, kPlaces, kUsage);
    if (!picture) return transferWithout(area, operation);
    source.picture = *picture;
    const QPointF corner(record.number(kFrom), record.number(kFrom + 4));
    // Unless the type is StretchBlt, source and target have the same logical size, so the target's
    // numbers serve for both.
    QSizeF size(record.number(kAfterBox + 8), record.number(kAfterBox + 12));
    if (record.type() == Emr::StretchBlt) size = QSizeF(record.number(kPart), record.number(kPart + 4));
    // The source had coordinates of its own.
    const auto units = record.at<XFORM>(kFrom + 8);
    // The corner goes through the whole transform, the size only through its scales. With scales
    // of 2 and shifts of 5, the corner (3, 4) becomes (11, 13) and a width of 10 becomes 20.
    source.part =
        QRectF(QTransform(units.eM11, units.eM12, units.eM21, units.eM22, units.eDx, units.eDy).map(corner),
               QSizeF(size.width() * units.eM11, size.height() * units.eM22));
    std::optional<QImage> mask;
    if (record.type() == Emr::MaskBlt) mask = pictureAt(record, kPart + 12, kPart + 8);
    // Types other than MaskBlt, and a MaskBlt without mask pixels, end here as an ordinary
    // transfer.
    if (!mask) {
        transfer(context_, area, source, operation);
        return;
    }
    // What the mask leaves white is drawn, the rest keeps what is there.
    const QPoint shift = pixelsWithin(source.part).topLeft() -
                         QPoint(pixelAt(record.number(kPart)), pixelAt(record.number(kPart + 4)));
    // The cut is as large as the picture and starts out white, which means not drawn. The shift
    // aligns both: with the part at (10, 10) and the mask's corner at (2, 2) it is (8, 8), so
    // picture pixel (12, 10) looks at mask pixel (4, 2).
    QImage cut(picture->size(), QImage::Format_RGB32);
    cut.fill(0xFFFFFFFF);
    // Pixels that fall outside the mask stay white. valid must come first, as it keeps pixel from
    // being asked for a place outside. The top byte is masked off because it is alpha and not
    // colour.
    for (int y = 0; y < cut.height(); ++y)
        for (int x = 0; x < cut.width(); ++x)
            if (const QPoint at = QPoint(x, y) - shift; mask->valid(at) && (mask->pixel(at) & 0xFFFFFF))
                cut.setPixel(x, y, 0xFF000000);
    source.picture = withMask(*picture, cut, false);
    blend(context_, area, source);
}

void Player::blends(const Record& record) {
    constexpr std::size_t kFunction = kAfterBox + 16, kFrom = kAfterBox + 20, kUsage = kAfterBox + 56,
                          kPlaces = kAfterBox + 60, kPart = kAfterBox + 76;
    const auto picture = pictureAt(record, kPlaces, kUsage);
    // A blend can do nothing without a source, so there is no falling back to a fill as in
    // transfers.
    if (!picture) throw Damaged{"it holds no picture"};
    Source source;
    source.part = QRectF(record.number(kFrom), record.number(kFrom + 4), record.number(kPart),
                         record.number(kPart + 4));
    // The same four bytes are a blend function for AlphaBlend and otherwise the colour to leave
    // out.
    source.picture = record.type() == Emr::AlphaBlend
                         ? withAlpha(*picture, record.at<BLENDFUNCTION>(kFunction))
                         : withoutColour(*picture, record.at<COLORREF>(kFunction));
    blend(context_, areaAt(record, kAfterBox), source);
}

/// A picture onto three corners of a parallelogram: upright in a world of its own.
void Player::slanted(const Record& record) {
    constexpr std::size_t kPart = kAfterBox + 24, kUsage = kAfterBox + 68, kPlaces = kAfterBox + 72;
    const auto corners = record.list<POINT>(kAfterBox, 3);
    const auto part = record.at<RECT>(kPart);  // a corner and a size
    const auto picture = pictureAt(record, kPlaces, kUsage);
    // Both sizes are divisors below, so zero must be refused first.
    if (!picture || part.right == 0 || part.bottom == 0) throw Damaged{"it holds no picture"};
    // The way from the first corner to another, for one pixel of the part. If the second corner
    // lies 200 units to the right and the part is 100 wide, each pixel moves by (2, 0).
    const auto step = [&](const POINT& to, LONG count) {
        return QPointF(static_cast<double>(to.x) - corners[0].x, static_cast<double>(to.y) - corners[0].y) /
               count;
    };
    const QPointF across = step(corners[1], part.right), down = step(corners[2], part.bottom);
    const auto exact = [](double value) { return static_cast<FLOAT>(value); };
    // This matrix takes the upright rectangle from (0, 0) to the part's size onto the
    // parallelogram. In the example above, (100, 0) lands on the second corner.
    const XFORM slant = {exact(across.x()), exact(across.y()),   exact(down.x()),
                         exact(down.y()),   exact(corners[0].x), exact(corners[0].y)};
    const XFORM world = context_.state.world;
    // The slant applies first and the world after it. The copy in world serves as the second
    // operand and for restoring afterwards. Each change of state.world is followed by
    // transformChanged, so that the context takes notice of it.
    CombineTransform(&context_.state.world, &slant, &world);
    context_.transformChanged();
    Source source;
    source.picture = *picture;
    source.part = QRectF(part.left, part.top, part.right, part.bottom);
    transfer(context_, {0, 0, part.right, part.bottom}, source, SRCCOPY);
    context_.state.world = world;
    context_.transformChanged();
}

void Player::gradients(const Record& record) {
    const auto count = record.at<DWORD>(kAfterBox), meshes = record.at<DWORD>(kAfterBox + 4),
               mode = record.at<DWORD>(kAfterBox + 8);
    // A copy that can be written to, as GradientFill takes a pointer to non-const vertices.
    auto vertices = record.list<TRIVERTEX>(kAfterBox + 12, count);
    // The mesh follows right behind the corners, 16 bytes each: four of them put it 64 bytes
    // further on. A triangle then takes three numbers and a rectangle two.
    const std::size_t start = kAfterBox + 12 + std::size_t{count} * sizeof(TRIVERTEX);
    // The corners' numbers follow each other, whatever room the record has.
    auto mesh = record.list<ULONG>(start, std::size_t{meshes} * (mode == GRADIENT_FILL_TRIANGLE ? 3 : 2));
    if (!GradientFill(dc_, vertices.data(), count, mesh.data(), meshes, mode))
        throw Damaged{"its corners or its mode can't be"};
}

}  // namespace platform::draw
