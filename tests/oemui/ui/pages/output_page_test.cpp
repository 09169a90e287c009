// Staples, holes, folds and bins, and the dialogs behind their buttons.
#include "resources/output_page.h"
#include "../page_sheet.h"
#include "../seen_sheet.h"
#include "owned.h"
#include "printer_data.h"
#include "resources/effects_page.h"
#include "resources/group_controls.h"
#include "resources/option_dialogs.h"

using namespace page_tests;
using platform::testing::chooseEntry;
using platform::testing::click;
using platform::testing::fitPrinter;
using platform::testing::press;
using platform::testing::textOf;
using platform::testing::type;
using platform::testing::whenDialogOpens;
using testing::ElementsAre;

namespace {
constexpr WCHAR kOutput[] = u"Output";

using OutputPageTest = PageTest;

// What the lists offer depends on the units and the paper, not on choices that merely conflict.
// Such a conflict is settled when the entry is chosen, by changing the other setting.
TEST_F(OutputPageTest, ListsOfferWhatUnitsAndPaperAllow) {
    PageSheet preferences(kOffice);
    preferences.use(kOutput, [](HWND page) {
        EXPECT_THAT(entriesOf(page, IDC_CBO_BIN), ElementsAre("Automatic", "Top bin", "Left bin",
                                                              "Left bin, face up", "Stacker", "Stapler bin"))
            << "there is no mailbox";
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_BIN, u"Top bin"));
        EXPECT_THAT(
            entriesOf(page, IDC_CBO_STAPLE),
            ElementsAre("None", "One, left corner", "One, right corner", "Two, left edge", "Two, top edge"))
            << "though none of them goes with the top bin";
        // The top bin takes no staples, so choosing them raises a box. With OK the bin gives way
        // and becomes the stapler bin.
        platform::testing::answerMessageBoxes({IDOK});
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_STAPLE, u"Two, left edge"));
        EXPECT_EQ(shown(page, IDC_CBO_BIN), "Stapler bin");
        EXPECT_FALSE(isEnabled(page, IDC_CBO_FOLDSTITCH));
        // A bin chosen later wins over the staples, and a fold chosen after that wins over the
        // bin. While the fold is set, staples and holes can't be chosen at all.
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_BIN, u"Stacker"));
        EXPECT_EQ(shown(page, IDC_CBO_STAPLE), "None");
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_FOLDSTITCH, u"Z"));
        EXPECT_EQ(shown(page, IDC_CBO_BIN), "Automatic");
        EXPECT_FALSE(isEnabled(page, IDC_CBO_STAPLE) || isEnabled(page, IDC_CBO_PUNCH));
    });
    EXPECT_EQ(preferences.option("Folding"), "Z_Fold");

    // The fold is dropped on another page than the one it was chosen on, so the settings are
    // checked here before the Output page is opened again.
    preferences.use(u"Paper/Quality", [](HWND page) { EXPECT_TRUE(choose(page, u"Paper size", u"A6")); });
    EXPECT_EQ(preferences.option("Folding"), "None") << "it is too small";
    preferences.use(kOutput, [](HWND page) {
        EXPECT_THAT(entriesOf(page, IDC_CBO_STAPLE), ElementsAre("None"));
        EXPECT_THAT(entriesOf(page, IDC_CBO_FOLDSTITCH), ElementsAre("None"));
    });
}

// A paper that can't be stapled or punched switches these off only for as long as it is chosen.
// Both printers have to behave alike, though they keep the staples under different option names.
TEST_F(OutputPageTest, WhatAPaperCantHaveComesBackBehindIt) {
    for (const WCHAR* const printer : {kOffice, kOfficePostScript}) {
        PageSheet preferences(printer);
        const std::string staples = printer == kOffice ? "Stapling" : "StapleLocation";
        preferences.use(kOutput, [&](HWND page) {
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_STAPLE, u"Two, left edge"));
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_PUNCH, u"Left edge"));
            const HWND paper = platform::testing::showPage(GetParent(page), u"Paper/Quality");
            // Each entry that a key passes is chosen.
            SetFocus(GetDlgItem(paper, IDC_CBO_MEDIA_SIZE_IS));
            // Typing "a" goes through the papers that begin with it and chooses each on the way.
            // A5 and A6 take the holes away, and A3 has to bring them back although two unsuitable
            // papers came in between. The std::string makes the comparison one of characters
            // rather than of pointers.
            for (const char* const passed : {"A5", "A6", "A3"}) {
                platform::testing::type(u"a");
                EXPECT_EQ(shown(paper, IDC_CBO_MEDIA_SIZE_IS), passed);
                EXPECT_EQ(chosen(paper, u"Punch holes"), passed == std::string("A3") ? "Left edge" : "None");
            }
            for (const WCHAR* const type : {u"Card stock", u"Transparency"}) {
                EXPECT_TRUE(choose(paper, u"Paper type", type));
                EXPECT_EQ(chosen(paper, u"Staple"), "None");
            }
            // Plain paper allows both again, so the options checked below must be the ones chosen
            // at the start, not the "None" shown meanwhile.
            EXPECT_TRUE(choose(paper, u"Paper type", u"Plain"));
        });
        EXPECT_EQ(preferences.option(staples), "2left");
        EXPECT_EQ(preferences.option("Punching"), "Left");
    }
}

