// The sample printers' preferences as a person meets them: what one choice does to the others.
#include "../page_sheet.h"

#include <set>
#include <sstream>

#include "components/resource_files.h"
#include "devmode_view.h"
#include "drivercore/devmode.h"
#include "drivercore/job_settings.h"
#include "drivercore/packages.h"
#include "drivercore/plugin.h"
#include "kernel/machine.h"
#include "kernel/paths.h"
#include "kernel/text.h"
#include "owned.h"
#include "resources/colour_page.h"
#include "resources/group_controls.h"
#include "resources/paper_page.h"
#include "resources/shortcut_pages.h"
#include "shell/cabinet.h"
#include "shell/help_note.h"
#include "testing/installed_machine.h"
#include "testing/option_page.h"
#include "testing/system.h"
#include "testing/windows.h"

using namespace page_tests;
using namespace platform::testing;
using testing::HasSubstr;
using testing::SizeIs;

namespace {

// The tests work on open dialogs. The function given to show acts while the sheet is open and ends
// with a click that closes it, and show returns the button that did so. What was kept is read from
// the devmode afterwards, so a test that checks stored settings has to close with OK or Apply
// first.
class OptionRules : public PageTest {
protected:
    // Taking the boxes also empties the record, so a loop can expect exactly one box in each
    // round.
    static std::vector<std::u16string> boxes() {
        std::vector<std::u16string> texts;
        for (const auto& box : takeMessageBoxes()) texts.push_back(box.text);
        return texts;
    }
    /// The first that tells why a setting is limited.
    static HWND signOn(HWND page) {
        // Signs are recognised by control numbers above 0x7000. The walk follows the order of the
        // page's children and gives null when there is no such control.
        HWND sign = GetWindow(page, GW_CHILD);
        while (sign && GetDlgCtrlID(sign) <= 0x7000) sign = GetWindow(sign, GW_HWNDNEXT);
        return sign;
    }
};

TEST_F(OptionRules, AChoiceSwitchesOthersOffAndASignTellsWhy) {
    PageSheet preferences(kOffice);
    preferences.show([&](HWND sheet, HWND) {
        const HWND page = showPage(sheet, u"Color");
        EXPECT_TRUE(click(page, IDC_CHK_GRAYSCALE));
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(page, IDC_CBO_RGB_COLOR)));
        keepPicture(sheet, "office-grayscale");

        // The answer is prepared before the click, because the message box holds up the click
        // until it is closed.
        answerMessageBoxes({IDOK});
        EXPECT_TRUE(click(signOn(page)));
        const auto told = boxes();
        ASSERT_THAT(told, SizeIs(1));
        EXPECT_NE(told[0].find(u"Without colors there is no color theme."), std::u16string::npos);

        // The second click takes the check mark away again, and the color theme must become
        // available with it.
        EXPECT_TRUE(click(page, IDC_CHK_GRAYSCALE));
        EXPECT_TRUE(IsWindowEnabled(GetDlgItem(page, IDC_CBO_RGB_COLOR)));

        const HWND tree = showOptions(sheet);
        // Both starting values are needed. Black text forces "Off" in either case, so "On" shows
        // that the earlier value comes back, and "Off" shows that the rule does not simply switch
        // color on afterwards.
        for (const std::u16string before : {u"On", u"Off"}) {
            EXPECT_TRUE(chooseOption(tree, u"Text in color", before.c_str()));
            EXPECT_TRUE(chooseOption(tree, u"All text in black", u"On"));
            EXPECT_EQ(optionLine(tree, u"Text in color"), u"Text in color: Off");
            EXPECT_TRUE(chooseOption(tree, u"All text in black", u"Off"));
            EXPECT_EQ(optionLine(tree, u"Text in color"), u"Text in color: " + before);
        }
        click(sheet, IDCANCEL);
    });
}

TEST_F(OptionRules, ASignSpeaksTheUsersLanguageInItsTitleToo) {
    // 0x0407 is German as spoken in Germany. It is set before the sheet is opened, so pages have
    // to be looked up by their German titles from here on.
    platform::useSystem({.userInterfaceLanguage = 0x0407});
    PageSheet preferences(kOffice);
    preferences.show([&](HWND sheet, HWND) {
        const HWND page = showPage(sheet, u"Farbe");
        EXPECT_TRUE(click(page, IDC_CHK_GRAYSCALE));
        answerMessageBoxes({IDOK});
        EXPECT_TRUE(click(signOn(page)));
        const auto told = takeMessageBoxes();
        ASSERT_THAT(told, SizeIs(1));
        // The blank at the end is part of the expected title.
        EXPECT_EQ(told[0].caption, u"Hinweis zur Einstellung ");
        click(sheet, IDCANCEL);
    });
}

