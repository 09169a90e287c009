// The settings block: what the plug-in keeps in every DEVMODE, behind the driver core's own part. It travels
// through applications, the spooler's files and the registry, so no field ever moves.
#pragma once

#include <prcomoem.h>
#include <algorithm>

#include "text.h"

#pragma pack(push, 1)

/// One watermark, as stored.
struct WatermarkRecord {
    WCHAR name[256];  // as the lists show it
    WCHAR text[256];  // as it is printed
    WCHAR face[256];
    std::int32_t angle;      // degrees
    std::int32_t size;       // points
    std::int32_t angleMode;  // 0 along the paper's diagonal, 1 horizontal, 2 the given angle
    std::int32_t shade;      // 0 lightest .. 8 darkest
    std::int32_t style;      // 0 regular, 1 bold, 2 italic, 3 both
    std::int32_t reserved;
    std::int32_t colour;  // 0 grey, red, yellow, green, cyan, blue, 6 magenta
    std::int32_t reserved2;
};
static_assert(sizeof(WatermarkRecord) == 1568);

/// Marks a settings block for one exchange of settings.
struct ConvertSessionTag {
    std::uint32_t marks[4];
    GUID type;
    std::uint8_t session[16];  // zero while no exchange owns the block
    GUID trailer;
};
static_assert(sizeof(ConvertSessionTag) == 64);

/// A paper source and a media type that belong together.
struct SourceAndMedia {
    std::int32_t source;
    std::int32_t media;
};

/// A paper type or size that a person named. Its number moves when an earlier one is deleted.
struct NamedMedium {
    std::int32_t number;  // when it was chosen
    std::uint32_t name;   // see markOfName(); 0 for none
};

/// Numbers of an explanation and its picture.
struct TurningStep {
    std::int32_t text;
    std::int32_t picture;
};

/// How far the print moves on each side of a sheet: whole millimetres to the right and down.
struct ImageShiftRecord {
    std::int32_t frontOn;
    std::int32_t backOn;
    std::int32_t reduceToFit;
    std::int32_t mirrorFront;  // the back moves as the front does, seen through the sheet
    std::int32_t inInches;     // how dialogs show lengths while the sheet is open; never stored
    std::int32_t frontDown;
    std::int32_t backDown;
    std::int32_t frontRight;
    std::int32_t backRight;
    bool operator==(const ImageShiftRecord&) const = default;
};
static_assert(sizeof(ImageShiftRecord) == 36);

struct PageExceptionsRecord {
    WCHAR text[10];
    std::int32_t words[2];
    std::int32_t inUse;   // bits: 1 chapter pages, 2 blank, 4 printed insertion, 8 covers
    std::int32_t covers;  // bits: 1 front, 2 back, 4 both
};
static_assert(sizeof(PageExceptionsRecord) == 36);

struct PrivateDevmode {
    OEM_DMEXTRAHEADER header;

    // What the driver is
    std::int32_t printerCode;  // 4: takes no PIN
    std::int32_t colourMode;   // 2 on a colour printer
    std::int32_t pdl;          // see Pdl
    std::int32_t printProcessorKind;
    std::int32_t unusedGeneral[2];
    std::int32_t spoolingMode;    // 1 no layout functions, 2 no booklet on other paper, 3 all of them
    std::int32_t thirdOwnOption;  // chosen in the third of the driver's own features
    std::int32_t firstUse;

    // Layout, mostly as in the public part
    std::int16_t orientation;  // DMORIENT_
    std::int16_t duplex;       // DMDUP_
    std::int16_t documentScale;
    std::int16_t copies;
    std::int16_t collate;
    std::int16_t trueTypeOption;
    std::int16_t colour;
    std::int16_t unused;
    std::uint32_t icmMethod;
    std::uint32_t icmIntent;
    WCHAR formName[16];
    std::int32_t pageOrder;  // 0 first page first
    std::int16_t paperSize;
    std::int16_t paperLength;  // tenths of a millimetre
    std::int16_t paperWidth;
    std::int16_t unused2;
    std::int32_t recentPaperSizes[3];  // option indices or marks of names, -1 for a free place

