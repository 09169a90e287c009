// What is chosen on the page reaches the settings, and the paper.
#include "../page_sheet.h"

#include "english_texts.h"
#include "escape_blocks.h"
#include "owned.h"
#include "resources/finishing_page.h"
#include "resources/group_controls.h"
#include "resources/option_dialogs.h"
#include "resources/page_controls.h"
#include "spooler_query.h"

using namespace page_tests;
using platform::testing::chooseEntry;
using platform::testing::click;
using platform::testing::textOf;

namespace {
// Makes layout choices on the Finishing page of several printers and checks that they reach the
// options, the settings and the order of pages on paper. Choices are made in use(), and print(n)
// gives a log of the sides that n pages came to. sidesOf() writes such a log as text, and
// stackTurnedByHand() first sorts it as a person's finished stack would lie, after turnByHand()
// has made the choices for that on the page. Printing by hand opens a dialog, so its answer has to
// be arranged before print(). Clicks on boxes toggle them, and a sheet keeps its state between
// visits, so the steps depend on those before.
constexpr WCHAR kPage[] = u"Finishing";

class FinishingPageTest : public PageTest {
protected:
    /// "1,2 3,4": the pages on each side.
    static std::string sidesOf(const platform::PrintLog& log) {
        std::string all;
        for (const platform::PrintedSide& side : log.sides) {
            // A blank side adds its space but no number, so a blank back at the end leaves "5 "
            // and one in the middle gives two spaces. The expected texts rely on that.
            all += all.empty() ? "" : " ";
            for (const auto& page : side.pages)
                all += (&page == side.pages.data() ? "" : ",") + std::to_string(page.page);
        }
        return all;
    }
    /// The same of the finished stack, where a person has put the first sides back as they lay. The printer
    /// took the last one first, and who picks the stack up begins to read on a first side.
    static std::string stackTurnedByHand(platform::PrintLog log, bool faceUp) {
        auto& sides = log.sides;
        std::vector<platform::PrintedSide> stack;
        // First sides fill the front half of the log and second sides the back half in reverse, so
        // sheet 0 of six sides has sides 0 and 5, and sheet 1 has 1 and 4. The number of sides has
        // to be even, with blank backs logged, or the middle one would be left out.
        for (std::size_t sheet = 0; sheet < sides.size() / 2; ++sheet) {
            // Sheets that come out face up cover those before them, so each goes to the front.
            // Printed as 5, 3, 1 and then 2, 4, blank, they read 1 2, 3 4, 5 and blank. Face down,
            // each goes behind the last. The place is looked up anew in each round, since
            // inserting makes old iterators invalid.
            const auto place = faceUp ? stack.begin() : stack.end();
            stack.insert(place, {sides[sheet], sides[sides.size() - 1 - sheet]});
        }
        sides = std::move(stack);
        return sidesOf(log);
    }
};

TEST_F(FinishingPageTest, SeveralPagesShareBothSides) {
    PageSheet preferences(kOffice);
    preferences.use(kPage, [](HWND page) {
        // With one page on a sheet there is no order to choose.
        EXPECT_FALSE(isEnabled(page, IDC_CBO_PAGE_ORDER));
        EXPECT_TRUE(click(page, IDC_CHK_DUPLEX));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PAGES_PER_SHEET, u"4 pages per sheet"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PAGE_ORDER, u"Down, then Right"));
        EXPECT_TRUE(click(page, IDC_CHK_PAGE_BORDER));
        EXPECT_TRUE(click(page, IDC_BTN_PREVIEW_PORT));  // a click on the sheet's picture turns it
        EXPECT_TRUE(isChecked(page, IDC_RB_LANDSCAPE));
        EXPECT_TRUE(canApply(page));
    });
    EXPECT_EQ(preferences.settings().pageBorders, 1);
    const auto log = preferences.print(8);
    // Going down first puts 1 and 2 in the left column and 3 and 4 in the right one. Read row by
    // row, that is 1,3,2,4.
    EXPECT_EQ(sidesOf(log), "1,3,2,4 5,7,6,8");
    // The sheet lies across now, so pages that turn like a book turn on the paper's short edge.
    EXPECT_EQ(log.sides[0].settings().dmDuplex, DMDUP_HORIZONTAL);

    preferences.use(kPage, [](HWND page) {
        EXPECT_EQ(shown(page, IDC_CBO_PAGE_ORDER), "Down, then Right");
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PAGES_PER_SHEET, u"1 page per sheet"));
        // A single page takes the border's tick away with it.
        EXPECT_FALSE(isChecked(page, IDC_CHK_PAGE_BORDER));
        EXPECT_TRUE(click(page, IDC_CHK_FLIP_PAGES_UP));
    });
    // The sheet is still landscape from the first visit, so flipping the pages up now means the
    // long edge.
    EXPECT_EQ(preferences.print(2).sides[0].settings().dmDuplex, DMDUP_VERTICAL);
}

