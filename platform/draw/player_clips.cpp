// Records with regions: what is painted with them, and what they clip.
#include "draw/player.h"

#include <algorithm>
#include <utility>

#include "draw/figures.h"
#include "draw/regions.h"

namespace platform::draw {

// Reads a head of 32 bytes, whose third DWORD is the number of rectangles, and then the
// rectangles. Right and bottom lie outside a part: one from 10 to 20 becomes 10 pixels wide.
QRegion Player::regionAt(const Record& record, std::size_t offset, std::size_t bytes) const {
    constexpr std::size_t kHead = 32;
    if (bytes < kHead) throw Damaged{"its region has no head"};
    const auto count = record.at<DWORD>(offset + 8);
    // The subtraction can't wrap, because shorter data was refused above. With 64 bytes there is
    // room for two rectangles of 16 bytes; a count of 3 needs 48 and is refused.
    if (std::size_t{count} * sizeof(RECT) > bytes - kHead)
        throw Damaged{"its region has more parts than it holds"};
    QRegion region;
    for (const RECT& part : record.list<RECT>(offset + kHead, count)) {
        const int left = pixelAt(part.left), top = pixelAt(part.top);
        region += QRect(left, top, pixelAt(part.right) - left, pixelAt(part.bottom) - top);
    }
    return region;
}

void Player::regions(const Record& record) {
    const bool inverts = record.type() == Emr::InvertRegion, frames = record.type() == Emr::FrameRegion;
    // The region's size comes first after the box. FillRegion puts a brush number behind it,
    // FrameRegion a brush number and the frame's two measures, the others nothing, so the region's
    // data starts 8, 16 or 4 bytes in.
    const std::size_t start = record.type() == Emr::FillRegion ? kAfterBox + 8
                              : frames                         ? kAfterBox + 16
                                                               : kAfterBox + 4;
    QRegion region = regionAt(record, start, record.at<DWORD>(kAfterBox));
    QPainterPath path;
    path.addRegion(region);
    // The selected brush serves the types that name none. For the others the cast gives null when
    // the number holds no object or something that isn't a brush, and that ends as damage below.
    std::shared_ptr<Brush> brush = context_.state.brush;
    if (record.type() == Emr::FillRegion || frames)
        brush = std::dynamic_pointer_cast<Brush>(object(record.at<DWORD>(kAfterBox + 4)));
    if (!brush) throw Damaged{"it names no brush"};
    if (frames) {
        const double width = std::clamp<double>(record.number(kAfterBox + 8), 1, 1e6);
        // A stroke lies half on each side of the outline, so it is made twice as wide and then cut
        // to the region. A width of 3 gives a stroke of 6, of which the inner 3 remain. The mitred
        // joins keep corners square.
        path = QPainterPathStroker(QPen(Qt::black, 2 * width, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin))
                   .createStroke(path)
                   .intersected(path);
        // The recorder branch takes a region and not a path, so it too must get the frame instead
        // of the whole area.
        region = regionOf(path, ALTERNATE);
    }
    if (context_.recorder) {
        if (!inverts) context_.recorder->fillRegion(region, brush);  // what paper shows can't be inverted
        return;
    }
    Drawing drawing(context_);
    if (!drawing) return;
    // R2_NOT turns over what is there, whatever the brush. The exchange comes after the early
    // returns, so none of them leaves the changed operation behind; it is put back once the figure
    // is filled, or later records would invert too.
    const int operation =
        std::exchange(context_.state.operation, inverts ? R2_NOT : context_.state.operation);
    // Unlike the regions used for clipping, this one is in logical units and still has to be
    // mapped to the device.
    fillFigure(context_, drawing, context_.toDevice().map(path), *brush);
    context_.state.operation = operation;
}

void Player::clips(const Record& record) {
    State& state = context_.state;
    switch (record.type()) {
        case Emr::OffsetClip: {
            // Taking away the mapped origin leaves a distance without the mapping's own shift.
            // With a scale of 2 and a shift of 100, an offset of 5 maps to 110, less 100, which is
            // 10 pixels.
            const QPointF way =
                context_.map(record.number(kBody), record.number(kBody + 4)) - context_.map(0, 0);
            if (state.clip) state.clip->translate(pixelAt(way.x()), pixelAt(way.y()));
            break;
        }
        case Emr::SetMetaRegion:  // from now on nothing widens the clipping beyond this
            // The limit can only shrink: it takes in the present clip before that is reset.
            // Without a clip it stays as it was.
            if (state.clip) state.limit = state.limit ? *state.limit & *state.clip : *state.clip;
            state.clip.reset();
            break;
        case Emr::SelectClipRegion: {
            const auto bytes = record.at<DWORD>(kBody);
            const LONG mode = record.number(kBody + 4);
            if (mode < RGN_AND || mode > RGN_COPY) throw Damaged{"its mode can't be"};
            // No region data means no clip, whatever the mode; state.limit still holds.
            if (bytes == 0) {
                state.clip.reset();
                break;
            }
            // Clipping regions are in the recorded device's own pixels.
            QRegion region = regionAt(record, kBody + 8, bytes);
            // Up to a scaling, rectangles stay rectangles and can be mapped one by one. A turned
            // or sheared mapping needs the way over a path.
            if (state.outer->type() <= QTransform::TxScale) {
                QRegion placed;
                for (const QRect& part : region) placed += pixelsWithin(state.outer->mapRect(QRectF(part)));
                region = placed;
            } else {
                QPainterPath path;
                path.addRegion(region);
                region = regionOf(state.outer->map(path), ALTERNATE);
            }
            combineClip(context_, region, mode);
            break;
        }
        default: {
            const auto area = record.at<RECT>(kBody);
            const auto clip = record.type() == Emr::ExcludeClipRect ? ExcludeClipRect : IntersectClipRect;
            // A plain call on dc_ does the whole work here, so this returns instead of going on to
            // recordClip.
            clip(dc_, area.left, area.top, area.right, area.bottom);
            return;
        }
    }
    recordClip();
}

/// Clipping that no single call tells goes into a metafile as it came out.
void Player::recordClip() {
    if (!context_.recorder) return;
    const State& state = context_.state;
    // With both present, what counts is their overlap; with one, that one; with neither, the
    // recorder gets a null region. RGN_COPY makes the result replace the earlier clip instead of
    // adding to it.
    std::optional<QRegion> clip = state.clip ? state.clip : state.limit;
    if (state.clip && state.limit) clip = *state.clip & *state.limit;
    context_.recorder->selectClip(clip ? &*clip : nullptr, RGN_COPY);
}

}  // namespace platform::draw
