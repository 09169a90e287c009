#include "preview.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <optional>
#include <vector>

#include "async_ui.h"
#include "cells.h"
#include "component_files.h"
#include "devmode_view.h"
#include "owned.h"
#include "preview_component.h"
#include "text.h"

namespace {

/// The sides that the preview shows: those of a booklet are counted in whole sheets.
struct Sides {
    int repeats = 1;     // of each page, for the tiles of a poster
    DWORD pageStep = 1;  // from one side's first page to the next one's
    std::int64_t count = 0;
};

Sides sidesOf(const PreviewedJob& job) {
    const DriverJobSettings& settings = *job.settings;
    const std::int64_t pages = job.pageCount;
    if (settings.bookletRequested && pages > 1) return {1, 1, (pages + 3) / 4 * 2};
    if (settings.posterOn) {
        const int tiles = posterTilesPerSide(settings.posterSize);
        const auto* const first = settings.posterTiles;
        const auto selected = std::count(first, first + tiles * tiles, 1);
        return {static_cast<int>(selected), 1, selected * pages};
    }
    const int perSide = std::max(1, job.placedPerSide);
    return {1, static_cast<DWORD>(perSide), (pages + perSide - 1) / perSide};
}

int duplexOf(const PreviewedJob& job) {
    if (isTwoSided(job.devmode)) return fieldOf(job.devmode, &DEVMODEW::dmDuplex);
    if (!job.settings->manualDuplex) return DMDUP_SIMPLEX;
    return job.settings->shortEdgeBinding ? DMDUP_HORIZONTAL : DMDUP_VERTICAL;
}

PreviewBlock describe(const PreviewedJob& job, const Sides& sides) {
    const DriverJobSettings& settings = *job.settings;
    PreviewBlock block{};
    block.job = static_cast<std::int32_t>(job.id);
    copyText(block.printer, textAt(job.queue));
    copyText(block.document, textAt(job.document));
    block.sheetCount = static_cast<std::int32_t>(std::min<std::int64_t>(sides.count, kMostPreviewSheets));
    block.areaWord = job.areaWord;
    block.pageBorders = settings.pageBorders;
    block.copies = fieldOf(job.devmode, &DEVMODEW::dmCopies);
    block.collate = fieldOf(job.devmode, &DEVMODEW::dmCollate);
    block.duplex = duplexOf(job);
    block.manualDuplex = settings.manualDuplex;
    block.colour = fieldOf(job.devmode, &DEVMODEW::dmColor);
    block.placedPerSide = job.placedPerSide;
    block.shortEdge = block.duplex == DMDUP_HORIZONTAL;
    block.longEdge = block.duplex == DMDUP_VERTICAL;
    block.scalePercent = settings.scalePercent;
    block.edgeToEdge = settings.edgeToEdge;
    block.booklet = settings.bookletRequested;
    block.posterTilesPerSide = posterTilesPerSide(settings.posterSize);
    block.posterTiles = block.posterTilesPerSide * block.posterTilesPerSide;
    block.fitToPaper = settings.fitToPaper;
    block.fitScaled = settings.fitScaled;
    block.horizontalResolution = GetDeviceCaps(job.printer, LOGPIXELSX);
    block.verticalResolution = GetDeviceCaps(job.printer, LOGPIXELSY);
    block.bannerForm = job.bannerForm;
    block.previewWord = settings.previewWord;
    return block;
}

// --- the pictures

/// As their file says it; nothing when it is missing or no such bitmap.
SIZE pictureSize(DWORD job, int side) {
    WCHAR folder[MAX_PATH];
    const DWORD length = GetTempPathW(MAX_PATH, folder);
    if (length == 0 || length >= MAX_PATH) return {};
    const std::u16string path = folder + formatText(u"[j%04d]-[p%02d].bmp", {job, side});
    const KernelHandle file(CreateFileW(path.c_str(), GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_WRITE,
                                        nullptr, OPEN_EXISTING, FILE_ATTRIBUTE_NORMAL, nullptr));
    constexpr std::size_t kFileHeader = 14;
    BYTE bytes[kFileHeader + sizeof(BITMAPINFOHEADER)];
    DWORD read = 0;
    if (!file || !ReadFile(file.get(), bytes, sizeof bytes, &read, nullptr) || read != sizeof bytes)
        return {};
    BITMAPINFOHEADER header;
    std::memcpy(&header, bytes + kFileHeader, sizeof header);
    if (bytes[0] != 'B' || bytes[1] != 'M' || header.biSize != sizeof header) return {};
    return {header.biWidth, static_cast<LONG>(std::abs(static_cast<std::int64_t>(header.biHeight)))};
}

/// The sheet as the device context is set up now.
PreviewPageEntry describeSheet(HDC printer, const DEVMODEW* devmode) {
    const auto measure = [&](int index) { return static_cast<float>(GetDeviceCaps(printer, index)); };
    const float horizontal = measure(LOGPIXELSX);
    const float vertical = measure(LOGPIXELSY);
    const bool square = horizontal == vertical;
    PreviewPageEntry entry{};
    entry.paperSize = fieldOf(devmode, &DEVMODEW::dmPaperSize);
    entry.orientation = fieldOf(devmode, &DEVMODEW::dmOrientation);
    entry.sheetWidth = measure(PHYSICALWIDTH) * (square ? 1 : vertical);
    entry.sheetHeight = measure(PHYSICALHEIGHT) * (square ? 1 : horizontal);
    entry.topOffset = measure(PHYSICALOFFSETY) * (square ? 1 : horizontal);
    return entry;
}

/// Nothing when a side can't be set up.
std::optional<std::vector<PreviewPageEntry>> describeSides(const PreviewedJob& job, const Sides& sides,
                                                           int count) {
    std::vector<PreviewPageEntry> entries;
    PreviewPageEntry sheet{};
    for (int side = 0; side < count; ++side) {
        // A booklet's last sides may have no page of their own.
        const DWORD page = 1 + static_cast<DWORD>(side / sides.repeats) * sides.pageStep;
        if (side % sides.repeats == 0 && page <= job.pageCount) {
            const DEVMODEW* const devmode = job.setUpSide(page);
            if (!devmode) return {};
            sheet = describeSheet(job.printer, devmode);
        }
        PreviewPageEntry entry = sheet;
        const SIZE picture = pictureSize(job.id, side + 1);
        entry.bitmapWidth = static_cast<float>(picture.cx);
        entry.bitmapHeight = static_cast<float>(picture.cy);
        if (!job.settings->devmodeLayout &&
            pagesLie(job.placedPerSide, sheet.sheetWidth, sheet.sheetHeight)) {
            entry.orientation =
                entry.orientation == DMORIENT_LANDSCAPE ? DMORIENT_PORTRAIT : DMORIENT_LANDSCAPE;
            std::tie(entry.sheetWidth, entry.sheetHeight) = std::pair(entry.sheetHeight, entry.sheetWidth);
            std::tie(entry.bitmapWidth, entry.bitmapHeight) =
                std::pair(entry.bitmapHeight, entry.bitmapWidth);
        }
        entry.heightBelow = entry.sheetHeight - entry.topOffset;
        entries.push_back(entry);
    }
    job.setUpSide(1);
    return entries;
}
}  // namespace

bool showPreview(const PreviewedJob& job) {
    const Printer printer(job.queue, 0);
    if (!printer || job.pageCount == 0) return false;
    const Sides sides = sidesOf(job);
    PreviewBlock block = describe(job, sides);
    copyText(block.statusLibrary, componentPath(printer.get(), Component::Texts).value_or(std::u16string()));
    auto entries = describeSides(job, sides, block.sheetCount);
    if (!entries) return false;
    if (!isDesktopApart()) return runPreviewComponent(block, *entries);

    const std::span<const PreviewPageEntry> rows(*entries);
    return askOnDesktop(printer.get(), {kDesktopLibrary,
                                        u"EvtDlgAsyncUIEntryPointPrintPreview",
                                        {reinterpret_cast<const BYTE*>(&block), sizeof block},
                                        {reinterpret_cast<const BYTE*>(rows.data()), rows.size_bytes()}});
}
