/*
 * Corrects pictures by levels from 0 to 3, which photoCorrectionFor reads from the driver's
 * options. corrected first puts light and contrast into one table of 256 tones. Each colour part
 * of a pixel is then sharpened or smoothed against its four neighbours and looked up in that
 * table.
 */
#include "spooler/rendering/photo_correction.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace platform::spooler {
namespace {

std::uint8_t within(double part) {
    // Limits before the cast, which would otherwise wrap: 260 would become 4.
    return static_cast<std::uint8_t>(std::clamp(std::lround(part), 0L, 255L));
}

}  // namespace

QImage PhotoCorrection::corrected(const QImage& picture) const {
    if (isNone() || picture.isNull()) return picture;
    std::array<std::uint8_t, 256> tones;
    for (int tone = 0; tone < 256; ++tone) {
        // Black and white stay and the tones between get lighter: at level 3, 64 becomes about
        // 107.
        const double lit = 255 * std::pow(tone / 255.0, 1 / (1 + 0.2 * light));
        // Contrast spreads tones away from 128: at level 3, 100 becomes 87.
        tones[static_cast<std::size_t>(tone)] = within(128 + (lit - 128) * (1 + 0.15 * contrast));
    }
    const QImage source = picture.convertToFormat(QImage::Format_ARGB32);
    // A second picture, so that neighbours are read as they were and not already corrected.
    QImage result = source;
    // Equal levels cancel out; below 0 it smooths.
    const double edges = 0.25 * (sharpness - smoothing);
    const int right = source.width() - 1, bottom = source.height() - 1;
    for (int y = 0; y <= bottom; ++y) {
        const auto rowAt = [&](int row) {
            // Beyond the border a pixel stands in for its own neighbour.
            return reinterpret_cast<const QRgb*>(source.constScanLine(std::clamp(row, 0, bottom)));
        };
        const QRgb *const above = rowAt(y - 1), *const row = rowAt(y), *const below = rowAt(y + 1);
        auto* const out = reinterpret_cast<QRgb*>(result.scanLine(y));
        for (int x = 0; x <= right; ++x) {
            const QRgb around[] = {above[x], below[x], row[std::max(x - 1, 0)], row[std::min(x + 1, right)]};
            const auto part = [&](int (*of)(QRgb)) {
                int sum = 0;
                for (const QRgb neighbour : around) sum += of(neighbour);
                // With edges at 0.5, a 100 among neighbours of 80 becomes 110, and 90 at -0.5.
                return tones[within(of(row[x]) + edges * (of(row[x]) - sum / 4.0))];
            };
            out[x] = qRgba(part(qRed), part(qGreen), part(qBlue), qAlpha(row[x]));
        }
    }
    return result;
}

PhotoCorrection photoCorrectionFor(const std::map<std::string, std::string>& options) {
    const auto level = [&](const char* feature) {
        const auto found = options.find(feature);
        if (found == options.end()) return 0;
        return found->second == "Low" ? 1 : found->second == "Medium" ? 2 : found->second == "High" ? 3 : 0;
    };
    return {.contrast = level("ZVContrast"),
            .light = level("ZVLitheglow"),
            .sharpness = level("ZVSharpness"),
            .smoothing = level("ZVSmoothing")};
}

}  // namespace platform::spooler
