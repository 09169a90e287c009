// Where on the sheet a page goes.
#include <algorithm>

#include "placement/page_placer.h"

namespace {

LONG part(LONG whole, int count, int of) {
    return static_cast<LONG>(static_cast<std::int64_t>(whole) * count / of);
}
LONG share(LONG extent, LONG margin, LONG whole) {
    return static_cast<LONG>(static_cast<double>(extent) * margin / whole);
}

}  // namespace

void CPagePlacer::measureSheet() {
    sheet = {};
    const int x = caps(LOGPIXELSX), y = caps(LOGPIXELSY);
    const bool compares = job.placedPerSide != 1 || job.settings.fitToPaper;
    if (compares && x != y) {
        sheet.unitX = y;
        sheet.unitY = x;
    }
    sheet.printableWidth = sheet.unitX * (caps(DESKTOPHORZRES) - 1);
    sheet.printableHeight = sheet.unitY * (caps(DESKTOPVERTRES) - 1);
    sheet.physicalWidth = sheet.unitX * caps(PHYSICALWIDTH);
    sheet.physicalHeight = sheet.unitY * caps(PHYSICALHEIGHT);
    if (x <= 0 || y <= 0 || sheet.physicalWidth <= 0 || sheet.physicalHeight <= 0) throw PassEnded();
    const bool answered = job.SendEscape(escape::kPrintableArea);
    if (job.HasDriverArea() && answered) {
        const PrintableAreaAnswer& area = job.printableArea;
        sheet.printableWidth = sheet.unitX * area.printableWidth;
        sheet.printableHeight = sheet.unitY * area.printableHeight;
        sheet.leftMargin = sheet.unitX * area.leftMargin;
        sheet.topMargin = sheet.unitY * area.topMargin;
        sheet.horizontalOffset = sheet.unitX * area.horizontalOffset;
        sheet.verticalOffset = sheet.unitY * area.verticalOffset;
        sheet.unprintableWidth = 2 * sheet.leftMargin;
        sheet.unprintableHeight = 2 * sheet.topMargin;
    } else {
        sheet.unprintableWidth = sheet.physicalWidth - sheet.printableWidth;
        sheet.unprintableHeight = sheet.physicalHeight - sheet.printableHeight;
    }
}

void CPagePlacer::ComputeCell(const PlacedPage& page) {
    measureSheet();
    turned = false;
    document = {sheet.printableWidth, sheet.printableHeight, sheet.printableWidth, sheet.printableHeight};
    if (job.placedPerSide == 1)
        placeAlone(page);
    else
        placeInCell(page, static_cast<int>(job.placedPerSide));
    toDeviceUnits();
    job.layout.printableWidth = sheet.printableWidth;
    job.layout.printableHeight = sheet.printableHeight;
    job.layout.physicalWidth = sheet.physicalWidth;
    job.layout.physicalHeight = sheet.physicalHeight;
    job.layout.cellTurned = turned;
}

void CPagePlacer::placeAlone(const PlacedPage& page) {
    if (job.settings.fitToPaper) return FitToPaper(page);
    document = {0, 0, sheet.printableWidth + 1, sheet.printableHeight + 1};
    if (!job.HasDriverArea()) return;
    const LONG left = sheet.leftMargin - sheet.horizontalOffset, top = sheet.topMargin - sheet.verticalOffset;
    document = {left, top, sheet.physicalWidth - sheet.leftMargin - sheet.horizontalOffset,
                sheet.physicalHeight - sheet.topMargin - sheet.verticalOffset};
}

