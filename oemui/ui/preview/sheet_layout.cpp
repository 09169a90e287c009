/*
 * Works out in whole pixels where the sheet, the document's page and the cells of its pages lie.
 * layOutSheet() fits the paper into the button and the page onto it; addCells() then divides the
 * page and derives the measures for text and lines, and cutBlankEnds() comes last because it reads
 * the cells. The last two also serve a layout whose sheet the caller has placed itself. A page
 * without width or height gets no cells, which SheetLayout::empty() reports.
 */
#include "preview/sheet_layout.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "sheet_order.h"

namespace preview {
namespace {

/// Up from the first decimal 4 on.
int roundLength(double length) {
    // Looks at one decimal only: 12.45 becomes 13, and 12.35 becomes 12.
    const bool up = static_cast<std::int64_t>(length * 10) % 10 >= 4;
    return static_cast<int>(up ? std::ceil(length) : std::floor(length));
}

/// In the middle of the button. Papers up to 11 by 17 inches are shown in proportion, larger ones as large.
RECT fitSheet(SIZE paper, const RECT& button, bool portrait) {
    constexpr LONG kWidth = 2794, kLength = 4318;  // tenths of a millimetre
    const auto part = [](LONG room, double share, LONG size, LONG largest) {
        // A size beyond `largest` cancels out and gets the full share. Letter paper, 2159 wide, in
        // a button 100 pixels wide gives 100 * 0.62 * 2159 / 2794 = 47.9, so 48.
        return roundLength(room * share * size / std::max(size, largest));
    };
    const LONG width = widthOf(button), height = heightOf(button);
    const LONG across = portrait ? part(width, 0.62, paper.cx, kWidth) : part(width, 0.85, paper.cy, kLength);
    const LONG down = portrait ? part(height, 0.87, paper.cy, kLength) : part(height, 0.56, paper.cx, kWidth);
    const LONG left = button.left + (width - across) / 2, top = button.top + (height - down) / 2;
    return {left, top, left + across, top + down};
}

/// The cells of several pages have the shape of a page, with gaps between them.
struct Cells {
    int width, height;
    int gapX, gapY;
};
Cells divide(const RECT& page, Grid grid, bool turned, int unit) {
    const int width = widthOf(page), height = heightOf(page);
    // In percent, for a single cell; turned cells have the page's shape on its side. At least 1,
    // because it is a divisor below.
    const int aspect = std::max(turned ? width * 100 / height : height * 100 / width, 1);  // height by width
    Cells cells{};
    const auto share = [&] {
        cells.gapX = (width - grid.columns * cells.width) / (grid.columns + 1);
        cells.gapY = (height - grid.rows * cells.height) / (grid.rows + 1);
    };
    // First the cells fill the height with gaps of one unit. A page of 100 by 140 with two rows
    // and columns and a unit of 8 gets cells 58 high and 41 wide; the gaps become 6 and 8.
    cells.height = (height - (grid.rows + 1) * unit) / grid.rows;
    cells.width = cells.height * 100 / aspect;
    share();
    // If the columns come closer than half a unit, the width decides instead and the height
    // follows from it.
    if (cells.gapX >= unit / 2) return cells;
    cells.width = (width - (grid.columns + 1) * unit) / grid.columns;
    cells.height = cells.width * aspect / 100;
    share();
    return cells;
}

/// Which page stands at each position.
std::vector<int> pagesOnSheet(const PreviewSettings& settings, Grid grid) {
    std::vector<int> pages;
    if (settings.booklet) {
        // Any booklet of several sheets will do: its first one, whose outer side comes first.
        const Booklet binding = settings.booklet == 2 ? Booklet::BoundRight : Booklet::BoundLeft;
        const Imposition sheets{.pagesPerSide = 2, .booklet = binding, .pageCount = 8};
        // addCells() takes one entry for each cell, so the code for pages per sheet has to agree
        // with the two pages of a booklet's side.
        for (const DWORD page : sheets.Front(1).pages) pages.push_back(static_cast<int>(page));
        return pages;
    }
    const PageOrder order{grid, settings.pageOrder};
    for (int i = 0; i < grid.columns * grid.rows; ++i) pages.push_back(order.PageAt(i) + 1);
    return pages;
}

/// A page that is brought to the size of other paper lies in the middle of that, and doesn't stick out.
RECT fitPage(const RECT& page, int percent, const RECT& sheet) {
    const auto place = [&](LONG size, LONG first, LONG last) {
        constexpr LONG kAlmost = 2;  // a gap that would look like a mistake
        const LONG room = last - first, scaled = size * percent / 100;
        // With 100 pixels of room, 96 are centred with 2 on either side, while 99 are widened to
        // the whole room.
        if (scaled > room - kAlmost) return std::pair(first, last);
        const LONG from = first + (room - scaled) / 2;
        return std::pair(from, from + scaled);
    };
    const auto [left, right] = place(widthOf(page), sheet.left, sheet.right);
    const auto [top, bottom] = place(heightOf(page), sheet.top, sheet.bottom);
    return {left, top, right, bottom};
}

}  // namespace

bool arePagesTurned(const PreviewSettings& settings) {
    const int pages = pagesOfCode(settings.pagesPerSheetCode);
    const SIZE paper = shownPaper(settings);
    return settings.largeFormat ? pagesUsuallyLie(pages) : pagesLie(pages, paper.cx, paper.cy);
}

bool isShownPortrait(const PreviewSettings& settings) {
    // Turned pages swap the two: a portrait document with such pages is shown landscape, and a
    // landscape one portrait.
    return (settings.orientation != DMORIENT_LANDSCAPE) != arePagesTurned(settings);
}

SIZE shownPaper(const PreviewSettings& settings) {
    SIZE paper = settings.documentPaper;
    if (settings.printWithMargins && settings.marginLayout == MarginLayout::OversizePaper) {
        // 70 mm more in width and 250 mm in length, in the paper's own directions whatever the
        // orientation.
        paper.cx += 700;
        paper.cy += 2500;
    }
    return paper;
}

SheetLayout layOutSheet(const PreviewSettings& settings, const RECT& button) {
    SheetLayout layout;
    layout.portrait = isShownPortrait(settings);
    layout.sheet = layout.page =
        settings.banner ? button : fitSheet(shownPaper(settings), button, layout.portrait);
    if (settings.printOnOtherPaper) {
        layout.sheet = fitSheet(settings.outputPaper, button, layout.portrait);
        // Without scaleToFit the page keeps its own size in the middle of the button, and may be
        // larger than the sheet.
        if (settings.scaleToFit) layout.page = fitPage(layout.page, settings.scalePercent, layout.sheet);
    }
    // Either direction is enough. This is measured before blank ends are cut, so it tells of the
    // whole sheet.
    layout.fillsButton =
        widthOf(button) - widthOf(layout.sheet) < 2 || heightOf(button) - heightOf(layout.sheet) < 2;
    addCells(layout, settings);
    const bool onePaper = !settings.banner && !settings.poster && !settings.printOnOtherPaper;
    if (settings.saveRollPaper && onePaper) cutBlankEnds(layout, settings, true);
    return layout;
}

POINT shiftOfSmallPage(const PreviewSettings& settings, const SheetLayout& layout, const RECT& cell) {
    if (layout.scalePercent >= 100) return {};
    // The text's inset shrinks with the page; the shift makes up for it, so that text begins one
    // unit from the edge. With a unit of 8 and an inset of 3, the page moves by 5.
    if (!settings.centreOnPage) return {layout.unit - layout.inset, layout.unit - layout.inset};
    return {widthOf(layout.page) / 2 - widthOf(cell) / 2, heightOf(layout.page) / 2 - heightOf(cell) / 2};
}

void cutBlankEnds(SheetLayout& layout, const PreviewSettings& settings, bool upright) {
    if (layout.empty()) return;
    LONG RECT::*const first = upright ? &RECT::top : &RECT::left;
    LONG RECT::*const last = upright ? &RECT::bottom : &RECT::right;
    // The cells are equally large, so the one that begins last also ends last.
    const auto [low, high] = std::minmax_element(
        layout.cells.begin(), layout.cells.end(),
        [&](const PageCell& one, const PageCell& other) { return one.area.*first < other.area.*first; });
    const POINT shift = shiftOfSmallPage(settings, layout, low->area);
    const LONG moved = upright ? shift.y : shift.x, blank = layout.inset / 2;
    // Half the text's inset is cut off with the blank part, but the sheet never grows beyond the
    // page. A page 140 high at 50 percent has a cell from 0 to 70; with a shift of 5 and an inset
    // of 3, the sheet runs from 6 to 74.
    layout.sheet.*first = std::max(low->area.*first + moved + blank, layout.page.*first);
    layout.sheet.*last = std::min(high->area.*last + moved - blank, layout.page.*last);
}

// Appends to `cells` without clearing them, so call it once for a layout, when `page` is set.
void addCells(SheetLayout& layout, const PreviewSettings& settings) {
    // A booklet's binding overrides the page order.
    layout.fromRight = settings.booklet ? settings.booklet == 2 : settings.pageOrder >= 2;
    const int width = widthOf(layout.page), height = heightOf(layout.page);
    if (width <= 0 || height <= 0) return;
    layout.unit = (width + height) / 28;

    const int count = pagesOfCode(settings.pagesPerSheetCode);
    const SIZE paper = shownPaper(settings);  // can be wider than long
    const Grid grid = gridOf(count, layout.portrait ? paper.cx > paper.cy : paper.cy > paper.cx);
    Cells cells = count == 1 ? Cells{width, height, 0, 0}
                             : divide(layout.page, grid, arePagesTurned(settings), layout.unit);
    // Wide printers change the paper with the page.
    const bool scalesPage =
        !settings.largeFormat || (settings.pdl == kPlotterLanguage && settings.scalesOnPaper);
    // On other paper fitPage() has already used the percentage. On wide printers it otherwise goes
    // into the paper's size in layOutOnRoll(), and would count twice here.
    if (count == 1 && scalesPage && !settings.printOnOtherPaper) {
        layout.scalePercent = settings.scalePercent;
        cells.width = cells.width * layout.scalePercent / 100;
        cells.height = cells.height * layout.scalePercent / 100;
    }
    const std::vector<int> pages = pagesOnSheet(settings, grid);
    for (int i = 0; i < count; ++i) {
        const int column = i % grid.columns, row = i / grid.columns;
        // A gap comes before each column: with cells 41 wide and gaps of 6, the second one runs
        // from 53 to 94 on a page of 100.
        const LONG left = layout.page.left + cells.gapX * (column + 1) + column * cells.width;
        const LONG top = layout.page.top + cells.gapY * (row + 1) + row * cells.height;
        layout.cells.push_back(
            {{left, top, left + cells.width, top + cells.height}, pages[static_cast<std::size_t>(i)]});
    }
    layout.inset = settings.borderless ? 0 : cells.width / 28 + cells.height / 28;
    // At least 2 pixels, so that lines stay apart in tiny cells.
    layout.lineStep = std::max({cells.width / 24, cells.height / 24, 2});
}

}  // namespace preview
