// What pages hear of the sheet around them, and what their answers do.
#include <compstui.h>
#include <gtest/gtest.h>

#include <map>
#include <string>
#include <vector>

#include "kernel/handles.h"
#include "sheets/pages.h"
#include "sheets/property_sheet.h"
#include "testing/system.h"
#include "testing/windows.h"
#include "tree.h"
#include "window/unattended.h"

namespace {

using namespace platform::testing;
using platform::window::DialogTemplate;

constexpr int kApply = 0x3021;

std::vector<std::string> log;
std::map<std::pair<char, UINT>, LONG_PTR> answers;  // by page and notification; 0 where none stands
std::map<char, HWND> windows;

const char* nameOf(UINT code) {
    switch (code) {
        case PSN_SETACTIVE:
            return " active";
        case PSN_KILLACTIVE:
            return " left";
        case PSN_APPLY:
            return " apply";
        case PSN_RESET:
            return " reset";
        case PSN_QUERYCANCEL:
            return " cancel?";
        default:
            return " ?";
    }
}

INT_PTR CALLBACK page(HWND dialog, UINT message, WPARAM, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        const auto name = static_cast<char>(reinterpret_cast<const PROPSHEETPAGEW*>(lParam)->lParam);
        SetWindowLongPtrW(dialog, DWLP_USER, name);
        windows[name] = dialog;
        log.push_back(std::string(1, name) + " made");
        return TRUE;
    }
    if (message != WM_NOTIFY) return FALSE;
    const auto name = static_cast<char>(GetWindowLongPtrW(dialog, DWLP_USER));
    const UINT code = reinterpret_cast<const NMHDR*>(lParam)->code;
    log.push_back(name + std::string(nameOf(code)));
    SetWindowLongPtrW(dialog, DWLP_MSGRESULT, answers[{name, code}]);
    return TRUE;
}

HPROPSHEETPAGE makePage(char name, SHORT width = 150, SHORT height = 60, std::u16string title = {},
                        DWORD extendedStyle = 0) {
    DialogTemplate layout;
    layout.extendedStyle = extendedStyle;
    layout.style = WS_CHILD | DS_SHELLFONT;
    layout.font.emplace();
    layout.width = width;
    layout.height = height;
    if (title.empty()) title = std::u16string(u"Page ") + static_cast<char16_t>(name);
    return platform::sheets::createPage(layout, title, page, name);
}

INT_PTR run(std::vector<HPROPSHEETPAGE> pages) {
    PROPSHEETHEADERW header{};
    header.dwSize = sizeof header;
    header.pszCaption = u"Sheet";
    header.nPages = static_cast<UINT>(pages.size());
    header.phpage = pages.data();
    return PropertySheetW(&header);
}

void clickTab(HWND sheet, int index) {
    const auto tabs = reinterpret_cast<HWND>(SendMessageW(sheet, PSM_GETTABCONTROL, 0, 0));
    RECT tab{};
    SendMessageW(tabs, TCM_GETITEMRECT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&tab));
    EXPECT_TRUE(clickAt(tabs, (tab.left + tab.right) / 2, (tab.top + tab.bottom) / 2));
}

class PropertySheet : public testing::Test {
protected:
    void SetUp() override {
        log.clear();
        answers.clear();
        windows.clear();
    }
    std::vector<std::string> taken() { return std::exchange(log, {}); }
    using Log = std::vector<std::string>;
};

TEST_F(PropertySheet, StaysOpenWithWhatCantBeKept) {
    std::vector<HPROPSHEETPAGE> pages = {makePage('a')};
    PROPSHEETHEADERW header{};
    header.dwSize = sizeof header;
    header.pszCaption = u"Sheet";
    header.nPages = 1;
    header.phpage = pages.data();
    bool hasRoom = false;
    whenDialogOpens(u"Sheet", [&](HWND sheet) {
        SendMessageW(sheet, PSM_CHANGED, reinterpret_cast<WPARAM>(windows['a']), 0);
        EXPECT_TRUE(click(sheet, IDOK));
        EXPECT_TRUE(IsWindowEnabled(GetDlgItem(sheet, kApply))) << "it can be tried again";
        hasRoom = true;
        EXPECT_TRUE(click(sheet, IDOK));
    });
    const platform::sheets::SheetSteps steps{.begin = {}, .end = [&](HWND, bool) { return hasRoom; }};
    EXPECT_EQ(platform::sheets::showPropertySheet(header, {steps}), TRUE);
    EXPECT_EQ(taken(), (Log{"a made", "a active", "a left", "a apply", "a active", "a left", "a apply"}));
}

