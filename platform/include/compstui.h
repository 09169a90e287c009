// The common property sheet: pages added by a driver's callbacks, and the option tree (items, types,
// options).
#pragma once

#include <prsht.h>

// --- option trees
struct OPTPARAM {
    // Structures here that begin with cbSize carry their own size in it, for the caller to fill
    // in.
    WORD cbSize;
    BYTE Flags;  // OPTPF_
    BYTE Style;
    LPWSTR pData;  // the option's name, or a resource number
    ULONG_PTR IconID;
    LPARAM lParam;
    ULONG_PTR dwReserved[2];
};
using POPTPARAM = OPTPARAM*;
// Flags of a single option, to be combined; those of a whole item are the OPTIF_ ones and have
// other values.
inline constexpr BYTE OPTPF_HIDE = 0x01;
inline constexpr BYTE OPTPF_DISABLED = 0x02;
inline constexpr BYTE OPTPF_OVERLAY_WARNING_ICON = 0x08;  // set by the core: conflicts with other choices
inline constexpr BYTE OPTPF_OVERLAY_STOP_ICON = 0x10;
inline constexpr BYTE OPTPF_OVERLAY_NO_ICON = 0x20;

struct OPTTYPE {
    WORD cbSize;
    BYTE Type;  // TVOT_
    BYTE Flags;
    WORD Count;
    WORD BegCtrlID;
    // An array whose length and meaning depend on the type: a list has an entry for each choice,
    // while an up-down control or trackbar keeps its limits there.
    POPTPARAM pOptParam;
    WORD Style;
    WORD wReserved[3];
    ULONG_PTR dwReserved[3];
};
using POPTTYPE = OPTTYPE*;
inline constexpr BYTE TVOT_2STATES = 0;
inline constexpr BYTE TVOT_3STATES = 1;
inline constexpr BYTE TVOT_UDARROW = 2;
inline constexpr BYTE TVOT_TRACKBAR = 3;
inline constexpr BYTE TVOT_SCROLLBAR = 4;
inline constexpr BYTE TVOT_LISTBOX = 5;
inline constexpr BYTE TVOT_COMBOBOX = 6;
inline constexpr BYTE TVOT_EDITBOX = 7;
inline constexpr BYTE TVOT_PUSHBUTTON = 8;
inline constexpr BYTE TVOT_CHKBOX = 9;
inline constexpr BYTE OPTTF_TYPE_DISABLED = 0x01;

// What a push button (TVOT_PUSHBUTTON) does: its option's Style. pData is the procedure.
inline constexpr BYTE PUSHBUTTON_TYPE_DLGPROC = 0;
inline constexpr BYTE PUSHBUTTON_TYPE_CALLBACK = 1;

struct EXTPUSH {
    WORD cbSize;
    WORD Flags;
    LPWSTR pTitle;
    // EPF_PUSH_TYPE_DLGPROC in the flags says which member is valid. Both share one address, so a
    // wrong flag would call the procedure with the wrong arguments.
    union {
        DLGPROC DlgProc;
        FARPROC pfnCallBack;
    };
    ULONG_PTR IconID;
    // Matters only for a button that opens a dialog.
    union {
        WORD DlgTemplateID;
        HANDLE hDlgTemplate;
    };
    ULONG_PTR dwReserved[3];
};
inline constexpr WORD EPF_PUSH_TYPE_DLGPROC = 0x0001;  // else pfnCallBack
inline constexpr WORD EPF_NO_DOT_DOT_DOT = 0x0004;
struct EXTCHKBOX {
    WORD cbSize;
    WORD Flags;
    LPWSTR pTitle;
    LPWSTR pSeparator;
    LPWSTR pCheckedName;
    ULONG_PTR IconID;
    WORD wReserved[4];
    ULONG_PTR dwReserved[2];
};
inline constexpr WORD ECBF_CHECKNAME_AT_FRONT = 0x0001;
inline constexpr WORD ECBF_CHECKNAME_ONLY = 0x0080;
// Gives a single item its own module for resources and its own help file. It counts only when the
// item has OPTIF_HAS_POIEXT.
struct OIEXT {
    WORD cbSize;
    WORD Flags;
    HINSTANCE hInstCaller;
    LPWSTR pHelpFile;
    ULONG_PTR dwReserved[4];
};

