// Trackbars, spins, trees, tabs and tips: what callers lean on.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host.h"

namespace {

using host::Dialog;
using host::taken;
using platform::testing::clickAt;
using platform::testing::press;
using platform::testing::type;

// A position set by message is held to the range, 9 becoming 4, and reports nothing. Only moves by
// the user are sent on, each followed by SB_ENDSCROLL.
TEST(Trackbar, KeepsToItsRangeAndSendsItsMoves) {
    const Dialog dialog(TRACKBAR_CLASSW, TBS_AUTOTICKS);
    dialog.send(TBM_SETRANGE, TRUE, MAKELPARAM(1, 4));
    dialog.send(TBM_SETPOS, TRUE, 9);
    EXPECT_EQ(dialog.send(TBM_GETPOS), 4);
    EXPECT_TRUE(taken().empty());
    dialog.focus();
    press(VK_LEFT);
    EXPECT_EQ(dialog.send(TBM_GETPOS), 3);
    EXPECT_EQ(taken(), (std::vector<int>{SB_LINELEFT, SB_ENDSCROLL}));
    // A click left of the thumb moves it one page towards the pointer, here from 3 to 2.
    clickAt(dialog.control, 3, 8);
    EXPECT_EQ(dialog.send(TBM_GETPOS), 2);
}

// Up means towards the upper end, even where that is the smaller number: from 3 to -3, a step up
// from 0 gives -1. At an end the count stays, or goes round with UDS_WRAP, as from 360 to 0.
TEST(UpDown, CountsInItsBuddyTheWayItsRangeRuns) {
    struct Case {
        int lower, upper, start;
        DWORD style;
        bool up;
        int after;
    };
    constexpr Case cases[] = {
        {-3, 3, 0, 0, true, 1},           {3, -3, 0, 0, true, -1},           {-3, 3, 3, 0, true, 3},
        {0, 360, 360, UDS_WRAP, true, 0}, {0, 360, 0, UDS_WRAP, false, 360}, {1, 9999, 1234, 0, true, 1235},
    };
    for (const Case& each : cases) {
        const Dialog dialog(u"Edit", WS_BORDER);
        // Created without a size; joining its buddy places it along the right edge, and the ASSERT
        // below makes sure there is something to click.
        const HWND arrows = CreateWindowExW(0, UPDOWN_CLASSW, u"",
                                            WS_CHILD | WS_VISIBLE | UDS_SETBUDDYINT | UDS_ALIGNRIGHT |
                                                UDS_ARROWKEYS | UDS_NOTHOUSANDS | each.style,
                                            0, 0, 0, 0, dialog.window, nullptr, nullptr, nullptr);
        SendMessageW(arrows, UDM_SETBUDDY, reinterpret_cast<WPARAM>(dialog.control), 0);
        // The upper end goes into the low word. The casts keep negative ends within 16 bits.
        SendMessageW(arrows, UDM_SETRANGE, 0,
                     MAKELPARAM(static_cast<WORD>(each.upper), static_cast<WORD>(each.lower)));
        SetDlgItemInt(dialog.window, host::kId, static_cast<UINT>(each.start), TRUE);
        RECT area{};
        GetClientRect(arrows, &area);
        ASSERT_GT(area.right, 10);
        clickAt(arrows, 5, each.up ? 3 : area.bottom - 3);
        EXPECT_EQ(static_cast<int>(GetDlgItemInt(dialog.window, host::kId, nullptr, TRUE)), each.after)
            << each.lower << " to " << each.upper;
        // The opposite key undoes the click, wrapping back where the click wrapped. Where the
        // click was stopped at the end, it leads one below the start: 3 stays 3, then becomes 2.
        press(each.up ? VK_DOWN : VK_UP);
        EXPECT_EQ(static_cast<int>(GetDlgItemInt(dialog.window, host::kId, nullptr, TRUE)),
                  each.start == each.after ? each.start - 1 : each.start);
    }
}

// After each count the number is selected, so the next digit typed replaces it and Delete empties
// the box. Counting starts from the text in the box, not from the last position: 5 typed and one
// up give 6.
TEST(UpDown, GoesOnFromWhatWasTypedAndTheNextDigitReplacesIt) {
    const Dialog dialog(u"Edit", WS_BORDER | ES_NUMBER, u"1");
    const HWND arrows = CreateWindowExW(
        0, UPDOWN_CLASSW, u"",
        WS_CHILD | WS_VISIBLE | UDS_SETBUDDYINT | UDS_ALIGNRIGHT | UDS_ARROWKEYS | UDS_NOTHOUSANDS, 0, 0, 0,
        0, dialog.window, nullptr, nullptr, nullptr);
    SendMessageW(arrows, UDM_SETBUDDY, reinterpret_cast<WPARAM>(dialog.control), 0);
    SendMessageW(arrows, UDM_SETRANGE32, 1, 400);
    const auto shownAfter = [&](const std::function<void()>& act) {
        act();
        return dialog.text();
    };
    const auto up = [&] { clickAt(arrows, 5, 3); };
    EXPECT_EQ(shownAfter(up), u"2");
    EXPECT_EQ(shownAfter([] { type(u"5"); }), u"5");
    EXPECT_EQ(shownAfter([] { press(VK_UP); }), u"6");
    EXPECT_EQ(shownAfter([] { type(u"12"); }), u"12");
    EXPECT_EQ(shownAfter(up), u"13");
    EXPECT_EQ(shownAfter([] { press(VK_DELETE); }), u"");
    // An empty box holds no number, so counting goes on from the last one, 13.
    EXPECT_EQ(shownAfter(up), u"14") << "nothing is the number before";
    EXPECT_EQ(shownAfter([] { type(u"999"); }), u"999");
    // 999 is first brought down to the upper end, 400, and then counted down by one.
    EXPECT_EQ(shownAfter([] { press(VK_DOWN); }), u"399") << "too much is as much as there can be";
}

TEST(UpDown, AsksBeforeItCounts) {
    // Set before the dialog is made, so that it sees the notifications from the start. A result
    // other than zero refuses the step.
    host::more = [](HWND dialog, UINT message, WPARAM, LPARAM lParam) -> INT_PTR {
        if (message != WM_NOTIFY || reinterpret_cast<const NMHDR*>(lParam)->code != UDN_DELTAPOS)
            return FALSE;
        const auto& question = *reinterpret_cast<const NMUPDOWN*>(lParam);
        EXPECT_EQ(question.iDelta, 1);
        // iPos is the position before the step. The first click goes from 5 to 6; the other two
        // ask at 6 and are refused.
        SetWindowLongPtrW(dialog, DWLP_MSGRESULT, question.iPos == 6);
        return TRUE;
    };
    const Dialog dialog(UPDOWN_CLASSW, 0, {}, 12, 14);
    dialog.send(UDM_SETRANGE, 0, MAKELPARAM(10, 0));
    dialog.send(UDM_SETPOS, 0, 5);
    for (int clicks = 0; clicks < 3; ++clicks) clickAt(dialog.control, 5, 3);
    // The position is in the low word; the high word tells of errors.
    EXPECT_EQ(LOWORD(static_cast<WPARAM>(dialog.send(UDM_GETPOS))), 6);
}

struct Tree : Dialog {
    Tree() : Dialog(WC_TREEVIEWW, TVS_HASBUTTONS | TVS_LINESATROOT, {}, 120, 60) {}
    // Returns the new item's handle, which later calls take as parent or as the item to ask about.
    HTREEITEM add(HTREEITEM parent, const char16_t* name, LPARAM data = 0, HTREEITEM after = TVI_LAST) const {
        TVINSERTSTRUCTW item{parent, after, {}};
        item.item.mask = TVIF_TEXT | TVIF_PARAM;
        item.item.pszText = const_cast<LPWSTR>(name);
        item.item.lParam = data;
        return reinterpret_cast<HTREEITEM>(send(TVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&item)));
    }
    // Room may be less than the buffer, to see how a text is cut. An item that no longer exists
    // gives a question mark.
    std::u16string name(HTREEITEM wanted, int room = 64) const {
        std::u16string buffer(64, u'\0');
        TVITEMW item{};
        item.mask = TVIF_TEXT;
        item.hItem = wanted;
        item.pszText = buffer.data();
        item.cchTextMax = room;
        return send(TVM_GETITEMW, 0, reinterpret_cast<LPARAM>(&item)) ? buffer.c_str() : u"?";
    }
    HTREEITEM next(WPARAM relation, HTREEITEM item = nullptr) const {
        return reinterpret_cast<HTREEITEM>(send(TVM_GETNEXTITEM, relation, reinterpret_cast<LPARAM>(item)));
    }
};

