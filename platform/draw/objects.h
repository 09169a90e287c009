// What is selected into contexts: pens, brushes, fonts, bitmaps, regions, palettes.
#pragma once

#include <wingdi.h>

#include <memory>
#include <vector>

#include <QColor>
#include <QImage>
#include <QRegion>

#include "kernel/handles.h"

namespace platform::draw {

struct GraphicsObject : Object {
    HGDIOBJ handle = nullptr;
    bool stock = false;  // belongs to the system: deleting it does nothing, and tests don't count it

    virtual UINT type() const = 0;
    /// GetObjectW: the bytes written, or needed when there is no record.
    virtual int describe(int, void*) const { return 0; }
};

struct Brush;

struct Pen : GraphicsObject {
    UINT style = PS_SOLID;
    int width = 0;  // logical units; 0: always one pixel
    COLORREF colour = 0;
    std::vector<DWORD> lengths;   // PS_USERSTYLE
    std::shared_ptr<Brush> fill;  // of wide lines that aren't of one colour
    bool followsContext = false;  // DC_PEN

    UINT type() const override { return OBJ_PEN; }
    int describe(int bytes, void* record) const override;
    UINT line() const { return style & PS_STYLE_MASK; }
    bool geometric() const { return (style & PS_TYPE_MASK) == PS_GEOMETRIC; }
};

struct Brush : GraphicsObject {
    UINT style = BS_SOLID;
    COLORREF colour = 0;
    int hatch = 0;
    QImage pattern;
    bool monochrome = false;      // the pattern takes the context's text and background colours
    bool followsContext = false;  // DC_BRUSH

    UINT type() const override { return OBJ_BRUSH; }
    int describe(int bytes, void* record) const override;
};

struct Font : GraphicsObject {
    LOGFONTW font = {};

    UINT type() const override { return OBJ_FONT; }
    int describe(int bytes, void* record) const override;
};

struct Region : GraphicsObject {
    QRegion area;

    UINT type() const override { return OBJ_REGION; }
};

struct Palette : GraphicsObject {
    std::vector<PALETTEENTRY> entries;

    UINT type() const override { return OBJ_PAL; }
    int describe(int bytes, void* record) const override;
};

template <class Handle>
Handle openObject(std::shared_ptr<GraphicsObject> object) {
    GraphicsObject& opened = *object;
    const auto handle = handleFor<Handle>(std::move(object));
    opened.handle = handle;
    return handle;
}

template <class T>
std::shared_ptr<T> stockObject(int index) {
    return objectOf<T>(GetStockObject(index));
}

/// Writes a record as GetObjectW does: as much as fits.
int copyRecord(const void* source, int size, int bytes, void* record);

QRgb pixelOf(COLORREF colour);
inline QColor colourOf(COLORREF colour) {
    return QColor::fromRgb(pixelOf(colour));
}
inline COLORREF colourRef(QRgb pixel) {
    return RGB(qRed(pixel), qGreen(pixel), qBlue(pixel));
}

}  // namespace platform::draw
