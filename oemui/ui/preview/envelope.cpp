/*
 * Draws two blocks of lines on an envelope: three at the upper left, a fifth of the cell wide, and
 * four that start two fifths across and down and are two fifths wide.
 */
#include "preview/colours.h"
#include "preview/special_pages.h"

namespace preview {

void addEnvelope(const Scene& scene, const RECT& cell) {
    const PreviewSettings& settings = scene.settings;
    const SheetLayout& layout = scene.layout;
    const Pen pen{inked(settings, kGrey)};
    const LONG length = widthOf(cell) / 5;
    const auto lines = [&](int count, LONG x, LONG y, LONG width) {
        for (; count > 0; --count, y += layout.lineStep) scene.add(Stroke{{x, y}, {x + width, y}, pen});
    };
    const POINT shift = shiftOfSmallPage(scene, cell);
    const LONG x = cell.left + layout.inset, y = cell.top + layout.inset;
    lines(3, x + shift.x, y + shift.y, length);
    // The upper left block follows the shift of a small page in any case, this one only when the
    // page is centred.
    const POINT centred = settings.centreOnPage ? shift : POINT{};
    lines(4, x + 2 * length + centred.x, y + 2 * heightOf(cell) / 5 + centred.y, 2 * length);
}

}  // namespace preview
