// A user-interface context over a printer's options, with the spooler's side of the printer beside it.
#pragma once

#include <gmock/gmock.h>

#include <memory>

#include "kernel/machine.h"
#include "printer_data.h"
#include "rules/ui_context.h"
#include "settings/private_sections.h"
#include "testing/core.h"
#include "testing/printers.h"
#include "testing/system.h"

namespace rules_tests {

// Every test has to call use, useSample or useText before it touches sheet, options or settings(),
// as SetUp opens the printer but leaves both pointers null. The printer's handle lasts for the
// whole test, so values written with writeNumber are still there after another sheet is opened.
class PrinterRules : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        platform::useClock(platform::ClockMode::Instant);
        platform::addPrinter({.capabilities = deviceLists()});
        printer = Printer(u"Test printer", PRINTER_ALL_ACCESS);
    }
    void TearDown() override {
        sheet.reset();
        printer.reset();
        platform::useMachineFolder({});
    }

    void use(platform::PrinterOptions opened) {
        options = std::make_unique<platform::PrinterOptions>(std::move(opened));
        sheet = std::make_unique<CZVUiContext>();
        sheet->core = options->block();
        sheet->core->hPrinter = printer.get();
        // The defaults are taken from the public DEVMODE, so the core has to be attached by now.
        // The spooling mode comes after them, or they could overwrite it.
        setAllDefaults(sheet->workingSettings, sheet->core->pPublicDM);
        sheet->workingSettings.spoolingMode = kAllLayoutFunctions;
    }
    // The parameter hides the member of the same name: it is the kind of sheet to open, not the
    // context.
    void useSample(std::string_view file, DWORD sheet = kDocumentSheet) {
        use(platform::PrinterOptions(platform::samplePrinter(file), sheet));
    }
    void useText(const std::string& description, DWORD sheet = kDocumentSheet) {
        use(platform::PrinterOptions::fromText("*ModelName: \"Test\"\n" + description, sheet));
    }
    /// "Duplex.Vertical", as a person would.
    void choose(std::initializer_list<std::string> choices) {
        // Choices are made in the order given, which matters where they conflict. A failed
        // assertion leaves this helper, not the test that called it.
        for (const std::string& choice : choices) {
            const std::size_t dot = choice.find('.');
            ASSERT_TRUE(options->choose(choice.substr(0, dot), choice.substr(dot + 1))) << choice;
        }
    }
    std::string chosen(std::string_view feature) { return options->chosen(feature); }
    PrivateDevmode& settings() { return sheet->workingSettings; }
    void writeNumber(const WCHAR* name, DWORD value) {
        ASSERT_TRUE(writePrinterNumber(printer.get(), nullptr, name, value));
    }
    std::vector<int> bytes(const WCHAR* name) {
        const auto value = readPrinterValue(printer.get(), nullptr, name);
        return value ? std::vector<int>(value->bytes.begin(), value->bytes.end()) : std::vector<int>();
    }

    /// What the device lists, in another order than the driver's options.
    static std::map<WORD, platform::Capability> deviceLists() {
        using platform::capability, platform::capabilityNames;
        // Entries at the same place belong together: the second paper is 43, the Japanese
        // Postcard, at 1000 by 1480 tenths of a millimetre. The 64 and 24 are the fixed widths of
        // a name in each list.
        return {{DC_PAPERS, capability<WORD>({256, 43, 9, 8})},
                {DC_PAPERNAMES, capabilityNames({u"Custom", u"Japanese Postcard", u"A4", u"A3"}, 64)},
                {DC_PAPERSIZE, capability<POINT>({{2100, 2970}, {1000, 1480}, {2100, 2970}, {2970, 4200}})},
                {DC_BINS, capability<WORD>({7, 257, 258})},
                {DC_BINNAMES, capabilityNames({u"Automatically Select", u"Tray 1", u"Tray 2"}, 24)},
                {DC_MEDIATYPES, capability<DWORD>({256, 1, 2})},
                {DC_MEDIATYPENAMES, capabilityNames({u"Unspecified", u"Plain", u"Transparency"}, 64)}};
    }
    PaperListCache lists() {
        // A sheet keeps only a pointer to its papers, so the caller has to hold the returned cache
        // for as long as the sheet uses it.
        PaperListCache cache;
        cache.read(u"Test printer", u"LPT1:", nullptr);
        return cache;
    }

    // Members go in reverse order: the sheet before the options whose block it points to, and the
    // printer's handle last.
    Printer printer;
    std::unique_ptr<platform::PrinterOptions> options;
    std::unique_ptr<CZVUiContext> sheet;
};

}  // namespace rules_tests