TEST_F(OptionRules, AMacroChangesWhatNoLongerFitsAndSaysSo) {
    PageSheet preferences(kOffice);
    const LONG closed = preferences.show([&](HWND sheet, HWND tree) {
        EXPECT_TRUE(page_tests::choose(tree, u"Staple", u"One, left corner"));
        EXPECT_TRUE(page_tests::choose(tree, u"Paper source", u"Tray 2"));
        const HWND page = showPage(sheet, u"Paper/Quality");
        // Makes sure that the choice made in the tree has reached this page. Otherwise "Tray 1"
        // further down could be the value from the start and would prove no change.
        EXPECT_EQ(page_tests::shown(page, IDC_CBO_MEDIA_SOURCE_IS), "Tray 2");
        answerMessageBoxes({IDOK});
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"Envelope"));
        const auto told = boxes();
        ASSERT_THAT(told, SizeIs(1));
        EXPECT_NE(told[0].find(u"The paper source is now Tray 1."), std::u16string::npos);
        EXPECT_EQ(page_tests::shown(page, IDC_CBO_MEDIA_SOURCE_IS), "Tray 1");
        keepPicture(sheet, "office-envelope");
        // The envelope also ends the stapling chosen at the beginning, although the test looks for
        // just the paper source in the message.
        EXPECT_EQ(page_tests::chosen(page, u"Staple"), "None");
        click(sheet, IDCANCEL);
    });
    EXPECT_EQ(closed, IDCANCEL);
    // Cancel drops the envelope together with everything that it changed.
    EXPECT_EQ(preferences.option("MediaType"), "PLAIN");
}

TEST_F(OptionRules, WhatIsChosenReachesEveryCopyOfTheSettings) {
    PageSheet preferences(kOffice);
    // Looks the block up at each call, so that the checks read what the sheet closed last has left
    // in the devmode.
    const auto settings = [&]() -> const PrivateDevmode& {
        return *settingsBlockOf(preferences.devmode.get());
    };
    const auto choose = [&](std::u16string_view sides, int button) {
        return preferences.show([&](HWND sheet, HWND page) {
            // This click toggles, so its effect depends on what was stored before. The first run
            // turns grayscale on, the second turns it off but is cancelled, and the third turns it
            // off for good, which is why the last check expects DMCOLOR_COLOR.
            EXPECT_TRUE(click(showPage(sheet, u"Color"), IDC_CHK_GRAYSCALE));
            showOptions(sheet);
            EXPECT_TRUE(page_tests::choose(page, u"Orientation", u"Landscape"));
            EXPECT_TRUE(page_tests::choose(page, u"Print on both sides", sides));
            EXPECT_TRUE(page_tests::choose(page, u"Pages per sheet", u"4 pages per sheet"));
            EXPECT_TRUE(chooseOption(page, u"Page order", u"Back to front"));
            click(sheet, button);
        });
    };
    EXPECT_EQ(choose(u"Flip on long edge", IDOK), IDOK);
    // For an upright page, flipping on the long edge is DMDUP_VERTICAL. Landscape swaps the edges,
    // so the same choice becomes DMDUP_HORIZONTAL, in the private settings as well as in the
    // public devmode.
    EXPECT_EQ(settings().duplex, DMDUP_HORIZONTAL);  // of a sheet that lies on its side
    EXPECT_EQ(settings().grayscale, 1);
    EXPECT_EQ(preferences.devmode.get()->dmDuplex, DMDUP_HORIZONTAL);
    EXPECT_EQ(preferences.devmode.get()->dmColor, DMCOLOR_MONOCHROME);
    EXPECT_EQ(preferences.option("ColorMode"), "Mono");
    EXPECT_EQ(preferences.option("PagesPerSheet"), "4");
    // This is a code and not the number of pages: 3 stands for four pages per sheet.
    EXPECT_EQ(settings().pagesPerSheetCode, 3);
    EXPECT_EQ(settings().orientation, DMORIENT_LANDSCAPE);
    EXPECT_EQ(settings().pageOrder, 1);
    EXPECT_EQ(settings().paperSize, preferences.devmode.get()->dmPaperSize);
    EXPECT_EQ(choose(u"Off", IDCANCEL), IDCANCEL);
    // The cancelled run chose "Off", and nothing of it may show here.
    EXPECT_EQ(settings().duplex, DMDUP_HORIZONTAL);
    EXPECT_EQ(choose(u"Off", IDOK), IDOK);
    EXPECT_EQ(settings().duplex, DMDUP_SIMPLEX);
    EXPECT_EQ(preferences.devmode.get()->dmColor, DMCOLOR_COLOR);
}

