// One change of an option with all constraints re-evaluated, and what a plug-in does to list the keywords of
// all options: it chooses each in turn. On the sample printer with the most constraints.
#include <benchmark/benchmark.h>

#include "testing/core.h"

namespace {

void change(OEMUIOBJ* core, OPTITEM& item, LONG option) {
    const LONG previous = std::exchange(item.Sel, option);
    core->pOemUIProcs->DrvUpdateUISetting(core, &item, static_cast<DWORD>(previous), OEMCUIP_DOCPROP);
}

void oneChange(benchmark::State& state) {
    platform::PrinterOptions printer(platform::samplePrinter("office_pcl.gpd"));
    OPTITEM& item = *printer.item("PaperSize");
    LONG option = 0;
    for (auto _ : state) change(printer.block()->poemuiobj, item, ++option % item.pOptType->Count);
}
BENCHMARK(oneChange);

void listAllOptions(benchmark::State& state) {
    platform::PrinterOptions printer(platform::samplePrinter("office_pcl.gpd"));
    OEMCUIPPARAM& core = *printer.block();
    char keyword[260];
    DWORD needed = 0, options = 0;
    for (auto _ : state) {
        for (DWORD i = 0; i < core.cDrvOptItems; ++i) {
            OPTITEM& item = core.pDrvOptItems[i];
            const auto* feature = reinterpret_cast<const USERDATA*>(item.UserData);
            if (!feature) continue;
            const LONG chosen = item.Sel;
            for (LONG option = 0; option < item.pOptType->Count; ++option) {
                change(core.poemuiobj, item, option);
                core.poemuiobj->pOemUIProcs->DrvGetDriverSetting(core.poemuiobj, feature->pKeyWordName,
                                                                 keyword, sizeof(keyword), &needed, &options);
                benchmark::DoNotOptimize(keyword);
            }
            change(core.poemuiobj, item, chosen);
        }
    }
}
BENCHMARK(listAllOptions)->Unit(benchmark::kMicrosecond);

}  // namespace
