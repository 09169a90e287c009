// Paper sizes that people named, where settings keep them: whatever is deleted, they stay those of their
// name.
#include "../page_sheet.h"
#include "printer/printer_facts.h"
#include "resources/group_controls.h"
#include "resources/page_controls.h"
#include "rules/paper/recent_papers.h"
#include "settings/user_forms.h"
#include "shortcuts/sheet_sets.h"
#include "shortcuts/shortcuts.h"
#include "spooler_query.h"

using namespace page_tests;
using platform::testing::chooseEntry;
using platform::testing::click;

namespace {
// Checks that paper sizes saved under a name keep their meaning while others are deleted around
// them: in print, in an open sheet, in shortcuts, among the recently used papers and in a
// printer's defaults. Settings hold the output paper as its place in the spooler's list of forms,
// so a deletion in front of it shifts that place. The tests save forms, choose some through the
// property sheet, delete one after another and compare what is shown, stored and printed. Forms
// saved through the one printer handle serve the other printers too, so what a round leaves behind
// meets the next.
struct OwnSizes : PageTest {
    void SetUp() override {
        PageTest::SetUp();
        printer = Printer(kOffice, PRINTER_ALL_ACCESS);
    }
    void add(std::initializer_list<const WCHAR*> names) {
        // The width grows before it is used, so the first name gets 123000 and the fifth 135000,
        // in thousandths of a millimetre. As the names differ in width, a printed width tells
        // which form was taken.
        for (LONG width = 120000; const WCHAR* const name : names)
            ASSERT_TRUE(saveUserForm(printer.get(), name, {width += 3000, 180000}, false));
    }
    /// With the settings as they were confirmed, by a program that asks nobody what became of them.
    static LONG printedWidth(const PageSheet& sheet) { return sheet.print(1).sides.at(0).paper.cx; }
    void remove(const WCHAR* name) { ASSERT_TRUE(deleteUserForm(printer.get(), name)); }
    // Numbers count from one, while the spooler's list counts from zero. The list is read anew at
    // each call, so the same number can name another form after a deletion. A number outside the
    // list, zero included, throws from at() and fails the test.
    std::string formNumbered(int number) {
        return platform::toUtf8(spoolerForms(printer.get()).at(static_cast<std::size_t>(number) - 1).name);
    }
    /// What pages are brought to, when a program hands the settings to the driver without a sheet.
    std::string outputPaper(PageSheet& sheet) {
        // A second sheet object for the same printer plays the program: the driver merges the
        // settings under test into this one's devmode, and the originals stay as they were.
        PageSheet program(sheet.name.c_str());
        std::u16string name = program.name;
        DocumentPropertiesW(nullptr, program.printer, name.data(), program.devmode.get(), sheet.devmode.get(),
                            DM_IN_BUFFER | DM_OUT_BUFFER);
        const PrivateDevmode& settings = program.settings();
        return settings.fitToPaper ? formNumbered(settings.fitPaperSize) : "their own";
    }

    // Opened on one printer with full access. The forms are saved and deleted through it,
    // whichever printer a test prints on.
    Printer printer;
};

/// The first page of the driver's that has the control; null where there is none.
HWND pageWith(HWND sheet, int control) {
    // A page's window comes into being when it is first selected, so the pages are brought to the
    // front one by one. The loop ends where the sheet has no page at that index, and a page that
    // is found stays in front.
    for (WPARAM each = 0; SendMessageW(sheet, PSM_INDEXTOPAGE, each, 0); ++each) {
        SendMessageW(sheet, PSM_SETCURSEL, each, 0);
        const HWND front = platform::testing::currentPage(sheet);
        // Pages that aren't the driver's have no page object and are passed over, even if one of
        // their controls had the same number.
        if (pageObject(front) && GetDlgItem(front, control)) return front;
    }
    return nullptr;
}
HWND resizingPage(HWND sheet) {
    return pageWith(sheet, IDC_CBO_DEST_PAPER_SIZE);
}

TEST_F(OwnSizes, ArePrintedOnByTheirNames) {
    int printers = 0;
    for (const auto& [description, name] : platform::testing::samplePrinters()) {
        SCOPED_TRACE(description);
        // The widths are Badge 123000, Bill 126000, Box 129000, Card 132000 and Flyer 135000.
        // Three forms stand before Card, to be deleted one at a time, and Flyer stands behind it
        // to take its old place.
        add({u"Badge", u"Bill", u"Box", u"Card", u"Flyer"});
        PageSheet sheet(name.c_str());
        const auto use = [&](const std::function<void(HWND page)>& act) {
            sheet.show([&](HWND window, HWND) {
                // A printer without the control for resizing is confirmed untouched; its
                // fitToPaper stays off and the round ends early below.
                if (const HWND page = resizingPage(window)) act(page);
                EXPECT_TRUE(click(window, IDOK));
            });
        };
        use([&](HWND page) {
            ++printers;
            ChangeableItems options = contextOf(*pageObject(page)).options();
            // The document is on Flyer and its output on Card, so the two papers can't be mistaken
            // for each other when one of them goes.
            EXPECT_TRUE(options.selectByName(options.findById(DMPUB_FORMNAME), u"Flyer"));
            EXPECT_TRUE(click(page, IDC_RB_PRINT_DOC_ON));
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_DEST_PAPER_SIZE, u"Card"));
            EXPECT_TRUE(contextOf(*pageObject(page)).shortcuts->saveSet(u"Cards"));
        });
        if (!sheet.settings().fitToPaper) continue;
        // Null stands for the first of the quick sets. The page is looked up again afterwards,
        // because the sheet has gone to its first page and back to show what the set brought.
        const auto chooseSet = [&](HWND page, const WCHAR* set) {
            Shortcuts& shortcuts = *contextOf(*pageObject(page)).shortcuts;
            shortcuts.choose(set ? shortcuts.setNamed(set)->set : shortcuts.quickSets().front().set);
            const HWND window = GetParent(page);
            SendMessageW(window, PSM_SETCURSEL, 0, 0);
            return resizingPage(window);
        };

