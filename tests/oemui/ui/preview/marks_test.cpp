// Where the marks lie on the sheet, without drawing them.
#include "preview/marks.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace preview;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// "11,21-17,219": an area or a stroke.
std::string place(LONG x1, LONG y1, LONG x2, LONG y2) {
    const auto text = [](LONG x, LONG y) { return std::to_string(x) + "," + std::to_string(y); };
    return text(x1, y1) + "-" + text(x2, y2);
}

// Figures sorted by kind and written as text, so that a failure prints coordinates. The order
// within a kind is kept, while the order between kinds is lost.
struct Drawn {
    std::vector<std::string> bands, strokes, outlines, holes;
    std::vector<int> art;
};
using Add = void (*)(const Scene&);

/// What one kind of marks adds to a sheet.
Drawn drawn(Add add, RECT sheet, PreviewSettings settings) {
    // Upright paper for all cases, whatever the settings say. Whether the sheet is shown upright
    // then depends on the other choices, such as orientation or pages per sheet.
    settings.documentPaper = {2100, 2970};
    SheetLayout layout;
    layout.portrait = isShownPortrait(settings);
    layout.fromRight = settings.pageOrder >= 2;
    // Sheet and page share one rectangle, and there is a single cell. The marks are thus placed by
    // the given rectangle alone, not by a computed layout.
    layout.sheet = layout.page = sheet;
    layout.cells.resize(1);
    Picture picture;
    add({settings, layout, picture});
    Drawn result;
    for (const Figure& figure : picture) {
        if (const auto* box = std::get_if<Box>(&figure)) {
            const RECT& area = box->area;
            (box->fill ? result.bands : result.outlines)
                .push_back(place(area.left, area.top, area.right, area.bottom));
        } else if (const auto* stroke = std::get_if<Stroke>(&figure)) {
            result.strokes.push_back(place(stroke->from.x, stroke->from.y, stroke->to.x, stroke->to.y));
        } else if (const auto* dot = std::get_if<Oval>(&figure)) {
            // Holes are named by a point 2 inside the oval's corner: an area that starts at 11,60
            // is written "13,62".
            result.holes.push_back(std::to_string(dot->area.left + 2) + "," +
                                   std::to_string(dot->area.top + 2));
        } else if (const auto* art = std::get_if<Art>(&figure)) {
            result.art.push_back(art->number);
        }
    }
    return result;
}

// 100 wide and 200 high, and away from the origin, so a place counted from the sheet's corner
// differs from one counted from the picture's.
constexpr RECT kSheet = {10, 20, 110, 220};

TEST(Marks, HolesLieInAStripAlongTheirEdge) {
    const auto left =
        drawn(addPunchHoles, kSheet, {.punchEdge = PunchEdge::Left, .punchUnit = PunchUnit::ThreeHoles});
    // The strip starts 1 inside the sheet and is 6 wide: 10 + 1 = 11, up to 17. The middle hole
    // lies at half height, (20 + 220) / 2 = 120, with the others 58 above and below.
    EXPECT_THAT(left.bands, ElementsAre("11,21-17,219"));
    EXPECT_THAT(left.holes, ElementsAre("13,62", "13,120", "13,178"));
    const auto bottom =
        drawn(addPunchHoles, kSheet,
              {.punchEdge = PunchEdge::Top, .punchUnit = PunchUnit::TwoHoles, .oppositeEdge = true});
    // The opposite edge of the top is the bottom: 220 - 1 = 219, and 6 less is 213. The two holes
    // lie 15 to either side of the middle, 60.
    EXPECT_THAT(bottom.bands, ElementsAre("11,213-109,219"));
    EXPECT_THAT(bottom.holes, ElementsAre("45,216", "75,216"));
    const auto four =
        drawn(addPunchHoles, kSheet, {.punchEdge = PunchEdge::Right, .punchUnit = PunchUnit::FourHoles});
    EXPECT_THAT(four.holes, ElementsAre("106,60", "106,100", "106,140", "106,180"));
    // Staples bring a band of their own.
    EXPECT_THAT(
        drawn(addPunchHoles, kSheet,
              {.stapleCode = Staples::Two, .punchEdge = PunchEdge::Left, .punchUnit = PunchUnit::TwoHoles})
            .bands,
        IsEmpty());
    EXPECT_THAT(drawn(addPunchHoles, kSheet, {.punchEdge = PunchEdge::Left}).holes, IsEmpty());  // no unit
}