TEST_F(OutputPageTest, StaplesComeBackUnlessSomebodyChoseAFoldSince) {
    PageSheet preferences(kOffice);
    preferences.use(kOutput, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_STAPLE, u"Two, left edge"));
        // Three unsuitable bins in a row must not overwrite the remembered staples with the "None"
        // that the first one caused.
        for (const WCHAR* const bin : {u"Top bin", u"Left bin, face up", u"Stacker"}) {
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_BIN, bin));
            EXPECT_EQ(shown(page, IDC_CBO_STAPLE), "None");
        }
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_BIN, u"Automatic"));
        EXPECT_EQ(shown(page, IDC_CBO_STAPLE), "Two, left edge");

        // The fold is taken back at once, yet it counts as a decision of the user's. After it the
        // staples are forgotten, so the list still says "None" when no fold is left.
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_BIN, u"Stacker"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_FOLDSTITCH, u"Z"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_FOLDSTITCH, u"None"));
        EXPECT_EQ(shown(page, IDC_CBO_STAPLE), "None");
    });
}

TEST_F(OutputPageTest, AChoiceThatIsTakenBackLeavesStaplesToComeBack) {
    PageSheet preferences(kOffice);
    // The holes are chosen before the lock is written, because afterwards the user can't change
    // them. The lock then holds them at the left edge.
    preferences.use(kOutput, [](HWND page) { EXPECT_TRUE(chooseEntry(page, IDC_CBO_PUNCH, u"Left edge")); });
    const Printer printer(kOffice, PRINTER_ALL_ACCESS);
    ASSERT_TRUE(writePrinterText(printer.get(), u"KFGLockData\\Printing", u"Punching", u"Lock"));
    preferences.use(kOutput, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_STAPLE, u"Two, left edge"));
        // Card stock takes the staples away, but they are remembered for a paper that allows them.
        EXPECT_TRUE(choose(page, u"Paper type", u"Card stock"));
        platform::testing::answerMessageBoxes({IDOK, IDOK});
        // Prepunched paper conflicts with the locked holes, so the choice is undone and the paper
        // is card stock again. The result of choose() is left unchecked for that reason.
        choose(page, u"Paper type", u"Prepunched");
        EXPECT_EQ(chosen(page, u"Paper type"), "Card stock")
            << "it has holes already, but staples would be back";
        // The refused attempt must not have used up the remembered staples, so plain paper still
        // brings them back.
        EXPECT_TRUE(choose(page, u"Paper type", u"Plain"));
        EXPECT_EQ(shown(page, IDC_CBO_STAPLE), "Two, left edge");
    });
}

TEST_F(OutputPageTest, PagesAreInTheWishedOrderAgainBehindWhatLiesFaceUp) {
    PageSheet preferences(kOfficePostScript);
    preferences.use(kOutput, [](HWND page) {
        // With this order wished for, sheets lying face up change nothing that can be seen. It has
        // to survive both the bin and the card stock.
        EXPECT_TRUE(choose(page, u"Page order", u"Back to Front"));
        for (const WCHAR* const bin : {u"Left bin, face up", u"Automatic"})
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_BIN, bin));
        EXPECT_EQ(chosen(page, u"Page order"), "Back to Front");
        for (const WCHAR* const type : {u"Card stock", u"Plain"})
            EXPECT_TRUE(choose(page, u"Paper type", type));
        EXPECT_EQ(chosen(page, u"Page order"), "Back to Front");
        EXPECT_TRUE(choose(page, u"Page order", u"Front to Back"));
        // Now the wish differs from what face-up sheets need. The left bin shows "Back to Front",
        // and Automatic returns to the wished "Front to Back". The string view makes the test
        // compare characters, not addresses.
        for (const WCHAR* const bin : {u"Left bin, face up", u"Automatic"}) {
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_BIN, bin));
            EXPECT_EQ(chosen(page, u"Page order") == "Back to Front",
                      bin != std::u16string_view(u"Automatic"));
        }
    });
}

