// The kinds of records in a metafile.
#pragma once

#include <wingdi.h>

#include <string>
#include <vector>

namespace platform::draw {

// The values are the type numbers stored in the file; readMetafileHeader compares a file's first
// field with Header. Names without a number count up from the one before, so the order matters: a
// name put in between would shift those after it up to the next explicit number.
enum class Emr : DWORD {
    Header = 1,
    PolyBezier,
    Polygon,
    Polyline,
    PolyBezierTo,
    PolylineTo,
    PolyPolyline,
    PolyPolygon,
    SetWindowExt,
    SetWindowOrg,
    SetViewportExt,
    SetViewportOrg,
    SetBrushOrg,
    EndOfFile,
    SetPixel,
    SetMapperFlags,
    SetMapMode,
    SetBkMode,
    SetPolyFillMode,
    SetRop2,
    SetStretchBltMode,
    SetTextAlign,
    SetColorAdjustment,
    SetTextColor,
    SetBkColor,
    OffsetClip,
    MoveTo,
    SetMetaRegion,
    ExcludeClipRect,
    IntersectClipRect,
    ScaleViewportExt,
    ScaleWindowExt,
    SaveContext,
    RestoreContext,
    SetWorldTransform,
    ModifyWorldTransform,
    SelectObject,
    CreatePen,
    CreateBrush,
    DeleteObject,
    AngleArc,
    Ellipse,
    Rectangle,
    RoundRect,
    Arc,
    Chord,
    Pie,
    SelectPalette,
    CreatePalette,
    SetPaletteEntries,
    ResizePalette,
    RealizePalette,
    FloodFill,
    LineTo,
    ArcTo,
    PolyDraw,
    SetArcDirection,
    SetMiterLimit,
    BeginPath,
    EndPath,
    CloseFigure,
    FillPath,
    StrokeAndFillPath,
    StrokePath,
    FlattenPath,
    WidenPath,
    SelectClipPath,
    AbortPath,
    // The count reaches 68 at AbortPath; 69 is left out, so it is set anew here.
    Comment = 70,
    FillRegion,
    FrameRegion,
    InvertRegion,
    PaintRegion,
    SelectClipRegion,
    BitBlt,
    StretchBlt,
    MaskBlt,
    PlgBlt,
    SetDibitsToDevice,
    StretchDibits,
    CreateFont,
    ExtTextOutA,
    ExtTextOutW,
    PolyBezier16,
    Polygon16,
    Polyline16,
    PolyBezierTo16,
    PolylineTo16,
    PolyPolyline16,
    PolyPolygon16,
    PolyDraw16,
    CreateMonoBrush,
    CreateDibPatternBrush,
    ExtCreatePen,
    PolyTextOutA,
    PolyTextOutW,
    SetIcmMode,
    // SetIcmMode is 98. From here on the numbers have gaps, so each name carries its own.
    SmallTextOut = 108,
    AlphaBlend = 114,
    SetLayout = 115,
    TransparentBlt = 116,
    GradientFill = 118,
};

/// What a metafile's header tells about the device it was made for.
struct DeviceExtent {
    // Both sizes together give the resolution: 1920 pixels over 508 millimetres are 96 to the
    // inch.
    SIZE pixels = {};
    SIZE millimetres = {};
};

/// A line of text as records tell it.
struct TextRecord {
    POINT reference = {};
    UINT options = 0;
    RECT area = {};
    std::u16string text;
    std::vector<INT> advances;
    // This value stands when whoever fills the record doesn't set another.
    DWORD graphicsMode = GM_ADVANCED;
};

}  // namespace platform::draw
