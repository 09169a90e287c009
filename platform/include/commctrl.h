// The common controls: trackbar, up-down, tree, tabs, tool tips, extended combo box, progress bar, image
// lists.
#pragma once

#include <windows.h>

// The caller puts the structure's size into the first field and a combination of ICC_ bits into
// the second.
struct INITCOMMONCONTROLSEX {
    DWORD dwSize;
    DWORD dwICC;
};
inline constexpr DWORD ICC_BAR_CLASSES = 0x0004;
PLATFORM_API BOOL InitCommonControlsEx(const INITCOMMONCONTROLSEX* controls);

// Notification codes count down from 0 in an unsigned type, so NM_CLICK is 0xFFFFFFFE. Compare
// them as UINT, not as negative numbers.
inline constexpr UINT NM_FIRST = 0;
inline constexpr UINT NM_CLICK = NM_FIRST - 2;
inline constexpr UINT NM_DBLCLK = NM_FIRST - 3;
inline constexpr UINT NM_SETFOCUS = NM_FIRST - 7;
inline constexpr UINT NM_KILLFOCUS = NM_FIRST - 8;

// --- trackbar
inline constexpr LPCWSTR TRACKBAR_CLASSW = u"msctls_trackbar32";
inline constexpr DWORD TBS_AUTOTICKS = 0x0001;
inline constexpr DWORD TBS_VERT = 0x0002;
inline constexpr DWORD TBS_NOTICKS = 0x0010;
// Numbers from WM_USER on mean something only to one window class: WM_USER + 2 asks a trackbar for
// its upper limit, but sets the position of a progress bar. Make sure of the window's class before
// sending one.
inline constexpr UINT TBM_GETPOS = WM_USER;
inline constexpr UINT TBM_GETRANGEMIN = WM_USER + 1;
inline constexpr UINT TBM_GETRANGEMAX = WM_USER + 2;
inline constexpr UINT TBM_SETPOS = WM_USER + 5;
// Packs both limits into the 16-bit halves of lParam; larger limits need the two separate messages
// below.
inline constexpr UINT TBM_SETRANGE = WM_USER + 6;
inline constexpr UINT TBM_SETRANGEMIN = WM_USER + 7;
inline constexpr UINT TBM_SETRANGEMAX = WM_USER + 8;
inline constexpr UINT TBM_SETTICFREQ = WM_USER + 20;

// --- up-down (spin)
inline constexpr LPCWSTR UPDOWN_CLASSW = u"msctls_updown32";
inline constexpr DWORD UDS_WRAP = 0x01;
inline constexpr DWORD UDS_SETBUDDYINT = 0x02;
inline constexpr DWORD UDS_ALIGNRIGHT = 0x04;
inline constexpr DWORD UDS_ALIGNLEFT = 0x08;
// Takes the window before it in z-order as its buddy, so the order in which the controls are
// created matters.
inline constexpr DWORD UDS_AUTOBUDDY = 0x10;
inline constexpr DWORD UDS_ARROWKEYS = 0x20;
inline constexpr DWORD UDS_HORZ = 0x40;
inline constexpr DWORD UDS_NOTHOUSANDS = 0x80;
// The upper limit is in the low half of lParam and the lower limit in the high half, 16 bits each.
// The 32-bit message takes them in wParam and lParam instead, lower limit first.
inline constexpr UINT UDM_SETRANGE = WM_USER + 101;
inline constexpr UINT UDM_SETPOS = WM_USER + 103;
// Only the low half of the answer is the position; the high half tells of an error.
inline constexpr UINT UDM_GETPOS = WM_USER + 104;
inline constexpr UINT UDM_SETBUDDY = WM_USER + 105;
inline constexpr UINT UDM_SETRANGE32 = WM_USER + 111;
inline constexpr UINT UDM_SETPOS32 = WM_USER + 113;
inline constexpr UINT UDM_GETPOS32 = WM_USER + 114;
// Comes before the position changes, and a result other than zero prevents the change.
inline constexpr UINT UDN_DELTAPOS = static_cast<UINT>(-722);
struct NMUPDOWN {
    NMHDR hdr;
    // The position before the change and the step proposed; a handler may alter the step.
    int iPos;
    int iDelta;
};