TEST_F(OutputPageTest, NothingIsStapledOnceTheStaplerIsGone) {
    for (const WCHAR* const printer : {kOffice, kOfficePostScript}) {
        PageSheet preferences(printer);
        preferences.use(kOutput, [](HWND page) {
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_STAPLE, u"Two, left edge"));
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_PUNCH, u"Left edge"));
        });
        // The accessory is removed between two uses, so the stored staples no longer suit the
        // printer. The next use() must drop them and leave the holes, which don't depend on that
        // unit.
        EXPECT_TRUE(fitPrinter(printer, u"Output accessory", u"None"));
        preferences.use(u"Paper/Quality", [](HWND page) {
            EXPECT_EQ(chosen(page, u"Staple"), "None");
            EXPECT_EQ(chosen(page, u"Punch holes"), "Left edge");
        });
        EXPECT_EQ(preferences.option(printer == kOffice ? "Stapling" : "StapleLocation"), "None");
    }
}

TEST_F(OutputPageTest, OffersWhatThePaperAllowsThatIsPrintedOn) {
    PageSheet preferences(kOffice);
    // The document is printed on another size than its own. The lists on the Output page have to
    // follow that size: A5 may be stapled here, but neither punched nor folded.
    preferences.use(u"Effects", [](HWND page) {
        ASSERT_TRUE(click(page, IDC_RB_PRINT_DOC_ON));
        ASSERT_TRUE(chooseEntry(page, IDC_CBO_DEST_PAPER_SIZE, u"A5"));
        const HWND output = platform::testing::showPage(GetParent(page), kOutput);
        EXPECT_THAT(entriesOf(output, IDC_CBO_PUNCH), ElementsAre("None"));
        EXPECT_THAT(entriesOf(output, IDC_CBO_FOLDSTITCH), ElementsAre("None"));
        EXPECT_TRUE(chooseEntry(output, IDC_CBO_STAPLE, u"Two, left edge"));
    });
    EXPECT_EQ(preferences.option("Stapling"), "2left");
    // Widths are in micrometres, so 148000 is the 148 mm of A5.
    EXPECT_EQ(preferences.print(1).sides.at(0).paper.cx, 148000);

    // Nor are there folds among all options, where a booklet maker's stand.
    EXPECT_TRUE(fitPrinter(kOffice, u"Output accessory", u"Booklet maker"));
    preferences.use(u"Effects", [](HWND page) {
        const HWND output = platform::testing::showPage(GetParent(page), kOutput);
        // Staples could rule out a fold by themselves. They are removed so that the paper size
        // alone decides below.
        EXPECT_TRUE(chooseEntry(output, IDC_CBO_STAPLE, u"None"));
        // Sets the size to print on, then tries the fold in the tree of all options and returns
        // the line as it reads afterwards. A refused fold shows up as "Fold: None".
        const auto fold = [&](std::u16string_view paper) {
            platform::testing::showPage(GetParent(page), u"Effects");
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_DEST_PAPER_SIZE, paper));
            const HWND tree = platform::testing::showOptions(GetParent(page));
            platform::testing::chooseOption(tree, u"Fold:", u"In half");
            return platform::toUtf8(platform::testing::optionLine(tree, u"Fold:"));
        };
        EXPECT_EQ(fold(u"A5"), "Fold: None");
        EXPECT_EQ(fold(u"Letter"), "Fold: In half");
    });
    // The last call of fold() left Letter chosen, and 8.5 inches are 215.9 mm.
    EXPECT_EQ(preferences.print(1).sides.at(0).paper.cx, 215900);
}

TEST_F(OutputPageTest, PaperOfATypeThatOtherPaperCantHaveIsShownAtOnce) {
    PageSheet preferences(kOffice);
    preferences.use(u"Effects", [](HWND page) {
        EXPECT_TRUE(click(page, IDC_RB_PRINT_DOC_ON));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_DEST_PAPER_SIZE, u"A4"));
        // A new document size alone leaves the size to print on at A4. The envelope type is what
        // A4 can't have, and only then does the envelope's size take its place.
        EXPECT_TRUE(choose(page, u"Paper size", u"Envelope DL"));
        EXPECT_EQ(shown(page, IDC_CBO_DEST_PAPER_SIZE), "A4");
        EXPECT_TRUE(choose(page, u"Paper type", u"Envelope"));
        EXPECT_EQ(shown(page, IDC_CBO_DEST_PAPER_SIZE), "Envelope DL");
    });
    // A DL envelope is 110 mm wide, so the print itself went to the envelope too, not just the
    // list.
    EXPECT_EQ(preferences.print(1).sides.at(0).paper.cx, 110000);
}

