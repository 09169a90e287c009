// What a DEVMODE means on paper: the size, resolution and edges of a printed side, and the job's wishes.
#pragma once

#include <wingdi.h>

#include <map>
#include <optional>
#include <string>
#include <vector>

#include <QRect>

#include "common/private_devmode.h"
#include "spooler/rendering/finishing.h"
#include "spooler/rendering/inks.h"

namespace platform::spooler {

/// What the printer does with a side as a whole.
struct SidePlace {
    int percent = 100;       // the paper grows or shrinks with it
    bool turned = false;     // clockwise
    POINT shift{};           // to the right and down, micrometres
    bool reduced = false;    // so that the shift costs nothing at the edges
    bool larger = false;     // by the strips, which come round the side
    bool pastEdges = false;  // slightly enlarged, so that none of them stays white
    RECT cut{};              // off the edges of the paper as it comes out, micrometres

    bool isUsual() const {
        return percent == 100 && !turned && shift.x == 0 && shift.y == 0 && !larger && !pastEdges &&
               !cut.left && !cut.top && !cut.right && !cut.bottom;
    }
};

/// One side of a sheet, as it is read: a landscape one is wider than high.
struct SheetFormat {
    int dpiX = 600;
    int dpiY = 600;
    SIZE paper{};             // micrometres
    RECT strips{};            // width of the strip at each edge that can't be printed, micrometres
    bool drawnWhole = false;  // programs don't know of the strips, where nothing comes out
    bool landscape = false;
    int turns = 0;  // by a quarter, clockwise, from how the paper is fed to how it is read
    bool colour = true;
    Inks inks;
    bool mirrored = false;  // left to right
    bool negative = false;
    SidePlace place;
    Finishing finishing;

    /// Device pixels; the printable part is counted from the paper's corner.
    QSize physical() const;
    QRect printable() const;
    int capability(int index) const;  // GetDeviceCaps

    /// The paper that comes out, and the way there from this side's pixels.
    SheetFormat onPaper() const;
    XFORM wayToPaper() const;

    /// Whether both are sides of the same paper, each read upright or turned.
    bool samePaper(const SheetFormat& other) const;
};

struct SheetSettings {
    std::vector<BYTE> devmode;  // as given, or the printer's
    DEVMODEW publicPart{};      // of it; fields that it lacks are 0
    std::optional<PrivateDevmode> block;
    std::map<std::string, std::string> options;  // the driver's features and attributes
    SheetFormat format;
    int scalePercent = 100;         // as a program knows it
    std::optional<LONG> rollWidth;  // micrometres, where drawings come off one

    bool twoSided() const;
    int copies() const;
    bool collated() const { return publicPart.dmCollate == DMCOLLATE_TRUE; }
    bool chosen(const char* feature, const char* option) const;
};
/// A missing or damaged DEVMODE means the printer's own settings.
SheetSettings sheetSettings(std::u16string_view printer, const DEVMODEW* devmode);

}  // namespace platform::spooler