    // Colour
    std::int32_t automaticColour;
    std::int32_t unusedColours[13];
    std::int32_t grayscale;
    std::int32_t uncorrectedPhotos;  // as somebody chose, not only because of a draft
    std::int32_t sepia;
    std::int32_t inputProfiles;  // 0 the application manages colours
    std::int32_t blackPoint;
    std::int32_t pantone;
    std::int32_t colourAdjustments[7];  // brightness, saturation, tone, cyan, magenta, yellow, black

    // Watermark and resizing
    WatermarkRecord watermark;
    std::int32_t unused3;
    std::int32_t watermarkIndex;
    std::int32_t watermarkOn;
    std::int32_t fitToPaper;
    std::int32_t fitPaperSize;
    std::int32_t scaleToFit;
    std::int32_t scalePercent;
    std::int32_t customTargetWidth;
    std::int32_t customTargetLength;
    std::int32_t firstPageOnly;  // the watermark
    float scaleFactor;
    std::int32_t fitPaperManualTwoSided;

    // Pages on the sheet
    std::int32_t pageBorders;
    std::int32_t pageOrderIndex;
    std::int32_t rotate180;
    std::int32_t rotate90;
    std::int32_t mirror;
    std::int32_t booklet;            // 0 off, 1 and 2 its binding edges
    std::int32_t pagesPerSheetCode;  // 1..6, not a number of pages
    std::int32_t straightPaperPath;
    std::int32_t flipPagesUp;
    std::int32_t manualTwoSided;
    std::int32_t manualFeedSource;
    std::int32_t tray1Source;
    std::int32_t manualFeedFaceUp;
    std::int32_t outputFaceUp;
    std::int32_t manualTwoSidedAvailable;

    // Job storage
    std::int32_t jobStorageOn;
    std::int32_t unusedStorage;
    std::int32_t pinRequired;
    std::int32_t pin;            // 0..9999
    WCHAR userName[257];         // 16 characters used
    WCHAR jobName[257];          // 16 characters used
    std::int32_t retentionMode;  // 0 off, proof and hold, private job, quick copy, 4 stored job
    std::int32_t offeredModes;   // 0 all, 1 some, 2 none
    std::int32_t modesWithDisk[5];
    std::int32_t unused4;
    std::int32_t modesWithoutDisk[5];
    std::int32_t unused5;
    std::int32_t storageChoice;   // must equal storageTarget unless 0
    std::int32_t storageMinimum;  // storageLevel isn't below it
    std::int32_t hasDisk;
    std::int32_t storageTarget;
    std::int32_t storageLevel;
    std::int32_t outputBinPresent;
    std::int32_t customUserName;  // the user chose the name; it isn't replaced
    std::int32_t customJobName;
    std::int32_t showJobId;
    std::int32_t jobNameOverride;
    std::int32_t jobNameOverrideBySoftware;
    std::int32_t jobNameExists;  // 0 replace the stored job, 1 number the new one

    // Paper source and media
    SourceAndMedia coverBase;
    std::int32_t useDifferentPaper;
    SourceAndMedia firstPage;
    std::int32_t backCoverOn;
    std::int32_t printQualityIndex;  // -1 none
    std::int32_t tonerSaving;
    std::int32_t qualityDots;  // an inch, as a sheet left them; 0 when none did
    SourceAndMedia backCover;
    SourceAndMedia otherPages;
    std::int32_t maximumResolution;  // place of the option of "ZVMaxResolution"
    std::int32_t rememberedSource;
    std::int32_t customMaxWidth;  // tenths of a millimetre, as the next three
    std::int32_t customMaxLength;
    std::int32_t customMinWidth;
    std::int32_t customMinLength;
    std::int32_t autoRotate;
    std::int32_t reportQuality;
    WCHAR qualityText[256];
    std::int32_t halveLargePages;  // on the oldest system only
    std::int32_t preprintedMedia;
    std::int32_t letterheadMedia;
    WCHAR recentMedia[3][64];  // an empty text for a free place
    std::int32_t metric;

