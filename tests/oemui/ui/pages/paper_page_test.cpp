// This printer, this choice, these settings.
#include "resources/paper_page.h"
#include "../page_sheet.h"
#include "device/name_lists.h"
#include "owned.h"
#include "printer_data.h"
#include "resources/colour_page.h"
#include "resources/option_dialogs.h"
#include "resources/page_controls.h"
#include "rules/description/feature_xml.h"
#include "settings/user_forms.h"
#include "string_table.h"
#include "testing/shell.h"
#include "testing/system.h"
#include "testing/users.h"

using namespace page_tests;
using platform::testing::chooseEntry;
using platform::testing::click;
using platform::testing::press;
using platform::testing::textOf;
using platform::testing::whenDialogOpens;

namespace {

// Drives the pages for paper and quality as a person does and checks that the sheet, the stored
// settings and the printed job agree. A PageSheet keeps one printer's devmode: use opens the sheet
// at a titled page, runs the given steps and confirms, and the next use starts from the result.
// Between uses, tests change the devmode as programs do, or the printer's trays, forms and locks
// as others do. Answers to dialogs and message boxes must be lined up before the click that opens
// them, because that click returns only when they are closed.
constexpr WCHAR kPage[] = u"Paper/Quality";

using PaperPageTest = PageTest;

/// Three pages, printed: the medium and source of each sheet, in brackets when nothing is on it.
std::vector<std::string> sheets(const PageSheet& preferences) {
    // There is one entry per printed side, such as "1 from 7" for medium 1 from source 7. Covers
    // that are inserted without a page appear as "(1 from 258)".
    std::vector<std::string> sheets;
    for (const platform::PrintedSide& side : preferences.print(3).sides) {
        const std::string paper = std::to_string(side.settings().dmMediaType) + " from " +
                                  std::to_string(side.settings().dmDefaultSource);
        sheets.push_back(side.pages.empty() ? "(" + paper + ")" : paper);
    }
    return sheets;
}

struct Choice {
    const WCHAR *feature, *option;
};
void chooseForPages(HWND page, const WCHAR* pages, Choice choice) {
    // A click turns a check box over, so it is clicked only while it is off. That allows several
    // calls in a row for different pages of one document.
    if (!isChecked(page, IDC_CHK_MEDIA_PAPER_DIFF)) EXPECT_TRUE(click(page, IDC_CHK_MEDIA_PAPER_DIFF));
    EXPECT_TRUE(chooseEntry(page, IDC_LB_MEDIA_PAPER_OPTIONS, pages));
    // The box is shown only for covers, which have paper of their own once it is ticked. The
    // first, other and last pages don't need it.
    if (isShown(page, IDC_CHK_MEDIA_BACK_COVER) && !isChecked(page, IDC_CHK_MEDIA_BACK_COVER))
        EXPECT_TRUE(click(page, IDC_CHK_MEDIA_BACK_COVER));
    EXPECT_TRUE(choose(page, choice.feature, choice.option)) << platform::toUtf8(choice.option);
}

void printWithBlackInk(HWND page) {
    const HWND colour = platform::testing::showPage(GetParent(page), u"Color");
    // Grayscale comes first, as black ink alone is one of its kinds. The paper page is brought
    // back at the end, so the caller's window is in front again.
    EXPECT_TRUE(click(colour, IDC_CHK_GRAYSCALE) && click(colour, IDC_RB_BLACKONLY));
    platform::testing::showPage(GetParent(page), kPage);
}

TEST_F(PaperPageTest, SizeSourceAndTypeReachTheJob) {
    PageSheet preferences(kOffice);
    preferences.use(kPage, [](HWND page) {
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SIZE_IS), "A4");
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"Letter"));
        EXPECT_EQ(textOf(page, IDC_STA_MEDIA_SIZE_DIMENSIONS), u"8.5 × 11 inches");
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SOURCE_IS, u"Tray 2"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Letterhead"));
        EXPECT_TRUE(click(page, IDC_CHK_THRIFTMODE));
        // The line with the dimensions is itself a control: a click changes between inches and
        // millimetres, and Alt+X does the same from the keyboard.
        EXPECT_TRUE(click(page, IDC_STA_MEDIA_SIZE_DIMENSIONS));
        EXPECT_EQ(textOf(page, IDC_STA_MEDIA_SIZE_DIMENSIONS), u"216 × 279 mm");
        platform::testing::press('X', {.alt = true});
        EXPECT_EQ(textOf(page, IDC_STA_MEDIA_SIZE_DIMENSIONS), u"8.5 × 11 inches");
        platform::testing::press(VK_SPACE);
    });
    EXPECT_EQ(preferences.devmode->dmPaperSize, DMPAPER_LETTER);
    EXPECT_EQ(preferences.devmode->dmMediaType, 258u);
    const PrivateDevmode& settings = preferences.settings();
    EXPECT_EQ(settings.otherPages.media, 258);
    // The public devmode and the driver's private part both hold medium and source. They have to
    // agree, since programs read the one and the driver's single pages build on the other.
    EXPECT_EQ(settings.otherPages.source, preferences.devmode->dmDefaultSource);
    EXPECT_EQ(settings.startPage, 832);

    preferences.use(kPage, [](HWND page) {
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SIZE_IS), "Letter");
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SOURCE_IS), "Tray 2");
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_TYPE_IS), "Letterhead");
        EXPECT_TRUE(isChecked(page, IDC_CHK_THRIFTMODE));
    });
}

TEST_F(PaperPageTest, BoxesWaitForWhatTheyNeed) {
    PageSheet preferences(u"Quorvane Inkline J350");
    preferences.use(kPage, [](HWND page) {
        // Gloss needs photo paper, and toner or ink is saved only below the best quality. A box
        // that loses its ground is both cleared and disabled.
        EXPECT_FALSE(isEnabled(page, IDC_CHK_GLOSS)) << "on plain paper";
        EXPECT_TRUE(choose(page, u"Paper type", u"Premium photo paper"));
        EXPECT_TRUE(click(page, IDC_CHK_GLOSS));
        EXPECT_TRUE(click(page, IDC_CHK_THRIFTMODE));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRINT_QUALITY, u"Best"));
        EXPECT_FALSE(isEnabled(page, IDC_CHK_THRIFTMODE)) << "at best quality";
        EXPECT_FALSE(isChecked(page, IDC_CHK_THRIFTMODE));
    });
    EXPECT_EQ(preferences.option("PrintFinish"), "Glossy");
    preferences.use(kPage, [](HWND page) {
        EXPECT_TRUE(choose(page, u"Paper type", u"Plain paper"));
        EXPECT_FALSE(isChecked(page, IDC_CHK_GLOSS));
        // Saving paper on the roll makes sense only for a roll. Manual Feed takes the tick away,
        // and it has to be set again after the source has gone back.
        EXPECT_TRUE(click(page, IDC_CHK_SAVE_ROLL_PAPER));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SOURCE_IS, u"Manual Feed"));
        EXPECT_FALSE(isChecked(page, IDC_CHK_SAVE_ROLL_PAPER));
        EXPECT_FALSE(isEnabled(page, IDC_CHK_DISABLE_AUTO_CUTTER)) << "sheets aren't cut";
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SOURCE_IS, u"Automatically Select"));
        EXPECT_TRUE(click(page, IDC_CHK_SAVE_ROLL_PAPER));
        EXPECT_TRUE(choose(page, u"Print on both sides", u"Flip on long edge"));
        EXPECT_FALSE(isChecked(page, IDC_CHK_SAVE_ROLL_PAPER)) << "a sheet has two sides of one length";
        EXPECT_FALSE(isEnabled(page, IDC_CHK_SAVE_ROLL_PAPER));
    });
}

TEST_F(PaperPageTest, ASizeThatAProgramMeasuredStays) {
    PageSheet preferences(kOffice);
    // The program gives its size in tenths of a millimetre: 1500 by 2500 is shown as 150 × 250 mm.
    // The three field bits are needed for the size and both measures to count.
    preferences.devmode->dmFields |= DM_PAPERSIZE | DM_PAPERWIDTH | DM_PAPERLENGTH;
    preferences.devmode->dmPaperSize = DMPAPER_USER;
    preferences.devmode->dmPaperWidth = 1500;
    preferences.devmode->dmPaperLength = 2500;
    preferences.use(kPage, [](HWND page) {
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SIZE_IS), "Custom");
        EXPECT_TRUE(click(page, IDC_STA_MEDIA_SIZE_DIMENSIONS));
        EXPECT_EQ(textOf(page, IDC_STA_MEDIA_SIZE_DIMENSIONS), u"150 × 250 mm");
    });
    EXPECT_EQ(preferences.settings().paperLength, 2500);
    const auto printed = preferences.print(1);
    ASSERT_EQ(printed.sides.size(), 1u);
    // Printed paper is measured in thousandths of a millimetre, so the 2500 tenths become 250000.
    EXPECT_EQ(printed.sides[0].paper.cy, 250000);
    // Nobody can enter such a size here.
    preferences.use(kPage, [](HWND page) {
        // The entry exists only while such a size is in force. Choosing A4 removes it, so there is
        // no way back to it through the list.
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"A4"));
        EXPECT_FALSE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"Custom"));
    });
    PageSheet(kOfficePostScript).use(kPage, [](HWND page) {
        EXPECT_FALSE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"PostScript Custom Page Size"));
    });
}

TEST_F(PaperPageTest, PaperComesFromWhereItFits) {
    PageSheet preferences(kOffice);
    preferences.use(kPage, [](HWND page) {
        EXPECT_FALSE(chooseEntry(page, IDC_CBO_MEDIA_SOURCE_IS, u"Tray 5")) << "it isn't installed";
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SOURCE_IS, u"Tray 2"));
        // With the papers kept apart, the size still holds for the whole document. That is why no
        // sheet, not even the first, may go on asking for Tray 2.
        EXPECT_TRUE(click(page, IDC_CHK_MEDIA_PAPER_DIFF));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"Japanese Postcard"));  // too small for trays
    });
    // Medium 1 from source 7 is plain paper chosen automatically; Tray 2 would have been 258.
    EXPECT_THAT(sheets(preferences), testing::Each("1 from 7"));
    PageSheet(kOffice).use(kPage, [](HWND page) {
        EXPECT_TRUE(choose(page, u"Paper type", u"Envelope"));
        EXPECT_FALSE(chooseEntry(page, IDC_CBO_MEDIA_SOURCE_IS, u"Tray 2")) << "for envelopes";
        EXPECT_TRUE(choose(page, u"Paper type", u"Plain"));
        EXPECT_TRUE(choose(page, u"Paper source", u"Tray 2"));
        EXPECT_TRUE(click(page, IDC_CHK_MEDIA_PAPER_DIFF));
        platform::testing::answerMessageBoxes({IDOK});
        // Here only the first page would become an envelope, while its size stays A4. The message
        // is answered and the choice is taken back, so type and tray are still those from before.
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Envelope"));  // of the first page, in A4
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_TYPE_IS), "Plain");
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SOURCE_IS), "Tray 2");
    });
    PageSheet(kInk).use(kPage, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SOURCE_IS, u"Tray 2"));
        // The dialog's steps are set up first, as choosing "More..." doesn't return before the
        // dialog is closed. The inch sizes have to be on view for the typed "4x6" to find its
        // entry.
        whenDialogOpens(u"Size is:", [](HWND dialog) {
            EXPECT_TRUE(click(dialog, IDC_RB_ENGLISH));
            SetFocus(GetDlgItem(dialog, IDC_TREE_PAPERSIZE_POPUP));
            platform::testing::type(u"4x6");
            press(VK_RETURN);
        });
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"More..."));
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SIZE_IS), "4x6 in.");
        // The tray can't hold the new size, so the source falls back to the automatic one and the
        // tray leaves the list.
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SOURCE_IS), "Automatically Select");
        EXPECT_FALSE(chooseEntry(page, IDC_CBO_MEDIA_SOURCE_IS, u"Tray 2"));
    });
}

