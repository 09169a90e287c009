// Which of the driver's own pages a sheet has, and where it opens.
#include "../page_sheet.h"

#include "child_area.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "owned.h"
#include "printer/printer_queries.h"
#include "printer_data.h"
#include "resources/colour_page.h"
#include "resources/group_controls.h"
#include "resources/page_controls.h"
#include "resources/paper_page.h"
#include "resources/shortcut_pages.h"
#include "settings/user_store.h"
#include "shell/help_note.h"
#include "spooler_query.h"
#include "testing/installed_machine.h"
#include "testing/option_page.h"
#include "testing/shell.h"
#include "testing/system.h"
#include "testing/windows.h"

using platform::testing::Preferences;
using platform::testing::showPage;

namespace {
using SheetPages = page_tests::PageTest;

/// On the page that was in front the last time, before any other is looked at.
void openWhereLeft(Preferences& preferences, const std::function<void(HWND sheet)>& act) {
    platform::testing::whenDialogOpens([](HWND) { return true; }, act);
    std::u16string name = preferences.name;
    DEVMODEW* const devmode = preferences.devmode.get();
    DocumentPropertiesW(GetDesktopWindow(), preferences.printer, name.data(), devmode, devmode,
                        DM_IN_BUFFER | DM_IN_PROMPT | DM_OUT_BUFFER);
}

TEST_F(SheetPages, TheServicesComeFromALibraryOfThePrinters) {
    Preferences preferences(u"Quorvane Officeline C640 PS");
    const Printer printer(preferences.name.c_str(), PRINTER_ALL_ACCESS);
    writePrinterText(printer.get(), nullptr, u"ZVEWSIPAddress", u"192.168.1.20,0");
    preferences.show([](HWND sheet, HWND) {
        const HWND page = showPage(sheet, u"Services");
        ASSERT_TRUE(page);
        EXPECT_TRUE(platform::testing::click(page, 1002));
        platform::testing::keepPicture(sheet, "services");
        EXPECT_TRUE(platform::testing::click(sheet, IDCANCEL));
    });
    writePrinterText(printer.get(), u"KFGDriverData\\Printing\\OptItems", u"ServicesTab", u"false");
    preferences.show([](HWND sheet, HWND) {
        EXPECT_FALSE(showPage(sheet, u"Services"));
        EXPECT_TRUE(platform::testing::click(sheet, IDCANCEL));
    });
}

TEST_F(SheetPages, PrinterServicesStartTheToolbox) {
    for (const WCHAR* const printer : {page_tests::kPhoto, page_tests::kWide, u"Quorvane Breadth 700"}) {
        SCOPED_TRACE(platform::toUtf8(printer));
        std::u16string started;
        platform::playProcesses([&](const platform::StartedProcess& process) {
            started = process.commandLine;
            return 0;
        });
        page_tests::PageSheet(printer).use(u"Color", [](HWND page) {
            EXPECT_TRUE(platform::testing::click(page, IDC_BTN_PRINTER_SERVICES));
        });
        EXPECT_NE(started.find(u"pellan.exe"), started.npos);
        EXPECT_NE(started.find(printer), started.npos);
    }
}

/// The page that shows the way of the paper in words may never be looked at.
TEST_F(SheetPages, APictureThatTurnedThePageCanBeApplied) {
    for (const auto& [printer, title] :
         {std::pair{page_tests::kOffice, u"Effects"}, {page_tests::kInk, u"Effects"}}) {
        SCOPED_TRACE(platform::toUtf8(printer));
        page_tests::PageSheet preferences(printer);
        preferences.use(title, [](HWND) {});
        openWhereLeft(preferences, [](HWND sheet) {
            const HWND page = platform::testing::currentPage(sheet);
            const auto turn = [&] {
                return platform::testing::click(page, IDC_BTN_PREVIEW_PORT) ||
                       platform::testing::click(page, IDC_BTN_PREVIEW_LAND);
            };
            EXPECT_TRUE(turn() && page_tests::canApply(page));
            EXPECT_TRUE(turn() && !page_tests::canApply(page));
            EXPECT_TRUE(turn() && platform::testing::click(sheet, platform::testing::kApplyButton));
            EXPECT_FALSE(page_tests::canApply(page));
            EXPECT_TRUE(platform::testing::click(sheet, IDOK));
        });
        EXPECT_EQ(preferences.settings().orientation, DMORIENT_LANDSCAPE);
    }
}

/// What the frame or the page's own code answers for.
bool isOfFrame(HWND control) {
    constexpr int kControls[] = {
        IDC_ZVLOGO_HOLDER,      IDC_BTN_HELP,        IDC_BTN_PREVIEW_LAND, IDC_BTN_PREVIEW_PORT,
        IDC_PREVIEW_DIMENSIONS, IDC_PREVIEW_DOCSIZE, IDC_STATIC_ALERTWND,  IDC_BUTTON_REFRESHALERTS};
    const int id = GetDlgCtrlID(control);
    const bool isPlace = id == IDC_DOCTYPE_HOLDER || (id >= IDC_DC_BMP_HOLDER1 && id <= IDC_DC_CTL_HOLDER10);
    return std::ranges::find(kControls, id) != std::end(kControls) || isPlace || id <= 0 ||
           id > 0x7000;  // a sign
}

TEST_F(SheetPages, EachControlHasARowAndArrowKeysStayWithinAChoice) {
    for (const WCHAR* const printer :
         {u"Quorvane Officeline C640", u"Quorvane Officeline C640 PS", u"Quorvane Lumina P220",
          u"Quorvane Breadth 1100", u"Quorvane Breadth 1100 PS", u"Quorvane Inkline J350"})
        Preferences(printer).show([&](HWND sheet, HWND) {
            for (WPARAM index = 0; SendMessageW(sheet, PSM_INDEXTOPAGE, index, 0); ++index) {
                SendMessageW(sheet, PSM_SETCURSEL, index, 0);
                const HWND page = platform::testing::currentPage(sheet);
                const Page* const object = page_tests::pageObject(page);
                if (!object) continue;
                SCOPED_TRACE(platform::toUtf8(printer) + ", page " + std::to_string(index));
                const auto rows = object->allRows();
                for (HWND control = GetWindow(page, GW_CHILD); control;
                     control = GetWindow(control, GW_HWNDNEXT)) {
                    const bool isButton = SendMessageW(control, WM_GETDLGCODE, 0, 0) & DLGC_BUTTON;
                    if (isButton && IsWindowVisible(control) && IsWindowEnabled(control))
                        EXPECT_NE(platform::testing::textOf(control), u"") << GetDlgCtrlID(control);
                    if (isOfFrame(control)) continue;
                    const int id = GetDlgCtrlID(control);
                    const auto row = std::ranges::find_if(rows, [=](const SettingRow& each) {
                        return each.control == id || each.label == id || each.partner == id;
                    });
                    const bool isRollText = id == IDC_STA_CURRENTLY_LOADED_INFO || id == IDC_STA_ROLL_INFO;
                    EXPECT_TRUE(row != rows.end() || isRollText) << "nobody answers for " << id;
                    const auto codeOf = [](HWND one) { return SendMessageW(one, WM_GETDLGCODE, 0, 0); };
                    const bool isRadio = codeOf(control) & DLGC_RADIOBUTTON;
                    const bool isAlone = row != rows.end() && row->control == id && !isRadio &&
                                         (row->kind == RowKind::Check || row->kind == RowKind::List);
                    if ((!isRadio && !isAlone) || !IsWindowVisible(control) || !IsWindowEnabled(control))
                        continue;
                    HWND next = control;  // by an arrow key
                    do next = GetNextDlgGroupItem(page, next, FALSE);
                    while (next != control && (codeOf(next) & DLGC_STATIC));
                    EXPECT_EQ(next == control, isAlone) << id << " leads to " << GetDlgCtrlID(next);
                }
            }
            EXPECT_TRUE(platform::testing::click(sheet, IDCANCEL));
        });
}

TEST_F(SheetPages, HelpSpeaksOfWhatTheControlDoesOnThisPrinter) {
    struct Case {
        const WCHAR *printer, *page;
        int control;
        DWORD topic;
    };
    for (const Case& test : {Case{page_tests::kOffice, u"Printing Shortcuts", IDC_TXT_FC_COPIES, 16026},
                             Case{page_tests::kOffice, u"Effects", IDC_CTL_HSCROLL, 15053},
                             Case{page_tests::kOffice, u"Finishing", IDC_CHK_DUPLEX, 15299},
                             Case{page_tests::kOfficePostScript, u"Finishing", IDC_CHK_DUPLEX, 15203},
                             Case{page_tests::kWidePostScript, u"Color", IDC_BTN_SAVE_PRESET, 15209},
                             Case{page_tests::kWide, u"Color", IDC_INPUT_COLORSPACE, 15729},
                             Case{u"Quorvane Breadth 700", u"Color", IDC_INPUT_COLORSPACE, 15740}})
        Preferences(test.printer).show([&](HWND sheet, HWND) {
            const HWND page = showPage(sheet, test.page);
            const auto place = childArea(page, GetDlgItem(page, test.control)).value_or(RECT{});
            EXPECT_TRUE(platform::testing::clickAt(page, place.left + 3, place.top + 3,
                                                   platform::testing::MouseButton::Right));
            const auto asked = platform::testing::helpRequests();
            ASSERT_FALSE(asked.empty()) << test.topic;
            EXPECT_EQ(asked.back().topics.at(0).second, test.topic);
            EXPECT_NE(platform::topicText(asked.back().file, test.topic), u"");
            EXPECT_TRUE(platform::testing::click(sheet, IDCANCEL));
        });
}

TEST_F(SheetPages, TheHelpButtonTellsOfThePageAndF1OfTheButton) {
    Preferences(page_tests::kOffice).show([](HWND sheet, HWND) {
        const HWND page = showPage(sheet, u"Finishing");
        const auto topic = [] {
            const auto asked = platform::testing::helpRequests();
            return asked.empty() ? 0 : asked.back().topics.at(0).second;
        };
        EXPECT_TRUE(platform::testing::click(page, IDC_BTN_HELP));
        EXPECT_EQ(topic(), 15243u);
        SetFocus(GetDlgItem(page, IDC_BTN_HELP));
        platform::testing::press(VK_F1);
        EXPECT_EQ(topic(), 15054u);
        EXPECT_TRUE(platform::testing::click(sheet, IDCANCEL));
    });
}

/// By the mark of one page of features, or by the number of its title.
TEST_F(SheetPages, ThePageOfFeaturesComesFirstAgainWhoeverRememberedIt) {
    for (const WCHAR* const printer : {page_tests::kWide, page_tests::kPhoto})
        for (const int mark : {-999, 5198}) {
            Preferences preferences(printer);
            auto& settings = const_cast<PrivateDevmode&>(*settingsBlockOf(preferences.devmode.get()));
            settings.firstUse = 1;
            settings.startPage = mark;
            openWhereLeft(preferences, [&](HWND sheet) {
                const Page* const first = page_tests::pageObject(platform::testing::currentPage(sheet));
                const bool isIt =
                    first && (first->kind == SheetPage::Features || first->kind == SheetPage::WideFeatures);
                EXPECT_TRUE(isIt) << platform::toUtf8(printer) << ", " << mark;
                EXPECT_TRUE(platform::testing::click(sheet, IDCANCEL));
            });
        }
}

TEST_F(SheetPages, OfferNoPreviewOfWhatGoesPastTheSpooler) {
    for (const WCHAR* const name : {page_tests::kPhoto, page_tests::kWide, u"Quorvane Breadth 600 Proof"}) {
        page_tests::PageSheet preferences(name);
        preferences.show([](HWND sheet, HWND tree) {  // the others have it on their pages
            platform::testing::chooseOption(tree, u"Show a preview", u"On");
            EXPECT_TRUE(platform::testing::click(sheet, IDOK));
        });
        const Printer printer(name, PRINTER_ALL_ACCESS);
        const auto direct = printerInfo<PRINTER_INFO_2W>(printer.get());
        direct->Attributes |= PRINTER_ATTRIBUTE_DIRECT;
        ASSERT_TRUE(SetPrinterW(printer.get(), 2, reinterpret_cast<BYTE*>(direct.get()), 0));
        preferences.show([&](HWND sheet, HWND tree) {
            EXPECT_EQ(platform::testing::optionLine(tree, u"Show a preview"), u"");
            for (WPARAM page = 0; SendMessageW(sheet, PSM_INDEXTOPAGE, page, 0); ++page) {
                SendMessageW(sheet, PSM_SETCURSEL, page, 0);
                EXPECT_FALSE(
                    page_tests::isShown(platform::testing::currentPage(sheet), IDC_CHK_SHOW_PREVIEW_FIN))
                    << platform::toUtf8(name) << ", page " << page;
            }
            EXPECT_TRUE(platform::testing::click(sheet, IDOK));
        });
        EXPECT_EQ(preferences.option("ZVPrintPreview"), "FALSE") << "nobody could take it back";
    }
}

TEST_F(SheetPages, AreGoneWithThePageOrderWhereTheDriverHidesItsSettings) {
    struct Case {
        const WCHAR *printer, *hidden, *feature, *option;
    };
    for (const Case& test :
         {Case{page_tests::kOffice, u"Page order", u"Resolution", u"300 dpi"},
          Case{u"Quorvane Breadth 600 Proof", u"Leave the paper uncut", u"Paper source", u"Roll"}}) {
        const auto key = driverRegistryPath(Printer(test.printer, PRINTER_ACCESS_USE).get());
        constexpr DWORD kOn = 1;
        ASSERT_TRUE(key && writeRegistryValueFlushed(HKEY_LOCAL_MACHINE, key->c_str(), u"HideNativeUI",
                                                     REG_DWORD, &kOn, sizeof kOn));
        Preferences(test.printer).show([&](HWND sheet, HWND tree) {
            EXPECT_FALSE(SendMessageW(sheet, PSM_INDEXTOPAGE, 1, 0));
            EXPECT_EQ(platform::testing::optionLine(tree, test.hidden), u"");
            EXPECT_TRUE(platform::testing::chooseOption(tree, test.feature, test.option));
            EXPECT_EQ(platform::testing::optionLine(tree, test.hidden), u"") << "after a choice";
            EXPECT_TRUE(platform::testing::click(sheet, IDCANCEL));
        });
    }
}

TEST_F(SheetPages, TheTreeIsExplainedInTheUsersLanguageToo) {
    platform::useSystem({.userInterfaceLanguage = 0x0407});
    Preferences(page_tests::kPhoto).show([](HWND sheet, HWND page) {
        EXPECT_TRUE(platform::testing::selectOption(page, u"Kleinste Ränder"));
        platform::testing::press(VK_F1);
        const auto asked = platform::testing::helpRequests();
        ASSERT_FALSE(asked.empty());
        const std::u16string text = platform::topicText(asked.back().file, 15318);
        EXPECT_EQ(asked.back().data, 15318U);
        EXPECT_NE(text.find(u"Ränder"), std::u16string::npos) << platform::toUtf8(text);
        EXPECT_TRUE(platform::testing::click(sheet, IDCANCEL));
    });
}

/// Beside grayscale, which photo paper limits.
TEST_F(SheetPages, SignsLeaveNoGapWhereTheyStand) {
    const auto topOfFirst = [](HWND page) {
        return childArea(page, GetDlgItem(page, IDC_CHK_GRAYSCALE)).value_or(RECT{}).top;
    };
    page_tests::PageSheet preferences(page_tests::kInk);
    LONG usual = 0;
    preferences.use(u"Color", [&](HWND page) { usual = topOfFirst(page); });
    preferences.use(u"Color", [](HWND page) {
        EXPECT_TRUE(page_tests::choose(page, u"Paper type", u"Premium photo paper"));
    });
    preferences.use(u"Color", [&](HWND page) { EXPECT_EQ(topOfFirst(page), usual); });
}

/// German titles make a wider sheet than the pages are made for.
TEST_F(SheetPages, FillTheSheetFromMarginToMargin) {
    for (const auto& [language, title] :
         {std::pair<LANGID, std::u16string_view>(0x0407, u"Papier/Qualität"), {0x040D, u"נייר/איכות"}}) {
        platform::useSystem({.userInterfaceLanguage = language});
        Preferences(u"Quorvane Inkline J350").show([title = title](HWND sheet, HWND) {
            const HWND page = showPage(sheet, title);
            RECT whole{};
            GetClientRect(page, &whole);
            std::vector<RECT> boxes;
            for (const int id : {IDC_GB_MEDIA_PAPER_OPTIONS, IDC_GB_PRINT_QUALITY})
                boxes.push_back(childArea(page, GetDlgItem(page, id)).value_or(RECT{}));
            std::ranges::sort(boxes, {}, &RECT::left);
            EXPECT_GT(boxes.front().left, 0);
            EXPECT_NEAR(boxes.front().left, whole.right - boxes.back().right, 1);
            // The picture's sheet has the shape of its button.
            const RECT picture = childArea(page, GetDlgItem(page, IDC_BTN_PREVIEW_PORT)).value_or(RECT{});
            RECT made{0, 0, 84, 85};
            MapDialogRect(page, &made);
            EXPECT_NEAR(picture.right - picture.left, made.right, 1);
            EXPECT_TRUE(platform::testing::click(sheet, IDCANCEL));
        });
    }
}
}  // namespace
