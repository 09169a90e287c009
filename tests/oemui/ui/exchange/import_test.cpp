// An administrator's configuration on its way to a new printer.
#include <fstream>

#include "exchange/configuration_import.h"
#include "exchange/printer_names.h"
#include "exchange/settings_source.h"
#include "exchange_test.h"
#include "kernel/paths.h"
#include "spooler/printers.h"
#include "spooler/user_settings.h"
#include "testing/system.h"

using namespace exchange_tests;
using testing::UnorderedElementsAre;

namespace {
// Follows an administrator's configuration from the driver's files into the printer's data, and on
// to the defaults that everybody starts with. ship() writes the file and enters it among the
// driver's dependent files, importConfiguration() takes it over, and text(), status() and
// lockedFeatures() read back what was stored. The last test needs no printer and checks how names
// are shortened for configurations.
constexpr WCHAR kFile[] = u"C:\\WINDOWS\\system32\\spool\\drivers\\w32x86\\3\\company.cfg";

struct ConfigurationImport : ExchangeTest {
    void SetUp() override {
        ExchangeTest::SetUp();
        open(kOffice);
    }
    /// Ships the configuration with the printer's driver.
    void ship(const char* features) {
        // The stream is a temporary, so the file is closed and complete before anybody reads it.
        std::ofstream(platform::hostPath(kFile))
            << "<configuration><current>" << features << "</current></configuration>";
        const auto found = platform::spooler::findPrinter(kOffice.name);
        auto driver = *platform::spooler::findDriver(found->driver);
        // This changes a copy of the driver's record, which counts only once storeDriver() has put
        // it back. A second call would list the file twice, so later configurations are written
        // straight to the file.
        driver.dependentFiles.push_back(kFile);
        platform::spooler::storeDriver(driver);
    }
    std::optional<std::u16string> text(const WCHAR* key, const WCHAR* value) {
        return readPrinterText(printer.get(), key, value);
    }
    // Without a stored value this is empty, which doesn't compare equal to a status of 0.
    std::optional<DWORD> status() { return readPrinterNumber(printer.get(), nullptr, u"KFGStatus"); }
};

TEST_F(ConfigurationImport, StoresValuesAndLocksAndLiftsOldOnes) {
    EXPECT_FALSE(importConfiguration(kOffice.name, false)) << "the driver brings none";
    EXPECT_EQ(status(), DWORD{0});
    // The configuration below mentions MediaType without a lock, so the import has to lift this
    // one.
    storeLock(printer.get(), kPrintingSection, u"MediaType", true);
    // Duplex is locked and contains DuplexEdge, which isn't: its value is stored, but no lock of
    // its own. OutputBin is locked without a value, so only the lock arrives.
    ship(R"(<printing>
              <feature Lock="True"><name>Duplex</name><value>TRUE</value>
                <feature><name>DuplexEdge</name><value>ShortEdge</value></feature></feature>
              <feature><name>MediaType</name><value>BOND</value></feature>
              <feature Lock="True"><name>OutputBin</name></feature>
            </printing>
            <physical><feature><name>Memory</name><value>512</value></feature></physical>)");
    EXPECT_TRUE(importConfiguration(kOffice.name, false));
    EXPECT_EQ(text(u"KFGDriverData\\Printing\\DevModeItems", u"DuplexEdge"), u"ShortEdge");
    EXPECT_EQ(text(u"KFGDriverData\\Printing\\OptItems", u"MediaType"), u"BOND");
    EXPECT_EQ(text(u"KFGDriverData\\Physical", u"Memory"), u"512");
    EXPECT_FALSE(text(u"KFGDriverData\\Printing\\OptItems", u"OutputBin"));
    EXPECT_THAT(lockedFeatures(printer.get(), kPrintingSection),
                UnorderedElementsAre(u"Duplex", u"OutputBin"));
    EXPECT_EQ(text(nullptr, u"KFGExist"), u"True");
    EXPECT_EQ(text(nullptr, u"Stale"), u"True");

    // What somebody locked by other means isn't the configuration's business.
    storeLock(printer.get(), kPrintingSection, u"Folding", true);
    // Duplex is no longer mentioned, so its lock from the first import goes. Folding was never
    // mentioned and keeps its lock, which means that the import has to tell its own locks from
    // others.
    std::ofstream(platform::hostPath(kFile)) << R"(<configuration><current><printing>
                <feature Lock="True"><name>OutputBin</name></feature>
              </printing></current></configuration>)";
    EXPECT_TRUE(importConfiguration(kOffice.name, true));
    EXPECT_THAT(lockedFeatures(printer.get(), kPrintingSection),
                UnorderedElementsAre(u"OutputBin", u"Folding"));
}