        remove(u"Badge");
        // Card's old number now belongs to Flyer, so 135000 here would mean that the number was
        // followed and not the name.
        EXPECT_EQ(printedWidth(sheet), 132000);
        EXPECT_EQ(outputPaper(sheet), "Card");
        use([&](HWND page) {
            EXPECT_EQ(shown(page, IDC_CBO_DEST_PAPER_SIZE), "Card");
            page = chooseSet(page, nullptr);
            EXPECT_FALSE(isChecked(page, IDC_RB_PRINT_DOC_ON));
            page = chooseSet(page, u"Cards");
            EXPECT_EQ(shown(page, IDC_CBO_DEST_PAPER_SIZE), "Card");
            const HWND window = GetParent(page);
            Shortcuts& shortcuts = *contextOf(*pageObject(page)).shortcuts;
            // The state is noted before the deletion, so that isChanged below tells whether
            // renumbering alone counts as a choice of the person.
            shortcuts.noteChoice();
            remove(u"Bill");
            SendMessageW(window, PSM_SETCURSEL, 0, 0);
            EXPECT_EQ(shown(resizingPage(window), IDC_CBO_DEST_PAPER_SIZE), "Card");
            EXPECT_FALSE(shortcuts.isChanged());
            remove(u"Box");  // and confirm at once
        });
        // Box went after the page was last shown, so the new number must have reached the settings
        // without another look at the page.
        EXPECT_EQ(formNumbered(sheet.settings().fitPaperSize), "Card");
        EXPECT_EQ(outputPaper(sheet), "Card");

        remove(u"Card");
        // Without Card there is nothing to resize to, and the pages come out on the document's own
        // Flyer, 135000 wide.
        EXPECT_EQ(printedWidth(sheet), 135000);
        EXPECT_EQ(outputPaper(sheet), "their own");
        use([&](HWND page) {
            EXPECT_FALSE(isChecked(page, IDC_RB_PRINT_DOC_ON));
            // The shortcut was saved with Card as its output. It can still be chosen, but no
            // longer resizes.
            EXPECT_FALSE(isChecked(chooseSet(page, u"Cards"), IDC_RB_PRINT_DOC_ON));
        });
        EXPECT_FALSE(sheet.settings().fitToPaper);
        EXPECT_EQ(sheet.settings().scaleFactor, 1);
        remove(u"Flyer");
    }
    // Only the first use of each round counts, so this is the number of printers that have the
    // control. It guards against a loop that skips them and passes.
    EXPECT_EQ(printers, 7) << "all but the one that prints proofs";
}

/// An open sheet hears nothing of it.
TEST_F(OwnSizes, AreNotTakenForTheNextWhereAnotherProgramDeletesThem) {
    add({u"Card", u"Flyer"});
    PageSheet sheet(kOffice);
    sheet.show([&](HWND window, HWND) {
        const HWND page = resizingPage(window);
        EXPECT_TRUE(click(page, IDC_RB_PRINT_DOC_ON));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_DEST_PAPER_SIZE, u"Card"));
        // The deletion below happens in this very process, so the callback is taken away first.
        // The sheet then confirms a number that Flyer has inherited from Card.
        contextOf(*pageObject(page)).papersChanged = nullptr;
        remove(u"Card");
        EXPECT_TRUE(click(window, IDOK));
    });
    EXPECT_EQ(outputPaper(sheet), "their own");
}