// Without the unit, printing on both sides means that somebody puts the sheets in again, which
// rules out staples and folds. The test arrives at that state from three directions: the unit is
// taken out, two-sided printing is chosen last, or the fold is chosen in the tree.
TEST_F(OutputPageTest, SheetsThatAPersonTurnsAreNeitherStapledNorFolded) {
    constexpr WCHAR kUnit[] = u"Unit for printing on both sides";
    for (const int list : {IDC_CBO_STAPLE, IDC_CBO_FOLDSTITCH}) {
        const std::u16string choice = list == IDC_CBO_STAPLE ? u"Two, left edge" : u"Z";
        SCOPED_TRACE(platform::toUtf8(choice));
        // True when the sheets have neither staples nor a fold, so both rounds of the loop can
        // share the checks.
        const auto isFree = [&](const PageSheet& preferences) {
            return preferences.option("Stapling") == "None" && preferences.option("Folding") == "None";
        };
        // Three answers are queued for the whole round, ahead of any of its conflicts.
        platform::testing::answerMessageBoxes({IDOK, IDOK, IDOK});
        // With the unit it is fine, until somebody takes that out.
        EXPECT_TRUE(fitPrinter(kOffice, kUnit, u"Installed"));
        PageSheet preferences(kOffice);
        preferences.use(kOutput, [&](HWND page) {
            EXPECT_TRUE(chooseEntry(page, list, choice));
            EXPECT_TRUE(click(platform::testing::showPage(GetParent(page), u"Finishing"), IDC_CHK_DUPLEX));
        });
        EXPECT_FALSE(isFree(preferences));
        EXPECT_EQ(preferences.settings().manualTwoSided, 0);
        EXPECT_TRUE(fitPrinter(kOffice, kUnit, u"Not installed"));
        // Nothing is done on the page. Opening and closing the sheet must be enough to switch to
        // turning by hand and to drop the finishing.
        preferences.use(kOutput, [](HWND) {});
        EXPECT_EQ(preferences.settings().manualTwoSided, 1);
        EXPECT_TRUE(isFree(preferences)) << "the unit was taken out";

        preferences.use(kOutput, [&](HWND page) {
            // Holes stay available, since they don't bind the sheet together; the list under test
            // is closed while sheets are turned by hand.
            EXPECT_FALSE(isEnabled(page, list));
            EXPECT_TRUE(isEnabled(page, IDC_CBO_PUNCH));
            const HWND sides = platform::testing::showPage(GetParent(page), u"Finishing");
            // Two-sided printing is on from before, so this click turns it off and the finishing
            // can be chosen. The second click turns it on again and has to remove that choice.
            EXPECT_TRUE(click(sides, IDC_CHK_DUPLEX));
            platform::testing::showPage(GetParent(page), kOutput);
            EXPECT_TRUE(chooseEntry(page, list, choice));
            platform::testing::showPage(GetParent(page), u"Finishing");
            EXPECT_TRUE(click(sides, IDC_CHK_DUPLEX));
        });
        EXPECT_EQ(preferences.settings().manualTwoSided, 1);
        EXPECT_TRUE(isFree(preferences)) << "chosen first";
    }
    EXPECT_TRUE(fitPrinter(kOffice, u"Output accessory", u"Booklet maker"));  // its folds stand in the tree
    PageSheet(kOffice).use(u"Finishing", [](HWND page) {
        EXPECT_TRUE(click(page, IDC_CHK_DUPLEX));
        const HWND tree = platform::testing::showOptions(GetParent(page));
        // The tree is another way to the same setting and must refuse the fold just as the list
        // does.
        platform::testing::chooseOption(tree, u"Fold", u"Z");
        EXPECT_EQ(platform::testing::optionLine(tree, u"Fold:"), u"Fold: None");
    });
}

TEST_F(OutputPageTest, HolesGoThroughBothSidesOfASheetThatAPersonTurns) {
    EXPECT_TRUE(fitPrinter(kOffice, u"Unit for printing on both sides", u"Not installed"));
    PageSheet preferences(kOffice);
    preferences.use(kOutput, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PUNCH, u"Left edge"));
        EXPECT_TRUE(click(platform::testing::showPage(GetParent(page), u"Finishing"), IDC_CHK_DUPLEX));
    });
    // Printing stops for these instructions until the dialog is closed, so the handler has to be
    // set before print().
    whenDialogOpens(u"Print on Both Sides Instructions", [](HWND dialog) { click(dialog, IDOK); });
    const auto log = preferences.print(4);
    std::vector<std::string> edges;  // as each side is read
    for (const auto& side : log.sides)
        edges.push_back(std::to_string(side.pages.at(0).page) +
                        (side.finishing.holes.at(0).x() < 105 ? " left" : " right"));
    EXPECT_THAT(edges, testing::UnorderedElementsAre("1 left", "2 right", "3 left", "4 right"));
}

