/*
 * Carries rectangles of pixels or of the current brush from one device context to another, joined
 * by a raster operation's truth table or blended by alpha. The entry points at the end look up the
 * contexts, copy the needed pixels into a Source through sourceOf or a DIB reader, and pass it to
 * transfer or blend. Those hand the work to a recorder if there is one; otherwise they work on the
 * canvas pixels when these can be read and the mapping is upright, or go through the painter.
 * Mirroring travels as the sign of the source part's width and height until targetOf turns it into
 * flags. Pixel loops read rows as QRgb, so pictures must have 32 bits per pixel.
 */
#include "draw/transfers.h"

#include <cmath>
#include <cstring>

#include "draw/figures.h"
#include "draw/raster.h"

namespace platform::draw {
namespace {

constexpr std::uint8_t kCopy = 0xCC, kMask = 0x88;  // SRCCOPY, SRCAND

/// Where a transfer goes: the rectangle's place, and how the picture's part is turned into it.
struct Target {
    QRect pixels;  // upright ones, in canvas pixels
    bool mirrorX = false;
    bool mirrorY = false;
};

/// Whether pictures run backwards: in a mirrored layout they do, unless it keeps them as they are.
bool backwards(const Context& dc) {
    constexpr DWORD kKeepBitmaps = 8;
    const bool kept = (dc.state.layout & LAYOUT_RTL) && (dc.state.layout & kKeepBitmaps);
    // A comparison of two flags, so keeping pictures as they are also turns them round when the
    // mapping itself isn't mirrored, for instance when another transformation has undone the
    // layout's mirroring.
    return (dc.toDevice().m11() < 0) != kept;
}

// Two reversals cancel each other. An area from 100 to 0 with a part of positive width gives left
// = true; if the context also runs backwards, mirrorX ends up false and the columns are taken in
// order. Rows work the same way, with the sign of m22.
Target targetOf(const Context& dc, const Drawing& drawing, const RECT& area, const QRectF& part) {
    const bool left = (area.right < area.left) != (part.width() < 0);
    const bool up = (area.bottom < area.top) != (part.height() < 0);
    return {dc.mapRect(area).translated(drawing.origin()), left != backwards(dc),
            up != (dc.toDevice().m22() < 0)};
}

/// The column or row of the picture for some pixels of the target, the first of them `offset` from its edge;
/// -1 outside the picture.
std::vector<int> places(int wanted, int offset, int count, double start, double length, bool mirrored,
                        int limit) {
    std::vector<int> all(static_cast<std::size_t>(wanted));
    // A negative length only names the same stretch from its other end. Its direction is already
    // in `mirrored`, so it must not count a second time here.
    if (length < 0) {
        start += length;
        length = -length;
    }
    for (int i = 0; i < wanted; ++i) {
        // `offset` is how far clipping cut into the target, so counting from the far edge has to
        // use the whole target's `count`: with 10 pixels and an offset of 3, the first mirrored
        // one is 10 - 1 - 3 = 6.
        const int from = mirrored ? count - 1 - (i + offset) : i + offset;
        // The half samples at the middle of each target pixel. Four pixels from a length of 2 give
        // 0.25, 0.75, 1.25 and 1.75, so places 0, 0, 1, 1; two pixels from a length of 4 give
        // places 1 and 3.
        const double place = std::floor(start + (from + 0.5) * length / count);
        all[static_cast<std::size_t>(i)] = place >= 0 && place < limit ? static_cast<int>(place) : -1;
    }
    return all;
}

/// Takes part of a picture to the size of the target; the parts that the picture doesn't reach are left out
/// of `reached`.
QImage sized(const Source& source, const Target& target, const QRect& wanted, QRegion& reached) {
    // Callers must pass a `wanted` that isn't empty and lies within the target, since the offsets
    // are measured from the target's corner.
    const QRect& whole = target.pixels;
    const int offsetX = wanted.x() - whole.x(), offsetY = wanted.y() - whole.y();
    const auto columns = places(wanted.width(), offsetX, whole.width(), source.part.x(), source.part.width(),
                                target.mirrorX, source.picture.width());
    const auto rows = places(wanted.height(), offsetY, whole.height(), source.part.y(), source.part.height(),
                             target.mirrorY, source.picture.height());
    QImage result(wanted.size(), source.picture.format());
    // These start crossed over, so that left >= right means no column was found. Places run
    // steadily in one direction, so the columns inside the picture form one unbroken run from left
    // to right.
    int left = wanted.width(), right = 0, top = wanted.height(), bottom = 0;
    for (int x = 0; x < wanted.width(); ++x)
        if (columns[static_cast<std::size_t>(x)] >= 0) {
            left = std::min(left, x);
            right = x + 1;
        }
    for (int y = 0; y < wanted.height(); ++y) {
        const int row = rows[static_cast<std::size_t>(y)];
        // A skipped row stays unfilled in `result`. Callers may therefore use only the pixels
        // inside `reached`.
        if (row < 0 || left >= right) continue;
        top = std::min(top, y);
        bottom = y + 1;
        const auto* from = reinterpret_cast<const QRgb*>(source.picture.constScanLine(row));
        auto* to = reinterpret_cast<QRgb*>(result.scanLine(y));
        const int* column = columns.data();
        // True for neighbouring columns in rising order, such as 5, 6, 7, 8, where 8 - 5 = 3.
        // Mirrored ones give -3 and repeated or skipped ones another difference, so they go
        // through the loop below.
        if (column[right - 1] - column[left] == right - 1 - left) {
            std::memcpy(to + left, from + column[left],
                        static_cast<std::size_t>(right - left) * sizeof(QRgb));
            continue;
        }
        for (int x = left; x < right; ++x) to[x] = from[column[x]];
    }
    // In canvas pixels, not in those of `result`. If nothing was found the crossed-over bounds
    // would give negative sizes, which are raised to 0 to make the region empty.
    reached =
        QRect(wanted.x() + left, wanted.y() + top, std::max(right - left, 0), std::max(bottom - top, 0));
    return result;
}

void toTwoColours(QImage& picture, QRgb white) {
    // Into one-bit bitmaps: what has the background's colour becomes white, all else black.
    for (int y = 0; y < picture.height(); ++y) {
        // The top byte is masked off on both sides, so a differing alpha doesn't keep a pixel from
        // matching.
        auto* row = reinterpret_cast<QRgb*>(picture.scanLine(y));
        for (int x = 0; x < picture.width(); ++x)
            row[x] = (row[x] & 0xFFFFFF) == (white & 0xFFFFFF) ? 0xFFFFFFFF : 0xFF000000;
    }
}

/// The context's brush over an area, as pixels.
QImage patternOver(const Context& dc, const Drawing& drawing, const QRect& area) {
    QImage pattern(area.size(), QImage::Format_RGB32);
    // Black stands wherever the brush paints nothing, and over the whole image if there is no
    // brush.
    pattern.fill(0xFF000000);
    if (const auto brush = dc.paintBrush(*dc.state.brush)) {
        QPainter painter(&pattern);
        // The painter works in canvas coordinates here, with the area's corner moved to the
        // image's. The brush starts at the drawing's origin and not at the area, so patterns of
        // neighbouring areas join up.
        painter.translate(-area.topLeft());
        painter.setBrushOrigin(drawing.origin());
        painter.fillRect(area, *brush);
    }
    return pattern;
}

// A null image stands for an operand that the truth table doesn't use; combineRow then gets a null
// pointer for it.
const QRgb* rowOf(const QImage& image, int x, int y) {
    return image.isNull() ? nullptr : reinterpret_cast<const QRgb*>(image.constScanLine(y)) + x;
}

// `source` and the pattern both begin at the corner of `area`, while the parts are in canvas
// pixels, hence the subtractions. Only pixels both inside the clip and reached by the source are
// touched.
void combineInto(Context& dc, Drawing& drawing, const QRect& area, const QRegion& reached,
                 const QImage& source, std::uint8_t table) {
    const QRegion parts = drawing.clip() & reached;
    const QImage pattern = usesPattern(table) ? patternOver(dc, drawing, area) : QImage();
    QImage& canvas = *drawing.image();
    for (const QRect& part : parts)
        for (int y = part.top(); y <= part.bottom(); ++y)
            combineRow(table, reinterpret_cast<QRgb*>(canvas.scanLine(y)) + part.x(),
                       rowOf(source, part.x() - area.x(), y - area.y()),
                       rowOf(pattern, part.x() - area.x(), y - area.y()), part.width());
}

/// Where pixels can't be read back (a document's page, a turned picture) operations are painted so that masks
/// and the pictures belonging to them come out right: what leaves the ground as it is is left out.
QImage forPainting(const Context& dc, const Drawing& drawing, const Source& source, std::uint8_t table) {
    // Has no alpha bits, so masking with it leaves the bare colour and its complement 0xFF000000
    // makes a pixel opaque.
    constexpr QRgb kWhite = 0xFFFFFF;
    QImage picture = source.picture.convertToFormat(QImage::Format_ARGB32);
    if (table == kCopy) return picture;
    const QImage pattern = usesPattern(table) ? patternOver(dc, drawing, picture.rect()) : QImage();
    const auto width = static_cast<std::size_t>(picture.width());
    std::vector<QRgb> onBlack(width), onWhite(width);
    for (int y = 0; y < picture.height(); ++y) {
        auto* row = reinterpret_cast<QRgb*>(picture.scanLine(y));
        // The operation is tried on a black and on a white ground. Both rows need refilling each
        // time, because combineRow writes its results into them.
        std::ranges::fill(onBlack, 0);
        std::ranges::fill(onWhite, kWhite);
        combineRow(table, onBlack.data(), row, rowOf(pattern, 0, y), picture.width());
        combineRow(table, onWhite.data(), row, rowOf(pattern, 0, y), picture.width());
        for (std::size_t x = 0; x < width; ++x) {
            const QRgb black = onBlack[x] & kWhite, white = onWhite[x] & kWhite;
            // Black staying black and white staying white means the ground shows through, so the
            // pixel becomes transparent. With SRCAND a white mask pixel gives 0 and white, hence
            // transparent; a black one gives 0 twice, hence opaque black. A mask's colour shows
            // only in the result on white, so that one is taken there; other tables take the
            // result on black.
            row[x] = black == 0 && white == kWhite ? 0 : (table == kMask ? white : black) | ~kWhite;
        }
    }
    return picture;
}

void paintPicture(Context& dc, Drawing& drawing, const RECT& area, const Source& source,
                  const QImage& picture) {
    QPainter& painter = drawing.painter();
    painter.save();
    QRectF to(QPointF(area.left, area.top), QPointF(area.right, area.bottom));
    // Has to be worked out before `to` is normalised below, which loses the signs.
    bool mirrorX = (source.part.width() < 0) != (to.width() < 0),
         mirrorY = (source.part.height() < 0) != (to.height() < 0);
    if (dc.upright()) {
        // Whole pixels: pages often come in strips, which must leave no seams.
        const Target target = targetOf(dc, drawing, area, source.part);
        to = target.pixels;
        mirrorX = target.mirrorX;
        mirrorY = target.mirrorY;
    } else {
        // `to` stays in logical units here, and the painter's transformation does the turning. In
        // the upright case it is already in canvas pixels.
        painter.setTransform(dc.toDevice() *
                             QTransform::fromTranslate(drawing.origin().x(), drawing.origin().y()));
        to = to.normalized();
    }
    // Scaling by -1 about the centre maps the rectangle onto itself, so the picture is reversed
    // without moving.
    if (mirrorX || mirrorY) {
        painter.translate(to.center());
        painter.scale(mirrorX ? -1 : 1, mirrorY ? -1 : 1);
        painter.translate(-to.center());
    }
    drawing.pictures().paint(painter, to, dc.paintPicture(dc.device->photo(picture)),
                             source.part.normalized());
    painter.restore();
}

/// Brings the picture to the size of its place, where left-out pixels would show, or repeated ones.
void resample(Source& source, const QSize& size, bool copied) {
    constexpr int kLargest = 8192;
    // Only the part within the picture can be scaled. If nothing is left of it, the source stays
    // as it was.
    const QRect part = pixelsWithin(source.part.normalized()) & source.picture.rect();
    if (part.isEmpty() || size.isEmpty()) return;
    // Enlarging is for copied pixels only, and up to kLargest a side. Beyond that the picture
    // keeps at most its own size, and `sized` repeats pixels instead.
    const bool isLarger = copied && (size.width() > part.width() || size.height() > part.height()) &&
                          size.width() <= kLargest && size.height() <= kLargest;
    // Painting makes a picture a little smaller by itself; of copied pixels some would be lost.
    if (!copied && size.width() * 3 > part.width() * 2 && size.height() * 3 > part.height() * 2) return;
    // Bounded side by side: a part of 100 x 100 going to 300 x 20 becomes 100 x 20, so only the
    // height is averaged.
    const QSize fitting = isLarger ? size : size.boundedTo(part.size());
    const auto format = source.picture.format();
    // Smooth scaling may hand back another format, so the former one is restored for the code that
    // reads the rows.
    source.picture = source.picture.copy(part)
                         .scaled(fitting, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                         .convertToFormat(format);
    // The scaled part is now the whole picture, so its place starts anew, with the directions
    // kept: a width of -200 scaled to 50 becomes x = 50 with a width of -50. Mirror flags worked
    // out earlier thus stay valid.
    source.part =
        QRectF(source.part.width() < 0 ? fitting.width() : 0, source.part.height() < 0 ? fitting.height() : 0,
               std::copysign(fitting.width(), source.part.width()),
               std::copysign(fitting.height(), source.part.height()));
}

/// A pattern over a turned area, or on a document's page. There, what would need to know what is below it is
/// left out.
void paintPattern(Context& dc, Drawing& drawing, const RECT& area, std::uint8_t table) {
    constexpr std::uint8_t kBlack = 0x00, kWhite = 0xFF;
    if (usesDestination(table) && !drawing.image()) return;
    QPainterPath path;
    path.addRect(QRectF(QPointF(area.left, area.top), QPointF(area.right, area.bottom)).normalized());
    Brush plain;
    // Used for tables without a pattern: white for 0xFF, black for the rest.
    plain.colour = table == kWhite ? RGB(255, 255, 255) : RGB(0, 0, 0);
    const bool copies = table == kBlack || table == kWhite;
    // The context's operation is replaced just while the figure is filled and put back afterwards,
    // so nothing may return in between.
    const int operation = std::exchange(dc.state.operation, copies ? R2_COPYPEN : penOperation(table));
    fillFigure(dc, drawing, dc.toDevice().map(path), usesPattern(table) ? *dc.state.brush : plain);
    dc.state.operation = operation;
}

}  // namespace

// Having nothing to draw counts as success: no drawing, a hollow brush or an area outside the clip
// all return true.
bool transfer(Context& dc, const RECT& area, const Source& source, DWORD operation) {
    if (dc.recorder) {
        usesSource(truthTable(operation)) ? dc.recorder->picture(area, source, operation)
                                          : dc.recorder->pattern(area, operation);
        return true;
    }
    Drawing drawing(dc);
    if (!drawing) return true;
    const std::uint8_t table = truthTable(operation);
    Source from = source;
    // One-bit pixels take on the target's text and background colours, unless the target is
    // one-bit too; then they pass through as they are.
    if (from.monochrome && !(dc.state.bitmap && dc.state.bitmap->monochrome()))
        from.picture =
            colouredCopy(from.picture, dc.pixelFor(dc.state.textColour), dc.pixelFor(dc.state.backColour))
                .convertToFormat(QImage::Format_RGB32);
    const auto brush = usesPattern(table) ? dc.paintBrush(*dc.state.brush) : std::nullopt;
    if (usesPattern(table) && !brush) return true;  // a hollow one leaves everything as it is
    // Without readable pixels, or with a turned mapping, rows can't be combined in place, so the
    // painter takes over.
    if (!drawing.image() || !dc.upright()) {
        if (usesSource(table))
            paintPicture(dc, drawing, area, from, forPainting(dc, drawing, from, table));
        else
            paintPattern(dc, drawing, area, table);
        return true;
    }
    const Target target = targetOf(dc, drawing, area, from.part);
    // Cutting to the clip's bounds first keeps the work small when a huge area is only partly
    // visible.
    const QRect wanted = target.pixels & drawing.clip().boundingRect();
    if (wanted.isEmpty()) return true;
    constexpr std::uint8_t kPattern = 0xF0;
    if (table == kPattern) {
        drawing.painter().fillRect(target.pixels, *brush);
        return true;
    }
    // Stands as it is for tables without a source; `sized` narrows it to what the picture covers.
    QRegion reached = wanted;
    QImage pixels;
    if (usesSource(table)) {
        const bool stretches = target.pixels.size() != pixelsWithin(from.part.normalized()).size();
        // Averaging brings in colours that the picture didn't have. That suits a plain copy, but
        // would spoil masks and other operands combined bit by bit, so those keep picking single
        // pixels.
        if (stretches && table == kCopy && !from.monochrome &&
            (dc.smooth || dc.state.stretchMode == HALFTONE)) {
            resample(from, target.pixels.size(), !dc.smooth);
            if (dc.smooth) {
                paintPicture(dc, drawing, area, from, from.picture);
                return true;
            }
        }
        pixels = sized(from, target, wanted, reached);
        // Asks `source` and not `from`: a one-bit source is already in two colours and needs no
        // comparison with the background.
        if (dc.state.bitmap && dc.state.bitmap->monochrome() && !source.monochrome)
            toTwoColours(pixels, source.white);
    }
    combineInto(dc, drawing, wanted, reached, pixels, table);
    return true;
}

// Lays a picture over the canvas by its alpha, with no truth table. The picture has to come with
// its transparency already worked out, as withoutColour and withAlpha do.
bool blend(Context& dc, const RECT& area, const Source& source) {
    if (dc.recorder) {
        dc.recorder->blended(area, source);
        return true;
    }
    Drawing drawing(dc);
    if (!drawing) return true;
    if (!drawing.image() || !dc.upright() || dc.smooth) {
        Source from = source;
        // The size in pixels is known only for an upright mapping; elsewhere the painter scales
        // the picture by itself.
        if (drawing.image() && dc.upright()) resample(from, dc.mapRect(area).size(), false);
        paintPicture(dc, drawing, area, from, from.picture);
        return true;
    }
    const Target target = targetOf(dc, drawing, area, source.part);
    const QRect wanted = target.pixels & drawing.clip().boundingRect();
    if (wanted.isEmpty()) return true;
    QRegion reached;
    const QImage pixels = sized(source, target, wanted, reached);
    QPainter& painter = drawing.painter();
    // `part` is in canvas pixels and `pixels` starts at the corner of `wanted`, so the same
    // rectangle is moved back to find its pixels.
    for (const QRect& part : reached)
        painter.drawImage(part.topLeft(), pixels, part.translated(-wanted.topLeft()));
    return true;
}

// Compares without the top byte. Opaque pixels need no multiplying, as an alpha of 255 leaves
// colours unchanged, and 0 is fully transparent in the premultiplied format.
QImage withoutColour(const QImage& picture, COLORREF colour) {
    const QRgb away = pixelOf(colour) & 0xFFFFFF;
    QImage shaped(picture.size(), QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < shaped.height(); ++y) {
        const auto* from = reinterpret_cast<const QRgb*>(picture.constScanLine(y));
        auto* to = reinterpret_cast<QRgb*>(shaped.scanLine(y));
        for (int x = 0; x < shaped.width(); ++x)
            to[x] = (from[x] & 0xFFFFFF) == away ? 0 : from[x] | 0xFF000000;
    }
    return shaped;
}

// Chooses between the picture's own alpha and the mask for the whole picture at once. A single
// alpha other than 0 or 255 makes the mask ignored; with only those two values the top byte may
// just be unused, so the mask decides. Pixels beyond a smaller mask stay opaque.
QImage withMask(const QImage& colours, const QImage& mask, bool mayHaveAlpha) {
    QImage result(colours.size(), QImage::Format_ARGB32);
    bool alpha = false;
    for (int y = 0; mayHaveAlpha && !alpha && y < colours.height(); ++y) {
        const auto* row = reinterpret_cast<const QRgb*>(colours.constScanLine(y));
        alpha = std::any_of(row, row + colours.width(),
                            [](QRgb pixel) { return qAlpha(pixel) != 0 && qAlpha(pixel) != 255; });
    }
    for (int y = 0; y < colours.height(); ++y) {
        const auto* from = reinterpret_cast<const QRgb*>(colours.constScanLine(y));
        const auto* away = y < mask.height() ? reinterpret_cast<const QRgb*>(mask.constScanLine(y)) : nullptr;
        auto* to = reinterpret_cast<QRgb*>(result.scanLine(y));
        for (int x = 0; x < colours.width(); ++x) {
            const bool gone = away && x < mask.width() && (away[x] & 0xFFFFFF);
            to[x] = alpha ? from[x] : gone ? 0 : from[x] | 0xFF000000;
        }
    }
    return result.convertToFormat(QImage::Format_ARGB32_Premultiplied);
}

// Scales colours and alpha alike by the constant, so no colour exceeds its alpha. With own alpha,
// a red of 200 at alpha 128 is first cut to 128; a constant of 128 then makes both 128 * 128 / 255
// = 64. Without it, alpha counts as 255, giving red 100 and alpha 128.
QImage withAlpha(const QImage& picture, BLENDFUNCTION function) {
    QImage result(picture.size(), QImage::Format_ARGB32_Premultiplied);
    const int constant = function.SourceConstantAlpha;
    const bool own = function.AlphaFormat & AC_SRC_ALPHA;
    for (int y = 0; y < picture.height(); ++y) {
        const auto* from = reinterpret_cast<const QRgb*>(picture.constScanLine(y));
        auto* to = reinterpret_cast<QRgb*>(result.scanLine(y));
        for (int x = 0; x < picture.width(); ++x) {
            const QRgb pixel = own ? from[x] : from[x] | 0xFF000000;
            // The colours come multiplied with their alpha already; more than that would overflow.
            const int alpha = qAlpha(pixel);
            to[x] = qRgba(std::min(qRed(pixel), alpha) * constant / 255,
                          std::min(qGreen(pixel), alpha) * constant / 255,
                          std::min(qBlue(pixel), alpha) * constant / 255, alpha * constant / 255);
        }
    }
    return result;
}

// Returns the height of the whole DIB, not the number of rows drawn, and 0 if the pixels can't be
// read.
int stretchPicture(Context& dc, const RECT& area, const QRect& part, const DibFormat& format,
                   std::span<const BYTE> bits, DWORD operation) {
    Source source;
    source.picture = readDibPixels(format, bits);
    if (source.picture.isNull()) return 0;
    // In bottom-up DIBs the part's y counts from the lower edge: with a height of 100, y = 10 and
    // 20 rows, the part begins at row 70 from the top.
    const int top = format.topDown ? part.y() : format.height - part.y() - part.height();
    source.part = QRectF(part.x(), top, part.width(), part.height());
    return transfer(dc, area, source, operation) ? format.height : 0;
}

// Takes a copy of the pixels under a logical rectangle, or nothing where the context has no
// readable ones. The part may reach beyond the picture, and it carries the reading direction in
// its signs.
std::optional<Source> sourceOf(Context& context, int x, int y, int width, int height) {
    Drawing drawing(context);
    QImage* const pixels = drawing.image();
    if (!pixels) return std::nullopt;
    const QRectF mapped =
        context.toDevice().mapRect(QRectF(x, y, width, height).normalized()).translated(drawing.origin());
    // One pixel more on each side, where the part ends between pixels.
    const int shift = context.state.layout & LAYOUT_RTL ? 1 : 0;
    const QRect needed = pixelsAround(mapped.translated(shift, 0)) & pixels->rect();
    Source source;
    // Relative to the copied piece, so the shift has to enter here just as it does in `needed`. A
    // part starting 5 pixels left of the canvas gets x = -5, and `places` then gives -1 for those
    // columns.
    source.part = mapped.translated(shift - needed.x(), -needed.y());
    // A reversed part starts at its far edge with a negative width. A target that runs backwards
    // as well cancels this in targetOf, so copying between two mirrored contexts keeps the picture
    // as it is.
    if ((width < 0) != backwards(context))
        source.part =
            QRectF(source.part.right(), source.part.y(), -source.part.width(), source.part.height());
    if ((height < 0) != (context.toDevice().m22() < 0))
        source.part =
            QRectF(source.part.x(), source.part.bottom(), source.part.width(), -source.part.height());
    // A copy of its own, so a context can be transferred onto itself with overlapping areas
    // without reading pixels that were just written.
    source.picture = pixels->copy(needed);
    source.monochrome = context.state.bitmap && context.state.bitmap->monochrome();
    source.white = pixelOf(context.state.backColour);
    return source;
}

}  // namespace platform::draw

using namespace platform::draw;

namespace {

// Keeps negative sizes as right < left or bottom < top, which targetOf reads as mirroring.
RECT boxOf(int x, int y, int width, int height) {
    return {x, y, x + width, y + height};
}

}  // namespace

// The same size on both sides means no stretching in like mappings, and a negative size reverses
// both sides and so cancels out.
BOOL BitBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
            DWORD operation) {
    return StretchBlt(target, x, y, width, height, source, sourceX, sourceY, width, height, operation);
}