TEST_F(OwnSizes, AreTheSameAgainBesideTheTreeOfPapers) {
    int printers = 0;
    for (const auto& [description, name] : platform::testing::samplePrinters()) {
        SCOPED_TRACE(description);
        add({u"Badge", u"Card", u"Flyer"});
        PageSheet sheet(name.c_str());
        // Recent papers are kept as places among the options of the paper size, so each is turned
        // into its name before it is compared.
        const auto recent = [](HWND page) {
            const CZVUiContext& context = contextOf(*pageObject(page));
            std::vector<std::string> names;
            for (const LONG place : recentPaperSizes(context))
                names.push_back(
                    platform::toUtf8(nameOf(*optionAt(*context.options().findById(DMPUB_FORMNAME), place))));
            return names;
        };
        const auto use = [&](const std::function<void(HWND page)>& act) {
            sheet.show([&](HWND window, HWND) {
                if (const HWND page = pageWith(window, IDC_BTN_HELP)) act(page);
                EXPECT_TRUE(click(window, IDOK));
            });
        };
        bool isKept = false;
        use([&](HWND page) {
            // Recent papers are expected only where sizes are chosen from a tree. The flag counts
            // as 1 or 0 in the comparisons below, so the other printers must show no Card at all.
            isKept = isChosenFromTree(contextOf(*pageObject(page)), DMPUB_FORMNAME);
            // A4 is chosen last, so Card is a paper used before and not the current one.
            for (const WCHAR* const paper : {u"Card", u"A4"}) EXPECT_TRUE(choose(page, u"Paper size", paper));
        });
        printers += isKept;
        remove(u"Badge");
        use([&](HWND page) {
            EXPECT_EQ(std::ranges::count(recent(page), "Card"), isKept);
            EXPECT_EQ(std::ranges::count(recent(page), "Flyer"), 0);
            remove(u"Card");
            // Flyer moves into Card's place while the sheet is open, and must not pass for a paper
            // that was used.
            EXPECT_EQ(std::ranges::count(recent(page), "Flyer"), 0);
        });
        remove(u"Flyer");
    }
    // If no printer had a tree, the rounds above would have compared only zeros.
    EXPECT_GT(printers, 0);
}

TEST_F(OwnSizes, MayBeCalledLikeAnythingInShortcuts) {
    // A devmode's form name has room for 32 characters with the closing zero, so 31 is the longest
    // that fits whole.
    const std::u16string longest(31, u'x');
    for (const WCHAR* const printerName : {kOfficePostScript, kInk, kWide}) {
        PageSheet sheet(printerName);
        // The names look like the driver's own keywords, differ from them only in case, or hold
        // signs that a text format could trip over. In the seventh, the escape takes four digits:
        // an ideographic space, then the digit 1.
        for (const std::u16string& name : std::initializer_list<std::u16string>{
                 u"B5", u"b1", u"CUSTOMSIZE", u"Form:B5", u"A4.b^c", u"Größe", u"Card \u30001", longest}) {
            SCOPED_TRACE(platform::toUtf8(printerName + (u" " + name)));
            add({name.c_str()});
            sheet.show([&](HWND window, HWND) {
                const HWND page = pageWith(window, IDC_BTN_HELP);
                CZVUiContext& context = contextOf(*pageObject(page));
                const OPTITEM* const papers = context.options().findById(DMPUB_FORMNAME);
                const auto saveOn = [&](const std::u16string& paper, const WCHAR* set) {
                    return context.options().selectByName(papers, paper) && context.shortcuts->saveSet(set);
                };
                // With the driver's paper of that keyword, where it has one.
                const std::u16string others =
                    context.options().nameOfKeyword(Feature::PaperSize, name).value_or(u"A4");
                // The own paper is saved last and stays selected, so the first set checked below
                // isn't the one in force.
                EXPECT_TRUE(saveOn(others, u"Theirs") && saveOn(name, u"Mine"));
                // Reading the sets again makes the comparisons use what was stored and not what
                // the sheet still remembers.
                context.shortcuts->readAgain();
                for (const auto& [set, other, paper] :
                     {std::tuple{u"Theirs", u"Mine", others}, {u"Mine", u"Theirs", name}}) {
                    const auto kept = [&](const WCHAR* each) -> const QuickSet& {
                        return context.shortcuts->setNamed(each)->set;
                    };
                    // In the first round the own paper is selected, in the second the driver's.
                    // Were the two names confused, the other set would already count as chosen.
                    EXPECT_FALSE(hasSet(context, kept(set)));
                    context.shortcuts->choose(kept(set));
                    EXPECT_EQ(context.options().selectedName(DMPUB_FORMNAME), paper);
                    EXPECT_TRUE(hasSet(context, kept(set)));
                }
                EXPECT_TRUE(click(window, IDOK));
            });
            remove(name.c_str());
        }
    }
}

