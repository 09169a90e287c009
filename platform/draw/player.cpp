#include "draw/player.h"

#include <algorithm>
#include <cmath>

#include "draw/figures.h"
#include "draw/regions.h"
#include "kernel/text.h"

namespace platform::draw {
namespace {

bool among(Emr type, Emr first, Emr last) {
    return type >= first && type <= last;
}

/// Forms with 16-bit points stand a fixed way behind the wide ones.
Emr wideForm(Emr type) {
    constexpr DWORD kWay = static_cast<DWORD>(Emr::PolyBezier16) - static_cast<DWORD>(Emr::PolyBezier);
    if (type == Emr::PolyDraw16) return Emr::PolyDraw;
    return among(type, Emr::PolyBezier16, Emr::PolyPolygon16)
               ? static_cast<Emr>(static_cast<DWORD>(type) - kWay)
               : type;
}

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
        const double perX = device.pixels.cx / (device.millimetres.cx * 100.0),
                     perY = device.pixels.cy / (device.millimetres.cy * 100.0);
        const RECT &told = header.rclFrame, &bounds = header.rclBounds;
        frame =
            QRectF(told.left * perX, told.top * perY, (static_cast<double>(told.right) - told.left) * perX,
                   (static_cast<double>(told.bottom) - told.top) * perY);
        QRectF drawn(bounds.left, bounds.top, static_cast<double>(bounds.right) - bounds.left + 1,
                     static_cast<double>(bounds.bottom) - bounds.top + 1);
        // Some programs leave the frame out, write nonsense there, or put it beside what they draw.
        constexpr double kHundredMetres = 10'000'000;
        const bool absurd = std::max(frame.width() / perX, frame.height() / perY) > kHundredMetres;
        const auto size = [](const QRectF& area) { return area.width() * area.height(); };
        const bool beside = !drawn.isEmpty() && size(frame & drawn) * 10 < std::min(size(frame), size(drawn));
        // Or they draw upwards from its upper edge, and count on a player that lets units run that way.
        const QRectF turned(drawn.x(), -drawn.bottom(), drawn.width(), drawn.height());
        upwards = beside && size(frame & turned) * 10 > size(turned) * 9;
        if (upwards) drawn = turned;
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
        return {sx, 0, 0, sy, area.left - frame.x() * sx, area.top - frame.y() * sy};
    }
};

void tell(const Record& record, std::size_t offset, const char* what) {
    const std::string text = "Metafile: record " + std::to_string(static_cast<DWORD>(record.type())) +
                             " at offset " + std::to_string(offset) + ": " + what + "\n";
    OutputDebugStringA(text.c_str());
}

}  // namespace

QSizeF inchesOf(const ENHMETAHEADER& header) {
    constexpr double kMillimetresPerInch = 25.4;
    const DeviceExtent device = extentOf(header);
    const QSizeF pixels = Shown(header).frame.size();
    return {pixels.width() * device.millimetres.cx / device.pixels.cx / kMillimetresPerInch,
            pixels.height() * device.millimetres.cy / device.pixels.cy / kMillimetresPerInch};
}

Player::Player(HDC handle, Context& context, const Metafile& metafile, const RECT& area)
    : dc_(handle),
      context_(context),
      metafile_(metafile),
      outside_(context.state),
      smoothOutside_(context.smooth),
      savedOutside_(context.saved.size()) {
    objects_.resize(std::max<std::size_t>(metafile.header.nHandles, 1));
    State fresh = Context(context.device).state;
    fresh.bitmap = outside_.bitmap;
    const Shown shown(metafile.header);
    fresh.outer = shown.into(area) * context.toDevice();
    fresh.reference = extentOf(metafile.header);
    fresh.graphicsMode = GM_ADVANCED;
    if (shown.upwards) fresh.viewportExtent.cy = -1;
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
    context_.saved.resize(savedOutside_);
    context_.state = std::move(outside_);
    context_.smooth = smoothOutside_;
    context_.gathering = false;
    context_.path = {};
    context_.transformChanged();
    if (context_.recorder) context_.recorder->endPlaying();
}

