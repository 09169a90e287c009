// What a job's settings ask of its sheets: options of the driver, and the plug-in's block where it has none.
#pragma once

#include "spooler/rendering/sheet_settings.h"

namespace platform::spooler {

/// One of Pdl. The printer knows its language; the settings block only once somebody has confirmed it.
int languageOf(const SheetSettings& settings);
bool turnedByHand(const SheetSettings& settings);
/// Pages turn over their upper edge, like those of a calendar.
bool flipsPagesUp(const SheetSettings& settings);
/// Who reads the sheet turns it over the long edge of the paper. A document's first page says whether all lie
/// on their side.
bool turnsOverLongEdge(const SheetSettings& settings, bool landscape);
int pagesPerSheet(const SheetSettings& settings);
/// Sides of a poster in tiles, 0 for none.
int posterTiles(const SheetSettings& settings);

bool isLastPageFirst(const SheetSettings& settings);

// --- what the device does by itself, from its feeder or as an exception

/// It prints nothing on what it inserts.
bool insertsCover(const SheetSettings& settings, bool front);
int sheetsBefore(const SheetSettings& settings, int page);
/// Pages may do so that would else stand on a back.
bool beginsSheets(const SheetSettings& settings);
bool beginsSheet(const SheetSettings& settings, int page);

/// Who brings a page to another size.
struct PageScale {
    int percent = 100;
    enum By {
        Processor,  // the print processor
        Driver,     // the page shrinks or grows on its paper
        Paper,      // and the paper with it
    } by = Processor;
};
PageScale pageScale(const SheetSettings& settings);
/// 100 where it keeps its size.
int percentOfPaper(const SheetSettings& settings);
SidePlace sidePlace(const SheetSettings& settings, bool back);

/// On paper of that size, as the side is read.
Finishing finishingOf(const SheetSettings& settings, SIZE paper, bool back);

/// Where the driver moves a page that the print processor has placed so, in the device's pixels.
XFORM placedByDriver(const SheetSettings& settings, const XFORM& given);

}  // namespace platform::spooler
