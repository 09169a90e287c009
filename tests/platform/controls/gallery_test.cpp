// One of each control, left-to-right and right-to-left, for the eye: set PICTURES to a folder to keep them.
#include <gtest/gtest.h>

#include <commctrl.h>

#include <string>

#include "testing/windows.h"
#include "window/modal.h"

namespace {

using platform::window::DialogTemplate;
using platform::window::ItemTemplate;

// Appends one control to the template. WS_CHILD and WS_VISIBLE are put in here, so a call names
// just the styles that set its control apart. The order of the calls counts: radio groups, the Tab
// key and the up-down control's search for its partner follow the order of the items.
void add(DialogTemplate& dialog, std::u16string_view windowClass, std::u16string_view text, DWORD id,
         DWORD style, SHORT x, SHORT y, SHORT width, SHORT height) {
    ItemTemplate item;
    item.windowClass.name = windowClass;
    item.title.name = text;
    item.id = id;
    item.style = WS_CHILD | WS_VISIBLE | style;
    item.x = x;
    item.y = y;
    item.width = width;
    item.height = height;
    dialog.items.push_back(std::move(item));
}

DialogTemplate gallery() {
    DialogTemplate dialog;
    dialog.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_SHELLFONT;
    dialog.title = u"Gallery";
    // DS_SHELLFONT includes DS_SETFONT, so the template has to carry a font; this fills it in with
    // the type's defaults.
    dialog.font.emplace();
    dialog.width = 330;
    dialog.height = 236;
    add(dialog, u"Button", u"&Print in", 10, BS_GROUPBOX, 7, 7, 100, 62);
    // WS_GROUP opens the group in which radio buttons uncheck one another; it runs on through 12
    // and 13 until the next control with WS_GROUP.
    add(dialog, u"Button", u"&Grey", 11, BS_AUTORADIOBUTTON | WS_TABSTOP | WS_GROUP, 14, 20, 80, 10);
    add(dialog, u"Button", u"C&olour", 12, BS_AUTORADIOBUTTON, 14, 32, 80, 10);
    add(dialog, u"Button", u"Not here", 13, BS_AUTORADIOBUTTON | WS_DISABLED, 14, 44, 80, 10);
    // WS_GROUP here ends the radio buttons' group, so the arrow keys don't run on from them into
    // the check boxes.
    add(dialog, u"Button", u"&Staple", 14, BS_AUTOCHECKBOX | WS_TABSTOP | WS_GROUP, 115, 12, 80, 10);
    add(dialog, u"Button", u"Partly", 15, BS_AUTO3STATE | WS_TABSTOP, 115, 24, 80, 10);
    // fill() leaves this box unchecked, and the test looks at the colour inside it.
    add(dialog, u"Button", u"A long text that needs more than one line to be read", 16,
        BS_AUTOCHECKBOX | BS_MULTILINE | WS_TABSTOP, 115, 36, 95, 20);
    add(dialog, u"Static", u"Paper si&ze:", 20, SS_LEFT, 7, 76, 60, 8);
    // The height of a combo box includes its dropped list, hence 100 for something that looks like
    // one line when closed.
    add(dialog, u"ComboBox", u"", 21, CBS_DROPDOWNLIST | WS_TABSTOP | WS_VSCROLL, 7, 86, 100, 100);
    add(dialog, u"ComboBox", u"", 22, CBS_DROPDOWN | CBS_SORT | WS_TABSTOP | WS_VSCROLL, 115, 86, 95, 100);
    add(dialog, u"ComboBox", u"", 23, CBS_DROPDOWNLIST | WS_DISABLED | WS_VSCROLL, 218, 86, 100, 100);
    add(dialog, u"Edit", u"Words to change", 24, ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP, 7, 106, 100, 13);
    add(dialog, u"Edit", u"secret", 25, ES_PASSWORD | WS_BORDER | WS_TABSTOP, 115, 106, 60, 13);
    add(dialog, u"Edit", u"3", 26, ES_NUMBER | WS_BORDER | WS_TABSTOP, 180, 106, 30, 13);
    // UDS_AUTOBUDDY takes the control just before it as its partner, so this line must follow edit
    // box 26. The place and size can be zero because UDS_ALIGNRIGHT fits it to that box's edge.
    add(dialog, UPDOWN_CLASSW, u"", 27, UDS_SETBUDDYINT | UDS_ALIGNRIGHT | UDS_AUTOBUDDY | UDS_ARROWKEYS, 0,
        0, 0, 0);
    add(dialog, u"Edit", u"First line\r\nSecond line that is long enough to be wrapped\r\nThird", 28,
        ES_MULTILINE | WS_VSCROLL | WS_BORDER | WS_TABSTOP, 218, 106, 100, 40);
    add(dialog, u"ListBox", u"", 30, LBS_NOTIFY | WS_VSCROLL | WS_BORDER | WS_TABSTOP, 7, 126, 100, 50);
    add(dialog, WC_TREEVIEWW, u"", 31,
        TVS_HASBUTTONS | TVS_LINESATROOT | TVS_SHOWSELALWAYS | WS_BORDER | WS_TABSTOP, 115, 126, 95, 50);
    add(dialog, TRACKBAR_CLASSW, u"", 32, TBS_AUTOTICKS | WS_TABSTOP, 218, 150, 100, 18);
    add(dialog, u"ScrollBar", u"", 33, SBS_HORZ, 7, 182, 100, 11);
    add(dialog, PROGRESS_CLASSW, u"", 34, 0, 115, 182, 95, 11);
    add(dialog, u"Static", u"", 35, SS_ETCHEDHORZ, 7, 205, 316, 1);
    add(dialog, u"Static", u"A text that is too long for its place", 36, SS_ENDELLIPSIS, 218, 12, 100, 8);
    // The doubled ampersand shows as a single one; one alone would underline the letter after it.
    add(dialog, u"Static", u"Centred && marked", 37, SS_CENTER, 218, 24, 100, 8);
    add(dialog, u"Static", u"Not now", 38, SS_RIGHT | WS_DISABLED, 218, 36, 100, 8);
    add(dialog, WC_TABCONTROLW, u"", 39, WS_TABSTOP, 218, 46, 105, 34);
    add(dialog, u"Button", u"OK", IDOK, BS_DEFPUSHBUTTON | WS_TABSTOP, 164, 214, 50, 14);
    add(dialog, u"Button", u"Cancel", IDCANCEL, WS_TABSTOP, 219, 214, 50, 14);
    add(dialog, u"Button", u"&Apply", 40, WS_TABSTOP | WS_DISABLED, 274, 214, 50, 14);
    return dialog;
}

// Gives the controls the contents that a template can't hold. It finds them by the ids given in
// gallery(), so the numbers in both must agree.
void fill(HWND dialog) {
    for (const int id : {21, 22, 23}) {
        for (const char16_t* name : {u"A4", u"A3", u"Letter", u"Envelope DL"})
            SendDlgItemMessageW(dialog, id, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(name));
        // Index 2 is "Letter" in 21 and 23, which keep the order of adding. Box 22 sorts to A3,
        // A4, Envelope DL, Letter, so there it is "Envelope DL".
        SendDlgItemMessageW(dialog, id, CB_SETCURSEL, 2, 0);
    }
    for (int row = 1; row < 12; ++row) {
        // Rows 1 to 11 give "Tray B" to "Tray L", enough entries to give the list's bar something
        // to scroll.
        const std::u16string name = u"Tray " + std::u16string(1, static_cast<char16_t>(u'A' + row));
        SendDlgItemMessageW(dialog, 30, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(name.c_str()));
    }
    SendDlgItemMessageW(dialog, 30, LB_SETCURSEL, 1, 0);
    HTREEITEM parent = TVI_ROOT;
    for (const char16_t* name : {u"Paper", u"Size", u"Two sides"}) {
        TVINSERTSTRUCTW item{parent, TVI_LAST, {}};
        item.item.mask = TVIF_TEXT | TVIF_STATE;
        // The control takes just those state bits that stateMask names, so the flag goes into
        // both.
        item.item.stateMask = item.item.state = TVIS_EXPANDED;
        item.item.pszText = const_cast<LPWSTR>(name);
        const auto made = reinterpret_cast<HTREEITEM>(
            SendDlgItemMessageW(dialog, 31, TVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&item)));
        // The first entry made becomes the parent of the later ones: "Paper" stands at the root,
        // with "Size" and "Two sides" below it.
        if (parent == TVI_ROOT) parent = made;
    }
    SendDlgItemMessageW(dialog, 31, TVM_SELECTITEM, TVGN_CARET, reinterpret_cast<LPARAM>(parent));
    SendDlgItemMessageW(dialog, 32, TBM_SETRANGE, TRUE, MAKELPARAM(0, 10));
    SendDlgItemMessageW(dialog, 32, TBM_SETPOS, TRUE, 3);
    SendDlgItemMessageW(dialog, 34, PBM_SETPOS, 40, 0);
    // The upper end goes into the low word and the lower end into the high word: the range is 1 to
    // 99.
    SendDlgItemMessageW(dialog, 27, UDM_SETRANGE, 0, MAKELPARAM(99, 1));
    // Range 0 to 109 with a page of 10, so the last position is 109 - 10 + 1 = 100 and the thumb
    // stands at 40.
    SCROLLINFO scroll{sizeof scroll, SIF_RANGE | SIF_PAGE | SIF_POS, 0, 109, 10, 40, 0};
    SetScrollInfo(GetDlgItem(dialog, 33), SB_CTL, &scroll, TRUE);
    for (const char16_t* name : {u"Layout", u"Paper", u"About"}) {
        TCITEMW tab{};
        tab.mask = TCIF_TEXT;
        tab.pszText = const_cast<LPWSTR>(name);
        // Index 99 lies beyond the tabs that exist, so each new one goes to the end.
        SendDlgItemMessageW(dialog, 39, TCM_INSERTITEMW, 99, reinterpret_cast<LPARAM>(&tab));
    }
    CheckDlgButton(dialog, 12, BST_CHECKED);
    CheckDlgButton(dialog, 14, BST_CHECKED);
    CheckDlgButton(dialog, 15, BST_INDETERMINATE);
}

