// Records of lines, areas and paths.
#include "draw/player.h"

namespace platform::draw {
namespace {

// Compares by the order of the enumeration, so first to last must be a run without foreign types
// in it.
bool among(Emr type, Emr first, Emr last) {
    return type >= first && type <= last;
}

/// Forms with 16-bit points stand a fixed way behind the wide ones.
Emr wideForm(Emr type) {
    // The distance is taken from one pair and used for the whole run, so both groups must keep the
    // same order in Emr. PolyDraw16 lies outside that run and is matched by name.
    constexpr DWORD kWay = static_cast<DWORD>(Emr::PolyBezier16) - static_cast<DWORD>(Emr::PolyBezier);
    if (type == Emr::PolyDraw16) return Emr::PolyDraw;
    return among(type, Emr::PolyBezier16, Emr::PolyPolygon16)
               ? static_cast<Emr>(static_cast<DWORD>(type) - kWay)
               : type;
}

}  // namespace

// The 16-bit coordinates are signed, so negative ones keep their sign when widened.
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
    // wideForm changes the type only for the 16-bit records, so a difference here tells that the
    // points are small.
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
        // Every type not named above is drawn as PolylineTo, so a new type sent to this handler
        // needs a case of its own.
        default:
            PolylineTo(dc_, points.data(), count);
    }
}

void Player::pointsInFigures(const Record& record) {
    const Emr type = wideForm(record.type());
    const auto figures = record.at<DWORD>(kAfterBox), total = record.at<DWORD>(kAfterBox + 4);
    // One count per figure comes first, then the points of all figures in a row. With two figures
    // the points start 8 + 2 * 4 = 16 bytes after the box.
    const auto counts = record.list<INT>(kAfterBox + 8, figures);
    const auto points =
        pointsAt(record, kAfterBox + 8 + std::size_t{figures} * 4, total, type != record.type());
    // The drawing calls trust the counts, so their sum is checked against the points at hand. Read
    // as unsigned, a count of -1 becomes 4294967295 and fails the check instead of making up for
    // another. The sum can't overflow 64 bits, as there are fewer than 2^32 counts, each below
    // 2^32.
    std::uint64_t needed = 0;
    for (const INT count : counts) needed += static_cast<std::uint32_t>(count);
    if (needed > points.size()) throw Damaged{"its figures have more points than it holds"};
    // No figures means nothing to draw and isn't damage.
    if (counts.empty()) return;
    // The polyline call wants its counts as DWORDs. These have the same 32 bits as the INTs, so
    // the list is passed without copying.
    if (type == Emr::PolyPolygon)
        PolyPolygon(dc_, points.data(), counts.data(), static_cast<int>(figures));
    else
        PolyPolyline(dc_, points.data(), reinterpret_cast<const DWORD*>(counts.data()), figures);
}

void Player::drawnPoints(const Record& record) {
    const auto count = record.at<DWORD>(kAfterBox);
    const bool small = record.type() == Emr::PolyDraw16;
    const auto points = pointsAt(record, kAfterBox + 4, count, small);
    // One type byte per point follows the points, so its place depends on their width: for three
    // points it is 4 + 12 bytes after the box when small, and 4 + 24 otherwise.
    const auto types = record.list<BYTE>(kAfterBox + 4 + std::size_t{count} * (small ? 4 : 8), count);
    PolyDraw(dc_, points.data(), types.data(), static_cast<int>(count));
}

void Player::boxes(const Record& record) {
    // These records have no bounding box in front, so field 0 stands right at kBody. Fields 0 to 3
    // are the shape's box. RoundRect adds the size of its corner ellipse, and the arcs add two
    // points whose directions from the centre set start and end.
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
    // Shared by all types of this handler; whatever follows from the third field on depends on the
    // type.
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
        // AngleArc: x and y are its centre, followed by the radius and, as floats, the start and
        // sweep angles in degrees.
        default:
            AngleArc(dc_, x, y, record.at<DWORD>(kBody + 8), record.at<FLOAT>(kBody + 12),
                     record.at<FLOAT>(kBody + 16));
    }
}

// The path is kept by the context, not by this class, so the order of the records matters: shapes
// played between BeginPath and EndPath are gathered instead of drawn, and the fills and strokes
// need a finished path.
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
        // The only path record here with a field of its own, the mode for combining with the
        // present clip.
        case Emr::SelectClipPath:
            SelectClipPath(dc_, record.number(kBody));
            break;
        default:
            AbortPath(dc_);
    }
}

}  // namespace platform::draw
