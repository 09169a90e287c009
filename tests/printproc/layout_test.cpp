// Where the pages of a document come out.
#include "support.h"
#include "testing/installed_machine.h"

using namespace printproc_tests;

namespace {

using Layout = PrintProcessor;

/// Width by height, as the page is read.
double shapeOf(const platform::PlayedPage& page) {
    // Measured before the page is turned into its cell, so a landscape page gives more than 1 even
    // where it lies sideways. The cast keeps the ratio from being cut to a whole number.
    const RECT& area = page.document;
    return static_cast<double>(area.right - area.left) / (area.bottom - area.top);
}

// An expected string gives the page number, a sign for the way its text runs (> upright, ^
// upwards, < upside down) and the place of its middle, across and down in hundredths of the sheet.
// Bars stand between sheets.
TEST_F(Layout, PutsPagesInTheirCells) {
    Settings portrait, landscape;
    landscape.devmode.dmOrientation = DMORIENT_LANDSCAPE;
    // The inner lambda is called after inOrder has returned, so it holds the order by value; a
    // reference would point to a parameter that is gone.
    const auto inOrder = [](int order) { return [=](DriverJobSettings& job) { job.nupOrder = order; }; };
    const auto upsideDown = [](DriverJobSettings& job) { job.rotateHalf = job.halfTurnAllowed = 1; };
    // The 26 in place of 25 comes from the margins. With the 8460 micrometres split evenly, the
    // middle of the left column of A4 is at (4230 + 201540 / 4) / 210000, or 0.26, and that of the
    // right one at 0.74.
    const struct {
        const char* name;
        int pages;
        Wishes wishes;
        // Has to stay a reference: the loop tells the two settings apart by their addresses.
        const Settings& settings;
        const char* sheets;
    } cases[] = {
        {"one", 2, {}, portrait, "1>50,50 | 2>50,50"},
        // The sheet is read with its left edge on top.
        {"two", 3, {.pagesPerSide = 2}, portrait, "1^50,74 2^50,26 | 3^50,74"},
        {"four", 5, {.pagesPerSide = 4}, portrait, "1>26,26 2>74,26 3>26,74 4>74,74 | 5>26,26"},
        {"four downwards",
         4,
         {.pagesPerSide = 4, .settings = inOrder(1)},
         portrait,
         "1>26,26 3>74,26 2>26,74 4>74,74"},
        {"six", 6, {.pagesPerSide = 6}, portrait, "1^26,82 2^26,50 3^26,18 4^74,82 5^74,50 6^74,18"},
        {"two wide ones", 2, {.pagesPerSide = 2}, landscape, "1^26,50 2^74,50"},
        {"upside down", 1, {.settings = upsideDown}, portrait, "1<50,50"},
        {"four upside down", 2, {.pagesPerSide = 4, .settings = upsideDown}, portrait, "1<74,74 2<26,74"},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        const auto log = print(one.pages, one.wishes, one.settings);
        EXPECT_EQ(shown(log), one.sheets);
        constexpr double kShort = 210000 - 8460, kLong = 297000 - 8460;  // of the printable part
        // Portrait is 201540 / 288540, about 0.698, and landscape its inverse, about 1.432. The
        // number of pages on a side must not change it.
        const double shape = &one.settings == &portrait ? kShort / kLong : kLong / kShort;
        for (const auto& side : log.sides)
            for (const auto& page : side.pages) EXPECT_NEAR(shapeOf(page), shape, 0.005 * shape);
    }
}

// The orientation changes between two pages of one document, with use before the page it is meant
// for. The sheet stays portrait; page 2 is turned within its cell at 74,26.
TEST_F(Layout, TurnsPagesOfAnotherOrientationIntoTheirCells) {
    driverWishes({.pagesPerSide = 4});
    Settings settings;
    Program program(settings);
    program.page();
    settings.devmode.dmOrientation = DMORIENT_LANDSCAPE;
    program.use(settings);
    program.page();
    program.finish();
    const auto log = platform::printLog(program.job);
    EXPECT_EQ(shown(log), "1>26,26 2^74,26");
    // It fills its cell without being squeezed.
    EXPECT_GT(shapeOf(log.sides.at(0).pages.at(1)), 1);
}

// Six pages of different paper share a side in three ways: as they come, fitted to legal paper,
// and with devmodeLayout. None may stretch a page to the shape of its cell.
TEST_F(Layout, LeavesPagesOfAnyPaperTheirShapeInTheirCells) {
    constexpr double kMargins = 8460;
    const struct {
        SHORT number;
        double width, length;
    } papers[] = {
        {DMPAPER_A4, 210000, 297000}, {DMPAPER_LETTER, 215900, 279400}, {DMPAPER_A3, 297000, 420000}};
    for (const int way : {0, 1, 2}) {
        SCOPED_TRACE(way);
        driverWishes({.pagesPerSide = 6, .settings = [=](DriverJobSettings& job) {
                          job.fitToPaper = way == 1;
                          job.targetPaperSize = DMPAPER_LEGAL;
                          job.devmodeLayout = way == 2;
                      }});
        Settings settings;
        Program program(settings);
        // Orientation is the outer loop, so pages 1 to 3 are portrait and 4 to 6 landscape. The
        // checks below find the paper of a page from this order alone.
        for (const SHORT orientation : {DMORIENT_PORTRAIT, DMORIENT_LANDSCAPE})
            for (const auto& paper : papers) {
                settings.devmode.dmPaperSize = paper.number;
                settings.devmode.dmOrientation = orientation;
                program.use(settings);
                program.page();
            }
        program.finish();
        const auto log = platform::printLog(program.job);
        ASSERT_EQ(shown(log, false), "1 2 3 4 5 6");
        for (const auto& page : log.sides[0].pages) {
            // Page 5 gives (5 - 1) % 3 = 1, the letter entry. Upright that is 207440 / 270940,
            // about 0.766; as a landscape page it must show the inverse, about 1.306.
            const auto& paper = papers[(page.page - 1) % 3];
            const double upright = (paper.width - kMargins) / (paper.length - kMargins);
            const double shape = page.page > 3 ? 1 / upright : upright;
            EXPECT_NEAR(shapeOf(page), shape, 0.005 * shape) << page.page;
        }
    }
}

// A change of orientation alone must not begin a new sheet, so 1 and 2 stay front and back, with a
// slash between them. The device is allowed a single copy; the second comes from repeating sheets,
// each at once since nothing is collated.
TEST_F(Layout, KeepsSheetsTogetherWhenPagesTurn) {
    for (const SHORT copies : {1, 2}) {
        driverWishes({.deviceCopies = 1});
        Settings settings = withDuplex(DMDUP_VERTICAL);
        settings.devmode.dmCollate = DMCOLLATE_FALSE;
        Program program(settings);
        settings.devmode.dmCopies = copies;  // what the program says last counts
        for (int page = 0; page < 4; ++page) {
            settings.devmode.dmOrientation = page % 2 ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT;
            program.use(settings);
            program.page();
        }
        program.finish();
        EXPECT_EQ(shown(platform::printLog(program.job), false),
                  copies == 1 ? "1 / 2 | 3 / 4" : "1 / 2 | 1 / 2 | 3 / 4 | 3 / 4");
    }
}

// The wish for two sides by hand comes from the private block of the devmode here, not from
// DriverJobSettings.
TEST_F(Layout, PrintsOddPagesFirstByHandAsTheInstructionsSay) {
    for (const auto& [pages, language] : {std::pair(1, kPcl5), {3, kPcl5}, {3, kPcl3}}) {
        platform::scriptJobAttributes({});
        Settings settings;
        settings.block.pdl = language;
        settings.block.manualTwoSided = 1;
        settings.block.manualFeedSource = DMBIN_MANUAL;
        settings.devmode.dmDefaultSource = DMBIN_UPPER;
        const auto log = printed(settings, pages);
        // Three pages make the sheets 1 / 2 and 3 / empty. Fronts go out as 1, 3 and backs in the
        // opposite order, so the empty back of page 3 comes before page 2. A single page has no
        // second pass.
        EXPECT_EQ(shown(log, false), pages == 1 ? "1" : "1 | 3 | - | 2");
        // The person puts the sheets back into another tray.
        for (std::size_t side = 0; side < log.sides.size(); ++side)
            EXPECT_EQ(log.sides[side].settings().dmDefaultSource, side < 2 ? DMBIN_UPPER : DMBIN_MANUAL);
    }
}

// The first number of a pair comes out as dmDefaultSource, the second as dmMediaType. Four pages
// give six sides: front cover, first page, two of the others, last page, back cover.
TEST_F(Layout, TakesEachPartOfADocumentFromItsOwnTray) {
    platform::scriptJobAttributes({});
    Settings settings;
    PrivateDevmode& block = settings.block;
    block.useDifferentPaper = block.frontCoverOn = block.backCoverOn = 1;
    block.frontCover = {1, 11};
    block.firstPage = {2, 12};
    block.otherPages = {3, 13};
    block.lastPage = {4, 14};
    block.backCover = {5, 15};
    std::vector<std::pair<int, int>> papers;
    for (const auto& side : printed(settings, 4).sides)
        papers.emplace_back(side.settings().dmDefaultSource, side.settings().dmMediaType);
    EXPECT_THAT(papers, testing::ElementsAre(std::pair(1, 11), std::pair(2, 12), std::pair(3, 13),
                                             std::pair(3, 13), std::pair(4, 14), std::pair(5, 15)));
    // Set through the reference, so the covers and papers from above still hold. In a folded
    // booklet the last page shares a sheet with the first, and tray 4 may not turn up on any side.
    block.booklet = 1;
    settings.devmode.dmDuplex = DMDUP_HORIZONTAL;
    for (const auto& side : printed(settings, 12).sides)
        EXPECT_NE(side.settings().dmDefaultSource, 4) << "the last sheet lies inside";
}

// The override of 7 takes the place of DMBIN_FORMSOURCE, which leaves the tray to the form.
// DMBIN_MANUAL is a choice already made and stays.
TEST_F(Layout, TakesATrayOfItsOwnOnlyForPagesThatLeaveItOpen) {
    for (const SHORT source : {DMBIN_FORMSOURCE, DMBIN_MANUAL}) {
        Settings settings;
        settings.devmode.dmDefaultSource = source;
        const auto log =
            print(1, {.settings = [](DriverJobSettings& job) { job.sourceOverride = 7; }}, settings);
        EXPECT_EQ(log.sides.at(0).settings().dmDefaultSource, source == DMBIN_FORMSOURCE ? 7 : source);
    }
}

// Pages of two sizes can't lie back to back, so each gets its own sheet even in two-sided
// printing, and reverse then applies to those sheets.
TEST_F(Layout, PrintsTheLaterOfTwoSheetsFirstWhereTheirSizesDiffer) {
    driverWishes({.reverse = true});
    Settings settings = withDuplex(DMDUP_VERTICAL);
    Program program(settings);
    program.page();
    settings.devmode.dmPaperSize = DMPAPER_A3;
    program.use(settings);
    program.page();
    program.finish();
    EXPECT_EQ(shown(platform::printLog(program.job), false), "2 | 1");
}

// Eight booklet pages make four sides of two pages. The mark belongs to pages, not sides: with
// firstPageOnly the neighbour of page 1 on the same side must have none.
TEST_F(Layout, MarksEachPageWithTheWatermark) {
    for (const bool firstOnly : {false, true}) {
        platform::scriptJobAttributes({});
        Settings settings = withDuplex(DMDUP_VERTICAL);
        settings.block.pdl = kPostScript;  // the processor hands the text over
        settings.block.booklet = settings.block.watermarkOn = 1;
        settings.block.firstPageOnly = firstOnly;
        // This copies five letters without a terminating zero, so the text relies on zeros that
        // are already in the block.
        std::u16string_view(u"DRAFT").copy(settings.block.watermark.text, 255);
        const auto log = printed(settings, 8);
        ASSERT_EQ(log.sides.size(), 4u);
        for (const auto& side : log.sides)
            for (const auto& page : side.pages)
                EXPECT_EQ(page.watermarked, !firstOnly || page.page == 1) << page.page;
    }
}

TEST_F(Layout, LeavesBookletPagesOfOtherPaperTheirShape) {
    driverWishes({.settings = [](DriverJobSettings& job) { job.bookletRequested = 1; }});
    Settings settings = withDuplex(DMDUP_VERTICAL);
    Program program(settings);
    program.page();
    settings.devmode.dmPaperSize = DMPAPER_A3;
    settings.devmode.dmOrientation = DMORIENT_LANDSCAPE;
    program.use(settings);
    program.page();
    program.finish();
    const auto log = platform::printLog(program.job);
    EXPECT_EQ(shown(log), "1^50,26 / 2<50,75");  // the text runs upwards beside page 1
    // The printable part of A3 on its side is 411540 / 288540, about 1.426. Page 2 is alone on the
    // back, hence at(0).
    EXPECT_NEAR(shapeOf(log.sides.at(1).pages.at(0)), (420000.0 - 8460) / (297000 - 8460), 0.01);
}

// Places are left out here. A slash stands between the two sides of a sheet, a bar between sheets,
// and a dash for an empty side. By hand, the sides of a sheet come in separate passes, so bars
// part them too.
TEST_F(Layout, OrdersSheetsSidesAndCopies) {
    const Settings oneSided, twoSided = withDuplex(DMDUP_VERTICAL), unsaid = withDuplex(0);
    // Works on a copy, so the shared settings stay as they are for the other cases.
    const auto copies = [](Settings settings, bool collated) {
        settings.devmode.dmCopies = 2;
        settings.devmode.dmCollate = collated ? DMCOLLATE_TRUE : DMCOLLATE_FALSE;
        return settings;
    };
    const auto byHand = [](bool backsFirst) {
        return [=](DriverJobSettings& job) {
            job.manualDuplex = 1;
            job.evenSidesFirst = backsFirst;
        };
    };
    const auto covers = [](DriverJobSettings& job) {
        job.specialFirstPage = job.frontCover = job.backCover = 1;
    };
    // Five pages by hand make the sheets 1 / 2, 3 / 4 and 5 / empty. Fronts run from the last
    // sheet to the first and backs the other way: 5, 3, 1, then 2, 4 and the empty one. With
    // collated copies, the fronts of both copies come before any back.
    const struct {
        const char* name;
        int pages;
        Wishes wishes;
        Settings settings;
        const char* sheets;
    } cases[] = {
        {"two-sided", 5, {}, twoSided, "1 / 2 | 3 / 4 | 5 / -"},
        {"two-sided, one page", 1, {}, twoSided, "1"},
        {"two-sided, two a side", 5, {.pagesPerSide = 2}, twoSided, "1 2 / 3 4 | 5 / -"},
        {"reversed", 3, {.reverse = true}, oneSided, "3 | 2 | 1"},
        {"reversed, two-sided", 5, {.reverse = true}, twoSided, "5 / - | 3 / 4 | 1 / 2"},
        {"reversed, four a side", 6, {.pagesPerSide = 4, .reverse = true}, oneSided, "5 6 | 1 2 3 4"},
        {"nothing said of sides", 3, {.reverse = true}, unsaid, "3 | 2 | 1"},
        {"nor for copies", 1, {}, copies(unsaid, true), "1 | 1"},
        {"sheet by sheet", 2, {}, copies(oneSided, false), "1 | 1 | 2 | 2"},
        {"collated", 2, {}, copies(oneSided, true), "1 | 2 | 1 | 2"},
        {"collated, two-sided", 3, {}, copies(twoSided, true), "1 / 2 | 3 / - | 1 / 2 | 3 / -"},
        {"one page, two-sided, two copies", 1, {}, copies(twoSided, true), "1 / - | 1"},
        {"the device makes copies", 2, {.deviceCopies = 9}, copies(oneSided, true), "1 | 2"},
        {"the driver gathers pages",
         5,
         {.pagesPerSide = 4, .driverPagesPerSide = 4},
         oneSided,
         "1 | 2 | 3 | 4 | 5 | - | - | -"},
        {"by hand, fronts first", 5, {.settings = byHand(false)}, twoSided, "5 | 3 | 1 | 2 | 4 | -"},
        {"by hand, collated",
         3,
         {.settings = byHand(false)},
         copies(twoSided, true),
         "3 | 1 | 3 | 1 | 2 | - | 2 | -"},
        {"by hand, backs first", 5, {.settings = byHand(true)}, twoSided, "- | 4 | 2 | 1 | 3 | 5"},
        {"covers", 2, {.settings = covers}, oneSided, "- | 1 | 2 | -"},
        {"covers, two-sided", 2, {.settings = covers}, twoSided, "- / - | 1 / 2 | - / -"},
    };
    // Two copies of a single two-sided page give 1 / - | 1: the empty back keeps the second copy
    // off the first sheet, and the last copy needs none. Where the driver gathers four pages a
    // side, five are filled up to eight, the next multiple of four.
    for (const auto& one : cases)
        EXPECT_EQ(shown(print(one.pages, one.wishes, one.settings), false), one.sheets) << one.name;
}

// Collated, each copy is a cover followed by its page. Otherwise both covers come out together,
// ahead of both prints of page 1.
TEST_F(Layout, PutsACoverBeforeEachCopyOfASinglePage) {
    for (const bool collated : {true, false}) {
        platform::scriptJobAttributes({});
        Settings settings;
        settings.block.useDifferentPaper = settings.block.frontCoverOn = 1;
        settings.devmode.dmCopies = 2;
        settings.devmode.dmCollate = collated ? DMCOLLATE_TRUE : DMCOLLATE_FALSE;
        EXPECT_EQ(shown(printed(settings, 1), false), collated ? "- | 1 | - | 1" : "- | - | 1 | 1");
    }
}

// Ten pages need three folded sheets with twelve places. Neighbours add up to 13, as 10 and 3 or 4
// and 9 do; pages 1 and 2 lie alone because their partners would be 12 and 11.
TEST_F(Layout, MakesTheSameBookletByHandAndByTheUnit) {
    const auto booklet = [](bool byHand) {
        return Wishes{.settings = [=](DriverJobSettings& job) {
            job.bookletRequested = 1;
            job.manualDuplex = byHand;
            job.evenSidesFirst = 0;
        }};
    };
    const auto unit = print(10, booklet(false), withDuplex(DMDUP_VERTICAL));
    // The printer turns the paper over its short edge: what stands at the bottom has its back at the top.
    EXPECT_EQ(shown(unit),
              "1^50,26 / 2^50,74 | 10^50,74 3^50,26 / 4^50,74 9^50,26 | 8^50,74 5^50,26 / 6^50,74 7^50,26");
    EXPECT_EQ(unit.sides.at(1).settings().dmDuplex, DMDUP_HORIZONTAL);
    const auto hand = print(10, booklet(true), withDuplex(DMDUP_VERTICAL));
    // Fronts run from the innermost sheet to the outermost, backs the other way round. The sheets
    // are the same as above: behind 10 and 3 still lie 4 and 9.
    EXPECT_EQ(shown(hand),
              "8^50,74 5^50,26 | 10^50,74 3^50,26 | 1^50,26 | 2^50,74 | 4^50,74 9^50,26 | 6^50,74 7^50,26");
    // Told once that the paper was put back, before the second sides.
    const auto notices = hand.escapesOf(escape::kSheetCount);
    ASSERT_EQ(notices.size(), 2u);
    EXPECT_EQ(notices[0].block<SheetCountNotice>().secondSides, 0);
    EXPECT_EQ(notices[1].block<SheetCountNotice>().secondSides, 1);
    EXPECT_EQ(notices[1].sides, 4u);
}

// A posterSize of 0 gives two tiles a side, 1 gives three. In the larger poster the middle tile, 4
// counted from 0, is switched off, which leaves eight sides. The tiles compared below, the first,
// its right neighbour and the last, exist in both.
TEST_F(Layout, JoinsTheTilesOfAPosterWithoutGapOrOverlap) {
    for (const int perSide : {2, 3}) {
        const auto log = print(1, {.settings = [=](DriverJobSettings& job) {
                                   job.posterOn = 1;
                                   job.posterSize = perSide - 2;
                                   if (perSide == 3) job.posterTiles[4] = 0;
                               }});
        ASSERT_EQ(log.sides.size(), perSide == 2 ? 4u : 8u);
        const auto& first = log.sides[0].pages.at(0);
        // What of the page a tile shows, in the page's own pixels.
        const auto window = [&](const platform::PlayedPage& page) {
            // Undoes the scale and shift of the page's world transform. With a scale of 2 and a
            // shift of -100, a clip edge at 0 shows the page's pixel (0 + 100) / 2 = 50. A tile
            // without a clip makes value() throw, which fails the test.
            const RECT& clip = page.clip.value();
            return std::array{(clip.left - page.world.eDx) / page.world.eM11,
                              (clip.top - page.world.eDy) / page.world.eM22,
                              (clip.right - page.world.eDx) / page.world.eM11,
                              (clip.bottom - page.world.eDy) / page.world.eM22};
        };
        const auto one = window(first), right = window(log.sides[1].pages.at(0)),
                   last = window(log.sides.back().pages.at(0));
        EXPECT_FLOAT_EQ(one[0], first.document.left);
        EXPECT_FLOAT_EQ(one[1], first.document.top);
        // Both are in the page's pixels: a larger number on the left tile would mean an overlap, a
        // smaller one a gap.
        EXPECT_FLOAT_EQ(one[2], right[0]);
        EXPECT_FLOAT_EQ(one[1], right[1]);
        EXPECT_FLOAT_EQ(last[2], first.document.right);
        EXPECT_FLOAT_EQ(last[3], first.document.bottom);
        EXPECT_TRUE(first.border.has_value());
    }
}

TEST_F(Layout, DrawsTheCutLinesOfAPosterWhereTheDeviceCanPrint) {
    // Its lower margin is wider than the half inch that a poster leaves.
    const std::u16string printer = u"Quorvane Inkline J350";
    platform::testing::useInstalledMachine();
    platform::keepPrintLogs();
    driverWishes({.settings = [](DriverJobSettings& job) { job.posterOn = 1; }});
    const std::vector<BYTE> devmode = platform::spooler::findPrinter(printer)->devmode;
    Program program(printer, reinterpret_cast<const DEVMODEW*>(devmode.data()));
    // VERTRES counts rows and they are numbered from 0, so the lowest printable one is one less.
    const int lowest = GetDeviceCaps(program.dc, VERTRES) - 1;
    program.page();
    program.finish();
    const auto log = platform::printLog(program.job);
    ASSERT_EQ(log.sides.size(), 4u);
    for (const auto& side : log.sides) EXPECT_EQ(side.pages.at(0).border.value().bottom, lowest);
}

TEST_F(Layout, TellsTheRenderingSideOfEachSide) {
    const auto notices = [](const platform::PrintLog& log) {
        std::vector<SheetLayoutNotice> all;
        for (const auto& call : log.escapesOf(escape::kSheetLayout))
            all.push_back(call.block<SheetLayoutNotice>());
        return all;
    };
    // A booklet by hand: its neighbours, and the empty side as well.
    const auto booklet = notices(
        print(4, {.settings = [](DriverJobSettings& job) { job.bookletRequested = job.manualDuplex = 1; }}));
    // The sum is the same for either side of the sheet: 4 and 1 outside, 2 and 3 inside.
    ASSERT_FALSE(booklet.empty());
    EXPECT_EQ(booklet.back().firstSheetPage + booklet.back().secondSheetPage, 5);
    EXPECT_EQ(booklet.back().previousOrientation, DMORIENT_PORTRAIT);
    const auto byHand = [](DriverJobSettings& job) { job.manualDuplex = 1; };
    // Three pages make two sheets, and the empty back of page 3 gets its notice as well, hence
    // four.
    EXPECT_EQ(notices(print(3, {.settings = byHand})).size(), 4u);

    // The last tile alone is the last sheet.
    const auto poster = notices(print(1, {.settings = [](DriverJobSettings& job) {
                                          job.posterOn = job.lastSheetMark = job.lastSheetMarkAllowed = 1;
                                      }}));
    // The tiles all carry page 1, so the page number can't tell which sheet is the last; the flag
    // must be set on one of them alone.
    EXPECT_EQ(
        std::count_if(poster.begin(), poster.end(), [](const auto& notice) { return notice.lastSheet; }), 1);

    // The count is told when it is known; nobody waits for it.
    const auto four = print(4, {.pagesPerSide = 4});
    EXPECT_FALSE(four.countedPages);
    // In reverse the last page comes out first, so the number of pages has to be known before
    // printing starts and the notice can carry it.
    EXPECT_EQ(notices(print(4, {.pagesPerSide = 4, .reverse = true})).back().pageCount, 4);
}

TEST_F(Layout, FitsPagesToOtherPaper) {
    Settings large;
    large.devmode.dmPaperSize = DMPAPER_A3;
    const auto log =
        print(1, {.settings = [](DriverJobSettings& job) { job.fitToPaper = job.fitScaled = 1; }}, large);
    ASSERT_EQ(log.sides.size(), 1u);
    EXPECT_EQ(log.sides[0].paper.cx, 210000);
    EXPECT_EQ(shown(log), "1>50,50");
    // The page keeps the shape of A3's printable part, about 1.4263. Stretched over that of A4 it
    // would be about 1.4317, which the tolerance just rules out.
    EXPECT_NEAR(1 / shapeOf(log.sides[0].pages.at(0)), (420000.0 - 8460) / (297000 - 8460), 0.005);

    // In the middle, scaled or as large as it is.
    for (const bool scaled : {true, false}) {
        Settings small;
        small.devmode.dmPaperSize = scaled ? DMPAPER_LETTER : DMPAPER_A5;
        const auto fit = print(1,
                               {.settings =
                                    [=](DriverJobSettings& job) {
                                        job.fitToPaper = 1;
                                        job.fitScaled = scaled;
                                    }},
                               small);
        const auto& side = fit.sides.at(0);
        const RECT& page = side.pages.at(0).document;
        const auto pixels = [&](int micrometres) {
            // The horizontal resolution serves for the height as well, so the check needs a
            // printer with equal resolutions.
            return (micrometres - 8460) / 25400.0 * side.dotsPerInch.cx;
        };
        // A centred page has equal space on both sides, so its edges add up to the full width: 600
        // pixels within 1000 run from 200 to 800. Four pixels are left for rounding.
        EXPECT_NEAR(page.left + page.right, pixels(side.paper.cx), 4) << scaled;
        EXPECT_NEAR(page.top + page.bottom, pixels(side.paper.cy), 4) << scaled;
    }

    // What just fills the largest paper, rounded to whole pixels, needs no other.
    const auto largest = print(1, {.settings = [](DriverJobSettings& job) {
                                   job.targetWidthUm = 210000;
                                   job.targetHeightUm = 297000;
                               }});
    EXPECT_EQ(largest.sides.at(0).paper.cx, 210000);

    // Half as large, from the corner.
    const auto half = print(1, {.settings = [](DriverJobSettings& job) { job.scalePercent = 50; }});
    // At half size the page covers what the first of four cells would, so its middle is at the
    // same 26,26.
    EXPECT_EQ(shown(half), "1>26,26");

    // Paper from a roll grows with the page, but not beyond the roll's width.
    const auto roll = print(1, {.settings = [](DriverJobSettings& job) {
                                job.devmodeLayout = 1;
                                job.scalePercent = 200;
                                job.maxPaperWidth = 3000;
                            }});
    // Doubling 210000 would give 420000, but a maxPaperWidth of 3000, in tenths of a millimetre,
    // holds the width at 300000. The length is not limited and doubles to 594000.
    EXPECT_EQ(roll.sides.at(0).paper.cx, 300000);
    EXPECT_EQ(roll.sides.at(0).paper.cy, 594000);
}

// A booklet changes a long-edge setting to the short edge; an ordinary document must pass dmDuplex
// on unchanged, in landscape too.
TEST_F(Layout, KeepsTheEdgeOverWhichTheDocumentIsTurned) {
    for (const SHORT duplex : {DMDUP_VERTICAL, DMDUP_HORIZONTAL})
        for (const SHORT orientation : {DMORIENT_PORTRAIT, DMORIENT_LANDSCAPE}) {
            Settings settings = withDuplex(duplex);
            settings.devmode.dmOrientation = orientation;
            Program program(settings);  // with the rendering side's own answers
            program.page();
            program.page();
            EXPECT_EQ(program.finish().stage, platform::spooler::JobStage::Printed);
            const auto log = platform::printLog(program.job);
            EXPECT_EQ(shown(log, false), "1 / 2");
            EXPECT_EQ(log.sides.at(0).settings().dmDuplex, duplex);
        }
}

TEST_F(Layout, PrintsOnAllPrintersOfTheDriverDisk) {
    platform::testing::useInstalledMachine();
    platform::keepPrintLogs();
    for (const std::u16string& name : platform::spooler::printerNames()) {
        SCOPED_TRACE(platform::toUtf8(name));
        std::vector<BYTE> devmode = platform::spooler::findPrinter(name)->devmode;
        auto* const settings = reinterpret_cast<DEVMODEW*>(devmode.data());
        settings->dmCopies = 2;
        // A DEVMODE member counts only when its bit in dmFields is set.
        settings->dmFields |= DM_COPIES;
        Program program(name, settings);
        for (int page = 0; page < 3; ++page) program.page();
        const auto result = program.finish();
        EXPECT_EQ(result.stage, platform::spooler::JobStage::Printed) << platform::toUtf8(result.problem);
        const auto log = platform::printLog(program.job);
        // Three sheets rather than six, though two copies are asked for: the number goes along
        // with the sheet instead. Stopping here also guards the index of side 1 below.
        ASSERT_EQ(shown(log, false), "1 | 2 | 3");
        EXPECT_EQ(log.sides[0].copies, 2);  // the device makes them
        const RECT& area = log.sides[1].pages.at(0).document;
        EXPECT_EQ(area.left, 0);
        EXPECT_GT(area.right, 1000);
    }
}

}  // namespace
