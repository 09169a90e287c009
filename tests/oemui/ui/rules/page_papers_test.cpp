/*
 * Checks how the kinds of pages of a document, from the first page to the covers, keep papers of
 * their own while the driver has just one source and one medium chosen. The settings hold a pair
 * of source and medium for each kind. Showing a kind brings its pair into the driver's options,
 * and storing writes the options back to the kind that is shown. A test therefore has to show a
 * kind before it chooses for it. Leaving hands the driver the paper of the other pages.
 */
#include "rules/paper/page_papers.h"
#include "printer_rules.h"

using testing::ElementsAre;

namespace {
class PagePapers : public rules_tests::PrinterRules {
protected:
    // The lists are read before useOffice, which gives the sheet their address.
    void SetUp() override {
        PrinterRules::SetUp();
        papers = lists();
        useOffice("office_pcl.gpd");
    }
    void useOffice(std::string_view file) {
        useSample(file);
        sheet->papers = &papers;
        for (const PageKind kind : {PageKind::First, PageKind::Other, PageKind::Last, PageKind::FrontCover})
            settings().*pagePaper(kind).paper = settings().coverBase = {7, 1};
        settings().spoolingMode = 3;
        choose({"InputBin.AUTO", "MediaType.PLAIN"});
    }
    // Choosing changes only the driver's options. Without storeShownPaper the pair of the shown
    // kind would stay as it was.
    void choosePaper(const std::string& source, const std::string& medium) {
        choose({"InputBin." + source, "MediaType." + medium});
        storeShownPaper(*sheet);
    }
    std::pair<int, int> stored(PageKind kind) {
        const SourceAndMedia& paper = settings().*pagePaper(kind).paper;
        return {paper.source, paper.media};
    }
    // Keeps the order in which the entries are offered, as a test compares that too.
    std::vector<PageKind> offered() {
        std::vector<PageKind> kinds;
        for (const PartEntry& entry : pageEntries(*sheet)) kinds.push_back(entry.pages->kind);
        return kinds;
    }