// --- progress bar
inline constexpr LPCWSTR PROGRESS_CLASSW = u"msctls_progress32";
inline constexpr UINT PBM_SETPOS = WM_USER + 2;

// --- tree view
inline constexpr LPCWSTR WC_TREEVIEWW = u"SysTreeView32";
struct HTREEITEM__;
using HTREEITEM = HTREEITEM__*;
inline constexpr DWORD TVS_HASBUTTONS = 0x0001;
inline constexpr DWORD TVS_LINESATROOT = 0x0004;
inline constexpr DWORD TVS_SHOWSELALWAYS = 0x0020;
inline constexpr UINT TVIF_TEXT = 0x0001;
// Mask bits name the fields of an item that count; the others are neither read nor filled in.
inline constexpr UINT TVIF_PARAM = 0x0004;
inline constexpr UINT TVIF_STATE = 0x0008;
inline constexpr UINT TVIF_HANDLE = 0x0010;
inline constexpr UINT TVIS_SELECTED = 0x0002;
inline constexpr UINT TVIS_BOLD = 0x0010;
inline constexpr UINT TVIS_EXPANDED = 0x0020;
// Four bits that hold a number, not flags: overlay image 1 is 0x0100, image 2 is 0x0200.
inline constexpr UINT TVIS_OVERLAYMASK = 0x0F00;
struct TVITEMW {
    UINT mask;
    HTREEITEM hItem;
    UINT state;
    // Limits which bits of the state are meant. To clear the bold state, set its bit here and
    // leave it out of the state.
    UINT stateMask;
    LPWSTR pszText;
    // The size of the buffer when text is asked for; it plays no part when text is set.
    int cchTextMax;
    int iImage;
    int iSelectedImage;
    int cChildren;
    LPARAM lParam;
};
struct TVINSERTSTRUCTW {
    HTREEITEM hParent;
    // A sibling to follow, or one of the TVI_ values.
    HTREEITEM hInsertAfter;
    TVITEMW item;
};
struct NMTREEVIEWW {
    NMHDR hdr;
    UINT action;
    TVITEMW itemOld;
    TVITEMW itemNew;
    POINT ptDrag;
};
// Marks that take the place of an item's handle and point to nothing. They are const rather than
// constexpr because a constant expression can't contain reinterpret_cast.
inline const HTREEITEM TVI_ROOT = reinterpret_cast<HTREEITEM>(std::intptr_t{-0x10000});
inline const HTREEITEM TVI_FIRST = reinterpret_cast<HTREEITEM>(std::intptr_t{-0x0FFFF});
inline const HTREEITEM TVI_LAST = reinterpret_cast<HTREEITEM>(std::intptr_t{-0x0FFFE});
inline constexpr UINT TV_FIRST = 0x1100;
inline constexpr UINT TVM_DELETEITEM = TV_FIRST + 1;
inline constexpr UINT TVM_EXPAND = TV_FIRST + 2;
inline constexpr UINT TVM_GETITEMRECT = TV_FIRST + 4;
inline constexpr UINT TVM_GETCOUNT = TV_FIRST + 5;
inline constexpr UINT TVM_HITTEST = TV_FIRST + 17;  // lParam: TVHITTESTINFO
// Three bits in one, for the icon, the label and the state icon. Test it with &, since a hit sets
// just one of them; the expand button has its own bit and isn't included.
inline constexpr UINT TVHT_ONITEM = 0x0046;
inline constexpr UINT TVHT_ONITEMBUTTON = 0x0010;
struct TVHITTESTINFO {
    POINT pt;
    UINT flags;
    HTREEITEM hItem;
};
inline constexpr UINT TVM_GETNEXTITEM = TV_FIRST + 10;
inline constexpr UINT TVM_SELECTITEM = TV_FIRST + 11;
inline constexpr UINT TVM_ENSUREVISIBLE = TV_FIRST + 20;
inline constexpr UINT TVM_INSERTITEMW = TV_FIRST + 50;
inline constexpr UINT TVM_GETITEMW = TV_FIRST + 62;
inline constexpr UINT TVM_SETITEMW = TV_FIRST + 63;
inline constexpr WPARAM TVE_COLLAPSE = 1;
inline constexpr WPARAM TVE_EXPAND = 2;
inline constexpr WPARAM TVE_TOGGLE = 3;
// Relations go into wParam. TVGN_CARET serves twice: it finds the selected item, and with
// TVM_SELECTITEM it selects one.
inline constexpr WPARAM TVGN_ROOT = 0;
inline constexpr WPARAM TVGN_NEXT = 1;
inline constexpr WPARAM TVGN_PREVIOUS = 2;
inline constexpr WPARAM TVGN_PARENT = 3;
inline constexpr WPARAM TVGN_CHILD = 4;
inline constexpr WPARAM TVGN_FIRSTVISIBLE = 5;
inline constexpr WPARAM TVGN_CARET = 9;
inline constexpr UINT TVN_FIRST = static_cast<UINT>(-400);
// -450 as an unsigned number, 0xFFFFFE3E. It comes before the selection moves, and TRUE refuses
// the move; the next code comes afterwards and can't.
inline constexpr UINT TVN_SELCHANGINGW = TVN_FIRST - 50;
inline constexpr UINT TVN_SELCHANGEDW = TVN_FIRST - 51;
inline constexpr UINT TVN_ITEMEXPANDEDW = TVN_FIRST - 55;

