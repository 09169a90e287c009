// Loading the largest description of the samples, and what one choice costs with its macros behind it.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "kernel/machine.h"
#include "rules/description/constraints.h"
#include "rules/description/feature_xml.h"
#include "testing/core.h"

static const WCHAR* largestDescription() {
    static const bool copied = [] {
        platform::useMachineFolder({});
        std::filesystem::create_directories(platform::hostPath(u"C:\\"));
        return std::filesystem::copy_file(platform::samplePrinter("photo.xml"),
                                          platform::hostPath(u"C:\\rules.xml"));
    }();
    return copied ? u"C:\\rules.xml" : nullptr;
}

static void loadDescription(benchmark::State& state) {
    for (auto _ : state) {
        CZVFeatureXml xml;
        if (!xml.open(largestDescription()) || !xml.load()) return state.SkipWithError("doesn't load");
        benchmark::DoNotOptimize(readConstraints(xml.document()));
    }
}
BENCHMARK(loadDescription);

static void chooseMedium(benchmark::State& state) {
    CZVFeatureXml xml;
    if (!xml.open(largestDescription()) || !xml.load()) return state.SkipWithError("doesn't load");
    platform::PrinterOptions printer(platform::samplePrinter("photo.gpd"));
    bool photo = false;
    for (auto _ : state) {
        photo = !photo;
        printer.choose("MediaType", photo ? "PREMIUM_PHOTO" : "PLAIN");
        xml.runNodeMacros(Feature::MediaType, printer.block());
    }
}
BENCHMARK(chooseMedium);

static void chooseWithoutMacros(benchmark::State& state) {  // to compare with
    platform::PrinterOptions printer(platform::samplePrinter("photo.gpd"));
    bool photo = false;
    for (auto _ : state) {
        photo = !photo;
        printer.choose("MediaType", photo ? "PREMIUM_PHOTO" : "PLAIN");
    }
}
BENCHMARK(chooseWithoutMacros);
