// GradientFill: colours that run across rectangles and triangles.
#include <algorithm>
#include <cmath>

#include "draw/regions.h"
#include "draw/transfers.h"

using namespace platform::draw;

namespace {

// The channels of a vertex are 16 bits wide with the colour in the high byte, so the weighted sum
// is divided by 256. Red 0xFF00 is 65280 and gives 255; half of 0x8000 and half of 0 is 16384 and
// gives 64. The shares should add up to 1. The vertices' own alpha is ignored and the result is
// opaque.
QRgb mixed(const TRIVERTEX& a, double shareA, const TRIVERTEX& b, double shareB, const TRIVERTEX& c,
           double shareC) {
    const auto part = [&](WORD TRIVERTEX::*channel) {
        const double value = a.*channel * shareA + b.*channel * shareB + c.*channel * shareC;
        return std::clamp(static_cast<int>(value / 256), 0, 255);
    };
    return qRgb(part(&TRIVERTEX::Red), part(&TRIVERTEX::Green), part(&TRIVERTEX::Blue));
}

void fillRectangle(Context& dc, const TRIVERTEX& first, const TRIVERTEX& last, bool across) {
    // The colours start at the corner that is named first, wherever it lies.
    const bool turned = across ? first.x > last.x : first.y > last.y;
    // The corners are swapped so that "from" is the left or upper one, because the strip below is
    // built in that direction. With first.x 100 and last.x 0, the colour of last goes to the left
    // edge and that of first to the right.
    const TRIVERTEX& from = turned ? last : first;
    const TRIVERTEX& to = turned ? first : last;
    const RECT area = {std::min(first.x, last.x), std::min(first.y, last.y), std::max(first.x, last.x),
                       std::max(first.y, last.y)};
    const QRect pixels = dc.mapRect(area);
    // One step for each device pixel along the run, at most 4096. An empty area gives 0 and draws
    // nothing.
    const int steps = std::clamp(across ? pixels.width() : pixels.height(), 0, 4096);
    if (steps == 0) return;
    Source source;
    source.picture = QImage(across ? steps : 1, across ? 1 : steps, QImage::Format_RGB32);
    for (int i = 0; i < steps; ++i) {
        // The share stays below 1: four steps give 0, 0.25, 0.5 and 0.75.
        const double share = static_cast<double>(i) / steps;
        source.picture.setPixel(across ? i : 0, across ? 0 : i, mixed(from, 1 - share, to, share, to, 0));
    }
    source.part = source.picture.rect();
    // The strip is one pixel thick, and the transfer stretches it over the whole area.
    transfer(dc, area, source, SRCCOPY);
}

/// Each pixel inside takes its colour from how near it is to the corners.
void fillTriangle(Context& dc, const TRIVERTEX& a, const TRIVERTEX& b, const TRIVERTEX& c) {
    const QPointF pa = dc.map(a.x, a.y), pb = dc.map(b.x, b.y), pc = dc.map(c.x, c.y);
    // Twice the area, with a sign that tells which way round the corners go. Dividing by it makes
    // the shares positive inside for both directions.
    const double whole = (pb.x() - pa.x()) * (pc.y() - pa.y()) - (pc.x() - pa.x()) * (pb.y() - pa.y());
    // Corners on one line have no inside and would lead to a division by zero.
    if (std::abs(whole) < 1e-9) return;
    Drawing drawing(dc);
    if (!drawing) return;
    const QPolygonF triangle{pa, pb, pc};
    // The clip is moved back by the origin so that it counts in the same coordinates as the
    // corners. The picture then covers no more than can show.
    const QRect reach =
        pixelsAround(triangle.boundingRect()) & drawing.clip().boundingRect().translated(-drawing.origin());
    if (reach.isEmpty()) return;
    QImage picture(reach.size(), QImage::Format_ARGB32_Premultiplied);
    // A new picture's pixels are undefined. Those outside the triangle must be transparent to
    // leave the target as it is.
    picture.fill(0);
    for (int y = 0; y < reach.height(); ++y) {
        auto* row = reinterpret_cast<QRgb*>(picture.scanLine(y));
        for (int x = 0; x < reach.width(); ++x) {
            const double px = reach.x() + x + 0.5, py = reach.y() + y + 0.5;
            // With corners (0,0), (10,0) and (0,10), whole is 100. The centre of pixel (2,2) is
            // (2.5,2.5), so shareB is 25/100, shareC is 25/100 and shareA is the remaining 0.5.
            const double shareB =
                ((px - pa.x()) * (pc.y() - pa.y()) - (pc.x() - pa.x()) * (py - pa.y())) / whole;
            const double shareC =
                ((pb.x() - pa.x()) * (py - pa.y()) - (px - pa.x()) * (pb.y() - pa.y())) / whole;
            const double shareA = 1 - shareB - shareC;
            if (shareA >= 0 && shareB >= 0 && shareC >= 0) row[x] = mixed(a, shareA, b, shareB, c, shareC);
        }
    }
    drawing.painter().drawImage(reach.topLeft() + drawing.origin(), dc.paintPicture(picture));
}

// Reads the mesh as a flat run of vertex numbers, three for a triangle and two for a rectangle. An
// empty mesh passes.
template <class Mesh>
bool known(const Mesh* mesh, ULONG count, ULONG vertices) {
    constexpr std::size_t corners = sizeof(Mesh) / sizeof(ULONG);
    const auto* numbers = reinterpret_cast<const ULONG*>(mesh);
    return std::all_of(numbers, numbers + corners * count, [=](ULONG number) { return number < vertices; });
}

}  // namespace

BOOL GradientFill(HDC context, TRIVERTEX* vertices, ULONG vertexCount, LPVOID mesh, ULONG meshCount,
                  ULONG mode) {
    const auto dc = contextOf(context);
    if (!dc || !vertices || !mesh || mode > GRADIENT_FILL_TRIANGLE) return FALSE;
    const auto* triangles = static_cast<const GRADIENT_TRIANGLE*>(mesh);
    const auto* rectangles = static_cast<const GRADIENT_RECT*>(mesh);
    const bool triangular = mode == GRADIENT_FILL_TRIANGLE;
    // This has to come before any drawing, since the loop below uses the numbers as indexes
    // without looking again.
    if (triangular ? !known(triangles, meshCount, vertexCount) : !known(rectangles, meshCount, vertexCount))
        return FALSE;
    if (dc->recorder) {
        const std::size_t bytes =
            meshCount * (triangular ? sizeof(GRADIENT_TRIANGLE) : sizeof(GRADIENT_RECT));
        dc->recorder->gradient({vertices, vertexCount}, {static_cast<const BYTE*>(mesh), bytes}, meshCount,
                               mode);
        return TRUE;
    }
    for (ULONG i = 0; i < meshCount; ++i) {
        if (triangular)
            fillTriangle(*dc, vertices[triangles[i].Vertex1], vertices[triangles[i].Vertex2],
                         vertices[triangles[i].Vertex3]);
        else
            fillRectangle(*dc, vertices[rectangles[i].UpperLeft], vertices[rectangles[i].LowerRight],
                          mode == GRADIENT_FILL_RECT_H);
    }
    return TRUE;
}
