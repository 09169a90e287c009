// The option tree's page, used as a person uses it: entries picked in the tree, values changed below it.
#include <compstui.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "testing/shell.h"
#include "testing/system.h"
#include "tree.h"

namespace {

using namespace platform::testing;
using namespace option_tree;

LPWSTR text(const char16_t* words) {
    return const_cast<LPWSTR>(words);
}

/// A small printer: choosing "Transparency" marks two-sided printing as a conflict.
struct Fixture {
    enum Item { Paper, Size, Media, Sides, Copies, Darkness, Name, Secret, Count };

    Fixture() {
        const auto choice = [](OPTTYPE& type, BYTE kind, std::vector<OPTPARAM>& options,
                               std::vector<const char16_t*> names) {
            for (const char16_t* name : names)
                options.push_back({.cbSize = sizeof(OPTPARAM), .pData = text(name)});
            type = {.cbSize = sizeof(OPTTYPE),
                    .Type = kind,
                    .Count = static_cast<WORD>(options.size()),
                    .pOptParam = options.data()};
        };
        choice(types[Size], TVOT_LISTBOX, options[Size],
               {u"A4", u"A3", u"Letter", u"Legal", u"Executive", u"Envelope DL"});
        choice(types[Media], TVOT_COMBOBOX, options[Media], {u"Plain", u"Transparency", u"Glossy"});
        choice(types[Sides], TVOT_3STATES, options[Sides],
               {u"One side", u"Flip on long edge", u"Flip on short edge"});
        const auto number = [this](Item item, BYTE kind, const char16_t* unit, int low, int high) {
            options[item] = {
                {.cbSize = sizeof(OPTPARAM), .pData = text(unit)},
                {.cbSize = sizeof(OPTPARAM), .IconID = static_cast<ULONG_PTR>(low), .lParam = high}};
            types[item] = {
                .cbSize = sizeof(OPTTYPE), .Type = kind, .Count = 2, .pOptParam = options[item].data()};
        };
        number(Copies, TVOT_UDARROW, u"", 1, 99);
        number(Darkness, TVOT_TRACKBAR, u"%", 0, 200);
        number(Name, TVOT_EDITBOX, u"", 8, 0);
        const auto add = [this](Item item, BYTE level, const char16_t* name, DWORD flags) {
            items[item] = {.cbSize = sizeof(OPTITEM),
                           .Level = level,
                           .Flags = flags,
                           .pName = text(name),
                           .pOptType = types[item].Type || types[item].Count ? &types[item] : nullptr};
        };
        add(Paper, 0, u"Paper and quality", 0);
        add(Size, 1, u"Paper size", OPTIF_CALLBACK);
        add(Media, 1, u"Media", OPTIF_CALLBACK);
        add(Sides, 1, u"Two-sided printing", OPTIF_CALLBACK);
        add(Copies, 1, u"Copies", OPTIF_CALLBACK);
        add(Darkness, 1, u"Darkness", OPTIF_CALLBACK);
        add(Name, 1, u"Job name", OPTIF_CALLBACK);
        add(Secret, 1, u"Secret", OPTIF_HIDE);
        items[Sides].Sel = 1;
        items[Copies].Sel = 1;
        items[Copies].pExtChkBox = &collate;
        items[Darkness].Sel = 100;
        items[Name].pSel = name;
    }

    static LONG CALLBACK itemCallback(PCPSUICBPARAM call) {
        auto& self = *reinterpret_cast<Fixture*>(call->UserData);
        self.calls.push_back({call->Reason,
                              call->pCurItem ? static_cast<int>(call->pCurItem - call->pOptItem) : -1,
                              call->OldSel});
        BYTE& flags = self.options[Sides][1].Flags;
        flags = self.items[Media].Sel == 1 ? OPTPF_OVERLAY_WARNING_ICON : 0;
        return self.items[Media].Sel == 1 ? CPSUICB_ACTION_OPTIF_CHANGED : CPSUICB_ACTION_NONE;
    }

