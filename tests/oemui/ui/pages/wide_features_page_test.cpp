// What printers for wide rolls do beside paper and quality.
#include "resources/wide_features_page.h"
#include "../page_sheet.h"
#include "resources/page_controls.h"

using namespace page_tests;
using platform::testing::click;

namespace {
constexpr WCHAR kFeatures[] = u"Features";

// Every test works on a PageSheet: use() runs its lambda on the Features page, and the test then
// reads options, settings or a printed sheet. State carries over from one use() to the next on the
// same object, so the order of the calls matters.
class WideFeaturesPageTest : public PageTest {};

TEST_F(WideFeaturesPageTest, SheetsLeaveNothingToCut) {
    constexpr int kRolls[] = {IDC_CHK_SAVE_ROLL_PAPER, IDC_CHK_DISABLE_AUTO_CUTTER, IDC_CHK_REMOVE_MARGINS,
                              IDC_CHK_AUTOROTATE};
    PageSheet preferences(kWide);
    // The boxes must be ticked and stored first. If they started out clear, finding them clear
    // after the change to sheets would prove nothing.
    preferences.use(kFeatures, [&](HWND page) {
        for (const int box : kRolls) EXPECT_TRUE(click(page, box));
    });
    EXPECT_EQ(preferences.option("ZVDisableAutoCutter"), "TRUE");
    EXPECT_EQ(preferences.settings().autoRotate, 1);
    preferences.use(kFeatures, [&](HWND page) {
        EXPECT_TRUE(choose(page, u"Paper source", u"Sheet"));
        // The joined condition asks for two things at once: the box has lost its tick and it can't
        // be clicked. The stored values are read again afterwards, as a greyed box alone would not
        // show that they were reset.
        for (const int box : kRolls) EXPECT_FALSE(isChecked(page, box) || isEnabled(page, box)) << box;
    });
    EXPECT_EQ(preferences.option("ZVRemoveMarginsBetweenPages"), "FALSE");
    EXPECT_EQ(preferences.settings().autoRotate, 0);
}

TEST_F(WideFeaturesPageTest, APrinterThatTurnsPagesItselfIsntToldTo) {
    PageSheet preferences(kWide);
    preferences.use(kFeatures, [](HWND page) {
        EXPECT_TRUE(click(page, IDC_CHK_ROTATE90));
        // This click must come second, because it is what has to clear and disable the box ticked
        // just before.
        EXPECT_TRUE(click(page, IDC_CHK_AUTOROTATE));
        EXPECT_FALSE(isChecked(page, IDC_CHK_ROTATE90) || isEnabled(page, IDC_CHK_ROTATE90));
    });
    EXPECT_EQ(preferences.option("ZVTransverse"), "Off");
    EXPECT_EQ(preferences.settings().rotate90, 0);
}

TEST_F(WideFeaturesPageTest, WhatIsWiderThanTheRollIsntTurnedOntoIt) {
    PageSheet(u"Quorvane Breadth 700").use(kFeatures, [](HWND page) {
        EXPECT_TRUE(choose(page, u"Orientation", u"Landscape"));
        // A3 goes first, so that the box is known to be usable in landscape before A0 disables it.
        // Lying across, A3 is 420 mm wide and A0 1189 mm.
        for (const bool fits : {true, false}) {
            EXPECT_TRUE(choose(page, u"Paper size", fits ? u"A3" : u"A0"));
            EXPECT_EQ(isEnabled(page, IDC_CHK_ROTATE90), fits);
        }
    });
}

TEST_F(WideFeaturesPageTest, SeveralPagesShareASheetWhereTheyAreLaidOutHere) {
    PageSheet(kWide).use(kFeatures, [](HWND page) { EXPECT_FALSE(isShown(page, IDC_CBO_PAGES_PER_SHEET)); });
    PageSheet preferences(u"Quorvane Breadth 700");
    preferences.use(kFeatures, [](HWND page) {
        EXPECT_FALSE(isEnabled(page, IDC_CBO_PAGE_ORDER));
        EXPECT_TRUE(platform::testing::chooseEntry(page, IDC_CBO_PAGES_PER_SHEET, u"4 pages per sheet"));
        EXPECT_TRUE(isEnabled(page, IDC_CBO_PAGE_ORDER));
    });
    EXPECT_EQ(preferences.print(4).sides.size(), 1u);

    // Two upright pages make a sheet that is read across, and lies so on the roll.
    preferences.use(kFeatures, [&](HWND page) {
        EXPECT_TRUE(platform::testing::chooseEntry(page, IDC_CBO_PAGES_PER_SHEET, u"2 pages per sheet"));
        EXPECT_TRUE(platform::testing::chooseEntry(page, IDC_CBO_PAGE_ORDER, u"Left, then Down"));
        EXPECT_TRUE(isShown(page, IDC_BTN_PREVIEW_LAND));
    });
    const auto sheet = preferences.print(2).sides.at(0);
    EXPECT_GT(sheet.paper.cx, sheet.paper.cy);
    // Ten units of overlap are nearly allowed: a left edge at 991 passes beside a right edge at
    // 1000, one at 990 doesn't.
    EXPECT_GT(sheet.pages.at(1).document.left + 10, sheet.pages.at(0).document.right);
    // Page 2 comes first in the list and stands on the left, as the order runs leftwards. A zero
    // eM12 means that the page itself isn't turned by a quarter.
    EXPECT_EQ(sheet.pages.at(0).page, 2u);
    EXPECT_EQ(sheet.pages.at(0).world.eM12, 0);

    preferences.use(kFeatures, [](HWND page) { EXPECT_TRUE(choose(page, u"Turn by 180 degrees", u"On")); });
    const auto turned = preferences.print(2).sides.at(0);
    EXPECT_EQ(turned.pages.at(0).page, 2u);
    // The half turn swaps the places: page 2 is still first in the list but now lies to the right
    // of page 1.
    EXPECT_GT(turned.pages.at(0).document.left + 10, turned.pages.at(1).document.right);
}

TEST_F(WideFeaturesPageTest, PlansGrowUpToTenTimes) {
    PageSheet preferences(kWide);
    preferences.use(kFeatures, [](HWND page) {
        EXPECT_TRUE(click(page, IDC_RB_SCALING));
        typeInto(page, IDC_TXT_NORMAL_SIZE, u"1000");
        EXPECT_TRUE(isShown(page, IDC_PREVIEW_DOCSIZE)) << "the picture follows at once";
    });
    EXPECT_EQ(preferences.settings().scalePercent, 1000);
    preferences.use(kFeatures, [](HWND page) {
        EXPECT_TRUE(isShown(page, IDC_PREVIEW_DOCSIZE)) << "it isn't that of the paper";
        EXPECT_TRUE(click(page, IDC_RB_ACTUAL_SIZE));
        EXPECT_FALSE(isShown(page, IDC_PREVIEW_DOCSIZE));
    });
    EXPECT_EQ(preferences.settings().scalePercent, 100);
}

TEST_F(WideFeaturesPageTest, AnAccountHasLettersAndDigits) {
    PageSheet preferences(kWide);
    preferences.use(kFeatures, [](HWND page) {
        // type() is given no control, so the letters go to whichever has the focus.
        SetFocus(GetDlgItem(page, IDC_TXT_ACCOUNTID_SUI));
        platform::testing::type(u"Plan-7 Süd");
    });
    // The hyphen and the space are dropped while ü stays, which leaves 8 of the 10 characters
    // typed. Both the stored text and the reopened page must agree on that.
    EXPECT_EQ(textAt(preferences.settings().accountId), u"Plan7Süd");
    preferences.use(kFeatures, [](HWND page) {
        EXPECT_EQ(platform::testing::textOf(page, IDC_TXT_ACCOUNTID_SUI), u"Plan7Süd");
    });
}
}  // namespace