TEST_F(OptionRules, TheSmallestMarginsAreAskedAbout) {
    PageSheet preferences(kPhoto);
    preferences.show([&](HWND sheet, HWND page) {
        // Cancel goes first. It leaves the margins off, so the second round starts from the same
        // state and the question comes up again.
        for (const auto& [answer, line] :
             {std::pair{IDCANCEL, u"Smallest margins: Off"}, std::pair{IDOK, u"Smallest margins: On"}}) {
            answerMessageBoxes({answer});
            EXPECT_TRUE(chooseOption(page, u"Smallest margins", u"On"));
            const auto told = boxes();
            ASSERT_THAT(told, SizeIs(1));
            EXPECT_NE(told[0].find(u"ink may smear"), std::u16string::npos);
            EXPECT_EQ(optionLine(page, u"Smallest margins"), line);
        }
        click(sheet, IDCANCEL);
    });
}

TEST_F(OptionRules, APosterTakesTheSheetForItself) {
    PageSheet preferences(kPhoto);
    preferences.show([&](HWND sheet, HWND page) {
        // Two-sided printing is turned on first, so that the poster has something to switch off.
        EXPECT_TRUE(page_tests::choose(page, u"Print on both sides", u"Automatic"));
        EXPECT_TRUE(chooseOption(page, u"Poster", u"2 x 2 poster"));
        EXPECT_EQ(page_tests::chosen(showPage(sheet, u"Features"), u"Print on both sides"), "Off");
        showOptions(sheet);
        // The clash is resolved by changing the other setting, so no conflict may be left to mark.
        EXPECT_FALSE(hasConflictSign(page, u"Poster"));
        keepPicture(sheet, "photo-poster");
        EXPECT_TRUE(undoOptions(page));
        EXPECT_EQ(optionLine(page, u"Poster"), u"Poster: Off");
        click(sheet, IDCANCEL);
    });
}

TEST_F(OptionRules, MaximumDetailMakesTheInkFiner) {
    constexpr int kMaximumDetail = 904;  // a box in the dialog
    PageSheet preferences(kWide);
    // Picks a medium by typing its name into the list behind "More...", ticks maximum detail,
    // confirms the sheet and returns the resolution that was stored.
    const auto inkOn = [&](const WCHAR* medium) {
        preferences.show([&](HWND sheet, HWND) {
            // What to do in a dialog is registered before the click that opens it, since that
            // click does not return until the dialog is closed.
            platform::testing::whenDialogOpens(u"Type is:", [&](HWND) {
                platform::testing::type(medium);
                platform::testing::press(VK_RETURN);
            });
            const HWND page = showPage(sheet, u"Paper/Quality");
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_TYPE_IS, u"More..."));
            click(page, IDC_RB_CUSTOM_OPTIONS);
            platform::testing::whenDialogOpens(u"Custom Print Quality Options", [](HWND dialog) {
                // The second call opens settings confirmed by the first, so the box may be ticked
                // already. Clicking it regardless would take the tick away.
                if (!page_tests::isChecked(dialog, kMaximumDetail))
                    EXPECT_TRUE(click(dialog, kMaximumDetail));
                EXPECT_TRUE(click(dialog, IDOK));
            });
            EXPECT_TRUE(click(page, IDC_BTN_PAPERMEDIA_PQ_SETTINGS));
            EXPECT_TRUE(optionLine(showOptions(sheet), u"Maximum detail").empty()) << "stands there twice";
            click(sheet, IDOK);
        });
        return preferences.option("DeviceResolution");
    };
    EXPECT_EQ(inkOn(u"Plain paper"), "1200x1200");
    // The same box leads to a different resolution: 1200x1200 on plain paper, but 2400x1200 on
    // satin photo paper.
    EXPECT_EQ(inkOn(u"Satin photo paper"), "2400x1200");
}

