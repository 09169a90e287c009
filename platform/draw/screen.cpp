/*
 * Answers what a program asks about its display from two shared values, the list of screens and
 * the resolution, and from constant tables. setScreens replaces both values; sizes, millimetres
 * and scaled measures are worked out from them at each call, so later answers follow at once, but
 * numbers handed out earlier don't. Measures are kept for 96 pixels an inch and pass through
 * scaled on their way out, while colours and their brushes stay as they are. The first screen is
 * the main one, and the code relies on its being there.
 */
#include "draw/screen.h"

#include <winuser.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <iterator>

#include "draw/objects.h"

namespace platform::draw {
namespace {

constexpr int kUsualResolution = 96;  // pixels per inch

// Must hold at least one screen: mainSize takes the first and screenAt follows the nearest without
// looking whether the list is empty.
std::vector<RECT> screens = {{0, 0, kScreenWidth, kScreenHeight}};
int resolution = kUsualResolution;

SIZE mainSize() {
    const RECT& main = screens.front();
    return {main.right - main.left, main.bottom - main.top};
}

// An inch has 25.4 mm, so both sides are taken tenfold to stay with whole numbers. Half the
// divisor is added to round to the nearest: 1080 pixels at 96 an inch give (274320 + 480) / 960 =
// 286.
int millimetres(int pixels) {
    return (pixels * 254 + resolution * 5) / (resolution * 10);
}

struct Measure {
    int index;
    int value;
};

// Only answers that don't depend on the screen stand here; screenCapability works out the others
// before it looks into this table. An index in neither place answers 0.
constexpr Measure kCapabilities[] = {
    {DRIVERVERSION, 0x4000}, {TECHNOLOGY, DT_RASDISPLAY}, {BITSPIXEL, 32}, {PLANES, 1},
    {NUMCOLORS, -1},         {RASTERCAPS, 0x7E99},  // transfers, large bitmaps, stretching, flood fills; no
                                                    // palette
};

// For 96 pixels an inch; GetSystemMetrics scales what it finds.
constexpr Measure kMetrics[] = {
    {SM_CXVSCROLL, 17}, {SM_CYHSCROLL, 17}, {SM_CYCAPTION, 23}, {SM_CXICON, 32},   {SM_CYICON, 32},
    {SM_CXEDGE, 2},     {SM_CYEDGE, 2},     {SM_CXSMICON, 16},  {SM_CYSMICON, 16},
};

template <std::size_t N>
int valueOf(const Measure (&table)[N], int index) {
    const auto* found = std::find_if(std::begin(table), std::end(table),
                                     [=](const Measure& one) { return one.index == index; });
    return found == std::end(table) ? 0 : found->value;
}

// By number, COLOR_SCROLLBAR first.
constexpr std::array<COLORREF, 31> kColours = {
    RGB(200, 200, 200), RGB(0, 0, 0),       RGB(153, 180, 209), RGB(191, 205, 219), RGB(240, 240, 240),
    RGB(255, 255, 255), RGB(100, 100, 100), RGB(0, 0, 0),       RGB(0, 0, 0),       RGB(0, 0, 0),
    RGB(180, 180, 180), RGB(244, 247, 252), RGB(171, 171, 171), RGB(0, 120, 215),   RGB(255, 255, 255),
    RGB(240, 240, 240), RGB(160, 160, 160), RGB(109, 109, 109), RGB(0, 0, 0),       RGB(0, 0, 0),
    RGB(255, 255, 255), RGB(105, 105, 105), RGB(227, 227, 227), RGB(0, 0, 0),       RGB(255, 255, 225),
    RGB(0, 0, 0),       RGB(0, 102, 204),   RGB(185, 209, 234), RGB(215, 228, 242), RGB(0, 120, 215),
    RGB(240, 240, 240),
};

// The caller has to set cbSize first. It may be the whole record or the one without the last int,
// and just that many bytes are written, so a short record isn't overrun.
bool fillNonClientMetrics(void* data) {
    auto* record = static_cast<NONCLIENTMETRICSW*>(data);
    constexpr UINT withoutLast = sizeof(NONCLIENTMETRICSW) - sizeof(int);
    const UINT bytes = record->cbSize;
    if (bytes != withoutLast && bytes != sizeof(NONCLIENTMETRICSW)) return false;
    NONCLIENTMETRICSW all = {};
    // The copy below overwrites the caller's size too, so it has to carry the same number.
    all.cbSize = bytes;
    all.iBorderWidth = 1;
    // Scaled already by GetSystemMetrics; another call of scaled would enlarge it twice.
    all.iScrollWidth = all.iScrollHeight = GetSystemMetrics(SM_CXVSCROLL);
    all.iCaptionWidth = all.iCaptionHeight = all.iSmCaptionWidth = all.iSmCaptionHeight = scaled(22);
    all.iMenuWidth = all.iMenuHeight = scaled(19);
    all.lfCaptionFont = all.lfSmCaptionFont = all.lfMenuFont = all.lfStatusFont = all.lfMessageFont =
        messageFont();
    std::memcpy(data, &all, bytes);
    return true;
}

}  // namespace

// The fineness is rounded to whole pixels an inch: 1.5 gives 144, 1.1 gives 106.
void setScreens(std::vector<RECT> newScreens, double fineness) {
    screens = std::move(newScreens);
    resolution = static_cast<int>(std::lround(kUsualResolution * fineness));
}

// Adds the distances across and down; both are 0 inside. Right and bottom lie outside, so x = 1920
// is 1 away from a screen that ends at 1920. Of equally near screens the first wins.
RECT screenAt(POINT place) {
    const auto distance = [=](const RECT& one) {
        return std::max({one.left - place.x, place.x - one.right + 1, LONG{0}}) +
               std::max({one.top - place.y, place.y - one.bottom + 1, LONG{0}});
    };
    return *std::ranges::min_element(screens, {}, distance);
}

RECT movedOnto(const RECT& screen, const RECT& area) {
    const LONG width = area.right - area.left, height = area.bottom - area.top;
    // The left edge is applied last and so wins over the right one. On a screen from 0 to 1920 an
    // area of width 300 at 1800 moves to 1620; one of width 2000 would go to -80 and is put at 0.
    const LONG left = std::max(std::min(area.left, screen.right - width), screen.left);
    const LONG top = std::max(std::min(area.top, screen.bottom - height), screen.top);
    return {left, top, left + width, top + height};
}

int scaled(int pixels) {
    return MulDiv(pixels, resolution, kUsualResolution);
}

int screenCapability(int index) {
    switch (index) {
        case HORZRES:
        case DESKTOPHORZRES:
            return mainSize().cx;
        case VERTRES:
        case DESKTOPVERTRES:
            return mainSize().cy;
        case HORZSIZE:
            return millimetres(mainSize().cx);
        case VERTSIZE:
            return millimetres(mainSize().cy);
        case LOGPIXELSX:
        case LOGPIXELSY:
            return resolution;
        default:
            return valueOf(kCapabilities, index);
    }
}

LOGFONTW messageFont() {
    LOGFONTW font = {};
    // A negative height means the letters' own height, without the leading above them.
    font.lfHeight = -scaled(12);
    font.lfWeight = FW_NORMAL;
    font.lfCharSet = DEFAULT_CHARSET;
    constexpr std::u16string_view face = u"Segoe UI";
    // The record was zeroed, which leaves the ending zero behind the name.
    std::copy(face.begin(), face.end(), font.lfFaceName);
    return font;
}

}  // namespace platform::draw

