// What follows from the choice of a paper: borderless printing, the layout on it, and the sizes that people
// may type.
#include "description.h"
#include "printer_rules.h"
#include "rules/borderless.h"
#include "rules/custom_limits.h"
#include "rules/paper_restrictions.h"

namespace {
class PaperChoice : public rules_tests::PrinterRules {
protected:
    void TearDown() override {
        xml.close();
        PrinterRules::TearDown();
    }
    void describe(const std::string& sections) {
        std::ofstream(platform::hostPath(u"C:\\rules.xml"))
            << "<device><software><component><name>telro</name><helper>" << sections
            << "</helper></component></software></device>";
        ASSERT_TRUE(xml.open(u"C:\\rules.xml") && xml.load());
        sheet->description = &xml;
    }
    void usePhotoPrinter() {
        useSample("photo.gpd");
        describe(R"(<BorderlessSettings><Borderless><Paper>A4</Paper>
            <Borderless_Paper>ZV_BORDERLESS_A4</Borderless_Paper></Borderless></BorderlessSettings>)");
    }

    CZVFeatureXml xml;
};

TEST_F(PaperChoice, ThePaperDecidesWhetherItIsPrintedToTheEdges) {
    usePhotoPrinter();
    struct Case {
        const char* paper;
        BorderlessState state;
    };
    for (const Case& test :
         {Case{"A4", {false, true, false}}, Case{"ZV_BORDERLESS_A4", {true, true, true}}, Case{"ENV_10", {}},
          Case{"ZV_BANNER_A4", {}}, Case{"ZV_BORDERLESS_A6", {true, false, true}}}) {
        choose({std::string("PaperSize.") + test.paper});
        EXPECT_EQ(borderlessState(*sheet), test.state) << test.paper;
        syncBorderlessFeatures(*sheet);
        EXPECT_EQ(chosen("ZVBorderLessPhoto") == "TRUE", test.state.isOn) << test.paper;
    }
}

TEST_F(PaperChoice, BorderlessChangesToTheTwinAndBack) {
    usePhotoPrinter();
    choose({"PaperSize.A4"});
    sheet->marginsChosen = true;
    setBorderless(*sheet, true);
    EXPECT_EQ(chosen("PaperSize"), "ZV_BORDERLESS_A4");
    EXPECT_FALSE(sheet->marginsChosen);
    choose({"ZVBorderLessAutoFit.TRUE"});
    setBorderless(*sheet, true);  // it is already
    EXPECT_EQ(chosen("ZVBorderLessAutoFit"), "TRUE");
    setBorderless(*sheet, false);
    EXPECT_EQ(chosen("PaperSize"), "A4");
    EXPECT_EQ(chosen("ZVBorderLessPhoto"), "FALSE");
    EXPECT_EQ(chosen("ZVBorderLessAutoFit"), "FALSE");
}

TEST_F(PaperChoice, SomePapersTakeOnePageAsItIs) {
    useSample("photo.gpd");
    struct Case {
        const char* paper;
        int booklet, pages, scale;
    };
    for (const Case& test : {Case{"A4", 1, 3, 50}, Case{"ZV_BANNER_A4", 0, 1, 100},
                             Case{"ZV_BORDERLESS_A4", 0, 1, 100}, Case{"ZV_BORDERLESS_HAGAKI", 1, 3, 100}}) {
        choose({std::string("PaperSize.") + test.paper});
        settings().booklet = settings().fitToPaper = settings().scaleToFit = 1;
        settings().pagesPerSheetCode = 3;
        settings().scalePercent = 50;
        VApplyPaperSizeRestrictions(*sheet);
        EXPECT_EQ(settings().booklet, test.booklet) << test.paper;
        EXPECT_EQ(settings().pagesPerSheetCode, test.pages) << test.paper;
        EXPECT_EQ(settings().scalePercent, test.scale) << test.paper;
        EXPECT_EQ(settings().fitToPaper, test.scale == 50) << test.paper;
    }
}

// --- the user's own sizes

struct Rolls : RollItems {
    void limitWidth(std::u16string&) const override {}
    void store(OEMCUIPPARAM&, bool) override {}
    std::optional<LoadedRoll> loaded() const override { return roll; }
    std::optional<LoadedRoll> roll;
};

TEST_F(PaperChoice, LimitsOfOwnSizesFollowTheSource) {
    const auto limits = [&](const PrivateDevmode& block) {
        return std::vector{block.customMaxWidth, block.customMaxLength, block.customMinWidth,
                           block.customMinLength};
    };
    using testing::ElementsAre;
    useSample("wide.gpd");
    Rolls rolls;
    sheet->ports.rolls = &rolls;
    choose({"InputBin.Sheet"});
    BUpdateCustomSizeLimits(*sheet);
    EXPECT_THAT(limits(settings()), ElementsAre(10668, 14478, 2794, 2794));
    describe(R"(<NKLRollSheetData><MinJobPageWidth>4</MinJobPageWidth><MaxJobPageWidth>17.5</MaxJobPageWidth>
        <MaxJobPageHeight>590.5</MaxJobPageHeight></NKLRollSheetData>)");
    BUpdateCustomSizeLimits(*sheet);
    EXPECT_THAT(limits(*sheet->storedSettings()), ElementsAre(4445, 149987, 1016, 0));

    // However often it runs, and also where nobody knows the roll.
    choose({"InputBin.Roll1"});
    rolls.roll = LoadedRoll{.width = 24.2};
    for (int i = 0; i < 3; ++i) BUpdateCustomSizeLimits(*sheet);
    EXPECT_THAT(limits(settings()), ElementsAre(6096, 899922, 2100, 2100));
    EXPECT_THAT(limits(*sheet->storedSettings()), ElementsAre(6096, 899922, 1016, 0));
    rolls.roll.reset();
    BUpdateCustomSizeLimits(*sheet);
    EXPECT_EQ(settings().customMaxWidth, 6096);

    useSample("office_pcl.gpd");
    const int before = settings().customMaxWidth;
    for (int i = 0; i < 3; ++i) BUpdateCustomSizeLimits(*sheet);
    EXPECT_EQ(settings().customMaxWidth, before);
}
}  // namespace