TEST_F(OptionRules, TheTreeHasNoSecondWordForWhatPagesDecide) {
    const struct {
        const WCHAR *printer, *entry;
        bool isThere;
    } kEntries[] = {{u"Quorvane Officeline C640 PS", u"Mirrored output", false},
                    {u"Quorvane Officeline C640 PS", u"Negative output", true},
                    {u"Quorvane Officeline C640 PS", u"Apply col", true},
                    {u"Quorvane Inkline J350", u"Apply col", false},
                    {u"Quorvane Breadth 1100", u"Orientation", false}};
    for (const auto& each : kEntries) {
        PageSheet preferences(each.printer);
        preferences.show([&](HWND sheet, HWND page) {
            // An empty line means that the tree has no such entry.
            EXPECT_EQ(!optionLine(page, each.entry).empty(), each.isThere) << platform::toUtf8(each.entry);
            click(sheet, IDCANCEL);
        });
    }
}

TEST_F(OptionRules, MediaWithoutANameAreNotOffered) {
    PageSheet preferences(kPhoto);
    preferences.show([&](HWND sheet, HWND page) {
        // Choosing a medium with a proper name shows that the list can be reached, so the failure
        // below really means that the unnamed one is missing.
        EXPECT_TRUE(page_tests::choose(page, u"Paper type", u"Printable disc"));
        EXPECT_FALSE(page_tests::choose(page, u"Paper type", u"ZV_CUSTOM_MEDIA01"));
        keepPicture(sheet, "photo-media");
        click(sheet, IDCANCEL);
    });
}

TEST_F(OptionRules, WhatARuleForbidsStaysForbiddenWhenTheSheetIsOpenedAgain) {
    PageSheet preferences(kPhoto);
    // Tells whether black ink alone can be chosen. The list belongs to grayscale printing, so that
    // is turned on first, and only if it is off, since the click toggles. The tree is shown again
    // before returning, because the next steps work on it.
    const auto blackAlone = [](HWND tree) {
        const HWND page = showPage(GetParent(tree), u"Color");
        if (!SendMessageW(GetDlgItem(page, IDC_CHK_GRAYSCALE), BM_GETCHECK, 0, 0))
            click(page, IDC_CHK_GRAYSCALE);
        const bool chosen = chooseEntry(page, IDC_CBO_GRAYSCALE, u"Black ink only");
        showOptions(GetParent(tree));
        return chosen;
    };
    // Judges by the line that the tree shows afterwards, so a choice that a rule turns back at
    // once counts as refused.
    const auto draft = [](HWND page) {
        chooseOption(page, u"Print quality", u"Fast draft");
        return optionLine(page, u"Print quality") == u"Print quality: Fast draft";
    };
    preferences.show([&](HWND sheet, HWND page) {
        EXPECT_TRUE(draft(page));
        // The draft was accepted a moment ago. The photo paper is what forbids it, and this
        // combination is confirmed and stored.
        EXPECT_TRUE(page_tests::choose(page, u"Paper type", u"Premium photo paper"));
        click(sheet, IDOK);
    });
    preferences.show([&](HWND sheet, HWND page) {
        // No option has been touched in this sheet yet, so the rules have to be in force from the
        // stored settings alone.
        EXPECT_FALSE(blackAlone(page));
        EXPECT_FALSE(draft(page));
        EXPECT_TRUE(page_tests::choose(page, u"Paper type", u"Plain paper"));
        EXPECT_TRUE(blackAlone(page));
        EXPECT_TRUE(draft(page));
        // Undo brings the photo paper back, and both choices must be forbidden again along with
        // it.
        EXPECT_TRUE(undoOptions(page));
        EXPECT_FALSE(blackAlone(page));
        EXPECT_FALSE(draft(page));
        click(sheet, IDCANCEL);
    });
    // All of these refusals happen silently, without a message box.
    EXPECT_THAT(boxes(), SizeIs(0));
}

TEST_F(OptionRules, AnUndoGoesBackToWhatWasApplied) {
    PageSheet preferences(kOffice);
    preferences.show([&](HWND sheet, HWND page) {
        EXPECT_TRUE(chooseOption(page, u"TrueType fonts", u"Replaced by the printer's"));
        // Apply makes the current value the one that an undo returns to. Without this step the
        // undo below would go back to the value from the opening of the sheet.
        click(sheet, kApplyButton);
        EXPECT_TRUE(chooseOption(page, u"TrueType fonts", u"Sent as fonts"));
        EXPECT_TRUE(undoOptions(page));
        EXPECT_EQ(optionLine(page, u"TrueType fonts"), u"TrueType fonts: Replaced by the printer's");
        click(sheet, IDCANCEL);
    });
}

