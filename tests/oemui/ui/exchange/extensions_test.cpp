// The library that the office printers' installation attaches to the driver.
#include <shellapi.h>
#include <winddiui.h>
#include <algorithm>
#include <filesystem>
#include <fstream>

#include "exchange/convert_session.h"
#include "exchange/unattended_sheets.h"
#include "exchange_test.h"
#include "kernel/paths.h"
#include "registry_value.h"
#include "settings/user_store.h"
#include "spooler_query.h"
#include "testing/option_page.h"
#include "testing/windows.h"

using namespace exchange_tests;
using testing::HasSubstr;
using testing::Not;

namespace {
// Checks the library attached to the office printers by the trace it leaves, a text file in the
// folder for common application data. record() reads that file whole. Where a test asks what a
// single call added, it takes the text before and after and looks at the difference. The calls are
// a shown sheet, a sheet confirmed without a window, and printer events sent directly to the
// driver.
struct AttachedLibrary : ExchangeTest {
    static std::string record() {
        WCHAR folder[MAX_PATH] = {};
        SHGetFolderPathW(nullptr, CSIDL_COMMON_APPDATA, nullptr, 0, folder);
        std::ifstream file(platform::hostPath(std::u16string(folder) + u"\\Printer record.txt"));
        // A file that can't be opened gives an empty string, because the iterator then equals the
        // end at once.
        return {std::istreambuf_iterator<char>(file), {}};
    }
};

TEST_F(AttachedLibrary, HearsWhenPrintersAreSetUpAndLookedAt) {
    EXPECT_THAT(record(), HasSubstr("Quorvane Officeline C640: set up"));
    EXPECT_THAT(record(), Not(HasSubstr("Lumina"))) << "it is attached to the office printers alone";
    platform::testing::Preferences preferences(kOffice.name);
    // Cancelling is enough, since the line is due when the sheet opens and not when somebody
    // confirms it.
    preferences.show([](HWND sheet, HWND) { platform::testing::click(sheet, IDCANCEL); });
    EXPECT_THAT(record(), HasSubstr("Quorvane Officeline C640: preferences opened"));
}

TEST_F(AttachedLibrary, LiesInTheDriversFolderOrBelow) {
    const Printer opened(kOffice.name, PRINTER_ALL_ACCESS);
    const std::filesystem::path folder = platform::hostPath(driverFolder(opened.get()).value());
    std::filesystem::create_directories(folder / "more");
    for (const auto& place : {folder / "more", folder.parent_path()})
        std::filesystem::copy_file(std::filesystem::canonical(folder / "norrick.dll"), place / "norrick.dll");
    std::filesystem::remove(folder / "extensions.xml");
    // Of the three entries, the first leads to the parent folder and the third gets there by a
    // detour through "more". Only the second stays below the driver's folder, so the sheet must
    // add exactly one line.
    std::ofstream(folder / "extensions.xml") << R"(<extensions><events><event><name>DocPropSheetInit</name>
        <library><file>..\norrick.dll</file></library><library><file>more\norrick.dll</file></library>
        <library><file>more\..\..\norrick.dll</file></library></event></events></extensions>)";
    const std::string before = record();
    EXPECT_TRUE(confirmDocumentSheet(opened.get(), kOffice.name, nullptr).get());
    const std::string now = record().substr(before.size());
    EXPECT_EQ(std::ranges::count(now, '\n'), 1) << now;
}

TEST_F(AttachedLibrary, IsThereAtSetUpWhateverAProgramLeft) {
    // Both values are left in the session key beforehand. The library must hear of the event all
    // the same, and the first value must be gone afterwards.
    SessionKey::forProcess().write(u"DisableDPSExtension", 1);
    SessionKey::forProcess().write(kConverting, u"TRUE");
    const std::string before = record();
    std::u16string printerName = kOffice.name;
    DrvPrinterEvent(printerName.data(), PRINTER_EVENT_INITIALIZE, PRINTER_EVENT_FLAG_NO_UI, 0);
    EXPECT_THAT(record().substr(before.size()), HasSubstr("preferences opened"));
    EXPECT_FALSE(SessionKey::forProcess().read(u"DisableDPSExtension"));
}

TEST_F(AttachedLibrary, IsKnownToUsersWhoCantAskForIt) {
    // Without the old copy, a value found below can only come from the event.
    deleteRegistryTree(u"Software\\Quorvane\\DEMFileData");
    std::u16string printerName = kOffice.name;
    DrvPrinterEvent(printerName.data(), PRINTER_EVENT_ADD_CONNECTION, 0, 0);
    const auto copy = readRegistryValue(
        HKEY_CURRENT_USER, u"Software\\Quorvane\\DEMFileData\\Quorvane Officeline C640", u"DEMFile");
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->text(), u"extensions.xml");
}
}  // namespace
