// Where drawing lands: map modes, world transforms, layout.
#include <cmath>

#include "draw/context.h"

namespace platform::draw {
namespace {

/// What one logical unit of a fixed map mode measures, in hundredths of a millimetre.
double unitOf(int mode) {
    // An inch has 2540 hundredths of a millimetre: a hundredth of it gives 25.4, a twip 2540 /
    // 1440, about 1.76. The 0 for modes without a fixed unit must not be divided by.
    switch (mode) {
        case MM_LOMETRIC:
            return 10;
        case MM_HIMETRIC:
            return 1;
        case MM_LOENGLISH:
            return 25.4;
        case MM_HIENGLISH:
            return 2.54;
        case MM_TWIPS:
            return 2540.0 / 1440;
        default:
            return 0;
    }
}

// MM_ISOTROPIC starts with the extents of MM_LOMETRIC, and MM_ANISOTROPIC keeps those in force, so
// a caller can begin with the units of another mode.
void setMapMode(Context& dc, int mode) {
    State& state = dc.state;
    state.mapMode = mode;
    const DeviceExtent device = dc.extent();
    if (mode == MM_TEXT) {
        state.windowExtent = state.viewportExtent = {1, 1};
    } else if (mode != MM_ANISOTROPIC) {
        const double unit = unitOf(mode == MM_ISOTROPIC ? MM_LOMETRIC : mode);
        // The window covers the device's size in logical units and the viewport its size in
        // pixels: 210 mm in MM_LOMETRIC make 2100 units. At least 1 is kept, since toDevice()
        // divides by the window extent.
        state.windowExtent = {
            std::max(static_cast<LONG>(std::lround(device.millimetres.cx * 100 / unit)), LONG{1}),
            std::max(static_cast<LONG>(std::lround(device.millimetres.cy * 100 / unit)), LONG{1})};
        state.viewportExtent = {std::max(device.pixels.cx, LONG{1}),
                                -std::max(device.pixels.cy, LONG{1})};  // upwards, as on graph paper
    }
    dc.transformChanged();
}

/// Both units get the size of the smaller one.
void keepSquare(Context& dc) {
    State& state = dc.state;
    if (state.mapMode != MM_ISOTROPIC) return;
    const DeviceExtent device = dc.extent();
    const double perX =
        static_cast<double>(std::max(device.millimetres.cx, LONG{1})) / std::max(device.pixels.cx, LONG{1});
    const double perY =
        static_cast<double>(std::max(device.millimetres.cy, LONG{1})) / std::max(device.pixels.cy, LONG{1});
    // Compared without sign; the correction is a positive factor, so an axis that runs backwards
    // keeps its direction.
    const double x = std::abs(state.viewportExtent.cx * perX / state.windowExtent.cx);
    const double y = std::abs(state.viewportExtent.cy * perY / state.windowExtent.cy);
    if (x > y)
        state.viewportExtent.cx = static_cast<LONG>(std::lround(state.viewportExtent.cx * y / x));
    else if (y > x)
        state.viewportExtent.cy = static_cast<LONG>(std::lround(state.viewportExtent.cy * x / y));
    // Rounding may reach 0, which would flatten the whole picture onto a line.
    if (state.viewportExtent.cx == 0) state.viewportExtent.cx = 1;
    if (state.viewportExtent.cy == 0) state.viewportExtent.cy = 1;
}

// The pointer to a member lets window and viewport origin share this. The old value is handed out
// before it is overwritten.
BOOL setOrigin(HDC context, POINT State::*origin, Emr type, int x, int y, LPPOINT previous) {
    const auto dc = contextOf(context);
    if (!dc) return FALSE;
    dc->record(type, {x, y});
    if (previous) *previous = dc->state.*origin;
    dc->state.*origin = {x, y};
    dc->transformChanged();
    return TRUE;
}

// In a fixed map mode the call succeeds and reports the old extent, but nothing is changed or
// recorded.
BOOL setExtent(HDC context, SIZE State::*extent, Emr type, int x, int y, LPSIZE previous) {
    const auto dc = contextOf(context);
    if (!dc) return FALSE;
    if (previous) *previous = dc->state.*extent;
    // The fixed map modes keep theirs.
    if (dc->state.mapMode != MM_ISOTROPIC && dc->state.mapMode != MM_ANISOTROPIC) return TRUE;
    // A window extent of 0 would be a divisor in toDevice() and keepSquare. By now previous has
    // been filled in, even though the call fails.
    if (x == 0 || y == 0) return FALSE;
    dc->record(type, {x, y});
    dc->state.*extent = {x, y};
    // In MM_ISOTROPIC either call refits the viewport, so set the window extent first: set
    // afterwards, it would change the viewport just chosen.
    keepSquare(*dc);
    dc->transformChanged();
    return TRUE;
}

// Refuses transforms with infinite or undefined parts and those that flatten the plane. The
// determinant is taken in double: a scale of 0.00001 both ways gives 1e-10 and passes.
bool sound(const XFORM& transform) {
    for (const float value :
         {transform.eM11, transform.eM12, transform.eM21, transform.eM22, transform.eDx, transform.eDy})
        if (!std::isfinite(value)) return false;
    return std::abs(static_cast<double>(transform.eM11) * transform.eM22 -
                    static_cast<double>(transform.eM12) * transform.eM21) > 1e-12;
}

LONG whole(double value) {
    // Halves always go up, 2.5 to 3 and -2.5 to -2, so shifting by whole pixels doesn't change the
    // rounding. Clamping comes before the cast, which is undefined for values that a LONG can't
    // hold.
    return static_cast<LONG>(std::clamp(std::floor(value + 0.5), -2147483648.0, 2147483647.0));
}

// Works in place. A count of 0 succeeds, but only with a pointer that isn't null.
BOOL convert(const QTransform& transform, LPPOINT points, int count) {
    if (!points || count < 0) return FALSE;
    for (int i = 0; i < count; ++i) {
        const QPointF mapped = transform.map(QPointF(points[i].x, points[i].y));
        points[i] = {whole(mapped.x()), whole(mapped.y())};
    }
    return TRUE;
}

}  // namespace
}  // namespace platform::draw