TEST_F(OptionRules, AnUndoReachesWhatWasChosenOnPagesBeforeTheTreeWasShown) {
    PageSheet preferences(kOffice);
    const auto source = [](HWND page) {
        return SendDlgItemMessageW(page, IDC_CBO_MEDIA_SOURCE_IS, CB_GETCURSEL, 0, 0);
    };
    // The sheet is opened by hand here, because show starts with the tree, and this test has to
    // change a page before the tree has appeared. The actions are registered first, since
    // DocumentPropertiesW returns only when the sheet is closed.
    whenDialogOpens(
        [&](HWND window) { return textOf(window).find(preferences.name) != std::u16string::npos; },
        [&](HWND sheet) {
            const HWND page = showPage(sheet, u"Paper/Quality"), apply = GetDlgItem(sheet, kApplyButton);
            // Keeps the position in the list instead of a name, so the test does not depend on
            // which source is preset.
            const LRESULT first = source(page);
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SOURCE_IS, u"Tray 2"));
            EXPECT_TRUE(IsWindowEnabled(apply));
            EXPECT_TRUE(undoOptions(showOptions(sheet)));
            // After the undo nothing differs from the stored state, so there is nothing left to
            // apply.
            EXPECT_FALSE(IsWindowEnabled(apply));
            EXPECT_EQ(source(showPage(sheet, u"Paper/Quality")), first);

            EXPECT_TRUE(chooseEntry(page, IDC_CBO_MEDIA_SOURCE_IS, u"Tray 2"));
            click(sheet, kApplyButton);
            // Having been applied, Tray 2 is the new starting point and there is nothing to undo,
            // even though the sheet opened with another source.
            EXPECT_FALSE(undoOptions(showOptions(sheet)));
            click(sheet, IDOK);
        });
    // DocumentPropertiesW takes the name as a writable string, hence the copy.
    std::u16string name = preferences.name;
    EXPECT_EQ(
        DocumentPropertiesW(GetDesktopWindow(), preferences.printer, name.data(), preferences.devmode.get(),
                            preferences.devmode.get(), DM_IN_BUFFER | DM_IN_PROMPT | DM_OUT_BUFFER),
        IDOK);
    EXPECT_EQ(preferences.option("InputBin"), "Tray2");
}

TEST_F(OptionRules, WhoOnlyLookedTakesNothingBackThatAnotherSheetChanged) {
    PageSheet preferences(kOffice);
    std::u16string name = preferences.name;
    // Opens a sheet on the printer's stored settings, as no devmode is passed in, and
    // DM_OUT_DEFAULT stores the result for the printer. Two sheets opened this way therefore share
    // their settings through the printer and not through this test.
    const auto show = [&](const std::function<void(HWND sheet)>& act) {
        whenDialogOpens([&](HWND window) { return textOf(window).find(name) != std::u16string::npos; }, act);
        return DocumentPropertiesW(GetDesktopWindow(), preferences.printer, name.data(),
                                   preferences.devmode.get(), nullptr,
                                   DM_IN_PROMPT | DM_OUT_BUFFER | DM_OUT_DEFAULT);
    };
    // Without DM_IN_PROMPT no dialog appears; the call just fetches the stored settings into the
    // devmode.
    const auto stored = [&] {
        DocumentPropertiesW(nullptr, preferences.printer, name.data(), preferences.devmode.get(), nullptr,
                            DM_OUT_BUFFER);
        return preferences.option("InputBin");
    };
    const auto choose = [](HWND sheet, const WCHAR* source) {
        EXPECT_TRUE(chooseEntry(showPage(sheet, u"Paper/Quality"), IDC_CBO_MEDIA_SOURCE_IS, source));
        click(sheet, IDOK);
    };
    // The outer sheet opens while the old source is still stored, and the inner one stores Tray 2.
    // Confirming the outer one without a change must not write its older source over that.
    show([&](HWND looking) {
        EXPECT_EQ(show([&](HWND sheet) { choose(sheet, u"Tray 2"); }), IDOK);
        click(looking, IDOK);
    });
    EXPECT_EQ(stored(), "Tray2");
    // Here the outer sheet does change the source, after the inner one has stored Tray 1, so its
    // Tray 3 wins.
    show([&](HWND changing) {
        EXPECT_EQ(show([&](HWND sheet) { choose(sheet, u"Tray 1"); }), IDOK);
        choose(changing, u"Tray 3");
    });
    EXPECT_EQ(stored(), "Tray3");
}

