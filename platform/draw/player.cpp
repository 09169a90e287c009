/*
 * Plays an enhanced metafile into a rectangle of a device context. playMetafile holds one painter
 * and creates a Player, whose constructor gives the context a fresh state, scaled and limited by
 * what Shown reads from the header. play then walks through the records and looks up a handler for
 * each type in a sorted table; handlers such as modes repeat the record as an ordinary call on the
 * same context. A handler that throws Damaged gives up its own record, not the whole playing. The
 * destructor puts the caller's state back, so the context must outlive the Player.
 */
#include "draw/player.h"

#include <algorithm>

#include "draw/regions.h"
#include "kernel/text.h"

namespace platform::draw {
namespace {

// Both sizes are later divided by, so a header with zero or negative ones is read as 1, and huge
// ones are cut to a million.
DeviceExtent extentOf(const ENHMETAHEADER& header) {
    const auto atLeastOne = [](const SIZE& size) {
        return SIZE{std::clamp(size.cx, LONG{1}, LONG{1'000'000}),
                    std::clamp(size.cy, LONG{1}, LONG{1'000'000})};
    };
    return {atLeastOne(header.szlDevice), atLeastOne(header.szlMillimeters)};
}

/// What a metafile shows, in the recorded device's pixels.
struct Shown {
    QRectF frame;  // what fills the place where it is played
    QRectF whole;  // nothing appears beyond it
    bool upwards = false;

    explicit Shown(const ENHMETAHEADER& header) {
        const DeviceExtent device = extentOf(header);
        // The frame is told in hundredths of a millimetre. With 1920 pixels on 480 millimetres
        // perX is 0.04, so a frame 10000 units wide becomes 400 pixels.
        const double perX = device.pixels.cx / (device.millimetres.cx * 100.0),
                     perY = device.pixels.cy / (device.millimetres.cy * 100.0);
        const RECT &told = header.rclFrame, &bounds = header.rclBounds;
        // The sides are subtracted as doubles, because the difference of two extreme LONG values
        // would overflow.
        frame =
            QRectF(told.left * perX, told.top * perY, (static_cast<double>(told.right) - told.left) * perX,
                   (static_cast<double>(told.bottom) - told.top) * perY);
        // The bounds include their last pixel, hence the 1: from 0 to 99 is a width of 100. Bounds
        // whose right is one less than their left come out empty.
        QRectF drawn(bounds.left, bounds.top, static_cast<double>(bounds.right) - bounds.left + 1,
                     static_cast<double>(bounds.bottom) - bounds.top + 1);
        // Some programs leave the frame out, write nonsense there, or put it beside what they draw.
        constexpr double kHundredMetres = 10'000'000;
        // Dividing by the scale again gives hundredths of a millimetre, of which 10,000,000 are
        // 100 metres.
        const bool absurd = std::max(frame.width() / perX, frame.height() / perY) > kHundredMetres;
        const auto size = [](const QRectF& area) { return area.width() * area.height(); };
        // Less than a tenth of the smaller area is shared. For a frame of 100 by 100 and a drawing
        // of 50 by 50 that means an overlap below 250.
        const bool beside = !drawn.isEmpty() && size(frame & drawn) * 10 < std::min(size(frame), size(drawn));
        // Or they draw upwards from its upper edge, and count on a player that lets units run that way.
        const QRectF turned(drawn.x(), -drawn.bottom(), drawn.width(), drawn.height());
        // turned is the drawing mirrored at the line y = 0: what covers -100 to 0 then covers 0 to
        // 100. It counts as drawn upwards only if more than nine tenths of it then fall within the
        // frame.
        upwards = beside && size(frame & turned) * 10 > size(turned) * 9;
        if (upwards) drawn = turned;
        // An unusable frame gives way to the drawn bounds, and if those are empty too, to the
        // whole recorded device. The frame must end up with a positive size, since into divides by
        // it.
        if (frame.width() <= 0 || frame.height() <= 0 || absurd || (beside && !upwards)) frame = drawn;
        if (frame.width() <= 0 || frame.height() <= 0)
            frame = QRectF(0, 0, device.pixels.cx, device.pixels.cy);
        // Grounds are often filled far beyond the picture; labels may stick out of its frame.
        whole = drawn.isEmpty() ? frame : frame | drawn;
    }

