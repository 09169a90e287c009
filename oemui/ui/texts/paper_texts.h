// What a page says and shows about the paper: its size as a text, and the watermark across it.
#pragma once

#include "printer/device_lists.h"
#include "private_devmode.h"

/// The watermark fields of a sheet preview's settings.
struct PreviewWatermark {
    WCHAR szWatermarkText[256];
    WCHAR szWatermarkFont[256];
    std::int32_t nWatermarkTextLength;
    std::int32_t nWatermarkShade;
    std::int32_t nWatermarkColor;
    std::int32_t nWatermarkStyle;
    std::int32_t nWatermarkSize;
    std::int32_t nWatermarkAngle;  // degrees
};

/// The settings that decide on which paper a document is printed.
struct PaperChoice {
    const PrivateDevmode& settings;
    const DEVMODEW* publicPart;
    const PaperListCache& papers;

    int printedPaper() const;  // the one to fit to, else the document's
    int documentPaper() const;
};

/// The angle of the printed paper's diagonal in whole degrees; 52 for an unknown paper.
int diagonalAngle(const PaperChoice& choice);
void describeWatermark(PreviewWatermark& preview, const PaperChoice& choice,
                       const WatermarkRecord& watermark);

/// "Printed on: 210 × 297 mm", in the user's language.
std::u16string printedOnText(HMODULE texts, const PaperChoice& choice, bool withMargin);
std::u16string documentSizeText(HMODULE texts, const PaperChoice& choice);
