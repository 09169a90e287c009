/*
 * Draws a list of figures with GDI. For each figure std::visit picks the matching overload of
 * Drawer, which turns picture pixels into those of the context through at(). Figures share the
 * state of the context: a Clip holds until the next one, and Mirror works on pixels already there,
 * so the list must be drawn in order. The second draw paints the picture into a bitmap first and
 * copies that, turned, to its place.
 */
#include "preview/picture.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <tuple>

#include "control_draw.h"
#include "owned.h"
#include "text.h"

namespace preview {
namespace {

using Font = Owned<HFONT, DeleteObject>;
using PenHandle = Owned<HPEN, DeleteObject>;

/// Where text must begin so that its middle lies there once it is turned.
POINT beginOf(POINT middle, SIZE size, int degrees) {
    // GDI places text by its upper left corner, so this goes back from the middle by half the
    // size, turned by the angle. For text of 40 by 10 that is 20 left and 5 up when level; at 90
    // degrees it is 5 left and 20 down, from where the text runs upwards.
    const double angle = degrees * std::numbers::pi / 180;
    const double across = size.cx / 2, down = size.cy / 2;
    const auto rounded = [](double value) { return static_cast<LONG>(std::lround(value)); };
    return {middle.x - rounded(across * std::cos(angle) + down * std::sin(angle)),
            middle.y + rounded(across * std::sin(angle) - down * std::cos(angle))};
}

// Holds one context for the length of a drawing. The constructor saves its state and the
// destructor restores it, which undoes the clip, the colours and the background mode left by the
// figures. A copy would restore a second time, so copying is ruled out.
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
        // The right column and lower row are outside the area, hence the 1 taken off. Each side
        // leaves out its last point, which the next side begins with; the fifth corner closes the
        // ring.
        const POINT corners[] = {{area.left, area.top},
                                 {area.right - 1, area.top},
                                 {area.right - 1, area.bottom - 1},
                                 {area.left, area.bottom - 1},
                                 {area.left, area.top}};
        for (int i = 0; i < 4; ++i) line(corners[i], corners[i + 1], *box.outline, true);
    }
    void operator()(const Stroke& stroke) const { line(stroke.from, stroke.to, stroke.pen, false); }
    void operator()(const Oval& oval) const {
        const RECT area = at(oval.area);
        const SelectedObject brush(context, brushOf(oval.fill));
        // Made before it is selected, so that it is destroyed after the selection ends: a pen must
        // not be deleted while a context still uses it.
        const PenHandle outline = outlineOf(oval.outline);
        const SelectedObject pen(context, outline ? outline.get() : GetStockObject(NULL_PEN));
        // Without a pen GDI draws the oval one pixel smaller to the right and below, which this
        // makes up for.
        const LONG beyond = outline ? 0 : 1;
        Ellipse(context, area.left, area.top, area.right + beyond, area.bottom + beyond);
    }
    void operator()(const Shape& shape) const {
        std::vector<POINT> corners;
        for (const POINT& corner : shape.corners) corners.push_back(at(corner));
        const SelectedObject brush(context, brushOf(shape.fill));
        const PenHandle outline = outlineOf(shape.outline);
        const SelectedObject pen(context, outline ? outline.get() : GetStockObject(NULL_PEN));
        Polygon(context, corners.data(), static_cast<int>(corners.size()));
    }
    void operator()(const Label& label) const {
        LOGFONTW description{};
        description.lfHeight = at(label.height);
        // GDI counts in tenths of a degree, so 90 becomes 900.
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
        // Two white copies, shifted up left and down right, leave a rim around the text. The
        // coloured one must come last to lie over them.
        if (label.outlined) {
            write(-at(1), kWhite);
            write(at(1), kWhite);
        }
        write(0, label.colour);
    }
    void operator()(const Art& art) const {
        // On a finer screen a bitmap with twice the pixels is tried first, and the plain one
        // serves if there is none. `fineness` brings both to the same size in the picture: 32
        // pixels of the fine one count as 16, which at() then enlarges.
        Bitmap bitmap = scale > 1 ? load(art.number + kFinePicture) : Bitmap();
        const int fineness = bitmap ? 2 : 1;
        if (!bitmap) bitmap = load(art.number);
        BITMAP size{};
        if (!bitmap || !GetObjectW(bitmap.get(), sizeof size, &size)) return;
        const bool right = art.corner == Art::TopRight || art.corner == Art::BottomRight;
        const bool bottom = art.corner == Art::BottomLeft || art.corner == Art::BottomRight;
        const SIZE drawn = art.size.value_or(SIZE{size.bmWidth / fineness, size.bmHeight / fineness});
        // Moves from the corner that lies at the place to the upper left one. With a right corner
        // at 50 and a width of 16, the bitmap goes from 34 to 50.
        const LONG x = art.place.x - (right ? drawn.cx : 0), y = art.place.y - (bottom ? drawn.cy : 0);
        const RECT area = at({x, y, x + drawn.cx, y + drawn.cy});

        const MemoryContext memory(CreateCompatibleDC(context));
        const SelectedObject selected(memory.get(), bitmap.get());
        if (art.ground == Art::None) {
            SetStretchBltMode(context, HALFTONE);
            StretchBlt(context, area.left, area.top, widthOf(area), heightOf(area), memory.get(), 0, 0,
                       size.bmWidth, size.bmHeight, SRCCOPY);
            return;
        }
        COLORREF ground = kWhite;
        // Floods the ground from the corner opposite the one at the place, and then leaves that
        // colour out when copying. Spots of the old ground colour that are enclosed by the drawing
        // stay visible. The bitmap must not contain the flood colour itself, or those pixels would
        // vanish too.
        if (art.ground == Art::Around) {
            ground = RGB(128, 128, 0);
            SetDCBrushColor(memory.get(), ground);
            const SelectedObject brush(memory.get(), GetStockObject(DC_BRUSH));
            const int cornerX = right ? 0 : size.bmWidth - 1, cornerY = bottom ? 0 : size.bmHeight - 1;
            ExtFloodFill(memory.get(), cornerX, cornerY, GetPixel(memory.get(), cornerX, cornerY),
                         FLOODFILLSURFACE);
        }
        TransparentBlt(context, area.left, area.top, widthOf(area), heightOf(area), memory.get(), 0, 0,
                       size.bmWidth, size.bmHeight, ground);
    }
    void operator()(const Tint& tint) const {
        constexpr DWORD kAnd = 0x00A000C9;  // the brush and what is below
        const RECT area = at(tint.area);
        const SelectedObject brush(context, brushOf(tint.colour));
        // Each bit stays set only where both have it: white paper takes on the colour, black lines
        // stay black.
        PatBlt(context, area.left, area.top, widthOf(area), heightOf(area), kAnd);
    }
    void operator()(const Veil& veil) const {
        // A column one pixel wide is enough, since AlphaBlend stretches it over the area. The
        // negative height puts row 0 at the top.
        constexpr int kSteps = 32;
        BITMAPINFO format{};
        format.bmiHeader = {.biSize = sizeof(BITMAPINFOHEADER),
                            .biWidth = 1,
                            .biHeight = -kSteps,
                            .biPlanes = 1,
                            .biBitCount = 32};
        void* bits = nullptr;
        const Bitmap bitmap(CreateDIBSection(context, &format, DIB_RGB_COLORS, &bits, nullptr, 0));
        if (!bitmap) return;
        for (int i = 0; i < kSteps; ++i) {
            // Dividing by one less than the number of steps makes the last row reach `bottom`
            // exactly: from 0 to 255, row 0 gets 0, row 16 gets 131 and row 31 gets 255.
            const int alpha = veil.top + (veil.bottom - veil.top) * i / (kSteps - 1);
            // AlphaBlend expects colours already multiplied by their alpha: 255 at alpha 160 is
            // stored as 160.
            const auto part = [&](int colour) { return static_cast<std::uint32_t>(colour * alpha / 255); };
            static_cast<std::uint32_t*>(bits)[i] =
                static_cast<std::uint32_t>(alpha) << 24 | part(GetRValue(veil.colour)) << 16 |
                part(GetGValue(veil.colour)) << 8 | part(GetBValue(veil.colour));
        }
        const MemoryContext memory(CreateCompatibleDC(context));
        const SelectedObject selected(memory.get(), bitmap.get());
        const RECT area = at(veil.area);
        AlphaBlend(context, area.left, area.top, widthOf(area), heightOf(area), memory.get(), 0, 0, 1, kSteps,
                   {AC_SRC_OVER, 0, 255, AC_SRC_ALPHA});
    }
    void operator()(const Clip& clip) const {
        // The old limit goes first, because IntersectClipRect can only narrow what is there.
        // Without this, clips of successive pages would add up until nothing was visible.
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
        // The negative width makes the copy run leftwards from the right edge. Source and target
        // are the same context, so figures drawn later are not affected.
        StretchBlt(context, area.right, area.top, -widthOf(area), heightOf(area), context, area.left,
                   area.top, widthOf(area), heightOf(area), SRCCOPY);
    }

private:
    // Edges are rounded one by one, so areas that touch in the picture still touch when scaled.
    // Their widths can differ, though: at 1.5, the areas from 1 to 2 and from 2 to 3 become 1 and
    // 2 pixels wide.
    LONG at(LONG pixels) const { return static_cast<LONG>(std::lround(pixels * scale)); }
    POINT at(POINT point) const { return {at(point.x), at(point.y)}; }
    RECT at(const RECT& area) const { return {at(area.left), at(area.top), at(area.right), at(area.bottom)}; }

