// How the choices for layout and margins change what is cut off the roll.
#include "preview/margins_picture.h"

#include <gtest/gtest.h>

using namespace preview;

namespace {

constexpr RECT kButton = {0, 0, 190, 160}, kView = {0, 0, 157, 112};

PlanOnRoll plan(MarginLayout layout, MarginChoices::Set margins = MarginChoices::Normal) {
    return layOutPlan({layout, margins}, kButton, 90);
}
/// How much wider the page is than the plan, on one side.
LONG border(MarginLayout layout, MarginChoices::Set margins = MarginChoices::Normal) {
    const PlanOnRoll shown = plan(layout, margins);
    return shown.plan.left - shown.page.left;
}

TEST(MarginsPicture, ShowsWhatTheMarginsTake) {
    // Standard: from the page's own size; oversize: the page grows by them.
    for (const MarginLayout layout : {MarginLayout::Standard, MarginLayout::OversizePaper}) {
        EXPECT_LT(border(layout, MarginChoices::Small), border(layout));
        EXPECT_GT(border(layout, MarginChoices::Extended), border(layout));
    }
    EXPECT_GT(widthOf(plan(MarginLayout::OversizePaper).page), widthOf(plan(MarginLayout::Standard).page));
    EXPECT_EQ(border(MarginLayout::Clip), 0);
    EXPECT_GT(plan(MarginLayout::Clip).hidden, 0);
    EXPECT_LT(border(MarginLayout::None), 0);  // the printer enlarges the plan beyond the edges
    for (const MarginLayout layout :
         {MarginLayout::Standard, MarginLayout::OversizePaper, MarginLayout::None}) {
        const PlanOnRoll widest = plan(layout, MarginChoices::Extended);
        EXPECT_GE(widest.page.left, widest.paper.left);
        EXPECT_LE(widest.page.bottom, widest.paper.bottom);
    }
}

TEST(MarginsPicture, LeavesTheApplicationMarginsOnPagesOfThePapersSize) {
    const auto pageWidth = [](MarginLayout layout, MarginChoices::Set margins) {
        return std::get<Art>(drawApplicationView({layout, margins}, kView).at(1)).size->cx;
    };
    EXPECT_EQ(pageWidth(MarginLayout::Standard, MarginChoices::Extended), 121);
    EXPECT_GT(pageWidth(MarginLayout::Standard, MarginChoices::Small), 121);
    EXPECT_EQ(pageWidth(MarginLayout::Clip, MarginChoices::Extended), 157);
}

}  // namespace
