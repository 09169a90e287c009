// Lists beside the trees of papers: what they show, and what the settings keep for the next time.
#include "rules/paper/recent_papers.h"
#include <fstream>

#include "kernel/text.h"
#include "printer_rules.h"
#include "rules/description/feature_xml.h"

using testing::ElementsAre;

namespace {
// The order of the options matters as much as their names, since the lists of types are expected
// in the driver's order. Sizes are remembered by id and types by name.
constexpr char kPapers[] = R"(
*Feature: PaperSize { *Role: PAPER_SIZE *Option: A4 { *Id: 9 } *Option: A3 { *Id: 8 } *Option: LETTER { *Id: 1 }
  *Option: A0 { *Id: 311 } *Option: A1 { *Id: 310 } *DefaultOption: A3 }
*Feature: MediaType { *Role: MEDIA_TYPE *Option: Plain "Plain" { *Id: 1 } *Option: Bond "Bond" { *Id: 256 }
  *Option: Film "Film" { *Id: 2 } *Option: Photo "Photo" { *Id: 257 } *Option: Canvas "Canvas" { *Id: 258 }
  *DefaultOption: Photo }
*Feature: ZVMediaTypeTreeviewPopup { *Option: INSTALLED }
*Feature: ZVPaperSizeTreeviewPopup { *Option: Metric }
)";
// Put in front of kPapers, this makes the list of types start out filled with some of the driver's
// own. With kPapers alone it holds only what was chosen.
constexpr char kWide[] = R"(
*Attribute: ZVPrinterClass "ZVPlotvane"
*Attribute: ZVNKLPaperSizeTreeview "2_3"
*Attribute: ZVNKLMediaTypeTreeviewCount "5"
)";

// The description offers A4, B7, LETTER and A0 as first sizes. B7 is not among the printer's
// options, so after A3 is chosen the three places go to A3, A4 and LETTER.
class RecentPapers : public rules_tests::PrinterRules {
protected:
    void SetUp() override {
        // Comes first because it resets the machine folder, into which the description is then
        // written.
        PrinterRules::SetUp();
        std::ofstream(platform::hostPath(u"C:\\rules.xml"))
            << "<device><software><component><name>telro</name><helper><groups><group>"
               "<groupname>ZVDefaultPaperSize</groupname><list><about>x</about><item>A4</item>"
               "<item>B7</item><item>LETTER</item><item>A0</item></list></group></groups>"
               "</helper></component></software></device>";
        ASSERT_TRUE(description.open(u"C:\\rules.xml") && description.load());
    }
    void TearDown() override {
        description.close();
        PrinterRules::TearDown();
    }
    void open(const std::string& printer) {
        // Each call makes a new sheet with default settings, so nothing remembered is carried over
        // and the description has to be attached again.
        useText(printer);
        sheet->description = &description;
    }
    /// As a person would in a tree, and what the list shows then.
    std::vector<std::string> use(const char* feature, const char* option) {
        choose({std::string(feature) + '.' + option});
        // Both lists are brought up to date whichever feature was chosen, so choosing a type also
        // records the current size.
        VUpdateRecentPaperSizes(*sheet);
        VRememberMediaType(*sheet, *sheet->options().selectedName(DMPUB_MEDIATYPE));
        const bool isSize = feature == std::string("PaperSize");
        const OPTITEM* const item = options->item(feature);
        std::vector<std::string> names;
        for (const LONG place : isSize ? recentPaperSizes(*sheet) : recentMediaTypes(*sheet))
            names.push_back(platform::toUtf8(nameOf(*optionAt(*item, place))));
        return names;
    }

    CZVFeatureXml description;
};

TEST_F(RecentPapers, TheLatestSizesComeFirst) {
    open(std::string(kWide) + kPapers);
    EXPECT_THAT(use("PaperSize", "A3"), ElementsAre("A3", "A4", "LETTER")) << "the description's first ones";
    EXPECT_THAT(use("PaperSize", "A4"), ElementsAre("A4", "A3", "LETTER"));
    EXPECT_THAT(use("PaperSize", "A0"), ElementsAre("A0", "A4", "A3"));
    // No update follows, so the three remembered sizes stay and LETTER is only added to what is
    // shown, which makes four.
    choose({"PaperSize.LETTER"});  // by a rule: shown, but no more than that
    EXPECT_EQ(recentPaperSizes(*sheet).size(), 4u);
    // The places held A0, A4 and A3. With 99 in the first, choosing A4 gives A4 and A3; the
    // unknown id is dropped and the last place becomes -1, which means empty.
    settings().recentPaperSizes[0] = 99;  // of a driver that had more
    EXPECT_THAT(use("PaperSize", "A4"), ElementsAre("A4", "A3"));
    EXPECT_EQ(settings().recentPaperSizes[2], -1);
}

TEST_F(RecentPapers, TheOldestTypeGivesWay) {
    open(std::string(kWide) + kPapers);
    EXPECT_THAT(use("MediaType", "Photo"), ElementsAre("Bond", "Film", "Photo")) << "the driver's first ones";
    EXPECT_THAT(use("MediaType", "Bond"), ElementsAre("Bond", "Film", "Photo"));
    // Film has to go because it was never chosen, while Photo and Bond were. What remains is shown
    // in the driver's order, not by age.
    EXPECT_THAT(use("MediaType", "Canvas"), ElementsAre("Bond", "Photo", "Canvas"));
    // Names that match no option are forgotten, so the list is filled from the driver again, as at
    // the start.
    for (auto& type : settings().recentMedia) copyText(type, u"Leinwand");  // in another language
    EXPECT_THAT(use("MediaType", "Canvas"), ElementsAre("Bond", "Film", "Canvas"));
    open(kPapers);
    EXPECT_THAT(use("MediaType", "Photo"), ElementsAre("Photo"));
    EXPECT_THAT(use("MediaType", "Plain"), ElementsAre("Plain", "Photo"));
}

TEST_F(RecentPapers, WithoutATreeNothingIsKept) {
    open(kPapers);
    // The same options did keep types at the end of the test before; only the description is taken
    // away here.
    sheet->description = nullptr;
    use("PaperSize", "A4");
    EXPECT_EQ(settings().recentPaperSizes[0], -1);
    EXPECT_FALSE(*settings().recentMedia[0]);
}
}  // namespace
