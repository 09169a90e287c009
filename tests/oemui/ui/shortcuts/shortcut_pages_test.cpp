// Through the open page: what a shortcut promises, what changes it, and what people keep under a name.
#include "resources/shortcut_pages.h"
#include "../page_sheet.h"
#include "exchange/settings_source.h"
#include "owned.h"
#include "printer_data.h"
#include "resources/colour_page.h"
#include "resources/effects_page.h"
#include "resources/group_controls.h"
#include "rules/feature_questions.h"
#include "rules/watermark_pool.h"
#include "settings/user_forms.h"
#include "settings/user_store.h"
#include "shortcuts/shortcuts.h"
#include "testing/system.h"
#include "testing/users.h"
#include "windows/window_tools.h"

using platform::testing::answerMessageBoxes;
using platform::testing::chooseEntry;
using platform::testing::click;
using platform::testing::whenDialogOpens;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;
using namespace page_tests;

namespace {
// The English title finds the tab both in use() and in showPage(). It holds while the system
// speaks English; the language test below opens the same page by its German title instead.
constexpr WCHAR kShortcuts[] = u"Printing Shortcuts";

/// Either form of the page has one list.
int listOf(HWND page) {
    // The presence of the combo box decides. kOffice has the drop-down and kInk the list box, so
    // the helpers below ask again for the page at hand and pick the matching CB_ or LB_ message,
    // whose numbers differ between the two kinds of control.
    return GetDlgItem(page, IDC_CBO_DOCTYPE_SETTING) ? IDC_CBO_DOCTYPE_SETTING : IDC_LB_DOCTYPE_SETTING;
}
// Reads the texts in list order and returns them as UTF-8, so an index from the control is also an
// index into the result, which chosenEntry() relies on, and a text can go straight back into
// chooseShortcut().
std::vector<std::string> entries(HWND page) {
    const bool isDropDown = listOf(page) == IDC_CBO_DOCTYPE_SETTING;
    const HWND list = GetDlgItem(page, listOf(page));
    std::vector<std::string> texts;
    // The count is signed on purpose: an error of -1 skips the loop and yields an empty list
    // instead of a huge count.
    const LRESULT count = SendMessageW(list, isDropDown ? CB_GETCOUNT : LB_GETCOUNT, 0, 0);
    for (LRESULT i = 0; i < count; ++i) {
        // Neither message carries the size of the buffer, so an entry may have at most 255 UTF-16
        // units besides its terminator.
        WCHAR text[256] = {};
        SendMessageW(list, isDropDown ? CB_GETLBTEXT : LB_GETTEXT, static_cast<WPARAM>(i),
                     reinterpret_cast<LPARAM>(text));
        texts.push_back(platform::toUtf8(text));
    }
    return texts;
}
// Returns an empty string when nothing is selected, because CB_ERR and LB_ERR are both -1.
// Otherwise the place indexes the list that entries() has just read from the same control.
std::string chosenEntry(HWND page) {
    const bool isDropDown = listOf(page) == IDC_CBO_DOCTYPE_SETTING;
    const LRESULT place =
        SendMessageW(GetDlgItem(page, listOf(page)), isDropDown ? CB_GETCURSEL : LB_GETCURSEL, 0, 0);
    return place < 0 ? std::string() : entries(page)[static_cast<std::size_t>(place)];
}
// Fails when the list has no such entry, so callers wrap it in EXPECT_TRUE; a choice that quietly
// did nothing would make the checks behind it meaningless.
bool chooseShortcut(HWND page, std::string_view name) {
    return chooseEntry(page, listOf(page), platform::toUtf16(name));
}

/// Presses Save As, and types the name into the dialog.
void saveAs(HWND page, std::u16string_view name) {
    // The handler has to be in place before the button is pressed, since the dialog opens during
    // that click. It keeps a view of the name, not a copy, so the caller's text must live until
    // saveAs() returns; a temporary in the call does. Callers that expect a question about
    // replacing or a refusal set answerMessageBoxes() before they call.
    whenDialogOpens(u"Printing shortcut:", [name](HWND dialog) {
        // Without a name there is nothing to confirm, so OK has to be grey until the first
        // character arrives. The focus is set next because typed keys go to whichever control has
        // it.
        EXPECT_FALSE(isEnabled(dialog, IDOK));
        SetFocus(GetDlgItem(dialog, IDC_TXT_PRESET_NAME));
        platform::testing::type(name);
        EXPECT_TRUE(click(dialog, IDOK));
    });
    EXPECT_TRUE(click(page, IDC_BTN_SAVE));
}

/// Two controls, one of which lies over the other.
std::string overlapping(HWND page) {
    // Holds the visible controls seen so far. Comparing a new control with these covers each pair
    // once; the first pair that overlaps is returned by its two ids, and an empty string means
    // there is none.
    std::vector<std::pair<int, RECT>> areas;
    for (HWND child = GetWindow(page, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
        // Group boxes are meant to surround other controls and would overlap with them. The style
        // bits are compared without a look at the window class, so a static control drawn as a
        // black frame, whose type is also 7, is left out as well.
        const bool isBox = (GetWindowLongPtrW(child, GWL_STYLE) & BS_TYPEMASK) == BS_GROUPBOX;
        RECT area, shared;
        if (isBox || !IsWindowVisible(child) || !GetWindowRect(child, &area)) continue;
        // Areas that merely touch don't count: right and bottom edges lie outside a RECT, so 0 to
        // 10 beside 10 to 20 have nothing in common and IntersectRect returns zero.
        for (const auto& [other, otherArea] : areas)
            if (IntersectRect(&shared, &area, &otherArea))
                return std::to_string(other) + " and " + std::to_string(GetDlgCtrlID(child));
        areas.emplace_back(GetDlgCtrlID(child), area);
    }
    return {};
}

// Adds nothing to PageTest; it gives the tests for particular printers a suite of their own, apart
// from those of Printers, which run once per printer name.
class ShortcutPages : public PageTest {};
class Printers : public PageTest, public testing::WithParamInterface<const WCHAR*> {};

/// Whether the settings are what the page says.
bool isAsChosen(HWND page, const std::string& name) {
    // The two forms show a departure differently. The drop-down changes its entry to "Custom Print
    // Settings", so the name is enough. The list box can keep the name highlighted while a setting
    // differs, so there the Reset button must be grey too.
    if (chosenEntry(page) != name) return false;
    return listOf(page) == IDC_CBO_DOCTYPE_SETTING || !isEnabled(page, IDC_SHORTCUT_RESET);
}

// Takes each type through the ways it could get lost: a look at the other pages, Apply, and
// closing and opening again. The settings pass from one opening to the next in the same PageSheet,
// so each type also has to displace the one before it.
TEST_P(Printers, StayWithTheTypeThatWasChosen) {
    PageSheet preferences(GetParam());
    std::vector<std::string> types;
    preferences.use(kShortcuts, [&](HWND page) { types = entries(page); });
    // This entry only says that the settings fit no type. Choosing it changes nothing, so it can't
    // take part in the round.
    std::erase(types, "Custom Print Settings");
    // Guards what follows: rotating needs at least one element, and an empty list would let the
    // loop pass without checking anything.
    ASSERT_GE(types.size(), 3u);
    // With types a, b, c the order becomes b, c, a, so that each step is a real change, the return
    // to the first one included.
    std::rotate(types.begin(), types.begin() + 1, types.end());  // the first one is chosen already
    for (const std::string& type : types) {
        SCOPED_TRACE(type);
        preferences.use(kShortcuts, [&](HWND page) {
            EXPECT_TRUE(chooseShortcut(page, type));
            EXPECT_TRUE(isAsChosen(page, type));
            EXPECT_EQ(overlapping(page), "");
            const HWND sheet = GetParent(page);
            // PSM_INDEXTOPAGE gives null behind the last page, which ends the loop. Turning to a
            // page lets it set itself up, and a page that altered a setting while doing so would
            // cost the shortcut its name.
            for (WPARAM other = 0; SendMessageW(sheet, PSM_INDEXTOPAGE, other, 0); ++other)
                SendMessageW(sheet, PSM_SETCURSEL, other, 0);
            platform::testing::showPage(sheet, kShortcuts);
            EXPECT_TRUE(isAsChosen(page, type)) << "after a look at the other pages";
            EXPECT_TRUE(click(sheet, platform::testing::kApplyButton));
            EXPECT_TRUE(isAsChosen(page, type)) << "after Apply";
            EXPECT_FALSE(canApply(page));
        });
        // This opening starts from the settings that the last one left. The name must be found
        // again from them, and opening alone must not count as a change that could be applied.
        preferences.use(kShortcuts, [&](HWND page) {
            EXPECT_TRUE(isAsChosen(page, type)) << "after opening again";
            EXPECT_FALSE(canApply(page));
        });
    }
}

/// Each with the dots that the same quality has when a person chooses it.
TEST_P(Printers, PrintWithTheDotsOfTheirQuality) {
    PageSheet(GetParam()).use(kShortcuts, [](HWND page) {
        // Both are references into the open sheet, so quality.Sel follows whatever is chosen later
        // on the page. They must not be used once the sheet has closed.
        const CZVUiContext& sheet = contextOf(*pageObject(page));
        const OPTITEM& quality = *sheet.options().find(
            BIsPlotvanePrinter(sheet) ? Feature::StandardPrintQuality : Feature::PrintQualityGroup);
        // Turns a place among the options into the text on display, because choose() goes by what
        // a person reads.
        const auto choosePlace = [&](LONG place) {
            EXPECT_TRUE(choose(page, quality.pName, nameOf(*optionAt(quality, place))));
        };
        // The two texts are joined so that a difference in either of them counts.
        const auto dots = [&] {
            return chosen(page, u"Resolution") + chosen(page, u"Resolution of the ink");
        };
        for (const DocumentType& type : sheet.shortcuts->types()) {
            SCOPED_TRACE(platform::toUtf8(type.name));
            EXPECT_TRUE(chooseEntry(page, listOf(page), type.name));
            const std::string printed = dots();
            // Copied before the detour, since quality.Sel moves with the next choice. A shortcut
            // at place 3 goes 3, 1, 3, and one at place 1 goes 1, 0, 1. The EXPECT_NE in between
            // proves that the detour changed the dots; without it the last comparison could pass
            // although nothing had moved.
            const LONG promised = quality.Sel;
            choosePlace(promised == 1 ? 0 : 1);
            EXPECT_NE(printed, dots());
            choosePlace(promised);
            EXPECT_EQ(printed, dots());
        }
    });
}
// Both tests above run for each of these seven names. A printer added here has to offer at least
// three types besides the custom entry, or the first test stops at its assertion.
INSTANTIATE_TEST_SUITE_P(All, Printers,
                         testing::Values(kOffice, u"Quorvane Officeline C640 PS", kInk,
                                         u"Quorvane Lumina P220", kWide, u"Quorvane Breadth 700",
                                         u"Quorvane Breadth 1100 PS"));

/// Rows that name what isn't an option of their own item.
TEST_F(ShortcutPages, OfferSepiaAndOtherPaperByTheirNames) {
    // Row numbers hold just for the shortcut chosen beside them. On kOffice the row for both sides
    // is 505 under "Booklet" but 509 under "Everyday printing", so the shortcut must be chosen
    // first and the number checked again when a type gets other rows.
    constexpr int kGrayscale = 507, kOtherPaper = 506;
    PageSheet ink(kInk), office(kOffice);
    ink.use(kShortcuts, [](HWND page) {
        EXPECT_TRUE(chooseShortcut(page, "Fast and economical"));
        EXPECT_TRUE(chooseEntry(page, kGrayscale, u"Print in sepia"));
        EXPECT_EQ(shown(page, kGrayscale), "Print in sepia");
    });
    // Sepia stands in the grayscale row but is stored as a feature of its own. That is why the
    // stored option is checked besides the text of the row.
    EXPECT_EQ(ink.option("ZVPrintInSepia"), "On");
    office.use(kShortcuts, [](HWND page) {
        EXPECT_TRUE(chooseShortcut(page, "Larger or smaller"));
        EXPECT_TRUE(chooseEntry(page, kOtherPaper, u"Letter"));
    });
    EXPECT_EQ(office.settings().fitPaperSize, DMPAPER_LETTER);
}

TEST_F(ShortcutPages, PrintWhatTheyPromise) {
    PageSheet preferences(kOffice);
    preferences.use(kShortcuts,
                    [](HWND page) { EXPECT_TRUE(chooseShortcut(page, "Printing on both sides")); });
    // The number of sides tells what was promised. Six pages on both sides still make six sides,
    // and the second one is a back.
    EXPECT_EQ(preferences.print(6).sides.size(), 6u);
    EXPECT_TRUE(preferences.print(2).sides[1].back);
    preferences.use(kShortcuts, [](HWND page) { EXPECT_TRUE(chooseShortcut(page, "Draft")); });
    EXPECT_EQ(preferences.option("Resolution"), "300dpi");
    EXPECT_EQ(preferences.option("Thriftmode"), "ON");
    preferences.use(kShortcuts, [](HWND page) { EXPECT_TRUE(chooseShortcut(page, "Posters")); });
    // One page enlarged to a poster of two by two gives four sides.
    EXPECT_EQ(preferences.print(1).sides.size(), 4u);
    preferences.use(kShortcuts, [](HWND page) {
        constexpr int kBothSides = 505;
        EXPECT_TRUE(chooseShortcut(page, "Booklet"));
        EXPECT_TRUE(chooseEntry(page, kBothSides, u"Right Edge Booklet"));
    });
    EXPECT_EQ(preferences.settings().booklet, 2);
    // Two pages share a side of a booklet, so eight pages make four sides. The order of the
    // shortcuts matters too: "Everyday printing" comes next and must leave neither the booklet nor
    // the poster behind, so two pages make two sides again.
    EXPECT_EQ(preferences.print(8).sides.size(), 4u);
    preferences.use(kShortcuts, [](HWND page) { EXPECT_TRUE(chooseShortcut(page, "Everyday printing")); });
    EXPECT_EQ(preferences.print(2).sides.size(), 2u);
}

TEST_F(ShortcutPages, AreChosenAgainBehindAnUndo) {
    for (const WCHAR* const printer : {kOffice, kWidePostScript}) {
        SCOPED_TRACE(platform::toUtf8(printer));
        PageSheet preferences(printer);
        // Stored in an opening of its own, so that the undo has something to return to that isn't
        // the type the printer starts with. Were "Posters" chosen in the same opening as "Draft",
        // going back to the start of the sheet would skip it.
        preferences.use(kShortcuts, [](HWND page) { EXPECT_TRUE(chooseShortcut(page, "Posters")); });
        preferences.use(kShortcuts, [](HWND page) {
            EXPECT_TRUE(chooseShortcut(page, "Draft"));
            EXPECT_TRUE(platform::testing::undoOptions(platform::testing::showOptions(GetParent(page))));
            platform::testing::showPage(GetParent(page), kShortcuts);
            EXPECT_EQ(chosenEntry(page), "Posters");
        });
        // The undo must also take back the mark of a departure; otherwise the name would come back
        // on the page while the stored settings still counted as changed.
        EXPECT_EQ(preferences.settings().changedFromShortcut, 0);
    }
}

TEST_F(ShortcutPages, OnlyThoseForPhotosChangeThePaperSize) {
    for (const WCHAR* const printer : {kOffice, kInk, kWide})
        PageSheet(printer).use(kShortcuts, [](HWND page) {
            // Taken once, before the first choice, and compared after each type within the same
            // opening. A size that one type left behind would therefore also show up under the
            // next one.
            const std::string usual = chosen(page, u"Paper size");
            for (const std::string& type : entries(page)) {
                if (type.starts_with("Photo")) continue;
                EXPECT_TRUE(chooseShortcut(page, type));
                EXPECT_EQ(chosen(page, u"Paper size"), usual) << type;
            }
        });
}

TEST_F(ShortcutPages, ATypeGivesWayToWhatIsChosenElsewhere) {
    PageSheet preferences(kOffice);
    // Three signs have to agree: the name in the list, the visible explanation, and the absence of
    // row 501, which exists while a type is chosen. EXPECT_FALSE(isCustom()) is satisfied as soon
    // as one of them is missing.
    const auto isCustom = [](HWND page) {
        return chosenEntry(page) == "Custom Print Settings" && isShown(page, IDC_DOCUI_CUSTOM3) &&
               !GetDlgItem(page, 501);
    };
    // Where a choice is made decides what it means. A3 and Bond are chosen on the shortcut page
    // and stay part of the type. Recycled is chosen on the paper page and turns the settings into
    // custom ones. Going back to Bond there brings the type back, so the values are compared, and
    // it is no mark that sticks once set.
    preferences.use(kShortcuts, [&](HWND page) {
        EXPECT_EQ(chosenEntry(page), "Everyday printing");
        EXPECT_TRUE(chooseEntry(page, 501, u"A3"));  // what is chosen here belongs to it
        EXPECT_EQ(chosenEntry(page), "Everyday printing");
        EXPECT_TRUE(choose(page, u"Paper type", u"Bond"));
        EXPECT_EQ(chosenEntry(page), "Everyday printing");
        const HWND sheet = GetParent(page), paper = platform::testing::showPage(sheet, u"Paper/Quality");
        EXPECT_TRUE(choose(paper, u"Paper type", u"Recycled"));
        platform::testing::showPage(sheet, kShortcuts);
        EXPECT_TRUE(isCustom(page));
        platform::testing::showPage(sheet, u"Paper/Quality");
        EXPECT_TRUE(choose(paper, u"Paper type", u"Bond"));
        platform::testing::showPage(sheet, kShortcuts);
        EXPECT_FALSE(isCustom(page));
        platform::testing::showPage(sheet, u"Paper/Quality");
        EXPECT_TRUE(choose(paper, u"Paper type", u"Recycled"));
    });
    preferences.use(kShortcuts, [&](HWND page) {
        EXPECT_TRUE(isCustom(page));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_DOCTYPE_SETTING, u"Custom Print Settings"));
        EXPECT_TRUE(isCustom(page)) << "it only says what was chosen";
        EXPECT_FALSE(canApply(page));
        // Choosing the type anew restores its own values, Plain and A4. The A3 and Bond that were
        // chosen under it earlier are not remembered.
        EXPECT_TRUE(chooseShortcut(page, "Everyday printing"));
        EXPECT_EQ(chosen(page, u"Paper type"), "Plain");
        EXPECT_EQ(chosen(page, u"Paper size"), "A4");
    });
}