BOOL StretchBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
                int sourceWidth, int sourceHeight, DWORD operation) {
    // Comes before the lookup of the contexts, so `source` may be null for operations that don't
    // read it.
    if (!usesSource(truthTable(operation))) return PatBlt(target, x, y, width, height, operation);
    const auto dc = contextOf(target), from = contextOf(source);
    if (!dc || !from) return FALSE;
    const auto pixels = sourceOf(*from, sourceX, sourceY, sourceWidth, sourceHeight);
    if (!pixels) return FALSE;
    return transfer(*dc, boxOf(x, y, width, height), *pixels, operation);
}

BOOL PatBlt(HDC context, int x, int y, int width, int height, DWORD operation) {
    const auto dc = contextOf(context);
    // Operations that need a source are refused, so the empty Source passed on is never read for
    // pixels.
    if (!dc || usesSource(truthTable(operation))) return FALSE;
    return transfer(*dc, boxOf(x, y, width, height), {}, operation);
}

// Returns the former mode, with 0 for failure, which lies below the lowest mode accepted. Of the
// modes, only HALFTONE changes how `transfer` scales.
int SetStretchBltMode(HDC context, int mode) {
    const auto dc = contextOf(context);
    if (!dc || mode < STRETCH_ANDSCANS || mode > HALFTONE) return 0;
    dc->record(Emr::SetStretchBltMode, {mode});
    return std::exchange(dc->state.stretchMode, mode);
}