void CPagePlacer::placeInCell(const PlacedPage& page, int pages) {
    const bool fixedOrder = job.settings.devmodeLayout != 0;
    const Grid grid = gridOf(pages, sheet.physicalWidth > sheet.physicalHeight);
    turned = !fixedOrder && pagesLie(pages, sheet.physicalWidth, sheet.physicalHeight);
    const bool fixedCells = fixedOrder && pagesUsuallyLie(pages);
    const bool backwards = page.rotation == Rotation::HalfTurn;
    const int position = backwards ? pages - 1 - page.position : page.position;
    const Cell cell = cellAt(grid, position, turned);
    document = {part(sheet.printableWidth, cell.column, grid.columns),
                part(sheet.printableHeight, cell.row, grid.rows),
                part(sheet.printableWidth, cell.column + 1, grid.columns),
                part(sheet.printableHeight, cell.row + 1, grid.rows)};
    const bool isBooklet = job.settings.bookletRequested != 0;
    if (isBooklet && turned) moveForBooklet(position);
    if (job.HasDriverArea())
        OffsetRect(&document, sheet.leftMargin - sheet.horizontalOffset,
                   sheet.topMargin - sheet.verticalOffset);
    if (!job.noBorders) setBorder();
    if (isBooklet && job.settings.fitToPaper) {
        FitToPaper(page);
        if (!job.noBorders) setBorder();
        if (job.layout.scaleFactor != 1.0F) return;
    }
    const bool lies = turned || fixedCells;
    keepAspect(lies);
    if (!(job.HasDriverArea() && isBooklet)) leaveMargins(lies, page.rotation == Rotation::HalfTurn);
}

/// Towards the fold, where the driver tells margins.
void CPagePlacer::moveForBooklet(int position) {
    const bool atBottom = position % 2 == 0;
    if (job.HasDriverArea()) {
        if (atBottom)
            document.top += sheet.topMargin;
        else
            document.bottom -= sheet.topMargin;
    } else if (job.settings.printableAreaMode == 2) {
        const PrintableAreaAnswer& area = job.printableArea;
        OffsetRect(&document, 0,
                   sheet.unitY * (atBottom ? area.verticalOffset : area.verticalOffset - area.topMargin));
    }
}

void CPagePlacer::setBorder() {
    constexpr LONG kInside = 10;
    border = RECT{document.left / sheet.unitX + kInside, document.top / sheet.unitY + kInside,
                  document.right / sheet.unitX - kInside, document.bottom / sheet.unitY - kInside};
}

/// A page has the shape of its sheet, upright or lying; what the cell has more stays free on both sides.
void CPagePlacer::keepAspect(bool lies) {
    LONG width = document.right - document.left, height = document.bottom - document.top;
    if (lies) std::swap(width, height);
    const LONG fitting = share(height, sheet.physicalWidth, sheet.physicalHeight);
    LONG spareWidth = fitting >= width ? 0 : width - fitting;
    LONG spareHeight =
        fitting >= width ? height - share(width, sheet.physicalHeight, sheet.physicalWidth) : 0;
    if (lies) std::swap(spareWidth, spareHeight);
    InflateRect(&document, -(spareWidth / 2), -(spareHeight / 2));
}

/// What is played is the printable part of a page: it keeps the page's margins within its cell.
void CPagePlacer::leaveMargins(bool lies, bool upsideDown) {
    const LONG width = document.right - document.left, height = document.bottom - document.top;
    LONG left = job.HasDriverArea() ? sheet.leftMargin : sheet.unitX * caps(PHYSICALOFFSETX);
    LONG top = job.HasDriverArea() ? sheet.topMargin : sheet.unitY * caps(PHYSICALOFFSETY);
    LONG right = sheet.physicalWidth - sheet.printableWidth - left;
    LONG bottom = sheet.physicalHeight - sheet.printableHeight - top;
    if (upsideDown) {
        std::swap(left, right);
        std::swap(top, bottom);
    }
    if (lies) {
        document.left += share(width, top, sheet.physicalHeight);
        document.right -= share(width, bottom, sheet.physicalHeight);
        document.top += share(height, right, sheet.physicalWidth);
        document.bottom -= share(height, left, sheet.physicalWidth);
    } else {
        document.left += share(width, left, sheet.physicalWidth);
        document.right -= share(width, right, sheet.physicalWidth);
        document.top += share(height, top, sheet.physicalHeight);
        document.bottom -= share(height, bottom, sheet.physicalHeight);
    }
}

void CPagePlacer::toDeviceUnits() {
    document.left /= sheet.unitX;
    document.right /= sheet.unitX;
    document.top /= sheet.unitY;
    document.bottom /= sheet.unitY;
}