TEST_F(OptionRules, TheNewestChoiceAboutTheLayoutWins) {
    // Every row starts from what the rows before it left, so their order matters. The 2 x 2 poster
    // of the first is ended by the four pages of the second, these by the borderless paper of the
    // third, and that by manual two-sided printing in the fourth, which leaves plain A4.
    const struct {
        const WCHAR *feature, *option, *other;
        const char* becomes;
    } steps[] = {
        {u"Poster", u"2 x 2 poster", u"Pages per sheet", "1 page"},
        {u"Pages per sheet", u"4 pages per sheet", u"Poster", "Off"},
        {u"Paper size", u"A4 borderless", u"Pages per sheet", "1 page"},
        {u"Print on both sides", u"Manual", u"Paper size", "A4"},
        {u"Poster", u"3 x 3 poster", u"Turn the paper by hand", "Off"},
        {u"Print on both sides", u"Automatic", u"Poster", "Off"},
        {u"Paper size", u"A4 banner", u"Print on both sides", "Off"},
    };
    PageSheet preferences(kPhoto);
    preferences.show([&](HWND sheet, HWND) {
        const HWND page = showPage(sheet, u"Features");
        for (const auto& step : steps) {
            EXPECT_TRUE(page_tests::choose(page, step.feature, step.option));
            EXPECT_EQ(page_tests::chosen(page, step.other), step.becomes);
        }
        click(sheet, IDCANCEL);
    });
}

TEST_F(OptionRules, ColoursChosenInTheTreeStayWhenTheSheetIsOpenedAgain) {
    PageSheet preferences(u"Quorvane Breadth 600 Proof");
    // Without a choice the sheet is just opened and confirmed. The value must survive this, once
    // for "Gray" and once for "CMYK", so that neither can pass by being the preset.
    const auto confirmed = [&](const WCHAR* choice) {
        preferences.show([&](HWND sheet, HWND page) {
            if (choice) EXPECT_TRUE(chooseOption(page, u"Grayscale", choice));
            EXPECT_TRUE(click(sheet, IDOK));
        });
        return preferences.option("ColorModel");
    };
    EXPECT_EQ(confirmed(u"High quality"), "Gray");
    EXPECT_EQ(confirmed(nullptr), "Gray");
    EXPECT_EQ(confirmed(u"Off"), "CMYK");
    EXPECT_EQ(confirmed(nullptr), "CMYK");
}

TEST_F(OptionRules, MarginsAreOfferedWhereTheyCanBePrinted) {
    Preferences(kPhoto).show([](HWND sheet, HWND) {
        // Returns whether the margins could be turned on with the given way of printing on both
        // sides.
        const auto print = [&](const WCHAR* sides, const WCHAR* margins) {
            EXPECT_TRUE(page_tests::choose(showPage(sheet, u"Features"), u"Print on both sides", sides));
            return chooseOption(showOptions(sheet), margins, u"On");
        };
        EXPECT_FALSE(print(u"Automatic", u"Smallest margins")) << "the unit needs room at the edges";
        EXPECT_FALSE(print(u"Automatic", u"Same margins on all sides"));
        // The margins refused a line above are accepted once two-sided printing is off, so it was
        // this setting that stood in their way.
        EXPECT_TRUE(print(u"Off", u"Same margins on all sides"));
        EXPECT_TRUE(click(sheet, IDCANCEL));
    });
}

TEST_F(OptionRules, WhatOnlyARollCanIsOfferedForRolls) {
    // The switches do not share one word for being on: the last one stores "On", the others
    // "TRUE".
    const struct {
        const WCHAR *printer, *feature;
        const char *keyword, *on;
    } cases[] = {
        {kWidePostScript, u"Save paper on the roll", "ZVSaveRollPaper", "TRUE"},
        {kWidePostScript, u"Leave the paper uncut", "ZVDisableAutoCutter", "TRUE"},
        {kWidePostScript, u"No margins between pages", "ZVRemoveMarginsBetweenPages", "TRUE"},
        {kWidePostScript, u"Turn drawings to save paper", "ZVAutorotate", "TRUE"},
        {u"Quorvane Breadth 600 Proof", u"Turn by 90 degrees", "ZVTransverse", "On"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.keyword);
        PageSheet preferences(each.printer);
        preferences.show([&](HWND sheet, HWND tree) {
            // Chooses the source first, because it decides whether the feature can be turned on at
            // all.
            const auto canChoose = [&](const WCHAR* source) {
                EXPECT_TRUE(page_tests::choose(tree, u"Paper source", source));
                return chooseOption(tree, each.feature, u"On");
            };
            // The sheet comes first, while the feature is still off. In the other order a feature
            // already turned on could be mistaken for one that was accepted.
            EXPECT_FALSE(canChoose(u"Sheet"));
            EXPECT_TRUE(canChoose(u"Automatically Select"));
            EXPECT_TRUE(click(sheet, IDOK));
        });
        EXPECT_EQ(preferences.option(each.keyword), each.on);
    }
}

