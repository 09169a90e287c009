// One page over many sheets, to be cut along dashed lines and glued together.
#include <algorithm>
#include <utility>

#include "placement/page_placer.h"

static constexpr LONG kCutLine = 1;  // its width, which must be printable as well

/// Each tile shows its part of the page between the cut lines, half an inch inside the paper's edges, or
/// further in where the device can't print there.
RECT CPagePlacer::posterTile() const {
    const bool driverArea = job.HasDriverArea();
    // Device coordinates begin at the printable corner, not at the paper's edge, so the offset is
    // taken off each margin. At 600 dots per inch with an offset of 100, the half inch of 300 puts
    // the left edge at 200, unless the document begins further in.
    const LONG offsetX = caps(PHYSICALOFFSETX), offsetY = caps(PHYSICALOFFSETY);
    const LONG marginX = (driverArea ? job.printableArea.leftMargin : caps(LOGPIXELSX)) / 2;
    const LONG marginY = (driverArea ? job.printableArea.topMargin : caps(LOGPIXELSY)) / 2;
    const LONG rightEdge = caps(PHYSICALWIDTH) - offsetX, bottomEdge = caps(PHYSICALHEIGHT) - offsetY;
    return {std::max(document.left + kCutLine, marginX - offsetX),
            std::max(document.top + kCutLine, marginY - offsetY),
            std::min(document.right - kCutLine, rightEdge - marginX),
            std::min(document.bottom - kCutLine, bottomEdge - marginY)};
}

void CPagePlacer::playPosterTiles(const PlacedPage& page) {
    const int perSide = posterTilesPerSide(job.settings.posterSize);
    const auto* const chosen = job.settings.posterTiles;
    // Searches from the back for the last chosen tile. The flags 1, 0, 1, 0 give 2, and no chosen
    // tile gives -1.
    const auto lastTile =
        std::find(std::reverse_iterator(chosen + perSide * perSide), std::reverse_iterator(chosen), 1);
    const int last = static_cast<int>(lastTile.base() - chosen) - 1;
    // Sends the mark that PlacePage held back. The exchange clears the debt, so repeated calls
    // send it once.
    const auto payMark = [&] {
        if (!std::exchange(job.lastMarkOwed, false)) return;
        job.layout.lastSheet = 1;
        job.SendEscape(escape::kSheetLayout);
    };
    // The owed mark goes out even when there is nothing to print, before the pass ends with an
    // error.
    if (last < 0) {
        payMark();
        SetLastError(ERROR_INVALID_DATA);
        throw PassEnded();
    }

    const RECT tile = posterTile();
    const RECT cutLine = {tile.left - kCutLine, tile.top - kCutLine, tile.right,
                          tile.bottom};  // all round it
    const RECT shown = insetByMargins(tile);
    const Owned<HPEN, DeleteObject> dashes(CreatePen(PS_DASH, 0, RGB(0, 0, 1)));

    bool isFirst = true;
    for (int i = 0; i <= last; ++i) {
        if (chosen[i] != 1) continue;
        for (int repetition = 0; repetition < job.PageRepeatCount(); ++repetition) {
            // The caller has already started the first side and will end the last one, so sides
            // change only between tiles.
            if (!std::exchange(isFirst, false)) {
                spool.EndSide(job.endPageOptimization);
                spool.StartSide();
            }
            // Comes after StartSide, so that the mark is sent within the side it is meant for.
            if (i == last) payMark();
            const SelectedObject pen(context, dashes.get());
            const SelectedObject brush(context, GetStockObject(NULL_BRUSH));
            const auto factor = static_cast<FLOAT>(perSide);
            // Brings the tile's part of the enlarged page to the tile's left edge. With two tiles
            // per side and a tile from 200 to 4700, the second one has x = 4700. Page point 2450
            // doubles to 4900 and lands at 200, just where the first tile stopped.
            const LONG x = i % perSide * (tile.right - tile.left) + (perSide - 1) * tile.left;
            const LONG y = i / perSide * (tile.bottom - tile.top) + (perSide - 1) * tile.top;
            setTransform({factor, 0, 0, factor, static_cast<FLOAT>(-x), static_cast<FLOAT>(-y)});
            spool.Play(page.handle, tile, &cutLine, &shown);
        }
    }
}