TEST_F(FinishingPageTest, ABookletNeedsBothSides) {
    PageSheet preferences(kOffice);
    preferences.use(kPage, [](HWND page) {
        // These choices belong to another page of the same sheet. Finishing has to be shown again
        // before the test goes on there.
        const HWND effects = platform::testing::showPage(GetParent(page), u"Effects");
        EXPECT_TRUE(click(effects, IDC_RB_PRINT_DOC_ON));
        EXPECT_TRUE(click(effects, IDC_CHK_FIT_TO_SCALE));
        platform::testing::showPage(GetParent(page), kPage);
        // The booklet can't be chosen until both sides are ticked.
        EXPECT_FALSE(isEnabled(page, IDC_CBO_BOOKLET_PRINTING));
        EXPECT_TRUE(click(page, IDC_CHK_DUPLEX));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_BOOKLET_PRINTING, u"Left Edge Binding"));
        EXPECT_EQ(shown(page, IDC_CBO_PAGES_PER_SHEET), "2 pages per sheet");
        EXPECT_FALSE(isEnabled(page, IDC_CHK_FLIP_PAGES_UP));
    });
    EXPECT_EQ(preferences.settings().scaleToFit, 1) << "its pages fill their halves";
    // Eight pages make two folded sheets: the outer one has 8,1 and 2,7, the inner one 6,3 and
    // 4,5. The two pages on a side add up to 9.
    EXPECT_EQ(sidesOf(preferences.print(8)), "8,1 2,7 6,3 4,5");
    preferences.use(kPage, [](HWND page) {
        EXPECT_EQ(shown(page, IDC_CBO_BOOKLET_PRINTING), "Left Edge Binding");
        // This click takes the tick away. Without both sides the booklet ends, and its two pages
        // per sheet must go with it.
        EXPECT_TRUE(click(page, IDC_CHK_DUPLEX));
        EXPECT_EQ(shown(page, IDC_CBO_BOOKLET_PRINTING), "Off");
        EXPECT_EQ(shown(page, IDC_CBO_PAGES_PER_SHEET), "1 page per sheet");
    });
    EXPECT_EQ(sidesOf(preferences.print(2)), "1 2");
}

TEST_F(FinishingPageTest, APosterLeavesOutTilesThatNobodyWants) {
    PageSheet preferences(kInk);
    preferences.use(kPage, [](HWND page) {
        // Both sides are ticked first, so that the poster has to clear them.
        EXPECT_TRUE(click(page, IDC_CHK_DUPLEX));
        EXPECT_FALSE(isEnabled(page, IDC_BTN_SELECT_TILES));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PAGES_PER_SHEET, u"3 x 3 poster"));
        EXPECT_FALSE(isChecked(page, IDC_CHK_DUPLEX));
        EXPECT_EQ(textOf(page, IDC_CHK_DUPLEX), u"&Print On Both Sides") << "the unit would turn the pages";
        // The dialog opens inside the click on the button below, so what is to be done in it is
        // arranged first.
        platform::testing::whenDialogOpens(u"Tiling Selection", [](HWND dialog) {
            // Counting from zero, this is the fifth of nine tiles, the middle one. The click
            // leaves it out, so eight sides are printed and not nine.
            EXPECT_TRUE(click(dialog, IDC_FIRST_TILE + 4));
            EXPECT_TRUE(click(dialog, IDOK));
        });
        EXPECT_TRUE(click(page, IDC_BTN_SELECT_TILES));
    });
    EXPECT_EQ(preferences.print(1).sides.size(), 8u);
    preferences.use(kPage, [](HWND page) {
        EXPECT_EQ(shown(page, IDC_CBO_PAGES_PER_SHEET), "3 x 3 poster");
        // It works the other way round as well: ticking both sides ends the poster.
        EXPECT_TRUE(click(page, IDC_CHK_DUPLEX));
        EXPECT_EQ(shown(page, IDC_CBO_PAGES_PER_SHEET), "1 page per sheet");
    });
    EXPECT_EQ(preferences.print(2).sides.size(), 2u);
}

