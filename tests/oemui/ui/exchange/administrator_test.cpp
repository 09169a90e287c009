// The way of an administrator's configuration: from the driver's files to a new printer, into the preferences
// that people see, and back into the file.
#include <winddiui.h>
#include <fstream>

#include "../page_sheet.h"
#include "exchange/configuration_files.h"
#include "exchange/kfg_library.h"
#include "exchange_test.h"
#include "kernel/paths.h"
#include "kernel/text.h"
#include "resources/output_page.h"
#include "resources/paper_page.h"
#include "spooler/printers.h"
#include "testing/option_page.h"
#include "testing/system.h"
#include "testing/windows.h"

using namespace exchange_tests;
using namespace platform::testing;

namespace {
constexpr WCHAR kFile[] = u"C:\\WINDOWS\\system32\\spool\\drivers\\w32x86\\3\\company.cfg";
constexpr WCHAR kLibrary[] = u"C:\\WINDOWS\\system32\\spool\\drivers\\w32x86\\3\\drumlet.DLL";
constexpr WCHAR kTemplate[] = u"C:\\WINDOWS\\system32\\spool\\drivers\\w32x86\\3\\quorvane.exp";

struct Feature {
    const char *name, *option;
    bool isLocked = false;
};
constexpr Feature kDecided[] = {{"MediaType", "RECYCLED"},       {"Duplex", "TRUE", true},
                                {"DuplexEdge", "LongEdge"},      {"NUpChoice", "TwoUp"},
                                {"Stapling", "1left"},           {"OutputBin", "Stapler"},
                                {"PrintQuality", "Best"},        {"Thriftmode", "TRUE", true},
                                {"WMFirstPageOnly", "AllPages"}, {"Watermarks", "Draft"}};

/// Written as the maker's tools write it: everything that is known, and what the administrator decided.
void shipConfiguration() {
    std::ifstream known(platform::hostPath(kTemplate));
    std::string text{std::istreambuf_iterator<char>(known), {}};
    std::string decided =
        "<current><physical><feature><name>Memory</name><value>512</value></feature></physical><printing>";
    for (const Feature& feature : kDecided)
        decided += std::string(feature.isLocked ? "<feature Lock=\"True\">" : "<feature>") + "<name>" +
                   feature.name + "</name><value>" + feature.option + "</value></feature>";
    constexpr std::string_view kNothing = "<current/>";
    const std::size_t place = text.find(kNothing);
    ASSERT_NE(place, text.npos);
    std::ofstream(platform::hostPath(kFile))
        << text.replace(place, kNothing.size(), decided + "</printing></current>");
    auto driver = *platform::spooler::findDriver(platform::spooler::findPrinter(kOffice.name)->driver);
    driver.dependentFiles.push_back(kFile);
    platform::spooler::storeDriver(driver);
}

/// What the file says now.
std::map<std::string, std::string> exported() {
    const auto library = KfgLibrary::load(kLibrary, KfgLibrary::Functions::All);
    const KfgDocument document = KfgDocument::ofFile(*library, configurationFileOf(kOffice.name));
    std::map<std::string, std::string> options;
    (*library)->KFGSetContext(u"Printing");
    library->visit(u"Printing", library->features(), [&](const std::u16string& feature) {
        options[platform::toUtf8(feature)] = platform::toUtf8(
            library->value(feature).value_or(u"") + (library->isLocked(feature) ? u" locked" : u""));
    });
    return options;
}

struct Administrator : ExchangeTest {};

TEST_F(Administrator, DecidesOnceAndLocksForGood) {
    shipConfiguration();
    const auto shipped = [] {
        std::ifstream file(platform::hostPath(kFile));
        return std::string{std::istreambuf_iterator<char>(file), {}};
    };
    const std::string decided = shipped();
    std::u16string printerName = kOffice.name;
    ASSERT_TRUE(DrvPrinterEvent(printerName.data(), PRINTER_EVENT_INITIALIZE, PRINTER_EVENT_FLAG_NO_UI, 0));

    Preferences preferences(kOffice.name);
    const auto paperType = [](HWND paper) { return textOf(paper, IDC_CBO_MEDIA_TYPE_IS); };
    const auto tonerIsLocked = [](HWND paper) {
        const HWND saving = GetDlgItem(paper, IDC_CHK_THRIFTMODE);
        return !IsWindowEnabled(saving) && SendMessageW(saving, BM_GETCHECK, 0, 0) == BST_CHECKED;
    };
    preferences.show([&](HWND sheet, HWND) {
        EXPECT_EQ(textOf(showPage(sheet, u"Output"), IDC_CBO_STAPLE), u"One, left corner");
        const HWND paper = showPage(sheet, u"Paper/Quality");
        EXPECT_EQ(page_tests::chosen(paper, u"Print on both sides"), "Flip on long edge");
        EXPECT_EQ(page_tests::chosen(paper, u"Pages per sheet"), "2 pages");
        EXPECT_FALSE(page_tests::choose(paper, u"Print on both sides", u"Off"));
        EXPECT_EQ(paperType(paper), u"Recycled");
        EXPECT_EQ(textOf(paper, IDC_CBO_PRINT_QUALITY), u"Best");
        EXPECT_TRUE(tonerIsLocked(paper));
        EXPECT_TRUE(chooseEntry(paper, IDC_CBO_MEDIA_TYPE_IS, u"Plain"));
        EXPECT_TRUE(click(sheet, IDOK));
    });
    preferences.show([&](HWND sheet, HWND) {
        const HWND paper = showPage(sheet, u"Paper/Quality");
        EXPECT_EQ(paperType(paper), u"Plain") << "the user's own choice";
        EXPECT_TRUE(tonerIsLocked(paper));
        EXPECT_TRUE(chooseEntry(paper, IDC_CBO_MEDIA_TYPE_IS, u"Recycled"));
        // The printers folder keeps the configuration up to date.
        platform::useSystem({.processPath = u"C:\\WINDOWS\\explorer.exe"});
        EXPECT_TRUE(click(sheet, IDOK));
    });
    auto options = exported();
    for (const Feature& feature : kDecided)
        EXPECT_EQ(options[feature.name], std::string(feature.option) + (feature.isLocked ? " locked" : ""))
            << feature.name;
    EXPECT_EQ(shipped(), decided) << "the driver would look like a renewed one";
}

}  // namespace
