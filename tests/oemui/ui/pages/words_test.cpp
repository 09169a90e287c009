// Whether the words on all pages and in their dialogs can be read whole, and lead the keyboard to one control
// each, in all languages.
#include "../page_sheet.h"

#include <map>
#include <QChar>

#include "kernel/system_settings.h"
#include "resources/colour_page.h"
#include "resources/effects_page.h"
#include "resources/group_controls.h"
#include "resources/output_page.h"
#include "resources/page_controls.h"
#include "resources/shortcut_pages.h"

using platform::toUtf8;
using platform::testing::click;
using platform::testing::currentPage;
using platform::testing::Preferences;

namespace {
// English (US), German and Hebrew. Hebrew brings layouts that run from right to left, and English
// is named separately because Letters tolerates certain shared letters there.
constexpr LANGID kEnglish = 0x0409, kLanguages[] = {kEnglish, 0x0407, 0x040D};
constexpr const WCHAR *kLaser = u"Quorvane Officeline C640", *kInk = u"Quorvane Inkline J350",
                      *kWide = u"Quorvane Breadth 1100", *kPhoto = u"Quorvane Lumina P220";

// The tests set the interface language, open a sheet, bring up a page or dialog and hand its
// controls to the helpers below, then cancel. The language has to be set before the sheet opens,
// as its texts are made for that language.
class Words : public page_tests::PageTest {};

std::u16string classOf(HWND control) {
    // Longer class names are cut to 39 characters. The zeroed buffer yields an empty string if the
    // call fails.
    WCHAR name[40] = {};
    GetClassNameW(control, name, static_cast<int>(std::size(name)));
    return name;
}

/// The letter that is underlined, which the keyboard reaches a control by.
char16_t letterOf(const std::u16string& text) {
    // A doubled ampersand is a printed one and is stepped over as a pair: in "A&&B &Copy" the
    // result is c. The loop ends before the last character, so an ampersand at the very end marks
    // nothing. Lower case makes &S and &s the same key, for letters outside ASCII too.
    for (std::size_t i = 0; i + 1 < text.size(); ++i) {
        if (text[i] != u'&') continue;
        if (text[i + 1] != u'&') return static_cast<char16_t>(QChar(text[i + 1]).toLower().unicode());
        ++i;
    }
    return 0;
}

SIZE sizeOf(HWND control, const std::u16string& text, LONG width, UINT format) {
    const HDC context = GetDC(control);
    // The control's own font has to be selected before measuring, or the size would be that of the
    // context's default font.
    SelectObject(context, reinterpret_cast<HFONT>(SendMessageW(control, WM_GETFONT, 0, 0)));
    RECT needed{0, 0, width, 0};
    // DT_CALCRECT draws nothing and changes the rectangle instead. On a single line the right edge
    // moves to the end of the text. With word breaks the height grows, and the width does so too
    // when one word is wider than the room, which is why fits() compares both.
    DrawTextW(context, text.c_str(), static_cast<int>(text.size()), &needed, DT_CALCRECT | format);
    ReleaseDC(control, context);
    return {needed.right, needed.bottom};
}

/// Whether the text has the room that it needs; buttons and boxes need some for themselves.
bool fits(HWND control, const std::u16string& text) {
    RECT room{};
    GetClientRect(control, &room);
    // These low style bits name a kind of button only for the Button class; other classes use them
    // for something else. So the kind is looked at only after the class is known.
    const LONG kind = GetWindowLongW(control, GWL_STYLE) & BS_TYPEMASK;
    if (classOf(control) != u"Button") {
        room.right -= 1;
    } else {
        if (kind == BS_OWNERDRAW || GetWindowLongW(control, GWL_STYLE) & BS_ICON) return true;  // a picture
        const bool isPlain = kind == BS_PUSHBUTTON || kind == BS_DEFPUSHBUTTON;
        // Push buttons give up 6 pixels for their frame, the other kinds 16, which covers the mark
        // of a check box or radio button. Of a client width of 100, 94 or 84 remain for the text.
        room.right -= isPlain ? 6 : 16;
        // Push buttons and group boxes have their text on one line, so width alone decides. Check
        // boxes, radio buttons and static texts go on to the measurement with word breaks.
        if (isPlain || kind == BS_GROUPBOX) return sizeOf(control, text, 0, DT_SINGLELINE).cx <= room.right;
    }
    const SIZE needed = sizeOf(control, text, room.right, DT_WORDBREAK);
    return needed.cx <= room.right && needed.cy <= room.bottom + 1;
}

/// A closed list shows what is chosen. An entry that does something is never that.
void expectEntriesFit(HWND list) {
    constexpr int kGaps = 4;
    COMBOBOXINFO parts{.cbSize = sizeof parts};
    GetComboBoxInfo(list, &parts);
    // rcItem is the part of the closed list where the choice is written, without the arrow.
    // Windows fills in the structure only if cbSize is set beforehand.
    const LONG room = parts.rcItem.right - parts.rcItem.left - kGaps;
    const auto expectFits = [&](const std::u16string& text) {
        // DT_NOPREFIX counts an ampersand as a character, since a list prints it rather than
        // underlining the next letter.
        EXPECT_LE(sizeOf(list, text, 0, DT_SINGLELINE | DT_NOPREFIX).cx, room) << toUtf8(text) << " is cut";
    };
    expectFits(platform::testing::textOf(list));
    for (WPARAM i = 0; i < static_cast<WPARAM>(SendMessageW(list, CB_GETCOUNT, 0, 0)); ++i) {
        // The length leaves out the terminating zero, which CB_GETLBTEXT writes as well; it lands
        // on the terminator that the string keeps behind its last character.
        std::u16string entry(static_cast<std::size_t>(SendMessageW(list, CB_GETLBTEXTLEN, i, 0)), 0);
        SendMessageW(list, CB_GETLBTEXT, i, reinterpret_cast<LPARAM>(entry.data()));
        // A negative item value marks an entry that does something, and such an entry may be wider
        // than the closed list.
        if (SendMessageW(list, CB_GETITEMDATA, i, 0) >= 0) expectFits(entry);
    }
}

// Collects the letters of controls that the keyboard can reach at the same time. One object
// therefore serves a single page or dialog; reusing it for the next would report clashes between
// controls that are never up together.
class Letters {
public:
    explicit Letters(LANGID language) : isEnglish(language == kEnglish) {}