TEST_F(ShortcutPages, WhatIsTakenBackNeedsNoApplyingAfterALookAtOtherPages) {
    constexpr int kSize = 501, kBothSides = 507;
    // The first choice of a row differs from what the sheet opened with, the second is what it
    // opened with. Each row must therefore name the true starting value as "before", or the sheet
    // would rightly still have something to apply.
    const struct {
        const WCHAR *printer, *page;
        int list;
        const WCHAR *choice, *before;
    } kChoices[] = {{kOffice, kShortcuts, kSize, u"A3", u"A4"},
                    {kOffice, u"Finishing", IDC_CBO_PAGES_PER_SHEET, u"5 x 5 poster", u"1 page per sheet"},
                    {kInk, kShortcuts, kBothSides, u"Manually", u"Off"}};
    for (const auto& row : kChoices)
        PageSheet(row.printer).use(row.page, [&](HWND page) {
            // After each choice the options and the shortcut page are shown, then the page of the
            // row again. For the first row A3 must leave Apply enabled and A4 must grey it, though
            // other pages have read the settings in between.
            for (const WCHAR* const entry : {row.choice, row.before}) {
                EXPECT_TRUE(chooseEntry(page, row.list, entry));
                platform::testing::showOptions(GetParent(page));
                platform::testing::showPage(GetParent(page), kShortcuts);
                platform::testing::showPage(GetParent(page), row.page);
                // Comparing the pointers is enough, since entry is a copy of one of the two
                // pointers in the row.
                EXPECT_EQ(canApply(page), entry == row.choice) << platform::toUtf8(entry);
            }
        });
}

TEST_F(ShortcutPages, ProgramsChangeWhatWasChosen) {
    for (const WCHAR* const printer : {kInk, kOffice}) {
        PageSheet preferences(printer);
        preferences.use(kShortcuts,
                        [](HWND page) { EXPECT_TRUE(chooseShortcut(page, "Everyday printing")); });
        // The field and its bit in dmFields belong together: dmFields says which members of a
        // DEVMODE count. Without the bit the new size could be passed over.
        preferences.devmode->dmPaperSize = DMPAPER_LETTER;
        preferences.devmode->dmFields |= DM_PAPERSIZE;
        // The page has to show the program's Letter, stop claiming that the type is unchanged, and
        // still have nothing to apply, because nobody chose anything in this sheet. Closing it
        // then must not put the old size back.
        preferences.use(kShortcuts, [](HWND page) {
            EXPECT_EQ(chosen(page, u"Paper size"), "Letter");
            EXPECT_FALSE(isAsChosen(page, "Everyday printing"));
            EXPECT_FALSE(canApply(page));
        });
        EXPECT_EQ(preferences.devmode->dmPaperSize, DMPAPER_LETTER);
    }
}

TEST_F(ShortcutPages, KeepASizeThatAProgramAskedFor) {
    for (const WCHAR* const printer : {kInk, kPhoto}) {
        SCOPED_TRACE(platform::toUtf8(printer));
        PageSheet preferences(printer);
        // Opens and closes without a choice, so that the size is asked for in settings that have
        // already been through the sheet once.
        preferences.use(kShortcuts, [](HWND) {});
        // Sizes in a DEVMODE are tenths of a millimetre: 1230 by 1830 is 123 by 183 mm, and the
        // 2100 below is the width of A4. All three bits are needed, since DMPAPER_USER alone says
        // nothing about the measures.
        const auto ask = [&](SHORT width) {
            preferences.devmode->dmPaperSize = DMPAPER_USER;
            preferences.devmode->dmPaperWidth = width;
            preferences.devmode->dmPaperLength = 1830;
            preferences.devmode->dmFields |= DM_PAPERSIZE | DM_PAPERWIDTH | DM_PAPERLENGTH;
        };
        ask(1230);
        preferences.use(kShortcuts, [](HWND page) {
            saveAs(page, u"Cards");
            EXPECT_TRUE(choose(page, u"Paper size", u"A4"));
        });
        EXPECT_EQ(preferences.devmode->dmPaperWidth, 2100);
        preferences.use(kShortcuts, [](HWND page) { EXPECT_TRUE(chooseShortcut(page, "Cards")); });
        EXPECT_EQ(preferences.devmode->dmPaperWidth, 1230);
        EXPECT_EQ(preferences.devmode->dmPaperLength, 1830);
        preferences.use(kShortcuts, [](HWND page) { EXPECT_TRUE(isAsChosen(page, "Cards")); });
        // One millimetre wider, with the same DMPAPER_USER and the same length. The shortcut may
        // no longer claim these settings, so the width has to be part of the comparison.
        ask(1240);
        preferences.use(kShortcuts, [](HWND page) { EXPECT_FALSE(isAsChosen(page, "Cards")); });
        EXPECT_EQ(preferences.devmode->dmPaperWidth, 1240);
    }
}

TEST_F(ShortcutPages, ArrowKeysLeadFromOneToTheNext) {
    for (const WCHAR* const printer : {kInk, kOffice})
        PageSheet(printer).use(kShortcuts, [](HWND page) {
            const HWND list = GetDlgItem(page, listOf(page));
            SetFocus(list);
            // Starting at the first entry, three steps end at index 3, so the list needs at least
            // four entries. Each step chooses a shortcut and rebuilds what depends on it, and the
            // focus has to survive that or the next key would go elsewhere.
            for (int step = 0; step < 3; ++step) platform::testing::press(VK_DOWN);
            EXPECT_EQ(GetFocus(), list);
            EXPECT_EQ(chosenEntry(page), entries(page)[3]);
            // GetNextDlgTabItem gives back the same control when no other one can take the focus,
            // so a different one shows that Tab still leads out of the list.
            EXPECT_NE(GetNextDlgTabItem(page, list, FALSE), list);
        });
}