TEST(TreeView, HoldsEntriesBelowEntries) {
    // Declared before the tree, so it still exists if closing the tree sends notifications.
    std::vector<LPARAM> chosen;
    host::more = [&](HWND, UINT message, WPARAM, LPARAM lParam) -> INT_PTR {
        if (message == WM_NOTIFY && reinterpret_cast<const NMHDR*>(lParam)->code == TVN_SELCHANGEDW)
            chosen.push_back(reinterpret_cast<const NMTREEVIEWW*>(lParam)->itemNew.lParam);
        return FALSE;
    };
    const Tree tree;
    const HTREEITEM paper = tree.add(TVI_ROOT, u"Paper", 1);
    const HTREEITEM photo = tree.add(paper, u"Photo", 2);
    const HTREEITEM plain = tree.add(paper, u"Plain", 3, TVI_FIRST);
    const HTREEITEM film = tree.add(TVI_ROOT, u"Film", 4);
    // Handles lie beyond the range of 16-bit numbers.
    EXPECT_GT(reinterpret_cast<std::uintptr_t>(paper), 0xFFFFU);
    // Plain was added after Photo, but with TVI_FIRST, so it comes first.
    EXPECT_EQ(tree.next(TVGN_CHILD, paper), plain);
    EXPECT_EQ(tree.next(TVGN_NEXT, plain), photo);
    EXPECT_EQ(tree.next(TVGN_PARENT, photo), paper);
    // Room for four leaves three characters and the closing zero.
    EXPECT_EQ(tree.name(photo, 4), u"Pho");
    EXPECT_EQ(tree.send(TVM_GETCOUNT), 4);

    tree.focus();
    // Nothing is chosen yet, so the first Down takes Paper. Right only opens it, and Down goes on
    // to Plain. The first Left returns to Paper, the second closes it, so the last Down passes
    // over its entries to Film. Opening and closing report no change: 1, 3, 1, 4.
    press(VK_DOWN);
    press(VK_RIGHT);  // opens
    press(VK_DOWN);
    EXPECT_EQ(tree.next(TVGN_CARET), plain);
    press(VK_LEFT);
    press(VK_LEFT);  // to the parent, which closes
    press(VK_DOWN);
    EXPECT_EQ(tree.next(TVGN_CARET), film);
    EXPECT_EQ(chosen, (std::vector<LPARAM>{1, 3, 1, 4}));
    tree.send(TVM_SELECTITEM, TVGN_CARET, reinterpret_cast<LPARAM>(photo));  // opens what it stands in
    // The selected entry goes with its parent, and the selection moves on to Film. Photo's handle
    // is dead from here on.
    tree.send(TVM_DELETEITEM, 0, reinterpret_cast<LPARAM>(paper));
    EXPECT_EQ(tree.next(TVGN_CARET), film);
    EXPECT_EQ(tree.name(photo), u"?");
    tree.send(TVM_DELETEITEM, 0, reinterpret_cast<LPARAM>(TVI_ROOT));
    EXPECT_EQ(tree.send(TVM_GETCOUNT), 0);
}

