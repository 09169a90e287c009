/*
 * Checks how shownSettings turns the settings asked for into those that the picture shows. Scale
 * is tried as a table of cases, from limits to other paper, and the layout by changing the
 * spooling mode of one set of settings.
 */
#include "preview/preview_settings.h"

#include <gtest/gtest.h>

namespace {

TEST(PreviewSettings, ScaleStaysWithinWhatThePrinterCanDo) {
    // The width decides when Letter is fitted to A4: 2100 / 2159 = 0.972 gives 97 percent, while
    // the height alone would allow 2970 / 2794, or 106.
    constexpr SIZE letter = {2159, 2794}, a4 = {2100, 2970};
    const struct {
        const char* what;
        PreviewSettings asked;
        int percent;
    } cases[] = {
        {"too small", {.scalePercent = 10}, 25},
        {"too large", {.scalePercent = 500}, 400},
        {"a wide printer takes more", {.scalePercent = 500, .largeFormat = true}, 500},
        {"but not everything", {.scalePercent = 1200, .largeFormat = true}, 1000},
        {"without layout functions", {.spoolingMode = kNoLayoutFunctions, .scalePercent = 50}, 100},
        {"a wide printer scales by itself",
         {.spoolingMode = kNoLayoutFunctions, .scalePercent = 50, .largeFormat = true},
         50},
        {"fitted to other paper",
         {.documentPaper = letter, .printOnOtherPaper = true, .scaleToFit = true, .outputPaper = a4},
         97},
        {"on other paper as it is",
         {.documentPaper = letter, .scalePercent = 50, .printOnOtherPaper = true, .outputPaper = a4},
         100},
        {"a document without size",
         {.scalePercent = 50, .printOnOtherPaper = true, .scaleToFit = true, .outputPaper = a4},
         50},
    };
    for (const auto& test : cases)
        EXPECT_EQ(shownSettings(test.asked).scalePercent, test.percent) << test.what;
}

TEST(PreviewSettings, SpoolingModeDecidesOnTheLayout) {
    const PreviewSettings asked = {.pagesPerSheetCode = 3, .pageOrder = 2};
    // Works on a copy, so each mode starts from the same four pages in order 2.
    const auto in = [&](std::int32_t mode) {
        PreviewSettings settings = asked;
        settings.spoolingMode = mode;
        return shownSettings(settings);
    };
    EXPECT_EQ(in(3).pageOrder, 2);
    EXPECT_FALSE(in(3).pageBorders);
    // Mode 2 keeps the four pages but falls back to order 0 and draws borders nobody asked for;
    // mode 1 drops to one page.
    EXPECT_EQ(in(2).pageOrder, 0);
    EXPECT_TRUE(in(2).pageBorders);
    EXPECT_EQ(in(2).pagesPerSheetCode, 3);
    EXPECT_EQ(in(1).pagesPerSheetCode, 1);
    // A booklet means two pages on a side, unless the mode rules it out.
    EXPECT_EQ(shownSettings({.booklet = 1}).pagesPerSheetCode, 2);
    EXPECT_EQ(shownSettings({.spoolingMode = 1, .booklet = 1}).pagesPerSheetCode, 1);
}

}  // namespace