TEST_F(PaperPageTest, NothingComesFromATrayThatIsntThere) {
    constexpr short kAutomatic = 7, kTray2 = 258, kTray5 = 261;
    PageSheet preferences(kOffice);
    // The tray is written straight into the devmode and printed without a sheet, as a program
    // would do. So it is printing itself that has to turn away a tray that isn't there.
    const auto sourceAskingFor = [&](short tray) {
        preferences.devmode->dmDefaultSource = tray;
        return preferences.print(1).sides.at(0).settings().dmDefaultSource;
    };
    EXPECT_EQ(sourceAskingFor(kTray5), kAutomatic) << "it isn't installed";
    EXPECT_EQ(sourceAskingFor(kTray2), kTray2);
    // This changes the printer's equipment and not the document. The devmode goes on asking for
    // Tray 2, which works again once the tray is fitted with A4.
    EXPECT_TRUE(platform::testing::fitPrinter(kOffice, u"Tray 2", u"Not available"));
    EXPECT_EQ(sourceAskingFor(kTray2), kAutomatic) << "it is switched off";
    preferences.use(kPage, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SOURCE_IS, u"Tray 1"));
        EXPECT_FALSE(chooseEntry(page, IDC_CBO_MEDIA_SOURCE_IS, u"Tray 2"));
    });
    EXPECT_TRUE(platform::testing::fitPrinter(kOffice, u"Tray 2", u"A4"));
    EXPECT_EQ(sourceAskingFor(kTray2), kTray2);
    // Single pages have trays of their own.
    preferences.use(kPage, [](HWND page) {
        chooseForPages(page, u"First Page", {u"Paper source", u"Tray 3"});
    });
    EXPECT_TRUE(platform::testing::fitPrinter(kOffice, u"Additional trays", u"None"));
    // Opening the sheet may replace the missing tray, but that isn't a choice of the person, so
    // there must be nothing to apply.
    preferences.use(kPage, [](HWND page) { EXPECT_FALSE(canApply(page)) << "nobody chose anything"; });
    // Only the first page lost its tray and comes from the automatic source. The others keep Tray
    // 2, which isn't one of the additional trays.
    EXPECT_THAT(sheets(preferences), testing::ElementsAre("1 from 7", "1 from 258", "1 from 258"));
}

/// Whether it shows the preferences first or not.
TEST_F(PaperPageTest, AProgramsPaperIsThatOfThePagesBetweenTheFirstAndTheLast) {
    constexpr short kTray1 = 257;
    for (const WCHAR* const printer : {kOffice, kInk}) {
        SCOPED_TRACE(platform::toUtf8(printer));
        PageSheet preferences(printer);
        preferences.use(kPage, [](HWND page) {
            chooseForPages(page, u"First Page", {u"Paper source", u"Tray 2"});
        });
        // The public fields are changed behind the driver's back, while the private part still
        // holds the old paper of the other pages.
        preferences.devmode->dmDefaultSource = kTray1;
        preferences.devmode->dmMediaType = 258;
        // The first page keeps its own Tray 2 and the last its own automatic source. Only the page
        // between them follows the program, with medium 258 from Tray 1.
        const auto isAsked = testing::ElementsAre("1 from 258", "258 from 257", "1 from 7");
        EXPECT_THAT(sheets(preferences), isAsked);
        // Opening and confirming the sheet without a choice must lead to the same sheets as
        // printing at once.
        preferences.use(kPage, [](HWND) {});
        EXPECT_THAT(sheets(preferences), isAsked);
    }
}

/// Without the trays for it, A3 is printed smaller. That ends with A3.
TEST_F(PaperPageTest, OnlyPaperThatIsTooLargeIsBroughtToOther) {
    PageSheet preferences(kOffice);
    EXPECT_TRUE(platform::testing::fitPrinter(kOffice, u"Additional trays", u"None"));
    // The sizes are chosen in turn within one opening of the sheet, so that the last one shows
    // whether anything is left over from the A3 before it.
    const auto choosePapers = [&](std::initializer_list<const WCHAR*> papers) {
        preferences.use(kPage, [&](HWND page) {
            for (const WCHAR* const paper : papers)
                EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, paper));
        });
    };
    const auto printedLength = [&] { return preferences.print(1).sides.at(0).paper.cy; };
    choosePapers({u"A3", u"A5"});
    // A5 fits as it is. Its length of 210000 shows that the smaller output paper for A3 was given
    // up with A3.
    EXPECT_EQ(printedLength(), 210000);
    choosePapers({u"A3", u"Tabloid"});
    // Tabloid is too large as well, but is brought to Letter, 279400 long, and not to the A4 that
    // served for A3.
    EXPECT_EQ(printedLength(), 279400) << "on Letter";
    choosePapers({u"A3"});
    EXPECT_EQ(printedLength(), 297000);

    // A program says nothing of the paper: it gets what everybody does.
    startEverybodyWith(preferences.devmode.get(), kOffice);
    DEVMODEW& devmode = *preferences.devmode.get();
    // Only the number of copies counts as said, and with dmDriverExtra at zero the devmode carries
    // no private part. Everything else has to come from the defaults set above, which are A3
    // brought to A4: 297000.
    devmode.dmFields = DM_COPIES;
    devmode.dmDriverExtra = devmode.dmPaperSize = devmode.dmPaperWidth = devmode.dmPaperLength = 0;
    EXPECT_EQ(printedLength(), 297000);
    const auto askDriver = [&] {
        std::u16string name = preferences.name;
        // The input is a copy, since the driver writes its answer over the very devmode that is
        // being asked about.
        platform::drivercore::DevmodeBlock in = preferences.devmode;
        DocumentPropertiesW(nullptr, preferences.printer, name.data(), preferences.devmode.get(), in.get(),
                            DM_IN_BUFFER | DM_OUT_BUFFER);
    };
    askDriver();
    EXPECT_EQ(printedLength(), 297000);
    // One that knows its document's size asks for it.
    devmode.dmPaperSize = DMPAPER_LETTER;
    askDriver();
    // The wish for Letter ends the A3 of the defaults together with its resizing, so the paper is
    // 279400 long.
    EXPECT_EQ(printedLength(), 279400);
}

TEST_F(PaperPageTest, WhatTheUnitCantTurnIsTurnedByHand) {
    PageSheet preferences(kOffice);
    for (const auto& [paper, byHand] : {std::pair{u"Japanese Postcard", true}, {u"A4", false}}) {
        preferences.use(kPage, [&, name = paper, isFirst = byHand](HWND page) {
            // Both sides are asked for only in the first round. The second changes nothing but the
            // paper, which shows that the unit takes over again by itself.
            if (isFirst) EXPECT_TRUE(choose(page, u"Print on both sides", u"Flip on long edge"));
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, name));
        });
        EXPECT_EQ(preferences.settings().manualTwoSided, byHand);
        // When a person turns the sheets, the device is told to print single sides, and only the
        // private settings know of the second one. With A4, the unit does the work and the public
        // field says so.
        EXPECT_EQ(preferences.devmode->dmDuplex, byHand ? DMDUP_SIMPLEX : DMDUP_VERTICAL);
    }
}

/// Only rolls can be left uncut. The page doesn't offer it for sheets, but others may choose it.
TEST_F(PaperPageTest, WhatGivesWayAtTheEndGivesWayInPrintToo) {
    PageSheet preferences(kInk);
    preferences.use(kPage, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SOURCE_IS, u"Manual Feed"));
        EXPECT_TRUE(click(page, IDC_CHK_MEDIA_PAPER_DIFF));
        // The option is set past the page, which leaves a conflict between uncut paper and fed
        // sheets. It is settled on confirming, so the answer to that message is lined up here.
        contextOf(*pageObject(page)).options().select(Feature::DisableAutoCutter, 1);
        platform::testing::answerMessageBoxes({IDOK});
    });
    // The source is what gives way. The private copy for the other pages has to follow, or those
    // pages would still ask for the manual feed in print.
    EXPECT_EQ(preferences.option("InputBin"), "AUTO");
    EXPECT_EQ(preferences.settings().otherPages.source, preferences.devmode->dmDefaultSource);
}

TEST_F(PaperPageTest, BorderlessIsAPaperOfItsOwn) {
    PageSheet preferences(kInk);
    const auto isOn = [](HWND page) { return isChecked(page, IDC_CHECK_BORDERLESS_PHOTO); };
    // Borderless isn't a flag beside the size: ticking the box exchanges the paper for another
    // number. The old number is kept to see that unticking leads back to exactly that paper.
    short bordered = preferences.devmode->dmPaperSize;
    preferences.use(kPage, [&](HWND page) {
        EXPECT_FALSE(isOn(page));
        EXPECT_TRUE(click(page, IDC_CHECK_BORDERLESS_PHOTO));
        EXPECT_TRUE(isOn(page));
        EXPECT_TRUE(isEnabled(page, IDC_CHECK_BORDERLESS_AUTOFIT));
    });
    EXPECT_NE(preferences.devmode->dmPaperSize, bordered);
    preferences.use(kPage, [&](HWND page) {
        EXPECT_TRUE(isOn(page));
        EXPECT_TRUE(click(page, IDC_CHECK_BORDERLESS_PHOTO));
        EXPECT_FALSE(isOn(page));
    });
    EXPECT_EQ(preferences.devmode->dmPaperSize, bordered);
}

TEST_F(PaperPageTest, DotsFollowFromTheQualityInAnyOrder) {
    PageSheet preferences(kInk);
    preferences.use(kPage, [](HWND page) {
        // Going to images and back must leave the resolution of text untouched.
        EXPECT_TRUE(click(page, IDC_RB_IMAGES) && click(page, IDC_RB_DRAWING_TEXT));
        EXPECT_EQ(chosen(page, u"Resolution"), "600 dpi");
        EXPECT_TRUE(click(page, IDC_CHK_MAX_DETAILS));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRINT_QUALITY, u"Best"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRINT_QUALITY, u"Normal"));
        // Maximum detail has to outlast a change of the quality: Normal alone means 600 dpi, with
        // the box ticked 1200. After it is unticked, the stored resolution must be 600 again.
        EXPECT_EQ(chosen(page, u"Resolution"), "1200 dpi");
        EXPECT_TRUE(click(page, IDC_CHK_MAX_DETAILS));
    });
    EXPECT_EQ(preferences.option("Resolution"), "600dpi");
}