// --- tabs
inline constexpr LPCWSTR WC_TABCONTROLW = u"SysTabControl32";
inline constexpr DWORD TCS_MULTILINE = 0x0200;
inline constexpr UINT TCIF_TEXT = 0x0001;
inline constexpr UINT TCIF_PARAM = 0x0008;
struct TCITEMW {
    UINT mask;
    DWORD dwState;
    DWORD dwStateMask;
    LPWSTR pszText;
    int cchTextMax;
    int iImage;
    LPARAM lParam;
};
inline constexpr UINT TCM_FIRST = 0x1300;
inline constexpr UINT TCM_GETITEMCOUNT = TCM_FIRST + 4;
inline constexpr UINT TCM_DELETEITEM = TCM_FIRST + 8;
inline constexpr UINT TCM_GETITEMRECT = TCM_FIRST + 10;
inline constexpr UINT TCM_GETCURSEL = TCM_FIRST + 11;
inline constexpr UINT TCM_SETCURSEL = TCM_FIRST + 12;
// wParam gives the direction: TRUE turns a display area into the window's rectangle, FALSE the
// other way round.
inline constexpr UINT TCM_ADJUSTRECT = TCM_FIRST + 40;
inline constexpr UINT TCM_GETITEMW = TCM_FIRST + 60;
inline constexpr UINT TCM_INSERTITEMW = TCM_FIRST + 62;
inline constexpr UINT TCN_FIRST = static_cast<UINT>(-550);
inline constexpr UINT TCN_SELCHANGE = TCN_FIRST - 1;
// Sent before the change, when the old tab is still current, and TRUE keeps it; TCN_SELCHANGE
// follows once the new one is.
inline constexpr UINT TCN_SELCHANGING = TCN_FIRST - 2;

// --- tool tips
inline constexpr LPCWSTR TOOLTIPS_CLASSW = u"tooltips_class32";
inline constexpr DWORD TTS_ALWAYSTIP = 0x01;
inline constexpr DWORD TTS_NOPREFIX = 0x02;
// The tool's identifier is then a window handle, and the tool is that whole window instead of the
// rectangle.
inline constexpr UINT TTF_IDISHWND = 0x0001;
// The tip watches the window's mouse messages itself; without this the owner must pass them on.
inline constexpr UINT TTF_SUBCLASS = 0x0010;
struct TOOLINFOW {
    UINT cbSize;
    UINT uFlags;
    HWND hwnd;
    UINT_PTR uId;
    RECT rect;
    HINSTANCE hinst;
    LPWSTR lpszText;
    LPARAM lParam;
};
// wParam says which delay, lParam how many milliseconds.
inline constexpr UINT TTM_SETDELAYTIME = WM_USER + 3;
inline constexpr WPARAM TTDT_AUTOPOP = 2;
inline constexpr WPARAM TTDT_INITIAL = 3;
// Once a width is set, longer texts wrap into several lines.
inline constexpr UINT TTM_SETMAXTIPWIDTH = WM_USER + 24;
inline constexpr UINT TTM_ADDTOOLW = WM_USER + 50;
