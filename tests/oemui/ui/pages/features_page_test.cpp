// The one page of the simplified interface, from which a family prints.
#include "resources/features_page.h"

#include "../page_sheet.h"
#include "device/answer_cache.h"
#include "owned.h"
#include "resources/page_controls.h"
#include "standins/device/device_file.h"
#include "testing/system.h"

using namespace page_tests;
using platform::testing::chooseEntry;
using platform::testing::click;

namespace {
// Makes choices on the Features page as a user would and checks what they leave in the driver's
// options, the DEVMODE, the private settings and the printed sides. A test makes a PageSheet for a
// printer and hands use() a callback that gets the page's window; the checks outside the callback
// see what was kept once the visit ended. A PageSheet carries its state from one use() to the
// next, so the order of visits is part of a test, and a second visit shows what is read back from
// storage. The helpers choose() and chosen() reach a setting by its wording, the others a control
// by its identifier.
constexpr WCHAR kPage[] = u"Features";

using FeaturesPageTest = PageTest;

TEST_F(FeaturesPageTest, APhotoFillsItsPaper) {
    PageSheet sheet(kPhoto);
    // Nothing has been chosen yet, so there must be nothing to apply; otherwise the same check
    // after the clicks would prove nothing.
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
    // Nobody chose a size here. Borderless is stored as a paper size of its own, so the tick alone
    // turns A4 into this value.
    EXPECT_EQ(sheet.option("PaperSize"), "ZV_BORDERLESS_A4");
    EXPECT_EQ(sheet.devmode->dmOrientation, DMORIENT_LANDSCAPE);
}

/// This printer has no page for them.
TEST_F(FeaturesPageTest, InkCartridgesChosenAmongAllOptionsHold) {
    PageSheet sheet(kPhoto);
    // This goes into the printer's file before the sheet first opens, so that the value shown has
    // to come from the cache filled on the next line.
    std::ofstream(platform::deviceFile(kPhoto), std::ios::app) << "\nanswers = no\n";
    // The 4 put here is what the page must show as "Black and tri-color".
    EXPECT_TRUE(AnswerCache(Printer(kPhoto, PRINTER_ALL_ACCESS).get()).put(u"PenStatus", DWORD{4}));
    sheet.use(kPage, [](HWND page) {
        EXPECT_EQ(chosen(page, u"Ink cartridges"), "Black and tri-color") << "as the printer told";
        EXPECT_TRUE(choose(page, u"Ink cartridges", u"Photo and tri-color"));
    });
    // The cache still holds 4 at this second visit, so the user's choice has to win over what the
    // printer once told.
    sheet.use(kPage, [](HWND page) { EXPECT_EQ(chosen(page, u"Ink cartridges"), "Photo and tri-color"); });
}

TEST_F(FeaturesPageTest, OneListTurnsPaperByUnitOrByHand) {
    PageSheet sheet(kPhoto);
    // One entry of the list is stored in two options: duplex for the unit, byHand for the person.
    // Both are compared as text.
    struct Case {
        std::u16string way;
        std::string duplex, byHand;
    };
    // The order counts, as all cases share one sheet. Manual is reached from Automatic and from
    // Off, and Off follows Manual, so a flag left at "TRUE" would show. With Manual, Duplex is
    // "None", because the unit must not turn the sheet as well.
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
        // A new visit has to work the entry out from the two options again: "None" with "TRUE" is
        // Manual, "None" with "FALSE" is Off.
        sheet.use(kPage, [&](HWND page) { EXPECT_EQ(shown(page, IDC_CBO_TWO_SIDED_PRINTING), way); });
    }
    // Whoever turns it, the pages turn the same way.
    sheet.use(kPage, [](HWND page) {
        // The list stands at Automatic from the last case. Manual then sets Duplex to "None",
        // which can't hold the edge, so the tick itself must carry it: back at Automatic the
        // result is "Horizontal" and not the "Vertical" of the cases above.
        EXPECT_TRUE(click(page, IDC_CHK_FLIP_PAGES_UP));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_TWO_SIDED_PRINTING, u"Manual"));
        EXPECT_TRUE(isChecked(page, IDC_CHK_FLIP_PAGES_UP));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_TWO_SIDED_PRINTING, u"Automatic"));
    });
    EXPECT_EQ(sheet.option("Duplex"), "Horizontal");
}

