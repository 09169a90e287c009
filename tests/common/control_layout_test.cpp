/*
 * Checks how a dialog's controls close up when some of them are gone: places are computed from the
 * original rectangles, and what lies below moves up. Boxes shrink with their contents, and the
 * call also marks an emptied box as gone in the list it was given.
 */
#include "control_layout.h"

#include <gmock/gmock.h>

namespace {
std::vector<LONG> tops(std::vector<PlacedControl>& controls) {
    std::vector<LONG> result;
    for (const RECT& area : closeGaps(controls)) result.push_back(area.top);
    return result;
}

TEST(ControlLayout, WhatLiesBelowMovesUp) {
    std::vector<PlacedControl> controls{{{0, 0, 100, 20}},
                                        {{0, 30, 40, 50}, false, true},  // a label and its list: one row
                                        {{50, 30, 100, 50}, false, true},
                                        {{0, 60, 100, 80}}};
    // The control at 60 takes over the top of the vanished row, 30. Gone controls keep their own
    // places in the result.
    EXPECT_THAT(tops(controls), testing::ElementsAre(0, 30, 30, 30));
}

TEST(ControlLayout, NothingMovesOntoWhatIsAbove) {
    std::vector<PlacedControl> controls{{{0, 0, 100, 20}},
                                        {{0, 30, 40, 62}, false, true},  // an icon, larger than its place
                                        {{0, 60, 100, 80}}};
    // It moves up by 40 and stops at 20, flush with the bottom of the first control.
    EXPECT_THAT(tops(controls), testing::ElementsAre(0, 30, 20));
}

TEST(ControlLayout, ARowStaysWithOneOfItsControls) {
    std::vector<PlacedControl> controls{
        {{0, 30, 40, 50}, false, true}, {{50, 30, 100, 50}}, {{0, 60, 100, 80}}};
    EXPECT_THAT(tops(controls), testing::ElementsAre(30, 30, 60));
}

TEST(ControlLayout, AListTakesWhatItsEntriesNeed) {
    std::vector<PlacedControl> controls{{{0, 0, 100, 100}, true},
                                        {{10, 20, 90, 60}, false, false, 15},
                                        {{10, 70, 90, 90}},
                                        {{0, 110, 100, 130}}};
    const auto places = closeGaps(controls);
    EXPECT_EQ(places[1].bottom, 45);
    EXPECT_EQ(places[2].top, 55);
    EXPECT_EQ(places[0].bottom, 85);
    EXPECT_EQ(places[3].top, 95);
}

TEST(ControlLayout, ABoxShrinksAndGoesWithItsLastControl) {
    std::vector<PlacedControl> controls{
        {{0, 0, 100, 100}, true}, {{10, 20, 90, 40}, false, true}, {{10, 50, 90, 70}}, {{0, 110, 100, 130}}};
    auto places = closeGaps(controls);
    EXPECT_EQ(places[0].bottom, 70);
    EXPECT_EQ(places[2].top, 20);
    EXPECT_EQ(places[3].top, 80);

    controls[2].isGone = true;
    places = closeGaps(controls);
    EXPECT_TRUE(controls[0].isGone);
    // With the box gone too, the last control rises to where the box began.
    EXPECT_EQ(places[3].top, 0);
}
}  // namespace
