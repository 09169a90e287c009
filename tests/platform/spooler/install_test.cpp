#include "spooler/install.h"
#include "spooler/driver_files.h"

#include <unistd.h>
#include <fstream>

#include "kernel/paths.h"
#include "support.h"
#include "testing/system.h"
#include "testing/users.h"

using namespace spooler_tests;
namespace fs = std::filesystem;
using platform::spooler::findPrinter;

namespace {

/// A driver disk of the test's own, with the real files on it.
class Installation : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        disk = platform::machineFolder() / "disk";
        fs::create_directories(disk);
        for (const auto& file : fs::directory_iterator(platform::driverDisk()))
            if (file.is_regular_file()) fs::copy_file(file, disk / file.path().filename());
        std::ofstream(disk / "doravik.dll") << "a library";
        setenv("PRINTDESK_DRIVERS", disk.c_str(), 1);
    }
    void TearDown() override {
        unsetenv("PRINTDESK_DRIVERS");
        platform::useMachineFolder({});
    }
    /// Files of the disk that the driver names and that weren't installed.
    std::vector<std::string> missing(LPCWSTR files) const {
        std::vector<std::string> names;
        for (; *files; files += std::u16string_view(files).size() + 1) {
            const std::string name = platform::toUtf8(platform::foldCase(platform::fileNameOf(files)));
            if (fs::exists(disk / name) && !fs::exists(platform::hostPath(files))) names.push_back(name);
        }
        return names;
    }
    fs::path disk;
};