/// The printer's lower margin is wider than the upper one. First sides that come out upside down for the
/// person who turns them have it below their pages all the same.
TEST_F(FeaturesPageTest, PagesLieOnTheSheetAlikeWhoeverTurnsIt) {
    PageSheet sheet(kPhoto);
    std::vector<double> tops;
    // Both rounds use the same sheet and differ in nothing but who turns the paper, so the two
    // positions can be compared.
    for (const std::u16string way : {u"Automatic", u"Manual"}) {
        sheet.use(kPage, [&](HWND page) {
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_TWO_SIDED_PRINTING, way));
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_PAGES_PER_SHEET, u"4 pages per sheet"));
        });
        // Printing by hand opens this dialog in the middle of print(), so its answer has to be
        // arranged beforehand.
        if (way == u"Manual")
            platform::testing::whenDialogOpens(u"Print on Both Sides Instructions",
                                               [](HWND dialog) { click(dialog, IDOK); });
        // Five pages at four to a side need two sides, so the paper really is turned. Page 1 lies
        // on one of them, which gives one entry in tops for each round.
        for (const auto& side : sheet.print(5).sides)
            for (const auto& page : side.pages)
                if (page.page == 1) tops.push_back(page.document.top * page.world.eM22 + page.world.eDy);
    }
    // This stops the test if a round found no page 1, as the next line reads both entries.
    ASSERT_EQ(tops.size(), 2u);
    EXPECT_NEAR(tops[0], tops[1], 2);
}

TEST_F(FeaturesPageTest, ABookletPutsOffWhatItsSheetsCantHave) {
    PageSheet sheet(kPhoto);
    sheet.use(kPage, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_TWO_SIDED_PRINTING, u"Automatic"));
        // The tick has to be there before the booklet is chosen, or there would be nothing to put
        // off and bring back.
        EXPECT_TRUE(click(page, IDC_CHK_PRESERVE_LAYOUT));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_BOOKLET_PRINTING, u"Left Edge Binding"));
        // While the booklet lasts, the box is both cleared and greyed. The page has to remember
        // the tick elsewhere, since it returns without another click as soon as the booklet is
        // off.
        EXPECT_FALSE(isChecked(page, IDC_CHK_PRESERVE_LAYOUT) || isEnabled(page, IDC_CHK_PRESERVE_LAYOUT));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_BOOKLET_PRINTING, u"Off"));
        EXPECT_TRUE(isChecked(page, IDC_CHK_PRESERVE_LAYOUT) && isEnabled(page, IDC_CHK_PRESERVE_LAYOUT));
    });
    EXPECT_EQ(sheet.option("ZVAutoDuplexScaling"), "TRUE");
}

TEST_F(FeaturesPageTest, ActualSizeEndsABooklet) {
    PageSheet sheet(kPhoto);
    sheet.use(kPage, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_TWO_SIDED_PRINTING, u"Automatic"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_BOOKLET_PRINTING, u"Left Edge Binding"));
        // The booklet sets the number of pages itself; nobody touched that list.
        EXPECT_EQ(shown(page, IDC_CBO_PAGES_PER_SHEET), "2 pages per sheet");
        EXPECT_TRUE(click(page, IDC_RB_PRINT_DOC_ON));
        EXPECT_TRUE(click(page, IDC_RB_ACTUAL_SIZE));
        // Going back to actual size undoes both things that the booklet set, the binding and its
        // two pages per sheet.
        EXPECT_EQ(shown(page, IDC_CBO_BOOKLET_PRINTING), "Off");
        EXPECT_EQ(shown(page, IDC_CBO_PAGES_PER_SHEET), "1 page per sheet");
    });
    // With two pages per sheet left over, both pages would share one side. Two sides show that the
    // count of one reached the print.
    EXPECT_EQ(sheet.print(2).sides.size(), 2u);
}

