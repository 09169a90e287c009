#include "preview/picture.h"

#include <cmath>
#include <numbers>

#include "control_draw.h"
#include "owned.h"
#include "text.h"

namespace preview {
namespace {

using Font = Owned<HFONT, DeleteObject>;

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
    Drawer(HDC context, HMODULE library) : context(context), library(library), saved(SaveDC(context)) {
        SelectObject(context, GetStockObject(NULL_BRUSH));
        SetBkMode(context, TRANSPARENT);
    }
    ~Drawer() { RestoreDC(context, saved); }
    Drawer(const Drawer&) = delete;

    void operator()(const Box& box) {
        if (box.fill) fill(box.area, *box.fill);
        if (!box.outline) return;
        select(*box.outline);
        Rectangle(context, box.area.left, box.area.top, box.area.right, box.area.bottom);
    }
    void operator()(const Stroke& stroke) {
        select(stroke.pen);
        MoveToEx(context, stroke.from.x, stroke.from.y, nullptr);
        LineTo(context, stroke.to.x, stroke.to.y);
    }
    void operator()(const Shape& shape) {
        if (shape.outline)
            select(*shape.outline);
        else
            SelectObject(context, GetStockObject(NULL_PEN));
        current.reset();
        SetDCBrushColor(context, shape.fill);
        const SelectedObject brush(context, GetStockObject(DC_BRUSH));
        Polygon(context, shape.corners.data(), static_cast<int>(shape.corners.size()));
    }
    void operator()(const Label& label) {
        LOGFONTW description{};
        description.lfHeight = label.height;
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
        const POINT begin = beginOf(label.middle, size, label.degrees);
        const auto write = [&](LONG beside, COLORREF colour) {
            SetTextColor(context, colour);
            ExtTextOutW(context, begin.x + beside, begin.y + beside, ETO_CLIPPED, &label.within,
                        label.text.data(), length, nullptr);
        };
        if (label.outlined) {
            write(-1, kWhite);
            write(1, kWhite);
        }
        write(0, label.colour);
    }
    void operator()(const Art& art) {
        const Bitmap bitmap(library ? LoadBitmapW(library, MAKEINTRESOURCEW(art.number)) : nullptr);
        BITMAP size{};
        if (!bitmap || !GetObjectW(bitmap.get(), sizeof size, &size)) return;
        const bool right = art.corner == Art::TopRight || art.corner == Art::BottomRight;
        const bool bottom = art.corner == Art::BottomLeft || art.corner == Art::BottomRight;
        drawTransparentBitmap(context, bitmap.get(), art.place.x - (right ? size.bmWidth : 0),
                              art.place.y - (bottom ? size.bmHeight : 0));
    }
    void operator()(const Tint& tint) {
        const LONG width = widthOf(tint.area), height = heightOf(tint.area);
        SetDCBrushColor(context, tint.colour);
        const SelectedObject brush(context, GetStockObject(DC_BRUSH));
        constexpr DWORD kPatternAnd = 0x00A000C9;
        PatBlt(context, tint.area.left, tint.area.top, width, height, kPatternAnd);
    }
    void operator()(const Clip& clip) {
        SelectClipRgn(context, nullptr);
        if (clip.area)
            IntersectClipRect(context, clip.area->left, clip.area->top, clip.area->right, clip.area->bottom);
    }
    void operator()(const Mirror& mirror) {
        const RECT& area = mirror.area;
        StretchBlt(context, area.right, area.top, -widthOf(area), heightOf(area), context, area.left,
                   area.top, widthOf(area), heightOf(area), SRCCOPY);
    }

private:
    void fill(const RECT& area, COLORREF colour) {
        SetDCBrushColor(context, colour);
        FillRect(context, &area, static_cast<HBRUSH>(GetStockObject(DC_BRUSH)));
    }
    /// Most figures follow one with the same pen.
    void select(const Pen& pen) {
        if (current && current->colour == pen.colour && current->width == pen.width &&
            current->dotted == pen.dotted)
            return;
        current = pen;
        if (pen.width == 1 && !pen.dotted) {
            SelectObject(context, GetStockObject(DC_PEN));
            SetDCPenColor(context, pen.colour);
            return;
        }
        Owned<HPEN, DeleteObject> made(CreatePen(pen.dotted ? PS_DOT : PS_SOLID, pen.width, pen.colour));
        SelectObject(context, made.get());
        penInUse = std::move(made);
    }

    const HDC context;
    const HMODULE library;
    const int saved;
    std::optional<Pen> current;
    Owned<HPEN, DeleteObject> penInUse;
};

}  // namespace

void draw(HDC context, const Picture& picture, HMODULE library) {
    Drawer drawer(context, library);
    for (const Figure& figure : picture) std::visit(drawer, figure);
}

}  // namespace preview
