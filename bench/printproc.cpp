// What the print processor costs: raw bytes against a plain copy of them, four pages on a sheet against the
// same pages played one by one without it, and lines of text.
#include <benchmark/benchmark.h>
#include <winspool.h>

#include <ctime>
#include <filesystem>
#include <fstream>
#include <functional>
#include <string>
#include <vector>

#include "kernel/machine.h"
#include "kernel/paths.h"
#include "spooler/jobs.h"
#include "spooler/printers.h"
#include "testing/printers.h"
#include "testing/rendering.h"

namespace {

namespace fs = std::filesystem;

constexpr char16_t kPrinter[] = u"Test printer";
constexpr std::size_t kMegabyte = 1 << 20;

/// Processor time of all threads: what else the machine does counts little then.
double secondsOf(const std::function<void()>& work) {
    const std::clock_t start = std::clock();
    work();
    return static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
}

/// The most memory that the process has had, in megabytes.
double peakMegabytes() {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
        if (line.starts_with("VmHWM:")) return std::stod(line.substr(6)) / 1024;
    return 0;
}

/// Jobs wait until their document is complete, so that only the printing is measured.
void makePrinter(const char16_t* processor) {
    platform::useMachineFolder({});
    const fs::path folder = platform::hostPath(platform::spooler::kProcessorFolder);
    fs::create_directories(folder);
    fs::copy_file(platform::driverDisk() / "quillop.dll", folder / "quillop.dll");
    platform::spooler::storeProcessor(u"quillop", u"quillop.dll");
    platform::TestPrinter printer;
    printer.printer.processor = processor;
    printer.printer.attributes |= PRINTER_ATTRIBUTE_QUEUED;
    platform::addPrinter(printer);
}

/// Sends the piece so many times, and answers how long the document then takes to print.
double printBytes(std::u16string datatype, const std::string& piece, std::size_t times, fs::path& output) {
    std::u16string name = kPrinter, document = u"Bytes";
    HANDLE printer = nullptr;
    OpenPrinterW(name.data(), &printer, nullptr);
    DOC_INFO_1W information = {document.data(), nullptr, datatype.data()};
    const DWORD job = StartDocPrinterW(printer, 1, reinterpret_cast<LPBYTE>(&information));
    DWORD written = 0;
    for (std::size_t i = 0; i < times; ++i)
        WritePrinter(printer, const_cast<char*>(piece.data()), static_cast<DWORD>(piece.size()), &written);
    return secondsOf([&] {
        EndDocPrinter(printer);
        output = platform::spooler::waitForJob(job).output;
        ClosePrinter(printer);
    });
}

void copyPlainly(const fs::path& from, const fs::path& to) {
    std::ifstream in(from, std::ios::binary);
    std::ofstream out(to, std::ios::binary);
    std::vector<char> buffer(65536);
    while (in.read(buffer.data(), static_cast<std::streamsize>(buffer.size())), in.gcount() > 0)
        out.write(buffer.data(), in.gcount());
}

void rawBytes(benchmark::State& state) {
    for (auto _ : state) {
        makePrinter(u"quillop");
        const double before = peakMegabytes();
        fs::path output;
        const auto megabytes = static_cast<std::size_t>(state.range(0));
        const double printed = printBytes(u"RAW", std::string(kMegabyte, 'x'), megabytes, output);
        state.counters["memory MB"] = peakMegabytes() - before;
        if (fs::file_size(output) != megabytes * kMegabyte) state.SkipWithError("bytes are missing");
        const fs::path copy = output.string() + ".copy";
        state.counters["times a copy"] = printed / secondsOf([&] { copyPlainly(output, copy); });
        platform::useMachineFolder({});
    }
}
BENCHMARK(rawBytes)->Arg(1024)->Iterations(1)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

void textLines(benchmark::State& state) {
    for (auto _ : state) {
        makePrinter(u"quillop");
        std::string piece;
        int lines = 0;
        for (; piece.size() < kMegabyte; ++lines) piece += "The quick brown fox jumps over the lazy dog.\r\n";
        fs::path output;
        const double printed = printBytes(u"TEXT", piece, static_cast<std::size_t>(state.range(0)), output);
        state.counters["lines/s"] =
            static_cast<double>(lines) * static_cast<double>(state.range(0)) / printed;
        platform::useMachineFolder({});
    }
}
BENCHMARK(textLines)->Arg(1)->Arg(10)->Iterations(1)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

double printPages(const char16_t* processor, int pages) {
    makePrinter(processor);
    platform::scriptJobAttributes(
        [](ATTRIBUTE_INFO_3& attributes) { attributes.dwJobNumberOfPagesPerSide = 4; });
    const HDC dc = CreateDCW(u"WINSPOOL", kPrinter, nullptr, nullptr);
    const DOCINFOW document{sizeof document, u"Pages"};
    const auto job = static_cast<DWORD>(StartDocW(dc, &document));
    for (int page = 0; page < pages; ++page) {
        StartPage(dc);
        for (int line = 0; line < 50; ++line)
            TextOutW(dc, 100, 100 + line * 100, u"A line of the document", 22);
        EndPage(dc);
    }
    const double printed = secondsOf([&] {
        EndDoc(dc);
        platform::spooler::waitForJob(job);
    });
    DeleteDC(dc);
    platform::useMachineFolder({});
    return printed;
}

void fourOnASheet(benchmark::State& state) {
    const int pages = static_cast<int>(state.range(0));
    for (auto _ : state) {
        printPages(u"winprint", 10);  // loads fonts
        const double alone = printPages(u"winprint", pages);
        const double before = peakMegabytes();
        state.counters["times one by one"] = printPages(u"quillop", pages) / alone;
        state.counters["memory MB"] = peakMegabytes() - before;
    }
}
BENCHMARK(fourOnASheet)->Arg(500)->Iterations(1)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

}  // namespace
