// A machine with one printer whose description the test writes.
#pragma once

#include <gmock/gmock.h>
#include <winddiui.h>

#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "drivercore/devmode.h"
#include "kernel/machine.h"
#include "spooler/printers.h"
#include "testing/system.h"

namespace drivercore_tests {

// Tests address options by their place here, counted from 0, and not by Id: Film is place 1 of
// MediaType but has the Id 2. The first option of a feature is its default. Lengths are
// thousandths of a millimetre. One sheet test edits pieces of this text by searching for them, so
// their wording and spacing count too.
inline constexpr char kDescription[] = R"(
*ModelName: "Test"
*MaxCopies: 99
*Attribute: ZVPrinterClass "Office"
*Feature: PaperSize "Paper size" { *Role: PAPER_SIZE
  *Option: A4 "A4" { *Id: 9 *Size: 210000 297000 *Unprintable: 4000 4000 4000 4000 }
  *Option: A3 "A3" { *Id: 8 *Size: 297000 420000 }
  *Option: Custom "Custom" { *Id: 256 *Size: 100000 100000 *Smallest: 90000 90000 *Largest: 300000 900000 } }
*Feature: InputBin "Source" { *Role: PAPER_SOURCE *Option: Tray1 "Tray 1" { *Id: 257 } *Option: Tray2 "Tray 2" { *Id: 258 } }
*Feature: Orientation { *Role: ORIENTATION *Option: PORTRAIT { *Id: 1 } *Option: LANDSCAPE { *Id: 2 } }
*Feature: MediaType { *Role: MEDIA_TYPE *Option: Plain { *Id: 1 } *Option: Film { *Id: 2 } *Option: Label { *Id: 256 } }
*Feature: Duplex { *Role: DUPLEX *Option: None { *Id: 1 } *Option: Vertical { *Id: 2 } *Option: Horizontal { *Id: 3 } }
*Feature: Resolution { *Role: RESOLUTION *Option: 600dpi { *Dpi: 600 } *Option: 1200dpi { *Dpi: 1200 } }
*Feature: Staple { *Option: Off *Option: On }
*Feature: DuplexUnit { *PrinterWide: TRUE *Option: Installed *Option: Missing }
*InvalidCombination: (Duplex.!None, MediaType.Film)
*InvalidCombination: (Duplex.!None, DuplexUnit.Missing)
)";

class DriverCore : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        install(kDescription);
    }
    // The handle is closed while the machine it belongs to is still in place.
    void TearDown() override {
        if (handle) ClosePrinter(handle);
        platform::useMachineFolder({});
    }

    // Writes the files first and then registers the driver and the printer that refer to them. A
    // later call replaces the description under the same names and opens a new handle; whatever
    // was built with the old one must not be used any more. A library can be installed once per
    // test, since copy_file fails on an existing file.
    void install(const std::string& description, const std::string& library = {}) {
        const std::u16string folder = std::u16string(platform::spooler::kDriverDirectory) + u"\\3\\";
        const std::filesystem::path place = platform::hostPath(folder);
        std::filesystem::create_directories(place);
        std::ofstream(place / "test.gpd") << description;
        if (!library.empty())
            std::filesystem::copy_file(std::filesystem::path(TEST_LIBRARIES) / library, place / library);
        platform::spooler::storeDriver({.name = u"Test driver", .dataFile = folder + u"test.gpd"});
        platform::spooler::storePrinter({.name = name, .port = u"LPT1:", .driver = u"Test driver"});
        if (handle) ClosePrinter(handle);
        PRINTER_DEFAULTSW everything{nullptr, nullptr, PRINTER_ALL_ACCESS};
        ASSERT_TRUE(OpenPrinterW(name.data(), &handle, &everything));
    }

    /// What the driver makes of a DEVMODE; the defaults without one.
    platform::drivercore::DevmodeBlock settle(const DEVMODEW* in = nullptr) {
        DOCUMENTPROPERTYHEADER header{
            .cbSize = sizeof(header), .hPrinter = handle, .pszPrinterName = name.data()};
        // The first call has no output buffer and only learns the size needed, in cbOut. The
        // second fills a block of that size.
        EXPECT_GT(DrvDocumentPropertySheets(nullptr, reinterpret_cast<LPARAM>(&header)), 0);
        platform::drivercore::DevmodeBlock out(header.cbOut);
        header.pdmIn = const_cast<DEVMODEW*>(in);
        header.pdmOut = out.get();
        header.fMode = DM_OUT_BUFFER;
        EXPECT_GT(DrvDocumentPropertySheets(nullptr, reinterpret_cast<LPARAM>(&header)), 0);
        return out;
    }

    // Not const, because the Windows calls take a writable pointer to it.
    std::u16string name = u"Test printer";
    HANDLE handle = nullptr;
};

}  // namespace drivercore_tests
