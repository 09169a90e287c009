// The printing preferences with all rules behind them: until every page has been seen, and one choice in
// them.
#include <benchmark/benchmark.h>
#include <commctrl.h>
#include <prsht.h>

#include "resources/paper_page.h"
#include "testing/installed_machine.h"
#include "testing/option_page.h"

using namespace platform::testing;

namespace {

constexpr const char16_t* kOffice = u"Quorvane Officeline C640";
constexpr const char16_t* kLocked = u"Quorvane Officeline C640 PS";  // in part, by its administrator
constexpr const char16_t* kInk = u"Quorvane Inkline J350";
constexpr const char16_t* kWide = u"Quorvane Breadth 1100";

void useMachine() {
    static const bool installed = (useInstalledMachine(), true);
    benchmark::DoNotOptimize(installed);
}

/// Other threads work for a sheet as well, so this counts the processor time of all.
void openPreferences(benchmark::State& state, const char16_t* printer) {
    useMachine();
    Preferences preferences(printer);
    std::size_t pages = 0;
    for (auto _ : state)
        preferences.show([&](HWND sheet, HWND) {
            const auto tabs = reinterpret_cast<HWND>(SendMessageW(sheet, PSM_GETTABCONTROL, 0, 0));
            pages = static_cast<std::size_t>(SendMessageW(tabs, TCM_GETITEMCOUNT, 0, 0));
            for (std::size_t page = 0; page < pages; ++page) {
                SendMessageW(sheet, PSM_SETCURSEL, page, 0);
                UpdateWindow(sheet);
            }
            SendMessageW(sheet, PSM_PRESSBUTTON, PSBTN_CANCEL, 0);
        });
    state.counters["pages"] = static_cast<double>(pages);
}
BENCHMARK_CAPTURE(openPreferences, office, kOffice)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(openPreferences, ink, kInk)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(openPreferences, wide, kWide)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

void chooseInTree(benchmark::State& state) {
    useMachine();
    Preferences preferences(kOffice);
    preferences.show([&](HWND sheet, HWND page) {
        bool coloured = true;
        for (auto _ : state) {
            coloured = !coloured;
            chooseOption(page, u"Color:", coloured ? u"Color" : u"Black and white");
        }
        SendMessageW(sheet, PSM_PRESSBUTTON, PSBTN_CANCEL, 0);
    });
}
BENCHMARK(chooseInTree)->Unit(benchmark::kMillisecond);

/// The first two sizes in turn, until the page shows what follows from them.
void choosePaper(benchmark::State& state, const char16_t* printer) {
    useMachine();
    Preferences preferences(printer);
    preferences.show([&](HWND sheet, HWND) {
        const HWND page = showPage(sheet, u"Paper/Quality");
        const HWND sizes = GetDlgItem(page, IDC_CBO_MEDIA_SIZE_IS);
        if (!sizes) return state.SkipWithError("there is no such page");
        WPARAM entry = 0;
        for (auto _ : state) {
            entry = 1 - entry;
            SendMessageW(sizes, CB_SETCURSEL, entry, 0);
            SendMessageW(page, WM_COMMAND, MAKEWPARAM(IDC_CBO_MEDIA_SIZE_IS, CBN_SELCHANGE),
                         reinterpret_cast<LPARAM>(sizes));
        }
        SendMessageW(sheet, PSM_PRESSBUTTON, PSBTN_CANCEL, 0);
    });
}
BENCHMARK_CAPTURE(choosePaper, office, kOffice)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(choosePaper, locked, kLocked)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(choosePaper, ink, kInk)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(choosePaper, wide, kWide)->Unit(benchmark::kMillisecond);

}  // namespace
