// One repaint of the sheet's picture on a settings page: it follows every click.
#include <benchmark/benchmark.h>

#include "owned.h"
#include "preview/preview_renderer.h"
#include "sheets/sheet_picture.h"
#include "testing/core.h"

namespace {

/// Painted into a button's window, as a page does it.
void paint(benchmark::State& state, PreviewSettings settings) {
    // A page in miniature: a visible popup that owns the button as a child, so that the painting
    // goes to a real window's device context.
    const HWND page = CreateWindowExW(0, u"#32770", u"", WS_POPUP | WS_VISIBLE, 0, 0, 300, 300, nullptr,
                                      nullptr, nullptr, nullptr);
    const HWND button = CreateWindowExW(0, u"Button", u"", WS_CHILD | WS_VISIBLE | BS_OWNERDRAW, 0, 0, 170,
                                        187, page, nullptr, nullptr, nullptr);
    // One window plays both buttons, and it is also the item that PaintPreview is asked to paint
    // below.
    settings.portraitButton = settings.landscapeButton = button;
    PreviewRenderer renderer;
    const HDC screen = GetDC(button);
    for (auto _ : state) {
        // Handed over anew in each round, so the measured time holds this step as well as the
        // painting.
        renderer.CopyPreviewSettings(settings);
        renderer.PaintPreview({.hwndItem = button, .hDC = screen});
    }
    // The device context goes back while its window still exists; the button is a child and is
    // destroyed with the page.
    ReleaseDC(button, screen);
    DestroyWindow(page);
}

// In tenths of a millimetre: 210 by 297 mm.
constexpr SIZE kA4 = {2100, 2970};

void onePage(benchmark::State& state) {
    paint(state, {.documentPaper = kA4, .duplex = DMDUP_VERTICAL});
}
void sixteenPages(benchmark::State& state) {
    // The 6 is a code, not a count: pagesOfCode turns it into 16 pages.
    PreviewSettings settings = {.documentPaper = kA4, .pagesPerSheetCode = 6, .duplex = DMDUP_VERTICAL};
    settings.watermark = {
        .shown = true, .text = u"Confidential", .face = u"Arial", .points = 100, .degrees = 52};
    paint(state, settings);
}
void roll(benchmark::State& state) {
    paint(state, {.documentPaper = kA4, .largeFormat = true, .pdl = kPlotterLanguage, .rollSource = true});
}

/// What a page says about the sheet before each repaint.
void describe(benchmark::State& state) {
    // Set up once, before the loop, so that only describeSheet is timed; the printer outlives
    // every use of its block by the sheet.
    platform::PrinterOptions printer(platform::samplePrinter("office_pcl.gpd"));
    CZVUiContext sheet;
    sheet.core = printer.block();
    for (auto _ : state) benchmark::DoNotOptimize(describeSheet(sheet));
}

BENCHMARK(describe)->Unit(benchmark::kMillisecond);
BENCHMARK(onePage)->Unit(benchmark::kMillisecond);
BENCHMARK(sixteenPages)->Unit(benchmark::kMillisecond);
BENCHMARK(roll)->Unit(benchmark::kMillisecond);

}  // namespace
