// The installed sample printers, each with an open tree of options.
#pragma once

#include <gmock/gmock.h>

#include <memory>

#include "kernel/machine.h"
#include "owned.h"
#include "printer_data.h"
#include "settings/private_sections.h"
#include "testing/core.h"
#include "testing/installed_machine.h"

namespace exchange_tests {

// Gives the exchange tests their common ground: names of sample printers with their description
// files, and a fixture that opens one of them. SetUp puts the test platform's installed machine in
// place. A test then calls open(), and only after that can it use block(), settings() and
// chosen(), which go through the options made there.
struct SamplePrinter {
    const char* description;
    const WCHAR* name;
};
inline constexpr SamplePrinter kOffice = {"office_pcl.gpd", u"Quorvane Officeline C640"};
inline constexpr SamplePrinter kOfficePostScript = {"office_ps.gpd", u"Quorvane Officeline C640 PS"};
inline constexpr SamplePrinter kPhoto = {"photo.gpd", u"Quorvane Lumina P220"};
inline constexpr SamplePrinter kInk = {"studio.gpd", u"Quorvane Inkline J350"};
inline constexpr SamplePrinter kWide = {"wide.gpd", u"Quorvane Breadth 1100"};
inline constexpr SamplePrinter kWidePostScript = {"wide_ps.gpd", u"Quorvane Breadth 1100 PS"};

class ExchangeTest : public testing::Test {
protected:
    void SetUp() override { platform::testing::useInstalledMachine(); }
    void TearDown() override {
        // The options hold a block that refers to the printer handle, so they go first. The handle
        // follows while its machine is still there.
        options.reset();
        printer.reset();
        platform::useMachineFolder({});
    }

    void open(const SamplePrinter& sample, DWORD sheet = OEMCUIP_DOCPROP) {
        printer = Printer(sample.name, PRINTER_ALL_ACCESS);
        ASSERT_TRUE(printer);
        options =
            std::make_unique<platform::PrinterOptions>(platform::samplePrinter(sample.description), sheet);
        name = sample.name;
        // The block only borrows these two: printer keeps owning the handle and name the text, so
        // neither may change while the options are in use.
        block().hPrinter = printer.get();
        block().pPrinterName = name.data();
        setAllDefaults(settings(), block().pPublicDM);
    }
    OEMCUIPPARAM& block() { return *options->block(); }
    PrivateDevmode& settings() { return *static_cast<PrivateDevmode*>(block().pOEMDM); }
    std::string chosen(std::string_view feature) { return options->chosen(feature); }

    std::u16string name;
    Printer printer;
    std::unique_ptr<platform::PrinterOptions> options;
};

}  // namespace exchange_tests
