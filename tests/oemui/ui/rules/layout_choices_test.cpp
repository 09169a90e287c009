#include "rules/layout/layout_choices.h"

#include "printer_rules.h"
#include "rules/layout/orientation.h"
#include "rules/layout/pages_per_sheet.h"
#include "rules/layout/resizing.h"
#include "rules/layout/two_sided.h"
#include "rules/layout/two_sided_choice.h"
#include "rules/paper/paper_choice.h"
#include "settings/settings_codes.h"

namespace {
class PaperOfInstallation : public QuickSetSource {
public:
    std::optional<std::u16string> option(std::u16string_view feature) const override {
        return feature == u"PaperSize" ? std::optional<std::u16string>(u"LETTER") : std::nullopt;
    }
    void storeName() override {}
    void findChosen() override {}
};

class LayoutChoices : public rules_tests::PrinterRules {
protected:
    /// An ink printer with all functions.
    void SetUp() override {
        PrinterRules::SetUp();
        writeNumber(u"InstallationComplete", 0);
        useSample("studio.gpd");
        sheet->ports.quickSets = &installed;
    }

    /// As a page or the tree does it.
    void choose(const std::function<void(CZVUiContext& sheet)>& act) {
        const auto before = layoutChoices(*sheet);
        act(*sheet);
        settleLayout(*sheet, before);
    }
    using PrinterRules::choose;

