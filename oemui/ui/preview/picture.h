// A picture as a list of plain figures, in the order in which they are drawn. What lies where can be seen,
// and tested, without drawing it. Its pixels are those of a plain screen; a finer one shows it larger.
#pragma once

#include <windows.h>
#include <optional>
#include <string>
#include <variant>
#include <vector>

namespace preview {

inline constexpr int kDotsPerInch = 96;

inline constexpr COLORREF kBlack = RGB(0, 0, 0), kWhite = RGB(255, 255, 255), kGrey = RGB(128, 128, 128);
inline constexpr BYTE kFaded = 160;  // a veil through which things can still be seen
inline constexpr COLORREF kGreen = RGB(0, 255, 0), kBlue = RGB(0, 0, 255);

struct Pen {
    COLORREF colour = kBlack;
    int width = 1;
    bool dotted = false;
};

// Of areas the right column and the lower row are outside, of strokes the last point.

struct Box {
    RECT area;
    std::optional<COLORREF> fill;
    std::optional<Pen> outline;
};
struct Stroke {
    POINT from, to;
    Pen pen;
};
struct Oval {
    RECT area;
    COLORREF fill;
    std::optional<Pen> outline;
};
struct Shape {
    std::vector<POINT> corners;
    COLORREF fill;
    std::optional<Pen> outline;
};
/// Text that turns about its middle.
struct Label {
    std::u16string text;
    POINT middle;
    int degrees = 0;  // counter-clockwise
    std::u16string face;
    int height = 0;  // as in LOGFONTW
    int weight = FW_NORMAL;
    bool italic = false;
    COLORREF colour = kBlack;
    bool outlined = false;  // in white
    RECT within{};          // it is cut off there
};
/// A bitmap of the picture library, without its ground.
struct Art {
    int number;
    /// Which of its corners lies at the place.
    enum Corner { TopLeft, TopRight, BottomLeft, BottomRight } corner;
    POINT place;
    std::optional<SIZE> size;  // to which it is stretched
    /// What isn't drawn: the colour of its outer corner as far as that hangs together, or all white.
    enum Ground { Around, White, None } ground = Around;
};
/// Lets what is below show through, as ink on paper does.
struct Tint {
    RECT area;
    COLORREF colour;
};
/// What follows is drawn inside the area only; none: everywhere again.
struct Clip {
    std::optional<RECT> area;
};
/// A colour laid over what is below, more or less densely from top to bottom: 0 to 255.
struct Veil {
    RECT area;
    COLORREF colour;
    BYTE top, bottom;
};
/// Shows that the keyboard acts here.
struct FocusFrame {
    RECT area;
};
/// Exchanges left and right in what has been drawn so far.
struct Mirror {
    RECT area;
};

using Figure = std::variant<Box, Stroke, Oval, Shape, Label, Art, Tint, Veil, Clip, Mirror, FocusFrame>;
using Picture = std::vector<Figure>;

/// Without a library the bitmaps are left out.
void draw(HDC context, const Picture& picture, HMODULE library);
/// Draws part of a picture turned clockwise, so that it fills a place, where that is visible.
struct Turned {
    RECT part;
    int quarterTurns = 0;  // 0 to 2
    RECT place;
    std::vector<RECT> visible;
};
void draw(HDC context, const Picture& picture, const Turned& turned, HMODULE library);
/// How much larger than its own pixels a context shows the picture.
double scaleFor(HDC context);

/// What lies between two frames fades into the ground.
void fadeBetween(Picture& picture, const RECT& outer, const RECT& inner, COLORREF ground);

constexpr LONG widthOf(const RECT& area) {
    return area.right - area.left;
}
constexpr LONG heightOf(const RECT& area) {
    return area.bottom - area.top;
}
constexpr RECT shrunk(const RECT& area, LONG by) {
    return {area.left + by, area.top + by, area.right - by, area.bottom - by};
}
constexpr RECT moved(const RECT& area, LONG x, LONG y) {
    return {area.left + x, area.top + y, area.right + x, area.bottom + y};
}

}  // namespace preview