TEST_F(ShortcutPages, ShowTheSameOnOtherPagesOnceReopened) {
    PageSheet preferences(kInk);
    // Filled while the first sheet is open and compared in the second. The expected state isn't
    // fixed here; the two openings just have to agree.
    bool fills = false;
    preferences.use(kShortcuts, [&](HWND page) {
        EXPECT_TRUE(chooseShortcut(page, "Photo without white edges"));
        fills = isChecked(platform::testing::showPage(GetParent(page), u"Effects"), IDC_CHK_FIT_TO_SCALE);
    });
    preferences.use(u"Effects", [&](HWND page) { EXPECT_EQ(isChecked(page, IDC_CHK_FIT_TO_SCALE), fills); });
}

// Two presses lead from 1 copy to 3. Choosing "Booklet" then sets the copies back to 1, as the
// count belongs to what a shortcut decides.
TEST_F(ShortcutPages, ArrowKeysCount) {
    PageSheet preferences(kOffice);
    preferences.use(kShortcuts, [](HWND page) {
        SetFocus(GetDlgItem(page, IDC_TXT_FC_COPIES));
        platform::testing::press(VK_UP);
        platform::testing::press(VK_UP);
    });
    EXPECT_EQ(preferences.devmode->dmCopies, 3);
    preferences.use(kShortcuts, [](HWND page) { EXPECT_TRUE(chooseShortcut(page, "Booklet")); });
    EXPECT_EQ(preferences.devmode->dmCopies, 1);
}

TEST_F(ShortcutPages, ArrowsAndDigitsFollowEachOther) {
    PageSheet preferences(kOffice);
    preferences.use(kShortcuts, [](HWND page) {
        // Null stands for a click on the spin control. The point 3, 3 lies in its upper arrow, so
        // such a call counts up by one. Any text is typed into the field instead, and either way
        // the field's text afterwards is returned, so the lines below form one continuous
        // sequence.
        const auto copiesAfter = [&](const WCHAR* typed) {
            typed ? platform::testing::type(typed)
                  : void(platform::testing::clickAt(GetDlgItem(page, IDC_SPIN_COPIES), 3, 3));
            return platform::testing::textOf(page, IDC_TXT_FC_COPIES);
        };
        EXPECT_EQ(copiesAfter(nullptr), u"2");
        EXPECT_EQ(copiesAfter(u"12"), u"12") << "in place of the 2";
        EXPECT_EQ(copiesAfter(nullptr), u"13");
        // After an arrow the whole number is selected, so typing replaces it and one backspace
        // empties the field. The next arrow still makes 14: it counts on from the 13 that was last
        // valid, not from the empty text.
        EXPECT_EQ(copiesAfter(u"\b"), u"");
        EXPECT_EQ(copiesAfter(nullptr), u"14");
        EXPECT_EQ(copiesAfter(u"1500"), u"1500");
        EXPECT_EQ(copiesAfter(nullptr), u"999") << "as many as the printer takes";
        EXPECT_EQ(copiesAfter(u"123\b"), u"12");
        // Undo brings back the 3 that the backspace removed, so a 4 makes 1234. Text set by a
        // program empties the undo buffer of an edit control; if the page rewrote the field after
        // each key, the 3 would not return.
        platform::testing::press('Z', {.control = true});
        EXPECT_EQ(copiesAfter(u"4"), u"1234") << "nobody else writes into the field meanwhile";
        EXPECT_EQ(copiesAfter(nullptr), u"999");
        // A click on the field selects its number again, so the 5 replaces 999 instead of being
        // added to it.
        EXPECT_TRUE(click(page, IDC_TXT_FC_COPIES));
        EXPECT_EQ(copiesAfter(u"5"), u"5");
    });
    EXPECT_EQ(preferences.devmode->dmCopies, 5);
}

TEST_F(ShortcutPages, TheFieldShowsHowManyCopiesThePrinterTakes) {
    PageSheet(kOffice).use(kShortcuts, [](HWND page) {
        // The limit applies when the focus leaves. 1500 becomes the most that the printer takes,
        // 999, whereas 10000 isn't cut down to it but becomes 1. The focus is set first, because
        // Tab has to leave this very field to cause that.
        for (const auto& [typed, taken] : {std::pair{u"1500", u"999"}, {u"10000", u"1"}}) {
            SetFocus(GetDlgItem(page, IDC_TXT_FC_COPIES));
            SetDlgItemTextW(page, IDC_TXT_FC_COPIES, typed);  // a person can type four digits
            platform::testing::press(VK_TAB);
            EXPECT_EQ(platform::testing::textOf(page, IDC_TXT_FC_COPIES), taken);
        }
    });
}

TEST_F(ShortcutPages, PhotosAreCorrectedInAllButFastQualities) {
    for (const WCHAR* const printer : {kInk, kPhoto})
        PageSheet(printer).use(kShortcuts, [](HWND page) {
            constexpr WCHAR kCorrection[] = u"Photo correction";
            EXPECT_TRUE(choose(page, u"Print quality group", u"Fast normal"));
            EXPECT_EQ(chosen(page, kCorrection), "Off");
            EXPECT_TRUE(choose(page, u"Print quality group", u"Normal"));
            EXPECT_EQ(chosen(page, kCorrection), "Basic");
            // Turned off by hand under "Normal", and still "Basic" after the change to "Best": a
            // new quality brings its own correction and doesn't keep the one chosen under the
            // quality before.
            EXPECT_TRUE(choose(page, kCorrection, u"Off"));
            EXPECT_TRUE(choose(page, u"Print quality group", u"Best"));
            EXPECT_EQ(chosen(page, kCorrection), "Basic");
        });
}

TEST_F(ShortcutPages, SayWhetherPhotosAreCorrectedBehindADraft) {
    PageSheet preferences(kPhoto);
    // Each quality gets an opening of its own. The draft turns the correction off, and what comes
    // back with "Normal" must come from the stored settings, not from the memory of an open sheet:
    // BASIC as the type has it, or OFF as the person's own shortcut says.
    const auto correctionBehindADraft = [&](const char* shortcut) {
        preferences.use(kShortcuts, [&](HWND page) { EXPECT_TRUE(chooseShortcut(page, shortcut)); });
        for (const WCHAR* const quality : {u"Fast draft", u"Normal"})
            preferences.use(u"Features",
                            [&](HWND page) { EXPECT_TRUE(choose(page, u"Print quality group", quality)); });
        return preferences.option("ZVImprava");
    };
    preferences.use(kShortcuts, [](HWND page) {
        EXPECT_TRUE(choose(page, u"Photo correction", u"Off"));
        saveAs(page, u"As they are");
    });
    EXPECT_EQ(correctionBehindADraft("Fast and economical"), "BASIC");
    EXPECT_EQ(correctionBehindADraft("As they are"), "OFF");
}

TEST_F(ShortcutPages, BothSidesKeepTheLayoutAndOnlyOneWayLeavesThemToAPerson) {
    PageSheet preferences(kInk);
    // Hides the helper of the same name inside this test. It makes the choice in an opening of its
    // own and returns the stored scaling, so each line below starts from what the line before it
    // left.
    const auto choose = [&](const WCHAR* sides) {
        preferences.use(kShortcuts, [&](HWND page) {
            const auto rows = pageObject(page)->allRows();
            // The row is found by an entry that belongs to it, since row numbers change with the
            // shortcut. The assertion keeps an end iterator from being used.
            const auto row = std::ranges::find_if(rows, [&](const SettingRow& each) {
                return std::ranges::count(entriesOf(page, each.control), "Automatically") == 1;
            });
            ASSERT_NE(row, rows.end());
            EXPECT_TRUE(chooseEntry(page, row->control, sides));
        });
        return preferences.option("ZVAutoDuplexScaling");
    };
    EXPECT_EQ(choose(u"Automatically"), "TRUE");
    EXPECT_EQ(choose(u"Off"), "FALSE");
    EXPECT_EQ(choose(u"Manually"), "TRUE");
    // Turning the paper by hand is remembered apart from the scaling. The booklet that follows has
    // to clear it, or a person would still be asked to turn sheets.
    EXPECT_EQ(preferences.settings().manualTwoSided, 1);
    EXPECT_EQ(choose(u"Left Edge Booklet"), "FALSE");
    EXPECT_EQ(preferences.settings().manualTwoSided, 0);
}

TEST_F(ShortcutPages, CopiesAndTheirOrderBelongToTheType) {
    // The check box for the order and the number field share the item DMPUB_COPIES_COLLATE, so the
    // kind tells them apart. A new PageSheet for each keeps the first change out of the second
    // round.
    for (const RowKind kind : {RowKind::Check, RowKind::Number}) {
        PageSheet preferences(kOffice);
        preferences.use(kShortcuts, [&](HWND page) {
            const std::vector<SettingRow> rows = pageObject(page)->allRows();
            const auto copies = std::ranges::find_if(rows, [&](const SettingRow& row) {
                return row.kind == kind && row.item == DMPUB_COPIES_COLLATE;
            });
            ASSERT_NE(copies, rows.end());
            EXPECT_FALSE(canApply(page));
            SetFocus(GetDlgItem(page, copies->control));
            platform::testing::press(kind == RowKind::Check ? VK_SPACE : VK_UP);
            EXPECT_TRUE(canApply(page));
        });
        // Space clears the check box, which was on, while the number field leaves the order alone.
        // So the order is off after the Check round and on after the Number round, and the type
        // keeps its name in both.
        EXPECT_EQ(preferences.devmode->dmCollate == DMCOLLATE_TRUE, kind != RowKind::Check);
        preferences.use(kShortcuts, [](HWND page) { EXPECT_EQ(chosenEntry(page), "Everyday printing"); });
    }
}

TEST_F(ShortcutPages, PeopleKeepTheirOwn) {
    PageSheet preferences(kInk);
    preferences.use(kShortcuts, [](HWND page) {
        // Nothing differs from the chosen type yet, so there is nothing to save. That is why the
        // tests below change a setting before they call saveAs() from an unchanged shortcut.
        EXPECT_FALSE(isEnabled(page, IDC_BTN_SAVE));
        EXPECT_TRUE(choose(page, u"Paper size", u"Letter"));
        EXPECT_TRUE(isEnabled(page, IDC_SHORTCUT_RESET));
        saveAs(page, u"Messe");
        EXPECT_EQ(chosenEntry(page), "Messe");
        // The new one is inserted directly behind the shortcut it was made from, not at the end:
        // five types and this one make six entries.
        EXPECT_THAT(entries(page), ElementsAre("Everyday printing", "Messe", testing::_, testing::_,
                                               testing::_, testing::_));
        EXPECT_TRUE(isEnabled(page, IDC_BTN_DELETE));
        EXPECT_TRUE(chooseShortcut(page, "Everyday printing"));
        EXPECT_EQ(chosen(page, u"Paper size"), "A4");
        EXPECT_TRUE(chooseShortcut(page, "Messe"));
    });
    EXPECT_EQ(preferences.devmode->dmPaperSize, DMPAPER_LETTER);
    preferences.use(kShortcuts, [](HWND page) {
        EXPECT_TRUE(isAsChosen(page, "Messe"));
        EXPECT_TRUE(choose(page, u"Paper type", u"Premium inkjet paper"));
        EXPECT_FALSE(isAsChosen(page, "Messe"));
        // While a setting differs, the settings aren't those of "Messe", so it can't be deleted
        // from here. Reset goes back to what was saved, and deleting becomes possible again.
        EXPECT_FALSE(isEnabled(page, IDC_BTN_DELETE));
        EXPECT_TRUE(click(page, IDC_SHORTCUT_RESET));
        EXPECT_EQ(chosen(page, u"Paper type"), "Plain paper");
        EXPECT_TRUE(choose(page, u"Paper type", u"Premium inkjet paper"));
        // Names are compared without regard to case, so "MESSE" asks whether to replace "Messe".
        // After Yes the list still has six entries, and the new spelling stands.
        answerMessageBoxes({IDYES});
        saveAs(page, u"MESSE");
        EXPECT_EQ(chosenEntry(page), "MESSE");
        EXPECT_EQ(entries(page).size(), 6u);
        answerMessageBoxes({IDOK});
        EXPECT_TRUE(click(page, IDC_BTN_DELETE));
        // Deleting leaves no gap in the selection: another shortcut is chosen, and its settings
        // are taken as well, which the borderless size shows.
        EXPECT_EQ(chosenEntry(page), "Photo without white edges");
        EXPECT_EQ(chosen(page, u"Paper size"), "4x6 in. borderless");
    });
}