/// There is no box for pages that keep their size on other paper.
TEST_F(FeaturesPageTest, PagesAreScaledToOtherPaper) {
    PageSheet sheet(kPhoto);
    sheet.use(kPage, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PAGES_PER_SHEET, u"4 pages per sheet"));
        EXPECT_TRUE(click(page, IDC_RB_PRINT_DOC_ON));
        // Other paper and several pages on a sheet exclude each other here: the later choice wins
        // and puts the list back to one page.
        EXPECT_EQ(shown(page, IDC_CBO_PAGES_PER_SHEET), "1 page per sheet");
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_DEST_PAPER_SIZE, u"A6"));
    });
    // No click asked for scaling. Choosing other paper has to set both fields by itself.
    EXPECT_EQ(sheet.settings().fitToPaper, 1);
    EXPECT_EQ(sheet.settings().scaleToFit, 1);
}

TEST_F(FeaturesPageTest, APosterFromTheTreeGivesWayToPagesHere) {
    PageSheet sheet(kPhoto);
    sheet.use(kPage, [](HWND page) {
        EXPECT_TRUE(choose(page, u"Poster", u"2 x 2 poster"));
        // The poster is a setting of the tree, and this list has to show one page per sheet beside
        // it. The choice that follows must then switch the poster off.
        EXPECT_EQ(shown(page, IDC_CBO_PAGES_PER_SHEET), "1 page per sheet");
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PAGES_PER_SHEET, u"2 pages per sheet"));
    });
    EXPECT_EQ(sheet.option("ZVPosterPrintingOptionSUI"), "Off");
    // A 2 x 2 poster of two pages would take eight sides; two pages per sheet put both on one.
    EXPECT_EQ(sheet.print(2).sides.size(), 1u);
}

TEST_F(FeaturesPageTest, DraftsArentCorrected) {
    PageSheet sheet(kPhoto);
    sheet.use(kPage, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_IMPRAVA, u"Full"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRINT_QUALITY, u"Fast draft"));
        // A draft greys the list and shows "Off", though "Full" was chosen just before. A better
        // quality has to come first before correction can be chosen again.
        EXPECT_FALSE(isEnabled(page, IDC_CBO_IMPRAVA));
        EXPECT_EQ(shown(page, IDC_CBO_IMPRAVA), "Off");
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRINT_QUALITY, u"Normal"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_IMPRAVA, u"Full"));
    });
    // Nobody chose red-eye reduction; it follows from full correction.
    EXPECT_EQ(sheet.option("ZVRedEyeReduction"), "On") << "the description's macro";
}

TEST_F(FeaturesPageTest, PicturesWithColoursOfTheirOwnArentCorrected) {
    PageSheet(kPhoto).use(kPage, [](HWND page) {
        constexpr WCHAR kColours[] = u"Colors of the document";
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_IMPRAVA, u"Full"));
        EXPECT_TRUE(choose(page, kColours, u"Adobe RGB 1998"));
        EXPECT_FALSE(isEnabled(page, IDC_CBO_IMPRAVA));
        // A change of quality can bring correction back after a draft. It must not do so while the
        // document's own colours still rule it out.
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRINT_QUALITY, u"Best"));
        EXPECT_EQ(shown(page, IDC_CBO_IMPRAVA), "Off");
        EXPECT_TRUE(choose(page, kColours, u"Hueloom"));
        // What returns is the "Full" that the user chose, not the "Basic" that the page shows when
        // nobody has chosen.
        EXPECT_EQ(shown(page, IDC_CBO_IMPRAVA), "Full");
        EXPECT_TRUE(isEnabled(page, IDC_CBO_IMPRAVA));
    });
}