bool Player::play() {
    const std::span<const BYTE> data = metafile_.data;
    std::size_t at = metafile_.header.nSize;
    bool sound = true;
    while (at < data.size()) {
        const Record rest({}, data.subspan(at));
        if (rest.size() < kBody) break;
        const auto type = rest.at<Emr>(0);
        const auto bytes = rest.at<DWORD>(4);
        if (bytes < kBody || bytes % 4 != 0 || bytes > rest.size()) {
            tell(Record(type, {}), at, "its size can't be");
            return false;
        }
        const Record record(type, data.subspan(at, bytes));
        if (type == Emr::EndOfFile) return sound;
        try {
            if (const Play play = entryFor(type)) (this->*play)(record);
        } catch (const Damaged& damage) {
            tell(record, at, damage.what);
            sound = false;
        }
        at += bytes;
    }
    tell(Record(Emr::EndOfFile, {}), at, "the file ends without it");
    return false;
}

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
    return found != std::end(kEntries) && found->type == type ? found->play : nullptr;
}

std::vector<POINT> Player::pointsAt(const Record& record, std::size_t offset, std::size_t count,
                                    bool small) const {
    if (!small) return record.list<POINT>(offset, count);
    const auto narrow = record.list<POINTS>(offset, count);
    std::vector<POINT> points(narrow.size());
    std::ranges::transform(narrow, points.begin(), [](const POINTS& point) {
        return POINT{point.x, point.y};
    });
    return points;
}

void Player::points(const Record& record) {
    const Emr type = wideForm(record.type());
    const auto points = pointsAt(record, kAfterBox + 4, record.at<DWORD>(kAfterBox), type != record.type());
    const auto count = static_cast<DWORD>(points.size());
    switch (type) {
        case Emr::PolyBezier:
            PolyBezier(dc_, points.data(), count);
            break;
        case Emr::PolyBezierTo:
            PolyBezierTo(dc_, points.data(), count);
            break;
        case Emr::Polygon:
            Polygon(dc_, points.data(), static_cast<int>(count));
            break;
        case Emr::Polyline:
            Polyline(dc_, points.data(), static_cast<int>(count));
            break;
        default:
            PolylineTo(dc_, points.data(), count);
    }
}

void Player::pointsInFigures(const Record& record) {
    const Emr type = wideForm(record.type());
    const auto figures = record.at<DWORD>(kAfterBox), total = record.at<DWORD>(kAfterBox + 4);
    const auto counts = record.list<INT>(kAfterBox + 8, figures);
    const auto points =
        pointsAt(record, kAfterBox + 8 + std::size_t{figures} * 4, total, type != record.type());
    std::uint64_t needed = 0;
    for (const INT count : counts) needed += static_cast<std::uint32_t>(count);
    if (needed > points.size()) throw Damaged{"its figures have more points than it holds"};
    if (counts.empty()) return;
    if (type == Emr::PolyPolygon)
        PolyPolygon(dc_, points.data(), counts.data(), static_cast<int>(figures));
    else
        PolyPolyline(dc_, points.data(), reinterpret_cast<const DWORD*>(counts.data()), figures);
}

void Player::drawnPoints(const Record& record) {
    const auto count = record.at<DWORD>(kAfterBox);
    const bool small = record.type() == Emr::PolyDraw16;
    const auto points = pointsAt(record, kAfterBox + 4, count, small);
    const auto types = record.list<BYTE>(kAfterBox + 4 + std::size_t{count} * (small ? 4 : 8), count);
    PolyDraw(dc_, points.data(), types.data(), static_cast<int>(count));
}

