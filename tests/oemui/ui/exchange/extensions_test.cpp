// The library that the office printers' installation attaches to the driver.
#include <shellapi.h>
#include <winddiui.h>
#include <fstream>

#include "exchange_test.h"
#include "kernel/paths.h"
#include "registry_value.h"
#include "settings/user_store.h"
#include "testing/option_page.h"
#include "testing/windows.h"

using namespace exchange_tests;
using testing::HasSubstr;
using testing::Not;

namespace {
struct AttachedLibrary : ExchangeTest {
    static std::string record() {
        WCHAR folder[MAX_PATH] = {};
        SHGetFolderPathW(nullptr, CSIDL_COMMON_APPDATA, nullptr, 0, folder);
        std::ifstream file(platform::hostPath(std::u16string(folder) + u"\\Printer record.txt"));
        return {std::istreambuf_iterator<char>(file), {}};
    }
};

TEST_F(AttachedLibrary, HearsWhenPrintersAreSetUpAndLookedAt) {
    EXPECT_THAT(record(), HasSubstr("Quorvane Officeline C640: set up"));
    EXPECT_THAT(record(), Not(HasSubstr("Lumina"))) << "it is attached to the office printers alone";
    platform::testing::Preferences preferences(kOffice.name);
    preferences.show([](HWND sheet, HWND) { platform::testing::click(sheet, IDCANCEL); });
    EXPECT_THAT(record(), HasSubstr("Quorvane Officeline C640: preferences opened"));
}

TEST_F(AttachedLibrary, IsKnownToUsersWhoCantAskForIt) {
    deleteRegistryTree(u"Software\\Quorvane\\DEMFileData");
    std::u16string printerName = kOffice.name;
    DrvPrinterEvent(printerName.data(), PRINTER_EVENT_ADD_CONNECTION, 0, 0);
    const auto copy = readRegistryValue(
        HKEY_CURRENT_USER, u"Software\\Quorvane\\DEMFileData\\Quorvane Officeline C640", u"DEMFile");
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->text(), u"extensions.xml");
}
}  // namespace