// The dialog is asked before a tab changes. With held true the click on the second tab is answered
// with a refusal and the first stays; with held false the same click goes through.
TEST(TabControl, DialogMayHoldATabBack) {
    bool held = true;
    host::more = [&](HWND dialog, UINT message, WPARAM, LPARAM lParam) -> INT_PTR {
        if (message != WM_NOTIFY || reinterpret_cast<const NMHDR*>(lParam)->code != TCN_SELCHANGING)
            return FALSE;
        SetWindowLongPtrW(dialog, DWLP_MSGRESULT, held);
        return TRUE;
    };
    const Dialog dialog(WC_TABCONTROLW, 0, {}, 140, 50);
    for (const char16_t* name : {u"One", u"Two"}) {
        TCITEMW item{};
        item.mask = TCIF_TEXT;
        item.pszText = const_cast<LPWSTR>(name);
        // An index past the end appends, so the tabs keep the order of the loop.
        dialog.send(TCM_INSERTITEMW, 9, reinterpret_cast<LPARAM>(&item));
    }
    RECT second{};
    dialog.send(TCM_GETITEMRECT, 1, reinterpret_cast<LPARAM>(&second));
    clickAt(dialog.control, second.left + 5, second.top + 5);
    EXPECT_EQ(dialog.send(TCM_GETCURSEL), 0);
    held = false;
    clickAt(dialog.control, second.left + 5, second.top + 5);
    EXPECT_EQ(dialog.send(TCM_GETCURSEL), 1);
}

