#include "spooler/rendering/watermark.h"

#include <algorithm>
#include <cmath>
#include <string>

#include <QPainter>

#include "draw/device.h"
#include "draw/fonts.h"

namespace platform::spooler {
namespace {

enum AngleMode { kDiagonal, kHorizontal, kGivenAngle };
enum Style { kBold = 1, kItalic = 2, kBoldItalic = 3 };

/// From the lightest shade to the darkest one.
QColor colourOf(const WatermarkRecord& watermark) {
    constexpr QRgb kColours[] = {0x000000, 0xFF0000, 0xFFD800, 0x00A000, 0x00B4D8, 0x0000FF, 0xD800D8};
    constexpr double kLightest = 0.12, kStep = 0.09;
    const QColor full = QColor::fromRgb(kColours[std::clamp(watermark.colour, 0, 6)]);
    const double strength = kLightest + kStep * std::clamp(watermark.shade, 0, 8);
    const auto mix = [=](int part) { return qRound(255 - (255 - part) * strength); };
    return {mix(full.red()), mix(full.green()), mix(full.blue())};
}

template <std::size_t N>
std::u16string textOf(const WCHAR (&text)[N]) {
    return {text, std::find(text, text + N, u'\0')};
}

/// Against the clock, in degrees.
double angleOf(const WatermarkRecord& watermark, const QRectF& page) {
    switch (watermark.angleMode) {
        case kDiagonal:
            return std::atan2(page.height(), page.width()) * 180 / M_PI;
        case kGivenAngle:
            return watermark.angle;
        default:
            return 0;
    }
}

}  // namespace

void drawWatermark(HDC context, const WatermarkRecord& watermark, const RECT& page, int pagePixels) {
    const std::u16string text = textOf(watermark.text);
    XFORM world{};
    if (text.empty() || pagePixels <= 0 || !GetWorldTransform(context, &world)) return;
    const QRectF area(QPointF(page.left, page.top), QPointF(page.right, page.bottom));
    const double points = GetDeviceCaps(context, LOGPIXELSX) / 72.0 * area.width() / pagePixels;

    LOGFONTW font{};
    font.lfHeight = -static_cast<LONG>(std::lround(std::clamp(watermark.size, 1, 1000) * points));
    font.lfWeight = watermark.style == kBold || watermark.style == kBoldItalic ? FW_BOLD : FW_NORMAL;
    font.lfItalic = watermark.style == kItalic || watermark.style == kBoldItalic;
    font.lfCharSet = DEFAULT_CHARSET;
    const std::u16string face = textOf(watermark.face);
    std::copy_n(face.begin(), std::min<std::size_t>(face.size(), LF_FACESIZE - 1), font.lfFaceName);
    const auto real = draw::realFont(font, 1, false);
    const auto line = draw::placeText(*real, text, false);

    draw::paintWith(context, [&](QPainter& painter) {
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setTransform(QTransform(world.eM11, world.eM12, world.eM21, world.eM22, world.eDx, world.eDy),
                             true);
        painter.translate(area.center());
        painter.rotate(-angleOf(watermark, area));
        painter.setPen(colourOf(watermark));
        const QPointF start(-line.width / 2, (real->ascent - real->descent) / 2.0);
        for (const QGlyphRun& run : line.runs) painter.drawGlyphRun(start, run);
    });
}

}  // namespace platform::spooler