TEST_F(ShortcutPages, OnesOwnCantTakeTheNameOfAType) {
    PageSheet preferences(kInk);
    preferences.use(kShortcuts, [](HWND page) {
        EXPECT_TRUE(choose(page, u"Paper size", u"Letter"));
        const auto before = entries(page);
        // Those in capitals are German.
        for (const WCHAR* const name :
             {u"posters", u"POSTER", u"ALLTÄGLICHES DRUCKEN", u"custom print settings"}) {
            // The answer has to be waiting before saveAs() runs, because the refusal is a message
            // box that opens during the save. German names are refused in an English sheet too,
            // since a type is shown under its translated name on a German system.
            answerMessageBoxes({IDOK});
            saveAs(page, name);
            EXPECT_THAT(platform::toUtf8(platform::testing::takeMessageBoxes().at(0).text),
                        testing::HasSubstr("cannot be replaced"));
        }
        // The refusal must leave the list alone. Choosing "Posters" afterwards still gives A4, so
        // the Letter on the page didn't get into the type either.
        EXPECT_EQ(entries(page), before);
        EXPECT_TRUE(chooseShortcut(page, "Posters"));
        EXPECT_EQ(chosen(page, u"Paper size"), "A4");
    });
}

/// No shortcut on offer says what the sheet has: it can be saved, or made one of them.
void expectNoShortcut(HWND page) {
    EXPECT_TRUE(isEnabled(page, IDC_BTN_SAVE) && isEnabled(page, IDC_SHORTCUT_RESET));
    EXPECT_FALSE(isEnabled(page, IDC_BTN_DELETE));
}

// Two sheets for one printer are open at a time. The outer one waits on another page while the
// inner one deletes "Mine" or saves other settings under its name. In the second case the name
// still exists, so the outer sheet has to compare contents, not names.
TEST_F(ShortcutPages, AreNoLongerNamedOnceAnotherProgramDeletedOrReplacedThem) {
    const auto remove = [](HWND page) {
        answerMessageBoxes({IDOK});
        EXPECT_TRUE(click(page, IDC_BTN_DELETE));
    };
    const auto replace = [](HWND page) {
        EXPECT_TRUE(choose(page, u"Paper size", u"A4"));
        answerMessageBoxes({IDYES});
        saveAs(page, u"Mine");
    };
    for (const std::function<void(HWND)>& change : {std::function<void(HWND)>(remove), {replace}}) {
        PageSheet preferences(kInk);
        preferences.use(kShortcuts, [&](HWND page) {
            EXPECT_TRUE(choose(page, u"Paper size", u"Letter"));
            saveAs(page, u"Mine");
            // Leaving the page matters, as the check below relies on the shortcuts being read
            // again when the page comes back to the front.
            platform::testing::showPage(GetParent(page), u"Effects");
            PageSheet(kInk).use(kShortcuts, [&](HWND other) {
                EXPECT_TRUE(chooseShortcut(other, "Mine"));
                change(other);
            });
            platform::testing::showPage(GetParent(page), kShortcuts);
            expectNoShortcut(page);
        });
        preferences.use(kShortcuts, expectNoShortcut);
        // The shortcut has lost its name, but the person's settings stay: the sheet still prints
        // on Letter.
        EXPECT_EQ(preferences.devmode->dmPaperSize, DMPAPER_LETTER);
    }
}

TEST_F(ShortcutPages, OnesOwnPrintsWhatOtherPagesSaid) {
    PageSheet preferences(kInk);
    // Set before the sheet opens, so the shortcut saved below includes a value that came from a
    // program, beside the two that were chosen on other pages.
    preferences.devmode->dmCopies = 3;  // the program's
    preferences.use(kShortcuts, [](HWND page) {
        const HWND sheet = GetParent(page);
        EXPECT_TRUE(click(platform::testing::showPage(sheet, u"Finishing"), IDC_CHK_DUPLEX));
        const HWND effects = platform::testing::showPage(sheet, u"Effects");
        EXPECT_TRUE(chooseEntry(effects, IDC_CBO_WATERMARKS, u"Draft"));
        platform::testing::showPage(sheet, kShortcuts);
        saveAs(page, u"Drafts");
        EXPECT_TRUE(chooseShortcut(page, "Everyday printing"));
    });
    // "Everyday printing" has to undo what came from three different places: the watermark is off,
    // one copy remains, and two pages take two sheets.
    EXPECT_EQ(preferences.settings().watermarkOn, 0);
    EXPECT_EQ(preferences.devmode->dmCopies, 1);
    EXPECT_EQ(preferences.print(2).sides.back().sheet, 2);
    // Another watermark is put in place first. Had the settings kept "Draft" meanwhile, the check
    // below couldn't tell whether the shortcut brings its own text along.
    preferences.use(u"Effects",
                    [](HWND page) { EXPECT_TRUE(chooseEntry(page, IDC_CBO_WATERMARKS, u"Sample")); });
    preferences.use(kShortcuts, [](HWND page) { EXPECT_TRUE(chooseShortcut(page, "Drafts")); });
    EXPECT_EQ(textIn(preferences.settings().watermark.text), u"Draft");
    EXPECT_EQ(preferences.devmode->dmCopies, 3);
    const auto log = preferences.print(2);
    EXPECT_EQ(log.sides.back().sheet, 1);
    EXPECT_TRUE(log.sides.back().pages.at(0).watermarked);
}

TEST_F(ShortcutPages, OnesOwnIsItselfAgainHoweverItWasMade) {
    constexpr WCHAR kWideForOffices[] = u"Quorvane Breadth 700";
    // Builds a step for the table below. The pointers are captured by value and point to literals,
    // so the step can run long after this call has returned.
    const auto choosing = [](const WCHAR* feature, const WCHAR* option) {
        return [=](HWND page) { EXPECT_TRUE(choose(page, feature, option)); };
    };
    // Uses the features page and sets several values that depend on each other. It returns to the
    // shortcut page at the end because saveAs() looks for its button there.
    const auto enlarge = [](HWND page) {
        const HWND features = platform::testing::showPage(GetParent(page), u"Features");
        EXPECT_TRUE(click(features, IDC_RB_PRINT_DOC_ON));
        EXPECT_TRUE(chooseEntry(features, IDC_CBO_DEST_PAPER_SIZE, u"A0"));
        EXPECT_TRUE(choose(features, u"Paper size", u"A4"));
        platform::testing::showPage(GetParent(page), kShortcuts);
    };
    const std::pair<const WCHAR*, std::function<void(HWND page)>> kWays[] = {
        {kInk, choosing(u"Colors of the document", u"sRGB")},
        {kPhoto, choosing(u"Mirror the page", u"On")},
        {kWideForOffices, choosing(u"Resolution", u"1200 dpi")},
        {kWideForOffices, enlarge}};
    for (const auto& [printer, make] : kWays) {
        SCOPED_TRACE(&make - &kWays[0].second);
        PageSheet preferences(printer);
        preferences.use(kShortcuts, [&, act = make](HWND page) {
            act(page);
            // Two of the ways use the same printer, so the last save meets the "Mine" of the one
            // before it and is asked whether to replace it.
            answerMessageBoxes({IDYES});
            saveAs(page, u"Mine");
        });
        preferences.use(kShortcuts, [](HWND page) {
            EXPECT_TRUE(isAsChosen(page, "Mine"));
            // Goes to the first entry and back. The opening after this one then sees settings that
            // the shortcut wrote itself, not those it was made from.
            EXPECT_TRUE(chooseShortcut(page, entries(page).front()) && chooseShortcut(page, "Mine"));
        });
        preferences.use(kShortcuts, [](HWND page) { EXPECT_TRUE(isAsChosen(page, "Mine")); });
    }
}

TEST_F(ShortcutPages, AreThemselvesAgainAfterOneThatWasChanged) {
    for (const WCHAR* const printer : {kPhoto, kInk})
        for (const char* const next : {"Photo with white edges", "Everyday printing"}) {
            PageSheet preferences(printer);
            // The change by hand is stored first and must be gone two shortcuts later. If a choice
            // just wrote the values it cares about, "Manually" would linger, and the third opening
            // would no longer recognise the shortcut.
            preferences.use(kShortcuts, [](HWND page) {
                EXPECT_TRUE(chooseShortcut(page, "Everyday printing"));
                EXPECT_TRUE(choose(page, u"Print on both sides", u"Manually"));
            });
            preferences.use(kShortcuts, [&](HWND page) {
                EXPECT_FALSE(isAsChosen(page, "Everyday printing"));
                EXPECT_TRUE(chooseShortcut(page, "Fast and economical") && chooseShortcut(page, next));
            });
            preferences.use(kShortcuts, [&](HWND page) { EXPECT_TRUE(isAsChosen(page, next)) << next; });
        }
}

TEST_F(ShortcutPages, WhatWasDeletedSinceGivesWayToWhatThePrinterStartedWith) {
    constexpr WCHAR kPapers[] = u"PrinterDriverData\\PaperList",
                    kRag[] = u"PrinterDriverData\\PaperList\\Paper1";
    // Prepares what will be deleted later: a paper size of 120 by 250 mm on one printer, and on
    // the other a list with one paper type. Forms are measured in thousandths of a millimetre.
    const Printer ink(kInk, PRINTER_ALL_ACCESS), wide(kWide, PRINTER_ALL_ACCESS);
    ASSERT_TRUE(saveUserForm(ink.get(), u"Card", {120000, 250000}, false));
    ASSERT_TRUE(writePrinterNumber(wide.get(), kPapers, u"PaperCount", 1));
    ASSERT_TRUE(writePrinterText(wide.get(), kRag, u"Name", u"My rag"));
    ASSERT_TRUE(writePrinterText(wide.get(), kRag, u"OriginalPaperId", u"4020"));
    // Saves a shortcut that uses something a person made, moves the sheet on to another value,
    // deletes the thing between two openings, and chooses the shortcut again. "usual" is the value
    // the printer started with and must differ from "other"; otherwise a fallback to the current
    // value would pass too.
    const auto keepAndDelete = [](const WCHAR* printer, const WCHAR* feature, const WCHAR* own,
                                  const WCHAR* other, const std::string& usual,
                                  const std::function<bool()>& remove) {
        SCOPED_TRACE(usual);
        PageSheet preferences(printer);
        preferences.use(kShortcuts, [&](HWND page) {
            WatermarkPool& watermarks = *contextOf(*pageObject(page)).watermarks;
            // Copied from an existing watermark so that its remaining fields hold valid values;
            // just the name changes. Its place in the pool is kept because removal goes by place.
            Watermark mine = watermarks.entries().back().watermark;
            copyText(mine.name, u"Mine");
            const std::size_t place = watermarks.add(mine);
            const HWND effects = platform::testing::showPage(GetParent(page), u"Effects");
            // Comparing pointers works since the callers pass kInk itself. Just that printer is
            // expected to offer the watermark in this list, so the shortcut for the other one is
            // saved without it.
            EXPECT_EQ(chooseEntry(effects, IDC_CBO_WATERMARKS, u"Mine"), printer == kInk);
            platform::testing::showPage(GetParent(page), kShortcuts);
            EXPECT_TRUE(choose(page, feature, own));
            saveAs(page, u"Invitations");
            EXPECT_TRUE(chooseShortcut(page, entries(page).front()));
            EXPECT_TRUE(choose(page, feature, other));
            watermarks.remove(place);
        });
        EXPECT_TRUE(remove());
        preferences.use(kShortcuts, [&](HWND page) {
            // The shortcut stays usable with something missing. Its lost paper gives way to the
            // usual one, and it still counts as chosen, now and in the next opening; comparing
            // with the lost value would show it as changed for good.
            EXPECT_TRUE(chooseShortcut(page, "Invitations"));
            EXPECT_EQ(chosen(page, feature), usual);
            EXPECT_TRUE(isAsChosen(page, "Invitations"));
        });
        preferences.use(kShortcuts, [](HWND page) { EXPECT_TRUE(isAsChosen(page, "Invitations")); });
    };
    keepAndDelete(kInk, u"Paper size", u"Card", u"Letter", "A4",
                  [&] { return deleteUserForm(ink.get(), u"Card"); });
    keepAndDelete(kWide, u"Paper type", u"My rag", u"Coated paper", "Plain paper",
                  [&] { return writePrinterNumber(wide.get(), kPapers, u"PaperCount", 0); });
}