struct OPTITEM {
    WORD cbSize;
    // The tree is a flat array in display order, and the level makes the branches. With levels 0,
    // 1, 1, 0 the second and third items hang below the first, and the fourth stands beside it.
    BYTE Level;
    BYTE DlgPageIdx;
    DWORD Flags;  // OPTIF_
    ULONG_PTR UserData;
    LPWSTR pName;
    // The type of the item decides which member is valid. In a 64-bit process the number covers
    // only half of the pointer, so never set one and read the other.
    union {
        LONG Sel;
        LPWSTR pSel;  // the text of an edit box
    };
    // A push button when OPTIF_EXT_IS_EXTPUSH is set, otherwise a check box.
    union {
        EXTCHKBOX* pExtChkBox;
        EXTPUSH* pExtPush;
    };
    POPTTYPE pOptType;
    DWORD HelpIndex;
    BYTE DMPubID;  // DMPUB_
    BYTE UserItemID;
    WORD wReserved;
    OIEXT* pOIExt;
    ULONG_PTR dwReserved[3];
};
using POPTITEM = OPTITEM*;
inline constexpr DWORD OPTIF_COLLAPSE = 0x00000001;
inline constexpr DWORD OPTIF_HIDE = 0x00000002;
// Without this bit a change of the item doesn't reach the group's callback.
inline constexpr DWORD OPTIF_CALLBACK = 0x00000004;
// A callback that alters other items sets this on each of them and returns
// CPSUICB_ACTION_OPTIF_CHANGED, so that the sheet shows their new state.
inline constexpr DWORD OPTIF_CHANGED = 0x00000008;
inline constexpr DWORD OPTIF_DISABLED = 0x00000020;
inline constexpr DWORD OPTIF_ECB_CHECKED = 0x00000040;
inline constexpr DWORD OPTIF_EXT_HIDE = 0x00000080;
inline constexpr DWORD OPTIF_EXT_DISABLED = 0x00000100;
inline constexpr DWORD OPTIF_EXT_IS_EXTPUSH = 0x00000400;
inline constexpr DWORD OPTIF_NO_GROUPBOX_NAME = 0x00000800;
inline constexpr DWORD OPTIF_OVERLAY_WARNING_ICON = 0x00001000;
inline constexpr DWORD OPTIF_OVERLAY_STOP_ICON = 0x00002000;
inline constexpr DWORD OPTIF_INITIAL_TVITEM = 0x00008000;
inline constexpr DWORD OPTIF_HAS_POIEXT = 0x00010000;

// What an item means to everyone, whatever the driver calls it.
inline constexpr BYTE DMPUB_NONE = 0;
inline constexpr BYTE DMPUB_ORIENTATION = 1;
inline constexpr BYTE DMPUB_SCALE = 2;
inline constexpr BYTE DMPUB_COPIES_COLLATE = 3;
inline constexpr BYTE DMPUB_DEFSOURCE = 4;
inline constexpr BYTE DMPUB_PRINTQUALITY = 5;
inline constexpr BYTE DMPUB_COLOR = 6;
inline constexpr BYTE DMPUB_DUPLEX = 7;
inline constexpr BYTE DMPUB_TTOPTION = 8;
inline constexpr BYTE DMPUB_FORMNAME = 9;
inline constexpr BYTE DMPUB_ICMMETHOD = 10;
inline constexpr BYTE DMPUB_ICMINTENT = 11;
inline constexpr BYTE DMPUB_MEDIATYPE = 12;
inline constexpr BYTE DMPUB_OUTPUTBIN = 14;
inline constexpr BYTE DMPUB_QUALITY = 15;
inline constexpr BYTE DMPUB_NUP = 16;
inline constexpr BYTE DMPUB_PAGEORDER = 17;
// From here on the numbers are a driver's own and carry no common meaning.
inline constexpr BYTE DMPUB_USER = 100;