    // Shortcuts
    std::int32_t hasShortcuts;
    WCHAR shortcutText[256];  // what the page calls it: a type of document, or that somebody changed it
    std::int32_t changedFromShortcut;
    std::int32_t shortcutRows[10];
    std::int32_t rowScaling;
    std::int32_t rowCopies;

    // Accounting
    WCHAR applicationVersion[32];  // of the program that prints
    WCHAR accountId[32];           // 31 letters and digits used
    NamedMedium namedMedia[7];     // those among the paper types above
    NamedMedium namedFitPaper;     // the same of fitPaperSize
    WCHAR userGroups[2][10];

    WCHAR helpFile[256];
    WCHAR shortcutName[82];  // under which somebody saved these settings
    // What each step of turning the paper shows: for sheets that came out face down and face up, that stay as
    // they are and that are turned.
    TurningStep turningSteps[3][2][2];
    std::int32_t trueTypeHandling;  // 2: soft fonts
    std::int32_t startPage;         // text number of the page shown first, -1 none
    char callingModule[25];         // 8-bit
    std::uint8_t unused8[3];
    std::int32_t posterTiles[25];  // 1 for a tile that is printed

    SourceAndMedia lastPage;
    SourceAndMedia frontCover;
    SourceAndMedia frontFeederCover;
    SourceAndMedia backFeederCover;
    std::int32_t backFeederCoverOn;
    std::int32_t frontCoverOn;
    std::int32_t frontFeederCoverOn;
    std::int32_t plainMedia;
    std::int32_t vendorLogo[2];  // numbers of its pictures

    std::uint32_t applicationFlags;
    std::int32_t resolutionLimit;  // 0 when the application needs it, 1 always, else never
    std::int32_t sentAsBitmap;
    WCHAR applicationPath[260];
    std::int32_t rollValue;
    std::int16_t askedQuality;  // DMRES_, by a program that knows only words; 0 once a sheet was opened
    std::int16_t paperSizeCopy;
    // The largest paper of the printer, in tenths of a millimetre, while a larger one is brought to
    // fitPaperSize; else 0.
    std::int32_t largestWidth;
    std::int32_t largestLength;
    WCHAR customMedium[10];  // the beginning of the chosen custom medium's text; the whole is kept elsewhere
    ConvertSessionTag sessionTag;
    std::uint32_t marker[2];  // both non-zero in a block of ours
    std::int32_t pageRepeats;
    std::int32_t moreRepeats;
    ImageShiftRecord imageShift;
    PageExceptionsRecord pageExceptions;
    float foldShifts[2];  // where the folds are, in millimetres from their usual places
    std::int32_t unused9;
};
#pragma pack(pop)

