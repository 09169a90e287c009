// The component that shows a job on the screen before it is printed.
#pragma once

#include <windows.h>
#include <span>

#pragma pack(push, 1)

/// One side of a sheet as the preview shows it.
struct PreviewPageEntry {
    std::int32_t paperSize;  // DMPAPER_
    float sheetWidth;        // as in SheetLayoutNotice
    float sheetHeight;
    float bitmapWidth;  // pixels; 0 when there is no picture
    float bitmapHeight;
    float topOffset;
    float heightBelow;  // the top offset
    std::int32_t orientation;
    std::uint32_t next;  // address of the following entry where addresses fit; else they lie in a row
    std::uint8_t unused[8];
};
static_assert(sizeof(PreviewPageEntry) == 44 && offsetof(PreviewPageEntry, next) == 32);

struct PreviewBlock {
    WCHAR statusLibrary[256];
    std::uint8_t unused[512];
    std::int32_t job;
    WCHAR printer[256];
    WCHAR document[256];
    std::uint8_t unused2[204];
    std::int32_t sheetCount;
    std::int32_t areaWord;
    std::int32_t lastSheetFirst;
    std::int32_t unused3;
    std::int32_t pageBorders;
    std::int32_t unused4;
    std::int32_t copies;
    std::int32_t collate;
    std::int32_t duplex;  // DMDUP_, also when the user turns the paper
    std::int32_t manualDuplex;
    std::int32_t colour;
    std::int32_t placedPerSide;
    std::int32_t shortEdge;
    std::int32_t longEdge;
    std::int32_t scalePercent;
    std::int32_t unused5;
    std::int32_t edgeToEdge;
    std::int32_t unused6[2];
    std::int32_t booklet;
    std::int32_t posterTiles;  // of a whole page
    std::int32_t fitToPaper;
    std::int32_t fitScaled;
    std::int32_t horizontalResolution;
    std::int32_t verticalResolution;
    std::int32_t unused7;
    std::int32_t posterTilesPerSide;
    std::int32_t bannerForm;
    std::int32_t unused8;
    std::int32_t previewWord;
    const PreviewPageEntry* entries;  // null between processes
    std::uint8_t unused9[68 - sizeof(void*)];
};
static_assert(sizeof(PreviewBlock) == 2444 && offsetof(PreviewBlock, job) == 1024 &&
              offsetof(PreviewBlock, document) == 1540 && offsetof(PreviewBlock, sheetCount) == 2256 &&
              offsetof(PreviewBlock, duplex) == 2288 && offsetof(PreviewBlock, edgeToEdge) == 2320 &&
              offsetof(PreviewBlock, booklet) == 2332 && offsetof(PreviewBlock, posterTilesPerSide) == 2360 &&
              offsetof(PreviewBlock, entries) == 2376);
#pragma pack(pop)

inline constexpr std::int32_t kMostPreviewSheets = 8000;

/// Lets the user look at the job; true when it shall be printed. The block names the printer, whose driver
/// brings the component. False without one.
bool runPreviewComponent(PreviewBlock block, std::span<PreviewPageEntry> entries);