    /// Into the rectangle that is to hold the frame.
    QTransform into(const RECT& area) const {
        const double sx = (static_cast<double>(area.right) - area.left) / frame.width(),
                     sy = (static_cast<double>(area.bottom) - area.top) / frame.height();
        // The offset brings the frame's corner to the area's. A frame from x = 10, 200 wide, put
        // into 50 to 450 has a scale of 2 and an offset of 30, so 10 lands on 50. An area with its
        // sides exchanged mirrors the picture.
        return {sx, 0, 0, sy, area.left - frame.x() * sx, area.top - frame.y() * sy};
    }
};

// The offset counts from the start of the metafile's data, header included.
void tell(const Record& record, std::size_t offset, const char* what) {
    const std::string text = "Metafile: record " + std::to_string(static_cast<DWORD>(record.type())) +
                             " at offset " + std::to_string(offset) + ": " + what + "\n";
    OutputDebugStringA(text.c_str());
}

}  // namespace

QSizeF inchesOf(const ENHMETAHEADER& header) {
    constexpr double kMillimetresPerInch = 25.4;
    const DeviceExtent device = extentOf(header);
    // Shown has scaled the frame with the same limited device sizes, so dividing by them here
    // gives its true measure back.
    const QSizeF pixels = Shown(header).frame.size();
    return {pixels.width() * device.millimetres.cx / device.pixels.cx / kMillimetresPerInch,
            pixels.height() * device.millimetres.cy / device.pixels.cy / kMillimetresPerInch};
}

// The caller's state, smoothing and number of saved states are copied before the body changes the
// context; the destructor relies on these three.
Player::Player(HDC handle, Context& context, const Metafile& metafile, const RECT& area)
    : dc_(handle),
      context_(context),
      metafile_(metafile),
      outside_(context.state),
      smoothOutside_(context.smooth),
      savedOutside_(context.saved.size()) {
    // At least one slot exists even if the header announces none. In metafiles index 0 stands for
    // the metafile itself.
    objects_.resize(std::max<std::size_t>(metafile.header.nHandles, 1));
    // A temporary context on the same device supplies the default state, so the caller's pens,
    // modes and mappings don't leak into the metafile. Only the bitmap is taken over.
    State fresh = Context(context.device).state;
    fresh.bitmap = outside_.bitmap;
    const Shown shown(metafile.header);
    // The recorded device's pixels go into the area first and then through the caller's own
    // mapping. toDevice has to be asked before the state is replaced below.
    fresh.outer = shown.into(area) * context.toDevice();
    fresh.reference = extentOf(metafile.header);
    fresh.graphicsMode = GM_ADVANCED;
    // The negative extent turns the vertical axis round for metafiles that are drawn upwards.
    if (shown.upwards) fresh.viewportExtent.cy = -1;
    // The fresh state knows nothing of the caller's limit and clip, so both are cut into the new
    // limit here; otherwise the metafile could paint beyond them.
    fresh.limit = regionOf(*fresh.outer, shown.whole);
    for (const auto& narrower : {outside_.limit, outside_.clip})
        if (narrower) *fresh.limit &= *narrower;
    context.state = std::move(fresh);
    context.smooth = true;
    context.transformChanged();
    if (context.recorder) context.recorder->beginPlaying();
    recordClip();
}

Player::~Player() {
    // States that the metafile saved and never restored are dropped. The handler for
    // RestoreContext never goes below this number, so nothing of the caller's is lost.
    context_.saved.resize(savedOutside_);
    context_.state = std::move(outside_);
    context_.smooth = smoothOutside_;
    // A metafile may end in the middle of a path; without this, later drawing by the caller would
    // still be gathered.
    context_.gathering = false;
    context_.path = {};
    // This has to follow the change of state, as it did in the constructor.
    context_.transformChanged();
    if (context_.recorder) context_.recorder->endPlaying();
}

// True only if the end record is reached and no handler found damage. A damaged record is left out
// and the rest still plays, but an impossible size ends the playing, since nothing tells where the
// next record begins.
bool Player::play() {
    const std::span<const BYTE> data = metafile_.data;
    // The records begin right after the header, whose own size says where that is.
    std::size_t at = metafile_.header.nSize;
    bool sound = true;
    while (at < data.size()) {
        const Record rest({}, data.subspan(at));
        if (rest.size() < kBody) break;
        const auto type = rest.at<Emr>(0);
        const auto bytes = rest.at<DWORD>(4);
        // The size counts the record's type and size fields too. A size of 0 would keep the loop
        // on the same spot for ever, and one beyond the remaining data would make subspan reach
        // past its end.
        if (bytes < kBody || bytes % 4 != 0 || bytes > rest.size()) {
            tell(Record(type, {}), at, "its size can't be");
            return false;
        }
        const Record record(type, data.subspan(at, bytes));
        if (type == Emr::EndOfFile) return sound;
        try {
            // Types without an entry give null and are skipped without counting as damage.
            if (const Play play = entryFor(type)) (this->*play)(record);
        } catch (const Damaged& damage) {
            tell(record, at, damage.what);
            sound = false;
        }
        // Reached after damage as well, so the next record is found by the size alone.
        at += bytes;
    }
    tell(Record(Emr::EndOfFile, {}), at, "the file ends without it");
    return false;
}

// Must stay in ascending order of the Emr values, because entryFor searches by halves: a new entry
// in the wrong place may not be found, and may hide others.
const Player::Entry Player::kEntries[] = {
    {Emr::PolyBezier, &Player::points},
    {Emr::Polygon, &Player::points},
    {Emr::Polyline, &Player::points},
    {Emr::PolyBezierTo, &Player::points},
    {Emr::PolylineTo, &Player::points},
    {Emr::PolyPolyline, &Player::pointsInFigures},
    {Emr::PolyPolygon, &Player::pointsInFigures},
    {Emr::SetWindowExt, &Player::coordinates},
    {Emr::SetWindowOrg, &Player::coordinates},
    {Emr::SetViewportExt, &Player::coordinates},
    {Emr::SetViewportOrg, &Player::coordinates},
    {Emr::SetBrushOrg, &Player::coordinates},
    {Emr::SetPixel, &Player::lines},
    {Emr::SetMapMode, &Player::modes},
    {Emr::SetBkMode, &Player::modes},
    {Emr::SetPolyFillMode, &Player::modes},
    {Emr::SetRop2, &Player::modes},
    {Emr::SetStretchBltMode, &Player::modes},
    {Emr::SetTextAlign, &Player::modes},
    {Emr::SetTextColor, &Player::modes},
    {Emr::SetBkColor, &Player::modes},
    {Emr::OffsetClip, &Player::clips},
    {Emr::MoveTo, &Player::lines},
    {Emr::SetMetaRegion, &Player::clips},
    {Emr::ExcludeClipRect, &Player::clips},
    {Emr::IntersectClipRect, &Player::clips},
    {Emr::ScaleViewportExt, &Player::scaled},
    {Emr::ScaleWindowExt, &Player::scaled},
    {Emr::SaveContext, &Player::states},
    {Emr::RestoreContext, &Player::states},
    {Emr::SetWorldTransform, &Player::states},
    {Emr::ModifyWorldTransform, &Player::states},
    {Emr::SelectObject, &Player::objects},
    {Emr::CreatePen, &Player::pens},
    {Emr::CreateBrush, &Player::brushes},
    {Emr::DeleteObject, &Player::objects},
    {Emr::AngleArc, &Player::lines},
    {Emr::Ellipse, &Player::boxes},
    {Emr::Rectangle, &Player::boxes},
    {Emr::RoundRect, &Player::boxes},
    {Emr::Arc, &Player::boxes},
    {Emr::Chord, &Player::boxes},
    {Emr::Pie, &Player::boxes},
    {Emr::SelectPalette, &Player::palettes},
    {Emr::CreatePalette, &Player::palettes},
    {Emr::FloodFill, &Player::lines},
    {Emr::LineTo, &Player::lines},
    {Emr::ArcTo, &Player::boxes},
    {Emr::PolyDraw, &Player::drawnPoints},
    {Emr::SetArcDirection, &Player::modes},
    {Emr::SetMiterLimit, &Player::states},
    {Emr::BeginPath, &Player::paths},
    {Emr::EndPath, &Player::paths},
    {Emr::CloseFigure, &Player::paths},
    {Emr::FillPath, &Player::paths},
    {Emr::StrokeAndFillPath, &Player::paths},
    {Emr::StrokePath, &Player::paths},
    {Emr::FlattenPath, &Player::paths},
    {Emr::WidenPath, &Player::paths},
    {Emr::SelectClipPath, &Player::paths},
    {Emr::AbortPath, &Player::paths},
    {Emr::FillRegion, &Player::regions},
    {Emr::FrameRegion, &Player::regions},
    {Emr::InvertRegion, &Player::regions},
    {Emr::PaintRegion, &Player::regions},
    {Emr::SelectClipRegion, &Player::clips},
    {Emr::BitBlt, &Player::transfers},
    {Emr::StretchBlt, &Player::transfers},
    {Emr::MaskBlt, &Player::transfers},
    {Emr::PlgBlt, &Player::slanted},
    {Emr::SetDibitsToDevice, &Player::dibits},
    {Emr::StretchDibits, &Player::dibits},
    {Emr::CreateFont, &Player::fonts},
    {Emr::ExtTextOutA, &Player::texts},
    {Emr::ExtTextOutW, &Player::texts},
    {Emr::PolyBezier16, &Player::points},
    {Emr::Polygon16, &Player::points},
    {Emr::Polyline16, &Player::points},
    {Emr::PolyBezierTo16, &Player::points},
    {Emr::PolylineTo16, &Player::points},
    {Emr::PolyPolyline16, &Player::pointsInFigures},
    {Emr::PolyPolygon16, &Player::pointsInFigures},
    {Emr::PolyDraw16, &Player::drawnPoints},
    {Emr::CreateMonoBrush, &Player::brushes},
    {Emr::CreateDibPatternBrush, &Player::brushes},
    {Emr::ExtCreatePen, &Player::pens},
    {Emr::PolyTextOutA, &Player::severalTexts},
    {Emr::PolyTextOutW, &Player::severalTexts},
    {Emr::SmallTextOut, &Player::smallText},
    {Emr::AlphaBlend, &Player::blends},
    {Emr::SetLayout, &Player::modes},
    {Emr::TransparentBlt, &Player::blends},
    {Emr::GradientFill, &Player::gradients},
};

Player::Play Player::entryFor(Emr type) {
    // Comments and colour management are passed over.
    const auto* found = std::ranges::lower_bound(kEntries, type, {}, &Entry::type);
    // lower_bound gives the first entry that isn't smaller, which for an unlisted type is a
    // different one or the end.
    return found != std::end(kEntries) && found->type == type ? found->play : nullptr;
}

void Player::coordinates(const Record& record) {
    const LONG x = record.number(kBody), y = record.number(kBody + 4);
    switch (record.type()) {
        case Emr::SetWindowExt:
            SetWindowExtEx(dc_, x, y, nullptr);
            break;
        case Emr::SetWindowOrg:
            SetWindowOrgEx(dc_, x, y, nullptr);
            break;
        case Emr::SetViewportExt:
            SetViewportExtEx(dc_, x, y, nullptr);
            break;
        case Emr::SetViewportOrg:
            SetViewportOrgEx(dc_, x, y, nullptr);
            break;
        default: {
            // The brush origin is told in the recorded device's pixels, so it passes through outer
            // alone, not through the window and viewport.
            const QPointF origin = context_.state.outer->map(QPointF(x, y));
            context_.state.brushOrigin = {pixelAt(origin.x()), pixelAt(origin.y())};
        }
    }
}

// The four fields are multiplier and divisor for x, then the same for y.
void Player::scaled(const Record& record) {
    const auto part = [&](int field) {
        return static_cast<std::int64_t>(record.number(kBody + static_cast<std::size_t>(field) * 4));
    };
    // Tested before side divides, since dividing an integer by zero would end the program instead
    // of just this record.
    if (part(1) == 0 || part(3) == 0) throw Damaged{"it divides by nothing"};
    const bool window = record.type() == Emr::ScaleWindowExt;
    const SIZE old = window ? context_.state.windowExtent : context_.state.viewportExtent;
    const auto side = [](std::int64_t length, std::int64_t times, std::int64_t over) {
        // Multiplying first keeps precision: 200 by 2 over 3 gives 133, where dividing first would
        // give 132. The product of two 32-bit numbers fits into 64 bits, and the result is cut to
        // what an int holds.
        return static_cast<int>(std::clamp<std::int64_t>(length * times / over, INT32_MIN, INT32_MAX));
    };
    const int x = side(old.cx, part(0), part(1)), y = side(old.cy, part(2), part(3));
    window ? SetWindowExtEx(dc_, x, y, nullptr) : SetViewportExtEx(dc_, x, y, nullptr);
}

void Player::modes(const Record& record) {
    const LONG value = record.number(kBody);
    // The same 32 bits without a sign, for calls that take flags or colours.
    const auto wide = static_cast<DWORD>(value);
    switch (record.type()) {
        case Emr::SetMapMode:
            SetMapMode(dc_, value);
            break;
        case Emr::SetBkMode:
            SetBkMode(dc_, value);
            break;
        case Emr::SetPolyFillMode:
            SetPolyFillMode(dc_, value);
            break;
        case Emr::SetRop2:
            SetROP2(dc_, value);
            break;
        case Emr::SetStretchBltMode:
            SetStretchBltMode(dc_, value);
            break;
        case Emr::SetTextAlign:
            SetTextAlign(dc_, wide);
            break;
        case Emr::SetTextColor:
            SetTextColor(dc_, wide);
            break;
        case Emr::SetBkColor:
            SetBkColor(dc_, wide);
            break;
        case Emr::SetArcDirection:
            SetArcDirection(dc_, value);
            break;
        // Any type that the table sends here without a case of its own ends up as a layout, so a
        // new mode needs its case above.
        default:
            SetLayout(dc_, wide);
    }
}

void Player::states(const Record& record) {
    switch (record.type()) {
        case Emr::SaveContext: {
            constexpr std::size_t kDeepest = 10'000;
            // Only the metafile's own saves count. The bound keeps a file full of such records
            // from using up memory.
            if (context_.saved.size() - savedOutside_ >= kDeepest) throw Damaged{"too many states are saved"};
            SaveDC(dc_);
            break;
        }
        case Emr::RestoreContext: {
            // Always counted back, and never to what was saved before the metafile.
            const std::int64_t back = record.number(kBody);
            // With three states saved by the metafile, -1 to -3 pass, while -4, 0 and 1 are
            // refused. In 64 bits even the smallest 32-bit number can be negated.
            if (back >= 0 || -back > static_cast<std::int64_t>(context_.saved.size() - savedOutside_))
                throw Damaged{"it restores what wasn't saved"};
            RestoreDC(dc_, static_cast<int>(back));
            break;
        }
        case Emr::SetMiterLimit:
            SetMiterLimit(dc_, record.at<FLOAT>(kBody), nullptr);
            break;
        case Emr::SetWorldTransform: {
            const auto transform = record.at<XFORM>(kBody);
            // XFORM comes straight from the file, so a refusal by the call is reported as damage
            // to the record.
            if (!SetWorldTransform(dc_, &transform)) throw Damaged{"its transform can't be"};
            break;
        }
        default: {
            constexpr DWORD kSet = 4;
            const auto transform = record.at<XFORM>(kBody);
            const auto mode = record.at<DWORD>(kBody + sizeof transform);
            // The mode follows the transform. Mode 4 replaces the current transform instead of
            // multiplying it, which is what SetWorldTransform does.
            if (!(mode == kSet ? SetWorldTransform(dc_, &transform)
                               : ModifyWorldTransform(dc_, &transform, mode)))
                throw Damaged{"its transform can't be"};
        }
    }
}

bool playMetafile(HDC handle, const Metafile& metafile, const RECT& area) {
    // The shared pointer keeps the context alive while the Player holds a mere reference to it.
    const auto context = contextOf(handle);
    if (!context) return false;
    // One painter for all records.
    QPaintDevice* const canvas = context->device->canvas();
    std::optional<Painting> hold;
    if (canvas) hold.emplace(canvas);
    // The Player is a temporary, so it restores the context at the end of this statement, before
    // hold lets go of the painter.
    return Player(handle, *context, metafile, area).play();
}

}  // namespace platform::draw