    void add(const std::u16string& text) {
        const char16_t letter = letterOf(text);
        if (!letter) return;
        // emplace keeps the first owner, so a third text with the same letter is compared with the
        // first, not the second. Two controls with identical text clash as well, because no pair
        // in the list below names a text twice.
        const auto [known, isNew] = owners.emplace(letter, text);
        EXPECT_TRUE(isNew || (isEnglish && isGiven(known->second, text)))
            << toUtf8(known->second) << " and " << toUtf8(text) << " share a letter";
    }

private:
    /// The maker's English texts, which stay as they are; the keyboard goes from one to the other.
    static bool isGiven(std::u16string_view text, std::u16string_view other) {
        // The earlier control comes first in a pair: "&X" followed by "Page e&xceptions:" passes,
        // the reverse order fails. Texts are compared whole, so rewording one of them, or moving
        // its ampersand, takes it out of the list.
        constexpr std::pair<std::u16string_view, std::u16string_view> kPairs[] = {
            {u"&Use Different Paper/Covers", u"Paper so&urce:"},
            {u"&Use Different Paper", u"Paper so&urce:"},
            {u"&Use Different Paper", u"A&utoRotate"},
            {u"Paper &type:", u"&Transparency separator sheets:"},
            {u"T&hriftmode\n  (May Save Print Cartridges)", u"&Help"},
            {u"&X", u"Page e&xceptions:"},
            {u"Lands&cape", u"&Custom Options"},
            {u"Paper &Source:", u"&Settings..."},
            {u"&Apply", u"Actu&al Size"},
            {u"&Apply", u"Displ&ay Job ID when printing"},
            {u"&Apply", u"&Automatic"},
            {u"&Apply", u"&Account ID:"},
            {u"&Print On Both Sides", u"&Pages per Sheet and Posters"},
            {u"Proof and &Hold", u"&Help"},
            {u"Disa&ble Automatic Cutter", u"Print Page &Borders"},
            {u"&Input Profiles", u"&Intent:"},
            {u"A&pplication Managed Colors", u"&Print Task Quick Sets"},
            {u"H&orizontal", u"&OK"},
            {u"&Maximum Detail", u"&More Passes"},
            {u"&Oversize", u"N&ormal"},
            {u"&Oversize", u"&OK"},
            {u"&Manually in Application", u"S&mall"},
            {u"&Clip Contents By Margins", u"&Cancel"},
        };
        return std::ranges::find(kPairs, std::pair(text, other)) != std::end(kPairs);
    }

