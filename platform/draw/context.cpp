/*
 * Turns a context's state into what the canvas needs: logical points become device pixels, and
 * COLORREFs and brushes become colours and QBrushes as the device shows them. toDevice()
 * multiplies the world, page, layout and metafile transforms and keeps the product until
 * transformChanged(); map, mapRect and the scales all read from it. A Drawing holds the canvas for
 * one operation: it works out the clipping when it is made, and sets up the shared painter when
 * painter() is first called. Its combine() applies raster operations pixel by pixel where the
 * canvas has pixels. A selected bitmap is taken from memory before painting starts and put back
 * after it ends.
 */
#include "draw/context.h"

#include <cmath>

#include <QtMath>

#include "draw/raster.h"
#include "draw/screen.h"

namespace platform::draw {
namespace {

/// The bitmap selected into a memory context; otherwise it is like the device it was made for.
class MemoryDevice : public Device {
public:
    MemoryDevice(std::shared_ptr<Bitmap> bitmap, std::shared_ptr<Device> reference)
        : bitmap_(std::move(bitmap)), reference_(std::move(reference)) {}

    QPaintDevice* canvas() override { return &bitmap_->image(); }
    int capability(int index) const override {
        return reference_ ? reference_->capability(index) : screenCapability(index);
    }

private:
    std::shared_ptr<Bitmap> bitmap_;
    std::shared_ptr<Device> reference_;
};

// qGray weighs green most and blue least, so pure red (87) turns black and yellow (215) turns
// white.
QRgb nearestOfTwo(QRgb pixel) {
    return qGray(pixel) >= 128 ? 0xFFFFFFFF : 0xFF000000;
}

/// Eight by eight pixels; the marks of HS_HORIZONTAL to HS_DIAGCROSS.
QImage hatchTile(int hatch, QRgb line, QRgb ground) {
    // The values are stored as they are, so they must fit the premultiplied format: paintBrush
    // passes opaque colours, or 0 for a clear ground.
    QImage tile(8, 8, QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < 8; ++y)
        for (int x = 0; x < 8; ++x) {
            // Rows count downwards, so x == y falls to the right. Both diagonals run from corner
            // to corner and continue without a gap in the next tile.
            const bool level = y == 3, upright = x == 3, falling = x == y, rising = x == 7 - y;
            const bool marks[] = {level, upright, falling, rising, level || upright, falling || rising};
            // The clamp keeps the index inside marks: a hatch of 9 is drawn like 5.
            tile.setPixel(x, y, marks[std::clamp(hatch, 0, 5)] ? line : ground);
        }
    return tile;
}

// Without a canvas, as between a printer's pages, HORZRES stands in, so that a mirrored context
// can still convert coordinates.
int layoutWidth(Device& device) {
    if (const int width = device.width()) return width;
    const QPaintDevice* const canvas = device.canvas();
    return canvas ? canvas->width() - device.origin().x() : device.capability(HORZRES);
}

}  // namespace

// The stock objects make sure that a new context has a pen, brush, font and palette: penColour()
// and pixelFor() use them without asking for null.
Context::Context(std::shared_ptr<Device> on) : device(std::move(on)) {
    state.pen = stockObject<Pen>(BLACK_PEN);
    state.brush = stockObject<Brush>(WHITE_BRUSH);
    state.font = stockObject<Font>(SYSTEM_FONT);
    state.palette = stockObject<Palette>(DEFAULT_PALETTE);
    smooth = device && device->capability(TECHNOLOGY) == DT_RASPRINTER;
}

// The bitmap may outlive the context, so its plain pointer back must be cleared. The handle of the
// first bitmap was opened for this context alone and goes with it.
Context::~Context() {
    if (state.bitmap) state.bitmap->selectedIn = nullptr;
    if (firstBitmap) removeObject(reinterpret_cast<std::uintptr_t>(firstBitmap));
}

// The bitmap must not be null. The old one is let go before the new one is claimed, so selecting
// the same bitmap again still leaves selectedIn pointing here.
void Context::selectBitmap(std::shared_ptr<Bitmap> bitmap) {
    if (state.bitmap) state.bitmap->selectedIn = nullptr;
    bitmap->selectedIn = this;
    auto reference = memory_ ? nullptr : device;
    device = std::make_shared<MemoryDevice>(bitmap, std::move(reference));
    state.bitmap = std::move(bitmap);
    memory_ = true;
    // The width that a right-to-left layout mirrors in depends on the canvas, which has just
    // changed.
    transformChanged();
}

// The product is kept, so whoever changes the world, origins, extents, layout, outer or device
// must call transformChanged(). Window extents must not be 0, since they divide here; setExtent
// refuses such values. With extents 1 to 2, window origin 10 and viewport origin 5, x = 20 gives
// 20 * 2 + (5 - 10 * 2) = 25.
const QTransform& Context::toDevice() const {
    if (transformKnown_) return toDevice_;
    const double sx = static_cast<double>(state.viewportExtent.cx) / state.windowExtent.cx;
    const double sy = static_cast<double>(state.viewportExtent.cy) / state.windowExtent.cy;
    const QTransform page(sx, 0, 0, sy, state.viewportOrigin.x - state.windowOrigin.x * sx,
                          state.viewportOrigin.y - state.windowOrigin.y * sy);
    const XFORM& w = state.world;
    // In Qt's products the left factor acts first: world, then page, then mirroring, then the way
    // from a metafile's device to this one.
    toDevice_ = QTransform(w.eM11, w.eM12, w.eM21, w.eM22, w.eDx, w.eDy) * page;
    // Pixel x goes to width - 1 - x: of 100 pixels, 0 becomes 99. A playing metafile mirrors in
    // the width of the device it was made for, before outer is applied.
    if (state.layout & LAYOUT_RTL)
        toDevice_ *=
            QTransform(-1, 0, 0, 1, (state.outer ? state.reference.pixels.cx : layoutWidth(*device)) - 1, 0);
    if (state.outer) toDevice_ *= *state.outer;
    transformKnown_ = true;
    return toDevice_;
}

QPointF Context::map(int x, int y) const {
    const QPointF point = toDevice().map(QPointF(x, y));
    // Whole pixels must be able to tell it, and the steps from one point to another.
    constexpr double kFarthest = 1 << 27;
    // Two clamped values differ by at most 2^28, which still fits an int and is just the limit of
    // pixelAt.
    return {std::clamp(point.x(), -kFarthest, kFarthest), std::clamp(point.y(), -kFarthest, kFarthest)};
}

// Sorting the mapped corners allows for negative extents and swapped edges. Mirrored in 100
// pixels, left 10 and right 20 map to 89 and 79; adding 1 gives pixels 80 to 89, the images of 19
// to 10.
QRect Context::mapRect(const RECT& area) const {
    const QPointF first = map(area.left, area.top), last = map(area.right, area.bottom);
    const int left = pixelAt(std::min(first.x(), last.x())), top = pixelAt(std::min(first.y(), last.y()));
    const int right = pixelAt(std::max(first.x(), last.x())), bottom = pixelAt(std::max(first.y(), last.y()));
    // Mirroring maps pixels to pixels; the edge that is outside changes its side.
    return QRect(left + (mirrored() ? 1 : 0), top, right - left, bottom - top);
}

DeviceExtent Context::extent() const {
    // Map modes set by a playing metafile must be measured by its own device; outer then fits the
    // result to this one.
    if (state.outer) return state.reference;
    return {{device->capability(HORZRES), device->capability(VERTRES)},
            {device->capability(HORZSIZE), device->capability(VERTSIZE)}};
}

// The length of the mapped unit step, so turning doesn't change it: a quarter turn has m11 = 0 and
// m12 = 1, which still gives 1.
double Context::scaleX() const {
    return std::hypot(toDevice().m11(), toDevice().m12());
}
double Context::scaleY() const {
    return std::hypot(toDevice().m21(), toDevice().m22());
}

// A high byte of 1 marks a palette index: 0x01000003 takes entry 3. Indices beyond the palette
// give black. The reduction to black and white comes last, so it covers palette colours too.
QRgb Context::pixelFor(COLORREF colour) const {
    QRgb pixel = pixelOf(colour);
    if ((colour >> 24) == 1) {  // a number in the palette
        const auto& entries = state.palette->entries;
        const std::size_t index = colour & 0xFFFF;
        pixel = index < entries.size()
                    ? qRgb(entries[index].peRed, entries[index].peGreen, entries[index].peBlue)
                    : 0xFF000000;
    }
    return state.bitmap && state.bitmap->monochrome() ? nearestOfTwo(pixel) : pixel;
}

QColor Context::paintColour(COLORREF colour) const {
    const ColourChange* const change = device->colours();
    return QColor::fromRgb(change ? (*change)(pixelFor(colour)) : pixelFor(colour));
}

QImage Context::paintPicture(const QImage& picture) const {
    const ColourChange* const change = device->colours();
    if (!change) return picture;
    constexpr QRgb kColour = 0xFFFFFF;
    QImage result = picture.convertToFormat(QImage::Format_ARGB32);
    // Neighbouring pixels often share a colour, so the last answer is kept and the change is
    // called only when the colour differs. It starts with black, to match last = 0.
    QRgb last = 0, changed = (*change)(0xFF000000);
    for (int y = 0; y < result.height(); ++y)
        for (QRgb& pixel : std::span(reinterpret_cast<QRgb*>(result.scanLine(y)),
                                     static_cast<std::size_t>(result.width()))) {
            if (const QRgb colour = pixel & kColour; colour != last) {
                last = colour;
                changed = (*change)(colour | ~kColour);
            }
            // Only the colour is exchanged: for 0x80112233 the change is asked about 0xFF112233,
            // and the alpha of 0x80 stays.
            pixel = (changed & kColour) | (pixel & ~kColour);
        }
    return result;
}

std::optional<QBrush> Context::paintBrush(const Brush& brush) const {
    if (brush.style == BS_NULL) return std::nullopt;
    const QColor colour = paintColour(brushColour(brush));
    if (brush.style == BS_SOLID) return QBrush(colour);
    QImage tile = paintPicture(brush.pattern);
    // Gaps between the marks are filled in OPAQUE mode and stay clear otherwise. Monochrome
    // patterns take the context's text and background colours at the time of painting.
    if (brush.style == BS_HATCHED)
        tile = hatchTile(brush.hatch, colour.rgb(),
                         state.backMode == OPAQUE ? paintColour(state.backColour).rgb() : 0);
    else if (brush.monochrome)
        tile = colouredCopy(brush.pattern, paintColour(state.textColour).rgb(),
                            paintColour(state.backColour).rgb());
    if (tile.isNull()) return std::nullopt;
    QBrush result(tile);
    QTransform place = QTransform::fromTranslate(state.brushOrigin.x, state.brushOrigin.y);
    // Patterns are made for the screen: on paper they would be too fine to see.
    const double enlarge = device->capability(LOGPIXELSX) / 96.0;
    // At 600 dots per inch the factor is 6.25 and a tile covers 50 pixels; at 144 it is 1.5 and
    // the tile keeps its size. The scale acts before the shift, so the brush origin isn't
    // enlarged.
    if (enlarge >= 2) place.scale(enlarge, enlarge);
    result.setTransform(place);
    return result;
}

// A cancelled context counts as missing, so calls that look it up here fail from then on. DeleteDC
// looks it up directly and can still end it.
std::shared_ptr<Context> contextOf(HDC context) {
    auto found = objectOf<Context>(context);
    return found && !found->cancelled ? found : nullptr;
}

HDC open(std::shared_ptr<Context> context) {
    // The pointer is moved away in the next line, so the context is reached through this
    // reference.
    Context& opened = *context;
    return opened.handle = handleFor<HDC>(std::move(context));
}

// Without a canvas the clipping stays empty and no painter is held, which makes the Drawing false.
Drawing::Drawing(Context& context) : context_(context) {
    QPaintDevice* const canvas = context.device->canvas();
    if (!canvas) return;
    if (context.state.bitmap) context.state.bitmap->takeFromMemory();
    painting_.emplace(canvas);
    origin_ = context.device->origin();
    // Some pages know their size only when they are finished.
    constexpr int kFarthest = 1 << 20;
    const double scale = canvas->devicePixelRatioF();
    // The painter counts in units of the canvas's scale: 1001 pixels at a scale of 2 make 501,
    // rounded up to keep the last column.
    clip_ = image() ? QRect(0, 0, qCeil(canvas->width() / scale), qCeil(canvas->height() / scale))
                    : QRect(-kFarthest, -kFarthest, 2 * kFarthest, 2 * kFarthest);
    // The visible region is in canvas pixels already; limit and clip are in device coordinates and
    // must be shifted by the origin.
    if (const QRegion visible = context.device->visible(); !visible.isEmpty()) clip_ &= visible;
    if (context.state.limit) clip_ &= context.state.limit->translated(origin_);
    if (context.state.clip) clip_ &= context.state.clip->translated(origin_);
}

Drawing::~Drawing() {
    // The painter has to let go before the bitmap's pixels are put back.
    painting_.reset();
    if (context_.state.bitmap) context_.state.bitmap->putIntoMemory();
}

// Call it only when there is a canvas. The painter is shared, so clipping, opacity and hints are
// set at the first call; pen and brush are cleared at each one, since the last user may have left
// some.
QPainter& Drawing::painter() {
    QPainter& painter = painting_->painter();
    if (!prepared_) {
        painter.setWorldTransform({});  // leaves the canvas's own scale
        // Documents write each clipping down, even if it is the one in force.
        if (!painter.hasClipping() || painter.clipRegion() != clip_) painter.setClipRegion(clip_);
        painter.setOpacity(1);
        painter.setBrushOrigin(origin_);
        // Smoothed edges would bring greys into a one-bit bitmap.
        const bool smooth =
            context_.smooth && !(context_.state.bitmap && context_.state.bitmap->monochrome());
        painter.setRenderHint(QPainter::Antialiasing, smooth);
        painter.setRenderHint(QPainter::SmoothPixmapTransform, smooth);
        prepared_ = true;
    }
    painter.setPen(Qt::NoPen);
    painter.setBrush(Qt::NoBrush);
    return painter;
}

void Drawing::combine(const QRect& area, const std::function<void(QPainter&)>& paint) {
    const int operation = context_.state.operation;
    QImage* const pixels = image();
    if (operation == R2_COPYPEN || !pixels) {
        // What is below can't be turned over on a document's page.
        if (operation != R2_NOP && operation != R2_NOT) paint(painter());
        return;
    }
    const QRect reach = area & clip_.boundingRect();
    if (reach.isEmpty()) return;
    QImage sheet(reach.size(), QImage::Format_ARGB32_Premultiplied);
    sheet.fill(0);
    {
        QPainter painter(&sheet);
        // Lets paint use canvas coordinates, although the sheet holds only the part within reach.
        painter.translate(-reach.topLeft());
        painter.setBrushOrigin(origin_);
        painter.setPen(Qt::NoPen);
        paint(painter);
    }
    const std::uint8_t table = truthTableOfPen(operation);
    // The rectangles of a region don't overlap, so no pixel is combined twice; with R2_XORPEN a
    // second time would undo the first.
    for (const QRect& part : clip_& reach)
        for (int y = part.top(); y <= part.bottom(); ++y) {
            // Shifted back by reach.left(), so that drawn and row take the same x.
            const auto* drawn =
                reinterpret_cast<const QRgb*>(sheet.constScanLine(y - reach.top())) - reach.left();
            auto* row = reinterpret_cast<QRgb*>(pixels->scanLine(y));
            for (int x = part.left(), end; x <= part.right(); x = end) {
                // Pixels count as painted from half coverage on: 127 leaves the canvas alone, 128
                // is combined. Alphas 0, 0, 255, 255, 0 from x = 10 make three runs, and only the
                // one of two pixels at 12 goes to combineRow.
                const bool covered = qAlpha(drawn[x]) >= 128;
                end = x + 1;
                while (end <= part.right() && (qAlpha(drawn[end]) >= 128) == covered) ++end;
                if (covered) combineRow(table, row + x, drawn + x, nullptr, end - x);
            }
        }
}

}  // namespace platform::draw
