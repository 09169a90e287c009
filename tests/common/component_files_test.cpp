/*
 * Checks how the file names of a driver's components are found: an ini file among the driver's
 * dependent files may name them, and otherwise a built-in name applies. Each test installs a
 * printer with its own file list first, then asks for names through the opened printer handle.
 */
#include "component_files.h"

#include <gmock/gmock.h>

#include "kernel/machine.h"
#include "owned.h"
#include "testing/printers.h"

namespace {
class ComponentFiles : public testing::Test {
protected:
    void install(std::vector<std::u16string> dependentFiles) {
        platform::useMachineFolder({});
        platform::addPrinter({.driver = {.name = u"Driver",
                                         .driverFile = u"C:\\drv\\3\\core.dll",
                                         .dependentFiles = dependentFiles}});
        // CreateDirectoryW makes one level at a time, and the ini file can't be written until its
        // folder exists.
        CreateDirectoryW(u"C:\\drv", nullptr);
        CreateDirectoryW(u"C:\\drv\\3", nullptr);
        printer = Printer(u"Test printer", PRINTER_ACCESS_USE);
    }
    void TearDown() override {
        // The handle is closed while the machine it belongs to is still there.
        printer.reset();
        platform::useMachineFolder({});
    }
    void set(const WCHAR* key, const WCHAR* value) {
        ASSERT_TRUE(WritePrivateProfileStringW(u"ComponentFiles", key, value, u"C:\\drv\\3\\first.ini"));
    }
    Printer printer;
};

TEST_F(ComponentFiles, AreNamedByTheFirstIniFile) {
    install({u"C:\\drv\\3\\some.dll", u"C:\\drv\\3\\first.ini", u"C:\\drv\\3\\second.INI"});
    const std::u16string longest(28, u'n');
    struct Case {
        std::u16string value;
        std::u16string name;
    };
    // A name of 28 characters is the longest taken. One more, or a name that carries a folder or a
    // drive, gives way to the built-in name, which keeps the component in the driver's own folder.
    for (const Case& test : std::initializer_list<Case>{{u"other.dll", u"other.dll"},
                                                        {longest, longest},
                                                        {longest + u"n", u"tamsel.DLL"},  // may be cut
                                                        {u"..\\evil.dll", u"tamsel.DLL"},
                                                        {u"D:evil.dll", u"tamsel.DLL"}}) {
        set(u"Component_R_B", test.value.c_str());
        EXPECT_EQ(componentName(printer.get(), Component::Texts), test.name);
    }
    // No key was written for this component, so its usual name is joined to the folder of the
    // driver file.
    EXPECT_EQ(componentPath(printer.get(), Component::EventDialogs), u"C:\\drv\\3\\doravik.DLL");
}

TEST_F(ComponentFiles, HaveUsualNamesWithoutOne) {
    install({u"C:\\drv\\3\\some.dll"});
    WCHAR name[kComponentNameSize] = u"untouched";
    CDriverIniFile ini;
    EXPECT_FALSE(ini.BFindIniFile(printer.get()));
    EXPECT_FALSE(ini.BGetComponentFile(name, u"usual.dll", u"Component_R_A"));
    // A failed lookup leaves the buffer as it was and does not fill in the usual name.
    EXPECT_EQ(std::u16string(name), u"untouched");
    EXPECT_EQ(componentName(printer.get(), Component::Preview), u"calvane.DLL");
    EXPECT_EQ(componentPath(nullptr, Component::Preview), std::nullopt);
}
}  // namespace