// With the last page first, its sheets come out turned over.
TEST_F(OutputPageTest, ABookletHasItsHolesAtTheSameEdgeInEitherOrder) {
    PageSheet preferences(kOffice);
    for (const WCHAR* const order : {u"Front to Back", u"Back to Front"}) {
        preferences.use(kOutput, [&](HWND page) {
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_PUNCH, u"Right edge"));
            EXPECT_TRUE(choose(page, u"Page order", order));
            const HWND sides = platform::testing::showPage(GetParent(page), u"Finishing");
            // The settings carry over to the second round, where the box is ticked already.
            // Clicking it regardless would turn two-sided printing off.
            EXPECT_TRUE(isChecked(sides, IDC_CHK_DUPLEX) || click(sides, IDC_CHK_DUPLEX));
            EXPECT_TRUE(chooseEntry(sides, IDC_CBO_BOOKLET_PRINTING, u"Right Edge Binding"));
        });
        // Eight pages make two sheets with four sides, each named after its first page. Pages 1
        // and 7 share one sheet, 3 and 5 the other, so right on one face and left on the other is
        // the same edge. The set merges the several holes of an edge and sorts the marks, so the
        // order of printing doesn't matter.
        std::set<std::string> marks;
        for (const auto& side : preferences.print(8).sides)
            for (const std::string& mark : marksOnPaper(side))
                marks.insert(std::to_string(side.pages.at(0).page) + " " + mark);
        EXPECT_THAT(marks, testing::ElementsAre("1 hole right", "3 hole right", "5 hole left", "7 hole left"))
            << platform::toUtf8(order);
    }
}

TEST_F(OutputPageTest, ShowsWhatThePrinterIsFittedWith) {
    // What the sheet has to show for an accessory: the three lists on the Output page, and whether
    // the fold stands in the tree of all options instead.
    struct Case {
        const WCHAR* accessory;
        bool staples, folds, bins, foldsInTree;
    };
    for (const Case& fitted : {Case{u"500-sheet stapler", true, false, false, false},
                               Case{u"500-sheet stacker", false, false, true, false},
                               Case{u"Booklet maker", true, false, true, true}}) {
        SCOPED_TRACE(platform::toUtf8(fitted.accessory));
        EXPECT_TRUE(fitPrinter(kOffice, u"Output accessory", fitted.accessory));
        PageSheet preferences(kOffice);
        preferences.use(kOutput, [&](HWND page) {
            EXPECT_EQ(isShown(page, IDC_CBO_STAPLE), fitted.staples);
            EXPECT_EQ(isShown(page, IDC_CBO_FOLDSTITCH), fitted.folds);
            EXPECT_EQ(isShown(page, IDC_CBO_BIN), fitted.bins);
            const HWND tree = platform::testing::showOptions(GetParent(page));
            // An empty line means that the tree has no such option. Staples must be absent from it
            // with all three accessories, even where they can be chosen on the page.
            EXPECT_EQ(!platform::testing::optionLine(tree, u"Fold:").empty(), fitted.foldsInTree);
            EXPECT_TRUE(platform::testing::optionLine(tree, u"Staple").empty());
        });
    }
}

// An unlocked top bin offers every staple and gives way when one is chosen. A locked one can't, so
// the list must leave out what doesn't go with it. The bin is chosen before the lock is written,
// since the list is disabled afterwards.
TEST_F(OutputPageTest, ABinThatTheAdministratorChoseDoesntGiveWay) {
    PageSheet preferences(kOffice);
    preferences.use(kOutput, [](HWND page) { EXPECT_TRUE(chooseEntry(page, IDC_CBO_BIN, u"Top bin")); });
    const Printer printer(kOffice, PRINTER_ALL_ACCESS);
    ASSERT_TRUE(writePrinterText(printer.get(), u"KFGLockData\\Printing", u"OutputBin", u"Lock"));
    preferences.use(kOutput, [](HWND page) {
        EXPECT_FALSE(isEnabled(page, IDC_CBO_BIN));
        EXPECT_THAT(entriesOf(page, IDC_CBO_STAPLE), ElementsAre("None")) << "none goes with the top bin";
        // Holes go with the top bin, so they can still be chosen and the bin stays as it is.
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PUNCH, u"Left edge"));
        EXPECT_EQ(shown(page, IDC_CBO_BIN), "Top bin");
    });
}