TEST(Marks, StaplesStandAtTheirEdgeOrCorner) {
    const RECT small = {0, 0, 80, 150};
    // A null band means that none may be drawn. Strokes are compared with their direction: the
    // staple in the opposite corner is the first one turned about the sheet's centre, so 4,3-4,7
    // on 80 by 150 becomes 76,147-76,143. Six staples spread evenly, 28 apart, from 2 to 142.
    const struct {
        const char* what;
        RECT sheet;
        PreviewSettings settings;
        const char* band;
        std::vector<std::string> staples;
    } cases[] = {
        {"corner", small, {.stapleCode = Staples::OneParallel}, "1,1-7,9", {"4,3-4,7"}},
        {"other corner",
         small,
         {.stapleCode = Staples::OneParallel, .oppositeEdge = true},
         "73,141-79,149",
         {"76,147-76,143"}},
        {"two", kSheet, {.stapleCode = Staples::Two}, "11,21-17,219", {"14,70-14,74", "14,170-14,166"}},
        {"six",
         small,
         {.stapleCode = Staples::Six},
         "1,1-7,149",
         {"4,2-4,6", "4,30-4,34", "4,58-4,62", "4,86-4,90", "4,114-4,118", "4,142-4,146"}},
        {"on top", small, {.stapleCode = Staples::TwoTop}, "1,1-79,7", {"23,3-27,3", "57,3-53,3"}},
        {"right",
         kSheet,
         {.stapleCode = Staples::TwoRight},
         "103,21-109,219",
         {"107,70-107,74", "107,170-107,166"}},
        {"a corner stapler",
         small,
         {.stapleCode = Staples::OneParallel, .stapler = Stapler::CornerStapler},
         "1,1-9,11",
         {"4,3-4,9"}},
        {"knows one corner only",
         small,
         {.stapleCode = Staples::Two, .stapler = Stapler::CornerStapler},
         nullptr,
         {}},
        {"a mailbox",
         small,
         {.stapleCode = Staples::OneParallel, .stapler = Stapler::Mailbox},
         nullptr,
         {"3,4-9,4"}},
        {"stitched", small, {.stapleCode = Staples::Stitching}, nullptr, {"23,75-29,75", "51,75-57,75"}},
        {"unknown", small, {.stapleCode = 14}, nullptr, {}},
    };
    for (const auto& test : cases) {
        const Drawn marks = drawn(addStaples, test.sheet, test.settings);
        // The whole list is compared, so a second band fails just as a missing one does.
        EXPECT_EQ(marks.bands, test.band ? std::vector<std::string>{test.band} : std::vector<std::string>())
            << test.what;
        EXPECT_EQ(marks.strokes, test.staples) << test.what;
    }
}

