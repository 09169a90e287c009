// What passes between the driver's rendering side and the maker's libraries through private escapes
// (ExtEscape): the print processor asks and tells while it places pages, the user-interface plug-in asks once
// when a document starts. An escape that isn't answered returns 0 or less and writes nothing.
#pragma once

#include "dialog_blocks.h"
#include "private_devmode.h"

namespace escape {
inline constexpr int kJobSettings = 3880;     // out: DriverJobSettings
inline constexpr int kPrintableArea = 3881;   // out: PrintableAreaAnswer
inline constexpr int kSheetCount = 3882;      // in: SheetCountNotice
inline constexpr int kSheetLayout = 3883;     // in: SheetLayoutNotice
inline constexpr int kWatermarkText = 3884;   // the next text is the watermark's
inline constexpr int kNoWatermark = 3885;     // takes the one before back
inline constexpr int kPageSettings = 3887;    // out: PageSettingsAnswer
inline constexpr int kJobRecord = 3900;       // out: JobRecord
inline constexpr int kEdgeToEdgeFits = 3902;  // out: 32 bits, kPaperSizeFits once the paper is large enough
inline constexpr std::int32_t kPaperSizeFits = 256;
}  // namespace escape

#pragma pack(push, 1)

/// How the whole job is to be laid out. Fields called words are handed on and mean something to the rendering
/// side only. The sample printers leave many at 0: the edges and the picture's box, paper of odd pages, the
/// other geometry, margins in millimetres, whatever overrides a source or medium. Other drivers set them.
struct DriverJobSettings {
    std::int32_t deviceMode;  // the printer's language, see Pdl
    std::int32_t pageBorders;
    std::int32_t nupOrder;  // 0..3
    std::int32_t rotateHalf;
    std::int32_t bookletRequested;

    // Another paper than the document's
    std::int32_t fitToPaper;
    std::int32_t targetPaperSize;
    std::int32_t fitScaled;
    std::int32_t scalePercent;
    std::int32_t targetWidthUm;  // upright
    std::int32_t targetHeightUm;

    std::int32_t watermarkOn;  // wants a SheetLayoutNotice for each sheet
    std::int32_t watermarkFirstPageOnly;
    std::int32_t unused1;
    WatermarkRecord watermark;

    // Paper sources and media
    std::int32_t specialFirstPage;
    std::int32_t firstPageSource;
    std::int32_t firstPageMedia;
    std::int32_t backCover;
    std::int32_t backCoverSource;
    std::int32_t backCoverMedia;
    std::int32_t otherPagesSource;
    std::int32_t otherPagesMedia;

    std::int32_t printableAreaMode;  // 1: kPrintableArea tells it
    std::int32_t printableAreaAsk;
    std::int32_t secondAreaWord;  // pages must be counted
    std::int32_t unused2;

    // Both sides without a unit that turns the paper
    std::int32_t manualDuplex;
    std::int32_t reverseToggle;
    std::int32_t shortEdgeBinding;
    std::int32_t stackingInputs[2];  // 1: first sides come in the chosen page order, second ones against it
    std::int32_t evenSidesFirst;
    std::int32_t singleSheetCheck;
    std::int32_t avoidSecondPassSource;
    std::int32_t secondPassSource;
    std::int32_t firstPassSource;

    std::int32_t reverseIfDuplexReverse;
    std::int32_t reverseIfSimplex;
    std::int32_t collateWhenAlone;

    // As in PageSettingsAnswer
    std::int32_t answerWord5;
    std::int32_t lastPageSimplex;
    std::int32_t lastSheetSimplex;
    std::int32_t halfTurnAllowed;
    std::int32_t answerWord6;
    std::int32_t copiesFromDriver;
    std::int32_t driverMode2;
    std::int32_t previewMode;  // 1: a preview comes first

    std::int32_t posterOn;
    std::int32_t posterSize;  // 0..3 for 2 to 5 tiles a side
    std::int32_t posterTiles[25];

    // The edges; partly as in PageSettingsAnswer
    std::int32_t edgeToEdge;
    std::int32_t previewWord;
    std::int32_t imageBoxTurn;
    std::int32_t imageBoxCentre;
    float unprintableLeft;  // inches
    float unprintableTop;
    std::int32_t marginWord;
    float unprintableRight;
    float unprintableBottom;
    std::int32_t mmMarginsOn;
    float marginLeftMm;
    float marginTopMm;
    float marginRightMm;
    float marginBottomMm;

