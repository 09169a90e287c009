// Which of the driver's own pages a sheet has, and where it opens.
#include <gmock/gmock.h>
#include <prsht.h>

#include "kernel/machine.h"
#include "kernel/text.h"
#include "owned.h"
#include "printer_data.h"
#include "spooler/install.h"
#include "testing/option_page.h"
#include "testing/shell.h"
#include "testing/windows.h"

using platform::testing::Preferences;
using platform::testing::showPage;

namespace {
class SheetPages : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        platform::spooler::installPrinters();
    }
    void TearDown() override { platform::useMachineFolder({}); }
};

TEST_F(SheetPages, TheServicesComeFromALibraryOfThePrinters) {
    Preferences preferences(u"Quorvane Officeline C640 PS");
    const Printer printer(preferences.name.c_str(), PRINTER_ALL_ACCESS);
    writePrinterText(printer.get(), nullptr, u"ZVEWSIPAddress", u"192.168.1.20,0");
    preferences.show([](HWND sheet, HWND) {
        const HWND page = showPage(sheet, u"Services");
        ASSERT_TRUE(page);
        EXPECT_TRUE(platform::testing::click(page, 1002));
        if (const char* const folder = std::getenv("PICTURES"))
            platform::testing::savePicture(sheet, std::string(folder) + "/services.png");
        EXPECT_TRUE(platform::testing::click(sheet, IDCANCEL));
    });
    writePrinterText(printer.get(), u"KFGDriverData\\Printing\\OptItems", u"ServicesTab", u"false");
    preferences.show([](HWND sheet, HWND) {
        EXPECT_FALSE(showPage(sheet, u"Services"));
        EXPECT_TRUE(platform::testing::click(sheet, IDCANCEL));
    });
}
}  // namespace
