// A poster: the page is cut into tiles, each a sheet of its own.
#include "cells.h"
#include "preview/special_pages.h"

namespace preview {

// Draws the grid first, then each tile inside it, and last a shadow below and to the right of the
// page. A size outside 0 to 3 adds nothing.
void addPosterTiles(const Scene& scene) {
    const PreviewSettings& settings = scene.settings;
    const RECT& page = scene.layout.page;
    if (settings.posterSize < 0 || settings.posterSize > 3) return;
    const int count = posterTilesPerSide(settings.posterSize);
    // Multiplying before dividing makes the last edge meet that of the page: a width of 100 in 3
    // tiles gives 0, 33, 66 and 100.
    const auto column = [&](int i) { return page.left + i * widthOf(page) / count; };
    const auto row = [&](int i) { return page.top + i * heightOf(page) / count; };
    for (int i = 1; i < count; ++i)
        scene.add(Box{{column(i) - 1, page.top, column(i) + 1, page.bottom}, kGrey, {}});
    for (int i = 1; i < count; ++i)
        scene.add(Box{{page.left, row(i) - 1, page.right, row(i) + 1}, kGrey, {}});

    constexpr COLORREF kLightGrey = RGB(192, 192, 192), kShadow = RGB(113, 113, 113);
    for (int i = 0; i < count * count; ++i) {
        const int x = i % count, y = i / count;
        const bool last = x + 1 == count, lowest = y + 1 == count;
        // Leaves the two grey pixels of each cut free: with a cut at 33, one tile ends before 32
        // and the next begins at 34.
        const RECT tile = {column(x) + (x ? 1 : 0), row(y) + (y ? 1 : 0), column(x + 1) - (last ? 0 : 1),
                           row(y + 1) - (lowest ? 0 : 1)};
        // Tiles count row by row from the upper left; those not chosen are greyed out.
        if (!settings.posterTiles[static_cast<std::size_t>(i)]) {
            scene.add(Box{tile, kLightGrey, Pen{}});
            continue;
        }
        scene.add(Box{tile, {}, Pen{}});
        scene.add(Box{{tile.left + 3, tile.top + 3, column(x + 1) - 3, row(y + 1) - 3}, {}, Pen{kWhite, 4}});
    }
    scene.add(Stroke{{page.left + 1, page.bottom + 2}, {page.right, page.bottom + 2}, Pen{kShadow, 4}});
    scene.add(Stroke{{page.right + 2, page.top + 2}, {page.right + 2, page.bottom + 2}, Pen{kShadow, 4}});
}

}  // namespace preview