/// As the colour utility does when a person makes and deletes paper types there.
void listTypes(std::initializer_list<std::u16string> names) {
    // Each call numbers the types from 1 again and then writes how many there are. Entries behind
    // the new count may remain in the registry. The place of a name therefore shifts: "Old rag" is
    // second in the first list and first after the canvas is gone.
    constexpr WCHAR kList[] = u"PrinterDriverData\\PaperList";
    const Printer wide(kWide, PRINTER_ALL_ACCESS);
    int count = 0;
    for (const std::u16string& name : names) {
        const std::u16string key = formatText(u"%s\\Paper%d", {kList, ++count});
        ASSERT_TRUE(writePrinterText(wide.get(), key.c_str(), u"Name", name));
        ASSERT_TRUE(writePrinterText(wide.get(), key.c_str(), u"OriginalPaperId", u"4020"));
    }
    ASSERT_TRUE(writePrinterNumber(wide.get(), kList, u"PaperCount", static_cast<DWORD>(names.size())));
}

TEST_F(ShortcutPages, APaperTypeThatWasNamedStaysTheOneOfThatName) {
    listTypes({u"Canvas of 2025", u"Old rag", u"Sailcloth"});
    PageSheet preferences(kWide);
    preferences.use(kShortcuts, [](HWND page) {
        EXPECT_TRUE(choose(page, u"Paper type", u"Old rag"));
        saveAs(page, u"Exhibition");
    });
    // Checks both ways to the same settings: a program that passes them on without a sheet, and
    // the sheet itself. The option is a numbered slot while the person chose a name, so the slot
    // has to be looked up anew each time.
    const auto chosenLater = [&](const char* wanted, const std::string& option) {
        SCOPED_TRACE(wanted);
        PageSheet program(kWide);
        // A copy, because DocumentPropertiesW takes a pointer to text it could write to.
        std::u16string name = program.name;
        DocumentPropertiesW(nullptr, program.printer, name.data(), program.devmode.get(),
                            preferences.devmode.get(), DM_IN_BUFFER | DM_OUT_BUFFER);
        EXPECT_EQ(program.option("MediaType"), option) << "without a sheet";
        preferences.use(kShortcuts, [&](HWND page) {
            EXPECT_EQ(chosen(page, u"Paper type"), wanted);
            EXPECT_TRUE(isAsChosen(page, "Exhibition"));
            EXPECT_TRUE(choose(page, u"Paper type", u"Sailcloth"));
            EXPECT_FALSE(isAsChosen(page, "Exhibition"));
            EXPECT_TRUE(chooseShortcut(page, entries(page).front()));
            EXPECT_TRUE(chooseShortcut(page, "Exhibition"));
            EXPECT_EQ(chosen(page, u"Paper type"), wanted);
        });
        EXPECT_EQ(preferences.option("MediaType"), option);
    };
    // "Old rag" moves from slot 2 to slot 1, and slot 2 now belongs to "Sailcloth". Keeping the
    // old number would print on the wrong paper.
    listTypes({u"Old rag", u"Sailcloth"});
    chosenLater("Old rag", "UserDefined1");
    // Now the name is gone altogether, so plain paper takes its place, though slot 1 exists and
    // holds another type.
    listTypes({u"Sailcloth"});
    chosenLater("Plain paper", "PLAIN");
    listTypes({u"Sailcloth", u"Old rag"});
    preferences.use(kShortcuts, [](HWND page) {
        // Leaves the shortcut and chooses it again. It must still know the name, although the
        // settings had fallen back to plain paper, and so finds the new "Old rag" in slot 2.
        EXPECT_TRUE(chooseShortcut(page, entries(page).front()));
        EXPECT_TRUE(chooseShortcut(page, "Exhibition"));
    });
    EXPECT_EQ(preferences.option("MediaType"), "UserDefined2") << "made anew";
}

TEST_F(ShortcutPages, TheSameHoldsForTypesThatAUserHasOnAllPrinters) {
    const auto keyOf = [](int type) {
        return formatText(u"Software\\Quorvane\\AddNewPaper\\MediaList\\Paper%02d", {type});
    };
    constexpr const WCHAR* kNames[] = {u"Silk", u"Velvet", u"Linen"};
    for (int type = 0; type < 3; ++type)
        ASSERT_TRUE(writeRegistryValueFlushed(
            HKEY_CURRENT_USER, keyOf(type).c_str(), u"Name", REG_SZ, kNames[type],
            static_cast<DWORD>((std::u16string_view(kNames[type]).size() + 1) * sizeof(WCHAR))));
    PageSheet preferences(kPhoto);
    preferences.use(kShortcuts, [](HWND page) { EXPECT_TRUE(choose(page, u"Paper type", u"Velvet")); });
    EXPECT_EQ(preferences.option("MediaType"), "ZV_CUSTOM_MEDIA02");
    ASSERT_EQ(RegDeleteKeyW(HKEY_CURRENT_USER, keyOf(0).c_str()), ERROR_SUCCESS);
    // With "Silk" deleted, "Velvet" moves from the second slot to the first. The name on the page
    // stays, and the stored option changes from 02 to 01.
    preferences.use(kShortcuts, [](HWND page) { EXPECT_EQ(chosen(page, u"Paper type"), "Velvet"); });
    EXPECT_EQ(preferences.option("MediaType"), "ZV_CUSTOM_MEDIA01");
}

/// As another program does it: nobody in this one hears of it.
void addForm(const WCHAR* name, SIZE size) {
    // Lays out the registry value by hand: size, printable area and flags, 28 bytes. The area
    // equals the whole sheet, so the form has no margins. Order and types of the members must stay
    // as they are.
    const struct {
        SIZE size;
        RECT area;
        DWORD flags;
    } form{size, {0, 0, size.cx, size.cy}, FORM_USER};
    ASSERT_TRUE(writeRegistryValueFlushed(HKEY_LOCAL_MACHINE,
                                          u"SYSTEM\\CurrentControlSet\\Control\\Print\\Forms", name,
                                          REG_BINARY, &form, sizeof form));
}

TEST_F(ShortcutPages, WhatOtherProgramsMadeSinceIsKnownWhenThePageComesToTheFront) {
    PageSheet preferences(kInk);
    preferences.use(kShortcuts, [](HWND page) {
        const HWND sheet = GetParent(page);
        const auto comeBack = [&](const WCHAR* other) {
            platform::testing::showPage(sheet, other);
            platform::testing::showPage(sheet, kShortcuts);
        };
        // One round trip before anything changes, so that the page has its lists and would go on
        // showing them if it didn't look again later.
        comeBack(u"Effects");
        addForm(u"Card", {120000, 250000});
        PageSheet(kInk).use(kShortcuts, [](HWND other) {
            const HWND effects = platform::testing::showPage(GetParent(other), u"Effects");
            WatermarkPool& watermarks = *contextOf(*pageObject(other)).watermarks;
            Watermark mine = watermarks.entries().back().watermark;
            copyText(mine.name, u"Mine");
            watermarks.add(mine);
            // Turns away from the effects page and back, because its list was filled before the
            // watermark was added to the pool.
            SendMessageW(GetParent(other), PSM_SETCURSEL, 0, 0);
            platform::testing::showPage(GetParent(other), u"Effects");
            EXPECT_TRUE(chooseEntry(effects, IDC_CBO_WATERMARKS, u"Mine"));
            platform::testing::showPage(GetParent(other), kShortcuts);
            EXPECT_TRUE(choose(other, u"Paper size", u"Card"));
            saveAs(other, u"Invitations");
        });
        // This return is the moment being checked. The form, the watermark and the shortcut all
        // came from elsewhere while the sheet was open, and all three have to be known now.
        comeBack(u"Color");
        EXPECT_TRUE(chooseShortcut(page, "Invitations"));
        EXPECT_EQ(chosen(page, u"Paper size"), "Card");
        EXPECT_TRUE(isAsChosen(page, "Invitations"));
        const HWND effects = platform::testing::showPage(sheet, u"Effects");
        EXPECT_EQ(shown(effects, IDC_CBO_WATERMARKS), "Mine");
    });
    EXPECT_EQ(textIn(preferences.settings().watermark.name), u"Mine");
    // The form's 120000 by 250000 thousandths of a millimetre become 1200 by 2500 tenths in the
    // DEVMODE.
    const RECT paper{0, 0, preferences.devmode->dmPaperWidth, preferences.devmode->dmPaperLength};
    EXPECT_EQ(paper.right, 1200);
    EXPECT_EQ(paper.bottom, 2500);
}

TEST_F(ShortcutPages, ChoicesBesideTheTypesOwnStayOnOffer) {
    constexpr int kSize = 501, kPaperType = 503, kQuality = 505;
    PageSheet preferences(kInk);
    preferences.use(kShortcuts, [](HWND page) {
        EXPECT_THAT(entriesOf(page, kPaperType), Not(Contains("Greeting cards")));
        // choose() can set a paper type that the row doesn't list, whereas chooseEntry() needs the
        // row to offer it. The lines below use chooseEntry() with the row numbers for that reason:
        // they prove what is on offer.
        EXPECT_TRUE(choose(page, u"Paper type", u"Greeting cards"));
        EXPECT_TRUE(choose(page, u"Paper size", u"4x6 in."));
        answerMessageBoxes({IDOK});  // it takes long
        EXPECT_TRUE(choose(page, u"Print quality group", u"Maximum dpi"));
        saveAs(page, u"Invitations");
        // The second shortcut is made out of the first with ordinary values in all three rows. It
        // still has to offer the unusual choices, although none of them is set in it.
        EXPECT_TRUE(chooseEntry(page, kPaperType, u"Plain paper"));
        EXPECT_TRUE(chooseEntry(page, kSize, u"A4"));
        EXPECT_TRUE(chooseEntry(page, kQuality, u"Best"));
        saveAs(page, u"Lists");
    });
    for (const char* const name : {"Invitations", "Lists"})
        preferences.use(kShortcuts, [&](HWND page) {
            SCOPED_TRACE(name);
            EXPECT_TRUE(chooseShortcut(page, name));
            EXPECT_TRUE(chooseEntry(page, kSize, u"A4"));
            EXPECT_TRUE(chooseEntry(page, kPaperType, u"Greeting cards"));
            EXPECT_EQ(chosen(page, u"Paper type"), "Greeting cards");
            EXPECT_TRUE(chooseEntry(page, kSize, u"4x6 in."));
            EXPECT_THAT(entriesOf(page, kQuality), Contains("Maximum dpi"));
            // The additional choices belong to the person's own shortcuts and must not leak into
            // the type's list.
            EXPECT_TRUE(chooseShortcut(page, "Everyday printing"));
            EXPECT_THAT(entriesOf(page, kPaperType), Not(Contains("Greeting cards")));
        });
}

TEST_F(ShortcutPages, ProgramsKeepTheirsBesideEachOther) {
    PageSheet preferences(kInk);
    const auto keep = [](HWND page, std::u16string_view size, std::u16string_view name) {
        EXPECT_TRUE(choose(page, u"Paper size", size));
        saveAs(page, name);
    };
    // The outer sheet read its shortcuts before the inner one added "Cards" and deleted "Letters".
    // Saving from it must work on what is stored now: writing back its old list would lose the
    // first and revive the second.
    preferences.use(kShortcuts, [&](HWND page) {
        keep(page, u"Letter", u"Letters");
        PageSheet(kInk).use(kShortcuts, [&](HWND other) {
            keep(other, u"4x6 in.", u"Cards");
            EXPECT_TRUE(chooseShortcut(other, "Letters"));
            answerMessageBoxes({IDOK});
            EXPECT_TRUE(click(other, IDC_BTN_DELETE));
        });
        // The question appears although this sheet hasn't shown "Cards" so far. With No, the 4x6
        // version stays, and the 5x7 settings are still there to be saved under another name.
        answerMessageBoxes({IDNO});  // the cards of the other program stay
        keep(page, u"5x7 in.", u"Cards");
        EXPECT_THAT(entries(page), Not(Contains("Letters")));
        saveAs(page, u"Larger cards");
    });
    preferences.use(kShortcuts, [](HWND page) {
        EXPECT_TRUE(chooseShortcut(page, "Cards"));
        EXPECT_EQ(chosen(page, u"Paper size"), "4x6 in.");
        EXPECT_TRUE(chooseShortcut(page, "Larger cards"));
        EXPECT_EQ(chosen(page, u"Paper size"), "5x7 in.");
    });
}

