// Documents whose pages differ, since their program changes its settings between them: pages in, sides out.
#include <sstream>

#include "support.h"
#include "testing/installed_machine.h"

using namespace printproc_tests;

namespace {

using MixedDocuments = PrintProcessor;

/// "A4 A3:wide A4:one-sided": a size, and what else is special about a page.
void choosePage(const std::string& page, const DEVMODEW& usual, DEVMODEW& settings) {
    const auto is = [&](const char* word) { return page.find(word) != std::string::npos; };
    settings.dmPaperSize = is("A3") ? DMPAPER_A3 : is("A5") ? DMPAPER_A5 : DMPAPER_A4;
    settings.dmFields = (usual.dmFields & ~(DM_FORMNAME | DM_PAPERWIDTH | DM_PAPERLENGTH)) | DM_PAPERSIZE;
    settings.dmOrientation = is(":wide") ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT;
    settings.dmDuplex = is(":one-sided") ? DMDUP_SIMPLEX : is(":two-sided") ? DMDUP_VERTICAL : usual.dmDuplex;
    if (is(":unsaid")) settings.dmFields &= ~DM_DUPLEX;
}

/// A program that prints the pages with these settings, but for what differs between them.
platform::PrintLog printPages(const std::string& pages, const std::u16string& printer, DEVMODEW& settings) {
    const DEVMODEW usual = settings;
    Program program(printer, &settings);
    std::istringstream words(pages);
    for (std::string page; words >> page; program.page()) {
        choosePage(page, usual, settings);
        ResetDCW(program.dc, &settings);
    }
    const auto result = program.finish();
    EXPECT_EQ(result.stage, platform::spooler::JobStage::Printed) << platform::toUtf8(result.problem);
    return platform::printLog(program.job);
}

Settings twoSided(DWORD copies = 1, bool collated = false) {
    Settings settings = withDuplex(DMDUP_VERTICAL);
    settings.devmode.dmCopies = static_cast<SHORT>(copies);
    settings.devmode.dmCollate = collated ? DMCOLLATE_TRUE : DMCOLLATE_FALSE;
    return settings;
}

TEST_F(MixedDocuments, ComeOutInOrderOnTheirOwnPaper) {
    const Wishes forwards, backwards{.reverse = true};
    const auto booklet = [](DriverJobSettings& job) { job.bookletRequested = 1; };
    const auto upsideDown = [](DriverJobSettings& job) { job.rotateHalf = job.halfTurnAllowed = 1; };
    const auto upsideDownBooklet = [=](DriverJobSettings& job) {
        booklet(job);
        upsideDown(job);
    };
    const auto byHand = [](DriverJobSettings& job) {
        job.manualDuplex = job.halfTurnAllowed = 1;
        job.evenSidesFirst = 0;
    };
    const struct {
        const char* pages;
        Wishes wishes;
        Settings settings;
        const char* sides;
        bool places = false;  // and where they lie
    } cases[] = {
        // What doesn't fit on the back begins a sheet, and the next page goes on its back.
        {"A4 A4 A4 A3", forwards, twoSided(), "1 / 2 | 3 | 4 / -"},
        {"A4 A4 A3 A4 A4", forwards, twoSided(), "1 / 2 | 3 | 4 / 5"},
        {"A4:one-sided A4 A4", forwards, twoSided(), "1 | 2 / 3"},
        {"A4 A4:one-sided A4", forwards, twoSided(), "1 | 2 | 3 / -"},
        {"A4 A4:unsaid A4", forwards, twoSided(), "1 | 2 | 3 / -"},
        {"A4 A4 A4:unsaid A4 A4", {.pagesPerSide = 2}, twoSided(), "1 2 / 3 4 | 5 / -"},
        {"A4 A4:wide A4", forwards, twoSided(), "1 / 2 | 3 / -"},
        // The same sheets come out when the last one is first.
        {"A4 A4 A4 A3", backwards, twoSided(), "4 | 3 / - | 1 / 2"},
        {"A4 A4 A3 A4 A4", backwards, twoSided(), "4 / 5 | 3 | 1 / 2"},
        {"A4:one-sided A4 A4", backwards, twoSided(), "2 / 3 | 1"},
        {"A4 A4 A4 A4:one-sided", backwards, twoSided(), "4 | 3 / - | 1 / 2"},
        {"A4 A4:two-sided A4:two-sided A4", backwards, {}, "4 | 2 / 3 | 1"},
        // And in each copy.
        {"A4 A3 A4 A4", forwards, twoSided(2), "1 / - | 1 | 2 / - | 2 | 3 / 4 | 3 / 4"},
        {"A4 A3 A4", forwards, twoSided(2, true), "1 | 2 | 3 / - | 1 | 2 | 3 / -"},
        {"A4 A3 A4", backwards, twoSided(2, true), "3 | 2 | 1 / - | 3 | 2 | 1"},
        // A person who turns them has the same sheets, all of which go back into the printer.
        {"A4 A4 A3 A4 A4", {.settings = byHand}, {}, "4 | 3 | 1 | 2 | - | 5"},
        // A booklet lies as most of its pages do, or the first one; the others' heads are on the left.
        {"A4 A4 A4 A4 A4 A4:wide A4 A4",
         {.settings = booklet},
         twoSided(),
         "8^50,74 1^50,26 / 2^50,74 7^50,26 | 6<50,74 3^50,26 / 4^50,74 5^50,26",
         true},
        {"A4 A4:wide A4:wide A4:wide",
         {.settings = booklet},
         twoSided(),
         "4^26,50 1<74,50 / 2^26,50 3^74,50",
         true},
        {"A4:wide A4 A4 A4:wide",
         {.settings = booklet},
         twoSided(),
         "4^26,50 1^74,50 / 2<26,50 3<74,50",
         true},
        {"A4 A4:wide A4 A4",
         {.settings = upsideDownBooklet},
         twoSided(),
         "4v50,26 1v50,74 / 2>50,26 3v50,74",
         true},
        // They turn with their sheet.
        {"A4 A4:wide A4 A4",
         {.pagesPerSide = 4, .settings = upsideDown},
         {},
         "1<74,74 2v26,74 3<74,26 4<26,26",
         true},
        {"A4 A4:wide", {.pagesPerSide = 2, .settings = upsideDown}, {}, "1v50,26 2>50,74", true},
        {"A4 A4:wide A4 A4 A4 A4:wide",
         {.pagesPerSide = 4, .settings = byHand},
         {},
         "1>26,26 2^74,26 3>26,74 4>74,74 | 5>26,26 6^74,26",
         true},
    };
    for (const auto& one : cases) {
        driverWishes(one.wishes);
        Settings settings = one.settings;
        const auto log = printPages(one.pages, kPrinter, settings.devmode);
        EXPECT_EQ(shown(log, one.places), one.sides)
            << one.pages << (one.wishes.reverse ? ", last page first" : "");
    }
}

TEST_F(MixedDocuments, KeepTheirSizesWithoutMargins) {
    driverWishes({.settings = [](DriverJobSettings& job) { job.edgeToEdge = 1; }});
    Settings settings;
    const auto log = printPages("A4 A5 A4", kPrinter, settings.devmode);
    ASSERT_EQ(log.sides.size(), 3u);
    for (const int side : {0, 1, 2})
        EXPECT_NEAR(log.sides[static_cast<std::size_t>(side)].paper.cx, side == 1 ? 148000 : 210000, 1000);
}

TEST_F(MixedDocuments, ShareASheetWhereThePrinterTakesTheSamePaper) {
    platform::testing::useInstalledMachine();
    platform::keepPrintLogs();
    driverWishes({.reverse = true, .deviceCopies = 99});
    const std::u16string printer = u"Quorvane Inkline J350";  // lacks A5
    std::vector<BYTE> devmode = platform::spooler::findPrinter(printer)->devmode;
    auto& settings = *reinterpret_cast<DEVMODEW*>(devmode.data());
    settings.dmDuplex = DMDUP_VERTICAL;
    EXPECT_EQ(shown(printPages("A4 A4 A4 A5", printer, settings), false), "3 / 4 | 1 / 2");
}

}  // namespace