    /// More than anybody could choose together, as a program may ask for it.
    void chooseEverything() {
        PrivateDevmode& s = settings();
        s.booklet = 0;
        s.duplex = DMDUP_VERTICAL;
        s.pagesPerSheetCode = 3;
        s.pageOrderIndex = s.pageBorders = s.fitToPaper = s.watermarkOn = 1;
        s.scalePercent = 50;
        choose({"Duplex.Vertical", "PagesPerSheet.4", "ZVPosterPrinting.TRUE", "ZVCenterOnPage.TRUE",
                "ZVMinimizeMargins.TRUE", "PaperSize.ZV_BORDERLESS_A4"});
    }
    std::string left() {
        const PrivateDevmode& s = settings();
        std::string all;
        const auto add = [&](bool on, const char* what) { all += on ? what : ""; };
        add(s.duplex != DMDUP_SIMPLEX && (chosen("Duplex") != "None" || s.manualTwoSided), "sides ");
        add(s.booklet != 0, "booklet ");
        add(s.pagesPerSheetCode != 1, "pages ");
        add(chosen("ZVPosterPrinting") == "TRUE", "poster ");
        add(s.fitToPaper != 0, "fit ");
        add(s.scalePercent != 100, "percent ");
        add(chosen("ZVCenterOnPage") == "TRUE", "centred ");
        add(chosen("ZVMinimizeMargins") == "TRUE", "margins ");
        add(s.watermarkOn != 0, "watermark ");
        add(chosen("PaperSize") != "LETTER", "borderless ");
        return all;
    }
    PaperOfInstallation installed;
};

// Whichever of two it is.
TEST_F(LayoutChoices, TheNewestOneWins) {
    const struct {
        const char* what;
        void (*leave)(CZVUiContext& sheet);
        void (*choose)(CZVUiContext& sheet);
        const char* left;
    } cases[] = {
        {"both sides", dropBothSides, [](CZVUiContext& s) { chooseBothSides(s, true); },
         "sides pages fit percent watermark "},
        {"four pages", dropPages, [](CZVUiContext& s) { choosePagesPerSheet(s, 3); },
         "sides pages margins watermark "},
        {"poster", dropPoster, [](CZVUiContext& s) { choosePoster(s, 1); }, "poster "},
        {"other paper", dropFit, [](CZVUiContext& s) { chooseResizing(s, Resizing::OtherPaper); },
         "sides fit margins watermark "},
        {"percentage", dropPercentage,
         [](CZVUiContext& s) {
             chooseResizing(s, Resizing::Percentage);
             chooseScale(s, 50);
         },
         "sides percent centred margins watermark "},
        {"actual size", [](CZVUiContext&) {}, [](CZVUiContext& s) { chooseResizing(s, Resizing::None); },
         "sides pages poster centred margins watermark borderless "},
        {"margins", dropMargins, [](CZVUiContext& s) { s.options().select(Feature::MinimizeMargins, 1); },
         "sides pages fit percent centred margins watermark "},
        {"centring", dropCentring, [](CZVUiContext& s) { s.options().select(Feature::CenterOnPage, 1); },
         "percent centred margins "},
        {"watermark", dropWatermark, [](CZVUiContext& s) { s.workingSettings.watermarkOn = 1; },
         "sides pages fit percent margins watermark borderless "},
        {"borderless paper", useInstallPaper,
         [](CZVUiContext& s) { s.options().select(Feature::PaperSize, u"ZV_BORDERLESS_A4"); },
         "watermark borderless "},
        {"one side", [](CZVUiContext&) {}, [](CZVUiContext& s) { chooseBothSides(s, false); },
         "pages poster fit percent centred margins watermark borderless "},
        {"one page", [](CZVUiContext&) {}, [](CZVUiContext& s) { choosePagesPerSheet(s, 1); },
         "sides fit percent centred margins watermark borderless "},
    };
    for (const auto& test : cases) {
        chooseEverything();
        test.leave(*sheet);
        choose(test.choose);
        EXPECT_EQ(left(), test.left) << test.what;
    }
}

// What a program asked for, or a shortcut has, can be printed more often than not.
TEST_F(LayoutChoices, OthersAreLeftAsTheyAre) {
    chooseEverything();
    dropWatermark(*sheet);
    const std::string before = left();
    choose([](CZVUiContext& s) { s.options().select(Feature::MediaType, u"CARDS"); });
    EXPECT_EQ(left(), before);
}

TEST_F(LayoutChoices, ABookletTakesTwoPagesAndGivesThemBack) {
    settings().backCoverOn = 1;
    choose([](CZVUiContext& s) { chooseBooklet(s, 2); });
    EXPECT_EQ(left(), "sides booklet pages borderless ");  // A4, as the printer starts
    EXPECT_EQ(chosen("PagesPerSheet"), "Booklet");
    EXPECT_EQ(settings().pagesPerSheetCode, kBookletCode);
    EXPECT_EQ(settings().backCoverOn, 0);
    choosePagesPerSheet(*sheet, kBookletCode);
    EXPECT_EQ(settings().booklet, 2);

    chooseBothSides(*sheet, false);
    EXPECT_EQ(left(), "borderless ");
    EXPECT_EQ(chosen("PagesPerSheet"), "1");
    choosePagesPerSheet(*sheet, 3);
    chooseBooklet(*sheet, 0);  // there is none
    EXPECT_EQ(settings().pagesPerSheetCode, 3);
}

// The driver turns the paper, so the edge is that of the paper, whichever way the pages lie on it.
TEST_F(LayoutChoices, PagesGoOnTurningTheSameWay) {
    const auto edge = [&] { return chosen("Duplex"); };
    chooseBothSides(*sheet, true);
    EXPECT_EQ(edge(), "Vertical");
    switchOrientation(*sheet);
    EXPECT_EQ(edge(), "Horizontal");
    choosePagesPerSheet(*sheet, 2);
    EXPECT_EQ(edge(), "Vertical");
    choosePagesPerSheet(*sheet, 3);
    EXPECT_EQ(edge(), "Horizontal");
    switchOrientation(*sheet);
    EXPECT_EQ(edge(), "Vertical");
    EXPECT_EQ(settings().flipPagesUp, 0);
}

TEST_F(LayoutChoices, BorderlessPaperAndBothSidesNeedTheColoursForGray) {
    for (const char* const gray : {"BlackOnly", "PhotoCopy"}) {
        choose({std::string("ZVPrintInGrayScale.") + gray, "PaperSize.ZV_BORDERLESS_A4"});
        applyPaperChoice(*sheet, u"A4");
        EXPECT_EQ(chosen("ZVPrintInGrayScale"), "HighQuality");
        EXPECT_EQ(chosen("PaperSize"), "ZV_BORDERLESS_A4");
    }
}

TEST(FlippedPages, FollowFromTheLayout) {
    constexpr short kUp = DMORIENT_PORTRAIT, kLying = DMORIENT_LANDSCAPE;
    constexpr short kLong = DMDUP_VERTICAL, kShort = DMDUP_HORIZONTAL;
    constexpr struct {
        int code;
        short orientation, duplex;
        bool flipped;
        int booklet = 0;
    } kCases[] = {{1, kUp, DMDUP_SIMPLEX, false}, {1, kUp, kLong, false},  {1, kLying, kLong, true},
                  {2, kLying, kLong, false},      {2, kUp, kLong, true},   {1, kLying, kShort, false},
                  {1, kUp, kShort, true},         {4, kUp, kShort, false}, {2, kUp, kShort, false, 1},
                  {2, kLying, kShort, true, 2}};
    for (const auto& row : kCases) {
        PrivateDevmode settings{};
        settings.orientation = row.orientation;
        settings.duplex = row.duplex;
        settings.pagesPerSheetCode = row.code;
        settings.booklet = row.booklet;
        EXPECT_EQ(flipsPagesUp(settings), row.flipped)
            << row.code << ' ' << row.orientation << ' ' << row.duplex;
    }
}
}  // namespace
