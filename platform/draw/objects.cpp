/*
 * Creates pens and brushes, holds the stock objects, and selects, describes and deletes drawing
 * objects. A handle is looked up to a shared object, and contexts hold the objects themselves, so
 * removing a handle doesn't end an object that a context still uses. Selecting sorts by the
 * object's type, puts it into the context's state and answers with the handle it replaced; a
 * recording context passes the object to its recorder first. Stock objects are made together on
 * first request and carry a mark that keeps them from being deleted.
 */
#include "draw/objects.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "draw/context.h"
#include "draw/screen.h"

namespace platform::draw {

// Without a buffer the answer is the full size, so callers can ask how much to provide. A short
// buffer gets the start of the record: 8 bytes of a 16-byte one are copied and 8 is returned. A
// size of 0 or less copies nothing.
int copyRecord(const void* source, int size, int bytes, void* record) {
    if (!record) return size;
    const int count = std::min(size, bytes);
    if (count <= 0) return 0;
    std::memcpy(record, source, static_cast<std::size_t>(count));
    return count;
}

int Pen::describe(int bytes, void* record) const {
    // Just the line style is told; the bits for type, caps and joins are masked away. The width is
    // in x, and y is 0.
    const LOGPEN pen = {style & PS_STYLE_MASK, {width, 0}, colour};
    return copyRecord(&pen, sizeof pen, bytes, record);
}

int Brush::describe(int bytes, void* record) const {
    const LOGBRUSH brush = {style, colour, static_cast<ULONG_PTR>(hatch)};
    return copyRecord(&brush, sizeof brush, bytes, record);
}

int Font::describe(int bytes, void* record) const {
    return copyRecord(&font, sizeof font, bytes, record);
}

int Palette::describe(int bytes, void* record) const {
    // A palette describes itself by its number of entries alone, as two bytes.
    const WORD count = static_cast<WORD>(entries.size());
    return copyRecord(&count, sizeof count, bytes, record);
}

// A COLORREF has red in its lowest byte and QRgb has it above green and blue: 0x000000FF becomes
// 0xFFFF0000, opaque red.
QRgb pixelOf(COLORREF colour) {
    return qRgb(GetRValue(colour), GetGValue(colour), GetBValue(colour));
}

namespace {

HGDIOBJ keep(std::shared_ptr<GraphicsObject> object) {
    // Marked before the handle exists, so nobody can get hold of a stock object that DeleteObject
    // would remove.
    object->stock = true;
    return openObject<HGDIOBJ>(std::move(object));
}

HGDIOBJ stockBrush(UINT style, COLORREF colour, bool followsContext = false) {
    auto brush = std::make_shared<Brush>();
    brush->style = style;
    brush->colour = colour;
    // Such a brush takes its colour from the context, so setting the context's colour has to tell
    // a recorder again.
    brush->followsContext = followsContext;
    return keep(std::move(brush));
}

HGDIOBJ stockPen(UINT style, COLORREF colour, bool followsContext = false) {
    auto pen = std::make_shared<Pen>();
    pen->style = style;
    pen->colour = colour;
    pen->followsContext = followsContext;
    return keep(std::move(pen));
}

HGDIOBJ stockFont(std::u16string_view face, int height, int weight, BYTE pitch) {
    auto font = std::make_shared<Font>();
    font->font.lfHeight = scaled(height);
    font->font.lfWeight = weight;
    font->font.lfPitchAndFamily = pitch;
    // No end is written after the name, so it must be shorter than the field's 32 characters and
    // the rest must already be zero.
    std::copy(face.begin(), face.end(), font->font.lfFaceName);
    return keep(std::move(font));
}

std::array<HGDIOBJ, 20> makeStock() {
    // The index is the stock number. Number 9 is never filled and stays null, which GetStockObject
    // passes on.
    std::array<HGDIOBJ, 20> all = {};
    all[WHITE_BRUSH] = stockBrush(BS_SOLID, RGB(255, 255, 255));
    all[LTGRAY_BRUSH] = stockBrush(BS_SOLID, RGB(192, 192, 192));
    all[GRAY_BRUSH] = stockBrush(BS_SOLID, RGB(128, 128, 128));
    all[DKGRAY_BRUSH] = stockBrush(BS_SOLID, RGB(64, 64, 64));
    all[BLACK_BRUSH] = stockBrush(BS_SOLID, RGB(0, 0, 0));
    all[NULL_BRUSH] = stockBrush(BS_NULL, 0);
    all[DC_BRUSH] = stockBrush(BS_SOLID, RGB(255, 255, 255), true);
    all[WHITE_PEN] = stockPen(PS_SOLID, RGB(255, 255, 255));
    all[BLACK_PEN] = stockPen(PS_SOLID, RGB(0, 0, 0));
    all[NULL_PEN] = stockPen(PS_NULL, 0);
    all[DC_PEN] = stockPen(PS_SOLID, RGB(0, 0, 0), true);
    constexpr int kOemFixedFont = 10, kSystemFixedFont = 16;
    // Three numbers share one object, and therefore one handle.
    all[kOemFixedFont] = all[kSystemFixedFont] = all[ANSI_FIXED_FONT] =
        stockFont(u"Courier", 12, FW_NORMAL, FIXED_PITCH | FF_MODERN);
    all[ANSI_VAR_FONT] = stockFont(u"MS Sans Serif", 12, FW_NORMAL, VARIABLE_PITCH | FF_SWISS);
    all[SYSTEM_FONT] = all[DEVICE_DEFAULT_FONT] =
        stockFont(u"System", 16, FW_BOLD, VARIABLE_PITCH | FF_SWISS);
    all[DEFAULT_GUI_FONT] = stockFont(u"MS Shell Dlg", -11, FW_NORMAL, DEFAULT_PITCH);
    auto palette = std::make_shared<Palette>();
    for (int i = 0; i < 20; ++i) {  // the system's own colours: eight dark, four pale, eight bright ones
        // Red is the lowest byte here, so 0x000080 is a dark red and 0xFF0000 a bright blue.
        constexpr COLORREF kColours[] = {0x000000, 0x000080, 0x008000, 0x008080, 0x800000, 0x800080, 0x808000,
                                         0xC0C0C0, 0xC0DCC0, 0xF0CAA6, 0xF0FBFF, 0xA4A0A0, 0x808080, 0x0000FF,
                                         0x00FF00, 0x00FFFF, 0xFF0000, 0xFF00FF, 0xFFFF00, 0xFFFFFF};
        palette->entries.push_back(
            {GetRValue(kColours[i]), GetGValue(kColours[i]), GetBValue(kColours[i]), 0});
    }
    all[DEFAULT_PALETTE] = keep(std::move(palette));
    return all;
}

/// Puts an object in the place of the current one and gives the old one's handle.
template <class T>
HGDIOBJ replaceCurrent(std::shared_ptr<T>& current, std::shared_ptr<GraphicsObject> object) {
    // The old handle is read first, because the assignment may free the old object. The cast below
    // checks nothing: the caller has to pass an object of type T, which the switch in select
    // ensures.
    const HGDIOBJ old = current->handle;
    current = std::static_pointer_cast<T>(std::move(object));
    return old;
}

HGDIOBJ selectBitmap(Context& context, std::shared_ptr<Bitmap> bitmap) {
    // Only memory contexts take bitmaps, and a bitmap belongs to one context at a time.
    if (!context.inMemory()) return nullptr;
    const HGDIOBJ old = context.state.bitmap->handle;
    // Selecting the current bitmap again succeeds and changes nothing. This must come before the
    // next test, which would refuse it as already selected.
    if (bitmap == context.state.bitmap) return old;
    if (bitmap->selectedIn) return nullptr;
    context.selectBitmap(std::move(bitmap));
    return old;
}

// The meaning of lbHatch depends on the style: a hatch number for one, a bitmap's handle for
// another. Styles not listed here give null, and so does a bad hatch or bitmap.
std::shared_ptr<Brush> makeBrush(const LOGBRUSH& record) {
    auto brush = std::make_shared<Brush>();
    brush->style = record.lbStyle;
    brush->colour = record.lbColor;
    switch (record.lbStyle) {
        case BS_SOLID:
        case BS_NULL:
            return brush;
        case BS_HATCHED:
            // There are six hatches, 0 to 5. The field is unsigned, so a negative number given to
            // CreateHatchBrush arrives as a huge one and is refused here as well.
            if (record.lbHatch > 5) return nullptr;
            brush->hatch = static_cast<int>(record.lbHatch);
            return brush;
        case BS_PATTERN: {
            const auto bitmap = objectOf<Bitmap>(reinterpret_cast<HBITMAP>(record.lbHatch));
            if (!bitmap) return nullptr;
            bitmap->takeFromMemory();
            // A copy of its own, so the brush keeps its pattern when the bitmap is later drawn on
            // or deleted.
            brush->pattern = bitmap->image().copy();
            brush->monochrome = bitmap->monochrome();
            return brush;
        }
        default:
            return nullptr;
    }
}

}  // namespace

HGDIOBJ select(Context& context, std::shared_ptr<GraphicsObject> object) {
    // This comes first because the object is moved away below.
    if (context.recorder) context.recorder->select(object);
    // The type decides the static cast, so each class must report the type that belongs to it.
    // Palettes, metafiles and other kinds aren't selected here and give null.
    switch (object->type()) {
        case OBJ_PEN:
            return replaceCurrent(context.state.pen, std::move(object));
        case OBJ_BRUSH:
            return replaceCurrent(context.state.brush, std::move(object));
        case OBJ_FONT:
            return replaceCurrent(context.state.font, std::move(object));
        case OBJ_BITMAP:
            return selectBitmap(context, std::static_pointer_cast<Bitmap>(std::move(object)));
        default:
            return nullptr;
    }
}

}  // namespace platform::draw