// What the callback is told about an event. The array is the whole group and pCurItem the item
// concerned, so a callback can adjust other items in answer to one.
struct CPSUICBPARAM {
    WORD cbSize;
    WORD Reason;  // CPSUICB_REASON_
    HWND hDlg;
    POPTITEM pOptItem;
    WORD cOptItem;
    WORD Flags;
    POPTITEM pCurItem;
    // The selection before the change, as a number or as text by the same rule as in the item
    // itself.
    union {
        LONG OldSel;
        LPWSTR pOldSel;
    };
    ULONG_PTR UserData;
    // On CPSUICB_REASON_APPLYNOW the callback leaves the result for the sheet's caller here and
    // returns CPSUICB_ACTION_ITEMS_APPLIED.
    ULONG_PTR Result;
};
using PCPSUICBPARAM = CPSUICBPARAM*;
inline constexpr WORD CPSUICB_REASON_SEL_CHANGED = 0;
inline constexpr WORD CPSUICB_REASON_PUSHBUTTON = 1;
inline constexpr WORD CPSUICB_REASON_ECB_CHANGED = 2;
inline constexpr WORD CPSUICB_REASON_DLGPROC = 3;
inline constexpr WORD CPSUICB_REASON_UNDO_CHANGES = 4;
inline constexpr WORD CPSUICB_REASON_EXTPUSH = 5;
inline constexpr WORD CPSUICB_REASON_APPLYNOW = 6;
inline constexpr WORD CPSUICB_REASON_OPTITEM_SETFOCUS = 7;
inline constexpr WORD CPSUICB_REASON_ITEMS_REVERTED = 8;
inline constexpr WORD CPSUICB_REASON_ABOUT = 9;
inline constexpr WORD CPSUICB_REASON_SETACTIVE = 10;
inline constexpr WORD CPSUICB_REASON_KILLACTIVE = 11;
// The callback's answers. They share small numbers with the reasons above but are a separate set:
// 3 as a reason concerns a dialog procedure, 3 as an answer keeps the sheet open.
inline constexpr LONG CPSUICB_ACTION_NONE = 0;
inline constexpr LONG CPSUICB_ACTION_OPTIF_CHANGED = 1;
// For changes that go beyond single flagged items: the sheet sets up all of them anew.
inline constexpr LONG CPSUICB_ACTION_REINIT_ITEMS = 2;
inline constexpr LONG CPSUICB_ACTION_NO_APPLY_EXIT = 3;
inline constexpr LONG CPSUICB_ACTION_ITEMS_APPLIED = 4;
using CPSUICALLBACK = LONG(CALLBACK*)(PCPSUICBPARAM parameters);

struct DLGPAGE {
    WORD cbSize;
    WORD Flags;
    DLGPROC DlgProc;
    LPWSTR pTabName;
    ULONG_PTR IconID;
    union {
        WORD DlgTemplateID;
        HANDLE hDlgTemplate;
    };
};
using PDLGPAGE = DLGPAGE*;
// Small numbers in place of a pointer, each standing for a ready-made set of pages. Compare a page
// pointer with these before following it.
inline const PDLGPAGE CPSUI_PDLGPAGE_DOCPROP = reinterpret_cast<PDLGPAGE>(std::uintptr_t{1});
inline const PDLGPAGE CPSUI_PDLGPAGE_PRINTERPROP = reinterpret_cast<PDLGPAGE>(std::uintptr_t{3});
inline const PDLGPAGE CPSUI_PDLGPAGE_TREEVIEWONLY = reinterpret_cast<PDLGPAGE>(std::uintptr_t{4});