TEST_F(PaperPageTest, AWordOfAProgramBringsTheWholeQuality) {
    // A program can name a quality with one of the standard words instead of a number of dots.
    // Each must bring the page's quality and the matching resolution along.
    constexpr struct {
        short word;
        const char *quality, *resolution;
    } kWords[] = {{DMRES_HIGH, "Best", "1200dpi"}, {DMRES_DRAFT, "Fast draft", "300dpi"}};
    for (const WCHAR* const printer : {kInk, kOffice})
        for (const auto& asked : kWords) {
            PageSheet preferences(printer);
            preferences.devmode->dmPrintQuality = asked.word;
            // Without a vertical resolution, the word is the only thing that the devmode says
            // about quality.
            preferences.devmode->dmYResolution = 0;
            preferences.use(kPage, [&](HWND page) {
                EXPECT_EQ(shown(page, IDC_CBO_PRINT_QUALITY), asked.quality) << platform::toUtf8(printer);
            });
            EXPECT_EQ(preferences.option("Resolution"), asked.resolution);
            // It counts once.
            preferences.use(
                kPage, [](HWND page) { EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRINT_QUALITY, u"Normal")); });
            // A later choice of the person must win. If the program's word were still in the
            // settings, this opening would show its quality again.
            preferences.use(kPage,
                            [](HWND page) { EXPECT_EQ(shown(page, IDC_CBO_PRINT_QUALITY), "Normal"); });
        }
    for (const WCHAR* const printer : {kWide, kWidePostScript}) {
        PageSheet preferences(printer);
        preferences.devmode->dmPrintQuality = DMRES_HIGH;
        preferences.devmode->dmYResolution = 0;
        // Nobody touches the page. Opening and confirming is enough to bring the quality, the
        // standard quality and the resolution in line with the word.
        preferences.use(kPage, [](HWND) {});
        EXPECT_EQ(preferences.option("PrintQuality"), "Best") << platform::toUtf8(printer);
        EXPECT_EQ(preferences.option("StandardPrintQuality"), "Best") << platform::toUtf8(printer);
        EXPECT_EQ(preferences.option("Resolution"), "1200dpi") << platform::toUtf8(printer);
    }
}

/// What the page says is what is printed, whichever was chosen first.
TEST_F(PaperPageTest, QualityAndPaperAgreeInAnyOrder) {
    // The choices are made in the order given. The group and the resolution are what the page must
    // show after the last one.
    struct Case {
        const WCHAR* printer;
        std::vector<std::pair<const WCHAR*, const WCHAR*>> choices;
        const char *group, *resolution;
    };
    constexpr WCHAR kQuality[] = u"Print quality group", kType[] = u"Paper type";
    // Boxes may come up in some rows and not in others, so they are answered without counting.
    platform::testing::answerAllMessageBoxes(IDOK);  // of the most dots
    // Quality and paper yield to each other in both directions. Maximum dpi on photo paper drops
    // to Best when the paper becomes plain, and a fast draft rises to Normal on photo paper, while
    // a brochure leaves a draft alone at 300 dpi.
    for (const Case& each : std::vector<Case>{
             {kInk,
              {{kType, u"Premium photo paper"}, {kQuality, u"Maximum dpi"}, {kType, u"Plain paper"}},
              "Best",
              "1200 dpi"},
             {kInk, {{kQuality, u"Fast draft"}, {kType, u"Premium photo paper"}}, "Normal", "600 dpi"},
             {kPhoto, {{kQuality, u"Fast draft"}, {kType, u"Premium photo paper"}}, "Normal", "600 dpi"},
             {kInk, {{kQuality, u"Fast draft"}, {kType, u"Brochure"}}, "Fast draft", "300 dpi"},
             {kInk, {{kQuality, u"Best"}, {kType, u"Brochure"}}, "Best", "1200 dpi"},
             {kInk, {{u"Maximum detail", u"On"}, {kQuality, u"Fast draft"}}, "Fast draft", "300 dpi"},
             {kInk, {{kType, u"Brochure"}, {kQuality, u"Best"}}, "Best", "1200 dpi"},
             {kOffice, {{u"Print quality", u"Best"}, {u"Print quality", u"Fast draft"}}, "", "300 dpi"}}) {
        PageSheet preferences(each.printer);
        // The photo printer has its paper and quality on a page with another title.
        preferences.use(each.printer == kPhoto ? u"Features" : kPage, [&](HWND page) {
            for (const auto& [feature, option] : each.choices)
                EXPECT_TRUE(choose(page, feature, option)) << platform::toUtf8(option);
            EXPECT_EQ(chosen(page, kQuality), each.group);
            EXPECT_EQ(chosen(page, u"Resolution"), each.resolution);
        });
    }
    PageSheet(kInk).use(kPage, [&](HWND page) {
        // A quality that the paper can't have isn't offered at all. It would be there for the
        // photo paper chosen next, but "Fast normal" stays out even then.
        EXPECT_FALSE(chooseEntry(page, IDC_CBO_PRINT_QUALITY, u"Maximum dpi")) << "on plain paper";
        EXPECT_TRUE(choose(page, kType, u"Premium photo paper"));
        EXPECT_FALSE(choose(page, u"Print quality group", u"Fast normal")) << "on any page";
    });
    PageSheet(kWide).use(kPage, [&](HWND page) {
        SetFocus(GetDlgItem(page, IDC_SLIDER_PQ_SETTINGS));
        // One step to the left of Normal is Fast. The glossy paper lifts it to Normal again, and
        // the same key must then be unable to push it below.
        press(VK_LEFT);
        EXPECT_EQ(chosen(page, u"Standard quality"), "Fast");
        EXPECT_TRUE(choose(page, kType, u"Glossy photo paper"));
        EXPECT_EQ(chosen(page, u"Standard quality"), "Normal");
        SetFocus(GetDlgItem(page, IDC_SLIDER_PQ_SETTINGS));
        press(VK_LEFT);
        EXPECT_EQ(chosen(page, u"Standard quality"), "Normal") << "this paper needs its time";
    });
}

TEST_F(PaperPageTest, AQualityThatGaveWayAtTheEndIsShownAndPrinted) {
    PageSheet preferences(kInk);
    preferences.use(kPage, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRINT_QUALITY, u"Fast draft"));
        EXPECT_TRUE(choose(page, u"Print quietly", u"On"));
        // Quiet printing and a fast draft don't go together, which comes up only on confirming.
        // The answer is therefore prepared as the last step on the page.
        platform::testing::answerMessageBoxes({IDOK});
    });
    EXPECT_EQ(preferences.option("PrintQuality"), "Normal");
    EXPECT_EQ(preferences.option("Resolution"), "600dpi");
    // The quality that replaced the draft has to be found on the page as well, not only in the
    // stored options.
    preferences.use(kPage, [](HWND page) { EXPECT_EQ(shown(page, IDC_CBO_PRINT_QUALITY), "Normal"); });
}

/// The tree has single qualities, pages have groups of them.
TEST_F(PaperPageTest, AQualityChosenInTheTreeIsThatOfThePage) {
    PageSheet preferences(kInk);
    preferences.use(kPage, [](HWND page) {
        EXPECT_TRUE(choose(page, u"Paper type", u"Premium photo paper"));
        struct Case {
            const WCHAR* quality;
            const char *group, *resolution;
        };
        // The third row has a quality whose name isn't that of its group: 4800 x 1200 dpi in the
        // tree is Maximum dpi on the page. The photo paper chosen before makes it possible.
        for (const Case& each : {Case{u"Best", "Best", "1200 dpi"}, Case{u"Normal", "Normal", "600 dpi"},
                                 Case{u"4800 x 1200 dpi", "Maximum dpi", "1200 dpi"}}) {
            platform::testing::answerAllMessageBoxes(IDOK);
            // The tree is fetched anew in each round, because the round ends back on the paper
            // page.
            const HWND tree = platform::testing::showOptions(GetParent(page));
            EXPECT_TRUE(platform::testing::chooseOption(tree, u"Print quality", each.quality));
            platform::testing::showPage(GetParent(page), kPage);
            EXPECT_EQ(shown(page, IDC_CBO_PRINT_QUALITY), each.group);
            EXPECT_EQ(chosen(page, u"Resolution"), each.resolution);
        }
        // Three qualities were chosen and the boxes were collected over all the rounds, so this
        // also says that Best and Normal raised none.
        EXPECT_EQ(platform::testing::takeMessageBoxes().size(), 1u) << "of the most dots";
    });
    EXPECT_EQ(preferences.option("PrintQuality"), "4800x1200");
}

TEST_F(PaperPageTest, SizesGoByTheirNamesInAnyLanguage) {
    constexpr LANGID kGerman = 0x0407, kEnglish = 0x0409;
    PageSheet preferences(kInk);
    platform::useSystem({.userInterfaceLanguage = kGerman});
    preferences.use(u"Papier/Qualität", [](HWND page) {
        EXPECT_TRUE(chooseFromTree(page, IDC_CBO_MEDIA_SIZE_IS, u"Japanische Postkarte"));
    });
    // The name goes into the devmode in English, although it was chosen in German, so that the
    // settings mean the same paper to a person with another language.
    EXPECT_EQ(std::u16string(preferences.devmode->dmFormName), u"Japanese Postcard");

    // A program names a paper as the printer's list does, and keeps that with its document.
    const auto expectShown = [&](const WCHAR* title, const char* paper) {
        PageSheet document(kInk);
        copyText(document.devmode->dmFormName, u"A4 randlos");
        // The other field bits are dropped, so that the size in the fresh devmode can't answer in
        // place of the name.
        document.devmode->dmFields = DM_FORMNAME;
        document.use(title, [&](HWND page) { EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SIZE_IS), paper); });
    };
    expectShown(u"Papier/Qualität", "A4 randlos");
    platform::useSystem({.userInterfaceLanguage = kEnglish});
    expectShown(kPage, "A4 borderless");
}

TEST_F(PaperPageTest, TreesHoldWhatTheListsLeaveOut) {
    PageSheet preferences(kInk);
    // Gives back the steps for a dialog to be opened later, so the arguments are captured by
    // value. A unit of zero means the tree of types, which has no choice between inches and
    // millimetres.
    const auto typeIntoTree = [](const WCHAR* name, int unit) {
        return [=](HWND dialog) {
            if (unit) EXPECT_TRUE(click(dialog, unit));
            SetFocus(GetDlgItem(dialog, unit ? IDC_TREE_PAPERSIZE_POPUP : IDC_TREE_MEDIATYPE_POPUP));
            platform::testing::type(name);
            press(VK_RETURN);
        };
    };
    preferences.use(kPage, [&](HWND page) {
        EXPECT_FALSE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"Tabloid"));
        whenDialogOpens(u"Size is:", typeIntoTree(u"Tab", IDC_RB_ENGLISH));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"More..."));
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SIZE_IS), "Tabloid");
        // Leaving the tree with Escape must bring the old type back into the list and not leave
        // "More..." standing there.
        whenDialogOpens(u"Type is:", [](HWND) { press(VK_ESCAPE); });
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"More..."));
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_TYPE_IS), "Plain paper");
        // The first letters are enough: "Br" leads to the brochure paper, as "Tab" above led to
        // Tabloid.
        whenDialogOpens(u"Type is:", typeIntoTree(u"Br", 0));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"More..."));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"A4"));
    });
    EXPECT_EQ(preferences.devmode->dmPaperSize, DMPAPER_A4);
    preferences.use(kPage, [&](HWND page) {
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_TYPE_IS), "Brochure and flyer paper");
        // At the start of the test this very choice failed. The list has taken Tabloid in because
        // it was picked from the tree, though A4 was chosen after it.
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"Tabloid")) << "it was used lately";
    });
    EXPECT_EQ(preferences.devmode->dmPaperSize, DMPAPER_TABLOID);
}