using namespace platform::draw;
using platform::objectOf;

HGDIOBJ GetStockObject(int index) {
    // Made once, on the first call. The font heights are therefore those that scaled() gave at
    // that moment.
    static const auto all = makeStock();
    return index >= 0 && index < static_cast<int>(all.size()) ? all[static_cast<std::size_t>(index)]
                                                              : nullptr;
}

HGDIOBJ SelectObject(HDC context, HGDIOBJ handle) {
    const auto dc = contextOf(context);
    auto object = objectOf<GraphicsObject>(handle);
    if (!dc || !object) return nullptr;
    if (object->type() == OBJ_REGION)  // the answer is the kind of region, not an object
        return reinterpret_cast<HGDIOBJ>(
            static_cast<std::intptr_t>(SelectClipRgn(context, static_cast<HRGN>(handle))));
    return select(*dc, std::move(object));
}

BOOL DeleteObject(HGDIOBJ handle) {
    const auto object = objectOf<GraphicsObject>(handle);
    if (!object) return FALSE;
    // One that is still selected lives on until the context lets it go.
    if (!object->stock) platform::removeObject(reinterpret_cast<std::uintptr_t>(handle));
    return TRUE;
}

HGDIOBJ GetCurrentObject(HDC context, UINT type) {
    const auto dc = contextOf(context);
    if (!dc) return nullptr;
    switch (type) {
        case OBJ_PEN:
            return dc->state.pen->handle;
        case OBJ_BRUSH:
            return dc->state.brush->handle;
        case OBJ_FONT:
            return dc->state.font->handle;
        case OBJ_PAL:
            return dc->state.palette->handle;
        case OBJ_BITMAP:
            // Contexts that don't draw into memory may have no bitmap, hence the test that the
            // other kinds do without.
            return dc->state.bitmap ? dc->state.bitmap->handle : nullptr;
        default:
            return nullptr;
    }
}

