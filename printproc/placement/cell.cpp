// Where on the sheet a page goes.
#include <algorithm>

#include "placement/page_placer.h"

namespace {

LONG part(LONG whole, int count, int of) {
    return static_cast<LONG>(static_cast<std::int64_t>(whole) * count / of);
}
LONG share(LONG extent, double part, double whole) {
    return static_cast<LONG>(extent * part / whole);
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
    const PageGeometry shape = shapeOf(page, fixedCells);
    keepAspect(shape, lies);
    if (!(job.HasDriverArea() && isBooklet)) leaveMargins(shape, lies, page.rotation == Rotation::HalfTurn);
}

/// As it lies on the sheet, whose shape most pages have.
PageGeometry CPagePlacer::shapeOf(const PlacedPage& page, bool sheetIsTurned) const {
    if (const auto* const own = job.GeometryOf(page.devmode, page.otherOrientation != sheetIsTurned))
        return *own;
    return {sheet.printableWidth,
            sheet.printableHeight,
            static_cast<double>(sheet.physicalWidth),
            static_cast<double>(sheet.physicalHeight),
            job.HasDriverArea() ? sheet.leftMargin : sheet.unitX * caps(PHYSICALOFFSETX),
            job.HasDriverArea() ? sheet.topMargin : sheet.unitY * caps(PHYSICALOFFSETY)};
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

/// What the cell has more than the page, upright or lying, stays free on both sides.
void CPagePlacer::keepAspect(const PageGeometry& page, bool lies) {
    LONG width = document.right - document.left, height = document.bottom - document.top;
    if (lies) std::swap(width, height);
    const LONG fitting = share(height, page.physicalWidth, page.physicalHeight);
    LONG spareWidth = fitting >= width ? 0 : width - fitting;
    LONG spareHeight = fitting >= width ? height - share(width, page.physicalHeight, page.physicalWidth) : 0;
    if (lies) std::swap(spareWidth, spareHeight);
    InflateRect(&document, -(spareWidth / 2), -(spareHeight / 2));
}

/// What is played is the printable part of a page: it keeps the page's margins within its cell.
void CPagePlacer::leaveMargins(const PageGeometry& page, bool lies, bool upsideDown) {
    const LONG width = document.right - document.left, height = document.bottom - document.top;
    double left = page.leftMargin, right = page.physicalWidth - page.printableWidth - left;
    double top = page.topMargin, bottom = page.physicalHeight - page.printableHeight - top;
    if (upsideDown) {
        std::swap(left, right);
        std::swap(top, bottom);
    }
    if (lies) {
        document.left += share(width, top, page.physicalHeight);
        document.right -= share(width, bottom, page.physicalHeight);
        document.top += share(height, right, page.physicalWidth);
        document.bottom -= share(height, left, page.physicalWidth);
    } else {
        document.left += share(width, left, page.physicalWidth);
        document.right -= share(width, right, page.physicalWidth);
        document.top += share(height, top, page.physicalHeight);
        document.bottom -= share(height, bottom, page.physicalHeight);
    }
}

void CPagePlacer::toDeviceUnits() {
    document.left /= sheet.unitX;
    document.right /= sheet.unitX;
    document.top /= sheet.unitY;
    document.bottom /= sheet.unitY;
}
