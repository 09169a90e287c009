/*
 * Checks colour adjustment by comparing exact results for single settings, then for all of them
 * together. The helpers build a fresh converter for each colour, so no setting carries over; only
 * the last test keeps one converter through several calls, to see what a refused setting leaves
 * behind. Expected values are rounded to whole bytes, so a change in rounding or in the order of
 * the steps shows up here.
 */
#include "colour_converter.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {
// The order of the fields matters, since some tests fill them by position.
struct Adjustments {
    int saturation = 0, brightness = 0, tone = 0, black = 0, cyan = 0, magenta = 0, yellow = 0;
};
bool set(ColorConverter& converter, const Adjustments& to) {
    return converter.BSetAdjustments(to.saturation, to.brightness, to.tone, to.black, to.cyan, to.magenta,
                                     to.yellow);
}
// The converter changes its arguments in place; the by-value parameters serve as the working copy.
std::vector<int> through(const ColorConverter& converter, BYTE red, BYTE green, BYTE blue) {
    converter.VAdjustColor(red, green, blue);
    return {red, green, blue};
}
std::vector<int> adjusted(const Adjustments& to, BYTE red, BYTE green, BYTE blue) {
    ColorConverter converter;
    EXPECT_TRUE(set(converter, to));
    return through(converter, red, green, blue);
}

TEST(ColourConverter, BrightnessLeavesBlackAndWhite) {
    EXPECT_THAT(adjusted({}, 1, 99, 200), ElementsAre(1, 99, 200));
    // The expected values fit x + x * (255 - x) / 255 at full strength: 64 + 47.9 gives 112. The
    // added part is zero at 0 and 255, which keeps black and white, and it shrinks in proportion
    // for weaker settings.
    EXPECT_THAT(adjusted({.brightness = 50}, 0, 64, 255), ElementsAre(0, 112, 255));
    EXPECT_THAT(adjusted({.brightness = 50}, 128, 128, 128), ElementsAre(192, 192, 192));
    EXPECT_THAT(adjusted({.brightness = -50}, 64, 128, 255), ElementsAre(16, 64, 255));
    EXPECT_THAT(adjusted({.brightness = 25}, 128, 0, 0), ElementsAre(160, 0, 0));
}

TEST(ColourConverter, InksActOnTheirColour) {
    // Less cyan in pure cyan lets red through; black is what the inks share.
    EXPECT_THAT(adjusted({.cyan = -50}, 127, 255, 255), ElementsAre(191, 255, 255));
    EXPECT_THAT(adjusted({.magenta = 50}, 255, 127, 255), ElementsAre(255, 63, 255));
    EXPECT_THAT(adjusted({.yellow = 50}, 255, 255, 127), ElementsAre(255, 255, 63));
    // The inks are 128, 128 and 228, so 128 is their shared black. Halving it to 64 raises each
    // channel by 64, even the much darker blue.
    EXPECT_THAT(adjusted({.black = -50}, 127, 127, 27), ElementsAre(191, 191, 91));
}

TEST(ColourConverter, ToneWarmsAndCoolsButWhiteStays) {
    for (const int tone : {-50, -49, 30, 50})
        EXPECT_THAT(adjusted({.tone = tone}, 255, 255, 255), ElementsAre(255, 255, 255));
    EXPECT_THAT(adjusted({.tone = 50}, 128, 128, 128), ElementsAre(160, 122, 76));
    EXPECT_THAT(adjusted({.tone = -49}, 128, 128, 128), ElementsAre(113, 129, 160));
    // The last step counts for more than those before it: blue gains 32 over the first 49 steps
    // and 7 more on this one.
    EXPECT_THAT(adjusted({.tone = -50}, 128, 128, 128), ElementsAre(110, 129, 167));
}

TEST(ColourConverter, SaturationKeepsGraysHuesAndTheSum) {
    EXPECT_THAT(adjusted({.saturation = 50}, 90, 90, 90), ElementsAre(90, 90, 90));
    EXPECT_THAT(adjusted({.saturation = -50}, 0, 0, 0), ElementsAre(0, 0, 0));
    // Each channel's distance from the mean grows by half: the mean is 120, and 80, -20, -60
    // become 120, -30, -90. The sum stays 360.
    EXPECT_THAT(adjusted({.saturation = 50}, 200, 100, 60), ElementsAre(240, 90, 30));
    // The same colour in each third of the circle.
    EXPECT_THAT(adjusted({.saturation = -50}, 200, 100, 60), ElementsAre(160, 110, 90));
    EXPECT_THAT(adjusted({.saturation = -50}, 60, 200, 100), ElementsAre(90, 160, 110));
    EXPECT_THAT(adjusted({.saturation = -50}, 100, 60, 200), ElementsAre(110, 90, 160));
}

TEST(ColourConverter, AdjustmentsFollowEachOther) {
    EXPECT_THAT(adjusted({20, -13, 17, 5, -20, 12, 33}, 200, 100, 60), ElementsAre(216, 65, 9));
    EXPECT_THAT(adjusted({-20, 13, -37, -5, 20, -12, -33}, 10, 100, 160), ElementsAre(0, 136, 255));
}

TEST(ColourConverter, ValuesBeyondItsCurvesChangeNothingAndLeaveNoTrace) {
    ColorConverter converter;
    EXPECT_THAT(through(converter, 64, 64, 64), ElementsAre(64, 64, 64));
    EXPECT_TRUE(set(converter, {.cyan = 10}));
    const auto before = through(converter, 64, 64, 64);
    // One value out of range, yellow at 60, refuses the whole set. The cyan of 10 set earlier
    // stops acting as well, so colours pass unchanged until a valid set arrives.
    EXPECT_FALSE(set(converter, {.brightness = 50, .cyan = 20, .yellow = 60}));
    EXPECT_THAT(through(converter, 64, 64, 64), ElementsAre(64, 64, 64));
    EXPECT_TRUE(set(converter, {.cyan = 10}));
    EXPECT_EQ(through(converter, 64, 64, 64), before);
}
}  // namespace