TEST_F(ConfigurationImport, SaysWhyThereIsNothing) {
    // A configuration without features gives status 1 and an unreadable one status 2. Both return
    // true, unlike a driver that brings no file, which gave false and status 0 above.
    ship("");
    EXPECT_TRUE(importConfiguration(kOffice.name, false));
    EXPECT_EQ(status(), DWORD{1});
    std::ofstream(platform::hostPath(kFile)) << "damaged";
    EXPECT_TRUE(importConfiguration(kOffice.name, true));
    EXPECT_EQ(status(), DWORD{2});
}

TEST_F(ConfigurationImport, EndsWithDefaultsForEverybody) {
    const auto devmode = [] { return platform::spooler::findPrinter(kOffice.name)->devmode; };
    const auto before = devmode();
    auto own = before;
    // One user has 7 copies of his own. The printer's defaults must still say 1 afterwards.
    reinterpret_cast<DEVMODEW*>(own.data())->dmCopies = 7;
    platform::spooler::keepUserDevmode(kOffice.name, own);
    ASSERT_TRUE(completeInstallation(kOffice.name));
    EXPECT_EQ(reinterpret_cast<const DEVMODEW*>(devmode().data())->dmCopies, 1);
    EXPECT_EQ(readPrinterNumber(printer.get(), nullptr, u"InstallationComplete"), DWORD{0});
    EXPECT_EQ(devmode().size(), before.size());
    EXPECT_FALSE(completeInstallation(u"No such printer"));
}

TEST(PrinterNames, AreThoseThatConfigurationsUse) {
    platform::useMachineFolder({});
    // The part from the comma on goes first, then the server, unless it is a cluster or no printer
    // follows it. So "\\server\Office,LocalOnly" becomes "Office", but "\\cluster\Office,x"
    // becomes "\\cluster\Office".
    constexpr const WCHAR* kNames[][2] = {{u"Office", u"Office"},
                                          {u"Office,x", u"Office"},
                                          {u"\\\\server\\Office", u"Office"},
                                          {u"\\\\server\\Office,LocalOnly", u"Office"},
                                          {u"\\\\server", u"\\\\server"},
                                          {u"\\\\cluster\\Office,x", u"\\\\cluster\\Office"}};
    // Knows its cluster only without the leading backslashes, so the caller has to take them off.
    // The result merely has to differ from null.
    const auto openCluster = [](const WCHAR* server) -> void* {
        return std::u16string_view(server) == u"cluster" ? const_cast<WCHAR*>(server) : nullptr;
    };
    const auto closeCluster = [](void*) -> BOOL { return TRUE; };
    platform::addModule(u"Clusapi.dll", {{"OpenCluster", reinterpret_cast<void*>(+openCluster)},
                                         {"CloseCluster", reinterpret_cast<void*>(+closeCluster)}});
    for (const auto& [name, wanted] : kNames) EXPECT_EQ(nameForConfigurations(name), wanted);
    EXPECT_FALSE(isClusterPrinter(u"cluster\\Office"));
    // Whoever loaded the module for a question must have released it again, also after the names
    // that are no cluster.
    EXPECT_EQ(platform::moduleUse(u"Clusapi.dll").references, 0);
    platform::useMachineFolder({});
}

}  // namespace
