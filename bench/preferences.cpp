// The printing preferences with all rules behind them: until the sheet stands, and one choice in it.
#include <benchmark/benchmark.h>
#include <prsht.h>

#include "kernel/machine.h"
#include "spooler/install.h"
#include "testing/option_page.h"
#include "testing/windows.h"

using namespace platform::testing;

static void installSamples() {
    static const bool installed = [] {
        platform::useMachineFolder({});
        platform::spooler::installPrinters();
        return true;
    }();
    benchmark::DoNotOptimize(installed);
}

static void openPreferences(benchmark::State& state, const char16_t* printer) {
    installSamples();
    Preferences preferences(printer);
    for (auto _ : state)
        preferences.show([](HWND sheet, HWND) { SendMessageW(sheet, PSM_PRESSBUTTON, PSBTN_CANCEL, 0); });
}
BENCHMARK_CAPTURE(openPreferences, office, u"Quorvane Officeline C640")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(openPreferences, wide, u"Quorvane Breadth 1100")->Unit(benchmark::kMillisecond);

static void chooseInPreferences(benchmark::State& state) {
    installSamples();
    Preferences preferences(u"Quorvane Officeline C640");
    preferences.show([&](HWND sheet, HWND page) {
        bool coloured = true;
        for (auto _ : state) {
            coloured = !coloured;
            chooseOption(page, u"Colour:", coloured ? u"Colour" : u"Black and white");
        }
        SendMessageW(sheet, PSM_PRESSBUTTON, PSBTN_CANCEL, 0);
    });
}
BENCHMARK(chooseInPreferences)->Unit(benchmark::kMillisecond);