int GetObjectW(HGDIOBJ handle, int bytes, LPVOID record) {
    const auto object = objectOf<GraphicsObject>(handle);
    return object ? object->describe(bytes, record) : 0;
}

COLORREF SetDCPenColor(HDC context, COLORREF colour) {
    const auto dc = contextOf(context);
    if (!dc) return CLR_INVALID;
    const COLORREF old = std::exchange(dc->state.penColour, colour);
    // A recording has to learn of the new colour, so the pen is recorded as selected again. Pens
    // with a colour of their own aren't affected by the change and need no record.
    if (dc->recorder && dc->state.pen->followsContext) dc->recorder->select(dc->state.pen);
    return old;
}

COLORREF SetDCBrushColor(HDC context, COLORREF colour) {
    const auto dc = contextOf(context);
    if (!dc) return CLR_INVALID;
    const COLORREF old = std::exchange(dc->state.brushColour, colour);
    // The same as for the pen: selecting the brush once more brings the new colour into the
    // recording.
    if (dc->recorder && dc->state.brush->followsContext) dc->recorder->select(dc->state.brush);
    return old;
}

HPEN CreatePen(int style, int width, COLORREF colour) {
    auto pen = std::make_shared<Pen>();
    pen->style = static_cast<UINT>(style) & PS_STYLE_MASK;
    // Styles above PS_INSIDEFRAME become solid lines instead of failing; PS_USERSTYLE ends up
    // here, since this call has no lengths to give it.
    if (pen->style > PS_INSIDEFRAME) pen->style = PS_SOLID;
    // The sign is dropped, so -3 gives a pen 3 wide.
    pen->width = std::abs(width);
    pen->colour = colour;
    return openObject<HPEN>(std::move(pen));
}