TEST_F(PaperPageTest, ThePagesGetTheTypeWhoseWholeNameWasChosen) {
    // The printer's own types are put into the cache as if the device had named them. One name is
    // the beginning of another and one occurs twice, so neither a part of a name nor the name
    // alone is enough to find a type.
    AnswerCache(Printer(kOffice, PRINTER_ALL_ACCESS).get())
        .put(kUserMedia, std::vector<std::u16string>{u"Satin paper of 240 grams",
                                                     u"Satin paper of 240 grams, matte", u"Menu", u"Menu"});
    PageSheet preferences(kOffice);
    preferences.use(kPage, [](HWND page) {
        chooseForPages(page, u"First Page", {u"Paper type", u"Satin paper of 240 grams, matte"});
        chooseForPages(page, u"Last Page", {u"Paper type", u"Satin paper of 240 grams"});
    });
    // The four types are numbered from 266 in their order. The matte one is 267 and the one
    // without the addition 266, so neither was taken for the other.
    EXPECT_THAT(sheets(preferences), testing::ElementsAre("267 from 7", "1 from 7", "266 from 7"));
    preferences.use(kPage, [](HWND page) {
        chooseForPages(page, u"First Page", {u"Paper type", u"Menu"});
        SetFocus(GetDlgItem(page, IDC_CBO_MEDIA_TYPE_IS));
        // The list is at the first Menu, 268. One step down reaches the second, which looks the
        // same but has to arrive as 269.
        press(VK_DOWN);
    });
    EXPECT_THAT(sheets(preferences), testing::ElementsAre("269 from 7", "1 from 7", "266 from 7"));
}

/// As the colour utility does when a person makes and deletes papers there.
void listPapers(std::initializer_list<std::u16string> names) {
    const Printer opened(kWide, PRINTER_ALL_ACCESS);
    const HANDLE printer = opened.get();
    constexpr WCHAR kList[] = u"PrinterDriverData\\PaperList";
    int count = 0;
    for (const std::u16string& name : names) {
        // The entries are numbered from one: Paper1, Paper2 and so on under the list's key.
        const std::u16string key = formatText(u"%s\\Paper%d", {kList, ++count});
        EXPECT_TRUE(writePrinterText(printer, key.c_str(), u"OriginalPaperId", u"4000"));
        EXPECT_TRUE(writePrinterText(printer, key.c_str(), u"Name", name));
    }
    // The count is written after the entries, so that by then each paper it speaks of is there.
    EXPECT_TRUE(writePrinterNumber(printer, kList, u"PaperCount", static_cast<DWORD>(names.size())));
}

TEST_F(PaperPageTest, APaperMadeInTheColourUtilityCanBeChosenAtOnce) {
    PageSheet preferences(kWide);
    // No program is really started. The handler checks the command line and answers that the
    // process is still running, as the utility would be while a person works in it.
    platform::playProcesses([&](const platform::StartedProcess& process) {
        EXPECT_TRUE(
            process.commandLine.ends_with(u"hestrel.exe\" \"Quorvane Breadth 1100\" \"en-US\" \"add_paper\""))
            << platform::toUtf8(process.commandLine);
        return STILL_ACTIVE;
    });
    preferences.use(kPage, [&](HWND page) {
        EXPECT_FALSE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Refresh Custom Paper List"));
        // Declining the note must not start the utility, and agreeing starts it once. In both
        // cases the entry is only a command, so the list has to return to the type that was
        // chosen.
        for (const int answer : {IDCANCEL, IDOK}) {
            whenDialogOpens(u"Add Custom Paper", [=](HWND note) { EXPECT_TRUE(click(note, answer)); });
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Add Custom Paper..."));
            EXPECT_EQ(platform::startedProcesses().size(), answer == IDOK ? 1u : 0u);
            EXPECT_EQ(shown(page, IDC_CBO_MEDIA_TYPE_IS), "Plain paper");
        }
        // Refreshing finds nothing yet, as no paper has been written. The entry must therefore
        // stay, or the paper that follows couldn't be fetched.
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Refresh Custom Paper List")) << "too early";
        listPapers({u"Old sailcloth"});
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Refresh Custom Paper List"));
        // With the new paper read, there is nothing left to refresh and the entry is gone.
        EXPECT_FALSE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Refresh Custom Paper List"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Old sailcloth"));
    });
    EXPECT_EQ(preferences.devmode->dmMediaType, 266u);
    // The new type has to be in the private settings as well as in the public field, under the
    // same number.
    EXPECT_EQ(settingsBlockOf(preferences.devmode.get())->otherPages.media, 266);
    preferences.use(kPage, [&](HWND page) {
        // Going from the new paper to one of the driver's and back shows that both are found by
        // their names in the tree.
        for (const char* const paper : {"Old sailcloth", "Satin photo paper", "Old sailcloth"}) {
            whenDialogOpens(u"Type is:", [&](HWND) {
                platform::testing::type(platform::toUtf16(paper));
                press(VK_RETURN);
            });
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"More..."));
            EXPECT_EQ(shown(page, IDC_CBO_MEDIA_TYPE_IS), paper);
        }
    });
}

TEST_F(PaperPageTest, HelpIsThereForWhatCantBeChangedNow) {
    PageSheet preferences(kInk);
    preferences.use(kPage, [&](HWND page) {
        const HWND fit = GetDlgItem(page, IDC_CHECK_BORDERLESS_AUTOFIT);
        EXPECT_FALSE(IsWindowEnabled(fit));
        POINT inIt{5, 5};
        // A disabled window gets no mouse input; it goes to the window behind it. So the point is
        // converted to the page, and the page has to find out which control lies under it.
        MapWindowPoints(fit, page, &inIt, 1);
        EXPECT_TRUE(platform::testing::clickAt(page, inIt.x, inIt.y, platform::testing::MouseButton::Right));
        const auto asked = platform::testing::helpRequests();
        ASSERT_EQ(asked.size(), 1u);
        EXPECT_THAT(asked[0].topics,
                    testing::ElementsAre(std::pair(DWORD{IDC_CHECK_BORDERLESS_AUTOFIT}, DWORD{15305})));
    });
}

TEST_F(PaperPageTest, OwnSizesAreMadeChosenChangedAndDeleted) {
    // Prepares the next opening of the dialog, so it has to be called before each click that opens
    // it. The width is in inches here, as the text on the page shows later.
    const auto saveCard = [](const WCHAR* width) {
        platform::testing::whenDialogOpens(u"Custom Paper Size", [=](HWND dialog) {
            for (const auto& [field, text] :
                 {std::pair{IDC_TXT_PAPER_NAME, u"Card"}, {IDC_TXT_WIDTH, width}}) {
                EXPECT_TRUE(click(dialog, field));
                // The fields may hold the values of the last time. Selecting the whole text first
                // makes the typing replace it instead of adding to it.
                platform::testing::press('A', {.control = true});
                platform::testing::type(text);
            }
            EXPECT_TRUE(click(dialog, IDOK));
        });
    };
    PageSheet preferences(kInk);
    preferences.use(kPage, [&](HWND page) {
        saveCard(u"5");
        EXPECT_TRUE(click(page, IDC_BTN_CUSTOM));
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SIZE_IS), "Card");
        // Saving under the same name with another width changes the size that exists. The width is
        // now 6 inches, and the length is still the 11.69 that the dialog began with.
        saveCard(u"6");
        EXPECT_TRUE(click(page, IDC_BTN_CUSTOM));
        EXPECT_EQ(textOf(page, IDC_STA_MEDIA_SIZE_DIMENSIONS), u"6 × 11.69 inches");
        platform::testing::whenDialogOpens(u"Custom Paper Size", [](HWND dialog) {
            // The printer's own papers can't be overwritten, and capital letters make no
            // difference: neither "tabloid" nor "4X6 in." can be confirmed.
            for (const WCHAR* const printers : {u"tabloid", u"4X6 in."}) {
                typeInto(dialog, IDC_TXT_PAPER_NAME, printers);
                EXPECT_FALSE(isEnabled(dialog, IDOK)) << platform::toUtf8(printers);
            }
            EXPECT_TRUE(click(dialog, IDCANCEL));
        });
        EXPECT_TRUE(click(page, IDC_BTN_CUSTOM));
    });
    EXPECT_EQ(std::u16string_view(preferences.devmode->dmFormName), u"Card");
    // Six inches are 1524 tenths of a millimetre.
    EXPECT_EQ(preferences.devmode->dmPaperWidth, 1524);

    // Somebody changes it meanwhile.
    ASSERT_TRUE(saveUserForm(Printer(kOffice, PRINTER_ALL_ACCESS).get(), u"Card", {140000, 250000}, false));
    // The devmode still says 1524, but the form of that name is now 140000 wide, and the name
    // decides.
    EXPECT_EQ(preferences.print(1).sides.at(0).paper.cx, 140000);
    preferences.use(kPage, [](HWND page) { EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SIZE_IS), "Card"); });
    // Opening and confirming the sheet brings the old measure in the devmode up to date: 140000
    // thousandths are 1400 tenths.
    EXPECT_EQ(preferences.devmode->dmPaperWidth, 1400);
    preferences.use(kPage, [&](HWND page) {
        platform::testing::whenDialogOpens(u"Custom Paper Size", [](HWND dialog) {
            platform::testing::answerMessageBoxes({IDOK});
            // For a name that is already saved, this button deletes the size, after a question
            // that is answered in advance. The paper in use is gone then, and the page returns to
            // A4.
            EXPECT_TRUE(click(dialog, IDC_BTN_SAVE));
            EXPECT_TRUE(click(dialog, IDOK));
        });
        EXPECT_TRUE(click(page, IDC_BTN_CUSTOM));
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SIZE_IS), "A4");
    });

    // Wide printers have an entry for it behind their papers.
    PageSheet wide(kWide);
    // This one is saved as borderless. The wide printer's dialog changes its width below without a
    // question about borders, so that property must come through the change.
    ASSERT_TRUE(saveUserForm(Printer(kInk, PRINTER_ALL_ACCESS).get(), u"Card", {140000, 250000}, true));
    wide.use(kPage, [&](HWND page) {
        platform::testing::whenDialogOpens(u"Custom Paper Size",
                                           [](HWND dialog) { EXPECT_TRUE(click(dialog, IDCANCEL)); });
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"Custom"));
        // "Custom" is a command among the papers. Cancelling its dialog must bring back the paper
        // that was chosen before.
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SIZE_IS), "A1");
        saveCard(u"20");
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"Custom"));
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SIZE_IS), "Card");
    });
    EXPECT_TRUE(isBorderlessForm(u"Card")) << "this printer doesn't ask";

    // Whoever may not delete it is told so.
    platform::testing::signIn(platform::testing::plainUser());
    wide.use(kPage, [&](HWND page) {
        platform::testing::whenDialogOpens(u"Custom Paper Size", [](HWND dialog) {
            // Two answers are needed: one for the question whether to delete, and one for the
            // warning that it wasn't allowed. The second has steps of its own, so that its picture
            // can be kept.
            platform::testing::answerMessageBoxes({IDOK});
            platform::testing::whenDialogOpens(u"Printing preferences", [](HWND warning) {
                platform::testing::keepPicture(warning, "warning");
                EXPECT_TRUE(click(warning, IDOK));
            });
            EXPECT_TRUE(click(dialog, IDC_BTN_SAVE));
            EXPECT_TRUE(click(dialog, IDCANCEL));
        });
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"Custom"));
        // The deletion failed, so the size is still there and still chosen.
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SIZE_IS), "Card");
    });
}

/// The driver serves them with the paper whose size only programs can tell.
TEST_F(PaperPageTest, OwnSizesStayOfferedWhenAnotherPaperIsChosen) {
    ASSERT_TRUE(saveUserForm(Printer(kInk, PRINTER_ALL_ACCESS).get(), u"Flyer", {130000, 200000}, false));
    // The photo printer has paper and resizing on one page, the others on two.
    struct Case {
        const WCHAR *printer, *paperPage, *resizingPage;
    };
    for (const Case& test : {Case{kOffice, kPage, u"Effects"}, Case{kOfficePostScript, kPage, u"Effects"},
                             Case{kInk, kPage, u"Effects"}, Case{kPhoto, u"Features", u"Features"}}) {
        SCOPED_TRACE(platform::toUtf8(test.printer));
        PageSheet preferences(test.printer);
        preferences.use(test.paperPage, [&](HWND page) {
            EXPECT_TRUE(choose(page, u"Paper size", u"Flyer"));
            // The list has to offer the own size again after A4 was chosen, and the round ends on
            // A4, so that Flyer isn't the document's paper when it becomes the output paper.
            for (const WCHAR* const paper : {u"A4", u"Flyer", u"A4"})
                EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, paper));
            const HWND resizing = platform::testing::showPage(GetParent(page), test.resizingPage);
            EXPECT_TRUE(click(resizing, IDC_RB_PRINT_DOC_ON));
            EXPECT_TRUE(chooseEntry(resizing, IDC_CBO_DEST_PAPER_SIZE, u"Flyer"));
        });
        // The pages are A4 and the printed paper is 130000 wide, which is Flyer.
        EXPECT_EQ(preferences.print(1).sides.at(0).paper.cx, 130000);
    }
}