using namespace platform::draw;

// A number outside the table answers 0, which is black as well.
COLORREF GetSysColor(int index) {
    return index >= 0 && index < static_cast<int>(kColours.size()) ? kColours[static_cast<std::size_t>(index)]
                                                                   : 0;
}

HBRUSH GetSysColorBrush(int index) {
    // Made once, at the first call, and in the order of kColours, so that both functions take the
    // same index. Later calls hand out the same handles.
    static const auto brushes = [] {
        std::array<HBRUSH, kColours.size()> all;
        for (std::size_t i = 0; i < all.size(); ++i) {
            auto brush = std::make_shared<Brush>();
            brush->colour = kColours[i];
            brush->stock = true;
            all[i] = openObject<HBRUSH>(std::move(brush));
        }
        return all;
    }();
    return index >= 0 && index < static_cast<int>(brushes.size()) ? brushes[static_cast<std::size_t>(index)]
                                                                  : nullptr;
}

// Screen sizes are real pixels already, and borders stay one pixel thin at any resolution; only
// the table's values are scaled.
int GetSystemMetrics(int index) {
    if (index == SM_CXSCREEN) return mainSize().cx;
    if (index == SM_CYSCREEN) return mainSize().cy;
    const bool line = index == SM_CXBORDER || index == SM_CYBORDER;
    return line ? 1 : scaled(valueOf(kMetrics, index));
}

BOOL SystemParametersInfoW(UINT action, UINT, LPVOID data, UINT) {
    if (!data) return FALSE;
    switch (action) {
        // The whole main screen: nothing is taken off for a task bar.
        case SPI_GETWORKAREA:
            *static_cast<RECT*>(data) = screens.front();
            return TRUE;
        case SPI_GETNONCLIENTMETRICS:
            return fillNonClientMetrics(data);
        default:
            return FALSE;
    }
}
