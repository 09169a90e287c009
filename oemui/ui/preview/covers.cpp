// Covers: sheets that stick out behind the printed one, and coloured ones that lie over it.
#include "preview/marks.h"

namespace preview {
namespace {

constexpr COLORREF kCover = RGB(199, 184, 199), kFeederCover = RGB(165, 218, 218);

/// How far each cover lies beside the next.
struct Offsets {
    LONG x, y;
};
// Usually 8 across and 6 down, or 4 and 3 when the layout fills a button. With fromRight the x is
// negative, so adding it moves front covers to the left, and subtracting it moves back covers to
// the right.
Offsets offsetsOf(const Scene& scene) {
    const bool small = scene.layout.fillsButton;
    const LONG x = small ? 4 : 8, y = small ? 3 : 6;
    return {scene.layout.fromRight ? -x : x, y};
}

}  // namespace

// The cover furthest behind is added first, so that the nearer one and later the sheet hide most
// of it. With both covers and offsets of 8 and 6, the feeder's moves by -16 and -11, the other by
// -8 and -6; alone, the feeder's moves by -8 and -5.
void addBackCovers(const Scene& scene) {
    const PreviewSettings& settings = scene.settings;
    const SheetLayout& layout = scene.layout;
    const Offsets by = offsetsOf(scene);
    const int behind = settings.backCover ? 2 : 1;
    if (settings.backFeederCover)
        scene.add(Box{moved(layout.sheet, -behind * by.x, 1 - behind * by.y), kFeederCover, Pen{}});
    if (settings.backCover) scene.add(Box{moved(layout.sheet, -by.x, -by.y), kCover, Pen{}});
}

void addFrontCovers(const Scene& scene) {
    const PreviewSettings& settings = scene.settings;
    const SheetLayout& layout = scene.layout;
    const RECT& sheet = layout.sheet;
    const Offsets by = offsetsOf(scene);
    // Fills just what sticks out below and beside the sheet, then draws the outline around the
    // whole cover without a filling, which leaves the sheet visible.
    const auto cover = [&](const RECT& area, COLORREF colour) {
        const RECT beside = layout.fromRight ? RECT{area.left, area.top, sheet.left, area.bottom}
                                             : RECT{sheet.right, area.top, area.right, area.bottom};
        scene.add(Box{{area.left, sheet.bottom, area.right, area.bottom}, colour, {}});
        scene.add(Box{beside, colour, {}});
        scene.add(Box{area, {}, Pen{}});
    };
    const RECT first = moved(sheet, by.x, by.y);
    const RECT feeder = settings.frontCover ? moved(first, by.x, by.y) : first;
    // The sheet shows through, once.
    const auto tint = [&](RECT area, COLORREF colour) {
        // IntersectRect gives 0 when nothing is left, and then there is no tint. The area is a
        // copy because the cut overwrites it.
        if (IntersectRect(&area, &area, &sheet)) scene.add(Tint{area, colour});
    };
    // Where both covers lie over the sheet, the feeder's tint alone counts, so the other gets two
    // strips outside it. With a sheet of 100 by 140 at 0, 0 and offsets of 8 and 6, these are 8 to
    // 108 by 6 to 12, and 8 to 16 by 12 to 146, before they are cut to the sheet.
    if (settings.frontCover && settings.frontFeederCover) {
        const LONG edge = layout.fromRight ? feeder.right : feeder.left;
        tint({first.left, first.top, first.right, feeder.top}, kCover);
        tint(layout.fromRight ? RECT{edge, feeder.top, first.right, first.bottom}
                              : RECT{first.left, feeder.top, edge, first.bottom},
             kCover);
    } else if (settings.frontCover) {
        tint(first, kCover);
    }
    if (settings.frontFeederCover) tint(feeder, kFeederCover);
    if (settings.frontCover) cover(first, kCover);
    if (settings.frontFeederCover) cover(feeder, kFeederCover);
}

}  // namespace preview