    static LONG CALLBACK sheetCallback(PPROPSHEETUI_INFO information, LPARAM parameter) {
        auto& self = *reinterpret_cast<Fixture*>(information->lParamInit);
        self.reasons.push_back(information->Reason);
        switch (information->Reason) {
            case PROPSHEETUI_REASON_INIT: {
                self.description = {.cbSize = sizeof(COMPROPSHEETUI),
                                    .Flags = CPSUIF_UPDATE_PERMISSION,
                                    .hInstCaller = reinterpret_cast<HINSTANCE>(0x10000),
                                    .pCallerName = text(u"Office printer"),
                                    .UserData = reinterpret_cast<ULONG_PTR>(&self),
                                    .pHelpFile = self.helpFile,
                                    .pfnCallBack = itemCallback,
                                    .pOptItem = self.items,
                                    .pDlgPage = CPSUI_PDLGPAGE_TREEVIEWONLY,
                                    .cOptItem = Count};
                INSERTPSUIPAGE_INFO page{sizeof page,
                                         PSUIPAGEINSERT_PCOMPROPSHEETUI,
                                         INSPSUIPAGE_MODE_INDEX,
                                         reinterpret_cast<ULONG_PTR>(&self.description),
                                         0,
                                         0};
                self.page = information->pfnComPropSheet(information->hComPropSheet, CPSFUNC_INSERT_PSUIPAGEW,
                                                         0, reinterpret_cast<LPARAM>(&page));
                return self.page > 0 ? 1 : -1;
            }
            case PROPSHEETUI_REASON_GET_INFO_HEADER:
                reinterpret_cast<PROPSHEETUI_INFO_HEADER*>(parameter)->pTitle = text(u"Office printer");
                return 1;
            case PROPSHEETUI_REASON_SET_RESULT: {
                const auto& result = *reinterpret_cast<const SETRESULT_INFO*>(parameter);
                if (result.hSetResult != reinterpret_cast<HANDLE>(self.page)) return -1;
                information->Result = static_cast<ULONG_PTR>(result.Result);
                return 1;
            }
            default:
                return 1;
        }
    }

    /// Opens the sheet, acts in its page and leaves the end to the action.
    DWORD run(const std::function<void(HWND sheet, HWND page)>& act) {
        whenDialogOpens(u"Office printer", [&](HWND sheet) {
            act(sheet, reinterpret_cast<HWND>(SendMessageW(sheet, PSM_GETCURRENTPAGEHWND, 0, 0)));
        });
        DWORD result = 99;
        EXPECT_EQ(CommonPropertySheetUIW(nullptr, sheetCallback, reinterpret_cast<LPARAM>(this), &result), 1);
        return result;
    }

    struct Call {
        WORD reason;
        int item;
        LONG before;
        friend bool operator==(const Call&, const Call&) = default;
    };
    bool heard(const Call& call) const { return std::find(calls.begin(), calls.end(), call) != calls.end(); }