using namespace platform::draw;

int SetMapMode(HDC context, int mode) {
    const auto dc = contextOf(context);
    // The modes are numbered without gaps from MM_TEXT to MM_ANISOTROPIC, and none is 0, which
    // therefore can mean failure.
    if (!dc || mode < MM_TEXT || mode > MM_ANISOTROPIC) return 0;
    dc->record(Emr::SetMapMode, {mode});
    const int previous = dc->state.mapMode;
    // Setting MM_ISOTROPIC again brings back its starting extents, which the caller may have
    // changed since.
    if (mode != previous || mode == MM_ISOTROPIC) setMapMode(*dc, mode);
    return previous;
}

int SetGraphicsMode(HDC context, int mode) {
    const auto dc = contextOf(context);
    if (!dc || (mode != GM_COMPATIBLE && mode != GM_ADVANCED)) return 0;
    const XFORM& world = dc->state.world;
    const bool turned = world.eM11 != 1 || world.eM12 != 0 || world.eM21 != 0 || world.eM22 != 1 ||
                        world.eDx != 0 || world.eDy != 0;
    // World transforms can be set in GM_ADVANCED only, so one left behind could no longer be
    // changed. It has to be reset with MWT_IDENTITY first.
    if (mode == GM_COMPATIBLE && turned) return 0;
    return std::exchange(dc->state.graphicsMode, mode);
}

