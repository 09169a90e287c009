// A device context: what it paints on, its current objects and modes, and where its coordinates lie.
#pragma once

#include <algorithm>
#include <cmath>
#include <optional>

#include <QPainterPath>
#include <QTransform>

#include "draw/bitmap.h"
#include "draw/canvas.h"
#include "draw/device.h"
#include "draw/recorder.h"

namespace platform::draw {

/// What SaveDC keeps.
struct State {
    std::shared_ptr<Pen> pen;
    std::shared_ptr<Brush> brush;
    std::shared_ptr<Font> font;
    std::shared_ptr<Palette> palette;
    std::shared_ptr<Bitmap> bitmap;  // of a memory context

    COLORREF textColour = RGB(0, 0, 0);
    COLORREF backColour = RGB(255, 255, 255);
    COLORREF penColour = RGB(0, 0, 0);          // of DC_PEN
    COLORREF brushColour = RGB(255, 255, 255);  // of DC_BRUSH
    int backMode = OPAQUE;
    UINT textAlign = TA_LEFT | TA_TOP;
    int fillMode = ALTERNATE;
    int operation = R2_COPYPEN;
    int stretchMode = STRETCH_ANDSCANS;
    int arcDirection = AD_COUNTERCLOCKWISE;
    float miterLimit = 10;
    POINT position = {};
    POINT brushOrigin = {};

    int graphicsMode = GM_COMPATIBLE;
    int mapMode = MM_TEXT;
    DWORD layout = 0;
    XFORM world = {1, 0, 0, 1, 0, 0};
    POINT windowOrigin = {};
    SIZE windowExtent = {1, 1};
    POINT viewportOrigin = {};
    SIZE viewportExtent = {1, 1};

    std::optional<QRegion> clip;   // device coordinates
    std::optional<QRegion> limit;  // what clipping can't widen again: a metafile's frame

    // While a metafile plays: from the device that it was made for to this one.
    std::optional<QTransform> outer;
    DeviceExtent reference;
    bool plainText = false;  // letters keep their shape, whatever the units are
};

class Context : public Object {
public:
    explicit Context(std::shared_ptr<Device> device);
    ~Context() override;

    std::shared_ptr<Device> device;
    State state;
    std::vector<State> saved;
    std::unique_ptr<Recorder> recorder;  // of a metafile's context
    bool cancelled = false;

    // Edges are smoothed on paper and when metafiles are played; windows keep exact pixels.
    bool smooth = false;

    // Between BeginPath and EndPath figures are gathered here, in device coordinates.
    bool gathering = false;
    QPainterPath path;
    bool figureClosed = false;  // the next line starts a figure of its own

    HDC handle = nullptr;
    HGDIOBJ firstBitmap = nullptr;  // a memory context comes with one of a single pixel, and takes it along

    /// The measures that map modes refer to.
    DeviceExtent extent() const;

    bool inMemory() const { return memory_; }
    void selectBitmap(std::shared_ptr<Bitmap> bitmap);

    /// Logical to device coordinates, and its parts: the world's turning and the page's scale.
    const QTransform& toDevice() const;
    void transformChanged() { transformKnown_ = false; }
    QPointF map(int x, int y) const;
    /// The device pixels of a rectangle whose right and bottom edge are outside; corners in any order.
    bool mirrored() const { return (state.layout & LAYOUT_RTL) && !state.outer; }
    QRect mapRect(const RECT& area) const;
    /// Whether upright rectangles stay upright.
    bool upright() const { return toDevice().type() <= QTransform::TxScale; }
    /// How many device pixels one logical unit is high and wide.
    double scaleX() const;
    double scaleY() const;

    /// One-bit bitmaps know black and white only.
    QRgb pixelFor(COLORREF colour) const;
    /// The same, and pictures, as the device shows them.
    QColor paintColour(COLORREF colour) const;
    QImage paintPicture(const QImage& picture) const;
    COLORREF penColour() const { return state.pen->followsContext ? state.penColour : state.pen->colour; }
    COLORREF brushColour(const Brush& brush) const {
        return brush.followsContext ? state.brushColour : brush.colour;
    }
    /// The brush as the canvas paints it; nothing for a hollow one.
    std::optional<QBrush> paintBrush(const Brush& brush) const;

    void record(Emr type, std::initializer_list<std::int64_t> values) {
        if (recorder) recorder->write(type, values);
    }
    /// Figures in a box, and lines: they widen the picture's bounds.
    void recordBox(Emr type, RECT box, std::initializer_list<std::int64_t> more = {});
    void recordLine(POINT from, POINT to);

private:
    bool memory_ = false;
    mutable bool transformKnown_ = false;
    mutable QTransform toDevice_;
};

std::shared_ptr<Context> contextOf(HDC context);
/// Puts an object in the place of the current one of its kind and gives the old one's handle.
HGDIOBJ select(Context& context, std::shared_ptr<GraphicsObject> object);
/// A whole pixel, for numbers that may come from damaged files.
inline int pixelAt(double value) {
    return qRound(std::clamp(value, -268435456.0, 268435456.0));
}
/// All pixels that an area touches.
inline QRect pixelsAround(const QRectF& area) {
    const int left = pixelAt(std::floor(area.left())), top = pixelAt(std::floor(area.top()));
    return QRect(left, top, pixelAt(std::ceil(area.right())) - left, pixelAt(std::ceil(area.bottom())) - top);
}
/// The pixels whose middle lies inside.
inline QRect pixelsWithin(const QRectF& area) {
    const int left = pixelAt(area.left()), top = pixelAt(area.top());
    return QRect(left, top, pixelAt(area.right()) - left, pixelAt(area.bottom()) - top);
}
HDC open(std::shared_ptr<Context> context);

/// One drawing operation: holds the canvas, with the context's clipping. Coordinates are the canvas's.
class Drawing {
public:
    explicit Drawing(Context& context);
    ~Drawing();
    Drawing(const Drawing&) = delete;
    Drawing& operator=(const Drawing&) = delete;

    /// False: there is nothing to draw on, or nothing of it can be seen.
    explicit operator bool() const { return painting_.has_value() && !clip_.isEmpty(); }
    /// A painter without transform, pen and brush.
    QPainter& painter();
    PaperPictures& pictures() { return painting_->pictures(); }
    QImage* image() const { return painting_ ? painting_->image() : nullptr; }
    QPoint origin() const { return origin_; }
    const QRegion& clip() const { return clip_; }

    /// Paints directly, or lets the context's raster operation combine what `paint` leaves on an empty sheet
    /// with the canvas. `area` holds everything that gets painted.
    void combine(const QRect& area, const std::function<void(QPainter&)>& paint);

private:
    Context& context_;
    std::optional<Painting> painting_;
    QPoint origin_;
    QRegion clip_;
    bool prepared_ = false;
};

}  // namespace platform::draw