    // More sources and media
    std::int32_t lastPageSource;
    std::int32_t lastPageMedia;
    std::int32_t frontCoverSource;
    std::int32_t frontCoverMedia;
    std::int32_t frontCover;
    std::int32_t lastPageSpecial;
    std::int32_t duplexMediaA;
    std::int32_t duplexMediaB;
    std::int32_t duplexForMediaOn;
    std::int32_t oddPagesMedia;
    std::int32_t lastSheetMark;
    std::int32_t lastSheetMarkAllowed;
    std::int32_t oddPagesSpecial;
    std::int32_t mediaOverride;
    std::int32_t useTargetGeometry;
    std::int32_t sourceOverride;
    std::int32_t deviceCopiesOff;

    std::int32_t unused3[601];
    std::int32_t devmodeLayout;  // wide printers: two or six pages aren't turned on the sheet
    std::int32_t unused4;
    std::int32_t renderResolution;
    std::int32_t unused5;
    std::int16_t maxPaperWidth;  // tenths of a millimetre
    std::int16_t unused6;
    std::int32_t noRescale;
    PageExceptionsRecord pageExceptions;
};
static_assert(sizeof(DriverJobSettings) == 4452);

/// What may change with each sheet's DEVMODE.
struct PageSettingsAnswer {
    std::int32_t copiesFromDriver;
    std::int32_t driverMode2;
    std::int32_t previewWord;
    std::int32_t previewMode;
    std::int32_t unused1;
    std::int32_t answerWord5;
    std::int32_t answerWord6;
    std::int32_t halfTurnAllowed;
    std::int32_t lastPageSimplex;
    std::int32_t lastSheetSimplex;
    std::int32_t edgeToEdge;
    std::int32_t imageBoxTurn;
    std::int32_t imageBoxCentre;
    float unprintableLeft;  // inches
    std::int32_t unused2;
    float unprintableTop;
    std::int32_t unused3;
    std::int32_t marginWord;
    std::int32_t mmMarginsOn;
    std::int32_t unused4[4];
    std::int32_t oddPagesSpecial;
    std::int32_t unused5;
};
static_assert(sizeof(PageSettingsAnswer) == 100);

/// The sheet in force, in device pixels.
struct PrintableAreaAnswer {
    std::int32_t printableWidth;
    std::int32_t printableHeight;
    std::int32_t leftMargin;
    std::int32_t topMargin;
    std::int32_t horizontalOffset;
    std::int32_t verticalOffset;
    std::int32_t markerText;  // a watermark needs the one-blank text on each page
    RECT imageBox;            // an empty one: none
    std::int32_t previewWord;
};
static_assert(sizeof(PrintableAreaAnswer) == 48);

struct SheetCountNotice {
    std::int32_t driverMode2;
    std::int32_t previewMode;
    std::int32_t printPass;  // 0 while the preview is made
    std::int32_t renderResolution;
    std::int32_t answerWord5;
    std::int32_t copies;
    std::int32_t answerWord6;
    std::int32_t manualDuplex;
    std::int16_t firstPageOrientation;
    std::int16_t unused;
    std::int32_t sheets;        // of all copies
    std::int32_t secondSides;   // 1: the paper has been put back for them
    std::int32_t largePage;     // some page is a large custom one
    std::int32_t lastMarks[2];  // the last sheet will be marked
    std::int32_t pageCount;
};
static_assert(sizeof(SheetCountNotice) == 60);

/// Where one page of the document lies on its sheet.
struct CellRecord {
    std::int32_t page;
    RECT area;
    std::int16_t orientation;  // DMORIENT_
    std::int16_t unused;       // never cleared either
};
static_assert(sizeof(CellRecord) == 24);

