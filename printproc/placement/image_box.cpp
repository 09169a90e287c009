// Devices with a picture area of their own: the page fills it, or lies in its middle.
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "placement/page_placer.h"

namespace {

// The box counts only with a positive width and height and a right edge other than 0. fitImageBox
// divides by both sides, so an empty box has to be refused here.
bool hasBox(const PrintableAreaAnswer& area) {
    return area.imageBox.right != 0 && area.imageBox.right > area.imageBox.left &&
           area.imageBox.bottom > area.imageBox.top;
}

}  // namespace

void CPagePlacer::fitImageBox() {
    const DriverJobSettings& s = job.settings;
    if (!s.edgeToEdge || !hasBox(job.printableArea)) return;
    const RECT& box = job.printableArea.imageBox;
    const double boxWidth = box.right - box.left, boxHeight = box.bottom - box.top;
    const double sign = s.halfTurnAllowed == 1 ? -1 : 1;
    // Edges of 0.1 inch on the left and 0.3 on the right at 600 dots per inch give x = 120. The
    // width below then grows by 120 and x says to which side.
    double x = sign * (s.unprintableRight - s.unprintableLeft) * caps(LOGPIXELSX);
    double y = sign * (s.unprintableBottom - s.unprintableTop) * caps(LOGPIXELSX);
    if (job.orientation == DMORIENT_LANDSCAPE) std::swap(x, y);
    const double width = caps(HORZRES) + std::abs(x), height = caps(VERTRES) + std::abs(y);

    // A square box or page is never crosswise, because both comparisons are strict.
    const bool crosswise =
        (boxHeight < boxWidth && width < height) || (boxWidth < boxHeight && height < width);
    const bool turnsBox = s.imageBoxTurn && crosswise;
    const double across = turnsBox ? boxHeight : boxWidth, along = turnsBox ? boxWidth : boxHeight;
    const bool fillsHeight = height / along > width / across;
    // The larger ratio lets the scaled box cover the page on both axes. A box of 3000 by 4000 for
    // a page of 3300 by 4200 gives 1.1 and 1.05, so 1.1 is taken. The height then comes to 4400,
    // and half of the surplus 200 is added to y.
    const double scale = std::floor(std::max(height / along, width / across) * 1000) / 1000;
    constexpr double kMostUnturned = 1.15;
    if (!s.imageBoxTurn && scale > kMostUnturned) return;
    // What sticks out is shared between the two edges.
    if (fillsHeight)
        x += (across * scale - width) / 2;
    else
        y += (along * scale - height) / 2;
    document = {0, 0, static_cast<LONG>(caps(HORZRES) * scale), static_cast<LONG>(caps(VERTRES) * scale)};
    if (turnsBox) {
        job.layout.imageBoxTurned = 1;
        // The box's bottom edge lands at -x and its left edge at -y, which puts it on its side.
        setTransform({0, 1, -1, 0, static_cast<FLOAT>(scale * box.bottom - x),
                      static_cast<FLOAT>(-(scale * box.left + y))});
    } else {
        setTransform({1, 0, 0, 1, static_cast<FLOAT>(-(box.left * scale + x)),
                      static_cast<FLOAT>(-(box.top * scale + y))});
    }
}

void CPagePlacer::centreImageBox() {
    if (!job.settings.imageBoxCentre || !hasBox(job.printableArea)) return;
    const RECT& box = job.printableArea.imageBox;
    const double scale = job.ScalesPages() ? job.settings.scalePercent / 100.0 : 1;
    const LONG width = document.right - document.left, height = document.bottom - document.top;
    RECT area = clip.value_or(RECT{0, 0, sheet.physicalWidth, sheet.physicalHeight});
    // Keeps the scaled area in the middle of the sheet: at 50 percent, a width of 5000 moves it by
    // 1250.
    if (scale != 1)
        OffsetRect(&area, static_cast<int>(sheet.physicalWidth * (1 - scale) / 2),
                   static_cast<int>(sheet.physicalHeight * (1 - scale) / 2));
    const LONG roomX = scale == 1 ? sheet.physicalWidth : area.right - area.left;
    const LONG roomY = scale == 1 ? sheet.physicalHeight : area.bottom - area.top;
    document.left = static_cast<LONG>(caps(PHYSICALOFFSETX) * scale) + area.left;
    document.top = static_cast<LONG>(caps(PHYSICALOFFSETY) * scale) + area.top;
    document.right = document.left + static_cast<LONG>(width * scale);
    document.bottom = document.top + static_cast<LONG>(height * scale);
    // Without a clip the page stays unclipped; area then only served as the reference for the
    // position.
    if (clip) clip = area;
    // With room for 5000 and a box from 200 to 4200 the shift is 300. The box then begins at 500
    // and leaves 500 on either side.
    setTransform({1, 0, 0, 1, static_cast<FLOAT>((roomX - (box.right - box.left)) / 2 - box.left),
                  static_cast<FLOAT>((roomY - (box.bottom - box.top)) / 2 - box.top)});
}