    Bitmap load(int number) const {
        return Bitmap(library ? LoadBitmapW(library, MAKEINTRESOURCEW(number)) : nullptr);
    }
    HGDIOBJ brushOf(COLORREF colour) const {
        // The stock brush has one colour per context and needs no deleting. Another call changes
        // the colour for whoever still has the brush selected.
        SetDCBrushColor(context, colour);
        return GetStockObject(DC_BRUSH);
    }
    PenHandle outlineOf(const std::optional<Pen>& pen) const {
        return PenHandle(pen ? CreatePen(PS_SOLID, at(pen->width), pen->colour) : nullptr);
    }
    void fill(const RECT& area, COLORREF colour) const {
        FillRect(context, &area, static_cast<HBRUSH>(brushOf(colour)));
    }
    /// Upright and level lines are filled, so that they are equally thick at any scale. `joined`: with
    /// corners.
    void line(POINT from, POINT to, const Pen& pen, bool joined) const {
        const LONG width = std::max<LONG>(at(pen.width), 1), before = at(pen.width / 2);
        // Slanting lines can't be filled as rectangles, and GDI dots a PS_DOT pen only at a width
        // of 1.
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
        // The first point is drawn and the last is not, whichever way the line runs. From 5 to 2
        // the pixels are 5, 4 and 3, so the range becomes 3 up to but not including 6.
        if (end < start) std::tie(start, end) = std::pair(end + 1, start + 1);
        // Joined lines reach half a pen further at both ends, so that thick sides fill the
        // corners. With a width of 4 at scale 1, a side from 0 to 99 covers -2 up to but not
        // including 100.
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

void fadeBetween(Picture& picture, const RECT& outer, const RECT& inner, COLORREF ground) {
    // The upper and lower bands take the full width and the side bands only the height between
    // them. If they overlapped, the corners would be veiled twice and look denser.
    const RECT bands[] = {{outer.left, outer.top, outer.right, inner.top},
                          {outer.left, inner.top, inner.left, inner.bottom},
                          {inner.right, inner.top, outer.right, inner.bottom},
                          {outer.left, inner.bottom, outer.right, outer.bottom}};
    for (const RECT& band : bands) picture.push_back(Veil{band, ground, kFaded, kFaded});
}

double scaleFor(HDC context) {
    // A screen of 144 dots per inch gives 1.5.
    return static_cast<double>(GetDeviceCaps(context, LOGPIXELSY)) / kDotsPerInch;
}

void draw(HDC context, const Picture& picture, HMODULE library) {
    Drawer drawer(context, library);
    for (const Figure& figure : picture) std::visit(drawer, figure);
}

void draw(HDC context, const Picture& picture, const Turned& turned, HMODULE library) {
    const double scale = scaleFor(context);
    const auto at = [&](LONG pixels) { return static_cast<LONG>(std::lround(pixels * scale)); };
    const LONG width = at(widthOf(turned.part)), height = at(heightOf(turned.part));
    const MemoryContext memory(CreateCompatibleDC(context));
    // Made to match the target context, since a fresh memory context would yield a bitmap in black
    // and white.
    const Bitmap bitmap(CreateCompatibleBitmap(context, width, height));
    if (!memory || !bitmap) return;
    const SelectedObject selected(memory.get(), bitmap.get());
    PatBlt(memory.get(), 0, 0, width, height, WHITENESS);
    // Puts the upper left corner of the part at pixel 0, 0 of the bitmap. The origin goes back to
    // 0 after drawing, since the copying below reads from there.
    SetWindowOrgEx(memory.get(), at(turned.part.left), at(turned.part.top), nullptr);
    draw(memory.get(), picture, library);
    SetWindowOrgEx(memory.get(), 0, 0, nullptr);

    const auto left = static_cast<FLOAT>(at(turned.place.left)),
               top = static_cast<FLOAT>(at(turned.place.top));
    const auto right = static_cast<FLOAT>(at(turned.place.right)),
               bottom = static_cast<FLOAT>(at(turned.place.bottom));
    // None, one and two quarter turns; a larger number would read past the end. With one turn, a
    // point x, y goes to right - y, top + x, so the upper left corner lands at the upper right.
    // Nothing is stretched, so the place must have the size of the turned part.
    const XFORM turns[] = {{1, 0, 0, 1, left, top}, {0, 1, -1, 0, right, top}, {-1, 0, 0, -1, right, bottom}};
    for (const RECT& area : turned.visible) {
        const int saved = SaveDC(context);
        // The clip is set before the turn, so that it is taken in the upright coordinates of the
        // context. Restoring at the end of each round removes both before the next area.
        IntersectClipRect(context, at(area.left), at(area.top), at(area.right), at(area.bottom));
        SetGraphicsMode(context, GM_ADVANCED);
        SetWorldTransform(context, &turns[turned.quarterTurns]);
        BitBlt(context, 0, 0, width, height, memory.get(), 0, 0, SRCCOPY);
        RestoreDC(context, saved);
    }
}

}  // namespace preview
