// Files by language, the maker's help program, and the maker's other libraries.
#include "components/resource_files.h"

#include <fstream>

#include "components/component_library.h"
#include "components/product_help.h"
#include "entry/trace_timer.h"
#include "platform/shell/packing/cabinet_writer.h"
#include "registry_value.h"
#include "settings/user_store.h"
#include "string_table.h"
#include "testing/core.h"
#include "tests/oemui/ui/entry/plugin.h"

using namespace frame_tests;
using testing::ElementsAre;

namespace {
// The xx gives way to the language's code and the underscores around it go, as does a later part
// such as "_more". A name without xx stays as it is. 0x0404 and 0x0804 differ in the sublanguage
// alone and still get HT and HC, and a language without a code of its own gets EN.
TEST(ResourceNames, ATemplateTakesTheLanguagesCode) {
    constexpr struct {
        const WCHAR* pattern;
        LANGID language;
        const WCHAR* name;
    } kCases[] = {{u"zv_xx_doc.dat", 0x0407, u"zvDEdoc.dat"},
                  {u"zv__xx_doc.dat_more", 0x0404, u"zvHTdoc.dat"},
                  {u"zv_xx", 0x0804, u"zvHC"},
                  {u"zv", 0x0416, u"zv"},
                  {u"zv_xx_.dat", 0x0416, u"zvPT.dat"},
                  {u"zv_xx_.dat", 0x0439, u"zvEN.dat"}};
    for (const auto& one : kCases) EXPECT_EQ(nameFromTemplate(one.pattern, one.language), one.name);
}

/// A driver whose files lie in a folder of the test.
class DriverFiles : public Plugin {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        std::filesystem::create_directories(platform::hostPath(folder));
        // The folder for temporary files must exist before anything can be taken out of the
        // cabinet into it.
        std::filesystem::create_directories(platform::hostPath(*temporaryPath(u"x")).parent_path());
        platform::addPrinter({.printer = {.name = name, .port = u"LPT1:"},
                              .driver = {.name = u"Test driver",
                                         .driverFile = folder + u"core.dll",
                                         .dependentFiles = {folder + u"tamsel.DLL"}}});
        PRINTER_DEFAULTSW everything{nullptr, nullptr, PRINTER_ALL_ACCESS};
        ASSERT_TRUE(OpenPrinterW(name.data(), &printer, &everything));
    }
    // Writes the cabinet anew and sets its time back by age; a negative age puts it in the future.
    // The stream is closed at the end of its statement, so the writing can't undo the time that is
    // set after it.
    void pack(const std::vector<platform::packing::Member>& files, std::chrono::hours age = {}) {
        const auto path = platform::hostPath(folder + u"data.cab");
        std::ofstream(path, std::ios::binary) << platform::packing::cabinet(files, false);
        std::filesystem::last_write_time(path, std::filesystem::file_time_type::clock::now() - age);
    }
    std::string extracted() {
        const auto path = extractResourceFile(printer, u"data.cab", u"zv_xx_doc.dat");
        // Keeps a file that wasn't found apart from an empty one.
        if (!path) return "(none)";
        std::ifstream in(platform::hostPath(*path), std::ios::binary);
        return {std::istreambuf_iterator<char>(in), {}};
    }
    const std::u16string folder = u"C:\\drivers\\";
};

TEST_F(DriverFiles, TheUsersLanguageIsTakenOutOfTheCabinetAndRenewed) {
    EXPECT_EQ(extracted(), "(none)");
    setUiLanguage(0x0407);
    pack({{"zvENdoc.dat", "english"}}, std::chrono::hours(48));
    EXPECT_EQ(extracted(), "english");
    pack({{"zvENdoc.dat", "english"}, {"ZVDEDOC.DAT", "deutsch"}}, std::chrono::hours(24));
    // The German file now exists and is taken instead of the English copy. Its name in capitals
    // shows that case doesn't matter.
    EXPECT_EQ(extracted(), "deutsch");
    pack({{"zvDEdoc.dat", "anderes"}}, std::chrono::hours(36));
    EXPECT_EQ(extracted(), "deutsch") << "the copy is newer";
    pack({{"zvDEdoc.dat", "neues"}});
    EXPECT_EQ(extracted(), "neues");
    // Lost from the cabinet, and the copy out of date: there is English.
    pack({{"zvENdoc.dat", "new english"}}, std::chrono::hours(-1));
    // A cabinet from an hour ahead is newer than both copies, so neither the old German nor the
    // old English one may be used again.
    EXPECT_EQ(extracted(), "new english");
    // The path leads back to the very same cabinet, but a name that leaves the driver's folder is
    // refused.
    EXPECT_FALSE(extractResourceFile(printer, u"..\\drivers\\data.cab", u"zv_xx_doc.dat"));
    // The language was set for the whole process and would carry over into later tests.
    resetUiLanguage();
}