TEST_F(OutputPageTest, ABinMayDecideWhichSideLiesUp) {
    PageSheet preferences(kOfficePostScript);
    const auto order = [&] { return preferences.settings().pageOrder; };
    preferences.use(kOutput, [](HWND page) {
        EXPECT_TRUE(isChecked(page, IDC_RB_FACEDOWN));
        // This bin settles the side by itself, so both buttons are disabled and show its answer.
        // Face up is stored as page order 1, face down as 0.
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_BIN, u"Left bin, face up"));
        EXPECT_TRUE(isChecked(page, IDC_RB_FACEUP));
        EXPECT_FALSE(isEnabled(page, IDC_RB_FACEDOWN) || isEnabled(page, IDC_RB_FACEUP));
    });
    EXPECT_EQ(order(), 1);
    preferences.use(kOutput, [](HWND page) {
        // Automatic frees the buttons again, which is needed before face down can be chosen.
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_BIN, u"Automatic"));
        EXPECT_TRUE(click(page, IDC_RB_FACEDOWN));
    });
    EXPECT_EQ(order(), 0);
    // What sends sheets elsewhere leaves that to the paper again.
    platform::testing::answerAllMessageBoxes(IDOK);
    for (const auto& [finishing, option] :
         {std::pair{u"Punch holes", u"Left edge"}, {u"Fold", u"In half"}, {u"Staple", u"One, left corner"}}) {
        preferences.use(kOutput, [&, name = finishing, wanted = option](HWND page) {
            // Every round starts with the bin that forces face up. The finishing moves the sheets
            // away from it, so face down must be ticked at once and remain after the finishing is
            // taken back.
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_BIN, u"Left bin, face up"));
            EXPECT_TRUE(choose(page, name, wanted));
            EXPECT_TRUE(isChecked(page, IDC_RB_FACEDOWN)) << platform::toUtf8(name);
            EXPECT_TRUE(choose(page, name, u"None"));
        });
        EXPECT_EQ(order(), 0) << platform::toUtf8(finishing);
    }
}

TEST_F(OutputPageTest, StiffPaperComesOutFaceUpOrNotAtAll) {
    PageSheet preferences(kOfficePostScript);
    preferences.use(u"Paper/Quality",
                    [](HWND page) { EXPECT_TRUE(choose(page, u"Paper type", u"Card stock")); });
    // Choosing the paper is enough to turn the output face up, and the page order follows to 1
    // without a visit to the Output page.
    EXPECT_EQ(preferences.option("FaceControl"), "FaceUp");
    EXPECT_EQ(preferences.settings().pageOrder, 1);
    preferences.use(kOutput, [](HWND page) {
        // Here the paper gives way to the side: with OK, card stock becomes plain paper, for the
        // other pages as well, and the page order returns to 0.
        platform::testing::answerMessageBoxes({IDOK});
        EXPECT_TRUE(click(page, IDC_RB_FACEDOWN));
    });
    EXPECT_EQ(preferences.option("MediaType"), "PLAIN");
    EXPECT_EQ(preferences.settings().otherPages.media, 1);
    EXPECT_EQ(preferences.settings().pageOrder, 0);
    preferences.use(u"Paper/Quality", [](HWND page) {
        // Going to card stock and back must restore the side too. If anything were left behind,
        // the sheet would have a change to apply.
        EXPECT_TRUE(choose(page, u"Paper type", u"Card stock"));
        EXPECT_TRUE(choose(page, u"Paper type", u"Plain"));
        EXPECT_FALSE(canApply(page));
    });
    EXPECT_EQ(preferences.option("FaceControl"), "FaceDown");

    constexpr DWORD kCardStock = 264;
    // A program may write the public field without the driver's own settings. The page has to take
    // the side from that paper when it opens, and go back to face down once plain paper is chosen.
    preferences.devmode->dmMediaType = kCardStock;  // by a program
    preferences.use(kOutput, [](HWND page) {
        EXPECT_TRUE(isChecked(page, IDC_RB_FACEUP));
        EXPECT_TRUE(choose(page, u"Paper type", u"Plain"));
        EXPECT_TRUE(isChecked(page, IDC_RB_FACEDOWN));
    });
}