// One group of option items and the pages that show it.
struct COMPROPSHEETUI {
    WORD cbSize;
    WORD Flags;
    HINSTANCE hInstCaller;
    LPWSTR pCallerName;
    ULONG_PTR UserData;
    LPWSTR pHelpFile;
    CPSUICALLBACK pfnCallBack;
    // The sheet works on this array itself and hands it to the callback, so items, types, options
    // and texts must stay in place until the sheet is gone.
    POPTITEM pOptItem;
    PDLGPAGE pDlgPage;
    WORD cOptItem;
    WORD cDlgPage;
    // A resource number, or an icon's handle when CPSUIF_ICONID_AS_HICON is set.
    ULONG_PTR IconID;
    LPWSTR pOptItemName;
    WORD CallerVersion;
    WORD OptItemVersion;
    ULONG_PTR dwReserved[4];
};
// Without it the items are shown but can't be changed.
inline constexpr WORD CPSUIF_UPDATE_PERMISSION = 0x0001;
inline constexpr WORD CPSUIF_ICONID_AS_HICON = 0x0002;
inline constexpr WORD CPSUIF_ABOUT_CALLBACK =
    0x0004;  // the page has an About button, for the callback to answer

// --- the sheet and its callbacks
using PFNCOMPROPSHEET = LONG_PTR(CALLBACK*)(HANDLE sheet, UINT function, LPARAM first, LPARAM second);
// The function code decides what the two parameters of PFNCOMPROPSHEET mean. Those that add
// something return a handle, or a value of zero or less on failure.
inline constexpr UINT CPSFUNC_ADD_HPROPSHEETPAGE = 0;
inline constexpr UINT CPSFUNC_ADD_PROPSHEETPAGEW = 1;
inline constexpr UINT CPSFUNC_ADD_PCOMPROPSHEETUIW = 3;
// Adds another callback instead of a page. It gets its own PROPSHEETUI_INFO and adds its pages
// itself, which lets a driver include a group that someone else owns.
inline constexpr UINT CPSFUNC_ADD_PFNPROPSHEETUIW = 5;
inline constexpr UINT CPSFUNC_DELETE_HCOMPROPSHEET = 6;
inline constexpr UINT CPSFUNC_SET_HSTARTPAGE = 7;
inline constexpr UINT CPSFUNC_GET_PAGECOUNT = 8;
inline constexpr UINT CPSFUNC_SET_RESULT = 9;
// The one way here to choose a place among existing pages; its details are in INSERTPSUIPAGE_INFO.
inline constexpr UINT CPSFUNC_INSERT_PSUIPAGEW = 17;
inline constexpr LPARAM SSP_TVPAGE = 10000;
inline constexpr LONG CPSUI_CANCEL = 0;
inline constexpr LONG CPSUI_OK = 1;