TEST_F(DriverFiles, HelpFilesAreNamedAfterTheComponentAndLanguage) {
    platform::useSystem({.userInterfaceLanguage = 0x0407});
    // Made from the component's file tamsel.DLL: the fourth and fifth characters become the
    // language's code and the last two the new ending, so "tam", "DE", "l.D" and ".CHM".
    EXPECT_EQ(helpFilePath(printer, HelpFile::PopUps), temporaryPath(u"tamDEl.D.CHM::/zvhelp.txt"));
    EXPECT_EQ(helpFilePath(printer, HelpFile::Old), temporaryPath(u"tamDEl.D.HLP"));
}

TEST_F(DriverFiles, ComponentsAreLoadedWhenSomethingOfThemIsWanted) {
    // A lambda that is to become a plain function pointer can't capture, so the counter is static.
    // It is set to 0 for the case that the test runs more than once.
    static int calls;
    calls = 0;
    platform::addModule(folder + u"drumlet.dll", {{"Open", reinterpret_cast<void*>(+[] { ++calls; })}});
    platform::addModule(folder + u"ventrop.dll", {});
    {
        CComponentLibrary component(name.c_str(), "drumlet");
        // Making the object loads nothing; the first call of getProcAddress does.
        EXPECT_EQ(platform::moduleUse(u"drumlet.dll").loads, 0);
        component.getProcAddress("Open")();
        EXPECT_EQ(calls, 1);
        EXPECT_EQ(component.getProcAddress("Close"), nullptr);
        EXPECT_EQ(platform::moduleUse(u"ventrop.dll").references, 1);
        // The second request found no function, but it used the module that was already loaded.
        // ventrop.dll came along, and both go with the object.
        EXPECT_EQ(platform::moduleUse(u"drumlet.dll").loads, 1);
    }
    EXPECT_EQ(platform::moduleUse(u"drumlet.dll").references, 0);
    EXPECT_EQ(platform::moduleUse(u"ventrop.dll").references, 0);
    EXPECT_EQ(CComponentLibrary(u"No such printer", "drumlet").getProcAddress("Open"), nullptr);
}

TEST_F(Plugin, ProductHelpStartsWhatIsRegistered) {
    auto options = platform::PrinterOptions::fromText(R"(
*ModelName: "Test"
*Feature: ZVDisplayPrintingHelp "Help" { *Option: RegPath "Printing Help" *Option: PaperQualityHelp "x" }
)");
    OEMCUIPPARAM* const core = options.block();
    core->hPrinter = printer;
    EXPECT_FALSE(productHelpCommand(core, kPaperQualityHelp));
    std::u16string command = u"C:\\help.exe /page 7";
    // The key is made of the option's RegPath and the printer's name. The size is in bytes and
    // includes the terminator: 19 characters give 40.
    const auto store = [&] {
        writeRegistryValueFlushed(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Quorvane\\Printing Help\\Test printer",
                                  u"ProductHelp", REG_SZ, command.c_str(),
                                  static_cast<DWORD>((command.size() + 1) * 2));
    };
    store();
    EXPECT_TRUE(productHelpCommand(core, kPaperQualityHelp));
    // The command is registered, but the model names no option for this help.
    EXPECT_FALSE(productHelpCommand(core, kDocumentHelp));
    platform::playProcesses([](const auto&) { return 0; });
    EXPECT_TRUE(startProductHelp(core, kPaperQualityHelp));
    // With MAX_PATH characters there is no place left for the terminator in a buffer of that size.
    command.resize(MAX_PATH, u'x');
    store();
    EXPECT_FALSE(startProductHelp(core, kPaperQualityHelp)) << "would be cut";
    // The refused command started nothing, so the first is still alone.
    ASSERT_EQ(platform::startedProcesses().size(), 1u);
    EXPECT_EQ(platform::startedProcesses()[0].commandLine, u"C:\\help.exe /page 7");
}

TEST_F(Plugin, WorkIsTimedForTheDebugger) {
    // The clock moves when it is told to, which makes the time in the text exact.
    platform::useClock(platform::ClockMode::Held);
    const CQueryPerfTimer timer;
    platform::advanceClock(std::chrono::milliseconds(1250));
    timer.trace(u"Import");
    EXPECT_EQ(platform::debugTexts().back(), u"Import - QueryPerf Delta Time: = 1250.000 ms");
}
}  // namespace
