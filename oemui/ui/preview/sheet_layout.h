// Where the sheet and the document's pages lie in the picture, in pixels of its button.
#pragma once

#include <vector>

#include "preview/picture.h"
#include "preview/preview_settings.h"

namespace preview {

struct PageCell {
    RECT area{};
    int number = 1;  // of the document's pages; a booklet begins with a page from its end, too
};

struct SheetLayout {
    bool portrait = true;  // as the sheet is read: two and six pages turn it
    RECT sheet{};
    RECT page{};             // the document's page on it, or the whole sheet for several pages
    int scalePercent = 100;  // of the page where it is smaller or larger than its place
    bool fillsButton = false;
    bool fromRight = false;  // pages run from the right, and the paper is turned over on that side

    // The measures from which the picture is made
    int unit = 10;
    int inset = 0;     // of text from the edge of a page
    int lineStep = 2;  // from line to line

    std::vector<PageCell> cells;  // in rows from the top left

    bool empty() const { return widthOf(sheet) <= 0 || heightOf(sheet) <= 0 || cells.empty(); }
};

/// The settings are those that shownSettings() gives.
SheetLayout layOutSheet(const PreviewSettings& settings, const RECT& button);

/// Divides the page's place among the pages, and measures the rest by it.
void addCells(SheetLayout& layout, const PreviewSettings& settings);
/// What a page drawn smaller than its sheet moves by.
POINT shiftOfSmallPage(const PreviewSettings& settings, const SheetLayout& layout, const RECT& cell);
/// Saves paper on a roll: the sheet begins and ends with what its pages show. `upright`: it comes out with
/// its upper or lower edge first.
void cutBlankEnds(SheetLayout& layout, const PreviewSettings& settings, bool upright);
/// The document's paper, with what the printer adds for margins.
SIZE shownPaper(const PreviewSettings& settings);

/// Whether pages lie on their side on the paper, so that the sheet is turned to read them.
bool arePagesTurned(const PreviewSettings& settings);
/// Whether the sheet is read upright.
bool isShownPortrait(const PreviewSettings& settings);

}  // namespace preview
