/*
 * Opens a sample printer's properties, turns to one page by its title, reads the page's texts and
 * lists or keeps its picture, and closes the sheet with OK. What is to happen in the dialog is
 * handed over before the dialog is opened, because the call that opens it comes back after it was
 * closed. The printer is opened with full access in the set-up, since one test also writes the
 * values that the page then shows.
 */
#include <gmock/gmock.h>
#include <prsht.h>

#include "device/answer_cache.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "owned.h"
#include "printer_data.h"
#include "resources/about_page.h"
#include "testing/installed_machine.h"
#include "testing/option_page.h"
#include "testing/system.h"
#include "testing/windows.h"

using platform::testing::textOf;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {
class AboutPageTest : public testing::Test {
protected:
    void SetUp() override {
        platform::testing::useInstalledMachine();
        // The name is looked up on the installed machine, so the machine has to be in place first.
        // Without a printer the test itself isn't run.
        printer = Printer(name.c_str(), PRINTER_ALL_ACCESS);
        ASSERT_TRUE(printer);
    }
    void TearDown() override { platform::useMachineFolder({}); }

    /// Opens the printer's properties on the page.
    void show(const WCHAR* title, const std::function<void(HWND page)>& act) {
        // The sheet is recognised by the printer's name in its title.
        platform::testing::whenDialogOpens(
            [&](HWND window) { return textOf(window).find(name) != std::u16string::npos; },
            [&](HWND sheet) {
                const HWND page = platform::testing::showPage(sheet, title);
                ASSERT_TRUE(page);
                act(page);
                EXPECT_TRUE(platform::testing::click(sheet, IDOK));
            });
        EXPECT_TRUE(PrinterProperties(GetDesktopWindow(), printer.get()));
    }
    static std::vector<std::string> lines(HWND page, int list) {
        std::vector<std::string> result;
        const HWND box = GetDlgItem(page, list);
        const auto count = static_cast<WPARAM>(SendMessageW(box, LB_GETCOUNT, 0, 0));
        for (WPARAM i = 0; i < count; ++i) {
            WCHAR line[256] = {};
            SendMessageW(box, LB_GETTEXT, i, reinterpret_cast<LPARAM>(line));
            result.push_back(platform::toUtf8(line));
        }
        return result;
    }

    std::u16string name = u"Quorvane Officeline C640";
    Printer printer;
};

TEST_F(AboutPageTest, TellsTheDriversFilesAndHowThePrinterWasConfigured) {
    AnswerCache(printer.get()).remove(u"EACStatus");
    // Month and day are stored with leading zeros and a time; the page shows this one as 3/7/2007,
    // twice.
    writePrinterText(printer.get(), nullptr, u"InstallDate", u"03/07/2007:12:30:00");
    writePrinterNumber(printer.get(), nullptr, u"KFGStatus", 3);
    writePrinterNumber(printer.get(), nullptr, u"PrnPropChng", 1);
    show(u"About", [](HWND page) {
        EXPECT_THAT(platform::toUtf8(textOf(page, IDS_PRINTER_NAME)), HasSubstr("  (17.18."));
        EXPECT_THAT(lines(page, IDC_LB_FILELIST), testing::Contains(HasSubstr("BRENZAT.DLL \t\t17.18.0.0")));
        EXPECT_THAT(lines(page, IDC_LB_NOTIFICATION),
                    ElementsAre("Administrator Preferences 3/7/2007", "Last configured 3/7/2007",
                                "Administrator-Configured"));
        platform::testing::keepPicture(GetParent(page), "about");
    });
}

TEST_F(AboutPageTest, SpeaksHebrewFromRightToLeft) {
    // 0x040D is Hebrew. Titles follow the language, so the page has to be asked for by its Hebrew
    // one.
    platform::useSystem({.userInterfaceLanguage = 0x040D});
    show(u"אודות", [](HWND page) { platform::testing::keepPicture(GetParent(page), "about_rtl"); });
}
}  // namespace
