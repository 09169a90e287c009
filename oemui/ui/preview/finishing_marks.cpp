// Holes, folds and staples.
#include <algorithm>

#include "preview/marks.h"
#include "punch_holes.h"

namespace preview {
namespace {

enum Edge { Left, Right, Top, Bottom };
// What is neither left, right nor top is taken as the bottom, whose opposite is the top.
constexpr Edge opposite(Edge edge) {
    return edge == Left ? Right : edge == Right ? Left : edge == Top ? Bottom : Top;
}

/// A strip along an edge, inside the sheet's outline.
RECT strip(const RECT& sheet, Edge edge, LONG depth = 6) {
    // Shrinking by one pixel first keeps the outline free. On a sheet from 0 to 100, the left
    // strip covers 1 to 7 and the right one 93 to 99.
    RECT area = shrunk(sheet, 1);
    if (edge == Left) area.right = area.left + depth;
    if (edge == Right) area.left = area.right - depth;
    if (edge == Top) area.bottom = area.top + depth;
    if (edge == Bottom) area.top = area.bottom - depth;
    return area;
}

/// A line across the sheet or down it, on a band that makes it stand out.
void addFold(const Scene& scene, bool level, LONG at, LONG before, LONG behind, bool dotted = true) {
    const RECT& sheet = scene.layout.sheet;
    const RECT inside = shrunk(sheet, 1);
    // The place counts from the sheet's top or left edge. At 50, with 2 before and 3 behind, the
    // band covers 48 to 53; it is added first so that the line lies on top.
    const LONG place = (level ? sheet.top : sheet.left) + at;
    const RECT band = level ? RECT{inside.left, place - before, inside.right, place + behind}
                            : RECT{place - before, inside.top, place + behind, inside.bottom};
    scene.add(Box{band, kGreen, {}});
    const POINT from = level ? POINT{sheet.left, place} : POINT{place, sheet.top};
    const POINT to = level ? POINT{sheet.right, place} : POINT{place, sheet.bottom};
    scene.add(Stroke{from, to, Pen{kBlack, 1, dotted}});
}

/// As many as fit, of those that the unit can make.
int holesOnEdge(const Scene& scene, bool level) {
    constexpr double kTenths = 10;
    const PreviewSettings& settings = scene.settings;
    const SIZE paper = settings.printOnOtherPaper ? settings.outputPaper : shownPaper(settings);
    // A level edge in portrait and an upright one in landscape both run along the paper's cx; the
    // other two cases run along its cy.
    const LONG edge = level == scene.layout.portrait ? paper.cx : paper.cy;
    // Units other than those for three and four holes count as two.
    const int most = settings.punchUnit == PunchUnit::ThreeHoles  ? 3
                     : settings.punchUnit == PunchUnit::FourHoles ? 4
                                                                  : 2;
    return holesAlong(edge / kTenths, most).count;
}

void addFoldPicture(const Scene& scene) {
    const PreviewSettings& settings = scene.settings;
    const SheetLayout& layout = scene.layout;
    int number = layout.portrait ? 126 : 128;
    if (settings.foldCode == SheetFold::LetterZFold) {
        // A letter Z-fold has pictures of its own, and on two-sided sheets this function adds
        // none.
        if (settings.duplex != DMDUP_SIMPLEX) return;
        number = layout.portrait ? 384 : 385;
    }
    scene.add(Art{number, Art::TopRight, {layout.sheet.right, layout.sheet.top}});
}

}  // namespace

void addPunchHoles(const Scene& scene) {
    const PreviewSettings& settings = scene.settings;
    const RECT& sheet = scene.layout.sheet;
    const int code = settings.punchEdge, staples = settings.stapleCode;
    // Relies on Left, Right and Top being in one run of values with Left first and Top last. After
    // this check, whatever isn't Left or Right must be Top.
    if (code < PunchEdge::Left || code > PunchEdge::Top) return;
    const Edge usual = code == PunchEdge::Left ? Left : code == PunchEdge::Right ? Right : Top;
    const Edge edge = settings.oppositeEdge ? opposite(usual) : usual;
    // Staples that already lie along the punched edge make the strip unnecessary; the holes are
    // drawn all the same.
    const bool stapled = code == PunchEdge::Left
                             ? staples == Staples::Two || staples == Staples::Three || staples == Staples::Six
                         : code == PunchEdge::Right ? staples == Staples::TwoRight
                                                    : staples == Staples::TwoTop;
    if (!stapled) scene.add(Box{strip(sheet, edge), kGreen, {}});

    const bool level = edge == Top || edge == Bottom;
    const LONG start = level ? sheet.left : sheet.top, length = level ? widthOf(sheet) : heightOf(sheet);
    // On a level edge 200 long that starts at 0, two holes come to 60 and 140, three to 42, 100
    // and 158, and four to 40, 80, 120 and 160.
    const LONG quarter = start + length / 4, rest = start + 3 * length / 4, inwards = level ? 10 : 8;
    std::vector<LONG> places;
    // Without a punch unit, or with a count other than 2, 3 or 4, the places stay empty and at
    // most the strip is drawn.
    const int holes = settings.punchUnit > PunchUnit::None ? holesOnEdge(scene, level) : 0;
    if (holes == 2) places = {quarter + inwards, rest - inwards};
    if (holes == 3) places = {quarter - 8, start + length / 2, rest + 8};
    for (LONG i = 1; holes == 4 && i <= 4; ++i) places.push_back(start + i * length / 5);

    for (const LONG at : places) {
        constexpr LONG kInside = 3;
        const POINT hole = edge == Left    ? POINT{sheet.left + kInside, at}
                           : edge == Right ? POINT{sheet.right - 1 - kInside, at}
                           : edge == Top   ? POINT{at, sheet.top + kInside}
                                           : POINT{at, sheet.bottom - 1 - kInside};
        // Two before the centre and three behind it make five pixels, since a rectangle's right
        // and bottom edges are not part of it. The - 1 in the places at the right and bottom has
        // the same reason.
        scene.add(Oval{{hole.x - 2, hole.y - 2, hole.x + 3, hole.y + 3}, RGB(255, 0, 0), {}});
    }
}

void addFolds(const Scene& scene) {
    const RECT& sheet = scene.layout.sheet;
    // Folds run across the sheet in portrait and down it in landscape, so their places are
    // measured along its height or its width.
    const bool level = scene.layout.portrait;
    const LONG length = level ? heightOf(sheet) : widthOf(sheet);
    const auto fold = [&](LONG at, bool dotted = true) { addFold(scene, level, at, 2, 3, dotted); };
    switch (scene.settings.foldCode) {
        case SheetFold::ThirdsInward:
        case SheetFold::ThirdsOutward:
        case SheetFold::Letter:
        case SheetFold::LetterZFold:
            fold(length / 3);
            // A length of 150 gives folds at 50 and 100. The letter Z-fold has its second line
            // solid, which tells it from the other folds in thirds.
            fold(2 * length / 3, scene.settings.foldCode != SheetFold::LetterZFold);
            addFlipPicture(scene);
            return addFoldPicture(scene);
        case SheetFold::ZFold:
            scene.add(Stroke{{sheet.left, sheet.top}, {sheet.right, sheet.top}, {}});
            scene.add(Stroke{{sheet.left, sheet.bottom}, {sheet.right, sheet.bottom}, {}});
            return scene.add(Stroke{{sheet.left, sheet.top}, {sheet.right, sheet.bottom}, {}});
        case SheetFold::HalfInward:
        case SheetFold::HalfOutward:
        case SheetFold::Half:
            fold(length / 2);
            return addFoldPicture(scene);
        case SheetFold::HalfAndStitched:
            return addSaddleStitches(scene);
        case SheetFold::HalfLengthwise:
            // This fold runs the other way, hence !level and the half of the other side. On a
            // portrait sheet 100 wide from 0, the line is at 50 and its band covers 47 to 51.
            addFold(scene, !level, (level ? widthOf(sheet) : heightOf(sheet)) / 2, 3, level ? 1 : 2);
            return addFoldPicture(scene);
        default:
            return;
    }
}

// Two stitches, each six long, lie on the middle line where the sheet is folded in half, a third
// of the way in from either end. A portrait sheet 90 wide from 0 has them around 30 and 60.
void addSaddleStitches(const Scene& scene) {
    constexpr Pen kStitch{kBlack, 2};
    constexpr LONG kHalf = 3;
    const RECT& sheet = scene.layout.sheet;
    const LONG width = widthOf(sheet), height = heightOf(sheet);
    if (!scene.layout.portrait) {
        const LONG x = sheet.left + width / 2;
        for (const LONG y : {sheet.top + height / 3, sheet.bottom - height / 3})
            scene.add(Stroke{{x, y - kHalf}, {x, y + kHalf}, kStitch});
    } else {
        const LONG y = sheet.top + height / 2;
        for (const LONG x : {sheet.left + width / 3, sheet.right - width / 3})
            scene.add(Stroke{{x - kHalf, y}, {x + kHalf, y}, kStitch});
    }
}

}  // namespace preview