void Player::boxes(const Record& record) {
    const auto n = [&](int field) { return record.number(kBody + static_cast<std::size_t>(field) * 4); };
    switch (record.type()) {
        case Emr::Ellipse:
            Ellipse(dc_, n(0), n(1), n(2), n(3));
            break;
        case Emr::Rectangle:
            Rectangle(dc_, n(0), n(1), n(2), n(3));
            break;
        case Emr::RoundRect:
            RoundRect(dc_, n(0), n(1), n(2), n(3), n(4), n(5));
            break;
        case Emr::Arc:
            Arc(dc_, n(0), n(1), n(2), n(3), n(4), n(5), n(6), n(7));
            break;
        case Emr::ArcTo:
            ArcTo(dc_, n(0), n(1), n(2), n(3), n(4), n(5), n(6), n(7));
            break;
        case Emr::Chord:
            Chord(dc_, n(0), n(1), n(2), n(3), n(4), n(5), n(6), n(7));
            break;
        default:
            Pie(dc_, n(0), n(1), n(2), n(3), n(4), n(5), n(6), n(7));
    }
}

void Player::lines(const Record& record) {
    const LONG x = record.number(kBody), y = record.number(kBody + 4);
    switch (record.type()) {
        case Emr::MoveTo:
            MoveToEx(dc_, x, y, nullptr);
            break;
        case Emr::LineTo:
            LineTo(dc_, x, y);
            break;
        case Emr::SetPixel:
            SetPixel(dc_, x, y, record.at<COLORREF>(kBody + 8));
            break;
        case Emr::FloodFill:
            ExtFloodFill(dc_, x, y, record.at<COLORREF>(kBody + 8), record.at<UINT>(kBody + 12));
            break;
        default:
            AngleArc(dc_, x, y, record.at<DWORD>(kBody + 8), record.at<FLOAT>(kBody + 12),
                     record.at<FLOAT>(kBody + 16));
    }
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
            const QPointF origin = context_.state.outer->map(QPointF(x, y));
            context_.state.brushOrigin = {pixelAt(origin.x()), pixelAt(origin.y())};
        }
    }
}

void Player::scaled(const Record& record) {
    const auto part = [&](int field) {
        return static_cast<std::int64_t>(record.number(kBody + static_cast<std::size_t>(field) * 4));
    };
    if (part(1) == 0 || part(3) == 0) throw Damaged{"it divides by nothing"};
    const bool window = record.type() == Emr::ScaleWindowExt;
    const SIZE old = window ? context_.state.windowExtent : context_.state.viewportExtent;
    const auto side = [](std::int64_t length, std::int64_t times, std::int64_t over) {
        return static_cast<int>(std::clamp<std::int64_t>(length * times / over, INT32_MIN, INT32_MAX));
    };
    const int x = side(old.cx, part(0), part(1)), y = side(old.cy, part(2), part(3));
    window ? SetWindowExtEx(dc_, x, y, nullptr) : SetViewportExtEx(dc_, x, y, nullptr);
}

void Player::modes(const Record& record) {
    const LONG value = record.number(kBody);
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
        default:
            SetLayout(dc_, wide);
    }
}

void Player::states(const Record& record) {
    switch (record.type()) {
        case Emr::SaveContext: {
            constexpr std::size_t kDeepest = 10'000;
            if (context_.saved.size() - savedOutside_ >= kDeepest) throw Damaged{"too many states are saved"};
            SaveDC(dc_);
            break;
        }
        case Emr::RestoreContext: {
            // Always counted back, and never to what was saved before the metafile.
            const std::int64_t back = record.number(kBody);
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
            if (!SetWorldTransform(dc_, &transform)) throw Damaged{"its transform can't be"};
            break;
        }
        default: {
            constexpr DWORD kSet = 4;
            const auto transform = record.at<XFORM>(kBody);
            const auto mode = record.at<DWORD>(kBody + sizeof transform);
            if (!(mode == kSet ? SetWorldTransform(dc_, &transform)
                               : ModifyWorldTransform(dc_, &transform, mode)))
                throw Damaged{"its transform can't be"};
        }
    }
}