int StretchDIBits(HDC context, int x, int y, int width, int height, int sourceX, int sourceY, int sourceWidth,
                  int sourceHeight, LPCVOID bits, const BITMAPINFO* information, UINT usage,
                  DWORD operation) {
    const auto dc = contextOf(context);
    if (!dc) return 0;
    if (!usesSource(truthTable(operation))) return PatBlt(context, x, y, width, height, operation);
    const auto format = readDibFormat(information, usage, dc->state.palette->entries);
    if (!format || !bits) return 0;
    const bool runs = format->packed();
    // The length of packed rows depends on their content, so it has to come from the header; for
    // others it follows from the format. The caller's `bits` must hold at least that many bytes.
    const std::size_t bytes = runs ? information->bmiHeader.biSizeImage : format->imageBytes();
    return stretchPicture(*dc, boxOf(x, y, width, height), {sourceX, sourceY, sourceWidth, sourceHeight},
                          *format, {static_cast<const BYTE*>(bits), bytes}, operation);
}

BOOL TransparentBlt(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
                    int sourceWidth, int sourceHeight, UINT transparentColour) {
    const auto dc = contextOf(target), from = contextOf(source);
    // Negative sizes are refused here, so any mirroring comes from the contexts' mappings alone.
    if (!dc || !from || width <= 0 || height <= 0 || sourceWidth <= 0 || sourceHeight <= 0) return FALSE;
    auto pixels = sourceOf(*from, sourceX, sourceY, sourceWidth, sourceHeight);
    if (!pixels) return FALSE;
    pixels->picture = withoutColour(pixels->picture, transparentColour);
    return blend(*dc, boxOf(x, y, width, height), *pixels);
}

BOOL AlphaBlend(HDC target, int x, int y, int width, int height, HDC source, int sourceX, int sourceY,
                int sourceWidth, int sourceHeight, BLENDFUNCTION function) {
    const auto dc = contextOf(target), from = contextOf(source);
    // Sizes of zero are let through, unlike in TransparentBlt.
    if (!dc || !from || function.BlendOp != AC_SRC_OVER || width < 0 || height < 0 || sourceWidth < 0 ||
        sourceHeight < 0)
        return FALSE;
    auto pixels = sourceOf(*from, sourceX, sourceY, sourceWidth, sourceHeight);
    if (!pixels) return FALSE;
    pixels->picture = withAlpha(pixels->picture, function);
    return blend(*dc, boxOf(x, y, width, height), *pixels);
}