// What a sheet callback gets on each call. It reaches the sheet by calling pfnComPropSheet with
// hComPropSheet as the first argument.
struct PROPSHEETUI_INFO {
    WORD cbSize;
    WORD Version;
    WORD Flags;
    WORD Reason;  // PROPSHEETUI_REASON_
    HANDLE hComPropSheet;
    PFNCOMPROPSHEET pfnComPropSheet;
    // The value given when this callback was added. With PROPSHEETUI_REASON_INIT it is also the
    // callback's second parameter; with other reasons that parameter is something else.
    LPARAM lParamInit;
    // Belongs to the callback and is kept between its calls: set it on PROPSHEETUI_REASON_INIT,
    // and free what it refers to on PROPSHEETUI_REASON_DESTROY.
    ULONG_PTR UserData;
    ULONG_PTR Result;
};
using PPROPSHEETUI_INFO = PROPSHEETUI_INFO*;
inline constexpr WORD PROPSHEETUI_INFO_VERSION = 0x0100;
inline constexpr WORD PSUIINFO_UNICODE = 0x0001;
// The numbers don't give the order of the calls: INIT is first and DESTROY last, although
// SET_RESULT has the greater number.
inline constexpr WORD PROPSHEETUI_REASON_INIT = 0;
inline constexpr WORD PROPSHEETUI_REASON_GET_INFO_HEADER = 1;
inline constexpr WORD PROPSHEETUI_REASON_DESTROY = 2;
inline constexpr WORD PROPSHEETUI_REASON_SET_RESULT = 3;
// The sheet passes this on PROPSHEETUI_REASON_GET_INFO_HEADER for the callback to fill in title,
// icon and flags.
struct PROPSHEETUI_INFO_HEADER {
    WORD cbSize;
    WORD Flags;
    LPWSTR pTitle;
    HWND hWndParent;
    HINSTANCE hInst;
    // PSUIHDRF_USEHICON tells a handle from a resource number.
    union {
        HICON hIcon;
        ULONG_PTR IconID;
    };
};
inline constexpr WORD PSUIHDRF_NOAPPLYNOW = 0x0002;
inline constexpr WORD PSUIHDRF_PROPTITLE = 0x0004;
inline constexpr WORD PSUIHDRF_USEHICON = 0x0008;
// Uses the title just as given, whereas PSUIHDRF_PROPTITLE has the sheet add its usual word for
// properties.
inline constexpr WORD PSUIHDRF_EXACT_PTITLE = 0x0020;
// Comes with PROPSHEETUI_REASON_SET_RESULT: which page or group set a result, and the result. The
// callback copies it to its own Result to pass it further up.
struct SETRESULT_INFO {
    WORD cbSize;
    WORD wReserved;
    HANDLE hSetResult;
    LRESULT Result;
};
// Type decides how the three values are read, and Mode where the new page goes in relation to the
// handle that the call names.
struct INSERTPSUIPAGE_INFO {
    WORD cbSize;
    BYTE Type;  // PSUIPAGEINSERT_
    BYTE Mode;  // INSPSUIPAGE_MODE_
    ULONG_PTR dwData1;
    ULONG_PTR dwData2;
    ULONG_PTR dwData3;
};
inline constexpr BYTE PSUIPAGEINSERT_GROUP_PARENT = 0;
inline constexpr BYTE PSUIPAGEINSERT_PCOMPROPSHEETUI = 1;
inline constexpr BYTE PSUIPAGEINSERT_PFNPROPSHEETUI = 2;
inline constexpr BYTE PSUIPAGEINSERT_PROPSHEETPAGE = 3;
inline constexpr BYTE PSUIPAGEINSERT_HPROPSHEETPAGE = 4;
inline constexpr BYTE INSPSUIPAGE_MODE_AFTER = 1;
inline constexpr BYTE INSPSUIPAGE_MODE_FIRST_CHILD = 2;
inline constexpr BYTE INSPSUIPAGE_MODE_LAST_CHILD = 3;
inline constexpr BYTE INSPSUIPAGE_MODE_INDEX = 4;  // dwData2: the position among the group's pages

using PFNPROPSHEETUI = LONG(CALLBACK*)(PPROPSHEETUI_INFO information, LPARAM parameter);
// Returns when the sheet has been closed. A negative return value is one of the errors below; the
// user's OK or Cancel arrives through the result instead.
PLATFORM_API LONG CommonPropertySheetUIW(HWND owner, PFNPROPSHEETUI callback, LPARAM parameter,
                                         LPDWORD result);
// The reason is then in GetLastError; the other codes speak for themselves.
inline constexpr LONG ERR_CPSUI_GETLASTERROR = -1;
inline constexpr LONG ERR_CPSUI_INVALID_PDATA = -3;
inline constexpr LONG ERR_CPSUI_NULL_CALLERNAME = -6;
inline constexpr LONG ERR_CPSUI_NO_PROPSHEETPAGE = -8;