QRegion Player::regionAt(const Record& record, std::size_t offset, std::size_t bytes) const {
    constexpr std::size_t kHead = 32;
    if (bytes < kHead) throw Damaged{"its region has no head"};
    const auto count = record.at<DWORD>(offset + 8);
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
    const std::size_t start = record.type() == Emr::FillRegion ? kAfterBox + 8
                              : frames                         ? kAfterBox + 16
                                                               : kAfterBox + 4;
    QRegion region = regionAt(record, start, record.at<DWORD>(kAfterBox));
    QPainterPath path;
    path.addRegion(region);
    std::shared_ptr<Brush> brush = context_.state.brush;
    if (record.type() == Emr::FillRegion || frames)
        brush = std::dynamic_pointer_cast<Brush>(object(record.at<DWORD>(kAfterBox + 4)));
    if (!brush) throw Damaged{"it names no brush"};
    if (frames) {
        const double width = std::clamp<double>(record.number(kAfterBox + 8), 1, 1e6);
        path = QPainterPathStroker(QPen(Qt::black, 2 * width, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin))
                   .createStroke(path)
                   .intersected(path);
        region = regionOf(path, ALTERNATE);
    }
    if (context_.recorder) {
        if (!inverts) context_.recorder->fillRegion(region, brush);  // what paper shows can't be inverted
        return;
    }
    Drawing drawing(context_);
    if (!drawing) return;
    const int operation =
        std::exchange(context_.state.operation, inverts ? R2_NOT : context_.state.operation);
    fillFigure(context_, drawing, context_.toDevice().map(path), *brush);
    context_.state.operation = operation;
}