TEST_F(PaperPageTest, OwnSizesThatTheUnitCantTurnStayWithAPerson) {
    // 200 by 440 mm is longer than what the unit for two sides can turn.
    ASSERT_TRUE(saveUserForm(Printer(kInk, PRINTER_ALL_ACCESS).get(), u"Scroll", {200000, 440000}, false));
    for (const WCHAR* const printer : {kInk, kPhoto}) {
        SCOPED_TRACE(platform::toUtf8(printer));
        const bool hasList = printer == kPhoto;
        PageSheet preferences(printer);
        preferences.use(hasList ? u"Features" : kPage, [&](HWND page) {
            EXPECT_TRUE(choose(page, u"Paper size", u"Scroll"));
            const HWND sides = hasList ? page : platform::testing::showPage(GetParent(page), u"Finishing");
            // The photo printer names the way of turning in a list; the other printer says it in
            // the label of the check box.
            const auto isByHand = [&] {
                return hasList ? shown(sides, IDC_CBO_TWO_SIDED_PRINTING) == "Manual"
                               : textOf(sides, IDC_CHK_DUPLEX) == u"&Print On Both Sides (Manually)";
            };
            // Automatic turning is asked for on purpose, or the box is ticked, and manual turning
            // must be what comes out.
            EXPECT_TRUE(hasList ? chooseEntry(sides, IDC_CBO_TWO_SIDED_PRINTING, u"Automatic")
                                : click(sides, IDC_CHK_DUPLEX));
            EXPECT_TRUE(isByHand());
            // Each of the next choices works out the two sides anew. None of them may hand the
            // long sheet to the unit.
            EXPECT_TRUE(click(sides, IDC_CHK_FLIP_PAGES_UP));
            EXPECT_TRUE(isByHand()) << "flipped up";
            EXPECT_TRUE(chooseEntry(sides, IDC_CBO_PAGES_PER_SHEET, u"2 pages per sheet"));
            EXPECT_TRUE(isByHand()) << "two pages";
            EXPECT_TRUE(click(sides, IDC_RB_LANDSCAPE));
            EXPECT_TRUE(isByHand()) << "landscape";
            if (!hasList) EXPECT_FALSE(isEnabled(sides, IDC_CHK_USE_AUTO_DUPLEX_UNIT));
        });
        // The device gets single sides, and only the private settings know that a person turns the
        // sheets.
        EXPECT_EQ(preferences.devmode->dmDuplex, DMDUP_SIMPLEX);
        EXPECT_EQ(preferences.settings().manualTwoSided, 1);
    }
}

TEST_F(PaperPageTest, OwnSizesArePrintedToTheirEdgesWhereTheirMakerWantsIt) {
    const Printer printer(kInk, PRINTER_ALL_ACCESS);
    for (const bool borderless : {true, false}) {
        // The form is saved again under the same name in the second round, so only the wish for
        // borders differs.
        ASSERT_TRUE(saveUserForm(printer.get(), u"Card", {120000, 200000}, borderless));
        PageSheet preferences(kInk);
        preferences.use(kPage, [](HWND page) { EXPECT_TRUE(choose(page, u"Paper size", u"Card")); });
        const platform::PrintedSide side = preferences.print(1).sides.at(0);
        // The right edge of the printed document is turned from dots into thousandths of a
        // millimetre, 25400 to the inch.
        const LONG printed = side.pages.at(0).document.right * 25400 / side.dotsPerInch.cx;
        // With borders, 3180 is lost on each side: 120000 - 6360 = 113640. The tolerance of 100
        // allows for rounding to whole dots, one of which is about 42 at 600 dpi.
        EXPECT_NEAR(printed, borderless ? 120000 : 120000 - 2 * 3180, 100);
    }
}

TEST_F(PaperPageTest, LoadedPaperIsMarkedInEveryLanguage) {
    struct Language {
        LANGID id;
        const WCHAR* page;
        const char* loaded;
    };
    for (const Language& each :
         {Language{0x0409, kPage, "Bright white bond (loaded on printer)"},
          Language{0x0407, u"Papier/Qualität", "Hochweißes Papier (im Drucker eingelegt)"},
          Language{0x040D, u"נייר/איכות", "נייר לבן בוהק (טעון במדפסת)"}}) {
        // The language is set before the sheet object is made, as page titles, paper names and the
        // mark for loaded paper depend on it.
        platform::useSystem({.userInterfaceLanguage = each.id});
        PageSheet(kWide).use(each.page, [&](HWND page) {
            EXPECT_THAT(entriesOf(page, IDC_CBO_MEDIA_TYPE_IS), testing::Contains(each.loaded));
            // The device's words for the maker's papers are those of the options.
            constexpr float kFirstOfMaker = 5;
            const CZVUiContext& sheet = contextOf(*pageObject(page));
            const OPTITEM& types = *sheet.options().findById(DMPUB_MEDIATYPE);
            // The device's description names the types by text entries. Each is looked up in the
            // current language and must match an option word for word, or loaded paper couldn't be
            // recognised in that language.
            for (const BidiOption& type : CZVFeatureXml::bidiOptions(sheet.description->rollTypes.first()))
                if (type.value >= kFirstOfMaker)
                    EXPECT_TRUE(
                        optionNamed(types, findTextIn(sheet.texts.get(), type.text, each.id).value_or(u"")))
                        << type.text;
        });
    }
}

TEST_F(PaperPageTest, WidePrintersTurnTheSheetAndWeighSpeedAgainstQuality) {
    PageSheet preferences(kWide);
    preferences.use(kPage, [](HWND page) {
        // The loaded type is chosen under its marked name, then two others. The last one, plain
        // paper, is the one that the following checks rest on.
        for (const WCHAR* const type :
             {u"Bright white bond (loaded on printer)", u"Coated paper", u"Plain paper"})
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, type)) << platform::toUtf8(type);
        EXPECT_TRUE(click(page, IDC_RB_LANDSCAPE));
        EXPECT_EQ(textOf(page, IDC_STA_ROLL_INFO),
                  u"Roll 1: Quorvane Bright white bond, 36 inches\nRoll 2: Quorvane Photo satin, 24 "
                  u"inches\n");
        EXPECT_EQ(textOf(page, IDC_STA_RENDER), u": 600 dpi");
        SetFocus(GetDlgItem(page, IDC_SLIDER_PQ_SETTINGS));
        // The ends of the slider are the fastest and the best quality. Both lines of text and the
        // option behind them have to follow at once; the slider is left at the best, which the end
        // of the test finds stored.
        for (const auto& [key, dots] : {std::pair{VK_HOME, u"300 dpi"}, std::pair{VK_END, u"1200 dpi"}}) {
            platform::testing::press(key);
            for (const int line : {IDC_STA_RENDER, IDC_COLOR_INPUT})
                EXPECT_EQ(textOf(page, line), std::u16string(u": ") + dots);
            EXPECT_EQ(chosen(page, u"Resolution"), platform::toUtf8(dots));
        }
        // With single qualities to choose from, the slider has no say and is disabled.
        EXPECT_TRUE(click(page, IDC_RB_CUSTOM_OPTIONS));
        EXPECT_FALSE(isEnabled(page, IDC_SLIDER_PQ_SETTINGS));
        // Small papers have a choice of layouts, large ones of wide margins.
        EXPECT_FALSE(isShown(page, IDC_BTN_MARGINS));
        EXPECT_TRUE(isShown(page, IDC_CHK_EXTENDED_MARGINS));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"A3"));
        EXPECT_FALSE(isShown(page, IDC_CHK_EXTENDED_MARGINS));
        for (const int button : {IDC_BTN_PAPERMEDIA_PQ_SETTINGS, IDC_BTN_MARGINS}) {
            // The two buttons open dialogs with different titles, so the window is known by its
            // build: it has an owner and a Cancel button, but not the page's button for margins.
            whenDialogOpens(
                [&](HWND window) {
                    return GetWindow(window, GW_OWNER) && GetDlgItem(window, IDCANCEL) &&
                           !GetDlgItem(window, IDC_BTN_MARGINS);
                },
                [](HWND dialog) {
                    // Only one of the two dialogs has this line. The resolution in it is the one
                    // that the slider was left at.
                    if (GetDlgItem(dialog, IDC_PQ_STATIC_RENDER_DPI))
                        EXPECT_EQ(textOf(dialog, IDC_PQ_STATIC_RENDER_DPI), u"Render dpi: 1200 dpi");
                    EXPECT_TRUE(click(dialog, IDCANCEL));
                });
            EXPECT_TRUE(click(page, button));
        }
    });
    EXPECT_EQ(preferences.devmode->dmOrientation, DMORIENT_LANDSCAPE);
    EXPECT_EQ(preferences.option("PrintQuality"), "Best");
}

TEST_F(PaperPageTest, ChoicesBehindAButtonCanBeApplied) {
    PageSheet preferences(kWide);
    preferences.use(kPage, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"A3"));
        // A3 is needed for the button to be there. Applying it first makes the settings after it
        // the state that the dialog's choices are compared with.
        EXPECT_TRUE(click(GetParent(page), platform::testing::kApplyButton));
        EXPECT_FALSE(canApply(page));
        for (const bool clip : {true, false}) {
            whenDialogOpens(u"Layout And Margins options", [=](HWND dialog) {
                EXPECT_TRUE(click(dialog, clip ? IDC_RB_CLIP : IDC_RB_STANDARD));
                EXPECT_TRUE(click(dialog, IDOK));
            });
            EXPECT_TRUE(click(page, IDC_BTN_MARGINS));
            // Clipping differs from what was applied and can be applied; going back to the
            // standard layout undoes the difference, so there is nothing left to do.
            EXPECT_EQ(canApply(page), clip);
        }
    });
}

TEST_F(PaperPageTest, PaperOffARollIsAsLongAsItsOwnerSays) {
    ASSERT_TRUE(saveUserForm(Printer(kWide, PRINTER_ALL_ACCESS).get(), u"Facade", {750000, 5000000}, false));
    PageSheet preferences(kWide);
    preferences.use(kPage, [](HWND page) {
        EXPECT_TRUE(choose(page, u"Paper size", u"Facade"));
        // The size is 750 by 5000 mm: 750000 / 25400 = 29.53 inches and 5000000 / 25400 = 196.85
        // inches. The preview must not shorten it.
        EXPECT_EQ(textOf(page, IDC_PREVIEW_DIMENSIONS), u"Printed on: 29.53 × 196.85 inches");
    });
    EXPECT_EQ(preferences.print(1).sides.at(0).paper.cy, 5000000);
}