TEST_F(FinishingPageTest, ThePaperIsTurnedByHandUntilSomebodyChoosesOtherwise) {
    PageSheet preferences(kInk);
    // Makes one visit and returns what it left behind: the edge the pages turn on, and whether a
    // person turns them. Each call goes on from the state of the one before.
    const auto after = [&](const std::function<void(HWND page)>& act) {
        preferences.use(kPage, act);
        return std::pair(preferences.settings().duplex, preferences.settings().manualTwoSided);
    };
    const auto press = [&](int control) {
        return after([=](HWND page) { EXPECT_TRUE(click(page, control)); });
    };
    constexpr short kLong = DMDUP_VERTICAL, kShort = DMDUP_HORIZONTAL, kNone = DMDUP_SIMPLEX;
    EXPECT_EQ(press(IDC_CHK_DUPLEX), std::pair(kLong, 0));
    // Without the unit the edge stays in the settings and the second value alone tells that a
    // person turns the paper. The caption says so too.
    EXPECT_EQ(after([](HWND page) {
                  EXPECT_TRUE(click(page, IDC_CHK_USE_AUTO_DUPLEX_UNIT));
                  EXPECT_EQ(textOf(page, IDC_CHK_DUPLEX), u"&Print On Both Sides (Manually)");
              }),
              std::pair(kLong, 1));
    // Turning the sheet changes the edge from long to short but not who turns the paper.
    EXPECT_EQ(press(IDC_RB_LANDSCAPE), std::pair(kShort, 1));
    // A visit without a click must keep both values.
    EXPECT_EQ(after([](HWND) {}), std::pair(kShort, 1));
    EXPECT_EQ(press(IDC_CHK_USE_AUTO_DUPLEX_UNIT), std::pair(kShort, 0));
    EXPECT_EQ(press(IDC_CHK_DUPLEX), std::pair(kNone, 0));
    // Once both sides are off, the unit's box must still be ticked, so that the next two-sided job
    // doesn't fall to a person unasked.
    EXPECT_EQ(after([](HWND page) { EXPECT_TRUE(isChecked(page, IDC_CHK_USE_AUTO_DUPLEX_UNIT)); }),
              std::pair(kNone, 0));
}

// Makes the choices by which each printer leaves the turning to a person. The photo printer has
// one list for it. The others need both sides ticked first and then a box that leads the paper
// past the unit. It is meant for a new sheet: on a second call the clicks would take the ticks
// away again.
void turnByHand(HWND page, std::u16string_view printer) {
    if (printer == kPhoto) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_TWO_SIDED_PRINTING, u"Manual"));
        return;
    }
    const int pastTheUnit = printer == kInk ? int{IDC_CHK_USE_AUTO_DUPLEX_UNIT} : IDC_CHK_STRAIGHT_PAPER_PATH;
    EXPECT_TRUE(click(page, IDC_CHK_DUPLEX));
    EXPECT_TRUE(click(page, pastTheUnit));
}