TEST_F(OutputPageTest, AnImageMovesInWholeMillimetresWhateverTheUnit) {
    PageSheet preferences(kOffice);
    const auto shift = [&]() -> const ImageShiftRecord& { return preferences.settings().imageShift; };
    preferences.use(kOutput, [&](HWND page) {
        EXPECT_FALSE(isEnabled(page, IDC_BTN_IMAGE_SHIFT));
        EXPECT_TRUE(click(page, IDC_CHK_IMAGE_SHIFT));
        // The click on the button below doesn't return until the dialog is closed, so what happens
        // in it is arranged beforehand.
        whenDialogOpens(u"Image Shift", [](HWND dialog) {
            EXPECT_FALSE(isEnabled(dialog, IDC_CHK_BACK_SHIFT));
            EXPECT_TRUE(click(dialog, IDC_CHK_FRONT_SHIFT));
            // 300 is out of range and is not taken, which leaves the field empty.
            typeInto(dialog, IDC_LB_HZ_FRONT, u"300");
            EXPECT_EQ(textOf(dialog, IDC_LB_HZ_FRONT), u"");
            // A decimal comma is understood, and 11.5 is rounded to 12 whole millimetres.
            typeInto(dialog, IDC_LB_HZ_FRONT, u"11,5");
            EXPECT_TRUE(click(dialog, IDC_LB_VL_FRONT));
            type(u"-3");
            // An even number of clicks ends at the unit it began with. The value must still be 12,
            // so converting back and forth may not add up rounding errors.
            for (int i = 0; i < 4; ++i) EXPECT_TRUE(click(dialog, IDC_CHK_USE_INCHES));
            EXPECT_EQ(textOf(dialog, IDC_LB_HZ_FRONT), u"12");
            EXPECT_TRUE(click(dialog, IDC_CHK_USE_INCHES));
            // 12 mm are 0.472 inches, shown as 0.47. Converted back that is 11.94 mm, and the
            // settings must still say 12.
            EXPECT_EQ(textOf(dialog, IDC_LB_HZ_FRONT), u"0.47");
            press(VK_RETURN);
        });
        EXPECT_TRUE(click(page, IDC_BTN_IMAGE_SHIFT));
    });
    EXPECT_EQ(shift().frontOn, 1);
    EXPECT_EQ(shift().frontRight, 12);
    EXPECT_EQ(shift().frontDown, -3);
    EXPECT_EQ(shift().inInches, 0);

    preferences.use(kOutput, [](HWND page) {
        whenDialogOpens(u"Image Shift", [](HWND dialog) {
            // A stored -3 is shown with two digits. The 40 typed next is cancelled, so afterwards
            // there is nothing to apply.
            EXPECT_EQ(textOf(dialog, IDC_LB_VL_FRONT), u"-03");
            typeInto(dialog, IDC_LB_VL_FRONT, u"40");
            EXPECT_TRUE(click(dialog, IDCANCEL));
        });
        EXPECT_TRUE(click(page, IDC_BTN_IMAGE_SHIFT));
        EXPECT_FALSE(canApply(page));
        whenDialogOpens(u"Image Shift", [](HWND dialog) {
            typeInto(dialog, IDC_LB_VL_FRONT, u"5");
            EXPECT_TRUE(click(dialog, IDOK));
        });
        EXPECT_TRUE(click(page, IDC_BTN_IMAGE_SHIFT));
        EXPECT_TRUE(canApply(page));
    });
    EXPECT_EQ(shift().frontDown, 5);
}

TEST_F(OutputPageTest, TheBackFollowsTheFrontAsSeenThroughTheSheet) {
    // Expected shift of the back for a front moved 12 right and 7 down. Turned like a book, the
    // sheet reverses left and right: -12, 7. Turned upwards it reverses up and down instead: 12,
    // -7. Six pages lie across on A4 but not on Legal, which swaps the two results there.
    struct Case {
        bool pagesUp;
        const WCHAR *paper, *pages;
        int right, down;
    };
    constexpr WCHAR kOne[] = u"1 page per sheet", kSix[] = u"6 pages per sheet";  // which lie across on A4
    for (const Case& turned : {Case{false, u"A4", kOne, -12, 7}, Case{true, u"A4", kOne, 12, -7},
                               Case{false, u"A4", kSix, 12, -7}, Case{false, u"Legal", kSix, -12, 7}}) {
        PageSheet preferences(kOffice);
        preferences.use(kOutput, [&](HWND page) {
            const HWND layout = platform::testing::showPage(GetParent(page), u"Finishing");
            EXPECT_TRUE(click(layout, IDC_CHK_DUPLEX));
            if (turned.pagesUp) EXPECT_TRUE(click(layout, IDC_CHK_FLIP_PAGES_UP));
            EXPECT_TRUE(choose(layout, u"Paper size", turned.paper));
            EXPECT_TRUE(chooseEntry(layout, IDC_CBO_PAGES_PER_SHEET, turned.pages));
            platform::testing::showPage(GetParent(page), kOutput);
            EXPECT_TRUE(click(page, IDC_CHK_IMAGE_SHIFT));
            whenDialogOpens(u"Image Shift", [](HWND dialog) {
                for (const int box : {IDC_CHK_FRONT_SHIFT, IDC_CHK_BACK_SHIFT, IDC_CHK_MIRROR_FRONT})
                    EXPECT_TRUE(click(dialog, box));
                typeInto(dialog, IDC_LB_HZ_FRONT, u"12");
                typeInto(dialog, IDC_LB_VL_FRONT, u"7");
                EXPECT_TRUE(click(dialog, IDOK));
            });
            EXPECT_TRUE(click(page, IDC_BTN_IMAGE_SHIFT));
        });
        EXPECT_EQ(preferences.settings().imageShift.backRight, turned.right);
        EXPECT_EQ(preferences.settings().imageShift.backDown, turned.down);

        // Also once it is bound at the other edge, until somebody wants it elsewhere.
        preferences.use(kOutput, [](HWND page) {
            const HWND layout = platform::testing::showPage(GetParent(page), u"Finishing");
            // The click toggles the binding, so both signs of the mirrored shift change in every
            // case.
            EXPECT_TRUE(click(layout, IDC_CHK_FLIP_PAGES_UP));
            platform::testing::showPage(GetParent(page), kOutput);
            whenDialogOpens(u"Image Shift", [](HWND dialog) {
                // Typing a shift for the back ends the mirroring. The front's later 20 must
                // therefore not reach it: 5 stays, while the downward shift keeps the value it got
                // from the new binding.
                typeInto(dialog, IDC_LB_HZ_BACK, u"5");
                EXPECT_FALSE(isChecked(dialog, IDC_CHK_MIRROR_FRONT));
                typeInto(dialog, IDC_LB_HZ_FRONT, u"20");
                EXPECT_TRUE(click(dialog, IDOK));
            });
            EXPECT_TRUE(click(page, IDC_BTN_IMAGE_SHIFT));
        });
        EXPECT_EQ(preferences.settings().imageShift.mirrorFront, 0);
        EXPECT_EQ(preferences.settings().imageShift.backRight, 5);
        EXPECT_EQ(preferences.settings().imageShift.backDown, -turned.down);
    }
}