TEST_F(PaperPageTest, MarginsThatAnotherPaperDoesntOfferGoWithTheOldOne) {
    // This local helper is used in place of the general one of that name. With no buttons it only
    // changes the paper and leaves the dialog closed.
    const auto choose = [](HWND page, const WCHAR* paper, std::vector<int> buttons) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, paper));
        if (buttons.empty()) return;
        whenDialogOpens(u"Layout And Margins options", [=](HWND dialog) {
            for (const int button : buttons) EXPECT_TRUE(click(dialog, button));
            EXPECT_TRUE(click(dialog, IDOK));
        });
        EXPECT_TRUE(click(page, IDC_BTN_MARGINS));
    };
    PageSheet preferences(kWide);
    const auto options = [&] {
        return preferences.option("ZVPrintWithMargins") + " " + preferences.option("ZVMarginType");
    };
    preferences.use(kPage, [&](HWND page) {
        // On the large paper that the printer begins with, margins aren't to be had, and a line
        // for them in the tree would be a way round that.
        const HWND tree = platform::testing::showOptions(GetParent(page));
        EXPECT_TRUE(platform::testing::optionLine(tree, u"Margins:").empty())
            << "nor does the tree offer them";
        platform::testing::showPage(GetParent(page), kPage);
        choose(page, u"A3", {IDC_RB_SMALL_MARGINS, IDC_RB_BORDERLESS});
        choose(page, u"A0", {});
    });
    // A0 offers neither the small margins nor the borderless ones chosen for A3, so both options
    // return to their standard.
    EXPECT_EQ(options(), "Standard Normal");
    preferences.use(kPage, [&](HWND page) {
        choose(page, u"A3", {IDC_RB_EXTENDED_MARGINS, IDC_RB_CLIP});
        choose(page, u"A1", {});
        // Large papers do have wide margins, through a box on the page. So Extended outlives the
        // change to A1, while the clipped layout goes.
        EXPECT_TRUE(isChecked(page, IDC_CHK_EXTENDED_MARGINS));
    });
    EXPECT_EQ(options(), "Standard Extended");
}

TEST_F(PaperPageTest, ALockedSizeHasNoWayRound) {
    PageSheet preferences(kInk);
    const Printer printer(kInk, PRINTER_ALL_ACCESS);
    // The lock is written to the printer after the sheet object was made, and has to count when
    // the sheet is opened.
    ASSERT_TRUE(writePrinterText(printer.get(), u"KFGLockData\\Printing", u"PaperSize", u"Lock"));
    preferences.use(kPage, [](HWND page) {
        // A size could also be changed by making one or by the borderless box, as that exchanges
        // the paper. So these two are locked together with the list.
        for (const int control : {IDC_CBO_MEDIA_SIZE_IS, IDC_BTN_CUSTOM, IDC_CHECK_BORDERLESS_PHOTO})
            EXPECT_FALSE(isEnabled(page, control)) << control;
        // The first stop of the Tab key is the first control that can be used, which shows that
        // the keyboard passes the locked ones by.
        EXPECT_EQ(GetNextDlgTabItem(page, nullptr, FALSE), GetDlgItem(page, IDC_CHK_MEDIA_PAPER_DIFF));
    });
}

/// Black ink alone doesn't reach the edges.
TEST_F(PaperPageTest, WhatIsChosenElsewhereCanRuleOutBorderlessPrinting) {
    PageSheet preferences(kInk);
    preferences.use(kPage, [](HWND page) {
        // The box is usable before the ink is changed, so it is the ink that rules it out.
        EXPECT_TRUE(isEnabled(page, IDC_CHECK_BORDERLESS_PHOTO));
        printWithBlackInk(page);
        EXPECT_FALSE(isEnabled(page, IDC_CHECK_BORDERLESS_PHOTO));
    });
}

TEST_F(PaperPageTest, PagesAndCoversHavePaperOfTheirOwn) {
    PageSheet preferences(kOffice);
    preferences.use(kPage, [&](HWND page) {
        EXPECT_FALSE(isShown(page, IDC_LB_MEDIA_PAPER_OPTIONS));
        EXPECT_TRUE(click(page, IDC_CHK_MEDIA_PAPER_DIFF));
        // The box reveals the list of pages, and the focus must go there, since the next step is
        // to say which pages are meant.
        EXPECT_EQ(GetFocus(), GetDlgItem(page, IDC_LB_MEDIA_PAPER_OPTIONS));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Letterhead"));  // of the first page
        EXPECT_TRUE(chooseEntry(page, IDC_LB_MEDIA_PAPER_OPTIONS, u"Back Cover"));
        // A cover has no paper of its own until its box is ticked, so there is no source to choose
        // yet.
        EXPECT_FALSE(isShown(page, IDC_CBO_MEDIA_SOURCE_IS));
        EXPECT_TRUE(click(page, IDC_CHK_MEDIA_BACK_COVER));
        // The cover begins with plain paper and not with the letterhead just chosen for the first
        // page.
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_TYPE_IS), "Plain");
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SOURCE_IS, u"Tray 2"));
        EXPECT_TRUE(click(GetParent(page), platform::testing::kApplyButton));
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SOURCE_IS), "Tray 2");  // still that of the cover
        EXPECT_TRUE(chooseEntry(page, IDC_LB_MEDIA_PAPER_OPTIONS, u"Front Cover from Feeder"));
        // The one check box serves whichever cover is selected in the list. For this one it means
        // a sheet from the feeder, whose type can't be chosen.
        EXPECT_TRUE(click(page, IDC_CHK_MEDIA_BACK_COVER));
        EXPECT_FALSE(isEnabled(page, IDC_CBO_MEDIA_TYPE_IS));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_FRONT_FEEDER, u"Feeder 1"));
        EXPECT_TRUE(chooseEntry(page, IDC_LB_MEDIA_PAPER_OPTIONS, u"Back Cover from Feeder"));
        EXPECT_TRUE(click(page, IDC_CHK_MEDIA_BACK_COVER));
        EXPECT_EQ(chosen(page, u"Front cover from feeder"), "Feeder 1");
        // Only the front cover's feeder was chosen by hand; the back cover was ticked and nothing
        // more, and has Feeder 2.
        EXPECT_EQ(chosen(page, u"Back cover from feeder"), "Feeder 2");
    });
    const PrivateDevmode& settings = preferences.settings();
    EXPECT_EQ(settings.firstPage.media, 258);
    EXPECT_EQ(settings.otherPages.media, 1);
    // The public fields describe the pages between the first and the last, so neither the
    // letterhead of the first page nor the cover's tray may show up there.
    EXPECT_EQ(preferences.devmode->dmMediaType, 1u);
    EXPECT_EQ(settings.backCover.source, 258);
    EXPECT_NE(preferences.devmode->dmDefaultSource, 258);
    EXPECT_EQ(settings.frontFeederCover.source, 1);
    EXPECT_EQ(settings.backFeederCover.source, 2);
    // Three pages make six sheets: a cover from the feeder, the three pages, the back cover from
    // Tray 2 and another cover from the feeder. The two from feeders carry the medium and source
    // of the sheet next to them.
    EXPECT_THAT(sheets(preferences), testing::ElementsAre("(258 from 7)", "258 from 7", "1 from 7",
                                                          "1 from 7", "(1 from 258)", "(1 from 258)"));

    preferences.use(kPage, [&](HWND page) {
        EXPECT_FALSE(canApply(page));
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_TYPE_IS), "Letterhead");
        EXPECT_TRUE(chooseEntry(page, IDC_LB_MEDIA_PAPER_OPTIONS, u"Back Cover"));
        EXPECT_FALSE(canApply(page));  // looking changes nothing
        EXPECT_TRUE(choose(page, u"Punch holes", u"Left edge"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Labels"));
        EXPECT_EQ(chosen(page, u"Punch holes"), "Left edge");  // as the pages
        // Without the box, the document has one paper again, and that is the first page's
        // letterhead. The back cover's labels don't count.
        EXPECT_TRUE(click(page, IDC_CHK_MEDIA_PAPER_DIFF));
        EXPECT_TRUE(canApply(page));
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_TYPE_IS), "Letterhead");
        // Undoing reaches what no option holds.
        EXPECT_TRUE(platform::testing::undoOptions(platform::testing::showOptions(GetParent(page))));
        platform::testing::showPage(GetParent(page), kPage);
        EXPECT_TRUE(isChecked(page, IDC_CHK_MEDIA_PAPER_DIFF));
        EXPECT_FALSE(canApply(page));
    });
    EXPECT_EQ(preferences.settings().firstPage.media, 258);
    EXPECT_EQ(preferences.settings().backCover.source, 258);
}

/// Whoever set the printer up. The next person finds it as the one before left it.
TEST_F(PaperPageTest, SinglePagesHaveTheirTrayInEveryLanguage) {
    struct Language {
        LANGID id;
        const WCHAR *page, *firstPage, *tray2, *tray3;
    };
    constexpr Language kEnglish = {0x0409, kPage, u"First Page", u"Tray 2", u"Tray 3"},
                       kGerman = {0x0407, u"Papier/Qualität", u"Erste Seite", u"Fach 2", u"Fach 3"},
                       kHebrew = {0x040D, u"נייר/איכות", u"עמוד ראשון", u"מגש 2", u"מגש 3"};
    platform::useSystem({.userInterfaceLanguage = kGerman.id});
    // The printer is installed in a German session, so names that were written down then would be
    // German for the people who follow.
    platform::testing::installAgain(kOffice);
    PageSheet preferences(kOffice);
    // The same settings pass through three languages, and each person starts from what the one
    // before confirmed.
    for (const Language& user : {kGerman, kEnglish, kHebrew}) {
        platform::useSystem({.userInterfaceLanguage = user.id});
        preferences.use(user.page, [&](HWND page) {
            // Only the first person finds the box unticked. The others must find it ticked
            // already, with Tray 3 under the name it has in their language.
            const bool isFirst = !isChecked(page, IDC_CHK_MEDIA_PAPER_DIFF);
            if (isFirst) EXPECT_TRUE(click(page, IDC_CHK_MEDIA_PAPER_DIFF));
            EXPECT_TRUE(chooseEntry(page, IDC_LB_MEDIA_PAPER_OPTIONS, user.firstPage));
            if (!isFirst) EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SOURCE_IS), platform::toUtf8(user.tray3));
            // Tray 2 comes first, so that Tray 3 is a real change for the people who find it
            // chosen already.
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SOURCE_IS, user.tray2));
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SOURCE_IS, user.tray3));
        });
        // Tray 3 is source 259. Only the first page may have it, in whatever language it was
        // chosen.
        EXPECT_THAT(sheets(preferences), testing::ElementsAre("1 from 259", "1 from 7", "1 from 7"));
    }
}

TEST_F(PaperPageTest, PaperOfSinglePagesLeavesTheDocumentsSettingsAlone) {
    // The document is set up first, then single pages get paper that couldn't have the document's
    // setting. That setting must still be stored as it was.
    struct Case {
        std::vector<Choice> document;
        const WCHAR* pages;
        Choice own;
        const char *feature, *option;
    };
    const Choice photo{u"Paper type", u"Premium photo paper"}, plain{u"Paper type", u"Plain paper"};
    platform::testing::answerAllMessageBoxes(IDOK);
    for (const Case& each : std::vector<Case>{
             {{photo, {u"Gloss on the whole page", u"On"}}, u"First Page", plain, "PrintFinish", "Glossy"},
             {{photo, {u"Print quality group", u"Maximum dpi"}},
              u"Last Page",
              plain,
              "Resolution",
              "1200dpi"},
             {{{u"Paper source", u"Roll"}, {u"Save paper on the roll", u"On"}},
              u"First Page",
              {u"Paper source", u"Tray 1"},
              "ZVSaveRollPaper",
              "TRUE"}}) {
        PageSheet preferences(kInk);
        preferences.use(kPage, [&](HWND page) {
            for (const auto& [feature, option] : each.document) EXPECT_TRUE(choose(page, feature, option));
            chooseForPages(page, each.pages, each.own);
            // The page shows the paper of the selected pages, which makes sure that the choice was
            // taken and not refused.
            EXPECT_EQ(chosen(page, each.own.feature), platform::toUtf8(each.own.option));
        });
        EXPECT_EQ(preferences.option(each.feature), each.option);
    }
}