TEST(Marks, FoldsCrossTheSheetAsItIsRead) {
    const RECT sheet = {0, 0, 90, 120};
    // The folds are at thirds of the height, 40 and 80. A band reaches from 2 before its fold to 3
    // after it, hence 38 to 43. Once two pages turn the sheet, the same rule applies to the width
    // of 90: folds at 30 and 60, bands from 28 and 58.
    const auto inThree = drawn(addFolds, sheet, {.foldCode = SheetFold::ThirdsInward});
    EXPECT_THAT(inThree.bands, ElementsAre("1,38-89,43", "1,78-89,83"));
    EXPECT_THAT(inThree.strokes, ElementsAre("0,40-90,40", "0,80-90,80"));
    EXPECT_THAT(inThree.art, ElementsAre(118, 126));
    // Two pages turn the sheet, and its folds with it.
    EXPECT_THAT(drawn(addFolds, sheet, {.pagesPerSheetCode = 2, .foldCode = SheetFold::ThirdsInward}).bands,
                ElementsAre("28,1-33,119", "58,1-63,119"));
    EXPECT_THAT(drawn(addFolds, sheet, {.foldCode = SheetFold::HalfInward}).bands, ElementsAre("1,58-89,63"));
    // The stitches lie on the fold itself, at y = 60, centred on thirds of the width: 30 and 60,
    // each 6 long. In landscape the fold runs down x = 45, with stitches around 40 and 80.
    EXPECT_THAT(drawn(addFolds, sheet, {.foldCode = SheetFold::HalfAndStitched}).strokes,
                ElementsAre("27,60-33,60", "57,60-63,60"));
    EXPECT_THAT(
        drawn(addFolds, sheet, {.orientation = DMORIENT_LANDSCAPE, .foldCode = SheetFold::HalfAndStitched})
            .strokes,
        ElementsAre("45,37-45,43", "45,77-45,83"));
    EXPECT_THAT(drawn(addFolds, sheet, {.duplex = DMDUP_VERTICAL, .foldCode = SheetFold::LetterZFold}).art,
                IsEmpty());
}

TEST(Marks, RingsHoldTheEdgeOverWhichTheSheetIsTurned) {
    const RECT sheet = {20, 30, 120, 160};
    const auto first = [&](PreviewSettings settings) {
        // Rings appear only for sheets printed on both sides; the last check leaves duplex out and
        // expects none.
        settings.duplex = DMDUP_VERTICAL;
        const auto strokes = drawn(addBindingRings, sheet, settings).strokes;
        // The first and the fifth stroke stand for the whole set. The empty case is caught before
        // at(4), which would throw.
        return strokes.empty() ? "" : strokes.front() + " " + strokes.at(4);
    };
    EXPECT_EQ(first({}), "13,35-15,35 17,36-23,36");
    // This mirrors the left edge: x becomes 20 + 120 - 1 - x, so 13 turns into 126 and 17 into
    // 122, with the heights unchanged.
    EXPECT_EQ(first({.pageOrder = 2}), "126,35-124,35 122,36-116,36");
    // Turning upwards swaps the two directions. The first ring starts 7 left of the sheet and 5
    // below its top at 13,35; now it starts 5 in from the left and 7 above, at 25,23.
    EXPECT_EQ(first({.flipPagesUp = true}), "25,23-25,25 26,27-26,33");
    EXPECT_THAT(drawn(addBindingRings, sheet, {}).strokes, IsEmpty());
}

TEST(Marks, CoversStickOutOnTheSideWherePagesEnd) {
    const RECT sheet = {20, 30, 120, 160};
    // One cover is the sheet moved by 8 to the left and 6 up: 20,30 becomes 12,24. With two, the
    // farther one comes first in the picture, so the nearer is drawn over it.
    EXPECT_THAT(drawn(addBackCovers, sheet, {.backCover = true}).bands, ElementsAre("12,24-112,154"));
    EXPECT_THAT(drawn(addBackCovers, sheet, {.backCover = true, .backFeederCover = true}).bands,
                ElementsAre("4,19-104,149", "12,24-112,154"));
    // With pages running from the right, the cover sticks out to the right instead: 20 + 8 = 28.
    // It still moves up by 6.
    EXPECT_THAT(drawn(addBackCovers, sheet, {.pageOrder = 2, .backCover = true}).bands,
                ElementsAre("28,24-128,154"));
    // Front covers go down and to the right by 8 and 6 for each, the nearer first, and are
    // outlines without a fill, so they don't hide the sheet.
    const auto front = drawn(addFrontCovers, sheet, {.frontFeederCover = true, .frontCover = true});
    EXPECT_THAT(front.outlines, ElementsAre("28,36-128,166", "36,42-136,172"));
}

}  // namespace