TEST_F(FinishingPageTest, AStackThatWasTurnedByHandReadsOnFromItsFirstPage) {
    // Five pages leave the back of the third sheet blank. That is the space at the end of the
    // first text, and the double space after the 5 in the second.
    constexpr char kPages[] = "1 2 3 4 5 ", kSheetsBackwards[] = "5  3 4 1 2", kBooklet[] = "8,1 2,7 6,3 4,5";
    // A row without a setting takes the printer as it comes. faceUp tells how its sheets land,
    // which decides how the stack is put together.
    const struct {
        const WCHAR* printer;
        const WCHAR *setting, *option;  // of the driver, beside both sides
        bool faceUp;
        const char* stack;
    } cases[] = {
        {kOffice, nullptr, nullptr, false, kPages},
        {kOffice, u"Page order", u"Back to Front", false, kSheetsBackwards},
        {kOffice, u"Sheets come out", u"Face up", true, kPages},
        {kOfficePostScript, u"Sheets come out", u"Face up", true, kPages},
        {kInk, nullptr, nullptr, true, kPages},
        {kInk, u"Page order", u"Front to back", true, kPages},
        {kPhoto, nullptr, nullptr, true, kPages},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(platform::toUtf8(one.printer) + " " + platform::toUtf8(one.option ? one.option : u""));
        PageSheet preferences(one.printer);
        // Arranges the dialog's answer anew for every print and returns the finished stack as
        // text.
        const auto stackOf = [&](int pages) {
            platform::testing::whenDialogOpens(u"Print on Both Sides Instructions",
                                               [](HWND dialog) { click(dialog, IDOK); });
            return stackTurnedByHand(preferences.print(pages), one.faceUp);
        };
        const WCHAR* const title = one.printer == kPhoto ? u"Features" : kPage;
        preferences.use(title, [&](HWND page) {
            turnByHand(page, one.printer);
            if (one.setting) EXPECT_TRUE(choose(page, one.setting, one.option));
        });
        // Where pages are to come front to back, the stack has to read on from page 1 whichever
        // way the sheets land; the driver has to choose the printing order to suit.
        EXPECT_EQ(stackOf(5), one.stack);
        preferences.use(title, [](HWND page) {
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_BOOKLET_PRINTING, u"Left Edge Binding"));
        });
        // One text serves all rows, even the one with "Back to Front": a booklet is folded as a
        // whole, so its outer sheet has to lie first whatever order was chosen.
        EXPECT_EQ(stackOf(8), kBooklet) << "its outermost sheet first";
    }
}

TEST_F(FinishingPageTest, InstructionsNameTheTrayThatTheSecondSidesComeFrom) {
    constexpr char kManualFeed[] = "insert the paper stack into Manual Feed.",
                   kSameTray[] = "into the tray that it came from.";
    // Takes the second step of the instructions from the last job record. Without a record it
    // returns an empty text, so the comparison fails and nothing is read from an empty list.
    const auto secondStep = [](const platform::PrintLog& log) {
        const auto records = log.escapesOf(escape::kJobRecord);
        return records.empty()
                   ? std::string()
                   : platform::toUtf8(englishText(records.back().block<JobRecord>().manualDuplex.step2));
    };
    // The tray named to the person and the tray set for the second side have to agree, so both are
    // kept in one row.
    const struct {
        const WCHAR* printer;
        int source;
        const char* step;
    } cases[] = {{kOffice, DMBIN_MANUAL, kManualFeed},
                 {kOfficePostScript, DMBIN_MANUAL, kManualFeed},
                 {kInk, DMBIN_MANUAL, kManualFeed},
                 {kPhoto, DMBIN_AUTO, kSameTray}};
    for (const auto& one : cases) {
        SCOPED_TRACE(platform::toUtf8(one.printer));
        PageSheet preferences(one.printer);
        preferences.use(one.printer == kPhoto ? u"Features" : kPage,
                        [&](HWND page) { turnByHand(page, one.printer); });
        platform::testing::whenDialogOpens(u"Print on Both Sides Instructions",
                                           [](HWND dialog) { click(dialog, IDOK); });
        // Two pages are the fewest that need a second side. It is printed last, so the last side
        // tells which tray it came from.
        const auto log = preferences.print(2);
        EXPECT_EQ(log.sides.back().settings().dmDefaultSource, one.source);
        EXPECT_THAT(secondStep(log), testing::HasSubstr(one.step));
    }
}