    PaperListCache papers;
};
using Paper = std::pair<int, int>;

TEST_F(PagePapers, AreAlikeUntilSomebodyWantsThemToDiffer) {
    choosePaper("Tray1", "TRANSPARENCY");
    for (const PageKind kind : {PageKind::First, PageKind::Other, PageKind::Last})
        EXPECT_EQ(stored(kind), Paper(257, 2));
    // The cover isn't one of the pages that are alike, so it keeps 7 and 1.
    EXPECT_EQ(stored(PageKind::FrontCover), Paper(7, 1));
    EXPECT_EQ(shownPages(*sheet).kind, PageKind::Other);
}

TEST_F(PagePapers, EachKeepsItsOwnAndTheDriverHasThatOfTheOtherPages) {
    letPagesDiffer(*sheet, true);
    EXPECT_EQ(shownPages(*sheet).kind, PageKind::First);
    choosePaper("Tray1", "TRANSPARENCY");
    showPages(*sheet, PageKind::Last);
    // The last page still has its starting pair, so showing it takes the transparency of the first
    // page out of the driver.
    EXPECT_EQ(chosen("MediaType"), "PLAIN");
    choosePaper("Tray2", "PLAIN");
    showPages(*sheet, PageKind::First);
    EXPECT_EQ(chosen("InputBin"), "Tray1");
    EXPECT_EQ(chosen("MediaType"), "TRANSPARENCY");
    leavePagePapers(*sheet);
    EXPECT_EQ(chosen("InputBin"), "AUTO");
    EXPECT_EQ(chosen("MediaType"), "PLAIN");
    EXPECT_EQ(stored(PageKind::First), Paper(257, 2));
    EXPECT_EQ(stored(PageKind::Other), Paper(7, 1));
    EXPECT_EQ(stored(PageKind::Last), Paper(258, 1));
    // Last has 258 and 1 against 7 and 1 for the other pages, and so it is marked.
    EXPECT_TRUE(hasMark(*sheet, pagePaper(PageKind::Last)));
    EXPECT_FALSE(hasMark(*sheet, pagePaper(PageKind::Other)));

    letPagesDiffer(*sheet, false);
    // When the pages become alike again, Last takes the pair of the first page, 257 and 2, and not
    // that of the other pages.
    EXPECT_EQ(stored(PageKind::Last), Paper(257, 2));
    EXPECT_EQ(chosen("InputBin"), "Tray1");
}

TEST_F(PagePapers, WhatARuleChangesIsStoredForEach) {
    letPagesDiffer(*sheet, true);
    // Nothing is stored after this choice, so forEachPaper itself has to save it for the first
    // page before it goes on to the next kind.
    choose({"MediaType.TRANSPARENCY"});  // as a macro does
    forEachPaper(*sheet, [&] {
        if (chosen("MediaType") == "PLAIN") choose({"InputBin.Tray1"});
    });
    EXPECT_EQ(stored(PageKind::First), Paper(7, 2));
    EXPECT_EQ(stored(PageKind::Other), Paper(257, 1));
    EXPECT_EQ(stored(PageKind::Last), Paper(257, 1));
    // After the round the driver is back at the paper it had before.
    EXPECT_EQ(chosen("MediaType"), "TRANSPARENCY");
}

TEST_F(PagePapers, CoversComeFromTraysAndFeeders) {
    letPagesDiffer(*sheet, true);
    showPages(*sheet, PageKind::FrontCover);
    addCover(*sheet, PageKind::FrontCover, true);
    choosePaper("Tray2", "PLAIN");
    EXPECT_EQ(chosen("Front_Cover_InputBin"), "Tray2");
    // 257 is a tray and no feeder, so adding the cover must settle on Feeder2 by itself.
    settings().backFeederCover.source = 257;  // nobody chose one yet
    addCover(*sheet, PageKind::BackFeederCover, true);
    EXPECT_EQ(chosen("Back_Cover_from_Feeder_InputBin"), "Feeder2");
    chooseFeeder(*sheet, PageKind::BackFeederCover, 1);
    EXPECT_EQ(chosen("Back_Cover_from_Feeder_InputBin"), "Feeder1");
    showPages(*sheet, PageKind::BackFeederCover);
    EXPECT_EQ(chosen("InputBin"), "AUTO") << "the other pages' source";
    choosePaper("Tray2", "TRANSPARENCY");  // of the document's trays
    // The source chosen while this cover is shown does not touch its feeder, which stays 1.
    EXPECT_EQ(stored(PageKind::BackFeederCover).first, 1);
    EXPECT_EQ(printedCovers(*sheet), (PrintedCovers{.front = true, .backFeeder = true}));

    EXPECT_EQ(offered().size(), 7u);
    settings().booklet = 1;
    // A booklet leaves five of the seven kinds, and Last is among those that go.
    EXPECT_THAT(offered(), ElementsAre(PageKind::FrontFeederCover, PageKind::FrontCover, PageKind::First,
                                       PageKind::Other, PageKind::BackFeederCover));
    addCover(*sheet, PageKind::BackFeederCover, false);
    EXPECT_EQ(chosen("Back_Cover_from_Feeder_InputBin"), "None");
    letPagesDiffer(*sheet, false);
    EXPECT_EQ(printedCovers(*sheet), PrintedCovers());
    // Making the pages alike also takes the covers away: Tray2, 258 and 1, gives way to 7 and 1.
    EXPECT_EQ(stored(PageKind::FrontCover), Paper(7, 1));
}

TEST_F(PagePapers, FeedersWaitWhileAllPagesAreAlike) {
    letPagesDiffer(*sheet, true);
    addCover(*sheet, PageKind::FrontFeederCover, true);
    // The feeder is given up while the pages are alike, but the wish for it is kept, so Feeder2
    // returns with the difference.
    for (const auto& [differ, feeder] : {std::pair{false, "None"}, {true, "Feeder2"}}) {
        letPagesDiffer(*sheet, differ);
        EXPECT_EQ(chosen("Front_Cover_from_Feeder_InputBin"), feeder);
    }
    settings().booklet = settings().backCoverOn = 1;
    leavePagePapers(*sheet);
    EXPECT_EQ(settings().backCoverOn, 0) << "a booklet's cover goes round";
}
}  // namespace