TEST_F(OptionRules, MarginsThatAShortcutEndsDontComeBack) {
    Preferences(u"Quorvane Breadth 1100 PS").show([](HWND sheet, HWND) {
        constexpr int kOlderMargins = IDC_CHECK_EMULATE_MARGINS;
        EXPECT_TRUE(click(showPage(sheet, u"Effects"), kOlderMargins));
        EXPECT_TRUE(chooseEntry(showPage(sheet, u"Printing Shortcuts"), IDC_CBO_DOCTYPE_SETTING, u"Draft"));
        // The Effects page has been shown before with the box ticked. Coming back to it must show
        // what the shortcut decided and not what the page had earlier.
        EXPECT_FALSE(page_tests::isChecked(showPage(sheet, u"Effects"), kOlderMargins));
        EXPECT_TRUE(click(sheet, IDCANCEL));
    });
}

TEST_F(OptionRules, ScalingReachesTheSettingsAndComesBack) {
    PageSheet preferences(kPhoto);
    // Types a scale if one is given, confirms the sheet and returns the value from the private
    // settings together with the one from the public devmode. With null it shows whether the
    // stored scale survives opening and closing.
    const auto scaled = [&](const WCHAR* typed) {
        preferences.show([&](HWND sheet, HWND page) {
            if (typed) {
                // The line is selected first, because the field 2001 serves whichever option is
                // selected; the number of copies is typed into the same one.
                EXPECT_TRUE(selectOption(page, u"Scaling"));
                SetDlgItemTextW(page, 2001, typed);
            }
            click(sheet, IDOK);
        });
        return std::pair(settingsBlockOf(preferences.devmode.get())->scalePercent,
                         int{preferences.devmode->dmScale});
    };
    EXPECT_EQ(scaled(u"50"), std::pair(50, 50));
    EXPECT_EQ(scaled(nullptr), std::pair(50, 50));
    preferences.show([&](HWND sheet, HWND page) {
        EXPECT_TRUE(page_tests::choose(page, u"Pages per sheet", u"2 pages per sheet"));
        // Several pages per sheet end the scaling of 50 percent. The check after the sheet is
        // closed shows that the 100 has reached both copies of the settings and stays there.
        EXPECT_EQ(optionLine(page, u"Scaling"), u"Scaling: 100 %");
        click(sheet, IDOK);
    });
    EXPECT_EQ(scaled(nullptr), std::pair(100, 100));
}

TEST_F(OptionRules, CopiesAreANumberThatIsPrinted) {
    PageSheet preferences(kOffice);
    preferences.show([&](HWND sheet, HWND page) {
        EXPECT_TRUE(selectOption(page, u"Copies:"));
        // Puts the keyboard focus into the number field, so that the typed digit arrives there.
        EXPECT_TRUE(click(page, 2001));
        platform::testing::type(u"5");
        // Going to another line ends the typing, and only then is the line of the copies read.
        EXPECT_TRUE(selectOption(page, u"TrueType fonts"));
        EXPECT_EQ(optionLine(page, u"Copies:"), u"Copies: 5, collated");
        click(sheet, IDOK);
    });
    EXPECT_EQ(preferences.devmode->dmCopies, 5);
}

TEST_F(OptionRules, AnAdjustedValueGoesWithItsSwitch) {
    PageSheet preferences(kPhoto);
    using namespace platform::drivercore;
    IUnknown* const core = createCoreInterface(printerOf(preferences.printer));
    // QueryInterface hands out a reference of its own, so the helper and the core are each
    // released below.
    IPrintCoreHelper* helper = nullptr;
    ASSERT_EQ(core->QueryInterface(IID_IPrintCoreHelper, reinterpret_cast<void**>(&helper)), S_OK);
    const PRINT_FEATURE_OPTION adjusted[] = {{"ZVDryTimeOption", "On"}, {"ZVDryTime", "15"}};
    DEVMODEW* const devmode = preferences.devmode.get();
    // The 15 is written through the driver's core, as the sheet offers just the switch and no
    // number. Both entries go in one call, with 2 as their count.
    EXPECT_EQ(helper->SetOptions(devmode, devmodeSize(*devmode), FALSE, adjusted, 2, nullptr, nullptr), S_OK);
    helper->Release();
    core->Release();

    struct Case {
        const WCHAR* option;
        const char* time;
    };
    // "On" has to come first: it keeps the adjusted 15, whereas "Off" sets the time to 0 and would
    // leave nothing to keep.
    for (const Case& each : {Case{u"On", "15"}, Case{u"Off", "0"}}) {
        preferences.show([&](HWND sheet, HWND page) {
            EXPECT_TRUE(page_tests::choose(page, u"Paper type", u"Plain paper"));
            EXPECT_TRUE(chooseOption(page, u"Let the ink dry longer", each.option));
            click(sheet, IDOK);
        });
        EXPECT_EQ(preferences.option("ZVDryTime"), each.time);
    }
}

