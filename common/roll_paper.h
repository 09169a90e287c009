// How drawings lie on the roll that they come off: for those that are printed and for their pictures.
#pragma once

#include <string_view>

/// By the driver's words for the source and the paper: neither is one of cut sheets.
constexpr bool comesFromRoll(std::u16string_view source, std::u16string_view paper) {
    return source != u"Sheet" && source != u"ManualFeed" && !source.starts_with(u"Tray") &&
           paper.find(u"_SHEET") == paper.npos;
}

/// All lengths are in the same unit, those of the paper as its drawing is read.
struct DrawingOnRoll {
    double width, length, rollWidth;
    bool isLandscape, isPostScript;

    /// PostScript printers lay landscape drawings along the roll by themselves.
    constexpr bool liesAlong() const { return isLandscape && isPostScript; }
    /// Its longer edge fits across the roll, but doesn't lie there.
    constexpr bool savesPaperTurned() const {
        const double across = liesAlong() ? length : width, along = liesAlong() ? width : length;
        return across < along && along <= rollWidth;
    }
    /// A landscape drawing that can only lie along the roll.
    constexpr bool isTooWide() const { return isLandscape && !isPostScript && width > rollWidth; }
};
