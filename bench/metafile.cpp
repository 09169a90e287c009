// Playing a page of text and shapes from its metafile.
#include <benchmark/benchmark.h>
#include <windows.h>

namespace {

constexpr int kWidth = 1240, kHeight = 1754;  // A4 at 150 dots an inch

void drawPage(HDC dc) {
    for (int line = 0; line < 60; ++line) {
        TextOutW(dc, 100, 100 + line * 25, u"A line of the document", 22);
        Rectangle(dc, 700, 100 + line * 25, 1100, 120 + line * 25);
    }
}

/// A picture to draw on, as large as the page.
class Paper {
public:
    Paper() {
        BITMAPINFO format{};
        format.bmiHeader = {sizeof(BITMAPINFOHEADER), kWidth, -kHeight, 1, 32};
        void* pixels = nullptr;
        bitmap_ = CreateDIBSection(dc, &format, DIB_RGB_COLORS, &pixels, nullptr, 0);
        before_ = SelectObject(dc, bitmap_);
    }
    ~Paper() {
        SelectObject(dc, before_);
        DeleteObject(bitmap_);
        DeleteDC(dc);
    }
    const HDC dc = CreateCompatibleDC(nullptr);

private:
    HBITMAP bitmap_;
    HGDIOBJ before_;
};

void playPage(benchmark::State& state) {
    const Paper paper;
    const HDC recorder = CreateEnhMetaFileW(paper.dc, nullptr, nullptr, nullptr);
    drawPage(recorder);
    const HENHMETAFILE page = CloseEnhMetaFile(recorder);
    const RECT all{0, 0, kWidth, kHeight};
    for (auto _ : state)
        if (!PlayEnhMetaFile(paper.dc, page, &all)) return state.SkipWithError("doesn't play");
    DeleteEnhMetaFile(page);
}
BENCHMARK(playPage)->Unit(benchmark::kMicrosecond);

void drawWithoutMetafile(benchmark::State& state) {  // to compare with
    const Paper paper;
    for (auto _ : state) drawPage(paper.dc);
}
BENCHMARK(drawWithoutMetafile)->Unit(benchmark::kMicrosecond);

}  // namespace