TEST_F(ShortcutPages, AreKeptThoughTheirCountIsDamaged) {
    // The highest bit is set, which reads as a negative number when signed and as more than two
    // thousand million when not. Neither may be used as a count of places to search or as the next
    // free place.
    DWORD count = 0x80000000;
    PageSheet preferences(kInk);
    preferences.use(kShortcuts, [&](HWND page) {
        ASSERT_EQ(SetPrinterDataExW(Printer(kInk, PRINTER_ALL_ACCESS).get(), u"ZVPresetRoot",
                                    u"PresetPoolMaxIndexCount", REG_BINARY, reinterpret_cast<BYTE*>(&count),
                                    sizeof count),
                  DWORD{ERROR_SUCCESS});
        for (const auto& [size, name] : {std::pair(u"Letter", u"Letters"), std::pair(u"4x6 in.", u"Cards")}) {
            EXPECT_TRUE(choose(page, u"Paper size", size));
            saveAs(page, name);
        }
    });
    preferences.use(kShortcuts, [](HWND page) {
        EXPECT_THAT(entries(page), testing::IsSupersetOf({"Letters", "Cards"}));
    });
}

TEST_F(ShortcutPages, WhatIsThereCanBeReplacedWhenNoMoreHaveRoom) {
    PageSheet preferences(kInk);
    preferences.use(kShortcuts, [&](HWND page) {
        // The settings that the printer started with take one place.
        for (std::size_t count = entries(page).size(); count < 24; ++count) {
            EXPECT_TRUE(choose(page, u"Paper size", count % 2 ? u"Letter" : u"A4"));
            saveAs(page, platform::toUtf16("Kept " + std::to_string(count)));
        }
        EXPECT_TRUE(choose(page, u"Paper size", u"4x6 in."));
        answerMessageBoxes({IDOK});
        saveAs(page, u"One more");  // refused
        EXPECT_THAT(entries(page), Not(Contains("One more")));
        // Replacing needs no new place, so it has to work where adding was refused. "Kept 13" is
        // checked as well, because its neighbour must not have been overwritten in place of "Kept
        // 12".
        answerMessageBoxes({IDYES});
        saveAs(page, u"Kept 12");
        EXPECT_TRUE(chooseShortcut(page, "Kept 13"));
        EXPECT_EQ(chosen(page, u"Paper size"), "Letter");
        EXPECT_TRUE(chooseShortcut(page, "Kept 12"));
        EXPECT_EQ(chosen(page, u"Paper size"), "4x6 in.");
    });
}

TEST_F(ShortcutPages, AreKnownInOtherLanguages) {
    // Changes just the language of the simulated system and keeps its other settings. inGerman()
    // switches back to English at its end, so the openings between its calls find the page by its
    // English title.
    const auto speak = [](LANGID language) {
        platform::SystemSettings system = platform::systemSettings();
        system.userInterfaceLanguage = language;
        platform::useSystem(system);
    };
    constexpr LANGID kEnglish = 0x0409, kGerman = 0x0407;
    PageSheet preferences(kInk);
    // The same settings are opened under another language. A type must be recognised by something
    // other than its displayed name, as "Posters" turns into "Poster", while a person's own name
    // stays as typed.
    const auto inGerman = [&](const char* name) {
        speak(kGerman);
        preferences.use(u"Druckverknüpfungen", [&](HWND page) {
            EXPECT_TRUE(isAsChosen(page, name)) << chosenEntry(page);
            EXPECT_FALSE(canApply(page));
        });
        speak(kEnglish);
    };
    preferences.use(kShortcuts, [](HWND page) { EXPECT_TRUE(chooseShortcut(page, "Posters")); });
    inGerman("Poster");
    preferences.use(kShortcuts, [](HWND page) {
        EXPECT_TRUE(isAsChosen(page, "Posters"));
        EXPECT_TRUE(chooseShortcut(page, "Everyday printing"));
        EXPECT_TRUE(choose(page, u"Paper size", u"Letter"));
        saveAs(page, u"Letters");
    });
    inGerman("Letters");
    // With A4 instead of Letter the settings equal those the printer started with. The next
    // opening names them so, although they were reached from "Letters".
    preferences.use(kShortcuts, [](HWND page) { EXPECT_TRUE(choose(page, u"Paper size", u"A4")); });
    inGerman("Alltägliches Drucken");  // what the printer started with
}

TEST_F(ShortcutPages, PhotosAreCorrectedWhereTheQualityAllowsIt) {
    PageSheet(kInk).use(kShortcuts, [](HWND page) {
        EXPECT_TRUE(chooseShortcut(page, "Photo without white edges"));
        // The button is found by its caption, ampersand included, by walking through the page's
        // children. If the wording changes, the loop ends with null and the assertion stops the
        // test before the handle is used.
        HWND button = GetWindow(page, GW_CHILD);
        while (button && windowText(button) != u"Ph&oto settings...") button = GetWindow(button, GW_HWNDNEXT);
        ASSERT_TRUE(button);
        EXPECT_TRUE(IsWindowEnabled(button));
        EXPECT_TRUE(choose(page, u"Paper type", u"Plain paper"));
        EXPECT_TRUE(choose(page, u"Print quality group", u"Fast normal"));
        EXPECT_FALSE(IsWindowEnabled(button));
    });
}

TEST_F(ShortcutPages, PicturesWithoutEdgesCanBeFitted) {
    PageSheet(kPhoto).use(kShortcuts, [](HWND page) {
        // Looks the row up by its feature on each call, since choosing a shortcut can replace the
        // rows. A missing row and a grey one both count as not available.
        const auto canFit = [&] {
            const auto rows = pageObject(page)->allRows();
            const auto row = std::ranges::find(rows, Feature::BorderLessAutoFit, &SettingRow::feature);
            return row != rows.end() && isEnabled(page, row->control);
        };
        EXPECT_TRUE(chooseShortcut(page, "Photo without white edges"));
        EXPECT_TRUE(canFit());
        EXPECT_TRUE(choose(page, u"Paper size", u"A4"));
        EXPECT_FALSE(canFit()) << "this one has edges";
        // Goes away and back, so that the grey state caused by A4 doesn't stay with the shortcut
        // once its own borderless paper returns.
        EXPECT_TRUE(chooseShortcut(page, "Everyday printing"));
        EXPECT_TRUE(chooseShortcut(page, "Photo without white edges"));
        EXPECT_TRUE(canFit());
    });
}

TEST_F(ShortcutPages, RowsOfferWhatThePrinterCanKeep) {
    PageSheet(kOffice).use(kShortcuts, [](HWND page) {
        constexpr int kBothSides = 509;
        EXPECT_TRUE(chooseEntry(page, kBothSides, u"Automatically"));
        EXPECT_THAT(entriesOf(page, kBothSides), Not(Contains("Manually")));  // its unit turns all papers
    });
    PageSheet(kWide).use(kShortcuts, [](HWND page) {
        constexpr int kSlider = 506;
        EXPECT_TRUE(isEnabled(page, kSlider));
        const HWND quality = platform::testing::showPage(GetParent(page), u"Paper/Quality");
        // With custom options switched on, the quality is no longer a step on the slider, so the
        // slider turns grey when the shortcut page comes back.
        EXPECT_TRUE(click(quality, IDC_RB_CUSTOM_OPTIONS));
        platform::testing::showPage(GetParent(page), kShortcuts);
        EXPECT_FALSE(isEnabled(page, kSlider));
    });
}

TEST_F(ShortcutPages, TheColorPageOfWidePrintersKeepsAllSettingsUnderAName) {
    PageSheet preferences(u"Quorvane Breadth 1100 PS");
    const auto name = [](HWND page) {
        return platform::toUtf8(windowText(GetDlgItem(page, IDC_CBO_PRESET)));
    };
    // Types into the combo box itself, as a person would, instead of setting its text. The click
    // gives it the focus first, and the typed name takes the place of the words already there.
    const auto saveTyped = [](HWND page, std::u16string_view typed) {
        EXPECT_TRUE(platform::testing::clickAt(GetDlgItem(page, IDC_CBO_PRESET), 60, 10));
        platform::testing::type(typed);
        EXPECT_TRUE(click(page, IDC_BTN_SAVE_PRESET));
    };
    preferences.use(u"Color", [&](HWND page) {
        EXPECT_EQ(name(page), " Default Print Settings");
        EXPECT_FALSE(isEnabled(page, IDC_BTN_SAVE_PRESET));
        EXPECT_FALSE(isEnabled(page, IDC_BTN_DELETE_PRESET));
        // Two clicks cancel each other out. The name must follow the values and not the mere fact
        // that something was clicked.
        EXPECT_TRUE(click(page, IDC_CHK_GRAYSCALE) && click(page, IDC_CHK_GRAYSCALE));
        EXPECT_EQ(name(page), " Default Print Settings") << "it was taken back";
        EXPECT_TRUE(click(page, IDC_CHK_GRAYSCALE));
        EXPECT_EQ(name(page), "Type new Quick Set name here");
        EXPECT_TRUE(isEnabled(page, IDC_BTN_SAVE_PRESET));
        saveTyped(page, u"Proofs");
        EXPECT_EQ(name(page), "Proofs");
        EXPECT_EQ(GetFocus(), GetDlgItem(page, IDC_BTN_DELETE_PRESET));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRESET, u" Default Print Settings"));
        EXPECT_FALSE(IsDlgButtonChecked(page, IDC_CHK_GRAYSCALE));
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRESET, u"Proofs"));
        EXPECT_TRUE(IsDlgButtonChecked(page, IDC_CHK_GRAYSCALE));
    });
    // Gray was set on another page, so the shortcut page knows these settings just as custom ones.
    // The name "Proofs" belongs to the colour page.
    preferences.use(kShortcuts, [](HWND page) { EXPECT_EQ(chosenEntry(page), "Custom Print Settings"); });
    preferences.use(u"Color", [&](HWND page) {
        EXPECT_EQ(name(page), "Proofs");
        EXPECT_TRUE(IsDlgButtonChecked(page, IDC_CHK_GRAYSCALE));
        EXPECT_FALSE(canApply(page));
        // The answer is for the refusal two lines further on. The click in between changes a
        // setting, so that there is something to save under the forbidden name.
        answerMessageBoxes({IDOK});
        EXPECT_TRUE(click(page, IDC_CHK_GRAYSCALE));
        saveTyped(page, u" Default Print Settings");  // refused
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRESET, u"Proofs"));
        answerMessageBoxes({IDOK});
        EXPECT_TRUE(click(page, IDC_BTN_DELETE_PRESET));
        EXPECT_EQ(name(page), "Type new Quick Set name here");
        EXPECT_FALSE(chooseEntry(page, IDC_CBO_PRESET, u"Proofs"));
        saveTyped(page, u"Tests");  // into these words
        EXPECT_EQ(name(page), "Tests");
        // An emptied field isn't a new name. Once the focus leaves, the name that still applies
        // has to come back.
        typeInto(page, IDC_CBO_PRESET, u"");
        platform::testing::press(VK_TAB);
        EXPECT_EQ(name(page), "Tests") << "nobody typed another one";
        answerMessageBoxes({IDOK});
        EXPECT_TRUE(click(page, IDC_BTN_DELETE_PRESET));
        // After the deletion the prompt stands in the field again, and a double click marks no
        // more than its first word. The result is "Tapes" alone, so typing has to remove the whole
        // prompt, not just the marked word.
        EXPECT_TRUE(platform::testing::doubleClickAt(GetDlgItem(page, IDC_CBO_PRESET), 12, 10));
        platform::testing::type(u"Tapes");
        EXPECT_EQ(name(page), "Tapes") << "in place of a word that begins alike";
    });
}