TEST_F(OptionRules, PicturesForDocumentsAreTooCoarseAt300Dpi) {
    PageSheet preferences(u"Quorvane Officeline C640 PS");
    preferences.show([&](HWND sheet, HWND page) {
        EXPECT_TRUE(chooseOption(page, u"PostScript is made for", u"Pictures in documents (EPS)"));
        // The later choice wins: 300 dpi is accepted, and the earlier one for pictures gives way
        // to fast printing.
        EXPECT_TRUE(chooseOption(page, u"Resolution", u"300 dpi"));
        EXPECT_EQ(optionLine(page, u"PostScript is made for"), u"PostScript is made for: Fast printing");
        click(sheet, IDCANCEL);
    });
}

TEST_F(OptionRules, HelpTellsOfWhatPrintersOfferInEachLanguage) {
    // Opening a sheet unpacks the help file that is read below, so this has to happen first even
    // though nothing is chosen.
    Preferences(kPhoto).show([](HWND sheet, HWND) { click(sheet, IDCANCEL); });
    const auto pages = helpFilePath(Printer(kPhoto, PRINTER_ACCESS_USE).get(), HelpFile::PopUps);
    ASSERT_TRUE(pages);
    EXPECT_NE(platform::topicText(*pages, 15147), u"") << "the sheet unpacked it";
    for (const auto& package : platform::drivercore::packagesIn(platform::driverDisk())) {
        const auto description = platform::drivercore::readDescription(platform::driverDisk() /
                                                                       platform::toUtf8(package.dataFile));
        const auto file = platform::joinPath(platform::kDriverFolder, package.helpFile);
        for (const auto& feature : description->features)
            EXPECT_TRUE(!feature.helpIndex || !platform::topicText(file, feature.helpIndex).empty())
                << feature.keyword;
    }

    platform::Cabinet cabinet(platform::driverDisk() / "quorvane.cab");
    EXPECT_THAT(cabinet.files(), SizeIs(3));
    // Each language adds its topic lines joined into one string. Equal strings fall together in
    // the set, so a size of 1 proves that all three files have the same topics in the same order,
    // while a topic missing from one would make it 2.
    std::set<std::string> topics;  // of each language
    for (const auto& file : cabinet.files()) {
        std::string text, line, headings;
        // The contents may arrive in several pieces, so they are appended and split into lines
        // afterwards.
        cabinet.extract(file, [&](const char* data, std::size_t size) { text.append(data, size); });
        for (std::istringstream lines(text); std::getline(lines, line);)
            if (line.starts_with(".topic")) headings += line;
        topics.insert(headings);
    }
    EXPECT_THAT(topics, SizeIs(1));
}

TEST_F(OptionRules, OpeningASheetChangesNothing) {
    for (const auto& package : platform::drivercore::packagesIn(platform::driverDisk())) {
        SCOPED_TRACE(platform::toUtf8(package.printerName));
        PageSheet preferences(package.printerName);
        // Reads the options from the devmode at each call, so the same function gives the state
        // before and after the sheet.
        const auto options = [&] {
            return platform::drivercore::jobSettings(preferences.name, preferences.devmode.get())->options;
        };
        const auto before = options();
        EXPECT_EQ(preferences.show([&](HWND sheet, HWND page) {
            // Nothing may be waiting for an undo, which would mean that a rule had changed
            // something while the sheet was opening.
            EXPECT_FALSE(undoOptions(page));
            keepPicture(sheet, platform::toUtf8(package.printerName));
            // Closes with OK, because Cancel would discard any unwanted change and the comparison
            // below would then prove nothing.
            click(sheet, IDOK);
        }),
                  IDOK);
        EXPECT_EQ(options(), before);
    }
}
}  // namespace