static_assert(sizeof(PrivateDevmode) == 6552);
#define SETTINGS_FIELD_AT(field, offset) static_assert(offsetof(PrivateDevmode, field) == (offset))
SETTINGS_FIELD_AT(pdl, 20);
SETTINGS_FIELD_AT(spoolingMode, 36);
SETTINGS_FIELD_AT(orientation, 48);
SETTINGS_FIELD_AT(icmMethod, 64);
SETTINGS_FIELD_AT(pageOrder, 104);
SETTINGS_FIELD_AT(recentPaperSizes, 116);
SETTINGS_FIELD_AT(automaticColour, 128);
SETTINGS_FIELD_AT(grayscale, 184);
SETTINGS_FIELD_AT(colourAdjustments, 208);
SETTINGS_FIELD_AT(watermark, 236);
SETTINGS_FIELD_AT(watermark.angle, 1772);
SETTINGS_FIELD_AT(watermark.colour, 1796);
SETTINGS_FIELD_AT(watermarkIndex, 1808);
SETTINGS_FIELD_AT(scalePercent, 1828);
SETTINGS_FIELD_AT(scaleFactor, 1844);
SETTINGS_FIELD_AT(pageBorders, 1852);
SETTINGS_FIELD_AT(pagesPerSheetCode, 1876);
SETTINGS_FIELD_AT(manualTwoSided, 1888);
SETTINGS_FIELD_AT(jobStorageOn, 1912);
SETTINGS_FIELD_AT(userName, 1928);
SETTINGS_FIELD_AT(jobName, 2442);
SETTINGS_FIELD_AT(retentionMode, 2956);
SETTINGS_FIELD_AT(modesWithoutDisk, 2988);
SETTINGS_FIELD_AT(storageChoice, 3012);
SETTINGS_FIELD_AT(customUserName, 3036);
SETTINGS_FIELD_AT(jobNameExists, 3056);
SETTINGS_FIELD_AT(coverBase, 3060);
SETTINGS_FIELD_AT(printQualityIndex, 3084);
SETTINGS_FIELD_AT(otherPages, 3104);
SETTINGS_FIELD_AT(rememberedSource, 3116);
SETTINGS_FIELD_AT(qualityText, 3144);
SETTINGS_FIELD_AT(recentMedia, 3668);
SETTINGS_FIELD_AT(metric, 4052);
SETTINGS_FIELD_AT(shortcutText, 4060);
SETTINGS_FIELD_AT(shortcutRows, 4576);
SETTINGS_FIELD_AT(applicationVersion, 4624);
SETTINGS_FIELD_AT(namedMedia, 4752);
SETTINGS_FIELD_AT(namedFitPaper, 4808);
SETTINGS_FIELD_AT(userGroups, 4816);
SETTINGS_FIELD_AT(helpFile, 4856);
SETTINGS_FIELD_AT(shortcutName, 5368);
SETTINGS_FIELD_AT(turningSteps, 5532);
SETTINGS_FIELD_AT(startPage, 5632);
SETTINGS_FIELD_AT(posterTiles, 5664);
SETTINGS_FIELD_AT(lastPage, 5764);
SETTINGS_FIELD_AT(plainMedia, 5808);
SETTINGS_FIELD_AT(applicationFlags, 5820);
SETTINGS_FIELD_AT(applicationPath, 5832);
SETTINGS_FIELD_AT(rollValue, 6352);
SETTINGS_FIELD_AT(paperSizeCopy, 6358);
SETTINGS_FIELD_AT(customMedium, 6368);
SETTINGS_FIELD_AT(sessionTag, 6388);
SETTINGS_FIELD_AT(marker, 6452);
SETTINGS_FIELD_AT(pageRepeats, 6460);
SETTINGS_FIELD_AT(imageShift, 6468);
SETTINGS_FIELD_AT(pageExceptions, 6504);
SETTINGS_FIELD_AT(foldShifts, 6540);
#undef SETTINGS_FIELD_AT

/// PrivateDevmode::pdl, the printer's language.
enum Pdl : std::int32_t { kPcl5 = 1, kPcl6 = 2, kPostScript = 3, kPcl3 = 4, kPlotterLanguage = 5 };

/// PrivateDevmode::spoolingMode, the second of a printer whose jobs wait as pages.
inline constexpr std::int32_t kNoLayoutFunctions = 1;
inline constexpr std::int32_t kAllLayoutFunctions = 3;

/// NamedMedium::name: what settings keep of a name that a person gave; never 0.
inline std::uint32_t markOfName(std::u16string_view name) {
    std::uint32_t mark = 2166136261u;
    for (const WCHAR c : name) mark = (mark ^ c) * 16777619u;
    return std::max(mark, 1u);
}
/// The same of a form, whose name may be written in any case of letters.
inline std::uint32_t markOfForm(std::u16string_view name) {
    std::u16string upper(name);
    std::ranges::transform(name, upper.begin(), [](WCHAR c) { return upperAscii(c); });
    return markOfName(upper);
}

inline constexpr DWORD kSettingsSignature = 'I' | 'U' << 8 | 'V' << 16 | 'Z' << 24;
inline constexpr DWORD kSettingsVersion = 0x00110012;
inline constexpr OEM_DMEXTRAHEADER kSettingsHeader = {sizeof(PrivateDevmode), kSettingsSignature,
                                                      kSettingsVersion};

/// Whether the block says of itself that it is one of this version. It must have room for its header.
inline bool isCurrentBlock(const PrivateDevmode* block) {
    return block && block->header.dwSize == kSettingsHeader.dwSize &&
           block->header.dwSignature == kSettingsHeader.dwSignature &&
           block->header.dwVersion == kSettingsHeader.dwVersion;
}