TEST_F(ShortcutPages, ATypedNameIsNoChoice) {
    const auto quality = [](HWND page) { return chosen(page, u"Standard quality"); };
    // Sets up the confusing case: the settings are those of "Posters", but the field holds the
    // name of another set that exists. Until something is chosen from the list, typing must not
    // load "Draft".
    const auto typeDraft = [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRESET, u"Posters"));
        typeInto(page, IDC_CBO_PRESET, u"Draft");
    };
    // Leaves the page and returns before it reads the name, so the result shows what the sheet
    // really holds and not text left over in the field.
    const auto saveAsDraft = [&](HWND page, int answer) {
        typeDraft(page);
        answerMessageBoxes({answer});
        EXPECT_TRUE(click(page, IDC_BTN_SAVE_PRESET));
        platform::testing::showOptions(GetParent(page));
        platform::testing::showPage(GetParent(page), u"Color");
        return platform::toUtf8(windowText(GetDlgItem(page, IDC_CBO_PRESET)));
    };
    PageSheet(kWidePostScript).use(u"Color", [&](HWND page) {
        // After No the typed name is dropped, and the name and quality of "Posters" remain. After
        // Yes further down, "Draft" takes over those settings, so its quality is "Best" instead of
        // the "Fast" it had before.
        EXPECT_EQ(saveAsDraft(page, IDNO), "Posters");
        EXPECT_EQ(quality(page), "Best");
        typeDraft(page);
        EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRESET, u"Draft"));
        EXPECT_EQ(quality(page), "Fast") << "which is one";
        EXPECT_EQ(saveAsDraft(page, IDYES), "Draft");
        EXPECT_EQ(quality(page), "Best");
        SetFocus(GetDlgItem(page, IDC_CBO_PRESET));
        // Opens the list, types and confirms. Return in an open list could take an entry that is
        // highlighted there; the typed name has to win, although no entry has it.
        platform::testing::press(VK_F4);
        platform::testing::type(u"Maps");
        platform::testing::press(VK_RETURN);
        EXPECT_EQ(windowText(GetDlgItem(page, IDC_CBO_PRESET)), u"Maps") << "is no entry yet";
    });
}

TEST_F(ShortcutPages, SetsForARollThatIsNoLongerThereArentOffered) {
    PageSheet preferences(kWidePostScript);
    for (const WCHAR* const rolls : {u"Three rolls", u"Two rolls"}) {
        EXPECT_TRUE(platform::testing::fitPrinter(kWidePostScript, u"Installed rolls", rolls));
        // Compares the characters, since two equal literals needn't share an address.
        const bool hasThree = rolls == std::u16string_view(u"Three rolls");
        preferences.use(u"Color", [&](HWND page) {
            if (hasThree) {
                EXPECT_TRUE(choose(page, u"Paper source", u"Roll 3"));
                platform::testing::clickAt(GetDlgItem(page, IDC_CBO_PRESET), 60, 10);
                platform::testing::type(u"Banners");
                EXPECT_TRUE(click(page, IDC_BTN_SAVE_PRESET));
                // Goes back to the defaults before the sheet closes. The next round has two rolls
                // and should start without a choice of the third, so that just the saved set
                // depends on it.
                EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRESET, u" Default Print Settings"));
            }
            EXPECT_EQ(chooseEntry(page, IDC_CBO_PRESET, u"Banners"), hasThree);
            EXPECT_TRUE(chooseEntry(page, IDC_CBO_PRESET, u" Default Print Settings"));
        });
    }
}

TEST_F(ShortcutPages, WhatPeopleKeptOutlivesANewDescription) {
    PageSheet preferences(kInk);
    preferences.use(kShortcuts, [](HWND page) {
        EXPECT_TRUE(choose(page, u"Paper size", u"Letter"));
        saveAs(page, u"Menus");
    });
    const Printer printer(kInk, PRINTER_ALL_ACCESS);
    // Somebody had called his like a type that only the new one has, and another one's settings have gone.
    for (const WCHAR* const name : {u"Posters", u"Flyers"})
        ASSERT_TRUE(writeOwnShortcut(UserStore(printer.get(), kInk, nullptr), {name, u"Everyday printing"}));
    renewDriver(kInk);
    // The second opening works with whatever the first one tidied up. Each ends with "Menus"
    // chosen, because the next one begins by expecting it.
    for (int opening = 0; opening < 2; ++opening)
        preferences.use(kShortcuts, [](HWND page) {
            EXPECT_EQ(std::ranges::count(entries(page), "Posters"), 1);
            EXPECT_THAT(entries(page), Not(Contains("Flyers")));
            EXPECT_TRUE(isAsChosen(page, "Menus"));
            EXPECT_TRUE(chooseShortcut(page, "Everyday printing"));
            EXPECT_EQ(chosen(page, u"Paper size"), "A4");
            EXPECT_TRUE(chooseShortcut(page, "Menus"));
            EXPECT_EQ(chosen(page, u"Paper size"), "Letter");
        });
}

TEST_F(ShortcutPages, AUserWithoutRightsHasHisOwnBesideThePrinters) {
    // Saves in a sheet of its own, so the later checks find the shortcuts in the store and not in
    // settings that were carried along.
    const auto keep = [](std::u16string_view size, std::u16string_view name) {
        PageSheet preferences(kInk);
        preferences.use(kShortcuts, [&](HWND page) {
            EXPECT_TRUE(choose(page, u"Paper size", size));
            saveAs(page, name);
        });
    };
    // Saved before the other user signs in, with the rights to write to the printer, so it is
    // there for everybody. What is saved after that goes to the user's own part.
    keep(u"Letter", u"For all");
    platform::testing::signIn(platform::testing::plainUser());
    keep(u"4x6 in.", u"Mine");
    PageSheet preferences(kInk);
    preferences.use(kShortcuts, [](HWND page) {
        EXPECT_TRUE(chooseShortcut(page, "For all"));
        EXPECT_EQ(chosen(page, u"Paper size"), "Letter");
        // A person without rights sees the printer's shortcut and can use it, but can neither
        // delete it nor save over it, not even in another spelling. Something is changed first,
        // because Save needs a difference.
        EXPECT_FALSE(isEnabled(page, IDC_BTN_DELETE));
        EXPECT_TRUE(choose(page, u"Paper type", u"Premium inkjet paper"));
        answerMessageBoxes({IDOK});
        saveAs(page, u"for all");  // refused
        EXPECT_EQ(chosenEntry(page), "For all");
        EXPECT_TRUE(chooseShortcut(page, "Mine"));
        EXPECT_EQ(chosen(page, u"Paper size"), "4x6 in.");
        EXPECT_TRUE(isEnabled(page, IDC_BTN_DELETE));
    });
    platform::testing::refuseKey(u"HKEY_CURRENT_USER\\Software\\Quorvane", KEY_SET_VALUE);
    // Empties the record of earlier boxes, so that the count below covers just the deletion.
    platform::testing::takeMessageBoxes();
    preferences.use(kShortcuts, [](HWND page) {
        // Two boxes are expected: the question, and the message that it failed. The shortcut has
        // to stay in the list, because its entry could not be removed.
        answerMessageBoxes({IDOK, IDOK});
        EXPECT_TRUE(click(page, IDC_BTN_DELETE));
        EXPECT_EQ(chosenEntry(page), "Mine");
        EXPECT_EQ(platform::testing::takeMessageBoxes().size(), 2u);
    });
    // Back to the first user, whose list must not contain what the other one saved for himself.
    platform::testing::signIn({});
    PageSheet again(kInk);
    again.use(kShortcuts, [](HWND page) { EXPECT_THAT(entries(page), Not(Contains("Mine"))); });
}

TEST_F(ShortcutPages, ANameStandsOnceThoughTwoPeopleUseIt) {
    const auto keep = [](std::u16string_view size) {
        PageSheet preferences(kInk);
        preferences.use(kShortcuts, [&](HWND page) {
            EXPECT_TRUE(choose(page, u"Paper size", size));
            saveAs(page, u"Menus");
        });
    };
    // The person's own comes first and the printer's second. In the opposite order the person
    // would be refused, as the test above shows, so this is how a name gets used twice. Listed
    // once, it means the printer's: Letter, not 4x6.
    platform::testing::signIn(platform::testing::plainUser());
    keep(u"4x6 in.");
    platform::testing::signIn({});
    keep(u"Letter");
    platform::testing::signIn(platform::testing::plainUser());
    PageSheet(kInk).use(kShortcuts, [](HWND page) {
        EXPECT_EQ(std::ranges::count(entries(page), "Menus"), 1);
        EXPECT_TRUE(chooseShortcut(page, "Menus"));
        EXPECT_EQ(chosen(page, u"Paper size"), "Letter");
    });
}

TEST_F(ShortcutPages, TheSystemMatchesColoursWhereAShortcutSaysSo) {
    PageSheet preferences(kInk);
    preferences.use(u"Color", [](HWND page) {
        EXPECT_TRUE(chooseEntry(page, IDC_INPUT_COLORSPACE, u"Matched by the system"));
        saveAs(platform::testing::showPage(GetParent(page), kShortcuts), u"Proofs");
    });
    // "Proofs" stands twice in a row to show that it still asks the system after it was already
    // stored. Each opening passes through "Everyday printing" first, which has to switch the
    // matching off without leaving that behind.
    for (const auto& [name, method] : {std::pair("Everyday printing", DMICMMETHOD_NONE),
                                       {"Proofs", DMICMMETHOD_SYSTEM},
                                       {"Proofs", DMICMMETHOD_SYSTEM},
                                       {"Everyday printing", DMICMMETHOD_NONE}}) {
        preferences.use(kShortcuts, [wanted = name](HWND page) {
            EXPECT_TRUE(chooseShortcut(page, "Everyday printing") && chooseShortcut(page, wanted));
        });
        EXPECT_EQ(preferences.devmode->dmICMMethod, static_cast<DWORD>(method)) << name;
    }
}

TEST_F(ShortcutPages, WhatWasLockedSinceIsntOffered) {
    PageSheet preferences(kInk);
    preferences.use(kShortcuts, [](HWND page) {
        EXPECT_TRUE(choose(page, u"Paper type", u"Premium inkjet paper"));
        saveAs(page, u"Menus");
        EXPECT_TRUE(chooseShortcut(page, "Everyday printing"));
        EXPECT_TRUE(choose(page, u"Paper size", u"Letter"));
        saveAs(page, u"Letters");
    });
    // These take their settings before the lock exists, one from a type and one from a person's
    // own shortcut. Both hold a paper type that the lock no longer allows.
    PageSheet ofType(kInk), ofOwn(kInk);
    const auto choosing = [](const char* name) {
        return [name](HWND page) { EXPECT_TRUE(chooseShortcut(page, name)); };
    };
    ofType.use(kShortcuts, choosing("Photo with white edges"));
    ofOwn.use(kShortcuts, choosing("Menus"));
    ASSERT_TRUE(writePrinterText(Printer(kInk, PRINTER_ALL_ACCESS).get(), u"KFGLockData\\Printing",
                                 u"MediaType", u"Lock"));
    // "Letters" has the paper type that the lock holds, so it stays; "Menus" would need another
    // one and is left out. The two earlier sheets then open without any shortcut to name.
    preferences.use(kShortcuts, [](HWND page) {
        EXPECT_TRUE(isAsChosen(page, "Letters"));
        EXPECT_THAT(entries(page), Not(Contains("Menus")));
    });
    for (PageSheet* const earlier : {&ofType, &ofOwn}) earlier->use(kShortcuts, expectNoShortcut);
}