    const bool isEnglish;
    std::map<char16_t, std::u16string> owners;
};

void check(HWND window, Letters& letters) {
    // This walks direct children only. The controls of a page are children of the page, not of the
    // sheet, so callers that want both pass the two windows in turn.
    for (HWND control = GetWindow(window, GW_CHILD); control; control = GetWindow(control, GW_HWNDNEXT)) {
        const std::u16string kind = classOf(control);
        // Hidden controls are skipped, as they neither cut text on the screen nor answer to a
        // letter.
        if (!IsWindowVisible(control)) continue;
        const std::u16string text = platform::testing::textOf(control);
        if (kind == u"ComboBox") expectEntriesFit(control);
        // Only fields that hold nothing but digits, signs and points are meant. Read from right to
        // left, "-5" would appear as "5-".
        if (kind == u"Edit" && !text.empty() && text.find_first_not_of(u"-.0123456789") == text.npos)
            EXPECT_FALSE(GetWindowLongW(control, GWL_EXSTYLE) & WS_EX_RTLREADING)
                << "a sign would come last in " << toUtf8(text);
        if (kind != u"Button" && kind != u"Static") continue;
        EXPECT_TRUE(fits(control, text)) << toUtf8(text) << " is cut";
        letters.add(text);
    }
}

TEST_F(Words, OfPagesFitAndEachLetterLeadsToOneControl) {
    for (const LANGID language : kLanguages)
        for (const auto& [description, name] : platform::testing::samplePrinters()) {
            platform::useSystem({.userInterfaceLanguage = language});
            Preferences(name).show([language, printer = name](HWND sheet, HWND) {
                // PSM_INDEXTOPAGE returns zero past the last page, which ends the loop without
                // knowing how many pages a printer has.
                for (WPARAM page = 0; SendMessageW(sheet, PSM_INDEXTOPAGE, page, 0); ++page) {
                    SCOPED_TRACE(toUtf8(printer) + ", page " + std::to_string(page) + ", language " +
                                 std::to_string(language));
                    SendMessageW(sheet, PSM_SETCURSEL, page, 0);
                    Letters letters(language);
                    // The sheet's own buttons are added before those of the page. That is why
                    // "&Apply" stands first in its pairs above.
                    check(sheet, letters);
                    check(currentPage(sheet), letters);
                }
                EXPECT_TRUE(click(sheet, IDCANCEL));
            });
        }
}

TEST_F(Words, OfASizeWithItsMarginFit) {
    page_tests::PageSheet preferences(kWide);
    preferences.use(u"Features", [](HWND page) {
        constexpr int kAddedToPaper = 1;
        // The choice is set through the page's options rather than a control. It stays in
        // preferences for the sheets opened below, so the size is measured with its margin in all
        // languages.
        ChangeableItems options = page_tests::contextOf(*page_tests::pageObject(page)).options();
        EXPECT_TRUE(options.select(Feature::PrintWithMargins, kAddedToPaper));
    });
    for (const LANGID language : kLanguages) {
        platform::useSystem({.userInterfaceLanguage = language});
        preferences.show([](HWND sheet, HWND) {
            for (WPARAM page = 0; SendMessageW(sheet, PSM_INDEXTOPAGE, page, 0); ++page) {
                SendMessageW(sheet, PSM_SETCURSEL, page, 0);
                const HWND size = GetDlgItem(currentPage(sheet), IDC_PREVIEW_DIMENSIONS);
                const std::u16string text = platform::testing::textOf(size);
                // A page without the preview has no such control and passes.
                EXPECT_TRUE(!size || fits(size, text)) << toUtf8(text) << " is cut";
            }
            EXPECT_TRUE(click(sheet, IDCANCEL));
        });
    }
}

// The End key makes the list tell its page about the change, as a user would. CB_SETCURSEL would
// select the entry without that notice, and what depends on it would stay disabled.
void chooseLast(HWND page, int list) {
    SetFocus(GetDlgItem(page, list));
    platform::testing::press(VK_END);
}

/// Each type of document and each shortcut brings settings of its own.
TEST_F(Words, OfShortcutsFit) {
    for (const LANGID language : kLanguages)
        for (const WCHAR* const printer : {kLaser, kInk, kPhoto}) {
            platform::useSystem({.userInterfaceLanguage = language});
            Preferences(printer).show([=](HWND sheet, HWND) {
                SendMessageW(sheet, PSM_SETCURSEL, 0, 0);
                const HWND page = currentPage(sheet);
                const HWND types = GetDlgItem(page, IDC_CBO_DOCTYPE_SETTING);
                const HWND shortcuts = GetDlgItem(page, IDC_LB_DOCTYPE_SETTING);
                // Document types are in a combo box, shortcuts in a list box; whichever the page
                // has is counted and given the focus. From the first entry, a list of 5 takes 4
                // presses of Down.
                const auto count = types ? SendMessageW(types, CB_GETCOUNT, 0, 0)
                                         : SendMessageW(shortcuts, LB_GETCOUNT, 0, 0);
                SetFocus(types ? types : shortcuts);
                for (LRESULT i = 1; i < count; ++i) {
                    platform::testing::press(VK_DOWN);
                    SCOPED_TRACE(toUtf8(printer) + ", shortcut " + std::to_string(i) + ", language " +
                                 std::to_string(language));
                    Letters letters(language);
                    check(page, letters);
                }
                EXPECT_TRUE(click(sheet, IDCANCEL));
            });
        }
}

// A button that opens a dialog, with the step that has to precede it on the page. Without such a
// step the default does nothing.
struct Opener {
    int button;
    void (*makeUsable)(HWND page) = [](HWND) {};
};
/// The sheet's pages are looked through for the button.
void press(const Opener& opener, HWND sheet) {
    HWND button = nullptr;
    // IsWindowVisible is false for the null handle, so the first page is always tried. makeUsable
    // runs before the button is looked up, and on each page passed along the way, so it must put
    // up with pages that lack its control. The loop leaves the button's page current, which the
    // next test relies on.
    for (WPARAM page = 0; !IsWindowVisible(button) && SendMessageW(sheet, PSM_INDEXTOPAGE, page, 0); ++page) {
        SendMessageW(sheet, PSM_SETCURSEL, page, 0);
        opener.makeUsable(currentPage(sheet));
        button = GetDlgItem(currentPage(sheet), opener.button);
    }
    EXPECT_TRUE(click(button));
}

TEST_F(Words, OfTheInvitationToNameASetFit) {
    for (const LANGID language : kLanguages) {
        platform::useSystem({.userInterfaceLanguage = language});
        Preferences(u"Quorvane Breadth 1100 PS").show([](HWND sheet, HWND) {
            press({IDC_CHK_GRAYSCALE}, sheet);
            expectEntriesFit(GetDlgItem(currentPage(sheet), IDC_CBO_PRESET));
            EXPECT_TRUE(click(sheet, IDCANCEL));
        });
    }
}

TEST_F(Words, OfDialogsFitAndEachLetterLeadsToOneControl) {
    const std::pair<const WCHAR*, std::vector<Opener>> kDialogs[] = {
        {kLaser,
         {{IDC_BTN_EDIT_WM},
          {IDC_BTN_IMAGE_SHIFT, [](HWND page) { click(page, IDC_CHK_IMAGE_SHIFT); }},
          {IDC_BTN_FOLDING_ADJUSTMENTS, [](HWND page) { chooseLast(page, IDC_CBO_FOLDSTITCH); }},
          {IDC_BTN_SELECT_TILES, [](HWND page) { chooseLast(page, IDC_CBO_PAGES_PER_SHEET); }}}},
        {kInk,
         {{IDC_BTN_SAVE, [](HWND page) { click(page, IDC_BTN_PREVIEW_PORT); }},
          {IDC_BTN_CUSTOM},
          {IDC_IMAGE_ENHANCEMENT},
          {IDC_BTN_ADV_COLOR_SETTING}}},
        {kWide,
         {{IDC_BTN_PAPERMEDIA_PQ_SETTINGS, [](HWND page) { click(page, IDC_RB_CUSTOM_OPTIONS); }},
          {IDC_BTN_MARGINS,
           [](HWND page) { platform::testing::chooseEntry(page, IDC_CBO_MEDIA_SIZE_IS, u"A3"); }}}},
    };
    for (const LANGID language : kLanguages)
        for (const auto& dialogs : kDialogs) {
            platform::useSystem({.userInterfaceLanguage = language});
            Preferences(dialogs.first).show([&](HWND sheet, HWND) {
                // All openers of a printer share one sheet, so what an earlier makeUsable changed
                // is still in force for the later ones.
                for (const Opener& opener : dialogs.second) {
                    SCOPED_TRACE("button " + std::to_string(opener.button) + ", language " +
                                 std::to_string(language));
                    // The handler has to be in place before the press, since the dialog opens out
                    // of that click. Its Cancel gives the sheet back for the next opener.
                    platform::testing::whenDialogOpens([](HWND) { return true; },
                                                       [&](HWND dialog) {
                                                           Letters letters(language);
                                                           check(dialog, letters);
                                                           EXPECT_TRUE(click(dialog, IDCANCEL));
                                                       });
                    press(opener, sheet);
                }
                EXPECT_TRUE(click(sheet, IDCANCEL));
            });
        }
}
}  // namespace