// TRUE for WM_INITDIALOG lets the system put the keyboard on the first control that takes it;
// FALSE leaves other messages to the default handling.
INT_PTR CALLBACK procedure(HWND dialog, UINT message, WPARAM, LPARAM) {
    if (message == WM_INITDIALOG) fill(dialog);
    return message == WM_INITDIALOG;
}

TEST(Gallery, ShowsEveryControlInBothDirections) {
    // Filled in the left-to-right pass and compared in the mirrored one, so the loop must take
    // false first.
    QImage barAtRight;
    for (const bool mirrored : {false, true}) {
        DialogTemplate layout = gallery();
        if (mirrored) layout.extendedStyle |= WS_EX_LAYOUTRTL;
        const HWND dialog = platform::window::createDialog(layout, nullptr, nullptr, procedure, 0);
        ASSERT_TRUE(dialog);
        ShowWindow(dialog, SW_SHOW);
        const QImage picture = platform::testing::picture(dialog);
        EXPECT_GT(picture.width(), 300);
        const QImage unchecked = platform::testing::picture(GetDlgItem(dialog, 16));
        // Pixel 6 from the left has its mirror image at width - 1 - 6, that is width - 7.
        EXPECT_EQ(unchecked.pixelColor(mirrored ? unchecked.width() - 7 : 6, unchecked.height() / 3),
                  QColor(Qt::white));
        // The list's bar, with a bit of what it scrolls.
        const QImage list = platform::testing::picture(GetDlgItem(dialog, 30));
        const int width = GetSystemMetrics(SM_CXVSCROLL) + 5;
        // Mirrored, the bar stands at the left. That strip, flipped back, must match the
        // right-hand strip of the first pass pixel for pixel.
        if (mirrored)
            EXPECT_EQ(list.copy(0, 0, width, list.height()).mirrored(true, false), barAtRight);
        else
            barAtRight = list.copy(list.width() - width, 0, width, list.height());
        platform::testing::keepPicture(dialog, mirrored ? "controls_rtl" : "controls");
        DestroyWindow(dialog);
    }
}

}  // namespace