// The order matters: doubling and then shifting by 10 takes 5 to 20, the other way round to 30.
// The new values are complete before they are stored, so result may be the same object as first or
// second.
BOOL CombineTransform(XFORM* result, const XFORM* first, const XFORM* second) {
    if (!result || !first || !second) return FALSE;
    // A point goes through the first one, then through the second.
    *result = {first->eM11 * second->eM11 + first->eM12 * second->eM21,
               first->eM11 * second->eM12 + first->eM12 * second->eM22,
               first->eM21 * second->eM11 + first->eM22 * second->eM21,
               first->eM21 * second->eM12 + first->eM22 * second->eM22,
               first->eDx * second->eM11 + first->eDy * second->eM21 + second->eDx,
               first->eDx * second->eM12 + first->eDy * second->eM22 + second->eDy};
    return TRUE;
}

BOOL SetWorldTransform(HDC context, const XFORM* transform) {
    const auto dc = contextOf(context);
    // All checks come before recording, so a metafile gets only transforms that took effect here.
    if (!dc || !transform || dc->state.graphicsMode != GM_ADVANCED || !sound(*transform)) return FALSE;
    if (dc->recorder) dc->recorder->writeRecord(Emr::SetWorldTransform, *transform);
    dc->state.world = *transform;
    dc->transformChanged();
    return TRUE;
}

BOOL GetWorldTransform(HDC context, XFORM* transform) {
    const auto dc = contextOf(context);
    if (!dc || !transform) return FALSE;
    *transform = dc->state.world;
    return TRUE;
}

// Each mode ends in SetWorldTransform, which checks the graphics mode and the result and records
// the finished matrix, not the change. The transform may be null for MWT_IDENTITY alone.
BOOL ModifyWorldTransform(HDC context, const XFORM* transform, DWORD mode) {
    const auto dc = contextOf(context);
    if (!dc) return FALSE;
    constexpr XFORM identity = {1, 0, 0, 1, 0, 0};
    XFORM result = {};
    switch (mode) {
        case MWT_IDENTITY:
            return SetWorldTransform(context, &identity);
        case MWT_LEFTMULTIPLY:
            // The new transform acts on points before the current one; MWT_RIGHTMULTIPLY puts it
            // after.
            CombineTransform(&result, transform, &dc->state.world);
            break;
        case MWT_RIGHTMULTIPLY:
            CombineTransform(&result, &dc->state.world, transform);
            break;
        default:
            return FALSE;
    }
    // With a null transform CombineTransform has left result at zero, and the test here returns
    // FALSE.
    return transform && SetWorldTransform(context, &result);
}

BOOL SetWindowOrgEx(HDC context, int x, int y, LPPOINT previous) {
    return setOrigin(context, &State::windowOrigin, Emr::SetWindowOrg, x, y, previous);
}

BOOL SetViewportOrgEx(HDC context, int x, int y, LPPOINT previous) {
    return setOrigin(context, &State::viewportOrigin, Emr::SetViewportOrg, x, y, previous);
}

BOOL SetWindowExtEx(HDC context, int x, int y, LPSIZE previous) {
    return setExtent(context, &State::windowExtent, Emr::SetWindowExt, x, y, previous);
}

BOOL SetViewportExtEx(HDC context, int x, int y, LPSIZE previous) {
    return setExtent(context, &State::viewportExtent, Emr::SetViewportExt, x, y, previous);
}

BOOL LPtoDP(HDC context, LPPOINT points, int count) {
    const auto dc = contextOf(context);
    // The results are relative to the context's own (0, 0); the device's origin on the canvas
    // isn't added.
    return dc && convert(dc->toDevice(), points, count);
}

DWORD SetLayout(HDC context, DWORD layout) {
    const auto dc = contextOf(context);
    if (!dc) return static_cast<DWORD>(-1);
    dc->record(Emr::SetLayout, {layout});
    // The mirroring is part of the kept transform. It is worked out again only when next asked
    // for, so it sees the layout stored below.
    dc->transformChanged();
    return std::exchange(dc->state.layout, layout);
}