TEST_F(FinishingPageTest, StiffPaperGoesPastWhatWouldBendIt) {
    PageSheet preferences(kOffice);
    preferences.use(kPage, [](HWND page) {
        // The staple comes first, so that turning by hand and the straight path have something to
        // take away.
        EXPECT_TRUE(choose(page, u"Staple", u"One, left corner"));
        EXPECT_TRUE(click(page, IDC_CHK_DUPLEX));
        EXPECT_TRUE(click(page, IDC_CHK_STRAIGHT_PAPER_PATH));
        // The unit would bend the paper, so choosing the straight path leaves the turning to a
        // person.
        EXPECT_EQ(textOf(page, IDC_CHK_DUPLEX), u"&Print On Both Sides (Manually)");
    });
    EXPECT_EQ(preferences.option("Stapling"), "None");
    EXPECT_EQ(preferences.settings().manualTwoSided, 1);
    EXPECT_EQ(preferences.settings().straightPaperPath, 1);

    constexpr const WCHAR* kBends[][2] = {
        {u"Staple", u"One, left corner"}, {u"Fold", u"In half"}, {u"Output bin", u"Left bin"}};
    for (const auto& bends : kBends)
        preferences.use(kPage, [&](HWND page) {
            // What a person turns is neither stapled nor folded.
            if (isChecked(page, IDC_CHK_DUPLEX)) click(page, IDC_CHK_DUPLEX);
            // The round before ended with this box cleared, so it has to be ticked again for the
            // next choice to have something to end.
            if (!isChecked(page, IDC_CHK_STRAIGHT_PAPER_PATH)) click(page, IDC_CHK_STRAIGHT_PAPER_PATH);
            // Here the later choice wins: a staple, a fold or the left bin clears the straight
            // path and isn't refused because of it.
            EXPECT_TRUE(choose(page, bends[0], bends[1])) << "it stays on offer";
            EXPECT_FALSE(isChecked(page, IDC_CHK_STRAIGHT_PAPER_PATH));
        });
}

TEST_F(FinishingPageTest, WhatEndsBothSidesEndsTheWayThatOnlyTheyCanTake) {
    PageSheet preferences(kInk);
    preferences.use(kPage, [](HWND page) {
        // On this printer the straight path can be chosen only together with both sides.
        EXPECT_FALSE(isEnabled(page, IDC_CHK_STRAIGHT_PAPER_PATH));
        EXPECT_TRUE(click(page, IDC_CHK_DUPLEX));
        EXPECT_TRUE(click(page, IDC_CHK_STRAIGHT_PAPER_PATH));
        // The poster ends both sides, and with them the straight path must go as well, though
        // nobody clicked its box. A tick left on a greyed box would still reach the settings.
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PAGES_PER_SHEET, u"2 x 2 poster"));
        EXPECT_FALSE(isChecked(page, IDC_CHK_STRAIGHT_PAPER_PATH));
    });
    EXPECT_EQ(preferences.settings().straightPaperPath, 0);
}

TEST_F(FinishingPageTest, InsertedPagesLeaveNoRoomForSeveralOnASheet) {
    PageSheet preferences(kOfficePostScript);
    // Written straight into the block in the DEVMODE, as this page has no control for it. It has
    // to be there before the sheet opens.
    settingsBlockOf(preferences.devmode.get())->pageExceptions.inUse = 4;
    preferences.use(kPage, [](HWND page) {
        EXPECT_TRUE(isEnabled(page, IDC_CHK_DUPLEX));
        EXPECT_FALSE(isShown(page, IDC_BTN_CONSTRAINT_MANUAL_DUPLEX));
        EXPECT_FALSE(isEnabled(page, IDC_CBO_PAGES_PER_SHEET));
        platform::testing::answerMessageBoxes({IDOK});
        // The button beside the greyed list explains it: its message has to name the setting that
        // stands in the way.
        EXPECT_TRUE(click(page, IDC_BTN_CONSTRAINT_NUP));
        const auto told = platform::testing::takeMessageBoxes();
        ASSERT_EQ(told.size(), 1u);
        EXPECT_NE(told[0].text.find(u"\"Page Exceptions\""), std::u16string::npos);
    });
}

TEST_F(FinishingPageTest, NobodyLaysOutWhatGoesPastTheSpooler) {
    const Printer printer(kInk, PRINTER_ALL_ACCESS);
    const auto direct = printerInfo<PRINTER_INFO_2W>(printer.get());
    // With this attribute jobs go straight to the printer without being spooled. It is added to
    // those the printer has, and must be set before the sheet is made.
    direct->Attributes |= PRINTER_ATTRIBUTE_DIRECT;
    ASSERT_TRUE(SetPrinterW(printer.get(), 2, reinterpret_cast<BYTE*>(direct.get()), 0));
    PageSheet(kInk).show([](HWND sheet, HWND tree) {
        // An empty line means that the tree doesn't offer the feature: laying out several pages or
        // tiles needs a spooled job.
        for (const auto* const feature : {u"Pages per sheet", u"Print a poster", u"Poster size"})
            EXPECT_EQ(platform::testing::optionLine(tree, feature), u"");
        EXPECT_TRUE(click(sheet, IDCANCEL));
    });
}

