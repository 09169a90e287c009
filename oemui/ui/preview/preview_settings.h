// What a page says about the printed sheet, so that its picture can be drawn. Codes are those of the settings
// block and of the driver's options.
#pragma once

#include <windows.h>
#include <array>
#include <cstdint>
#include <string>

#include "private_devmode.h"
#include "rules/finishing/finishing_codes.h"

enum class TonerSaving { NotOffered = 1, Off, On };

/// Which unit staples: some have pictures of their own.
enum class Stapler { Other, CornerStapler, Mailbox };

/// The option of "ZVPrintWithMargins"; none is without borders.
enum class MarginLayout { Standard, OversizePaper, Clip, None };

/// What the dialog for layout and margins shows.
struct MarginChoices {
    MarginLayout layout = MarginLayout::Standard;
    enum Set { Normal, Extended, Small } margins = Normal;
    bool enlargedInApplication = false;  // a page without borders; otherwise the printer does it
};

struct SheetWatermark {
    bool shown = false;  // false for the list's "none"
    bool firstPageOnly = false;
    std::u16string text;
    std::u16string face;
    int shade = 0;   // 0 lightest .. 9 darkest, others draw nothing
    int colour = 0;  // as in WatermarkRecord, like the next
    int style = 0;
    int points = 0;
    int degrees = 0;  // counter-clockwise
};

inline constexpr std::array<bool, 25> kAllTiles = [] {
    std::array<bool, 25> tiles{};
    tiles.fill(true);
    return tiles;
}();

struct PreviewSettings {
    // Where the picture appears: one of two buttons, by the sheet's shape
    HWND portraitButton = nullptr;
    HWND landscapeButton = nullptr;
    HWND applicationView = nullptr;  // the second picture of the dialog for layout and margins

    // The document
    int orientation = DMORIENT_PORTRAIT;
    SIZE documentPaper = {};  // width and length in tenths of a millimetre
    bool envelope = false;
    bool banner = false;  // continuous fan-fold paper
    bool borderless = false;

    // Pages on the sheet
    std::int32_t spoolingMode = kAllLayoutFunctions;
    int pagesPerSheetCode = 1;
    int pageOrder = 0;  // 0 across, 1 down, 2 and 3 the same from the right
    bool pageBorders = false;
    int booklet = 0;  // 2 is bound on the right
    int duplex = DMDUP_SIMPLEX;
    bool flipPagesUp = false;
    bool mirror = false;

    // Another size
    int scalePercent = 100;
    bool centreOnPage = false;
    bool printOnOtherPaper = false;
    bool scaleToFit = false;  // that paper
    SIZE outputPaper = {};

    // Over many sheets
    bool poster = false;
    int posterSize = 0;                            // 0 to 3: 2 to 5 tiles a side
    std::array<bool, 25> posterTiles = kAllTiles;  // those that are printed, in rows

    // Colour
    bool colourOutput = true;
    bool grayscale = false;
    bool sepia = false;
    TonerSaving tonerSaving = TonerSaving::Off;
    SheetWatermark watermark;

    // What happens to the sheets afterwards
    int stapleCode = Staples::None;
    Stapler stapler = Stapler::Other;
    int punchEdge = PunchEdge::None;
    int punchUnit = PunchUnit::None;
    int foldCode = SheetFold::None;
    bool oppositeEdge = false;  // staples and holes

    // Covers
    bool frontFeederCover = false;
    bool frontCover = false;
    bool backCover = false;
    bool backFeederCover = false;

    // Wide printers
    bool largeFormat = false;
    std::int32_t pdl = 0;  // Pdl
    bool rollSource = false;
    bool rotated = false;  // the page is turned onto the roll
    bool saveRollPaper = false;
    bool autoCutter = false;
    bool autoRotate = false;
    bool scalesOnPaper = false;  // PrivateDevmode::rollValue: the page changes its size, the paper doesn't
    bool printWithMargins = false;
    MarginLayout marginLayout = MarginLayout::None;
};

/// What the printer's feeder takes, and the roll that is in it; inches.
struct PreviewRoll {
    double narrowest = 8.5;
    double widest = 42;
    double loaded = 42;

    bool isKnown() const { return narrowest > 0 && widest > narrowest && loaded > 0; }
};

/// Brings what a page says within what the spooling mode, the printer and the paper allow.
PreviewSettings shownSettings(const PreviewSettings& asked);