TEST(ToolTip, AppearsWhereTheMouseRests) {
    const Dialog dialog(u"Button", BS_PUSHBUTTON, u"Here");
    const HWND tip = CreateWindowExW(WS_EX_TOPMOST, TOOLTIPS_CLASSW, u"", WS_POPUP | TTS_ALWAYSTIP, 0, 0, 0,
                                     0, dialog.window, nullptr, nullptr, nullptr);
    TOOLINFOW tool{};
    tool.cbSize = sizeof tool;
    // The tool is named by its window handle, and the tip watches that window's mouse messages
    // itself, so nobody has to pass them on.
    tool.uFlags = TTF_IDISHWND | TTF_SUBCLASS;
    tool.hwnd = dialog.window;
    tool.uId = reinterpret_cast<UINT_PTR>(dialog.control);
    tool.lpszText = const_cast<LPWSTR>(u"Prints the page at once, without asking for anything else");
    EXPECT_TRUE(SendMessageW(tip, TTM_ADDTOOLW, 0, reinterpret_cast<LPARAM>(&tool)));
    // Without a greatest width the text would stay on one line. The tip's window may be a little
    // wider than the text, hence 165 below.
    SendMessageW(tip, TTM_SETMAXTIPWIDTH, 0, 150);
    SendMessageW(tip, TTM_SETDELAYTIME, TTDT_INITIAL, 10);
    platform::testing::movePointer(dialog.control, 5, 5);
    // The delay runs on a timer whose message arrives only while messages are pumped. The wait
    // ends as soon as the tip shows, and after 100 rounds of at least 5 ms at the latest, so a
    // failure can't hang the test.
    for (int rounds = 0; rounds < 100 && !IsWindowVisible(tip); ++rounds) {
        Sleep(5);
        platform::testing::pump();
    }
    ASSERT_TRUE(IsWindowVisible(tip));
    RECT area{};
    GetClientRect(tip, &area);
    EXPECT_LE(area.right, 165);
    EXPECT_GT(area.bottom, 30);  // more than one line
    platform::testing::keepPicture(tip, "tip");
    // Pressing the button hides the tip, though the pointer still rests on it.
    EXPECT_TRUE(platform::testing::click(dialog.control));
    EXPECT_FALSE(IsWindowVisible(tip));
}

}  // namespace
