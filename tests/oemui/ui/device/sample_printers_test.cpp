// "Update now" in the device settings of the sample printers, with the devices that come with them.
#include <gmock/gmock.h>

#include <fstream>

#include "device/new_printer.h"
#include "device/rolls.h"
#include "device/sheet_alerts.h"
#include "kernel/machine.h"
#include "owned.h"
#include "rules/description/feature_xml.h"
#include "rules/ui_context.h"
#include "spooler/install.h"
#include "standins/device/device_file.h"
#include "testing/core.h"
#include "testing/option_page.h"
#include "testing/system.h"
#include "testing/windows.h"

using platform::testing::chooseOption;
using platform::testing::optionLine;

namespace {
constexpr LANGID kGerman = 0x0407;

// Each test body finds the printers freshly installed. The machine folder is set with the same
// empty argument before the installation and again after the test, so what a test appends to the
// device files isn't meant for the next one.
struct SamplePrinters : testing::Test {
    void SetUp() override {
        platform::useMachineFolder({});
        platform::spooler::installPrinters();
    }
    void TearDown() override { platform::useMachineFolder({}); }

    // Appends to the device's file and never rewrites it, so a section can occur several times and
    // the tests count on the last one: roll 1 is switched off and on again this way. The line
    // break in front keeps the text apart from a last line without one. The stream is a temporary,
    // so the file is closed when the statement ends.
    static void change(const std::u16string& name, const std::string& device) {
        std::ofstream(platform::deviceFile(name), std::ios::app) << '\n' << device << '\n';
    }
    /// Opens the settings, updates them, and answers how the lines read then.
    static std::vector<std::u16string> update(const std::u16string& name,
                                              const std::vector<std::u16string>& lines) {
        std::vector<std::u16string> read;
        const Printer printer(name.c_str(), PRINTER_ALL_ACCESS);
        // Has to be registered before the call below, because PrinterProperties returns only when
        // the sheet is closed, and it is the click on OK in here that closes it.
        platform::testing::whenDialogOpens(name + u" Properties", [&](HWND sheet) {
            const HWND page = platform::testing::currentPage(sheet);
            EXPECT_TRUE(chooseOption(page, u"Automatic configuration", u"Update now"));
            // Updating is done at once and is not kept as a choice: the line reads Off again right
            // after it.
            EXPECT_EQ(optionLine(page, u"Automatic configuration"), u"Automatic configuration: Off");
            // Read while the sheet is still open and in the order asked for, so element 1 of the
            // result belongs to lines[1].
            for (const std::u16string& line : lines) read.push_back(optionLine(page, line));
            platform::testing::click(sheet, IDOK);
        });
        EXPECT_TRUE(PrinterProperties(GetDesktopWindow(), printer.get()));
        return read;
    }
};

TEST_F(SamplePrinters, AreFittedAsTheirDevicesSay) {
    const std::u16string office = u"Quorvane Officeline C640";
    const std::vector<std::u16string> lines = {
        u"Printer memory",   u"Additional trays", u"Unit for printing on both sides",
        u"Output accessory", u"Hole punch",       u"Cover inserter"};
    EXPECT_THAT(update(office, lines),
                testing::ElementsAre(u"Printer memory: 256 - 511 MB", u"Additional trays: Tray 3",
                                     u"Unit for printing on both sides: Installed",
                                     u"Output accessory: Multifunction finisher", u"Hole punch: 2 or 4 holes",
                                     u"Cover inserter: None"));
    change(office, "[tray 4]\ninstalled = yes");
    // Index 1 is "Additional trays". Tray 3 comes from the device's own file and tray 4 from the
    // text just appended.
    EXPECT_EQ(update(office, lines)[1], u"Additional trays: Trays 3 and 4");
    change(office, "[tray 3]\ninstalled = no");
    // The file still says that tray 4 is installed, but without tray 3 it doesn't count: the
    // answer is None.
    EXPECT_EQ(update(office, lines)[1], u"Additional trays: None");

    const std::u16string studio = u"Quorvane Inkline J350";
    EXPECT_THAT(update(studio, {u"Lower tray"}), testing::ElementsAre(u"Lower tray: Installed"));
    change(studio, "[tray 2]\ninstalled = no");
    EXPECT_THAT(update(studio, {u"Lower tray"}), testing::ElementsAre(u"Lower tray: Not installed"));
}

TEST_F(SamplePrinters, KnowTheirRolls) {
    const std::u16string wide = u"Quorvane Breadth 1100";
    EXPECT_THAT(update(wide, {u"Installed rolls", u"Width"}),
                testing::ElementsAre(u"Installed rolls: Two rolls", u"Width: 36 inches"));
    // This handle stays open until the end of the test. It serves the German sheet, the last
    // change of the settings and the reading of the stored roll.
    const Printer printer(wide.c_str(), PRINTER_ALL_ACCESS);
    platform::useSystem({.userInterfaceLanguage = kGerman});
    // Any dialog is accepted, because the sheet's title is not the English one that update() waits
    // for.
    platform::testing::whenDialogOpens([](HWND) { return true; },
                                       [](HWND sheet) {
                                           const HWND page = platform::testing::currentPage(sheet);
                                           // Nothing is updated here. The width stored by the
                                           // English sheet is merely shown in the other language,
                                           // as 36 Zoll.
                                           EXPECT_EQ(optionLine(page, u"Breite"), u"Breite: 36 Zoll");
                                           platform::testing::click(sheet, IDOK);
                                       });
    EXPECT_TRUE(PrinterProperties(GetDesktopWindow(), printer.get()));
    // Back to the usual language before update() is used again, which looks for English titles and
    // lines.
    platform::useSystem({});
    // 1000 mm are about 39.4 inches, which is none of the widths on offer, so the line reads
    // Custom. With roll 2 gone, one roll remains.
    change(wide, "[roll 1]\nwidth = 1000 mm\n[roll 2]\ninstalled = no");
    EXPECT_THAT(update(wide, {u"Installed rolls", u"Width"}),
                testing::ElementsAre(u"Installed rolls: One roll", u"Width: Custom"));

    change(wide, "[roll 1]\ninstalled = no");
    EXPECT_THAT(update(wide, {u"Installed rolls"}), testing::ElementsAre(u"Installed rolls: None"));
    // Roll 1 is put back because the end of the test gives it another paper and reads its name.
    change(wide, "[roll 1]\ninstalled = yes");
    for (const WCHAR* const name : {u"Quorvane Breadth 700", u"Quorvane Breadth 600 Proof"}) {
        const std::u16string line = u"Paper is taken from";
        EXPECT_THAT(update(name, {line}), testing::ElementsAre(line + u": A roll and single sheets"));
        // On these two printers the roll is the device's second source, so switching off [roll 2]
        // leaves the single sheets.
        change(name, "[roll 2]\ninstalled = no");
        EXPECT_THAT(update(name, {line}), testing::ElementsAre(line + u": Single sheets"));
    }

    // From here on the printer is asked without "Update now". The choice is saved by OK before the
    // device changes, so the new paper can't have been read by this sheet.
    platform::testing::whenDialogOpens(wide + u" Properties", [&](HWND sheet) {
        EXPECT_TRUE(
            chooseOption(platform::testing::currentPage(sheet), u"Automatic configuration", u"Each time"));
        platform::testing::click(sheet, IDOK);
    });
    EXPECT_TRUE(PrinterProperties(GetDesktopWindow(), printer.get()));
    change(wide, "[roll 1]\nmedia = Old maps");
    // Showing the preferences is enough to fetch the new paper. They are left by Cancel, so the
    // stored name doesn't depend on OK.
    platform::testing::Preferences(wide).show(
        [](HWND sheet, HWND) { platform::testing::click(sheet, IDCANCEL); });
    // The device says "Old maps" and the stored name has the maker's name in front of it.
    EXPECT_EQ(readRollValue(printer.get(), u"Roll1", RollValue::Name), u"Quorvane Old maps");
}

/// The lines that the printer's pages would show.
std::vector<std::u16string> alertsOf(const std::u16string& name, const char* options,
                                     const WCHAR* description) {
    const Printer printer(name.c_str(), PRINTER_ALL_ACCESS);
    EXPECT_EQ(queryNewPrinter(printer.get(), nullptr),
              NewPrinterAnswer::Answered);  // leaves the server there
    platform::PrinterOptions opened(platform::samplePrinter(options));
    // The options come from a file and know no printer, so the opened one is put into their block
    // before anything is asked through the sheet.
    opened.block()->hPrinter = printer.get();
    CZVFeatureXml xml;
    EXPECT_TRUE(
        xml.open(
            (std::u16string(u"C:\\WINDOWS\\system32\\spool\\drivers\\w32x86\\3\\") + description).c_str()) &&
        xml.load());
    CZVUiContext sheet;
    // The sheet only points to the options and the description, so both are declared before it and
    // outlive it.
    sheet.core = opened.block();
    sheet.description = &xml;
    DeviceAlertSet alerts;
    EXPECT_TRUE(sheet.options().option(Feature::Alerts) && alerts.load(xml.document()));
    // The paper is A0 in tenths of a millimetre: 841 by 1189 mm. It fits the 36-inch roll of the
    // wide printer, which is 914.4 mm across.
    AlertQuery query{.printerName = name, .paper = {8410, 11890}};
    alerts.evaluate(query);
    std::vector<std::u16string> lines;
    for (const AlertResult& result : query.results) lines.push_back(lineOf(result, sheet));
    return lines;
}

TEST_F(SamplePrinters, TellWhatIsWrong) {
    const std::u16string office = u"Quorvane Officeline C640", wide = u"Quorvane Breadth 1100";
    // The unchanged device gives no lines, so those expected further down come from the appended
    // text alone.
    EXPECT_THAT(alertsOf(office, "office_pcl.gpd", u"office_pcl.xml"), testing::ElementsAre());
    change(office, "[tray 1]\nlevel = empty\n[tray 3]\nlevel = empty\n[toner]\ncyan = low");
    // Trays 1 and 3 are empty and tray 2 is not, so the dash stands between two names and not for
    // a range. Empty paper and low toner make a line each.
    EXPECT_THAT(
        alertsOf(office, "office_pcl.gpd", u"office_pcl.xml"),
        testing::ElementsAre(u"There is no paper: Tray 1-Tray 3.", u"There is little toner left: Cyan."));
    EXPECT_THAT(alertsOf(wide, "wide.gpd", u"wide.xml"), testing::ElementsAre());
    change(wide, "[roll 1]\nlevel = empty\n[ink]\nyellow = empty");
    // The same A0 paper raised no alert before. With roll 1 empty a third line joins the two for
    // paper and ink, since the chosen size no longer fits what is loaded.
    EXPECT_THAT(alertsOf(wide, "wide.gpd", u"wide.xml"),
                testing::ElementsAre(
                    u"There is no paper: Roll 1.", u"There is no ink: Yellow.",
                    u"The paper you have chosen is larger than the one that is loaded in the printer."));
}
}  // namespace