void Player::clips(const Record& record) {
    State& state = context_.state;
    switch (record.type()) {
        case Emr::OffsetClip: {
            const QPointF way =
                context_.map(record.number(kBody), record.number(kBody + 4)) - context_.map(0, 0);
            if (state.clip) state.clip->translate(pixelAt(way.x()), pixelAt(way.y()));
            break;
        }
        case Emr::SetMetaRegion:  // from now on nothing widens the clipping beyond this
            if (state.clip) state.limit = state.limit ? *state.limit & *state.clip : *state.clip;
            state.clip.reset();
            break;
        case Emr::SelectClipRegion: {
            const auto bytes = record.at<DWORD>(kBody);
            const LONG mode = record.number(kBody + 4);
            if (mode < RGN_AND || mode > RGN_COPY) throw Damaged{"its mode can't be"};
            if (bytes == 0) {
                state.clip.reset();
                break;
            }
            // Clipping regions are in the recorded device's own pixels.
            QRegion region = regionAt(record, kBody + 8, bytes);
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
    std::optional<QRegion> clip = state.clip ? state.clip : state.limit;
    if (state.clip && state.limit) clip = *state.clip & *state.limit;
    context_.recorder->selectClip(clip ? &*clip : nullptr, RGN_COPY);
}

void Player::paths(const Record& record) {
    switch (record.type()) {
        case Emr::BeginPath:
            BeginPath(dc_);
            break;
        case Emr::EndPath:
            EndPath(dc_);
            break;
        case Emr::CloseFigure:
            CloseFigure(dc_);
            break;
        case Emr::FillPath:
            FillPath(dc_);
            break;
        case Emr::StrokeAndFillPath:
            StrokeAndFillPath(dc_);
            break;
        case Emr::StrokePath:
            StrokePath(dc_);
            break;
        case Emr::FlattenPath:
            FlattenPath(dc_);
            break;
        case Emr::WidenPath:
            WidenPath(dc_);
            break;
        case Emr::SelectClipPath:
            SelectClipPath(dc_, record.number(kBody));
            break;
        default:
            AbortPath(dc_);
    }
}

void Player::keep(DWORD number, std::shared_ptr<GraphicsObject> object) {
    if (number == 0 || number >= objects_.size())
        throw Damaged{"it numbers an object beyond those announced"};
    objects_[number] = std::move(object);
}

std::shared_ptr<GraphicsObject> Player::object(DWORD number) const {
    constexpr DWORD kStock = 0x80000000;
    if (number & kStock) return objectOf<GraphicsObject>(GetStockObject(static_cast<int>(number & ~kStock)));
    return number < objects_.size() ? objects_[number] : nullptr;
}

void Player::objects(const Record& record) {
    const auto number = record.at<DWORD>(kBody);
    if (record.type() == Emr::DeleteObject) return keep(number, nullptr);
    auto chosen = object(number);
    if (!chosen) throw Damaged{"it selects an object that was never made"};
    select(context_, std::move(chosen));
}

void Player::pens(const Record& record) {
    auto pen = std::make_shared<Pen>();
    if (record.type() == Emr::CreatePen) {
        pen->style = record.at<UINT>(kBody + 4) & PS_STYLE_MASK;
        pen->width = std::abs(std::max(record.number(kBody + 8), -INT32_MAX));
        pen->colour = record.at<COLORREF>(kBody + 16);
        // Later systems write a full pen here when its style says so.
        if (pen->style > PS_INSIDEFRAME) pen->style = PS_SOLID;
    } else {
        constexpr std::size_t kPen = kBody + 20;
        pen->style = record.at<UINT>(kPen);
        pen->width = static_cast<int>(std::min<DWORD>(record.at<DWORD>(kPen + 4), INT32_MAX));
        const auto brush = record.at<UINT>(kPen + 8);
        pen->colour = record.at<COLORREF>(kPen + 12);
        if (brush != BS_SOLID && brush != BS_NULL && pen->geometric()) {
            pen->fill = std::make_shared<Brush>();
            pen->fill->style = brush == BS_HATCHED ? BS_HATCHED : BS_PATTERN;
            pen->fill->colour = pen->colour;
            pen->fill->hatch = std::clamp(record.number(kPen + 16), 0, 5);
            if (brush != BS_HATCHED) {
                const auto picture = pictureAt(record, kBody + 4, kPen + 12);
                if (!picture) throw Damaged{"its pen holds no picture"};
                pen->fill->pattern = *picture;
            }
        }
        if (brush == BS_NULL) pen->style = (pen->style & ~PS_STYLE_MASK) | PS_NULL;
        constexpr DWORD kMostLengths = 16;
        const auto lengths = record.at<DWORD>(kPen + 20);
        if (lengths > kMostLengths) throw Damaged{"its pen has too many dashes"};
        if (pen->line() == PS_USERSTYLE) pen->lengths = record.list<DWORD>(kPen + 24, lengths);
    }
    keep(record.at<DWORD>(kBody), std::move(pen));
}

void Player::brushes(const Record& record) {
    auto brush = std::make_shared<Brush>();
    if (record.type() == Emr::CreateBrush) {
        brush->style = record.at<UINT>(kBody + 4);
        brush->colour = record.at<COLORREF>(kBody + 8);
        brush->hatch = std::clamp(record.number(kBody + 12), 0, 5);
        if (brush->style != BS_NULL && brush->style != BS_HATCHED) brush->style = BS_SOLID;
    } else {
        const auto picture = pictureAt(record, kBody + 8, kBody + 4);
        if (!picture) throw Damaged{"it holds no picture"};
        brush->style = BS_PATTERN;
        brush->pattern = *picture;
        brush->monochrome = record.type() == Emr::CreateMonoBrush;
    }
    keep(record.at<DWORD>(kBody), std::move(brush));
}

void Player::fonts(const Record& record) {
    auto font = std::make_shared<Font>();
    font->font = record.at<LOGFONTW>(kBody + 4);
    font->font.lfFaceName[LF_FACESIZE - 1] = 0;
    keep(record.at<DWORD>(kBody), std::move(font));
}

void Player::palettes(const Record& record) {
    const auto number = record.at<DWORD>(kBody);
    if (record.type() == Emr::SelectPalette) {
        if (auto palette = std::dynamic_pointer_cast<Palette>(object(number)))
            context_.state.palette = std::move(palette);
        return;
    }
    auto palette = std::make_shared<Palette>();
    palette->entries = record.list<PALETTEENTRY>(kBody + 8, record.at<WORD>(kBody + 6));
    keep(number, std::move(palette));
}

bool playMetafile(HDC handle, const Metafile& metafile, const RECT& area) {
    const auto context = contextOf(handle);
    if (!context) return false;
    // One painter for all records.
    QPaintDevice* const canvas = context->device->canvas();
    std::optional<Painting> hold;
    if (canvas) hold.emplace(canvas);
    return Player(handle, *context, metafile, area).play();
}

}  // namespace platform::draw