    OPTITEM items[Count]{};
    OPTTYPE types[Count]{};
    std::vector<OPTPARAM> options[Count];
    EXTCHKBOX collate{.cbSize = sizeof(EXTCHKBOX),
                      .pTitle = text(u"C&ollate"),
                      .pSeparator = text(u", "),
                      .pCheckedName = text(u"collated")};
    WCHAR name[8] = u"Report";
    LPWSTR helpFile = nullptr;
    COMPROPSHEETUI description{};
    LONG_PTR page = 0;
    std::vector<Call> calls;
    std::vector<WORD> reasons;
};

TEST(OptionPage, EachKindOfValueIsChangedByItsOwnControls) {
    Fixture printer;
    const DWORD result = printer.run([&](HWND sheet, HWND page) {
        platform::testing::keepPicture(sheet, "options_list");
        EXPECT_EQ(selected(page).text, u"Paper size: A4");
        EXPECT_TRUE(chooseEntry(page, kValue, u"Letter"));
        EXPECT_EQ(selected(page).text, u"Paper size: Letter");
        EXPECT_TRUE(pick(page, u"Media"));
        EXPECT_TRUE(chooseEntry(page, kValue, u"Transparency"));
        EXPECT_EQ(selected(page).text, u"Media: Transparency");

        EXPECT_TRUE(pick(page, u"Two-sided"));
        platform::testing::keepPicture(sheet, "options_states");
        EXPECT_TRUE(selected(page).marked);  // transparencies have one side
        EXPECT_TRUE(click(page, kFirstState + 2));
        EXPECT_EQ(selected(page).text, u"Two-sided printing: Flip on short edge");
        EXPECT_TRUE(pick(page, u"Copies"));
        SetDlgItemInt(page, kBuddy, 12, FALSE);
        EXPECT_TRUE(click(page, kExtCheck));
        EXPECT_EQ(selected(page).text, u"Copies: 12, collated");
        platform::testing::keepPicture(sheet, "options_number");
        SetDlgItemInt(page, kBuddy, 500, FALSE);  // more than there can be
        EXPECT_EQ(selected(page).text, u"Copies: 12, collated");
        SetFocus(GetDlgItem(page, kBuddy));
        press(VK_UP);
        EXPECT_TRUE(click(page, kBuddy));
        platform::testing::type(u"12");
        EXPECT_EQ(platform::testing::textOf(page, kBuddy), u"12") << "in place of what the arrow left";
        EXPECT_TRUE(pick(page, u"Darkness"));
        SetFocus(GetDlgItem(page, kValue));
        press(VK_RIGHT);
        EXPECT_EQ(selected(page).text, u"Darkness: 101 %");
        platform::testing::keepPicture(sheet, "options_slider");
        EXPECT_TRUE(pick(page, u"Job name"));
        SetDlgItemTextW(page, kValue, u"Invoice number 7");
        EXPECT_TRUE(click(sheet, IDOK));
    });
    EXPECT_EQ(result, static_cast<DWORD>(CPSUI_OK));
    EXPECT_EQ(printer.items[Fixture::Size].Sel, 2);
    EXPECT_EQ(printer.items[Fixture::Media].Sel, 1);
    EXPECT_EQ(printer.items[Fixture::Sides].Sel, 2);
    EXPECT_EQ(printer.items[Fixture::Copies].Sel, 12);
    EXPECT_EQ(printer.items[Fixture::Darkness].Sel, 101);
    EXPECT_EQ(std::u16string(printer.name), u"Invoice");  // as much as there is room for
    EXPECT_TRUE(printer.heard({CPSUICB_REASON_SEL_CHANGED, Fixture::Size, 0}));
    EXPECT_TRUE(printer.heard({CPSUICB_REASON_ECB_CHANGED, Fixture::Copies, 12}));
    EXPECT_EQ(printer.calls.back().reason, CPSUICB_REASON_APPLYNOW);
    EXPECT_EQ(printer.reasons,
              (std::vector<WORD>{PROPSHEETUI_REASON_INIT, PROPSHEETUI_REASON_GET_INFO_HEADER,
                                 PROPSHEETUI_REASON_SET_RESULT, PROPSHEETUI_REASON_DESTROY}));
}

TEST(OptionPage, JudgesWhatIsTypedOnceItIsFinished) {
    Fixture printer;
    const DWORD result = printer.run([&](HWND sheet, HWND page) {
        const auto typeCopies = [&](std::u16string_view digits) {
            EXPECT_TRUE(pick(page, u"Copies"));
            EXPECT_TRUE(click(page, kBuddy));
            type(digits);
        };
        typeCopies(u"120");
        EXPECT_EQ(selected(page).text, u"Copies: 1");
        EXPECT_TRUE(IsWindowEnabled(GetDlgItem(sheet, 0x3021)));  // there is something to apply
        answerMessageBoxes({IDOK, IDOK});
        press(VK_RETURN);
        EXPECT_FALSE(pick(page, u"Media") && selected(page).text.starts_with(u"Media"));
        const auto told = takeMessageBoxes();
        ASSERT_EQ(told.size(), 2U);
        EXPECT_EQ(told[0].text, u"Copies: enter a number from 1 to 99.");
        typeCopies(u"12");
        EXPECT_TRUE(pick(page, u"Media"));
        EXPECT_EQ(printer.items[Fixture::Copies].Sel, 12);
        EXPECT_TRUE(pick(page, u"Job name"));
        EXPECT_TRUE(click(page, kValue));
        type(u"New");
        EXPECT_TRUE(pick(page, u"Media"));
        EXPECT_EQ(std::ranges::count_if(printer.calls,
                                        [](const auto& call) {
                                            return call.reason == CPSUICB_REASON_SEL_CHANGED &&
                                                   call.item == Fixture::Name;
                                        }),
                  1);
        typeCopies(u"30");
        press(VK_RETURN);
    });
    EXPECT_EQ(result, static_cast<DWORD>(CPSUI_OK));
    EXPECT_EQ(printer.items[Fixture::Copies].Sel, 30);
    EXPECT_FALSE(printer.heard({CPSUICB_REASON_SEL_CHANGED, Fixture::Copies, 3}));
}

TEST(OptionPage, ShowsHelpAboutWhatIsMeant) {
    Fixture printer;
    printer.items[Fixture::Size].HelpIndex = 11;
    printer.items[Fixture::Media].HelpIndex = 12;
    printer.helpFile = text(u"C:\\office.chm");
    printer.items[Fixture::Sides].HelpIndex = 0xFFFFFFFF;
    const std::size_t before = helpRequests().size();
    printer.run([&](HWND sheet, HWND page) {
        press(VK_F1);
        EXPECT_TRUE(pick(page, u"Media", MouseButton::Right));
        EXPECT_TRUE(pick(page, u"Two-sided", MouseButton::Right));  // there is none
        EXPECT_TRUE(click(sheet, IDCANCEL));
    });
    const auto asked = helpRequests();
    ASSERT_EQ(asked.size(), before + 2);
    EXPECT_EQ(asked[before].data, 11U);
    EXPECT_EQ(asked[before + 1].data, 12U);
    EXPECT_EQ(asked[before + 1].file, u"C:\\office.chm");
}

TEST(OptionPage, UndoPutsItemsBackAndSaysSo) {
    Fixture printer;
    const DWORD result = printer.run([&](HWND sheet, HWND page) {
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(page, kUndo)));
        EXPECT_TRUE(chooseEntry(page, kValue, u"Legal"));
        EXPECT_TRUE(IsWindowEnabled(GetDlgItem(sheet, 0x3021)));
        printer.items[Fixture::Media].Flags |= OPTIF_DISABLED;  // as a rule would that goes with it
        EXPECT_TRUE(click(page, kUndo));
        EXPECT_EQ(GetFocus(), GetDlgItem(page, kTree)) << "the button is out of use";
        EXPECT_FALSE(printer.items[Fixture::Media].Flags & OPTIF_DISABLED);
        EXPECT_EQ(selected(page).text, u"Paper size: A4");
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(sheet, 0x3021)));
        EXPECT_TRUE(click(sheet, IDCANCEL));
    });
    EXPECT_EQ(result, static_cast<DWORD>(CPSUI_CANCEL));
    EXPECT_TRUE(printer.heard({CPSUICB_REASON_ITEMS_REVERTED, Fixture::Size, 0}));
    EXPECT_EQ(std::count(printer.reasons.begin(), printer.reasons.end(), PROPSHEETUI_REASON_SET_RESULT), 0);
}

TEST(OptionPage, ReadsFromTheRightWhereTheLanguageDoes) {
    platform::SystemSettings system = platform::systemSettings();
    system.userInterfaceLanguage = 0x0401;
    platform::useSystem(system);
    Fixture printer;
    printer.run([&](HWND sheet, HWND page) {
        EXPECT_TRUE(pick(page, u"Copies"));
        EXPECT_TRUE(click(page, kExtCheck));
        EXPECT_EQ(selected(page).text, u"Copies: 1, collated");
        platform::testing::keepPicture(sheet, "options_rtl");
        RECT ok{}, cancel{};
        GetWindowRect(GetDlgItem(sheet, IDOK), &ok);
        GetWindowRect(GetDlgItem(sheet, IDCANCEL), &cancel);
        EXPECT_GT(ok.left, cancel.left);
        EXPECT_TRUE(click(sheet, IDCANCEL));
    });
    platform::useSystem({});
}

}  // namespace