TEST_F(Installation, MakesPrintersThatAnswer) {
    platform::spooler::ensureInstalled();
    const auto names = platform::spooler::printerNames();
    ASSERT_GE(names.size(), 4u);
    for (const auto& name : names) {
        SCOPED_TRACE(platform::toUtf8(name));
        const Handle printer(name);
        const auto driver = ask<DRIVER_INFO_3W>(
            [&](auto... rest) { return GetPrinterDriverW(printer, nullptr, 3, rest...); });
        ASSERT_NE(driver[0].pDependentFiles, nullptr);
        EXPECT_EQ(missing(driver[0].pDependentFiles), std::vector<std::string>());
        const auto two = ask<PRINTER_INFO_2W>([&](auto... rest) { return GetPrinterW(printer, 2, rest...); });
        EXPECT_EQ(two[0].Status, 0u);
        ASSERT_NE(two[0].pDevMode, nullptr);
        EXPECT_GT(two[0].pDevMode->dmDriverExtra, 0);
        const int papers = DeviceCapabilitiesW(name.c_str(), u"LPT1:", DC_PAPERS, nullptr, nullptr);
        ASSERT_GT(papers, 0);
        std::vector<WORD> numbers(static_cast<std::size_t>(papers));
        EXPECT_EQ(DeviceCapabilitiesW(name.c_str(), u"LPT1:", DC_PAPERS,
                                      reinterpret_cast<LPWSTR>(numbers.data()), nullptr),
                  papers);

        std::u16string text = name;
        const LONG size = DocumentPropertiesW(nullptr, printer, text.data(), nullptr, nullptr, 0);
        ASSERT_EQ(size, two[0].pDevMode->dmSize + two[0].pDevMode->dmDriverExtra);
        std::vector<BYTE> devmode(static_cast<std::size_t>(size));
        auto* const out = reinterpret_cast<PDEVMODEW>(devmode.data());
        EXPECT_EQ(DocumentPropertiesW(nullptr, printer, text.data(), out, nullptr, DM_OUT_BUFFER), 1);
        EXPECT_EQ(shown(out->dmDeviceName), platform::toUtf8(name).substr(0, CCHDEVICENAME - 1));
    }
    const auto installed = [](std::u16string_view name) {
        return platform::hostPath(platform::joinPath(platform::kDriverFolder, name));
    };
    EXPECT_TRUE(fs::equivalent(installed(u"pelmora.dll"), installed(u"doravik.dll")));

    HKEY utility = nullptr;  // a program that came along is where others look for it
    RegOpenKeyExW(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Quorvane\\ZV Hestrel", 0, KEY_READ, &utility);
    WCHAR program[MAX_PATH] = {};
    DWORD bytes = sizeof program;
    RegQueryValueExW(utility, u"RunCC", nullptr, nullptr, reinterpret_cast<BYTE*>(program), &bytes);
    RegCloseKey(utility);
    EXPECT_EQ(access(platform::hostPath(program).c_str(), X_OK), 0) << platform::toUtf8(program);
}

TEST_F(Installation, KeepsWhatAUserChose) {
    platform::spooler::installPrinters();
    std::u16string name = platform::spooler::printerNames().front();
    platform::testing::signIn(platform::testing::plainUser());
    const Handle printer(name);
    const LONG size = DocumentPropertiesW(nullptr, printer, name.data(), nullptr, nullptr, 0);
    ASSERT_GT(size, 0);
    std::vector<BYTE> buffer(static_cast<std::size_t>(size));
    auto* const devmode = reinterpret_cast<PDEVMODEW>(buffer.data());
    const auto preferences = [&](DWORD mode) {
        return DocumentPropertiesW(nullptr, printer, name.data(), devmode, devmode, mode);
    };
    ASSERT_EQ(preferences(DM_OUT_BUFFER), 1);
    ASSERT_EQ(devmode->dmOrientation, DMORIENT_PORTRAIT);
    devmode->dmOrientation = DMORIENT_LANDSCAPE;
    devmode->dmFields |= DM_ORIENTATION;
    // Nobody sits before this sheet: it confirms itself.
    EXPECT_EQ(preferences(DM_IN_BUFFER | DM_IN_PROMPT | DM_OUT_BUFFER | DM_OUT_DEFAULT), 1);
    EXPECT_EQ(devmode->dmOrientation, DMORIENT_LANDSCAPE);
    std::fill(buffer.begin(), buffer.end(), BYTE{0});
    EXPECT_EQ(preferences(DM_OUT_BUFFER), 1);
    EXPECT_EQ(devmode->dmOrientation, DMORIENT_LANDSCAPE);
    EXPECT_TRUE(PrinterProperties(nullptr, printer));

    platform::testing::signIn({});
    EXPECT_EQ(preferences(DM_OUT_BUFFER), 1);
    EXPECT_EQ(devmode->dmOrientation, DMORIENT_PORTRAIT);
}

TEST_F(Installation, FinishesWhatWasBrokenOffAndRenewsChangedFiles) {
    platform::spooler::installPrinters();
    const auto name = platform::spooler::printerNames().front();
    auto printer = *findPrinter(name);
    printer.status = PRINTER_STATUS_INITIALIZING;
    printer.comment = u"kept";
    platform::spooler::storePrinter(printer);
    const fs::path description = disk / "photo.xml";
    std::ofstream(description, std::ios::app) << "<!-- new -->";
    const fs::path copy = platform::hostPath(platform::joinPath(platform::kDriverFolder, u"photo.xml"));
    ASSERT_NE(fs::file_size(copy), fs::file_size(description));
    std::ofstream(copy.string() + ".new-1") << "half";

    platform::spooler::ensureInstalled();
    EXPECT_EQ(findPrinter(name)->status, 0u);
    EXPECT_EQ(findPrinter(name)->comment, u"kept");
    EXPECT_EQ(fs::file_size(copy), fs::file_size(description));
    for (const auto& file : fs::directory_iterator(copy.parent_path()))
        EXPECT_EQ(file.path().string().find(".new-"), std::string::npos);
}

TEST_F(Installation, ChangesNothingWhenTheDiskIsDamaged) {
    std::ofstream(disk / "office_ps.gpd") << "*Feature: X {";
    EXPECT_THROW(platform::spooler::installPrinters(), std::runtime_error);
    EXPECT_TRUE(platform::spooler::printerNames().empty());
    setenv("PRINTDESK_DRIVERS", (disk / "nothing here").c_str(), 1);
    EXPECT_THROW(platform::spooler::ensureInstalled(), std::runtime_error);
}

/// What the recording plug-in has heard of printers since the last call.
std::vector<std::string> events() {
    static std::size_t heard = 0;
    const auto texts = platform::debugTexts();
    std::vector<std::string> found;
    for (std::size_t i = std::min(heard, texts.size()); i < texts.size(); ++i)
        if (texts[i].starts_with(u"event ") || texts[i].starts_with(u"upgrade "))
            found.push_back(platform::toUtf8(texts[i]));
    heard = texts.size();
    return found;
}

TEST_F(Installation, TellsDriversWhatBecomesOfTheirPrinters) {
    disk = platform::machineFolder() / "small disk";
    fs::create_directories(disk);
    setenv("PRINTDESK_DRIVERS", disk.c_str(), 1);
    fs::copy_file(fs::path(TEST_LIBRARIES) / "recording_plugin.dll", disk / "recording_plugin.dll");
    std::ofstream(disk / "test.gpd") << R"(*ModelName: "Test"
*Plugin: "recording_plugin.dll"
*Feature: PaperSize { *Role: PAPER_SIZE *Option: A4 "A4" { *Id: 9 *Size: 210000 297000 } }
)";
    platform::spooler::ensureInstalled();
    EXPECT_THAT(events(), testing::ElementsAre("event 3 Test"));

    std::ofstream(disk / "test.gpd", std::ios::app) << "*MaxCopies: 5\n";
    platform::spooler::ensureInstalled();
    EXPECT_THAT(events(), testing::ElementsAre("upgrade Test to Test"));
    std::ofstream(disk / "test.gpd", std::ios::app) << "*% newer\n";
    platform::spooler::copyDriverFiles(disk);  // and then the program was killed
    for (int start = 0; start < 2; ++start) platform::spooler::ensureInstalled();
    EXPECT_THAT(events(), testing::ElementsAre("upgrade Test to Test"));

    EXPECT_FALSE(DeletePrinter(Handle(u"Test")));
    EXPECT_TRUE(DeletePrinter(Handle(u"Test", PRINTER_ALL_ACCESS)));
    EXPECT_THAT(events(), testing::ElementsAre("event 4 Test"));
    EXPECT_TRUE(platform::spooler::printerNames().empty());
}

}  // namespace