TEST_F(OutputPageTest, FoldsAreTunedInSmallSteps) {
    PageSheet preferences(kOffice);
    preferences.use(kOutput, [](HWND page) {
        EXPECT_FALSE(isEnabled(page, IDC_BTN_FOLDING_ADJUSTMENTS));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_FOLDSTITCH, u"In half"));
        whenDialogOpens(u"Folding Adjustments", [](HWND dialog) {
            // Folding in half makes a single fold, so the second field has nothing to adjust.
            EXPECT_FALSE(isEnabled(dialog, IDC_EDIT_FOLD2) || isEnabled(dialog, IDC_CHK_REVERSE_OPENING));
            EXPECT_TRUE(click(dialog, IDC_EDIT_FOLD1));
            type(u"2.75");
            // The arrow stops at the largest shift, 3.00, and a second press changes nothing.
            press(VK_UP);
            EXPECT_EQ(textOf(dialog, IDC_EDIT_FOLD1), u"3.00");
            press(VK_UP);
            EXPECT_EQ(textOf(dialog, IDC_EDIT_FOLD1), u"3.00");
            // A typed value may be too large for as long as the field has the focus. It is limited
            // when the focus leaves, so 5 becomes 3.00 with the next click.
            platform::testing::type(u"5");
            EXPECT_EQ(textOf(dialog, IDC_EDIT_FOLD1), u"5");
            EXPECT_TRUE(click(dialog, IDC_CHK_FOLD_INWARD));
            EXPECT_EQ(textOf(dialog, IDC_EDIT_FOLD1), u"3.00");
            typeInto(dialog, IDC_EDIT_FOLD1, u"-1.5");
            EXPECT_TRUE(click(dialog, IDOK));
        });
        EXPECT_TRUE(click(page, IDC_BTN_FOLDING_ADJUSTMENTS));
    });
    EXPECT_EQ(preferences.settings().foldShifts[0], -1.5F);
    EXPECT_EQ(preferences.option("FoldInward"), "TRUE");
    preferences.use(kOutput, [](HWND page) {
        whenDialogOpens(u"Folding Adjustments", [](HWND dialog) {
            EXPECT_EQ(textOf(dialog, IDC_EDIT_FOLD1), u"-1.50");
            EXPECT_TRUE(click(dialog, IDC_CHK_USE_INCHES));
            // The limit of 3 mm is 0.118 inches and shown as 0.12, which would be 3.05 mm. The
            // rounded limit has to be accepted in both directions, without being changed or
            // refused on leaving the field.
            for (const char16_t* const most : {u"0.12", u"-0.12"}) {
                typeInto(dialog, IDC_EDIT_FOLD1, most);
                press(VK_TAB);
                EXPECT_EQ(textOf(dialog, IDC_EDIT_FOLD1), most);
            }
            press(VK_ESCAPE);
        });
        EXPECT_TRUE(click(page, IDC_BTN_FOLDING_ADJUSTMENTS));
    });
}
}  // namespace
