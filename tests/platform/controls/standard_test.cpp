// Buttons, edit boxes, list boxes, combo boxes and scroll bars: what callers lean on.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host.h"
#include "kernel/text.h"

namespace {

using host::Dialog;
using host::taken;
using platform::testing::click;
using platform::testing::clickAt;
using platform::testing::press;
using platform::testing::type;
using testing::ElementsAre;
using testing::IsEmpty;

// --- who is told of what

TEST(Notifications, ComeFromPeopleNotFromPrograms) {
    // A row says which control to make, what to do to it and the exact codes, in order, that its
    // dialog must get. An empty list means that the dialog hears nothing.
    struct Case {
        const char* what;
        const char16_t* windowClass;
        DWORD style;
        std::function<void(const Dialog&)> act;
        std::vector<int> codes;
    };
    // The message is a parameter because list boxes and combo boxes have different ones for adding
    // a string.
    const auto fill = [](const Dialog& dialog, UINT add) {
        for (const char16_t* name : {u"One", u"Two", u"Three"}) dialog.send(add, 0, name);
    };
    // Two rows go against the test's name: BM_CLICK counts as a click although a program sends it,
    // and a single-line edit box reports SetWindowTextW while a multi-line one stays silent.
    const Case cases[] = {
        {"a check by program", u"Button", BS_AUTOCHECKBOX, [](auto& d) { d.send(BM_SETCHECK, 1); }, {}},
        {"a click by program", u"Button", BS_AUTOCHECKBOX, [](auto& d) { d.send(BM_CLICK); }, {BN_CLICKED}},
        {"a click", u"Button", BS_PUSHBUTTON, [](auto& d) { click(d.control); }, {BN_CLICKED}},
        {"the space bar", u"Button", BS_AUTOCHECKBOX, [](auto&) { press(VK_SPACE); }, {BN_CLICKED}},
        {"text by program",
         u"Edit",
         0,
         [](auto& d) { SetWindowTextW(d.control, u"New"); },
         {EN_UPDATE, EN_CHANGE}},
        {"text of several lines by program",
         u"Edit",
         ES_MULTILINE,
         [](auto& d) { SetWindowTextW(d.control, u"New"); },
         {}},
        {"a typed letter", u"Edit", 0, [](auto&) { type(u"x"); }, {EN_UPDATE, EN_CHANGE}},
        {"a list's selection by program",
         u"ListBox",
         LBS_NOTIFY,
         [&](auto& d) {
             fill(d, LB_ADDSTRING);
             d.send(LB_SETCURSEL, 1);
             // The search starts after entry 0 and ignores case, so "th" selects "Three".
             d.send(LB_SELECTSTRING, 0, u"th");
         },
         {}},
        {"a key in a list",
         u"ListBox",
         LBS_NOTIFY,
         [&](auto& d) {
             fill(d, LB_ADDSTRING);
             press(VK_DOWN);
         },
         {LBN_SELCHANGE}},
        {"a click in a list that doesn't notify",
         u"ListBox",
         0,
         [&](auto& d) {
             fill(d, LB_ADDSTRING);
             press(VK_DOWN);
         },
         {}},
        {"a combo box's selection by program",
         u"ComboBox",
         CBS_DROPDOWN,
         [&](auto& d) {
             fill(d, CB_ADDSTRING);
             d.send(CB_SETCURSEL, 1);
             // Selects "Three" by its beginning, as in the list box, and this too must stay
             // silent.
             d.send(CB_SELECTSTRING, 0, u"th");
             SetWindowTextW(d.control, u"Two");
         },
         {}},
        {"a key in a closed combo box",
         u"ComboBox",
         CBS_DROPDOWNLIST,
         [&](auto& d) {
             fill(d, CB_ADDSTRING);
             press(VK_DOWN);
         },
         {CBN_SELENDOK, CBN_SELCHANGE}},
        {"typing into a combo box",
         u"ComboBox",
         CBS_DROPDOWN,
         [](auto&) { type(u"T"); },
         {CBN_EDITUPDATE, CBN_EDITCHANGE}},
        {"the keyboard going elsewhere",
         u"Edit",
         0,
         [](auto& d) { SetFocus(GetDlgItem(d.window, host::kId + 1)); },
         {EN_KILLFOCUS}},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.what);
        // A new dialog for each row, so no selection or text carries over. The height of 50 leaves
        // room for the rows with lists.
        const Dialog dialog(each.windowClass, each.style, {}, 80, 50);
        // The rows that press or type name no window: their keys go to whatever has the keyboard.
        // This also empties the list of codes before the action.
        dialog.focus();
        each.act(dialog);
        // Compares the whole list, so an extra code or another order fails. In the last row the
        // push button gains the keyboard, but without BS_NOTIFY it tells nothing of that.
        EXPECT_EQ(taken(), each.codes);
    }
}