TEST_F(ShortcutPages, NoneHasAnotherQualityThanItsDotsWhereTheseAreLocked) {
    for (const auto& [printer, type] :
         {std::pair(kInk, "Photo without white edges"), std::pair(kWide, "Posters")}) {
        SCOPED_TRACE(type);
        PageSheet preferences(printer);
        preferences.use(kShortcuts, [&, name = type](HWND page) {
            EXPECT_TRUE(chooseShortcut(page, name));
            EXPECT_TRUE(choose(page, u"Orientation", u"Landscape"));
            saveAs(page, u"Mine");
            // Leaves the sheet on its first entry, so that both names are real changes when they
            // are chosen under the lock.
            EXPECT_TRUE(chooseShortcut(page, entries(page).front()));
        });
        ASSERT_TRUE(writePrinterText(Printer(printer, PRINTER_ALL_ACCESS).get(), u"KFGLockData\\Printing",
                                     u"Resolution", u"Lock"));
        for (const std::string name : {type, "Mine"}) {
            preferences.use(kShortcuts, [&](HWND page) {
                // The dots can't follow the shortcut, which one box reports. The quality has to
                // give way as well: "Normal" with 600 dpi is a pair that belongs together, whereas
                // the shortcut's quality with the locked dots would not be.
                answerMessageBoxes({IDOK});
                EXPECT_TRUE(chooseShortcut(page, name));
                EXPECT_EQ(platform::testing::takeMessageBoxes().size(), 1u);
            });
            EXPECT_EQ(preferences.option("PrintQuality"), "Normal");
            EXPECT_EQ(preferences.option("Resolution"), "600dpi");
            preferences.use(kShortcuts, [&](HWND page) { EXPECT_TRUE(isAsChosen(page, name)); });
        }
    }
}

TEST_F(ShortcutPages, FitPhotosOverNoEdgesThatTheLockedPaperKeeps) {
    PageSheet preferences(kInk);
    ASSERT_TRUE(writePrinterText(Printer(kInk, PRINTER_ALL_ACCESS).get(), u"KFGLockData\\Printing",
                                 u"PaperSize", u"Lock"));
    preferences.use(kShortcuts, [](HWND page) {
        // The locked size keeps the shortcut from taking its borderless paper, and the box says
        // so. The next opening still has to name the shortcut, so the comparison must allow for
        // what the lock held back.
        answerMessageBoxes({IDOK});
        EXPECT_TRUE(chooseShortcut(page, "Photo without white edges"));
    });
    preferences.use(kShortcuts,
                    [](HWND page) { EXPECT_TRUE(isAsChosen(page, "Photo without white edges")); });
}

TEST_F(ShortcutPages, LocksHoldAndPinsStay) {
    PageSheet preferences(kOffice);
    const Printer printer(kOffice, PRINTER_ALL_ACCESS);
    // Chosen before the locks are written, so that the locked values differ from those of the
    // shortcut. With the usual values a lock that was ignored would go unnoticed.
    preferences.use(u"Paper/Quality", [](HWND page) {
        EXPECT_TRUE(choose(page, u"Paper type", u"Bond"));
        EXPECT_TRUE(choose(page, u"Print quality", u"Best"));
    });
    for (const WCHAR* const feature : {u"Duplex", u"MediaType", u"PrintQuality"})
        ASSERT_TRUE(writePrinterText(printer.get(), u"KFGLockData\\Printing", feature, u"Lock"));
    settingsBlockOf(preferences.devmode.get())->pin = 4711;
    preferences.use(kShortcuts, [](HWND page) {
        answerMessageBoxes({IDOK});
        EXPECT_TRUE(chooseShortcut(page, "Printing on both sides"));
        EXPECT_EQ(chosenEntry(page), "Printing on both sides");
        const auto told = platform::testing::takeMessageBoxes();
        // One box covers all that was held back. The assertion also protects the access to
        // told[0].
        ASSERT_EQ(told.size(), 1u);
        EXPECT_THAT(platform::toUtf8(told[0].text), testing::HasSubstr("Print on both sides: Off"));
    });
    EXPECT_EQ(preferences.settings().duplex, DMDUP_SIMPLEX);
    EXPECT_EQ(preferences.option("MediaType"), "BOND");
    EXPECT_EQ(preferences.option("Resolution"), "1200dpi") << "as belongs to the quality";
    EXPECT_EQ(preferences.settings().pin, 4711);
    for (const NamedValue& set : printerValues(printer.get(), u"ZVPresetRoot\\PresetPoolData")) {
        std::int32_t pin;
        // The pin is read out of the raw bytes at offset 812; memcpy is used because a byte buffer
        // promises no alignment for an integer. Each stored set has to contain 0 there, although
        // the sheet's own settings keep the pin.
        std::memcpy(&pin, set.value.bytes.data() + 180 + 632, sizeof pin);
        EXPECT_EQ(pin, 0);
    }
}

/// What the administrator locks on a printer that people use already.
struct Decision {
    // Just pointers, so the texts must live until lock() has stored them. A temporary made in the
    // call does.
    const WCHAR *feature, *option;
};
void lock(const WCHAR* name, std::initializer_list<Decision> decisions) {
    const Printer printer(name, PRINTER_ALL_ACCESS);
    ASSERT_TRUE(writePrinterText(printer.get(), nullptr, u"KFGExist", u"True"));
    for (const auto& [feature, option] : decisions)
        ASSERT_TRUE(storeAdministratorSetting(printer.get(), kPrintingSection, feature, option));
    // All decisions are stored as the administrator's settings, but just the first feature is
    // locked. The order in a list therefore matters, and the list must not be empty. With
    // kOtherPaper before kLetter, the fitting is locked and the target size comes along as a
    // setting.
    ASSERT_TRUE(storeLock(printer.get(), kPrintingSection, decisions.begin()->feature, true));
}

/// Four pages: "2 sheets of 210 mm, 100 %".
std::string printed(const PageSheet& preferences) {
    // Four pages tell the layouts apart: one to a side they take four sheets, on both sides two,
    // and as a booklet one. The number of the last side's sheet serves as the count.
    const platform::PrintLog log = preferences.print(4);
    const platform::PrintedSide& side = log.sides.at(0);
    const platform::PlayedPage& first = side.pages.at(0);
    // The length of the transformed x axis, so a turned page gives the same figure: 0.75 and 0 or
    // 0 and 0.75 both make 75 %.
    const auto percent = std::lround(100 * std::hypot(first.world.eM11, first.world.eM12));
    // Whole millimetres, cut off and not rounded: Letter is 215.9 mm wide and appears as 215.
    // "last first" is added when the first page printed is neither 1 nor 2, as when page 4 leads.
    return std::to_string(log.sides.back().sheet) + " sheets of " + std::to_string(side.paper.cx / 1000) +
           " mm, " + std::to_string(percent) + " %" +
           (side.settings().dmColor == DMCOLOR_MONOCHROME ? ", gray" : "") +
           (side.settings().dmDuplex == DMDUP_HORIZONTAL ? ", turned up" : "") +
           (first.page > 2 ? ", last first" : "");
}

/// Also where several names tell of one choice, or a shortcut wants just that.
TEST_F(ShortcutPages, PrintAsTheAdministratorLocked) {
    constexpr Decision kActualSize = {u"FitToOtherSizeChoice", u"PrintActualSize"};
    constexpr Decision kOtherPaper = {u"FitToOtherSizeChoice", u"FitToOtherSize"};
    constexpr Decision kLetter = {u"TargetSizeChoice", u"LETTER"}, kBothSides = {u"Duplex", u"TRUE"};
    constexpr Decision kLongEdge = {u"DuplexEdge", u"LongEdge"};
    struct Case {
        const WCHAR* printer;
        std::initializer_list<Decision> decided;
        // An empty "told" means that no box may appear; otherwise it is a part of the text that
        // must. "printed" is compared with the whole sentence from printed().
        const char *shortcut, *told, *printed;
        const char* before = nullptr;  // another one, confirmed as well
    };
    const Case cases[] = {
        {kOffice, {kOtherPaper, kLetter}, "Draft", "", "4 sheets of 215 mm, 100 %"},
        {kOfficePostScript, {kOtherPaper, kLetter}, "Draft", "", "4 sheets of 215 mm, 100 %"},
        {kWide, {kOtherPaper, kLetter}, "Draft", "", "4 sheets of 215 mm, 100 %"},
        {kOffice,
         {kActualSize},
         "Larger or smaller",
         "Percent Of Normal Size: 100\n",
         "4 sheets of 210 mm, 100 %"},
        {kOfficePostScript,
         {{u"ScaleChoice", u"75"}},
         "Larger or smaller",
         "Percent Of Normal Size: 75\n",
         "4 sheets of 210 mm, 75 %"},
        {kOffice, {kBothSides, kLongEdge}, "Booklet", "", "1 sheets of 210 mm, 100 %, turned up, last first"},
        {kOffice, {kBothSides, kLongEdge}, "Draft", "", "2 sheets of 210 mm, 100 %", "Booklet"},
        {kOffice,
         {{u"BookletPrintingChoice", u"LeftEdge"}},
         "Draft",
         "",
         "1 sheets of 210 mm, 100 %, turned up, last first"},
        {kOffice,
         {kBothSides, {u"DuplexEdge", u"ShortEdge"}},
         "Printing on both sides",
         "",
         "2 sheets of 210 mm, 100 %, turned up"},
        {kInk, {kBothSides, kLongEdge}, "Fast and economical", "", "2 sheets of 210 mm, 100 %, last first"},
        {kOffice,
         {{u"PrintColorAsGray", u"True"}},
         "Everyday printing",
         "Print in grayscale: On\n",
         "4 sheets of 210 mm, 100 %, gray"},
        {kInk,
         {{u"ColorMode", u"Mono"}},
         "Fast and economical",
         "Print in grayscale: High quality\n",
         "4 sheets of 210 mm, 100 %, gray"},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(platform::toUtf8(each.printer) + ": " + each.shortcut);
        // Starts each case on a freshly installed machine, since a lock from the case before would
        // otherwise still hold.
        platform::testing::useInstalledMachine();
        lock(each.printer, each.decided);
        PageSheet preferences(each.printer);
        // Stores another shortcut first where the case asks for it. After "Booklet", "Draft" must
        // drop the booklet and still keep the locked both sides: four pages on two sheets.
        if (each.before)
            preferences.use(kShortcuts, [&](HWND page) { EXPECT_TRUE(chooseShortcut(page, each.before)); });
        preferences.use(kShortcuts, [&](HWND page) {
            if (each.told[0]) answerMessageBoxes({IDOK});
            EXPECT_TRUE(chooseShortcut(page, each.shortcut));
            EXPECT_TRUE(isAsChosen(page, each.shortcut));
            std::string told;
            for (const auto& box : platform::testing::takeMessageBoxes()) told += platform::toUtf8(box.text);
            EXPECT_THAT(told, testing::HasSubstr(each.told));
            // Needed besides the line above, because any text contains an empty one. This is what
            // makes an unexpected box fail a case with nothing to tell.
            EXPECT_EQ(told.empty(), !each.told[0]) << told;
            // Applies to the one PostScript case with two decisions. The target size has to show
            // as soon as the shortcut is chosen, not first after closing and opening again.
            if (each.printer == kOfficePostScript && each.decided.size() == 2)
                EXPECT_EQ(chosen(page, u"Scale PostScript to"), "Letter") << "at once";
        });
        EXPECT_EQ(printed(preferences), each.printed);
        preferences.use(kShortcuts, [&](HWND page) { EXPECT_TRUE(isAsChosen(page, each.shortcut)); });
    }
}

/// They show it as a slider.
TEST_F(ShortcutPages, OfWidePrintersHaveTheLockedQuality) {
    for (const WCHAR* const printer : {kWide, kWidePostScript, u"Quorvane Breadth 700"}) {
        // Each lock is paired with a shortcut that wants that very quality, so nothing is held
        // back and no box may appear.
        for (const auto& [quality, shortcut] : {std::pair("Fast", "Draft"), std::pair("Best", "Posters")}) {
            SCOPED_TRACE(platform::toUtf8(printer) + ": " + quality);
            platform::testing::useInstalledMachine();
            lock(printer, {{u"PrintQuality", platform::toUtf16(quality).c_str()}});
            PageSheet preferences(printer);
            preferences.use(kShortcuts, [&, name = shortcut](HWND page) {
                EXPECT_TRUE(chooseShortcut(page, name));
                EXPECT_EQ(platform::testing::takeMessageBoxes().size(), 0u);
            });
            EXPECT_EQ(preferences.option("StandardPrintQuality"), quality);
            // Both names of the quality must agree with the lock, and the printed dots with both:
            // 300 for "Fast" and 1200 for "Best", told apart by the first letter.
            EXPECT_EQ(preferences.option("PrintQuality"), quality);
            EXPECT_EQ(preferences.print(1).sides.at(0).dotsPerInch.cx, *quality == 'F' ? 300 : 1200);
        }
    }
}
}  // namespace
