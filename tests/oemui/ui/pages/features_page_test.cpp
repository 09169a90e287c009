// The one page of the simplified interface, from which a family prints.
#include "resources/features_page.h"

#include "../page_sheet.h"
#include "resources/page_controls.h"

using namespace page_tests;
using platform::testing::chooseEntry;
using platform::testing::click;

namespace {
constexpr WCHAR kPage[] = u"Features";
constexpr WCHAR kPhoto[] = u"Quorvane Lumina P220";

using FeaturesPageTest = PageTest;

TEST_F(FeaturesPageTest, APhotoFillsItsPaper) {
    PageSheet sheet(kPhoto);
    sheet.use(kPage, [](HWND page) {
        EXPECT_FALSE(canApply(page));
        EXPECT_TRUE(choose(page, u"Paper type", u"Premium photo paper"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRINT_QUALITY, u"Best"));
        EXPECT_TRUE(click(page, IDC_CHECK_BORDERLESS_PHOTO));
        EXPECT_TRUE(click(page, IDC_RB_LANDSCAPE));
        EXPECT_TRUE(canApply(page));
    });
    EXPECT_EQ(sheet.option("MediaType"), "PREMIUM_PHOTO");
    EXPECT_EQ(sheet.option("PrintQuality"), "Best");
    EXPECT_EQ(sheet.option("PaperSize"), "ZV_BORDERLESS_A4");
    EXPECT_EQ(sheet.devmode->dmOrientation, DMORIENT_LANDSCAPE);
}

TEST_F(FeaturesPageTest, OneListTurnsPaperByUnitOrByHand) {
    PageSheet sheet(kPhoto);
    struct Case {
        std::u16string way;
        std::string duplex, byHand;
    };
    for (const Case& each : {Case{u"Automatic", "Vertical", "FALSE"},
                             {u"Manual", "None", "TRUE"},
                             {u"Off", "None", "FALSE"},
                             {u"Manual", "None", "TRUE"},
                             {u"Automatic", "Vertical", "FALSE"}}) {
        const std::string way = platform::toUtf8(each.way);
        sheet.use(kPage, [&](HWND page) {
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_TWO_SIDED_PRINTING, each.way));
            EXPECT_EQ(shown(page, IDC_CBO_TWO_SIDED_PRINTING), way);
        });
        EXPECT_EQ(sheet.option("Duplex"), each.duplex) << way;
        EXPECT_EQ(sheet.option("ZVPrintOnBothSidesManually"), each.byHand) << way;
        sheet.use(kPage, [&](HWND page) { EXPECT_EQ(shown(page, IDC_CBO_TWO_SIDED_PRINTING), way); });
    }
}

TEST_F(FeaturesPageTest, ActualSizeEndsABooklet) {
    PageSheet sheet(kPhoto);
    sheet.use(kPage, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_TWO_SIDED_PRINTING, u"Automatic"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_BOOKLET_PRINTING, u"Left Edge Binding"));
        EXPECT_EQ(shown(page, IDC_CBO_PAGES_PER_SHEET), "2 pages per sheet");
        EXPECT_TRUE(click(page, IDC_RB_PRINT_DOC_ON));
        EXPECT_TRUE(click(page, IDC_RB_ACTUAL_SIZE));
        EXPECT_EQ(shown(page, IDC_CBO_BOOKLET_PRINTING), "Off");
        EXPECT_EQ(shown(page, IDC_CBO_PAGES_PER_SHEET), "1 page per sheet");
    });
    EXPECT_EQ(sheet.print(2).sides.size(), 2u);
}

/// There is no box for pages that keep their size on other paper.
TEST_F(FeaturesPageTest, PagesAreScaledToOtherPaper) {
    PageSheet sheet(kPhoto);
    sheet.use(kPage, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PAGES_PER_SHEET, u"4 pages per sheet"));
        EXPECT_TRUE(click(page, IDC_RB_PRINT_DOC_ON));
        EXPECT_EQ(shown(page, IDC_CBO_PAGES_PER_SHEET), "1 page per sheet");
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_DEST_PAPER_SIZE, u"A6"));
    });
    EXPECT_EQ(sheet.settings().fitToPaper, 1);
    EXPECT_EQ(sheet.settings().scaleToFit, 1);
}

TEST_F(FeaturesPageTest, APosterFromTheTreeGivesWayToPagesHere) {
    PageSheet sheet(kPhoto);
    sheet.use(kPage, [](HWND page) {
        EXPECT_TRUE(choose(page, u"Poster", u"2 x 2 pages"));
        EXPECT_EQ(shown(page, IDC_CBO_PAGES_PER_SHEET), "1 page per sheet");
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PAGES_PER_SHEET, u"2 pages per sheet"));
    });
    EXPECT_EQ(sheet.option("ZVPosterPrintingOptionSUI"), "Off");
    EXPECT_EQ(sheet.print(2).sides.size(), 1u);
}

TEST_F(FeaturesPageTest, DraftsArentCorrected) {
    PageSheet sheet(kPhoto);
    sheet.use(kPage, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_IMPRAVA, u"Full"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRINT_QUALITY, u"Fast draft"));
        EXPECT_FALSE(isEnabled(page, IDC_CBO_IMPRAVA));
        EXPECT_EQ(shown(page, IDC_CBO_IMPRAVA), "Off");
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRINT_QUALITY, u"Normal"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_IMPRAVA, u"Full"));
    });
    EXPECT_EQ(sheet.option("ZVRedEyeReduction"), "On") << "the description's macro";
}

TEST_F(FeaturesPageTest, ResolutionsAreToldBeforeAnyChoice) {
    PageSheet(kPhoto).use(kPage, [](HWND page) {
        platform::testing::answerMessageBoxes({IDOK});
        EXPECT_TRUE(click(page, IDC_BTN_RESOLUTION));
        const auto messages = platform::testing::takeMessageBoxes();
        ASSERT_EQ(messages.size(), 1u);
        EXPECT_EQ(platform::toUtf8(messages[0].text),
                  "Black render dpi:\t\t600 dpi\nColor input dpi:\t\t600 dpi\nColor output:\t\t1200 dpi\n");
        EXPECT_FALSE(canApply(page)) << "asking changes nothing";
    });
}
}  // namespace
