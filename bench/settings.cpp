// What a sheet does all the time: take over a settings block, and list the options of every feature, which
// lets the core look at its constraints once for each option.
#include <benchmark/benchmark.h>

#include "devmode_view.h"
#include "options/option_items.h"
#include "settings/devmode_handling.h"
#include "settings/private_sections.h"
#include "testing/core.h"

static void convertSettings(benchmark::State& state) {
    DEVMODEW publicPart{};
    publicPart.dmSize = sizeof publicPart;
    PrivateDevmode input{}, output{};
    setAllDefaults(input, &publicPart);
    const OEMDMPARAM parameters{.cbSize = sizeof parameters,
                                .pPublicDMIn = &publicPart,
                                .pPublicDMOut = &publicPart,
                                .pOEMDMIn = &input,
                                .pOEMDMOut = &output,
                                .cbBufSize = sizeof output};
    for (auto _ : state) benchmark::DoNotOptimize(convertBlock(&parameters));
}
BENCHMARK(convertSettings);

static void copySettings(benchmark::State& state) {  // to compare with: the same bytes, nothing decided
    PrivateDevmode input{}, output{};
    for (auto _ : state) {
        benchmark::DoNotOptimize(input);
        output = input;
        benchmark::DoNotOptimize(output);
    }
}
BENCHMARK(copySettings);

// A printer with as many features as asked for, each of ten options that forbid one of the next feature.
static platform::PrinterOptions printerWith(int features) {
    std::string text = "*ModelName: \"Bench\"\n";
    for (int feature = 0; feature < features; ++feature) {
        text += "*Feature: F" + std::to_string(feature) + " {\n";
        for (int option = 0; option < 10; ++option) {
            text += "*Option: O" + std::to_string(option) + " \"Option\"";
            if (feature + 1 < features && option > 0)
                text += " { *Constraints: (F" + std::to_string(feature + 1) + ".O" + std::to_string(option) +
                        ") }";
            text += "\n";
        }
        text += "}\n";
    }
    return platform::PrinterOptions::fromText(text);
}

static void listAllOptions(benchmark::State& state) {
    auto printer = printerWith(static_cast<int>(state.range(0)));
    const OptionItems options(printer.block());
    const std::vector<FeatureSetting> features = options.allFeatures();
    for (auto _ : state)
        for (const FeatureSetting& setting : features)
            benchmark::DoNotOptimize(options.keywords(*setting.feature));
    state.SetItemsProcessed(state.iterations() * state.range(0) * 10);
}
BENCHMARK(listAllOptions)->Arg(20)->Arg(80);
