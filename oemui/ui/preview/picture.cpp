#include "preview/picture.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <tuple>

#include "owned.h"
#include "text.h"

namespace preview {
namespace {

using Font = Owned<HFONT, DeleteObject>;
using PenHandle = Owned<HPEN, DeleteObject>;

/// Where text must begin so that its middle lies there once it is turned.
POINT beginOf(POINT middle, SIZE size, int degrees) {
    const double angle = degrees * std::numbers::pi / 180;
    const double across = size.cx / 2, down = size.cy / 2;
    const auto rounded = [](double value) { return static_cast<LONG>(std::lround(value)); };
    return {middle.x - rounded(across * std::cos(angle) + down * std::sin(angle)),
            middle.y + rounded(across * std::sin(angle) - down * std::cos(angle))};
}

class Drawer {
public:
    Drawer(HDC context, HMODULE library)
        : context(context), library(library), scale(scaleFor(context)), saved(SaveDC(context)) {
        SetBkMode(context, TRANSPARENT);
    }
    ~Drawer() { RestoreDC(context, saved); }
    Drawer(const Drawer&) = delete;

    void operator()(const Box& box) const {
        if (box.fill) fill(at(box.area), *box.fill);
        if (!box.outline) return;
        const RECT& area = box.area;
        const POINT corners[] = {{area.left, area.top},
                                 {area.right - 1, area.top},
                                 {area.right - 1, area.bottom - 1},
                                 {area.left, area.bottom - 1},
                                 {area.left, area.top}};
        for (int i = 0; i < 4; ++i) line(corners[i], corners[i + 1], *box.outline, true);
    }
    void operator()(const Stroke& stroke) const { line(stroke.from, stroke.to, stroke.pen, false); }
    void operator()(const Dot& dot) const {
        const RECT area = at({dot.middle.x - dot.radius, dot.middle.y - dot.radius,
                              dot.middle.x + dot.radius + 1, dot.middle.y + dot.radius + 1});
        SetDCBrushColor(context, dot.colour);
        const SelectedObject brush(context, GetStockObject(DC_BRUSH));
        const SelectedObject pen(context, GetStockObject(NULL_PEN));
        Ellipse(context, area.left, area.top, area.right + 1, area.bottom + 1);
    }
    void operator()(const Shape& shape) const {
        std::vector<POINT> corners;
        for (const POINT& corner : shape.corners) corners.push_back(at(corner));
        SetDCBrushColor(context, shape.fill);
        const SelectedObject brush(context, GetStockObject(DC_BRUSH));
        const PenHandle outline(
            shape.outline ? CreatePen(PS_SOLID, at(shape.outline->width), shape.outline->colour) : nullptr);
        const SelectedObject pen(context, outline ? outline.get() : GetStockObject(NULL_PEN));
        Polygon(context, corners.data(), static_cast<int>(corners.size()));
    }
    void operator()(const Label& label) const {
        LOGFONTW description{};
        description.lfHeight = at(label.height);
        description.lfEscapement = description.lfOrientation = label.degrees * 10;
        description.lfWeight = label.weight;
        description.lfItalic = label.italic;
        description.lfCharSet = DEFAULT_CHARSET;
        copyText(description.lfFaceName, label.face);
        const Font font(CreateFontIndirectW(&description));
        if (!font) return;
        const SelectedObject selected(context, font.get());
        const auto length = static_cast<UINT>(label.text.size());
        SIZE size{};
        GetTextExtentPoint32W(context, label.text.data(), static_cast<int>(length), &size);
        const POINT begin = beginOf(at(label.middle), size, label.degrees);
        const RECT within = at(label.within);
        const auto write = [&](LONG beside, COLORREF colour) {
            SetTextColor(context, colour);
            ExtTextOutW(context, begin.x + beside, begin.y + beside, ETO_CLIPPED, &within, label.text.data(),
                        length, nullptr);
        };
        if (label.outlined) {
            write(-at(1), kWhite);
            write(at(1), kWhite);
        }
        write(0, label.colour);
    }
    void operator()(const Art& art) const {
        const Bitmap bitmap(library ? LoadBitmapW(library, MAKEINTRESOURCEW(art.number)) : nullptr);
        BITMAP size{};
        if (!bitmap || !GetObjectW(bitmap.get(), sizeof size, &size)) return;
        const bool right = art.corner == Art::TopRight || art.corner == Art::BottomRight;
        const bool bottom = art.corner == Art::BottomLeft || art.corner == Art::BottomRight;
        const LONG x = art.place.x - (right ? size.bmWidth : 0),
                   y = art.place.y - (bottom ? size.bmHeight : 0);
        const RECT area = at({x, y, x + size.bmWidth, y + size.bmHeight});

        // The ground is what hangs together with the corner that lies inside the sheet.
        constexpr COLORREF kGround = RGB(128, 128, 0);
        const MemoryContext memory(CreateCompatibleDC(context));
        const SelectedObject selected(memory.get(), bitmap.get());
        SetDCBrushColor(memory.get(), kGround);
        const SelectedObject brush(memory.get(), GetStockObject(DC_BRUSH));
        const int groundX = right ? 0 : size.bmWidth - 1, groundY = bottom ? 0 : size.bmHeight - 1;
        ExtFloodFill(memory.get(), groundX, groundY, GetPixel(memory.get(), groundX, groundY),
                     FLOODFILLSURFACE);
        TransparentBlt(context, area.left, area.top, widthOf(area), heightOf(area), memory.get(), 0, 0,
                       size.bmWidth, size.bmHeight, kGround);
    }
    void operator()(const Tint& tint) const {
        constexpr DWORD kAnd = 0x00A000C9;  // the brush and what is below
        const RECT area = at(tint.area);
        SetDCBrushColor(context, tint.colour);
        const SelectedObject brush(context, GetStockObject(DC_BRUSH));
        PatBlt(context, area.left, area.top, widthOf(area), heightOf(area), kAnd);
    }
    void operator()(const Clip& clip) const {
        SelectClipRgn(context, nullptr);
        if (!clip.area) return;
        const RECT area = at(*clip.area);
        IntersectClipRect(context, area.left, area.top, area.right, area.bottom);
    }
    void operator()(const FocusFrame& focus) const {
        const RECT area = at(focus.area);
        DrawFocusRect(context, &area);
    }
    void operator()(const Mirror& mirror) const {
        const RECT area = at(mirror.area);
        StretchBlt(context, area.right, area.top, -widthOf(area), heightOf(area), context, area.left,
                   area.top, widthOf(area), heightOf(area), SRCCOPY);
    }

private:
    LONG at(LONG pixels) const { return static_cast<LONG>(std::lround(pixels * scale)); }
    POINT at(POINT point) const { return {at(point.x), at(point.y)}; }
    RECT at(const RECT& area) const { return {at(area.left), at(area.top), at(area.right), at(area.bottom)}; }