TEST_F(FeaturesPageTest, PhotosStayAsTheyAreWithoutCorrection) {
    PageSheet sheet(kPhoto);
    constexpr const char* kLevels[] = {"ZVContrast", "ZVLitheglow", "ZVSharpness", "ZVSmoothing"};
    sheet.use(kPage, [](HWND page) {
        for (const auto* const setting : {u"Contrast", u"Lighten dark places", u"Sharpness", u"Smoothing"})
            EXPECT_TRUE(choose(page, setting, u"Strong"));
    });
    // The wording "Strong" on the page is stored as "High".
    for (const char* const level : kLevels) EXPECT_EQ(sheet.option(level), "High");
    sheet.use(kPage, [](HWND page) { EXPECT_TRUE(chooseEntry(page, IDC_CBO_IMPRAVA, u"Off")); });
    // Switching correction off takes all four levels along. The value they then have is called
    // "On", the same that sharpness has beside a draft.
    for (const char* const level : kLevels) EXPECT_EQ(sheet.option(level), "On") << level;
    sheet.use(kPage, [](HWND page) { EXPECT_TRUE(choose(page, u"Contrast", u"Strong")); });
    // A visit without any choice. Opening and closing the sheet must not reset the levels again
    // because correction is still off.
    sheet.use(kPage, [](HWND) {});
    EXPECT_EQ(sheet.option("ZVContrast"), "High") << "chosen after that";
}

TEST_F(FeaturesPageTest, DiscsHaveOnePageAndNoBack) {
    PageSheet sheet(kPhoto);
    sheet.use(kPage, [](HWND page) {
        // Both sides and four pages are chosen first, so that the disc has something to take away.
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_TWO_SIDED_PRINTING, u"Automatic"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PAGES_PER_SHEET, u"4 pages per sheet"));
        EXPECT_TRUE(chooseFromTree(page, IDC_CBO_MEDIA_TYPE_IS, u"Printable"));
        for (const int list : {IDC_CBO_TWO_SIDED_PRINTING, IDC_CBO_PAGES_PER_SHEET, IDC_CBO_PAGE_ORDER})
            EXPECT_FALSE(isEnabled(page, list)) << list;
        EXPECT_TRUE(isEnabled(page, IDC_RB_PRINT_DOC_ON) && isEnabled(page, IDC_CBO_IMPRAVA));
    });
    // The lists aren't just greyed: the stored values go back to one side and one page as well, or
    // the disc would still be printed with the old ones.
    EXPECT_EQ(sheet.devmode->dmDuplex, DMDUP_SIMPLEX);
    EXPECT_EQ(sheet.settings().pagesPerSheetCode, 1);
    EXPECT_EQ(sheet.settings().mirror, 0);

    sheet.use(kPage, [](HWND page) {
        // Other paper is chosen before the transfer, so that the transfer has to move the choice
        // back to actual size by itself.
        EXPECT_TRUE(click(page, IDC_RB_PRINT_DOC_ON));
        EXPECT_TRUE(chooseFromTree(page, IDC_CBO_MEDIA_TYPE_IS, u"Transfer"));
        EXPECT_TRUE(isChecked(page, IDC_RB_ACTUAL_SIZE));
        EXPECT_FALSE(isEnabled(page, IDC_RB_PRINT_DOC_ON) || isEnabled(page, IDC_CBO_IMPRAVA));
        EXPECT_EQ(shown(page, IDC_CBO_IMPRAVA), "Off");
    });
    EXPECT_EQ(sheet.settings().mirror, 1) << "the transfer mirrors it again";

    sheet.use(kPage, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Plain paper"));
        // Correction returns with plain paper. The mirroring that the transfer brought has to go
        // again too, which the check after this visit shows.
        EXPECT_EQ(shown(page, IDC_CBO_IMPRAVA), "Basic");
        EXPECT_TRUE(isEnabled(page, IDC_CBO_TWO_SIDED_PRINTING));
    });
    EXPECT_EQ(sheet.settings().mirror, 0);
}

