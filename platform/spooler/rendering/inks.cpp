/*
 * Decides which colour reaches the paper. inksFor reads the driver's options once into an Inks,
 * and printed then takes single colours through it: first the person's adjustments, then grey or
 * sepia, and the saving of toner last.
 */
#include "spooler/rendering/inks.h"

#include <algorithm>

#include "common/ink_tones.h"

namespace platform::spooler {
namespace {

/// Between the steps of the scale, which photographs would show.
QRgb smoothSepia(int lightness) {
    constexpr int kStep = 8, kLast = 31;
    // Lightness runs from 0 to 255 over 32 tones. 20 lies halfway between tones 2 and 3; from 248
    // on both are tone 31, as there is no further one.
    const auto& darker = kSepiaTones[lightness / kStep];
    const auto& lighter = kSepiaTones[std::min(lightness / kStep + 1, kLast)];
    const auto part = [&](int i) {
        return darker[i] + (lighter[i] - darker[i]) * (lightness % kStep) / kStep;
    };
    return qRgb(part(0), part(1), part(2));
}

}  // namespace

QRgb Inks::printed(QRgb colour) const {
    // Grey and sepia are made from the document's own colour, without the adjustments.
    if (tones == Colour && adjustments.changesColours()) {
        BYTE red = static_cast<BYTE>(qRed(colour)), green = static_cast<BYTE>(qGreen(colour)),
             blue = static_cast<BYTE>(qBlue(colour));
        adjustments.VAdjustColor(red, green, blue);
        colour = qRgb(red, green, blue);
    }
    // COLORREF holds red and blue the other way round than QRgb, so the parts are handed over one
    // by one.
    const COLORREF given = RGB(qRed(colour), qGreen(colour), qBlue(colour));
    const int lightness = lightnessOf(given);
    const QRgb toned = tones == Grey    ? qRgb(lightness, lightness, lightness)
                       : tones == Sepia ? smoothSepia(lightness)
                                        : colour;
    if (!savesToner) return toned;
    const COLORREF lighter = withLessToner(RGB(qRed(toned), qGreen(toned), qBlue(toned)));
    return qRgb(GetRValue(lighter), GetGValue(lighter), GetBValue(lighter));
}

Inks inksFor(const std::map<std::string, std::string>& options, bool colourPrinter) {
    const auto chosen = [&](const char* feature) {
        const auto found = options.find(feature);
        return found == options.end() ? std::string() : found->second;
    };
    const auto printsGrey = [&](const char* feature) {
        const std::string mode = chosen(feature);
        // Any other option counts as grey; a missing feature reads as empty and doesn't.
        return !mode.empty() && mode != "FALSE" && mode != "Color";
    };
    Inks inks;
    // Grey goes before sepia, and a printer without colours gets it whatever the options say.
    if (!colourPrinter || printsGrey("ZVPrintInGrayScale") || printsGrey("JCLZVPrintInGrayScale"))
        inks.tones = Inks::Grey;
    else if (chosen("ZVPrintInSepia") == "On")
        inks.tones = Inks::Sepia;
    inks.savesToner = chosen("Thriftmode") == "ON" || chosen("JCLThriftmode") == "ON";
    inks.blackText = chosen("TextAsBlack") == "TRUE" || chosen("ColouredText") == "Off";
    inks.photos = photoCorrectionFor(options);
    return inks;
}

}  // namespace platform::spooler