/// One side of a sheet. Sizes are device pixels, or each axis multiplied by the other one's resolution where
/// these differ and several pages share the sheet.
struct SheetLayoutNotice {
    std::int32_t printableWidth;
    std::int32_t printableHeight;
    std::int32_t physicalWidth;
    std::int32_t physicalHeight;
    std::int16_t previousOrientation;
    std::int16_t unused;
    std::int32_t pageCount;
    std::int32_t firstSheetPage;
    std::int32_t secondSheetPage;
    float scaleFactor;
    std::int32_t cellTurned;
    std::int32_t previewPass;
    std::int32_t lastSheet;
    std::int32_t imageBoxTurned;
    CellRecord cells[16];
};
static_assert(sizeof(SheetLayoutNotice) == 436);

/// What the plug-in asks when a document starts: the dialogs to show, and the names for a stored job.
struct JobRecord {
    WCHAR userName[17];
    WCHAR jobName[17];
    std::uint32_t jobNameEncoding;
    std::uint32_t showJobStorage;
    std::uint32_t useJobName;
    std::uint32_t numbersJobs[2];
    std::uint32_t useUserName;
    ManualDuplexBlock manualDuplex;
};
static_assert(sizeof(JobRecord) == 1668);
#pragma pack(pop)

#define ESCAPE_FIELD_AT(block, field, offset) static_assert(offsetof(block, field) == (offset))
ESCAPE_FIELD_AT(DriverJobSettings, watermarkOn, 44);
ESCAPE_FIELD_AT(DriverJobSettings, watermark, 56);
ESCAPE_FIELD_AT(DriverJobSettings, specialFirstPage, 1624);
ESCAPE_FIELD_AT(DriverJobSettings, printableAreaMode, 1656);
ESCAPE_FIELD_AT(DriverJobSettings, manualDuplex, 1672);
ESCAPE_FIELD_AT(DriverJobSettings, evenSidesFirst, 1692);
ESCAPE_FIELD_AT(DriverJobSettings, firstPassSource, 1708);
ESCAPE_FIELD_AT(DriverJobSettings, answerWord5, 1724);
ESCAPE_FIELD_AT(DriverJobSettings, previewMode, 1752);
ESCAPE_FIELD_AT(DriverJobSettings, posterTiles, 1764);
ESCAPE_FIELD_AT(DriverJobSettings, edgeToEdge, 1864);
ESCAPE_FIELD_AT(DriverJobSettings, marginLeftMm, 1904);
ESCAPE_FIELD_AT(DriverJobSettings, lastPageSource, 1920);
ESCAPE_FIELD_AT(DriverJobSettings, lastPageSpecial, 1940);
ESCAPE_FIELD_AT(DriverJobSettings, oddPagesSpecial, 1968);
ESCAPE_FIELD_AT(DriverJobSettings, deviceCopiesOff, 1984);
ESCAPE_FIELD_AT(DriverJobSettings, devmodeLayout, 4392);
ESCAPE_FIELD_AT(DriverJobSettings, renderResolution, 4400);
ESCAPE_FIELD_AT(DriverJobSettings, maxPaperWidth, 4408);
ESCAPE_FIELD_AT(DriverJobSettings, noRescale, 4412);
ESCAPE_FIELD_AT(DriverJobSettings, pageExceptions, 4416);
ESCAPE_FIELD_AT(PageSettingsAnswer, halfTurnAllowed, 28);
ESCAPE_FIELD_AT(PageSettingsAnswer, unprintableTop, 60);
ESCAPE_FIELD_AT(PageSettingsAnswer, mmMarginsOn, 72);
ESCAPE_FIELD_AT(PageSettingsAnswer, oddPagesSpecial, 92);
ESCAPE_FIELD_AT(PrintableAreaAnswer, imageBox, 28);
ESCAPE_FIELD_AT(SheetCountNotice, sheets, 36);
ESCAPE_FIELD_AT(SheetCountNotice, pageCount, 56);
ESCAPE_FIELD_AT(SheetLayoutNotice, scaleFactor, 32);
ESCAPE_FIELD_AT(SheetLayoutNotice, previewPass, 40);
ESCAPE_FIELD_AT(SheetLayoutNotice, cells, 52);
ESCAPE_FIELD_AT(JobRecord, showJobStorage, 72);
ESCAPE_FIELD_AT(JobRecord, useUserName, 88);
ESCAPE_FIELD_AT(JobRecord, manualDuplex, 92);
#undef ESCAPE_FIELD_AT
