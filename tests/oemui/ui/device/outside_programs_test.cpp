/*
 * Plays the registry and the starting of processes, and checks the command lines with which the
 * toolbox and the colour utility are run. A test first writes where a program is installed, then
 * launches the toolbox or asks for the colour utility's line, and compares the text. The fixture
 * supplies the printer, the two launch options and a player that answers starts with 0. The tests
 * follow an order: what is expected before anything is installed has to be checked before the
 * first write.
 */
#include "device/outside_programs.h"

#include "device/colour_utility.h"
#include "device_printer.h"
#include "testing/windows.h"

using namespace device_tests;

namespace {
struct OutsidePrograms : DevicePrinter {
    void SetUp() override {
        DevicePrinter::SetUp();
        use(R"(*Feature: PSServicesOption "Services" { *PrinterWide: TRUE
                 *Option: LaunchToolBox "-status" *Option: LaunchPellanToolBox "Care" })");
        platform::playProcesses([](const auto&) { return 0; });
    }
    // A null name writes the key's default value, which is how the browser's name is set further
    // down.
    void write(HKEY root, const std::u16string& path, const WCHAR* name, const std::u16string& text) {
        RegistryKey key;
        ASSERT_EQ(RegCreateKeyExW(root, path.c_str(), 0, nullptr, 0, KEY_ALL_ACCESS, nullptr, key.receive(),
                                  nullptr),
                  ERROR_SUCCESS);
        // The size counts bytes and includes the closing null: "Opera" takes (5 + 1) * 2 = 12.
        RegSetValueExW(key.get(), name, 0, REG_SZ, reinterpret_cast<const BYTE*>(text.c_str()),
                       static_cast<DWORD>((text.size() + 1) * 2));
    }
    void setToolbox(const std::u16string& path) {
        write(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Quorvane\\ZVKR Printing System Config\\Test driver",
              u"ToolboxPath", path);
    }
    // Tells only the latest start. A launch that starts nothing leaves the earlier line in view,
    // so consecutive checks expect different lines.
    static std::u16string started() {
        const auto all = platform::startedProcesses();
        return all.empty() ? u"(nothing)" : all.back().commandLine;
    }
};

TEST_F(OutsidePrograms, TheToolboxLooksAfterThisPrinter) {
    EXPECT_FALSE(BLaunchToolbox(*context));
    EXPECT_EQ(started(), u"(nothing)");
    // A relative path without an extension is completed with the driver's directory and ".exe";
    // the full path below has its own ".EXE" and stays as it is.
    setToolbox(u"Toolbox\\tb");
    EXPECT_TRUE(BLaunchToolbox(*context));
    EXPECT_EQ(
        started(),
        u"\"C:\\WINDOWS\\system32\\spool\\drivers\\w32x86\\3\\Toolbox\\tb.exe\" \"Test printer\" -status");
    setToolbox(u"D:\\care.EXE");
    EXPECT_TRUE(BLaunchToolbox(*context));
    EXPECT_EQ(started(), u"\"D:\\care.EXE\" \"Test printer\" -status");

    // The Care program goes before the toolbox that is still registered. It is started without the
    // printer's name or "-status", and the result is FALSE although a process was started.
    write(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Quorvane\\ZV Printers\\Care", u"Executable", u"D:\\new care");
    EXPECT_FALSE(BLaunchToolbox(*context));
    EXPECT_EQ(started(), u"\"D:\\new care.exe\"");
}

TEST_F(OutsidePrograms, TheColourUtilityMakesPapersForThisPrinter) {
    const HANDLE printer = context->core->hPrinter;
    EXPECT_FALSE(addPaperCommandLine(printer)) << "it isn't installed";
    const auto install = [&](const std::u16string& program) {
        write(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Quorvane\\ZV Hestrel", u"RunCC", program);
    };
    // The space in the path shows why each part has quotes of its own.
    install(u"D:\\My colours\\cu.exe");
    EXPECT_EQ(addPaperCommandLine(printer),
              u"\"D:\\My colours\\cu.exe\" \"Test printer\" \"en-US\" \"add_paper\"");
    install(std::u16string(500, u'x'));
    EXPECT_FALSE(addPaperCommandLine(printer)) << "a line that is cut would mean something else";
}

TEST_F(OutsidePrograms, NeedABrowserThatTheyKnow) {
    setToolbox(u"D:\\care.exe");
    // The default value names the browser: "Strange" leads to a message and no start, while
    // "Opera" further down lets the same toolbox run.
    write(HKEY_CLASSES_ROOT, u"http\\shell\\open\\ddeexec\\Application", nullptr, u"Strange");
    platform::testing::answerMessageBoxes({IDOK});
    BLaunchToolbox(*context);
    EXPECT_EQ(started(), u"(nothing)");
    const auto boxes = platform::testing::takeMessageBoxes();
    ASSERT_EQ(boxes.size(), 1u);
    EXPECT_EQ(boxes[0].text, u"Unable to perform the operation");
    write(HKEY_CLASSES_ROOT, u"http\\shell\\open\\ddeexec\\Application", nullptr, u"Opera");
    BLaunchToolbox(*context);
    EXPECT_NE(started(), u"(nothing)");
}
}  // namespace
