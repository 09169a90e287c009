// What a job's settings ask of its sheets: options of the driver, and the plug-in's block where it has none.
#pragma once

#include "spooler/rendering/sheet_settings.h"

namespace platform::spooler {

/// One of Pdl. The printer knows its language; the settings block only once somebody has confirmed it.
int languageOf(const SheetSettings& settings);
bool turnedByHand(const SheetSettings& settings);
/// Pages turn over their upper edge, like those of a calendar.
bool flipsPagesUp(const SheetSettings& settings);
int pagesPerSheet(const SheetSettings& settings);
/// Whether the pages of a side lie on theirs, so that it is turned to read them.
bool pagesLie(const SheetSettings& side);
/// Sides of a poster in tiles, 0 for none.
int posterTiles(const SheetSettings& settings);

bool isLastPageFirst(const SheetSettings& settings);
/// Whose last page is to come first: the sheets of a booklet lie in each other, and are turned over instead.
bool beginsWithInnerSides(const SheetSettings& settings);
/// Each sheet then lies on the one before with the side up that was printed last.
bool comesOutFaceUp(const SheetSettings& settings);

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

/// On a side of that size. All sheets of a stack get it where the document's first page asks for it, which is
/// read when the paper is turned clockwise so many quarters from how it is fed.
Finishing finishingOf(const SheetSettings& side, SIZE paper, int turnsToRead, bool back);

/// Where the driver moves a page that the print processor has placed so, in the device's pixels.
XFORM placedByDriver(const SheetSettings& settings, const XFORM& given);

}  // namespace platform::spooler