TEST_F(PaperPageTest, WhatTheDocumentCanHaveDependsOnItsOwnPaper) {
    PageSheet preferences(kInk);
    preferences.use(kPage, [](HWND page) {
        chooseForPages(page, u"First Page", {u"Paper type", u"Premium photo paper"});
        // Gloss and the highest quality belong to the whole document, whose other pages are plain.
        // Photo paper for the first page alone doesn't open them.
        EXPECT_FALSE(isEnabled(page, IDC_CHK_GLOSS));
        EXPECT_FALSE(chooseEntry(page, IDC_CBO_PRINT_QUALITY, u"Maximum dpi"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRINT_QUALITY, u"Fast draft"));
        chooseForPages(page, u"Other Pages", {u"Paper source", u"Roll"});
        EXPECT_TRUE(click(page, IDC_CHK_SAVE_ROLL_PAPER));
        chooseForPages(page, u"First Page", {u"Paper source", u"Manual Feed"});
        // The box is about the roll that the other pages come from. It stays usable while the
        // manual feed of the first page is on view.
        EXPECT_TRUE(isEnabled(page, IDC_CHK_SAVE_ROLL_PAPER));
        // Now all pages have the first one's.
        EXPECT_TRUE(click(page, IDC_CHK_MEDIA_PAPER_DIFF));
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SOURCE_IS), "Manual Feed");
        EXPECT_FALSE(isChecked(page, IDC_CHK_SAVE_ROLL_PAPER));
        // The photo paper of the first page is now that of the document, and it can't have the
        // fast draft chosen before.
        EXPECT_EQ(shown(page, IDC_CBO_PRINT_QUALITY), "Normal") << "on photo paper";
    });
}

TEST_F(PaperPageTest, WhatSinglePagesCantHaveGivesWayWithAWord) {
    struct Case {
        const WCHAR* printer;
        const WCHAR* pages;
        const WCHAR* type;
        Choice document;
        // These are the document's setting if the pages' paper was chosen after it, the same if it
        // was chosen before, and the type that those pages have left in the second case.
        const char *whenPagesFollow, *whenDocumentFollows, *typeThen;
    };
    platform::testing::answerAllMessageBoxes(IDOK);
    const Choice bothSides{u"Print on both sides", u"Flip on long edge"};
    const Choice borderless{u"Paper size", u"A4 borderless"};
    // In the first two rows, two-sided printing gives way in either order. With borderless paper,
    // the later choice wins: greeting cards bring back A4 with borders, but choosing borderless
    // afterwards turns the cards into plain paper.
    for (const Case& each : std::vector<Case>{
             {kOffice, u"First Page", u"Labels", bothSides, "Off", "Off", "Labels"},
             {kOffice, u"Back Cover", u"Transparency", bothSides, "Off", "Off", "Transparency"},
             {kInk, u"Last Page", u"Greeting cards", borderless, "A4", "A4 borderless", "Plain paper"}}) {
        const auto use = [&](bool pagesFirst) {
            PageSheet(each.printer).use(kPage, [&](HWND page) {
                // Boxes from opening the sheet or from an earlier round are dropped, so that the
                // count below is of this conflict alone.
                platform::testing::takeMessageBoxes();
                if (!pagesFirst) EXPECT_TRUE(choose(page, each.document.feature, each.document.option));
                chooseForPages(page, each.pages, {u"Paper type", each.type});
                // The result isn't checked, since the choice may be turned down, as two-sided
                // printing is on labels.
                if (pagesFirst) choose(page, each.document.feature, each.document.option);
                EXPECT_EQ(chosen(page, each.document.feature),
                          pagesFirst ? each.whenDocumentFollows : each.whenPagesFollow);
                EXPECT_EQ(chosen(page, u"Paper type"),
                          pagesFirst ? each.typeThen : platform::toUtf8(each.type));
                EXPECT_EQ(platform::testing::takeMessageBoxes().size(), 1u);
            });
            // The sheet has been confirmed by now. A message that came only then would mean that
            // the conflict was still in the settings.
            EXPECT_TRUE(platform::testing::takeMessageBoxes().empty()) << "all is settled before OK";
        };
        use(false);
        use(true);
    }
}

/// To come out face down, it would be bent round a roller.
TEST_F(PaperPageTest, CardStockComesOutFaceUpWhateverPaperOtherPagesHave) {
    PageSheet preferences(kOffice);
    preferences.use(kPage, [](HWND page) {
        chooseForPages(page, u"First Page", {u"Paper type", u"Card stock"});
        chooseForPages(page, u"Other Pages", {u"Paper type", u"Letterhead"});
        // The card stock is on the first page only, and the later choice for the other pages must
        // not turn the output round. It goes back only when the card stock itself is gone.
        EXPECT_EQ(chosen(page, u"Sheets come out"), "Face up");
        chooseForPages(page, u"First Page", {u"Paper type", u"Plain"});
        EXPECT_EQ(chosen(page, u"Sheets come out"), "Face down");
    });
}

TEST_F(PaperPageTest, ACoverComesFromTheLockedSource) {
    PageSheet preferences(kOffice);
    // The tray has to be chosen before the lock is written, as it couldn't be changed afterwards.
    preferences.use(kPage, [](HWND page) { EXPECT_TRUE(choose(page, u"Paper source", u"Tray 2")); });
    const Printer printer(kOffice, PRINTER_ALL_ACCESS);
    ASSERT_TRUE(writePrinterText(printer.get(), u"KFGLockData\\Printing", u"InputBin", u"Lock"));
    preferences.use(kPage, [](HWND page) {
        // Only the type of the cover is chosen. Its source has to come from the lock, Tray 2 with
        // the number 258, and not from an automatic choice.
        chooseForPages(page, u"Back Cover", {u"Paper type", u"Letterhead"});
    });
    EXPECT_EQ(preferences.settings().backCover.source, 258);
}

TEST_F(PaperPageTest, LockedSidesDontGiveWayToPaperOfSinglePages) {
    PageSheet preferences(kOffice);
    preferences.use(
        kPage, [](HWND page) { EXPECT_TRUE(choose(page, u"Print on both sides", u"Flip on long edge")); });
    const Printer printer(kOffice, PRINTER_ALL_ACCESS);
    ASSERT_TRUE(writePrinterText(printer.get(), u"KFGLockData\\Printing", u"Duplex", u"Lock"));
    preferences.use(kPage, [](HWND page) {
        platform::testing::answerMessageBoxes({IDOK});
        EXPECT_TRUE(click(page, IDC_CHK_MEDIA_PAPER_DIFF));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Labels"));
        // Without the lock, labels would switch two-sided printing off. Here that can't give way,
        // so the new type does, and the page shows plain paper again.
        EXPECT_EQ(shown(page, IDC_CBO_MEDIA_TYPE_IS), "Plain");
    });
    const auto told = platform::testing::takeMessageBoxes();
    ASSERT_EQ(told.size(), 1u);
    // The message has to say that it is the administrator's doing, as the person sees nothing on
    // this page that stands in the way.
    EXPECT_NE(told[0].text.find(u"Your administrator"), std::u16string::npos);
}

TEST_F(PaperPageTest, TheLockedSourceStaysWhenAllPagesAreAlikeAgain) {
    PageSheet preferences(kOffice);
    preferences.use(kPage, [](HWND page) {
        EXPECT_TRUE(choose(page, u"Paper source", u"Tray 2"));
        // The first page gets Tray 1 while the source is still free. Unticking the box would pass
        // that tray on to the whole document, but the lock came in between, and Tray 2 has to
        // stay.
        chooseForPages(page, u"First Page", {u"Paper source", u"Tray 1"});
    });
    const Printer printer(kOffice, PRINTER_ALL_ACCESS);
    ASSERT_TRUE(writePrinterText(printer.get(), u"KFGLockData\\Printing", u"InputBin", u"Lock"));
    preferences.use(kPage, [](HWND page) { EXPECT_TRUE(click(page, IDC_CHK_MEDIA_PAPER_DIFF)); });
    EXPECT_EQ(preferences.devmode->dmDefaultSource, 258);
}

TEST_F(PaperPageTest, AllPagesComeFromOneTrayOnceASmallPaperWasPassed) {
    PageSheet preferences(kOffice);
    preferences.use(kPage, [](HWND page) {
        EXPECT_TRUE(choose(page, u"Paper source", u"Tray 3"));
        chooseForPages(page, u"First Page", {u"Paper source", u"Tray 2"});
        // The postcard fits neither tray, so the document and its first page both lose theirs.
        // Going back to A4 must not bring one back without the other: what is left is the
        // automatic source for each sheet.
        EXPECT_TRUE(choose(page, u"Paper size", u"Japanese Postcard"));
        EXPECT_TRUE(choose(page, u"Paper size", u"A4"));
    });
    EXPECT_THAT(sheets(preferences), testing::Each("1 from 7"));
}

TEST_F(PaperPageTest, ATrayIsBackAtOnceWhicheverPaperEndsLast) {
    for (const WCHAR* const printer : {kOffice, kOfficePostScript})
        PageSheet(printer).use(kPage, [](HWND page) {
            EXPECT_TRUE(choose(page, u"Paper source", u"Tray 3"));
            platform::testing::answerMessageBoxes({IDOK});
            EXPECT_TRUE(choose(page, u"Paper type", u"Envelope"));
            // Envelopes can't come from Tray 3, so the source changes to Tray 1, but the person's
            // own choice is remembered.
            EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SOURCE_IS), "Tray 1");
            EXPECT_TRUE(choose(page, u"Paper size", u"Japanese Postcard"));
            EXPECT_TRUE(choose(page, u"Paper type", u"Plain"));
            // Two things kept the tray away, the type and the size. It may return only when the
            // second of them ends, which is the size here.
            EXPECT_TRUE(choose(page, u"Paper size", u"A4"));
            EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SOURCE_IS), "Tray 3");
        });
}

TEST_F(PaperPageTest, AfterABoardPaperComesOffTheRollAgain) {
    PageSheet(kWide).use(kPage, [](HWND page) {
        EXPECT_TRUE(choose(page, u"Paper source", u"Roll 2"));
        // Boards are fed as sheets. The roll has to be remembered over two boards in a row: the
        // second one finds "Sheet" as the source and must not take that for the person's choice.
        for (const auto& [type, source] : {std::pair{u"Rigid coated board", "Sheet"},
                                           {u"Rigid photo board", "Sheet"},
                                           {u"Plain paper", "Roll 2"}}) {
            EXPECT_TRUE(choose(page, u"Paper type", type));
            EXPECT_EQ(shown(page, IDC_CBO_MEDIA_SOURCE_IS), source);
        }
    });
}