TEST_F(OwnSizes, AreTheSameInTheShortcutsOfARenewedDriver) {
    // Two of the flyers differ only in their last digit, the 34th character. Cut to the 31 that a
    // devmode holds, both end in "of 2" and are the same, so a whole name is needed to tell them
    // apart.
    static constexpr WCHAR kFlyer[] = u"Flyer for the summer party of 2027";
    for (const WCHAR* const name : {kOfficePostScript, kPhoto, kWide}) {
        SCOPED_TRACE(platform::toUtf8(name));
        add({u"Badge", u"Bill", u"Card", u"Flyer for the summer party of 2026", kFlyer, u"Poster"});
        PageSheet sheet(name);
        const auto use = [&](const std::function<void(HWND page)>& act) {
            sheet.show([&](HWND window, HWND) {
                act(resizingPage(window));
                EXPECT_TRUE(click(window, IDOK));
            });
        };
        use([](HWND page) {
            EXPECT_TRUE(choose(page, u"Paper size", kFlyer));
            EXPECT_TRUE(click(page, IDC_RB_PRINT_DOC_ON));
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_DEST_PAPER_SIZE, u"Card"));
        });
        // The settings become everybody's defaults before the driver is renewed, so the shortcuts
        // have to take the papers over from there.
        startEverybodyWith(sheet.devmode.get(), name);
        renewDriver(name);
        const auto expectPapers = [&](std::u16string_view documents, const char* output) {
            use([&](HWND page) {
                CZVUiContext& context = contextOf(*pageObject(page));
                // Another paper and the actual size are chosen first, so both papers seen
                // afterwards were brought by the set. A null output means that pages aren't
                // resized.
                EXPECT_TRUE(choose(page, u"Paper size", u"Letter") && click(page, IDC_RB_ACTUAL_SIZE));
                context.shortcuts->choose(QuickSet(context.shortcuts->quickSets().front().set));
                page = resizingPage(GetParent(page));
                EXPECT_EQ(chosen(page, u"Paper size"), platform::toUtf8(documents));
                EXPECT_EQ(isChecked(page, IDC_RB_PRINT_DOC_ON), output != nullptr);
                if (output) EXPECT_EQ(shown(page, IDC_CBO_DEST_PAPER_SIZE), output);
            });
        };
        remove(u"Badge");
        expectPapers(kFlyer, "Card");
        remove(u"Bill");
        expectPapers(kFlyer, "Card");
        // The driver is renewed a second time after two deletions, so the papers must have been
        // carried over as they stood then.
        renewDriver(name);
        remove(u"Card");
        expectPapers(kFlyer, nullptr);
        remove(kFlyer);
        // With the document's paper gone too, the printer's own standard is left: A1 on the wide
        // one, A4 on the others. Comparing pointers is enough, as the loop takes its names from
        // the same constants.
        expectPapers(name == kWide ? u"A1" : u"A4", nullptr);
        remove(u"Poster");
    }
}

TEST_F(OwnSizes, TakeThePlaceOfBannersWhereThePrinterStartsWithThem) {
    add({u"Card"});
    PageSheet sheet(kPhoto);
    sheet.use(u"Features", [](HWND page) { EXPECT_TRUE(choose(page, u"Paper size", u"Card")); });
    startEverybodyWith(sheet.devmode.get(), kPhoto);
    renewDriver(kPhoto);
    const auto expectBehindBanner = [&](const char* paper) {
        sheet.use(u"Features", [&](HWND page) {
            // Several pages on a sheet don't go with a banner, which gives way to the paper the
            // printer starts with. One page per sheet is chosen again at the end, so the next call
            // can start with a banner.
            EXPECT_TRUE(choose(page, u"Paper size", u"A4 banner"));
            EXPECT_TRUE(choose(page, u"Pages per sheet", u"4 pages per sheet"));
            EXPECT_EQ(chosen(page, u"Paper size"), paper);
            EXPECT_TRUE(choose(page, u"Pages per sheet", u"1 page per sheet"));
        });
    };
    expectBehindBanner("Card");
    remove(u"Card");
    // Once Card is deleted, the defaults name a paper that is gone, and A4 takes its place.
    expectBehindBanner("A4");
}
}  // namespace