TEST_F(FeaturesPageTest, ADraftLeavesLaterPhotosTheirCorrection) {
    PageSheet sheet(kPhoto);
    for (const WCHAR* const quality : {u"Fast draft", u"Normal"}) {
        sheet.use(kPage, [&](HWND page) {
            // Opening the sheet with a stored draft must not count as a change, although the draft
            // holds correction off.
            EXPECT_FALSE(canApply(page));
            EXPECT_TRUE(choose(page, u"Print quality group", quality));
        });
        // The cast makes this compare the text; two pointers would compare addresses.
        const bool isCorrected = quality == std::u16string_view(u"Normal");
        // The draft gives "OFF" and sharpness "On". Normal quality, chosen in a later visit, gives
        // "BASIC" and "Low" again, so the reason for the "OFF" has to outlast the sheet.
        EXPECT_EQ(sheet.option("ZVImprava"), isCorrected ? "BASIC" : "OFF");
        EXPECT_EQ(sheet.option("ZVSharpness"), isCorrected ? "Low" : "On");
    }
    // The same round trip with colours: the first choice rules correction out, the second allows
    // it, each in a visit of its own.
    for (const WCHAR* const colours : {u"Adobe RGB 1998", u"Hueloom"})
        sheet.use(kPage, [&](HWND page) { EXPECT_TRUE(choose(page, u"Colors of the document", colours)); });
    EXPECT_EQ(sheet.option("ZVImprava"), "BASIC");
    // Now the user asks for "Off". The same way through a draft and back must leave it, so an
    // "Off" that was wished has to be told from one that a draft caused.
    sheet.use(kPage, [](HWND page) { EXPECT_TRUE(choose(page, u"Photo correction", u"Off")); });
    for (const WCHAR* const quality : {u"Fast draft", u"Normal"})
        sheet.use(kPage, [&](HWND page) { EXPECT_TRUE(choose(page, u"Print quality group", quality)); });
    EXPECT_EQ(sheet.option("ZVImprava"), "OFF") << "which somebody wished";

    // Here the tree offers it beside a draft, too.
    PageSheet ink(kInk);
    // Each choice gets its own visit, so nothing can be remembered by an open page alone.
    const auto chooseThere = [&](const WCHAR* feature, const WCHAR* option) {
        ink.use(u"Color", [&](HWND page) { EXPECT_TRUE(choose(page, feature, option)); });
    };
    chooseThere(u"Print quality", u"Fast draft");
    // Correction is already off because of the draft when the user chooses "Off". That still
    // counts as a wish and has to hold when the quality becomes "Best".
    chooseThere(u"Photo correction", u"Off");
    chooseThere(u"Print quality", u"Best");
    EXPECT_EQ(ink.option("ZVImprava"), "OFF");
}

TEST_F(FeaturesPageTest, WhoUndoesChoicesHasTheSheetThatOpened) {
    constexpr WCHAR kColours[] = u"Colors of the document", kQuality[] = u"Print quality group";
    PageSheet sheet(kPhoto);
    // This visit makes the state that the next sheet opens with. Undoing has to lead back here and
    // not to the printer's defaults.
    sheet.use(kPage, [&](HWND page) { EXPECT_TRUE(choose(page, kColours, u"Managed by the program")); });
    sheet.use(kPage, [&](HWND page) {
        EXPECT_TRUE(choose(page, kQuality, u"Best") && choose(page, kColours, u"sRGB"));
        EXPECT_TRUE(platform::testing::undoOptions(platform::testing::showOptions(GetParent(page))));
        platform::testing::showPage(GetParent(page), kPage);
        // Changes of quality after the undo must not bring back "sRGB", which was chosen and then
        // undone.
        EXPECT_TRUE(choose(page, kQuality, u"Fast normal") && choose(page, kQuality, u"Normal"));
        EXPECT_EQ(chosen(page, kColours), "Managed by the program");
        EXPECT_TRUE(choose(page, kColours, u"sRGB"));
        EXPECT_EQ(chosen(page, u"Photo correction"), "Basic");
    });
}