TEST_F(PropertySheet, OnlyPagesThatWereShownApplyInTabOrder) {
    whenDialogOpens(u"Sheet", [&](HWND sheet) {
        EXPECT_EQ(taken(), (Log{"a made", "a active"}));
        clickTab(sheet, 2);
        EXPECT_EQ(taken(), (Log{"a left", "c made", "c active"}));
        EXPECT_FALSE(IsWindowVisible(windows['a']));
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(sheet, kApply)));
        SendMessageW(sheet, PSM_CHANGED, reinterpret_cast<WPARAM>(windows['c']), 0);
        EXPECT_TRUE(click(sheet, kApply));
        EXPECT_EQ(taken(), (Log{"c left", "a apply", "c apply", "c active"}));
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(sheet, kApply)));
        EXPECT_EQ(GetFocus(), GetDlgItem(sheet, IDOK));
        EXPECT_TRUE(click(sheet, IDCANCEL));
    });
    EXPECT_GT(run({makePage('a'), makePage('b'), makePage('c')}), 0);  // what was applied stays so
    EXPECT_EQ(taken(), (Log{"c cancel?", "a reset", "c reset"}));
    EXPECT_EQ(platform::openObjects<platform::sheets::Page>(), 0U);
}

TEST_F(PropertySheet, PagesMadeEarlyHoldItBackUnseen) {
    const HPROPSHEETPAGE early = makePage('b');
    platform::objectOf<platform::sheets::Page>(early)->record.dwFlags |= PSP_PREMATURE;
    answers[{'b', PSN_APPLY}] = PSNRET_INVALID;
    whenDialogOpens(u"Sheet", [&](HWND sheet) {
        EXPECT_EQ(taken(), (Log{"b made", "a made", "a active"}));
        EXPECT_TRUE(click(sheet, IDOK));
        EXPECT_EQ(taken(), (Log{"a left", "a apply", "b apply", "b active"}));
        answers.clear();
        EXPECT_TRUE(click(sheet, IDOK));
    });
    EXPECT_GT(run({makePage('a'), early}), 0);
}

TEST_F(PropertySheet, KeysTurnPagesWhereverTheFocusIs) {
    whenDialogOpens(u"Sheet", [&](HWND sheet) {
        const auto shown = [&] {
            for (const auto& [name, window] : windows)
                if (IsWindowVisible(window)) return name;
            return '-';
        };
        press(VK_TAB, {.control = true});
        EXPECT_EQ(shown(), 'b');
        press(VK_TAB, {.shift = true, .control = true});
        EXPECT_EQ(shown(), 'a');
        press(VK_PRIOR, {.control = true});
        EXPECT_EQ(shown(), 'b');  // round the end
        click(sheet, IDCANCEL);
    });
    run({makePage('a'), makePage('b')});
}

TEST_F(PropertySheet, KeysNeverReachAPageThatIsHidden) {
    whenDialogOpens(u"Sheet", [&](HWND sheet) {
        const HWND field = CreateWindowExW(0, u"Edit", u"", WS_CHILD | WS_VISIBLE | WS_TABSTOP, 0, 0, 50, 20,
                                           windows['a'], nullptr, nullptr, nullptr);
        SetFocus(field);
        press(VK_TAB, {.control = true});
        EXPECT_TRUE(IsWindowVisible(windows['b']));  // where nothing takes the keyboard
        EXPECT_EQ(GetFocus(), reinterpret_cast<HWND>(SendMessageW(sheet, PSM_GETTABCONTROL, 0, 0)));
        click(sheet, IDCANCEL);
    });
    run({makePage('a'), makePage('b')});
}

TEST_F(PropertySheet, PagesHoldTheSheetBack) {
    whenDialogOpens(u"Sheet", [&](HWND sheet) {
        answers[{'a', PSN_KILLACTIVE}] = TRUE;
        clickTab(sheet, 1);
        EXPECT_TRUE(click(sheet, IDOK));
        EXPECT_EQ(taken(), (Log{"a made", "a active", "a left", "a left"}));
        answers[{'a', PSN_KILLACTIVE}] = FALSE;
        clickTab(sheet, 1);
        taken();

        answers[{'a', PSN_APPLY}] = PSNRET_INVALID_NOCHANGEPAGE;
        EXPECT_TRUE(click(sheet, IDOK));
        EXPECT_EQ(taken(), (Log{"b left", "a apply", "b active"}));
        EXPECT_TRUE(IsWindowVisible(windows['b']));
        answers[{'a', PSN_APPLY}] = PSNRET_INVALID;  // the page wants to be seen
        EXPECT_TRUE(click(sheet, IDOK));
        EXPECT_EQ(taken(), (Log{"b left", "a apply", "a active"}));
        EXPECT_TRUE(IsWindowVisible(windows['a']));

        answers[{'a', PSN_QUERYCANCEL}] = TRUE;
        EXPECT_TRUE(click(sheet, IDCANCEL));
        EXPECT_EQ(taken(), (Log{"a cancel?"}));
        answers[{'a', PSN_QUERYCANCEL}] = FALSE;
        press(VK_ESCAPE);
    });
    EXPECT_EQ(run({makePage('a'), makePage('b')}), 0);
    EXPECT_EQ(taken(), (Log{"a cancel?", "a reset", "b reset"}));
}

