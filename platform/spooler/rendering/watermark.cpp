#include "spooler/rendering/watermark.h"

#include <algorithm>
#include <cmath>
#include <string>

namespace platform::spooler {
namespace {

enum AngleMode { kDiagonal, kHorizontal, kGivenAngle };
enum Style { kBold = 1, kItalic = 2, kBoldItalic = 3 };

/// From the lightest shade to the darkest one.
COLORREF colourOf(const WatermarkRecord& watermark) {
    constexpr COLORREF kColours[] = {RGB(0, 0, 0),     RGB(255, 0, 0), RGB(255, 216, 0), RGB(0, 160, 0),
                                     RGB(0, 180, 216), RGB(0, 0, 255), RGB(216, 0, 216)};
    constexpr double kLightest = 0.12, kStep = 0.09;
    const COLORREF full = kColours[std::clamp(watermark.colour, 0, 6)];
    const double strength = kLightest + kStep * std::clamp(watermark.shade, 0, 8);
    const auto mix = [=](int part) { return static_cast<int>(std::lround(255 - (255 - part) * strength)); };
    return RGB(mix(full & 0xFF), mix(full >> 8 & 0xFF), mix(full >> 16 & 0xFF));
}

template <std::size_t N>
std::u16string textOf(const WCHAR (&text)[N]) {
    return {text, std::find(text, text + N, u'\0')};
}

/// Against the clock, in degrees.
double angleOf(const WatermarkRecord& watermark, double width, double height) {
    switch (watermark.angleMode) {
        case kDiagonal:
            return std::atan2(height, width) * 180 / M_PI;
        case kGivenAngle:
            return watermark.angle;
        default:
            return 0;
    }
}

}  // namespace

void drawWatermark(HDC context, const WatermarkRecord& watermark, const RECT& page, int pagePixels) {
    const std::u16string text = textOf(watermark.text);
    if (text.empty() || pagePixels <= 0) return;
    const double width = page.right - page.left, height = page.bottom - page.top;
    const double points = GetDeviceCaps(context, LOGPIXELSX) / 72.0 * width / pagePixels;
    const double angle = angleOf(watermark, width, height) * M_PI / 180;
    const auto cosine = static_cast<FLOAT>(std::cos(angle)), sine = static_cast<FLOAT>(std::sin(angle));
    const XFORM turn = {cosine,
                        -sine,
                        sine,
                        cosine,
                        static_cast<FLOAT>(page.left + width / 2),
                        static_cast<FLOAT>(page.top + height / 2)};

    LOGFONTW record{};
    record.lfHeight =
        -std::max(static_cast<LONG>(std::lround(std::clamp(watermark.size, 1, 1000) * points)), LONG{1});
    record.lfWeight = watermark.style == kBold || watermark.style == kBoldItalic ? FW_BOLD : FW_NORMAL;
    record.lfItalic = watermark.style == kItalic || watermark.style == kBoldItalic;
    record.lfCharSet = DEFAULT_CHARSET;
    const std::u16string face = textOf(watermark.face);
    std::copy_n(face.begin(), std::min<std::size_t>(face.size(), LF_FACESIZE - 1), record.lfFaceName);
    const HFONT font = CreateFontIndirectW(&record);

    const int saved = SaveDC(context);
    SetGraphicsMode(context, GM_ADVANCED);
    ModifyWorldTransform(context, &turn, MWT_LEFTMULTIPLY);
    SelectObject(context, font);
    SetTextColor(context, colourOf(watermark));
    SetBkMode(context, TRANSPARENT);
    SetTextAlign(context, TA_CENTER | TA_BASELINE);
    TextOutW(context, 0, -record.lfHeight / 3, text.c_str(), static_cast<int>(text.size()));
    RestoreDC(context, saved);
    DeleteObject(font);
}

}  // namespace platform::spooler