TEST_F(FeaturesPageTest, APaperOfOnesOwnKnowsItsQuality) {
    // Stands in for starting the colour utility: the callback runs in its place and writes to the
    // registry what the utility would have kept.
    platform::playProcesses([](const platform::StartedProcess& process) {
        EXPECT_TRUE(process.commandLine.ends_with(u"hestrel.exe\"")) << platform::toUtf8(process.commandLine);
        // What the colour utility keeps for the user.
        RegistryKey paper;
        RegCreateKeyExW(HKEY_CURRENT_USER, u"Software\\Quorvane\\AddNewPaper\\MediaList\\Paper01", 0, nullptr,
                        0, KEY_SET_VALUE, nullptr, paper.receive(), nullptr);
        // The first pair fixes the type, so text is a std::u16string and knows its length. The
        // registry wants bytes with the final zero: "Silk" takes 4 * 2 + 2 = 10.
        for (const auto& [name, text] : {std::pair{u"Name", std::u16string(u"Silk")},
                                         {u"Category", u"Photo rag"},
                                         {u"Quality", u"Best"}})
            RegSetValueExW(paper.get(), name, 0, REG_SZ, reinterpret_cast<const BYTE*>(text.c_str()),
                           static_cast<DWORD>(text.size() * 2 + 2));
        // Windows gives this exit code for a process that hasn't ended, so the utility seems to be
        // still open.
        return STILL_ACTIVE;
    });
    PageSheet sheet(kPhoto);
    sheet.use(kPage, [](HWND page) {
        // The order matters: the first entry starts the utility, the second reads the list again,
        // and then "Silk" is there to choose. Its quality comes from the registry.
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Add Custom Paper..."));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Refresh Custom Paper List"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Silk"));
        EXPECT_EQ(shown(page, IDC_CBO_PRINT_QUALITY), "Best");
    });
    EXPECT_EQ(sheet.option("MediaType"), "ZV_CUSTOM_MEDIA01");
    // Paper01 in the registry becomes ZV_CUSTOM_MEDIA01 in the option and 401 in the DEVMODE. Both
    // have to name the same paper.
    EXPECT_EQ(sheet.devmode->dmMediaType, 401u);
    sheet.use(kPage, [](HWND page) {
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_TYPE_IS), "Silk");
        EXPECT_TRUE(chooseFromTree(page, IDC_CBO_MEDIA_TYPE_IS, u"Transparency"));
        EXPECT_TRUE(chooseFromTree(page, IDC_CBO_MEDIA_TYPE_IS, u"Silk"));
    });
    EXPECT_EQ(sheet.devmode->dmMediaType, 401u);

    // The paper disappears while the stored settings still point at 401. The next visit has to
    // fall back to plain paper, and both places that hold the medium must follow it.
    RegDeleteKeyW(HKEY_CURRENT_USER, u"Software\\Quorvane\\AddNewPaper\\MediaList\\Paper01");
    sheet.use(kPage, [](HWND page) { EXPECT_EQ(shown(page, IDC_CBO_MEDIA_TYPE_IS), "Plain paper"); });
    EXPECT_EQ(sheet.settings().otherPages.media, static_cast<int>(sheet.devmode->dmMediaType));
    EXPECT_LT(sheet.devmode->dmMediaType, 401u);
}

TEST_F(FeaturesPageTest, ResolutionsAreToldBeforeAnyChoice) {
    PageSheet(kPhoto).use(kPage, [](HWND page) {
        // The message box opens inside the click, so the answer has to be waiting before it.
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
