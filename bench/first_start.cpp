// The first start of the program, which sets up all sample printers. Their drivers have each printer's sheets
// confirmed: the second figure is that alone.
#include <benchmark/benchmark.h>
#include <winspool.h>

#include <filesystem>

#include "kernel/machine.h"
#include "spooler/install.h"
#include "spooler/printers.h"

namespace {

void useEmptyMachine() {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "printdesk-first-start";
    platform::useMachineFolder({});
    std::filesystem::remove_all(folder);
    platform::useMachineFolder(folder);
}

void firstStart(benchmark::State& state) {
    for (auto _ : state) {
        useEmptyMachine();
        platform::spooler::ensureInstalled();
    }
}
BENCHMARK(firstStart)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

void confirmAllSheets(benchmark::State& state) {
    useEmptyMachine();
    platform::spooler::ensureInstalled();
    for (auto _ : state) {
        for (std::u16string name : platform::spooler::printerNames()) {
            HANDLE printer = nullptr;
            OpenPrinterW(name.data(), &printer, nullptr);
            PrinterProperties(nullptr, printer);
            DocumentPropertiesW(nullptr, printer, name.data(), nullptr, nullptr, DM_IN_PROMPT);
            ClosePrinter(printer);
        }
    }
}
BENCHMARK(confirmAllSheets)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

}  // namespace