TEST_F(PaperPageTest, PageExceptionsAreEditedByTheDriversLibrary) {
    PageSheet preferences(kOfficePostScript);
    preferences.use(kPage, [](HWND page) {
        const HWND list = GetDlgItem(page, IDC_LB_PAGE_EXCEPTIONS_OPTIONS);
        // On this printer, single pages are dealt with in a dialog behind a list, so the box of
        // the other printers isn't shown.
        EXPECT_FALSE(isShown(page, IDC_CHK_MEDIA_PAPER_DIFF));
        EXPECT_FALSE(isShown(page, IDC_BTN_CONSTRAINT_PAGE_EXCEPTIONS));
        platform::testing::whenDialogOpens(u"Exceptions for single pages", [](HWND dialog) {
            EXPECT_TRUE(click(dialog, 1001));
            EXPECT_TRUE(click(dialog, IDOK));
        });
        RECT entry{};
        // The list gives the place of its first entry in its own coordinates, and a double click
        // there opens the dialog, just as the button for it does.
        SendMessageW(list, LB_GETITEMRECT, 0, reinterpret_cast<LPARAM>(&entry));
        EXPECT_TRUE(platform::testing::doubleClickAt(list, entry.left + 30, entry.top + 5));
    });
    const PrivateDevmode& settings = preferences.settings();
    EXPECT_EQ(settings.pageExceptions.inUse, 8);
    // Three pages are printed, and the exception adds a sheet.
    EXPECT_EQ(sheets(preferences).size(), 4u);

    preferences.use(kPage, [](HWND page) {
        EXPECT_TRUE(choose(page, u"Pages per sheet", u"2 pages per sheet"));  // goes with covers alone
        platform::testing::answerMessageBoxes({IDOK});
        // The button is there because two pages per sheet stand against the exceptions, and it
        // explains that in one message.
        EXPECT_TRUE(click(page, IDC_BTN_CONSTRAINT_PAGE_EXCEPTIONS));
        EXPECT_EQ(platform::testing::takeMessageBoxes().size(), 1u);
    });
}

TEST_F(PaperPageTest, ExceptionsComeOutWithTheSheets) {
    // The numbers run on from 1002, so the list of pages is control 1006. The order must stay that
    // of the dialog.
    enum { Covers = 1002, Preprinted, Blank, Chapters, Pages };  // the dialog's controls
    struct Case {
        std::vector<int> boxes;
        std::u16string_view pages;
        bool bothSides, lastFirst;
        std::string sheets;
    };
    // In the first row, blank sheets go before pages 2, 4 and 5, and the rest of "4-9" is ignored,
    // as there are only five pages. The second row mixes separators. In the fourth, a chapter at
    // page 2 leaves the back of page 1 empty, so that the chapter begins on a new sheet.
    for (const Case& each :
         std::vector<Case>{{{Blank}, u"2,4-9", false, false, " 1 - 2 3 - 4 - 5"},
                           {{Blank}, u"1 2;4 - 5", false, false, " - 1 - 2 3 - 4 - 5"},
                           {{Blank, Covers}, u"1,4", false, true, " - 5 4 - 3 2 1 -"},
                           {{Chapters}, u"2", true, false, " 1/- 2/3 4/5"},
                           {{Preprinted, Blank}, u"3", true, false, " 1/2 -/- -/- 3/4 5"}}) {
        PageSheet preferences(kOfficePostScript);
        preferences.use(kPage, [&](HWND page) {
            if (each.bothSides) EXPECT_TRUE(choose(page, u"Print on both sides", u"Flip on long edge"));
            if (each.lastFirst) EXPECT_TRUE(choose(page, u"Sheets come out", u"Face up"));
            whenDialogOpens(u"Exceptions for single pages", [&](HWND dialog) {
                for (const int box : each.boxes) EXPECT_TRUE(click(dialog, box));
                // An exception without pages can't be confirmed, so OK becomes usable only after
                // the text has been set.
                EXPECT_FALSE(isEnabled(dialog, IDOK)) << "nobody said where";
                SetDlgItemTextW(dialog, Pages, std::u16string(each.pages).c_str());
                EXPECT_TRUE(click(dialog, IDOK));
            });
            EXPECT_TRUE(click(page, IDC_BTN_PAGE_EXCEPTIONS_SETTINGS));
        });
        std::string sheets;
        for (const platform::PrintedSide& side : preferences.print(5).sides)
            sheets +=
                (side.back ? "/" : " ") + (side.pages.empty() ? "-" : std::to_string(side.pages[0].page));
        EXPECT_EQ(sheets, each.sheets);
    }
}

TEST_F(PaperPageTest, AnInsertedFrontCoverComesLastWhereTheFirstPageDoes) {
    PageSheet preferences(kOffice);
    preferences.use(kPage, [](HWND page) {
        EXPECT_TRUE(click(page, IDC_CHK_MEDIA_PAPER_DIFF));
        EXPECT_TRUE(chooseEntry(page, IDC_LB_MEDIA_PAPER_OPTIONS, u"Front Cover from Feeder"));
        EXPECT_TRUE(click(page, IDC_CHK_MEDIA_BACK_COVER));
        // Printing from back to front puts the first page last, and the cover that lies on it has
        // to come after it.
        EXPECT_TRUE(choose(page, u"Page order", u"Back to front"));
    });
    std::vector<std::size_t> pages;
    for (const platform::PrintedSide& side : preferences.print(2).sides) pages.push_back(side.pages.size());
    // The numbers are pages per side: two printed ones and then the empty cover.
    EXPECT_THAT(pages, testing::ElementsAre(1, 1, 0));
}

/// Also where another page or the tree was looked at meanwhile.
TEST_F(PaperPageTest, WhatIsTakenBackNeedsNoApplying) {
    PageSheet preferences(kOffice);
    preferences.use(kPage, [&](HWND page) {
        // The other pages work out their own state when they are opened, and that must not leave a
        // difference behind when the person returns.
        const auto lookAround = [&] {
            for (const char16_t* const other : {u"Effects", u"Finishing", u"Advanced", kPage})
                platform::testing::showPage(GetParent(page), other);
        };
        // Both have consequences on the other pages, which are opened only then.
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"Letter"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Transparency"));
        EXPECT_TRUE(canApply(page));
        lookAround();
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"A4"));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Plain"));
        // Size and type are as they were at the start, so what followed from them elsewhere must
        // have gone back as well.
        EXPECT_FALSE(canApply(page));
        for (const char16_t* const choice : {u"Off", u"On"}) {
            const HWND tree = platform::testing::showOptions(GetParent(page));
            EXPECT_TRUE(platform::testing::chooseOption(tree, u"Text in color", choice));
            // Off differs from the start and can be applied; On is how it began and takes that
            // away again.
            EXPECT_EQ(canApply(page), choice == std::u16string_view(u"Off"));
            lookAround();
        }
    });
}

TEST_F(PaperPageTest, WhoDeclinesWhatFollowsKeepsTheOldPaper) {
    PageSheet preferences(kInk);
    preferences.use(kPage, [&](HWND page) {
        printWithBlackInk(page);
        // The photo paper can't be printed with black ink alone, so the question comes twice: the
        // first time it is declined, the second time accepted.
        platform::testing::answerMessageBoxes({IDCANCEL, IDOK});
        const auto choosePhotoPaper = [&] {
            // The list is read after the choice, as a declined paper must also vanish from the
            // page and not only from the settings.
            chooseFromTree(page, IDC_CBO_MEDIA_TYPE_IS, u"Premium photo paper");
            return shown(page, IDC_CBO_MEDIA_TYPE_IS);
        };
        EXPECT_EQ(choosePhotoPaper(), "Plain paper");
        EXPECT_EQ(choosePhotoPaper(), "Premium photo paper");
        EXPECT_EQ(platform::testing::takeMessageBoxes().size(), 2u);
        // Once accepted, the photo paper stays and the kind of grayscale gives way, but the print
        // remains in grayscale.
        EXPECT_EQ(chosen(page, u"Print in grayscale"), "High quality");
    });
}

TEST_F(PaperPageTest, OnlyFilmsAreKeptApart) {
    PageSheet preferences(kOffice);
    preferences.use(kPage, [](HWND page) {
        EXPECT_FALSE(isEnabled(page, IDC_CHK_OHTINTERLEAVE));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Transparency"));
        EXPECT_TRUE(click(page, IDC_CHK_OHTINTERLEAVE));
    });
    EXPECT_EQ(preferences.option("OHTInterleave"), "Blank");
    preferences.use(kPage, [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Plain"));
        // Sheets between films were wanted for films only, so plain paper clears the box and
        // doesn't just disable it.
        EXPECT_FALSE(isChecked(page, IDC_CHK_OHTINTERLEAVE));
    });
}

/// The sign stands where a line begins, in either direction of reading.
TEST_F(PaperPageTest, BoardsAreNotPrintedToTheirEdges) {
    struct Direction {
        LANGID language;
        const WCHAR *page, *board, *reason;
        bool isSignLeft;
    };
    for (const Direction& each :
         {Direction{0x0409, u"Paper/Quality", u"Rigid photo board", u"Boards are held at their edges", true},
          Direction{0x040D, u"נייר/איכות", u"לוח צילום קשיח", u"לוחות", false}}) {
        platform::useSystem({.userInterfaceLanguage = each.language});
        PageSheet preferences(kWide);
        const auto look = [&](HWND dialog) {
            const HWND borderless = GetDlgItem(dialog, IDC_RB_BORDERLESS);
            EXPECT_FALSE(IsWindowEnabled(borderless));
            EXPECT_TRUE(isEnabled(dialog, IDC_RB_CLIP));
            // The sign has no control number known here. It is found as the next window behind the
            // button it belongs to.
            const HWND sign = GetWindow(borderless, GW_HWNDNEXT);
            RECT control{}, place{};
            GetWindowRect(borderless, &control);
            GetWindowRect(sign, &place);
            // The rectangles are in screen coordinates. In English the sign's right edge meets the
            // button's left one; in Hebrew its left edge meets the button's right one.
            EXPECT_EQ(each.isSignLeft ? place.right : place.left,
                      each.isSignLeft ? control.left : control.right);
            // Messages from choosing the board are dropped first, so that the one looked at below
            // comes from the sign.
            platform::testing::takeMessageBoxes();
            platform::testing::answerMessageBoxes({IDOK});
            EXPECT_TRUE(click(sign));
            const auto told = platform::testing::takeMessageBoxes();
            EXPECT_TRUE(!told.empty() && told[0].text.find(each.reason) != std::u16string::npos);
            platform::testing::keepPicture(dialog, "boards" + std::to_string(each.language));
            EXPECT_TRUE(click(dialog, IDCANCEL));
        };
        preferences.show([&](HWND sheet, HWND) {
            const HWND page = platform::testing::showPage(sheet, each.page);
            // Choosing the size and the board may each raise a question, so two answers are ready.
            platform::testing::answerMessageBoxes({IDOK, IDOK});
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"A3"));  // larger ones have no such choice
            EXPECT_TRUE(chooseFromTree(page, IDC_CBO_MEDIA_TYPE_IS, each.board));
            // The dialog's title depends on the language, so it is known by the button for
            // borderless printing.
            platform::testing::whenDialogOpens(
                [](HWND window) { return GetDlgItem(window, IDC_RB_BORDERLESS) != nullptr; }, look);
            EXPECT_TRUE(click(page, IDC_BTN_MARGINS));
            // The sheet is opened with show and left by Cancel, since nothing is meant to be
            // stored.
            click(sheet, IDCANCEL);
        });
    }
}

TEST_F(PaperPageTest, ThePictureShowsTheRollThatIsLoaded) {
    PageSheet(kWide).use(kPage, [](HWND page) {
        const auto pictureOf = [&](std::u16string_view source) {
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SOURCE_IS, source));
            return platform::testing::picture(GetDlgItem(page, IDC_BTN_PREVIEW_PORT));
        };
        const QImage wide = pictureOf(u"Roll 1");
        EXPECT_NE(pictureOf(u"Roll 2"), wide);
        // Roll 1 is looked at a second time: the same picture as at first shows that it follows
        // the roll and not the order of the choices.
        EXPECT_EQ(pictureOf(u"Roll 1"), wide);
    });
}
}  // namespace