// --- buttons

TEST(Button, CheckedRadioButtonUnchecksItsGroup) {
    Dialog dialog(u"Button", BS_AUTORADIOBUTTON | WS_GROUP, u"First");
    // For a child window the menu argument carries its id, here 7.
    const HWND second =
        CreateWindowExW(0, u"Button", u"Second", WS_CHILD | WS_VISIBLE | BS_AUTORADIOBUTTON, 5, 40, 100, 20,
                        dialog.window, reinterpret_cast<HMENU>(std::intptr_t{7}), nullptr, nullptr);
    // A group runs through the siblings in their order up to the next WS_GROUP. The dialog's own
    // "Other" button has that style, so "Second" must stand before it, straight after the first,
    // to belong to the group.
    SetWindowPos(second, dialog.control, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    click(dialog.control);
    EXPECT_EQ(dialog.send(BM_GETCHECK), static_cast<LRESULT>(BST_CHECKED));
    click(second);
    EXPECT_EQ(dialog.send(BM_GETCHECK), static_cast<LRESULT>(BST_UNCHECKED));
    // The host gives the control WS_TABSTOP; losing the check must take it away, so that Tab leads
    // to the checked button of the group.
    EXPECT_FALSE(GetWindowLongW(dialog.control, GWL_STYLE) & static_cast<LONG>(WS_TABSTOP));
    // Forgets the codes of the first two clicks, so that the one below is judged alone.
    taken();
    click(second);  // tells of the click although nothing changes
    EXPECT_THAT(taken(), testing::Contains(BN_CLICKED));
}

TEST(Button, OwnerDrawsItInItsState) {
    std::vector<UINT> states;
    // Set before the dialog is made, because the button can ask to be drawn as soon as it is
    // shown.
    host::more = [&](HWND, UINT message, WPARAM, LPARAM lParam) -> INT_PTR {
        if (message != WM_DRAWITEM) return FALSE;
        const auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(lParam);
        states.push_back(item.itemState);
        EXPECT_EQ(item.CtlType, ODT_BUTTON);
        // A plain black fill makes it easy to see below that the owner's drawing reached the
        // picture.
        FillRect(item.hDC, &item.rcItem, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
        return TRUE;
    };
    const Dialog dialog(u"Button", BS_OWNERDRAW);
    // Disabled before the pictures are taken, so both states looked for below include
    // ODS_DISABLED.
    EnableWindow(dialog.control, FALSE);
    const QImage picture = platform::testing::picture(dialog.control);
    EXPECT_EQ(picture.pixelColor(3, 3), QColor(0, 0, 0));
    dialog.send(BM_SETSTATE, TRUE);
    // Taken for the painting that it causes; the picture itself isn't needed.
    platform::testing::picture(dialog.control);
    // Contains compares whole values: one drawing must have been disabled and nothing else,
    // another disabled and pushed. Further states from the first showing do no harm.
    EXPECT_THAT(states, testing::AllOf(testing::Contains(ODS_DISABLED),
                                       testing::Contains(ODS_DISABLED | ODS_SELECTED)));
}

// --- edit boxes

TEST(Static, BreaksLinesWhereDrawTextDoes) {
    // Grows the text word by word and shows each piece at its measured width and at one pixel
    // less. The second line must be empty in the first case and used in the other.
    const std::u16string text = u"Take the printed pages out of the output bin and put them back";
    const host::Dialog dialog(u"Static", 0);
    const HDC context = GetDC(dialog.control);
    for (const int height : {-11, -22}) {
        const LOGFONTW description{.lfHeight = height, .lfFaceName = u"Arial"};
        const HFONT font = CreateFontIndirectW(&description);
        // The context measures with the same font that the control draws with; otherwise the
        // widths would say nothing about its line breaks.
        SelectObject(context, font);
        dialog.send(WM_SETFONT, reinterpret_cast<WPARAM>(font));
        // The search starts at the blank after "Take the", so the shortest piece has two words and
        // can be broken. The last blank stands before "back", so the longest piece ends with
        // "them".
        for (std::size_t end = text.find(u' ', 8); end != text.npos; end = text.find(u' ', end + 1)) {
            const std::u16string words = text.substr(0, end);
            SetWindowTextW(dialog.control, words.c_str());
            SIZE size;
            GetTextExtentPoint32W(context, words.c_str(), static_cast<int>(end), &size);
            for (const int width : {size.cx - 1, size.cx}) {
                // Room for exactly two lines, so that a word pushed down can be seen.
                SetWindowPos(dialog.control, nullptr, 0, 0, width, 2 * size.cy, SWP_NOMOVE);
                // Paints at once; without it the pixels read below could be those of the previous
                // size.
                UpdateWindow(dialog.control);
                bool hasSecondLine = false;
                // A broken line starts at the left, so ten columns of the second line are enough
                // to find a pixel that isn't background.
                for (int x = 0; x < 10; ++x)
                    for (int y = size.cy; y < 2 * size.cy; ++y)
                        hasSecondLine |= GetPixel(context, x, y) != GetSysColor(COLOR_BTNFACE);
                EXPECT_EQ(hasSecondLine, width < size.cx) << height << " " << end;
            }
        }
        // No font means the system font: the control lets go of this one before it is deleted.
        dialog.send(WM_SETFONT);
        DeleteObject(font);
    }
    ReleaseDC(dialog.control, context);
}

/// Dialogs make room for a text as DrawText measures it.
TEST(Static, ShowsWholeLettersInTheRoomThatTheyNeed) {
    // Draws each text in the room that DT_CALCRECT asks for and again with 10 pixels more each
    // way. The same number of inked pixels means that the smaller room cut nothing off.
    const host::Dialog dialog(u"Static", 0);
    const HDC context = GetDC(dialog.control);
    const struct {
        int height;
        const char16_t* text;
    } kCases[] = {{-22, u"gy\ngy\ngy\ngy"},
                  {-11, u"Kehren Sie zum Dialog zurück und klicken\nSie"},
                  {-14, u"illicit\nwill"}};
    for (const auto& one : kCases) {
        const LOGFONTW description{.lfHeight = one.height, .lfFaceName = u"Arial"};
        const HFONT font = CreateFontIndirectW(&description);
        SelectObject(context, font);
        dialog.send(WM_SETFONT, reinterpret_cast<WPARAM>(font));
        SetWindowTextW(dialog.control, one.text);
        // DT_CALCRECT draws nothing and just widens this rectangle; -1 says that the text ends at
        // its null.
        RECT needed{};
        DrawTextW(context, one.text, -1, &needed, DT_CALCRECT);
        int inked[2] = {};  // with just the room that it needs, and with more
        for (const int more : {0, 10}) {
            const LONG width = needed.right + more, height = needed.bottom + more;
            SetWindowPos(dialog.control, nullptr, 0, 0, width, height, SWP_NOMOVE);
            UpdateWindow(dialog.control);
            for (int y = 0; y < height; ++y)
                for (int x = 0; x < width; ++x)
                    inked[more > 0] += GetPixel(context, x, y) != GetSysColor(COLOR_BTNFACE);
        }
        EXPECT_EQ(inked[0], inked[1]) << one.height;
        dialog.send(WM_SETFONT);
        DeleteObject(font);
    }
    ReleaseDC(dialog.control, context);
}

TEST(Edit, LimitBindsPeopleOnly) {
    const Dialog dialog(u"Edit", ES_AUTOHSCROLL | ES_NUMBER);
    dialog.focus();
    dialog.send(EM_LIMITTEXT, 3);
    // ES_NUMBER drops the letters, so 1, 2 and 3 fill the limit; the 4 is refused and brings
    // EN_MAXTEXT.
    type(u"1a2b345");
    EXPECT_EQ(dialog.text(), u"123");
    EXPECT_THAT(taken(), testing::Contains(EN_MAXTEXT));
    // Five characters, with a sign and a point: neither the limit nor ES_NUMBER holds for a
    // program. The text set this way also counts as unmodified.
    SetWindowTextW(dialog.control, u"-0.98");
    EXPECT_EQ(dialog.text(), u"-0.98");
    EXPECT_FALSE(dialog.send(EM_GETMODIFY));
}

TEST(Edit, KeysMoveSelectAndReplace) {
    const Dialog dialog(u"Edit", ES_AUTOHSCROLL, u"one two");
    dialog.focus();
    press(VK_END);
    // Selects back over the word "two", which the typed 2 then replaces.
    press(VK_LEFT, {.shift = true, .control = true});
    type(u"2");
    EXPECT_EQ(dialog.text(), u"one 2");
    press(VK_HOME);
    press(VK_DELETE);
    // Backspace at the very start erases nothing: just the "o" that Delete took is gone.
    press(VK_BACK);
    EXPECT_EQ(dialog.text(), u"ne 2");
    // Cuts "ne" from the front, which leaves " 2", and pastes it at the end.
    dialog.send(EM_SETSEL, 0, 2);
    dialog.send(WM_CUT);
    press(VK_END);
    dialog.send(WM_PASTE);
    EXPECT_EQ(dialog.text(), u" 2ne");
    // Takes back the paste but not the cut before it.
    dialog.send(EM_UNDO);
    EXPECT_EQ(dialog.text(), u" 2");
    DWORD from = 0, to = 0;
    // From 0 to -1 selects everything, here the two characters of " 2".
    dialog.send(EM_SETSEL, 0, -1);
    dialog.send(EM_GETSEL, reinterpret_cast<WPARAM>(&from), reinterpret_cast<LPARAM>(&to));
    EXPECT_EQ(from, 0U);
    EXPECT_EQ(to, 2U);
}

TEST(Edit, UndoTakesBackWhatWasTypedInOneGo) {
    const Dialog dialog(u"Edit", ES_AUTOHSCROLL, u"old");
    dialog.focus();
    press(VK_END);
    // Types "er", erases it again and goes on with " name". All of this is one step, so a single
    // undo leads back to "old".
    type(u"er\b\b name");
    press('Z', {.control = true});
    EXPECT_EQ(dialog.text(), u"old");
    // Undoing again takes back the undo: one step is held, and the key swaps between both sides of
    // it.
    press('Z', {.control = true});
    EXPECT_EQ(dialog.text(), u"old name");
    press(VK_HOME);
    type(u"an ");
    press('Z', {.control = true});
    EXPECT_EQ(dialog.text(), u"old name") << "the caret had moved: another go";
}

TEST(Edit, UndoBringsBackWhatWasErasedOrReplaced) {
    const Dialog dialog(u"Edit", ES_AUTOHSCROLL);
    dialog.focus();
    const auto undone = [&] {
        press('Z', {.control = true});
        return dialog.text();
    };
    // Leaves "123". The first undo restores the two erased digits, the next erases them again and
    // the third brings them back.
    type(u"12345\b\b");
    EXPECT_EQ(undone(), u"12345");
    EXPECT_EQ(undone(), u"123");
    EXPECT_EQ(undone(), u"12345");
    type(u"6");
    EXPECT_EQ(dialog.text(), u"123456") << "the caret is back as well";

    const auto cut = [] { press('X', {.control = true}); };
    const auto paste = [] { press('V', {.control = true}); };
    // Each way empties the box by one means and fills it by another. One undo must bring back the
    // first text, not the empty box between them.
    const struct {
        std::function<void()> erase, replace;
    } kWays[] = {{[] { press(VK_DELETE); }, [] { type(u"Draft"); }},
                 {[] { type(u"\b"); }, paste},
                 {cut, [] { type(u"Draft"); }},
                 {cut, paste}};
    for (const auto& way : kWays) {
        SetWindowTextW(dialog.control, u"Confidential");
        press('A', {.control = true});
        way.erase();
        EXPECT_EQ(dialog.text(), u"");
        way.replace();
        EXPECT_NE(dialog.text(), u"");
        EXPECT_EQ(undone(), u"Confidential");
    }
    press(VK_END);
    type(u"ly");
    // The last way cut "Confidential", so that is what gets pasted here after "Confidentially".
    paste();
    EXPECT_EQ(undone(), u"Confidentially") << "what was pasted goes alone";
}

TEST(Edit, DoubleClickTakesTheWordUnderIt) {
    struct Case {
        const char16_t* text;
        const char16_t* before;  // the place that is clicked
        // Pixels from the end of before, counted in the reading direction; a negative number falls
        // back into what stands before that place.
        int beside;
        const char16_t* word;
        // The extended style for the row. If it isn't 0, the click is also counted from the right
        // edge.
        DWORD reading = 0;
    };
    constexpr Case kCases[] = {
        {u"297,00", u"", 2, u"297,00"},
        {u"12,5 mm", u"12,5", -2, u"12,5"},  // the second half of its last letter
        {u"12,5 mm", u"12,5 ", -1, u"mm"},   // a blank: the word that is nearer
        {u"12,5 mm ", u"12,5 mm ", 20, u"mm"},
        {u"12,5 mm", u"", -2, u"12,5"},
        {u"one two\r\n\r\nthree", u"one two", 20, u"two"},
        {u"one two\r\n\r\nthree", u"one two\r\n", 2, u""},
        {u"one two\r\n\r\nthree", u"one two\r\n\r\n", 2, u"three"},
        {u"\u05D0\u05D1 \u05D2\u05D3", u"\u05D0\u05D1", -2, u"\u05D0\u05D1", WS_EX_RTLREADING},
        {u"\u05D0\u05D1 \u05D2\u05D3", u"\u05D0\u05D1 \u05D2\u05D3", 20, u"\u05D2\u05D3", WS_EX_RTLREADING},
    };
    const Dialog dialog(u"Edit", ES_MULTILINE, {}, 80, 50);
    const HDC context = GetDC(dialog.control);
    // Widths are measured below with the control's own font, so that the click lands on the letter
    // meant.
    SelectObject(context, reinterpret_cast<HGDIOBJ>(dialog.send(WM_GETFONT)));
    RECT area{};
    GetClientRect(dialog.control, &area);
    for (const Case& each : kCases) {
        // The reading direction is set before the text, so each row's text is laid out with its
        // own.
        SetWindowLongW(dialog.control, GWL_EXSTYLE, static_cast<LONG>(each.reading));
        SetWindowTextW(dialog.control, each.text);
        std::u16string_view before = each.before;
        SIZE size{};
        int line = 0;
        for (std::size_t end; (end = before.find(u'\n')) != before.npos; ++line)
            before.remove_prefix(end + 1);
        GetTextExtentPoint32W(context, before.data(), static_cast<int>(before.size()), &size);
        // With nothing before it and 2 beside, x is 5; when read from the right, the same distance
        // is taken from the right edge.
        const int x = 3 + size.cx + each.beside;
        platform::testing::doubleClickAt(dialog.control, each.reading ? area.right - 1 - x : x,
                                         line * size.cy + size.cy / 2);
        // The low word is where the selection starts and the high word where it ends, so their
        // difference is the word's length.
        const auto taken = static_cast<DWORD>(dialog.send(EM_GETSEL));
        EXPECT_EQ(dialog.text().substr(LOWORD(taken), HIWORD(taken) - LOWORD(taken)), each.word)
            << platform::toUtf8(each.text) << " at " << platform::toUtf8(each.before);
    }
    ReleaseDC(dialog.control, context);
}

TEST(Edit, TakesFromTheClipboardWhatItHasRoomFor) {
    const Dialog source(u"Edit", ES_MULTILINE, u"one\r\ntwo");
    // Ctrl+C goes to the window with the keyboard, so the source must take it first; pasted()
    // moves it to the other box.
    const auto copied = [&](int from, int to) {
        source.send(EM_SETSEL, static_cast<WPARAM>(from), to);
        SetFocus(source.control);
        press('C', {.control = true});
    };
    const Dialog dialog(u"Edit", ES_AUTOHSCROLL, u"kept");
    const auto pasted = [&] {
        SetFocus(dialog.control);
        // Selects all, so a paste replaces the earlier text rather than adding to it.
        press('A', {.control = true});
        press('V', {.control = true});
        return dialog.text();
    };
    // Characters 3 to 8 are the line break and "two". A single-line box takes text up to the first
    // break, which is nothing here, and so its selection stays as well.
    copied(3, 8);
    EXPECT_EQ(pasted(), u"kept") << "the first line is empty";
    copied(0, 8);
    EXPECT_EQ(pasted(), u"one");
    // The sign takes two UTF-16 units, so the text has four and a limit of 3 would split the pair.
    SetWindowTextW(source.control, u"ab\U0001F600");
    copied(0, 4);
    dialog.send(EM_LIMITTEXT, 3);
    EXPECT_EQ(pasted(), u"ab") << "no room for half a sign";
    // Typing keeps the pair whole too: 2 + 2 units are over the limit. With "b" erased, 1 + 2 just
    // fit.
    type(u"\U0001F600");
    EXPECT_EQ(dialog.text(), u"ab");
    press(VK_BACK);
    type(u"\U0001F600");
    EXPECT_EQ(dialog.text(), u"a\U0001F600");
}

TEST(Edit, ArrowsMoveAsTheTextIsSeen) {
    const Dialog dialog(u"Edit", ES_AUTOHSCROLL, u"\u05D0\u05D1 123 \u05D2");
    SetWindowLongW(dialog.control, GWL_EXSTYLE, WS_EX_RTLREADING);
    // Sets the same text again, now that the box reads from the right.
    SetWindowTextW(dialog.control, dialog.text().c_str());
    dialog.focus();
    const auto at = [&] { return LOWORD(dialog.send(EM_GETSEL)); };
    // From position 0 at the right edge, left is forward in Hebrew text, so the caret goes to 1.
    press(VK_LEFT);
    EXPECT_EQ(at(), 1);
    // Position 4 lies between the 1 and the 2. Left goes back to 3 here, and two steps right then
    // lead to 5.
    dialog.send(EM_SETSEL, 4, 4);
    press(VK_LEFT);
    EXPECT_EQ(at(), 3) << "digits are read from the left";
    press(VK_RIGHT);
    press(VK_RIGHT);
    EXPECT_EQ(at(), 5);

    const Dialog lines(u"Edit", ES_MULTILINE, u"a\r\nb", 80, 40);
    SetFocus(lines.control);
    // Position 1 is the end of "a". The carriage return and line feed at 1 and 2 are passed in one
    // step, so the caret lands on 3.
    lines.send(EM_SETSEL, 1, 1);
    press(VK_RIGHT);
    EXPECT_EQ(LOWORD(lines.send(EM_GETSEL)), 3) << "on to the next line";
    press(VK_LEFT);
    EXPECT_EQ(LOWORD(lines.send(EM_GETSEL)), 1);
    press('A', {.control = true});
    press(VK_LEFT);
    // A result of 0 means that both ends are 0: the selection is gone and the caret stands at its
    // left end.
    EXPECT_EQ(lines.send(EM_GETSEL), 0) << "to the selection's end on that side";
}

// --- list boxes

TEST(ListBox, SortsAndFindsWithoutRegardToCase) {
    const Dialog dialog(u"ListBox", LBS_SORT | LBS_NOTIFY, {}, 80, 50);
    for (const char16_t* name : {u"Letter", u"a4", u" [none]", u"A3", u"Legal"})
        dialog.send(LB_ADDSTRING, 0, name);
    // LB_INSERTSTRING doesn't sort, even with LBS_SORT, and -1 means the end. Before it the order
    // is " [none]", "A3", "a4", "Legal", "Letter".
    EXPECT_EQ(dialog.send(LB_INSERTSTRING, static_cast<WPARAM>(-1), u"Custom..."), 5);  // stays last
    WCHAR first[20]{};
    EXPECT_EQ(dialog.send(LB_GETTEXT, 0, reinterpret_cast<LPARAM>(first)), 7);
    EXPECT_EQ(std::u16string(first), u" [none]");
    // The search starts after the given entry, so -1 begins at the top: it finds "Legal" at 3, and
    // from 3 it goes on to "Letter" at 4.
    EXPECT_EQ(dialog.send(LB_FINDSTRING, static_cast<WPARAM>(-1), u"le"), 3);
    EXPECT_EQ(dialog.send(LB_FINDSTRING, 3, u"le"), 4);
    EXPECT_EQ(dialog.send(LB_FINDSTRING, 4, u"le"), 3);  // goes round
    EXPECT_EQ(dialog.send(LB_FINDSTRINGEXACT, static_cast<WPARAM>(-1), u"LETTER"), 4);
    // The exact search wants the whole entry; its beginning isn't enough.
    EXPECT_EQ(dialog.send(LB_FINDSTRINGEXACT, static_cast<WPARAM>(-1), u"Lett"), LB_ERR);
    // Selects "Letter". Deleting an entry above it moves the selection up to 3 with its text, and
    // deleting the selected entry leaves none.
    dialog.send(LB_SETCURSEL, 4);
    dialog.send(LB_DELETESTRING, 0);
    EXPECT_EQ(dialog.send(LB_GETCURSEL), 3);
    dialog.send(LB_DELETESTRING, 3);
    EXPECT_EQ(dialog.send(LB_GETCURSEL), LB_ERR);
    // -1 is also the value of LB_ERR, but here it is the stored data and must come back unchanged.
    dialog.send(LB_SETITEMDATA, 1, -1);
    EXPECT_EQ(dialog.send(LB_GETITEMDATA, 1), -1);
}

TEST(ListBox, KeysChooseSeveralEntries) {
    const Dialog dialog(u"ListBox", LBS_EXTENDEDSEL, {}, 80, 50);
    for (const char16_t* name : {u"One", u"Two", u"Three"}) dialog.send(LB_ADDSTRING, 0, name);
    dialog.focus();
    const auto chosenAfter = [&](int key, platform::testing::Held held) {
        press(key, held);
        return dialog.send(LB_GETSELCOUNT);
    };
    // Down chooses "One" and Space keeps just that. Shift+Down stretches the choice to two
    // entries, and Ctrl+Space takes the one with the caret out again.
    EXPECT_EQ(chosenAfter(VK_DOWN, {}), 1);
    EXPECT_EQ(chosenAfter(VK_SPACE, {}), 1);
    EXPECT_EQ(chosenAfter(VK_DOWN, {.shift = true}), 2);
    EXPECT_EQ(chosenAfter(VK_SPACE, {.control = true}), 1);
}

TEST(ListBox, PlacesAndEntriesBelongTogether) {
    // The owner gives heights of 20, 40 and 20, so "Two" reaches from 20 up to but not including
    // 60.
    host::more = [](HWND, UINT message, WPARAM, LPARAM lParam) -> INT_PTR {
        if (message == WM_MEASUREITEM) {
            auto& item = *reinterpret_cast<MEASUREITEMSTRUCT*>(lParam);
            item.itemHeight = item.itemID == 1 ? 40 : 20;
        }
        return message == WM_MEASUREITEM;
    };
    const Dialog dialog(u"ListBox", LBS_OWNERDRAWVARIABLE | LBS_HASSTRINGS | LBS_NOTIFY, {}, 80, 55);
    for (const char16_t* name : {u"One", u"Two", u"Three"}) dialog.send(LB_ADDSTRING, 0, name);
    EXPECT_EQ(dialog.send(LB_GETITEMHEIGHT, 1), 40);
    RECT second{};
    dialog.send(LB_GETITEMRECT, 1, reinterpret_cast<LPARAM>(&second));
    EXPECT_EQ(second.top, 20);
    EXPECT_EQ(second.bottom, 60);
    // 59 is the last pixel row of "Two", and a click there must choose the same entry as the
    // question does.
    EXPECT_EQ(dialog.send(LB_ITEMFROMPOINT, 0, MAKELPARAM(5, 59)), 1);
    // Below the last entry the answer names the nearest one, 2, and sets the high word to 1 for
    // "outside".
    EXPECT_EQ(dialog.send(LB_ITEMFROMPOINT, 0, MAKELPARAM(5, 500)), MAKELONG(2, 1));
    clickAt(dialog.control, 5, 59);
    EXPECT_EQ(dialog.send(LB_GETCURSEL), 1);
    EXPECT_THAT(taken(), testing::Contains(LBN_SELCHANGE));
}

// --- combo boxes

TEST(ComboBox, AnswersBadQuestionsWithErrors) {
    const Dialog dialog(u"ComboBox", CBS_DROPDOWN | CBS_SORT, {}, 80, 100);
    // Sorted, these stand as "Ledger", "Legal", "Letter", so 3 is the first index past the end.
    for (const char16_t* name : {u"Letter", u"Legal", u"Ledger"}) dialog.send(CB_ADDSTRING, 0, name);
    WCHAR buffer[10] = u"as it was";
    EXPECT_EQ(dialog.send(CB_GETLBTEXT, 3, reinterpret_cast<LPARAM>(buffer)), CB_ERR);
    EXPECT_EQ(std::u16string(buffer), u"as it was");
    EXPECT_EQ(dialog.send(CB_GETCURSEL), CB_ERR);
    // Finds "Legal" by its beginning, without regard to case, and puts it into the edit part.
    EXPECT_EQ(dialog.send(CB_SELECTSTRING, static_cast<WPARAM>(-1), u"LEG"), 1);
    EXPECT_EQ(dialog.text(), u"Legal");
    EXPECT_EQ(dialog.send(CB_SETCURSEL, 3), CB_ERR);  // beyond the end: nothing is selected
    EXPECT_EQ(dialog.send(CB_GETCURSEL), CB_ERR);
    EXPECT_EQ(dialog.text(), u"");
    COMBOBOXINFO information{};
    // The size must be filled in before the call, or GetComboBoxInfo refuses it.
    information.cbSize = sizeof information;
    ASSERT_TRUE(GetComboBoxInfo(dialog.control, &information));
    EXPECT_EQ(SendMessageW(information.hwndList, LB_GETCOUNT, 0, 0), 3);
}

TEST(ComboBox, ListDropsDownAndIsAnswered) {
    host::more = [](HWND, UINT message, WPARAM wParam,
                    LPARAM lParam) -> INT_PTR {  // filled at the last moment
        if (message != WM_COMMAND || HIWORD(wParam) != CBN_DROPDOWN) return FALSE;
        const auto combo = reinterpret_cast<HWND>(lParam);
        // Without this the four names would be added again at each opening. Clearing and selecting
        // "One" also makes every opening start from the same state.
        SendMessageW(combo, CB_RESETCONTENT, 0, 0);
        for (const char16_t* name : {u"One", u"Two", u"Three", u"Four"})
            SendMessageW(combo, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(name));
        SendMessageW(combo, CB_SETCURSEL, 0, 0);
        return TRUE;
    };
    const Dialog dialog(u"ComboBox", CBS_DROPDOWNLIST, {}, 80, 100);
    RECT closed{};
    GetWindowRect(dialog.control, &closed);
    EXPECT_LT(closed.bottom - closed.top, 30);  // the rest of the height is the list's
    dialog.focus();

    click(dialog.control);
    ASSERT_TRUE(dialog.send(CB_GETDROPPEDSTATE));
    COMBOBOXINFO information{};
    GetComboBoxInfo(dialog.control, &information);
    RECT row{};
    // The row's place is in the list window's own coordinates, as the click below needs it; entry
    // 2 is "Three".
    SendMessageW(information.hwndList, LB_GETITEMRECT, 2, reinterpret_cast<LPARAM>(&row));
    platform::testing::keepPicture(information.hwndList, "popup");
    clickAt(information.hwndList, 10, (row.top + row.bottom) / 2);
    EXPECT_FALSE(dialog.send(CB_GETDROPPEDSTATE));
    EXPECT_EQ(dialog.text(), u"Three");
    // The choice is confirmed and the list closed before CBN_SELCHANGE comes.
    EXPECT_EQ(taken(), (std::vector<int>{CBN_DROPDOWN, CBN_SELENDOK, CBN_CLOSEUP, CBN_SELCHANGE}));

    press(VK_F4);
    // Opening has filled the list anew with "One" selected, so this moves to "Two". Escape drops
    // that move, and no CBN_SELCHANGE is sent for it.
    press(VK_DOWN);
    press(VK_ESCAPE);  // closes the list, not the dialog
    EXPECT_EQ(dialog.text(), u"One");
    EXPECT_EQ(taken(), (std::vector<int>{CBN_DROPDOWN, CBN_SELENDCANCEL, CBN_CLOSEUP}));
    // Alt+Down opens the list as F4 does, and Return accepts the entry that Down has reached.
    press(VK_DOWN, {.alt = true});
    press(VK_DOWN);
    press(VK_RETURN);
    EXPECT_EQ(dialog.text(), u"Two");
    EXPECT_EQ(taken(), (std::vector<int>{CBN_DROPDOWN, CBN_SELENDOK, CBN_CLOSEUP, CBN_SELCHANGE}));
    press(VK_F4);
    clickAt(dialog.window, 2, 2);  // elsewhere
    EXPECT_FALSE(dialog.send(CB_GETDROPPEDSTATE));
}

TEST(ComboBox, ADoubleClickInTheListPressesNothingBelowIt) {
    const Dialog dialog(u"ComboBox", CBS_DROPDOWNLIST, {}, 80, 100);
    // Twelve entries make the list long enough to cover the button below; the ASSERT_GT makes sure
    // of that.
    for (int i = 0; i < 12; ++i) dialog.send(CB_ADDSTRING, 0, u"Entry");
    dialog.focus();
    press(VK_F4);
    COMBOBOXINFO parts{};
    GetComboBoxInfo(dialog.control, &parts);
    const HWND below = GetDlgItem(dialog.window, host::kId + 1);
    RECT list{}, button{};
    GetWindowRect(parts.hwndList, &list);
    GetWindowRect(below, &button);
    ASSERT_GT(list.bottom, button.bottom);
    // The middle of the button in screen coordinates, less the list's corner, gives the place in
    // the list that lies over it.
    platform::testing::doubleClickAt(parts.hwndList, (button.left + button.right) / 2 - list.left,
                                     (button.top + button.bottom) / 2 - list.top);
    // The first click chooses and closes the list. If the second reached the button, a BN_CLICKED
    // would stand here.
    EXPECT_EQ(taken(), (std::vector<int>{CBN_DROPDOWN, CBN_SELENDOK, CBN_CLOSEUP, CBN_SELCHANGE}));
    // Shows that the button does answer a click of its own, so its silence above means something.
    click(below);
    EXPECT_EQ(taken(), (std::vector<int>{CBN_KILLFOCUS, BN_CLICKED}));
}

TEST(ComboBox, EscapeBringsBackWhatWasTyped) {
    const Dialog dialog(u"ComboBox", CBS_DROPDOWN, {}, 80, 100);
    for (const char16_t* name : {u"One", u"Two"}) dialog.send(CB_ADDSTRING, 0, name);
    dialog.focus();
    type(u"Tw");
    press(VK_F4);
    // Moving in the open list already shows the entry in the edit part; Escape must then bring
    // back the typed "Tw", which is no entry.
    press(VK_DOWN);
    EXPECT_EQ(dialog.text(), u"One");
    press(VK_ESCAPE);
    EXPECT_EQ(dialog.text(), u"Tw");
    press(VK_DOWN);
    press(VK_F4);
    type(u"New");
    // Closing the list this way keeps the typed text, unlike Escape.
    clickAt(dialog.window, 2, 2);  // elsewhere
    EXPECT_EQ(dialog.text(), u"New");
}

// --- scroll bars

TEST(ScrollBar, LastPositionIsTheRangesEndLessThePage) {
    const Dialog dialog(u"ScrollBar", SBS_HORZ);
    // The range is 25 to 409 with a page of 10, so the last position is 409 - 10 + 1 = 400. The
    // 1000 asked for is cut down to that, and SetScrollInfo returns what was really set.
    SCROLLINFO information{sizeof information, SIF_RANGE | SIF_PAGE | SIF_POS, 25, 400 + 9, 10, 1000, 0};
    EXPECT_EQ(SetScrollInfo(dialog.control, SB_CTL, &information, TRUE), 400);
    EXPECT_EQ(GetScrollPos(dialog.control, SB_CTL), 400);
    // Moves the thumb well to the left, so that there is free track between it and the right arrow
    // to click on.
    SetScrollPos(dialog.control, SB_CTL, 100, TRUE);
    RECT area{};
    GetClientRect(dialog.control, &area);
    // Clicks the left arrow, the right arrow and then the track beyond the thumb. Each click gives
    // its own code and an SB_ENDSCROLL when the button is let go.
    clickAt(dialog.control, 3, 5);
    clickAt(dialog.control, area.right - 3, 5);
    clickAt(dialog.control, area.right - 30, 5);
    EXPECT_EQ(taken(), (std::vector<int>{SB_LINELEFT, SB_ENDSCROLL, SB_LINERIGHT, SB_ENDSCROLL, SB_PAGERIGHT,
                                         SB_ENDSCROLL}));
    EXPECT_EQ(GetScrollPos(dialog.control, SB_CTL), 100);  // moving it is the owner's part
}

}  // namespace