HPEN ExtCreatePen(DWORD style, DWORD width, const LOGBRUSH* brush, DWORD count, const DWORD* lengths) {
    const bool userStyle = (style & PS_STYLE_MASK) == PS_USERSTYLE;
    constexpr DWORD kMostLengths = 16;
    // Lengths and the user style require each other: either one without the other fails. The last
    // style allowed is the one just after PS_USERSTYLE, which is PS_ALTERNATE.
    if (!brush || userStyle != (count > 0 && lengths) || count > kMostLengths ||
        (style & PS_STYLE_MASK) > PS_USERSTYLE + 1)
        return nullptr;
    // Cosmetic pens, the ones that aren't geometric, must have width 1.
    if ((style & PS_TYPE_MASK) != PS_GEOMETRIC && width != 1) return nullptr;
    auto pen = std::make_shared<Pen>();
    // The whole style is kept, with type, caps and joins, where CreatePen keeps the line style
    // alone.
    pen->style = style;
    // Limited before the cast, or a width above INT32_MAX would turn negative.
    pen->width = static_cast<int>(std::min<DWORD>(width, INT32_MAX));
    pen->colour = brush->lbColor;
    // A pen with an empty brush draws nothing. Just the line style is exchanged; the other bits
    // stay.
    if (brush->lbStyle == BS_NULL) pen->style = (style & ~PS_STYLE_MASK) | PS_NULL;
    if (userStyle) pen->lengths.assign(lengths, lengths + count);
    // Hatches and patterns apply to geometric pens; a cosmetic pen with such a brush keeps the
    // plain colour. If makeBrush refuses the brush, no pen is made.
    if (pen->geometric() && (brush->lbStyle == BS_HATCHED || brush->lbStyle == BS_PATTERN)) {
        pen->fill = makeBrush(*brush);
        if (!pen->fill) return nullptr;
    }
    return openObject<HPEN>(std::move(pen));
}

HBRUSH CreateSolidBrush(COLORREF colour) {
    const LOGBRUSH brush = {BS_SOLID, colour, 0};
    return CreateBrushIndirect(&brush);
}

HBRUSH CreateHatchBrush(int hatch, COLORREF colour) {
    const LOGBRUSH brush = {BS_HATCHED, colour, static_cast<ULONG_PTR>(hatch)};
    return CreateBrushIndirect(&brush);
}

// The other two brush calls here end in this one, so makeBrush is the single place that decides
// which brushes are valid. A null record gives null.
HBRUSH CreateBrushIndirect(const LOGBRUSH* record) {
    auto brush = record ? makeBrush(*record) : nullptr;
    return brush ? openObject<HBRUSH>(std::move(brush)) : nullptr;
}
