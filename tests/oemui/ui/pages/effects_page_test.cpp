/*
 * Drives the Effects page and the watermark editor behind it with the clicks, keys and list
 * choices of a person, then compares the controls, the settings, the driver options and the
 * printed sides with what is expected. A PageSheet stands for one printer's settings, and use()
 * opens one of its pages and runs a callback on the page's window. Settings carry over from one
 * use() to the next on the same sheet, so the order of the blocks within a test matters. Answers
 * to message boxes, and what to do in a dialog, have to be set up before the click or key that
 * brings them up.
 */
#include "resources/effects_page.h"

#include "../page_sheet.h"
#include "owned.h"
#include "printer_data.h"
#include "resources/page_controls.h"
#include "settings/user_forms.h"
#include "testing/shell.h"
#include "testing/users.h"

using namespace page_tests;
using platform::testing::chooseEntry;
using platform::testing::click;
using platform::testing::press;
using platform::testing::textOf;
using platform::testing::whenDialogOpens;
using testing::ElementsAre;

namespace {
constexpr WCHAR kEffects[] = u"Effects";

class EffectsPageTest : public PageTest {
protected:
    // Types a percentage and then moves the focus to the scaling button, so that the box is left
    // and its limits take effect. The bar is compared before the focus moves, which shows that it
    // follows the typing itself. Only 50 is compared there, because the other texts are empty or
    // outside what the office printer takes.
    static void typeScale(HWND page, std::u16string_view text) {
        EXPECT_TRUE(click(page, IDC_TXT_NORMAL_SIZE));
        platform::testing::type(text);
        if (text == u"50") EXPECT_EQ(GetScrollPos(GetDlgItem(page, IDC_CTL_HSCROLL), SB_CTL), 50);
        SetFocus(GetDlgItem(page, IDC_RB_SCALING));
    }
};

TEST_F(EffectsPageTest, DocumentsAreBroughtToOtherPaper) {
    PageSheet sheet(kOffice);
    sheet.use(kEffects, [](HWND page) {
        EXPECT_FALSE(isEnabled(page, IDC_CBO_DEST_PAPER_SIZE));
        ASSERT_TRUE(click(page, IDC_RB_PRINT_DOC_ON));
        EXPECT_EQ(shown(page, IDC_CBO_DEST_PAPER_SIZE), "A4");
        ASSERT_TRUE(chooseEntry(page, IDC_CBO_DEST_PAPER_SIZE, u"A5"));
        // A5 is 148 by 210 mm and A4 is 210 by 297 mm. 148/210 is 0.7047 and 210/297 is 0.7070;
        // the smaller ratio, cut to whole percent, is 70.
        EXPECT_EQ(textOf(page, IDC_TXT_NORMAL_SIZE), u"70");
    });
    EXPECT_EQ(sheet.settings().fitPaperSize, DMPAPER_A5);
    const auto printed = sheet.print(1);
    ASSERT_EQ(printed.sides.size(), 1u);
    // Paper sizes are in thousandths of a millimetre, so 148000 is the 148 mm width of A5.
    EXPECT_EQ(printed.sides[0].paper.cx, 148000);
    const RECT page = printed.sides[0].pages.at(0).document;
    // The rectangle is in dots; dividing by the dots per inch and multiplying by 25.4 turns its
    // width into millimetres.
    const double millimetres = 25.4 * (page.right - page.left) / printed.sides[0].dotsPerInch.cx;
    // 0.7 * 201.5 is 141.05, so widths from 138.05 to 144.05 mm pass. That is less than the whole
    // 148 mm of the sheet, because only the printable width of the A4 page is scaled.
    EXPECT_NEAR(millimetres, 0.7 * 201.5, 3) << "of the printable part";
    sheet.use(u"Paper/Quality", [](HWND page) { ASSERT_TRUE(choose(page, u"Paper size", u"A3")); });
    // The target is still A5 while the document is now A3: 148/297 is 0.498, which is cut to 49.
    // The scale is worked out again although the Effects page wasn't opened in between.
    EXPECT_EQ(sheet.settings().documentScale, 49) << "follows the document's paper";
    sheet.use(u"Paper/Quality", [](HWND page) { ASSERT_TRUE(choose(page, u"Paper size", u"A4")); });

    sheet.use(kEffects, [](HWND page) {
        EXPECT_TRUE(isChecked(page, IDC_RB_PRINT_DOC_ON));
        // Opening the page again must show the kept choice without counting as a change. Only the
        // new target paper below makes Apply available.
        EXPECT_FALSE(canApply(page));
        ASSERT_TRUE(chooseEntry(page, IDC_CBO_DEST_PAPER_SIZE, u"Letter"));
        EXPECT_TRUE(canApply(page));
        ASSERT_TRUE(click(page, IDC_RB_ACTUAL_SIZE));
    });
    // 210000 is the width of A4. Letter, 215.9 mm wide, was chosen just before, but the actual
    // size drops the target paper.
    EXPECT_EQ(sheet.print(1).sides.at(0).paper.cx, 210000);
}

// Two-sided printing becomes manual if either the document's paper or the paper it is printed on
// is an envelope. The second and third cases put the envelope on one side each.
TEST_F(EffectsPageTest, PaperThatTheUnitCantTurnIsTurnedByHand) {
    struct Case {
        std::u16string_view document, printed;
        int byHand;
    };
    for (const Case& test :
         {Case{u"A4", u"A5", 0}, {u"A4", u"Envelope C5", 1}, {u"Envelope Monarch", u"A4", 1}}) {
        PageSheet sheet(kOffice);
        const auto printOn = [&](std::u16string_view paper) {
            sheet.use(kEffects, [&](HWND page) {
                // The button is clicked only if it isn't on yet, since this runs twice on the same
                // sheet.
                ASSERT_TRUE(isChecked(page, IDC_RB_PRINT_DOC_ON) || click(page, IDC_RB_PRINT_DOC_ON));
                ASSERT_TRUE(chooseEntry(page, IDC_CBO_DEST_PAPER_SIZE, paper));
            });
        };
        sheet.use(u"Paper/Quality",
                  [&](HWND page) { ASSERT_TRUE(choose(page, u"Paper size", test.document)); });
        printOn(test.printed);
        sheet.use(u"Finishing", [](HWND page) {
            // The result isn't asserted here; the Stapling option below decides, and it has to be
            // None wherever the sheets are turned by hand.
            choose(page, u"Staple", u"One, left corner");
            ASSERT_TRUE(click(page, IDC_CHK_DUPLEX));
            EXPECT_TRUE(isChecked(page, IDC_CHK_DUPLEX));
        });
        // Turning by hand is still two-sided printing, so duplex stays set in all three cases.
        EXPECT_NE(sheet.settings().duplex, DMDUP_SIMPLEX);
        EXPECT_EQ(sheet.settings().manualTwoSided, test.byHand);
        EXPECT_EQ(sheet.option("Stapling"), test.byHand ? "None" : "1left") << "not halfway";
        printOn(u"Letter");
        // Letter replaces only the printed paper. The A4 documents go back to 0, also the one that
        // had the C5 envelope as its target, while the Monarch document stays at 1 because it is
        // itself an envelope.
        EXPECT_EQ(sheet.settings().manualTwoSided, test.document != u"A4") << "with paper that it can turn";
    }
}

TEST_F(EffectsPageTest, PercentagesStayWithinWhatThePrinterTakes) {
    struct Case {
        const WCHAR* printer;
        std::u16string_view typed;
        int percent;
    };
    // The office printer takes 25 to 400 percent, so 5 is raised to 25 and 999 lowered to 400,
    // while the wide PostScript printer takes 999 as it is. An empty box counts as 100.
    for (const Case& test : {Case{kOffice, u"50", 50},
                             {kOffice, u"5", 25},
                             {kOffice, u"999", 400},
                             {kWidePostScript, u"999", 999},
                             {kOffice, u"", 100}}) {
        PageSheet sheet(test.printer);
        sheet.use(kEffects, [&](HWND page) {
            ASSERT_TRUE(click(page, IDC_RB_SCALING));
            // The choice of scaling is kept apart from the number. If it were derived from a
            // percentage other than 100, the button would spring back here and in the case of the
            // empty box.
            EXPECT_TRUE(isChecked(page, IDC_RB_SCALING)) << "also at 100 percent";
            typeScale(page, test.typed);
            EXPECT_TRUE(isChecked(page, IDC_RB_SCALING));
        });
        EXPECT_EQ(sheet.settings().scalePercent, test.percent)
            << platform::toUtf8(std::u16string(test.typed));
    }
}

TEST_F(EffectsPageTest, ADigitReplacesThePercentageThatTheBarSet) {
    PageSheet sheet(kOffice);
    sheet.use(kEffects, [](HWND page) {
        ASSERT_TRUE(click(page, IDC_RB_SCALING));
        // The point is at the left end of the bar, where a click goes down by one step, from 100
        // to 99.
        ASSERT_TRUE(platform::testing::clickAt(GetDlgItem(page, IDC_CTL_HSCROLL), 3, 5));
        EXPECT_EQ(textOf(page, IDC_TXT_NORMAL_SIZE), u"99");
        // Nothing clicks into the box first. The digits have to reach it straight from the bar and
        // replace the 99 rather than be added to it.
        platform::testing::type(u"75");
    });
    EXPECT_EQ(sheet.settings().scalePercent, 75);
}

TEST_F(EffectsPageTest, PostScriptDriversScaleByTheirOwnOptions) {
    PageSheet sheet(kOfficePostScript);
    sheet.use(kEffects, [](HWND page) {
        ASSERT_TRUE(click(page, IDC_RB_PRINT_DOC_ON));
        ASSERT_TRUE(chooseEntry(page, IDC_CBO_DEST_PAPER_SIZE, u"Letter"));
    });
    EXPECT_EQ(sheet.option("ZVPSDocumentOptions"), "Fit");
    EXPECT_EQ(sheet.option("ZVPSAutoScaling"), "LETTER");
    sheet.use(kEffects, [](HWND page) { ASSERT_TRUE(click(page, IDC_RB_ACTUAL_SIZE)); });
    EXPECT_EQ(sheet.option("ZVPSAutoScaling"), "Off");

    // To a size that a person named.
    ASSERT_TRUE(saveUserForm(Printer(kOfficePostScript, PRINTER_ALL_ACCESS).get(), u"Ticket",
                             {105000, 210000}, false));
    // The page is opened anew after the form was saved, and its list then offers the new size.
    sheet.use(kEffects, [](HWND page) {
        ASSERT_TRUE(click(page, IDC_RB_PRINT_DOC_ON));
        ASSERT_TRUE(chooseEntry(page, IDC_CBO_DEST_PAPER_SIZE, u"Ticket"));
    });
    // The option only says that the size is a custom one; the measures travel in the two settings
    // below, in thousandths of a millimetre, so 105000 is 105 mm.
    EXPECT_EQ(sheet.option("ZVPSAutoScaling"), "ZVCustomPaperSize");
    EXPECT_EQ(sheet.settings().customTargetWidth, 105000);
    EXPECT_EQ(sheet.settings().customTargetLength, 210000);
}

TEST_F(EffectsPageTest, OneWayOfMarginsExcludesTheOthers) {
    PageSheet sheet(kInk);
    // Works the margin out from the current devmode at each call, so the value before the change
    // can be compared with the one after it.
    const auto lowerMargin = [&] {
        return platform::drivercore::jobSettings(sheet.name, sheet.devmode.get())->unprintable.bottom;
    };
    const LONG usual = lowerMargin();
    sheet.use(kEffects, [](HWND page) {
        ASSERT_TRUE(click(page, IDC_CHECK_SYMMETRICAL_MARGINS));
        EXPECT_FALSE(isEnabled(page, IDC_CHECK_MINIMIZE_MARGINS));
        // The second click turns the symmetrical margins off again, because the other box can't be
        // clicked while they are on.
        ASSERT_TRUE(click(page, IDC_CHECK_SYMMETRICAL_MARGINS));
        // The driver asks before it.
        platform::testing::answerMessageBoxes({IDCANCEL, IDOK});
        // This click gets the Cancel: the box stays unchecked and the symmetrical margins stay
        // available. The same click below gets the OK and takes hold.
        ASSERT_TRUE(click(page, IDC_CHECK_MINIMIZE_MARGINS));
        EXPECT_FALSE(isChecked(page, IDC_CHECK_MINIMIZE_MARGINS));
        EXPECT_TRUE(isEnabled(page, IDC_CHECK_SYMMETRICAL_MARGINS));
        ASSERT_TRUE(click(page, IDC_CHECK_MINIMIZE_MARGINS));
    });
    EXPECT_EQ(sheet.option("ZVMinimizeMargins"), "TRUE");
    EXPECT_EQ(sheet.option("ZVReportSymmetricMargins"), "FALSE");
    EXPECT_LT(lowerMargin(), usual);
}

TEST_F(EffectsPageTest, AWatermarkLiesAcrossTheFirstPageOrAll) {
    // Gives one entry for each printed side, taken from the first page on it.
    const auto marked = [](const platform::PrintLog& log) {
        std::vector<bool> result;
        for (const auto& side : log.sides) result.push_back(side.pages.at(0).watermarked);
        return result;
    };
    PageSheet sheet(kOffice);
    sheet.use(kEffects, [](HWND page) {
        // No watermark is chosen yet, so there is nothing to limit to the first page.
        EXPECT_FALSE(isEnabled(page, IDC_CHK_FIRST_PAGE_WM));
        ASSERT_TRUE(chooseEntry(page, IDC_CBO_WATERMARKS, u"Draft"));
    });
    EXPECT_THAT(marked(sheet.print(2)), ElementsAre(true, true));
    sheet.use(kEffects, [](HWND page) {
        EXPECT_EQ(shown(page, IDC_CBO_WATERMARKS), "Draft");
        ASSERT_TRUE(click(page, IDC_CHK_FIRST_PAGE_WM));
    });
    EXPECT_THAT(marked(sheet.print(2)), ElementsAre(true, false));
    sheet.use(kEffects, [](HWND page) {
        SetFocus(GetDlgItem(page, IDC_CBO_WATERMARKS));
        // F4 opens the list, Home goes to its first entry, which stands for no watermark, and Tab
        // accepts it and moves on.
        for (const int key : {VK_F4, VK_HOME, VK_TAB}) platform::testing::press(key);
        EXPECT_FALSE(isChecked(page, IDC_CHK_FIRST_PAGE_WM)) << "the next one lies across all again";
        // Tab would stop at the first-page box if that were still enabled. It has to be disabled
        // before the focus moves, so that the focus goes on to the button.
        EXPECT_EQ(GetFocus(), GetDlgItem(page, IDC_BTN_EDIT_WM)) << "the box before it is disabled now";
    });
    EXPECT_THAT(marked(sheet.print(2)), ElementsAre(false, false));
}

TEST_F(EffectsPageTest, AWatermarkThatIsGoneIsntPrintedButOneOfAnotherLanguageIs) {
    const auto opened = [](const WCHAR* name) {
        PageSheet sheet(kOffice);
        // Writes into the sheet's devmode directly, as if a document brought along a watermark
        // that was chosen elsewhere. The page itself offers only those in its list.
        auto& settings = const_cast<PrivateDevmode&>(sheet.settings());
        copyText(settings.watermark.name, name);
        copyText(settings.watermark.text, name);
        settings.watermarkOn = 1;
        // Opening a page is enough for the check, and it needn't be the Effects page; the callback
        // does nothing.
        sheet.use(u"Paper/Quality", [](HWND) {});
        return sheet.settings().watermarkOn;
    };
    EXPECT_EQ(opened(u"Draft"), 1);
    // Entwurf is the German word for Draft, so it counts as one of the driver's own and stays on.
    // The name below belongs to none of them and is switched off.
    EXPECT_EQ(opened(u"Entwurf"), 1);
    EXPECT_EQ(opened(u"For Anna"), 0);
}

// --- the editor

class WatermarkEditor : public EffectsPageTest {
protected:
    // Writes a lock into the printer's data, which takes full access to the printer. A failed
    // assertion leaves only this function, and the test goes on.
    static void lock(const WCHAR* setting) {
        const Printer printer(kOffice, PRINTER_ALL_ACCESS);
        ASSERT_TRUE(writePrinterText(printer.get(), u"KFGLockData\\Printing", setting, u"Lock"));
    }
    /// Opens it from the page and leaves it by the button.
    static void edit(HWND page, int leave, const std::function<void(HWND dialog)>& act) {
        // This comes before the click, because the click returns only after the dialog has closed.
        // The copies taken by the lambda keep the actions and the button usable until then.
        whenDialogOpens(u"Watermark Details", [=](HWND dialog) {
            act(dialog);
            EXPECT_TRUE(click(dialog, leave));
        });
        ASSERT_TRUE(click(page, IDC_BTN_EDIT_WM));
    }
};

TEST_F(WatermarkEditor, MakesOneThatIsChosenPrintedAndKept) {
    PageSheet sheet(kOffice);
    sheet.use(kEffects, [](HWND page) {
        edit(page, IDOK, [](HWND dialog) {
            // Deleting the only letter leaves the message empty for a moment. The text typed next
            // must stand alone, without any rest of what the editor puts in an empty box.
            typeInto(dialog, IDC_TXT_WM_MSG, u"F");
            press(VK_BACK);
            typeInto(dialog, IDC_TXT_WM_MSG, u"For Anna");
            ASSERT_TRUE(chooseEntry(dialog, IDC_CBOEX_FONT_CLR, u"Red"));
            ASSERT_TRUE(click(dialog, IDC_RB_HORZ));
            const HWND picture = GetDlgItem(dialog, IDC_BTN_PREVIEW_PORT);
            // A right click on the preview asks for its help, and the last request recorded must
            // carry the preview's own topic.
            EXPECT_TRUE(platform::testing::clickAt(picture, 3, 3, platform::testing::MouseButton::Right));
            const auto asked = platform::testing::helpRequests();
            ASSERT_FALSE(asked.empty());
            EXPECT_EQ(asked.back().topics.at(0).second, 14060u);
        });
        EXPECT_EQ(shown(page, IDC_CBO_WATERMARKS), "For Anna");
        EXPECT_TRUE(canApply(page));
    });
    const WatermarkRecord& watermark = sheet.settings().watermark;
    EXPECT_EQ(textIn(watermark.text), u"For Anna");
    EXPECT_EQ(watermark.colour, 1);
    EXPECT_EQ(watermark.angle, 0);
    EXPECT_TRUE(sheet.print(1).sides.at(0).pages.at(0).watermarked);

    // A second sheet of the same printer finds the watermark in its list with its colour, so it
    // was saved outside the first sheet's settings.
    PageSheet other(kOffice);
    other.use(kEffects, [](HWND page) { EXPECT_TRUE(chooseEntry(page, IDC_CBO_WATERMARKS, u"For Anna")); });
    EXPECT_EQ(other.settings().watermark.colour, 1);
}

TEST_F(WatermarkEditor, AMessageTypedAnewReplacesTheOneThatCameBack) {
    PageSheet sheet(kOffice);
    sheet.use(kEffects, [](HWND page) {
        edit(page, IDOK, [](HWND dialog) {
            ASSERT_TRUE(click(dialog, IDC_BTN_NEW));
            // An emptied message doesn't stay empty: Untitled comes back, and what is typed next
            // replaces it as a whole.
            typeInto(dialog, IDC_TXT_WM_MSG, u"");
            EXPECT_EQ(textOf(dialog, IDC_TXT_WM_MSG), u"Untitled");
            platform::testing::type(u"Hidden");
            // One undo takes back the whole word and restores Untitled, which must again give way
            // to the next typing.
            press('Z', {.control = true});
            EXPECT_EQ(textOf(dialog, IDC_TXT_WM_MSG), u"Untitled");
            platform::testing::type(u"Secret");
        });
        EXPECT_EQ(shown(page, IDC_CBO_WATERMARKS), "Secret");
    });
}

TEST_F(WatermarkEditor, TakesOnlyWhatWasTypedWhereverTheCaretWas) {
    PageSheet sheet(kOffice);
    sheet.use(kEffects, [](HWND page) {
        edit(page, IDOK, [](HWND dialog) {
            const HWND message = GetDlgItem(dialog, IDC_TXT_WM_MSG);
            // The places differ in how far to the right the click lands, so the caret may stand
            // before, within or behind the text in the box.
            for (const int place : {3, 25, 150}) {
                SCOPED_TRACE(place);
                ASSERT_TRUE(chooseEntry(dialog, IDC_LST_WM_NAMES, u" [none]"));
                EXPECT_TRUE(platform::testing::clickAt(message, place, 8));
                // Backspace has nothing of the user's to delete here, and must not leave a part of
                // the text that was shown.
                press(VK_BACK);
                press(VK_BACK);
                platform::testing::type(u"Urgent");
                EXPECT_EQ(textOf(message), u"Urgent");
                // Six presses remove the six letters of Urgent. Just before the last one the
                // message is U, which must not be what comes back.
                for (int letter = 0; letter < 6; ++letter) press(VK_BACK);
                EXPECT_EQ(textOf(message), u"Untitled") << "nobody meant the first letter alone";
                ASSERT_TRUE(click(dialog, IDC_BTN_NEW));
                EXPECT_TRUE(platform::testing::clickAt(message, place, 8));
                platform::testing::type(u"Up");
                EXPECT_EQ(textOf(message), u"Up");
                // Cutting the whole message brings the editor's own text back. Pasting at any
                // caret place must replace that text just as typing does.
                press('A', {.control = true});
                press('X', {.control = true});
                EXPECT_TRUE(platform::testing::clickAt(message, place, 8));
                press('V', {.control = true});
                EXPECT_EQ(textOf(message), u"Up");
            }
            // Now the message is the user's own, so the caret counts again: after Home the new
            // word goes in front of Up.
            press(VK_HOME);
            platform::testing::type(u"Hurry ");
            // Going on to another box must not lose the message that was just typed.
            typeInto(dialog, IDC_TXT_FONT_SIZE, u"60");
        });
        EXPECT_EQ(shown(page, IDC_CBO_WATERMARKS), "Hurry Up");
    });
    EXPECT_EQ(textIn(sheet.settings().watermark.text), u"Hurry Up");
}

TEST_F(WatermarkEditor, LocksChangeItsHelpAlone) {
    const std::pair<int, const WCHAR*> locks[] = {{IDC_TXT_WM_MSG, u"WMText"},
                                                  {IDC_CBO_FONT_STYLE, u"WMFontStyle"}};
    for (const auto& [control, name] : locks) lock(name);
    PageSheet sheet(kOffice);
    sheet.use(kEffects, [&](HWND page) {
        edit(page, IDOK, [&](HWND dialog) {
            ASSERT_TRUE(click(dialog, IDC_BTN_NEW));
            // The button for a new one leaves the focus in the message, so the typing needs no
            // click.
            platform::testing::type(u"Mine");
            for (const auto& [control, name] : locks) {
                EXPECT_TRUE(isEnabled(dialog, control));
                SetFocus(GetDlgItem(dialog, control));
                press(VK_F1);
                // Both controls answer F1 with the same topic, although they are different
                // controls. The lock changes that answer and leaves them enabled.
                EXPECT_EQ(platform::testing::helpRequests().back().topics.at(0).second, 15147u);
            }
        });
        EXPECT_EQ(shown(page, IDC_CBO_WATERMARKS), "Mine");
    });
    EXPECT_EQ(textIn(sheet.settings().watermark.text), u"Mine");
}

TEST_F(WatermarkEditor, OneThatALockRefusesStaysAsItIs) {
    PageSheet sheet(kOffice);
    sheet.use(kEffects, [&](HWND page) {
        edit(page, IDOK, [&](HWND dialog) {
            // Each is named after its colour. Blue is made last and is therefore the one chosen
            // when the editor closes.
            for (const WCHAR* const colour : {u"Red", u"Blue"}) {
                ASSERT_TRUE(click(dialog, IDC_BTN_NEW));
                platform::testing::type(colour);
                ASSERT_TRUE(chooseEntry(dialog, IDC_CBOEX_FONT_CLR, colour));
            }
        });
        // The lock is set between two openings of the editor while the page stays open, and it
        // already holds for the second one.
        lock(u"WMColor");
        edit(page, IDOK, [&](HWND dialog) {
            platform::testing::answerMessageBoxes({IDOK});
            // Going from Blue to Red would change the locked colour. The result isn't asserted,
            // since the choice is refused with one message and Blue stays.
            chooseEntry(dialog, IDC_LST_WM_NAMES, u"Red");
            EXPECT_EQ(platform::testing::takeMessageBoxes().size(), 1u);
            EXPECT_EQ(textOf(dialog, IDC_TXT_WM_MSG), u"Blue");
        });
        EXPECT_EQ(shown(page, IDC_CBO_WATERMARKS), "Blue");
        // Only the choice is refused; Red itself remains in the list.
        EXPECT_THAT(entriesOf(page, IDC_CBO_WATERMARKS), testing::Contains("Red"));
    });
}

TEST_F(WatermarkEditor, NoSizeIsTheFormerOne) {
    PageSheet(kOffice).use(kEffects, [](HWND page) {
        ASSERT_TRUE(chooseEntry(page, IDC_CBO_WATERMARKS, u"Draft"));
        edit(page, IDOK, [](HWND dialog) {
            const std::u16string before = textOf(dialog, IDC_TXT_FONT_SIZE);
            for (const WCHAR* const size : {u"0", u""}) {
                typeInto(dialog, IDC_TXT_FONT_SIZE, size);
                // Typing no characters needn't remove what is there, so the box is emptied with
                // Delete.
                if (!*size) press(VK_DELETE);
                // The size is judged when the box is left, and both zero and nothing bring back
                // the one from before.
                press(VK_TAB);
                EXPECT_EQ(textOf(dialog, IDC_TXT_FONT_SIZE), before);
            }
        });
    });
}

TEST_F(WatermarkEditor, ArrowKeysGoThroughTheList) {
    PageSheet sheet(kOffice);
    sheet.use(kEffects, [](HWND page) {
        edit(page, IDOK, [](HWND dialog) {
            EXPECT_EQ(GetFocus(), GetDlgItem(dialog, IDC_TXT_WM_MSG));
            SetFocus(GetDlgItem(dialog, IDC_LST_WM_NAMES));
            // The list starts at the entry for none. The message must follow the arrow keys
            // without a click or Enter.
            press(VK_DOWN);
            press(VK_DOWN);
            EXPECT_EQ(textOf(dialog, IDC_TXT_WM_MSG), u"Draft");
        });
    });
}

TEST_F(WatermarkEditor, CancelTakesBackTheChoiceButNotWhatWasRenamedOrDeleted) {
    PageSheet sheet(kOffice);
    sheet.use(kEffects, [](HWND page) {
        ASSERT_TRUE(chooseEntry(page, IDC_CBO_WATERMARKS, u"Draft"));
        edit(page, IDCANCEL, [](HWND dialog) {
            typeInto(dialog, IDC_TXT_WM_MSG, u"Version 2");
            ASSERT_TRUE(chooseEntry(dialog, IDC_LST_WM_NAMES, u"Confidential"));
            // Deleting asks first, so the answer has to be waiting.
            platform::testing::answerMessageBoxes({IDOK});
            ASSERT_TRUE(click(dialog, IDC_BTN_DEL));
            ASSERT_TRUE(click(dialog, IDC_BTN_NEW));
        });
        // Cancel returns to the watermark chosen before, which was Draft and now bears its new
        // name. Confidential stays deleted, and the new one that was never named is dropped.
        EXPECT_EQ(shown(page, IDC_CBO_WATERMARKS), "Version 2");
        EXPECT_FALSE(chooseEntry(page, IDC_CBO_WATERMARKS, u"Confidential"));
        EXPECT_FALSE(chooseEntry(page, IDC_CBO_WATERMARKS, u"Untitled"));
    });
    // The rename also reaches the sheet's settings, although the dialog was cancelled.
    EXPECT_EQ(textIn(sheet.settings().watermark.text), u"Version 2");
}

TEST_F(WatermarkEditor, LeavesThePrintersToThoseWhoMayChangeThem) {
    {
        // Opening the page before the other user signs in brings the driver's own watermarks to
        // the printer; the block closes this sheet first.
        PageSheet sheet(kOffice);
        sheet.use(kEffects, [](HWND page) { EXPECT_EQ(shown(page, IDC_CBO_WATERMARKS), " [none]"); });
    }
    platform::testing::signIn(platform::testing::plainUser());
    {
        PageSheet sheet(kOffice);
        sheet.use(kEffects, [](HWND page) {
            edit(page, IDOK, [](HWND dialog) {
                ASSERT_TRUE(chooseEntry(dialog, IDC_LST_WM_NAMES, u"Draft"));
                // A plain user may choose a shared watermark but not change or delete it. Making a
                // new one is still allowed.
                EXPECT_FALSE(isEnabled(dialog, IDC_TXT_WM_MSG));
                EXPECT_FALSE(isEnabled(dialog, IDC_BTN_DEL));
                ASSERT_TRUE(click(dialog, IDC_BTN_NEW));
                typeInto(dialog, IDC_TXT_WM_MSG, u"Mine");
                platform::testing::keepPicture(dialog, "own_watermark");
            });
        });
        EXPECT_EQ(textIn(sheet.settings().watermark.name), u"Mine");
    }
    // The same user finds the new one in a fresh sheet, while the next sign-in doesn't, so it was
    // kept for that user and not with the printer.
    PageSheet again(kOffice);
    again.use(kEffects, [](HWND page) { EXPECT_TRUE(chooseEntry(page, IDC_CBO_WATERMARKS, u"Mine")); });
    platform::testing::signIn({});
    PageSheet other(kOffice);
    other.use(kEffects, [](HWND page) { EXPECT_FALSE(chooseEntry(page, IDC_CBO_WATERMARKS, u"Mine")); });
}

TEST_F(WatermarkEditor, LosesNoneWithoutAWordWhenTheyCantBeSaved) {
    {
        PageSheet(kOffice).use(kEffects, [](HWND) {});
    }  // brings the driver's own
    platform::testing::signIn(platform::testing::plainUser());
    // A plain user's watermarks go to the user's own registry key. Refusing to set values there
    // makes saving fail.
    platform::testing::refuseKey(u"HKEY_CURRENT_USER\\Software\\Quorvane", KEY_SET_VALUE);
    PageSheet sheet(kOffice);
    sheet.use(kEffects, [](HWND page) {
        EXPECT_FALSE(canApply(page));
        edit(page, IDOK, [](HWND dialog) { typeInto(dialog, IDC_TXT_WM_MSG, u"Mine"); });
        platform::testing::answerMessageBoxes({IDCANCEL, IDOK});
        // The parent of the page is the sheet, so this is the sheet's OK. The first message is
        // answered with Cancel, which keeps the sheet open with the watermark still chosen.
        EXPECT_TRUE(click(GetParent(page), IDOK));
        EXPECT_EQ(shown(page, IDC_CBO_WATERMARKS), "Mine") << "and the sheet is still open";
    });
    // The messages are counted after use() has returned, so one that appears while the sheet
    // closes is included.
    EXPECT_EQ(platform::testing::takeMessageBoxes().size(), 2u);
}

TEST_F(WatermarkEditor, GivesEachItsOwnNameWhateverItsMessage) {
    PageSheet sheet(kOffice);
    sheet.use(kEffects, [](HWND page) {
        edit(page, IDOK, [](HWND dialog) {
            ASSERT_TRUE(click(dialog, IDC_BTN_NEW));
            typeInto(dialog, IDC_TXT_WM_MSG, u"Draft");
        });
        // Names have to differ, but messages may be equal. The second Draft gets a number in its
        // name only, as the text compared at the end shows.
        EXPECT_EQ(shown(page, IDC_CBO_WATERMARKS), "Draft #2");
        // What stands for none is no name.
        edit(page, IDOK, [](HWND dialog) {
            typeInto(dialog, IDC_TXT_WM_MSG, u" [none]");
            platform::testing::answerMessageBoxes({IDOK});
            // The message is judged when the focus leaves it. The text that stands for none is
            // refused with a message, and the former one stays.
            SetFocus(GetDlgItem(dialog, IDC_BTN_NEW));
        });
        EXPECT_EQ(shown(page, IDC_CBO_WATERMARKS), "Draft #2");
    });
    EXPECT_EQ(textIn(sheet.settings().watermark.text), u"Draft");
}
}  // namespace