TEST_F(PropertySheet, FitsItsLargestPage) {
    whenDialogOpens(u"Sheet", [&](HWND sheet) {
        clickTab(sheet, 1);
        RECT page{};
        GetClientRect(windows['b'], &page);
        RECT wanted{0, 0, 300, 180};
        MapDialogRect(sheet, &wanted);
        EXPECT_GE(page.right, wanted.right);
        EXPECT_GE(page.bottom, wanted.bottom);
        RECT whole{};
        GetClientRect(sheet, &whole);
        EXPECT_GT(whole.bottom, page.bottom);
        EXPECT_TRUE(click(sheet, IDCANCEL));
    });
    run({makePage('a'), makePage('b', 300, 180)});
}

TEST_F(PropertySheet, TabsFitTheirTitles) {
    std::vector<HPROPSHEETPAGE> pages;
    for (const char16_t* title :
         {u"Advanced", u"Printing Shortcuts", u"Paper/Quality", u"Effects", u"Finishing", u"Output",
          u"Job Storage", u"Color", u"Services", u"Settings Information", u"About"})
        pages.push_back(makePage(static_cast<char>('a' + pages.size()), 250, 180, title));
    whenDialogOpens(u"Sheet", [&](HWND sheet) {
        clickTab(sheet, 1);
        platform::testing::keepPicture(sheet, "sheet_tabs");
        const auto tabs = reinterpret_cast<HWND>(SendMessageW(sheet, PSM_GETTABCONTROL, 0, 0));
        RECT whole{}, last{}, page{};
        GetClientRect(tabs, &whole);
        GetWindowRect(windows['b'], &page);
        MapWindowPoints(nullptr, tabs, reinterpret_cast<POINT*>(&page), 2);
        for (WPARAM index = 0; index < pages.size(); ++index) {
            RECT tab{}, overlap{};
            SendMessageW(tabs, TCM_GETITEMRECT, index, reinterpret_cast<LPARAM>(&tab));
            EXPECT_LE(tab.right, whole.right);
            EXPECT_FALSE(IntersectRect(&overlap, &tab, &page));
            EXPECT_FALSE(IntersectRect(&overlap, &tab, &last));
            last = tab;
        }
        EXPECT_TRUE(click(sheet, IDCANCEL));
    });
    run(pages);
}

TEST_F(PropertySheet, PagesAreMirroredOnce) {
    platform::SystemSettings system = platform::systemSettings();
    system.userInterfaceLanguage = 0x0401;
    platform::useSystem(system);
    const auto isMirrored = [](HWND window) {
        return (GetWindowLongW(window, GWL_EXSTYLE) & static_cast<LONG>(WS_EX_LAYOUTRTL)) != 0;
    };
    whenDialogOpens(u"Sheet", [&](HWND sheet) {
        EXPECT_TRUE(isMirrored(sheet));
        EXPECT_TRUE(isMirrored(windows['a']));
        clickTab(sheet, 1);
        EXPECT_FALSE(isMirrored(windows['b']));  // drawn for it
        EXPECT_TRUE(click(sheet, IDCANCEL));
    });
    run({makePage('a'), makePage('b', 150, 60, {}, WS_EX_RTLREADING)});
    platform::useSystem({});
}

TEST_F(PropertySheet, UnattendedSheetsConfirmThemselves) {
    const platform::window::Unattended quiet;
    EXPECT_EQ(MessageBoxW(nullptr, u"Go on?", u"Page", MB_YESNO | MB_DEFBUTTON2), IDNO);
    EXPECT_GT(run({makePage('a'), makePage('b')}), 0);
    EXPECT_EQ(taken(), (Log{"a made", "a active", "a left", "a apply"}));
    answers[{'a', PSN_APPLY}] = PSNRET_INVALID;
    EXPECT_EQ(run({makePage('a')}), 0);  // nobody is there to be asked
    EXPECT_EQ(taken(), (Log{"a made", "a active", "a left", "a apply", "a active", "a cancel?", "a reset"}));
}

// --- the common sheet: groups of pages, added by callbacks

struct Groups {
    std::vector<std::string> heard;
    LONG_PTR inner = 0;
    LONG_PTR innerPage = 0;
    HANDLE handle = nullptr;
    PFNCOMPROPSHEET function = nullptr;
};