TEST_F(FinishingPageTest, DrawingsAreOnlyTurnedAndMirrored) {
    PageSheet preferences(kWidePostScript);
    preferences.use(kPage, [](HWND page) {
        for (const int missing : {int{IDC_GB_DOC_OPTIONS}, int{IDC_CHK_DUPLEX}, int{IDC_CBO_PAGES_PER_SHEET}})
            EXPECT_FALSE(isShown(page, missing));
        for (const int turn : {IDC_CHK_ROTATED, IDC_CHK_ROTATE90, IDC_CHK_MIRROR})
            EXPECT_TRUE(click(page, turn));
    });
    // Each option spells its "on" in its own way, so the three texts differ on purpose.
    EXPECT_EQ(preferences.option("ZVOrientRotate180"), "True");
    EXPECT_EQ(preferences.option("ZVTransverse"), "On");
    EXPECT_EQ(preferences.option("ZVMirrorPrint"), "TRUE");
    // Each of the two flags is 0 or 1, so the sum is 2 when both turns were kept side by side.
    EXPECT_EQ(preferences.settings().rotate90 + preferences.settings().rotate180, 2);
}

/// The core asks about it at the end.
TEST_F(FinishingPageTest, SidesThatGiveWayAtTheEndLeaveThePagesInOrder) {
    PageSheet preferences(kInk);
    // Without turning by hand there is nothing for the two sides to fall back on when the unit
    // can't take the paper.
    EXPECT_TRUE(platform::testing::fitPrinter(kInk, u"Allow turning the paper by hand", u"No"));
    preferences.use(kPage, [](HWND page) {
        EXPECT_TRUE(choose(page, u"Print on both sides", u"Flip on long edge"));
        // Nobody chose this order; it came with the two sides.
        EXPECT_EQ(chosen(page, u"Page order"), "Back to Front");
        EXPECT_TRUE(choose(page, u"Paper type", u"Transparency"));
        // The question comes when the sheet closes, after this callback, so the answer is left
        // waiting as the last step.
        platform::testing::answerMessageBoxes({IDOK});
    });
    EXPECT_EQ(preferences.option("Duplex"), "None");
    // The order that came with the two sides has to go with them, or one-sided pages would come
    // out backwards.
    EXPECT_EQ(preferences.option("PageOrder"), "FrontToBack");
}

TEST_F(FinishingPageTest, TheTreeOffersNoSidesThatNobodyCanTurn) {
    // Opens a sheet just to see whether the tree has the line, then cancels it, so nothing is kept
    // from the visit.
    const auto isInTree = [](const WCHAR* printer, const WCHAR* line) {
        bool isShown = false;
        PageSheet(printer).show([&](HWND sheet, HWND) {
            isShown = !platform::testing::optionLine(platform::testing::showOptions(sheet), line).empty();
            EXPECT_TRUE(click(sheet, IDCANCEL));
        });
        return isShown;
    };
    for (const WCHAR* const printer : {kOffice, kOfficePostScript, kInk}) {
        // Both ways of turning the paper are taken away, the unit and the person. With one of them
        // left, two sides could still be offered.
        for (const auto& [unit, option] : {std::pair{u"Unit for printing on both sides", u"Not installed"},
                                           {u"Allow turning the paper by hand", u"No"}})
            EXPECT_TRUE(platform::testing::fitPrinter(printer, unit, option));
        for (const WCHAR* const line : {u"Print on both sides:", u"Turn the paper by hand:"})
            EXPECT_FALSE(isInTree(printer, line))
                << platform::toUtf8(printer) << ", " << platform::toUtf8(line);
    }
    EXPECT_FALSE(isInTree(u"Quorvane Breadth 600 Proof", u"Layout:")) << "which the margins decide";
}
}  // namespace