    void fill(const RECT& area, COLORREF colour) const {
        SetDCBrushColor(context, colour);
        FillRect(context, &area, static_cast<HBRUSH>(GetStockObject(DC_BRUSH)));
    }
    /// Upright and level lines are filled, so that they are equally thick at any scale. `joined`: with
    /// corners.
    void line(POINT from, POINT to, const Pen& pen, bool joined) const {
        const LONG width = std::max<LONG>(at(pen.width), 1), before = at(pen.width / 2);
        if (pen.dotted || (from.x != to.x && from.y != to.y)) {
            const PenHandle made(
                CreatePen(pen.dotted ? PS_DOT : PS_SOLID, pen.dotted ? 1 : width, pen.colour));
            const SelectedObject selected(context, made.get());
            MoveToEx(context, at(from.x), at(from.y), nullptr);
            LineTo(context, at(to.x), at(to.y));
            return;
        }
        const bool level = from.y == to.y;
        LONG start = level ? from.x : from.y, end = level ? to.x : to.y;
        if (end < start) std::tie(start, end) = std::pair(end + 1, start + 1);
        const LONG beyond = joined ? width - before - at(1) : 0;
        const LONG first = at(start) - (joined ? before : 0), last = at(end) + beyond;
        const LONG side = at(level ? from.y : from.x) - before;
        fill(level ? RECT{first, side, last, side + width} : RECT{side, first, side + width, last},
             pen.colour);
    }

    const HDC context;
    const HMODULE library;
    const double scale;
    const int saved;
};

}  // namespace

double scaleFor(HDC context) {
    return static_cast<double>(GetDeviceCaps(context, LOGPIXELSY)) / kDotsPerInch;
}

void draw(HDC context, const Picture& picture, HMODULE library) {
    Drawer drawer(context, library);
    for (const Figure& figure : picture) std::visit(drawer, figure);
}

}  // namespace preview
