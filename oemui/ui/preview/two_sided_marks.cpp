// Both sides of the paper: the edge over which it is turned, the middle of a booklet.
#include "cells.h"
#include "preview/marks.h"

namespace preview {

void addBindingRings(const Scene& scene) {
    constexpr int kEvery = 5;
    const PreviewSettings& settings = scene.settings;
    const SheetLayout& layout = scene.layout;
    if (settings.duplex == DMDUP_SIMPLEX) return;
    const RECT& sheet = layout.sheet;
    // Turning over the top wins; only otherwise does the pages' direction choose between left and
    // right.
    const bool onTop = settings.flipPagesUp, onRight = !onTop && layout.fromRight;
    // A ring is drawn from outside the paper to its holes; `depth` counts inwards from the edge.
    const auto at = [&](LONG along, LONG depth) -> POINT {
        if (onTop) return {along, sheet.top + depth};
        // The right edge of a RECT lies just outside it, hence one pixel less there.
        return {onRight ? sheet.right - 1 - depth : sheet.left + depth, along};
    };
    const auto ring = [&](LONG along, LONG from, LONG to, COLORREF colour) {
        scene.add(Stroke{at(along, from), at(along, to), Pen{colour}});
    };
    const LONG start = onTop ? sheet.left : sheet.top, end = onTop ? sheet.right : sheet.bottom;
    // Half a unit stays free at both ends. On an edge from 0 to 140 with a unit of 8, the rings
    // stand at 4, 9 and so on to 134, which makes 27.
    for (LONG p = start + layout.unit / 2; p <= end - layout.unit / 2; p += kEvery) {
        ring(p, -7, -5, kGrey);
        ring(p, -5, -3, kWhite);
        ring(p, -3, -1, kGrey);
        ring(p + 1, -5, -3, kGrey);
        // Negative depths lie outside the paper, so this stroke crosses the edge and ends 3 pixels
        // inside.
        ring(p + 1, -3, 3, kBlack);
    }
}

void addBookletFold(const Scene& scene) {
    const RECT& sheet = scene.layout.sheet;
    const Pen pen{kGrey, 1, true};
    // The fold divides the longer way of the sheet as it is read: down the middle for landscape,
    // across it for portrait. Whether there is a booklet at all is for the caller to ask.
    if (!scene.layout.portrait) {
        const LONG x = sheet.left + widthOf(sheet) / 2 - 1;
        scene.add(Stroke{{x, sheet.top}, {x, sheet.bottom}, pen});
    } else {
        const LONG y = sheet.top + heightOf(sheet) / 2;
        scene.add(Stroke{{sheet.left, y}, {sheet.right, y}, pen});
    }
}

void addFlipPicture(const Scene& scene) {
    const PreviewSettings& settings = scene.settings;
    const SheetLayout& layout = scene.layout;
    const RECT& sheet = layout.sheet;
    const bool fromRight = layout.fromRight;
    // A fold and two-sided printing each have their picture, but with both or neither nothing is
    // drawn.
    if (settings.duplex == DMDUP_SIMPLEX && settings.foldCode != SheetFold::None) {
        const bool zFold = settings.foldCode == SheetFold::LetterZFold;
        if (layout.portrait)
            scene.add(Art{zFold ? 384 : 118, Art::BottomRight, {sheet.right, sheet.bottom}});
        else
            scene.add(Art{zFold ? 385 : 111, Art::TopLeft, {sheet.left, sheet.top}});
    } else if (settings.duplex != DMDUP_SIMPLEX && settings.foldCode == SheetFold::None) {
        // The direction of the pages picks both the picture and its corner: lower right as a rule,
        // lower left when they run from the right.
        const int overTop = fromRight ? 124 : 118, overSide = fromRight ? 122 : 120;
        scene.add(Art{settings.flipPagesUp ? overTop : overSide,
                      fromRight ? Art::BottomLeft : Art::BottomRight,
                      {fromRight ? sheet.left : sheet.right, sheet.bottom}});
    }
}

}  // namespace preview
