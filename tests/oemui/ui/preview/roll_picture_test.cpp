// Where a wide printer's sheet lies on its roll.
#include "preview/roll_picture.h"

#include <gtest/gtest.h>

using namespace preview;

namespace {

constexpr RECT kButton = {0, 0, 140, 160};
// In tenths of a millimetre: A4 is 210 by 297 mm, and kLongPlan is as wide as A0 but five metres
// long.
constexpr SIZE kA4 = {2100, 2970}, kA0 = {8410, 11890}, kLongPlan = {8410, 50000};

// Takes the settings by value, so that it can force largeFormat without touching the caller's
// copy. They pass through shownSettings first, and layOutOnRoll sees the result.
RollLayout layout(PreviewSettings settings, const PreviewRoll& roll = {}) {
    settings.largeFormat = true;
    return layOutOnRoll(shownSettings(settings), kButton, roll);
}

TEST(RollPicture, ShowsRollsInProportion) {
    EXPECT_EQ(rollWidth({}), 90);
    EXPECT_EQ(rollWidth({.narrowest = 24, .widest = 60, .loaded = 36}), 63);
    EXPECT_FALSE((PreviewRoll{.narrowest = 24, .widest = 24}).isKnown());
    // Papers below the feeder's own measure still have a size.
    EXPECT_GT(widthOf(layout({.documentPaper = kA4, .rollSource = true}, {24, 60, 36}).place), 10);
}

TEST(RollPicture, TurnsTheSheetAsItComesOut) {
    // A row sets only what it is about; the fields it leaves out keep their defaults. With
    // autoRotate an upright A4 lies across the roll, using 2100 of its length instead of 2970,
    // while the 2970 by 2100 sheet already uses 2100 and keeps its two quarter turns.
    const struct {
        const char* what;
        PreviewSettings settings;
        int quarterTurns;
    } cases[] = {
        {"its head first", {.documentPaper = kA4, .pdl = kPlotterLanguage, .rollSource = true}, 2},
        {"turned by hand",
         {.documentPaper = kA4, .pdl = kPlotterLanguage, .rollSource = true, .rotated = true},
         1},
        {"across, to save paper",
         {.documentPaper = kA4, .pdl = kPlotterLanguage, .rollSource = true, .autoRotate = true},
         1},
        {"that would cost paper",
         {.documentPaper = {2970, 2100}, .pdl = kPlotterLanguage, .rollSource = true, .autoRotate = true},
         2},
        {"PostScript, to save paper",
         {.orientation = DMORIENT_LANDSCAPE,
          .documentPaper = kA4,
          .pdl = kPostScript,
          .rollSource = true,
          .autoRotate = true},
         0},
        {"too wide for the roll",
         {.orientation = DMORIENT_LANDSCAPE,
          .documentPaper = kA0,
          .pdl = kPlotterLanguage,
          .rollSource = true},
         1},
        {"PostScript, landscape",
         {.orientation = DMORIENT_LANDSCAPE, .documentPaper = kA4, .pdl = kPostScript, .rollSource = true},
         1},
    };
    for (const auto& test : cases)
        EXPECT_EQ(layout(test.settings).quarterTurns, test.quarterTurns) << test.what;
}

TEST(RollPicture, DividesASheetAlongItsLongerEdge) {
    for (const SIZE& paper : {SIZE{8000, 3000}, kA4}) {
        const auto cells =
            layout({.documentPaper = paper, .pagesPerSheetCode = 2, .pdl = kPcl3, .rollSource = true})
                .sheet.cells;
        ASSERT_EQ(cells.size(), 2u);
        // For 8000 by 3000 the first page must begin above the second. For A4 the comparison must
        // be false, so the first page may not lie higher.
        EXPECT_EQ(cells[0].area.top<cells[1].area.top, paper.cx> paper.cy);  // it is read turned
    }
}

TEST(RollPicture, CutsTheSheetOffBehindItsPage) {
    PreviewSettings settings = {
        .documentPaper = kA0, .pdl = kPlotterLanguage, .rollSource = true, .autoCutter = true};
    // Captures by reference and lays out anew at each call, so it follows the changes made to
    // settings below. The first Art with a size of its own counts as the cutting mark; 0 means
    // that none was drawn.
    const auto cutAt = [&] {
        const RollLayout roll = layout(settings);
        for (const Figure& figure : drawOverRoll(settings, roll, kWhite))
            if (const auto* art = std::get_if<Art>(&figure); art && art->size) return art->place.y;
        return LONG{0};
    };
    const RollLayout plan = layout(settings);
    EXPECT_EQ(plan.place.right, plan.paper.right);
    EXPECT_EQ(plan.place.bottom, plan.paper.bottom);
    EXPECT_EQ(cutAt(), plan.place.top);
    settings.saveRollPaper = true;
    // Saving paper moves the mark down from the sheet's top edge, so less of the roll is used up.
    EXPECT_GT(cutAt(), plan.place.top);
    settings.documentPaper = kLongPlan;
    EXPECT_TRUE(layout(settings).longerThanPaper());
    EXPECT_EQ(cutAt(), 0);  // somewhere on the roll
    settings.rollSource = false;
    // Without a roll as source there is no paper to draw, hence no height.
    EXPECT_EQ(heightOf(layout(settings).paper), 0);
}

}  // namespace