PROPSHEETPAGEW emptyEntry() {
    PROPSHEETPAGEW entry{};
    entry.dwSize = sizeof entry;
    entry.pfnDlgProc = page;  // but no template
    return entry;
}

LONG CALLBACK innerGroup(PPROPSHEETUI_INFO information, LPARAM parameter) {
    auto& groups = *reinterpret_cast<Groups*>(information->lParamInit);
    groups.heard.push_back("inner " + std::to_string(information->Reason));
    if (information->Reason == PROPSHEETUI_REASON_INIT) {
        const auto entry = emptyEntry();
        EXPECT_LE(information->pfnComPropSheet(information->hComPropSheet, CPSFUNC_ADD_PROPSHEETPAGEW,
                                               reinterpret_cast<LPARAM>(&entry), 0),
                  0);
        groups.innerPage =
            information->pfnComPropSheet(information->hComPropSheet, CPSFUNC_ADD_HPROPSHEETPAGE,
                                         reinterpret_cast<LPARAM>(makePage('i')), 0);
        EXPECT_EQ(information->pfnComPropSheet(information->hComPropSheet, CPSFUNC_SET_HSTARTPAGE,
                                               groups.innerPage, 0),
                  1);
    }
    if (information->Reason == PROPSHEETUI_REASON_SET_RESULT) {
        const auto& result = *reinterpret_cast<const SETRESULT_INFO*>(parameter);
        EXPECT_EQ(result.hSetResult, reinterpret_cast<HANDLE>(groups.innerPage));
        information->Result = static_cast<ULONG_PTR>(result.Result) + 1;
    }
    return 1;
}

LONG CALLBACK outerGroup(PPROPSHEETUI_INFO information, LPARAM parameter) {
    auto& groups = *reinterpret_cast<Groups*>(information->lParamInit);
    groups.heard.push_back("outer " + std::to_string(information->Reason));
    const auto call = [&](UINT function, LPARAM first, LPARAM second) {
        return information->pfnComPropSheet(information->hComPropSheet, function, first, second);
    };
    if (information->Reason == PROPSHEETUI_REASON_INIT) {
        groups.handle = information->hComPropSheet;
        groups.function = information->pfnComPropSheet;
        const LONG_PTR first = call(CPSFUNC_ADD_HPROPSHEETPAGE, reinterpret_cast<LPARAM>(makePage('o')), 0);
        const LONG_PTR extra = call(CPSFUNC_ADD_HPROPSHEETPAGE, reinterpret_cast<LPARAM>(makePage('x')), 0);
        groups.inner =
            call(CPSFUNC_ADD_PFNPROPSHEETUIW, reinterpret_cast<LPARAM>(&innerGroup), information->lParamInit);
        EXPECT_GT(first, 0);
        EXPECT_EQ(call(CPSFUNC_GET_PAGECOUNT, 0, 0), 3);
        EXPECT_EQ(call(CPSFUNC_DELETE_HCOMPROPSHEET, extra, 0), 1);
        EXPECT_EQ(call(CPSFUNC_GET_PAGECOUNT, 0, 0), 2);
    }
    if (information->Reason == PROPSHEETUI_REASON_GET_INFO_HEADER) {
        reinterpret_cast<PROPSHEETUI_INFO_HEADER*>(parameter)->pTitle = const_cast<LPWSTR>(u"Sheet");
    }
    if (information->Reason == PROPSHEETUI_REASON_SET_RESULT) {
        const auto& result = *reinterpret_cast<const SETRESULT_INFO*>(parameter);
        EXPECT_EQ(result.hSetResult, reinterpret_cast<HANDLE>(groups.inner));
        information->Result = static_cast<ULONG_PTR>(result.Result);
    }
    return 1;
}

TEST_F(PropertySheet, GroupsPassTheirResultsOn) {
    Groups groups;
    whenDialogOpens(u"Sheet", [&](HWND sheet) {
        EXPECT_EQ(taken(), (Log{"i made", "i active"}));  // the start page was chosen
        EXPECT_EQ(groups.function(groups.handle, CPSFUNC_SET_RESULT, groups.innerPage, 41), 2);
        EXPECT_TRUE(click(sheet, IDOK));
    });
    DWORD result = 0;
    EXPECT_EQ(CommonPropertySheetUIW(nullptr, outerGroup, reinterpret_cast<LPARAM>(&groups), &result), 1);
    EXPECT_EQ(result, 42U);
    EXPECT_EQ(groups.heard,
              (Log{"outer 0", "inner 0", "outer 1", "inner 3", "outer 3", "inner 2", "outer 2"}));
    EXPECT_EQ(platform::openObjects<platform::sheets::Page>(), 0U);
}

}  // namespace
