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
/// Sides of a poster in tiles, 0 for none.
int posterTiles(const SheetSettings& settings);

/// The device lays a blank sheet there by itself, from its feeder or as an exception.
bool insertsCover(const SheetSettings& settings, bool front);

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
SidePlace sidePlace(const SheetSettings& settings, bool back);

/// Where the driver moves a page that the print processor has placed so, in the device's pixels.
XFORM placedByDriver(const SheetSettings& settings, const XFORM& given);

}  // namespace platform::spooler
