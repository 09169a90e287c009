// Documents that go from a program through the spooler and the print processor's library to printed sheets,
// and how the pages lie on these.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <winsplp.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <string>

#include "escape_blocks.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "spooler/jobs.h"
#include "testing/job_devmode.h"
#include "testing/printers.h"
#include "testing/rendering.h"
#include "testing/system.h"

namespace printproc_tests {

inline constexpr char16_t kPrinter[] = u"Test printer";

struct Settings : platform::testing::JobDevmode {
    Settings() : JobDevmode(100) {}
};

/// What the driver asks of the print processor.
struct Wishes {
    DWORD pagesPerSide = 1;
    DWORD driverPagesPerSide = 1;
    bool reverse = false;
    DWORD deviceCopies = 1;
    std::function<void(DriverJobSettings&)> settings;
};

inline DriverJobSettings plainSettings() {
    DriverJobSettings job{};
    job.deviceMode = 1;
    job.targetPaperSize = DMPAPER_A4;
    job.scalePercent = 100;
    job.evenSidesFirst = 1;
    std::fill(std::begin(job.posterTiles), std::end(job.posterTiles), 1);
    return job;
}

inline void driverWishes(const Wishes& wishes) {
    platform::scriptJobAttributes([=](ATTRIBUTE_INFO_3& attributes) {
        attributes.dwJobNumberOfPagesPerSide = wishes.pagesPerSide;
        attributes.dwDrvNumberOfPagesPerSide = wishes.driverPagesPerSide;
        attributes.dwJobPageOrderFlags = wishes.reverse ? REVERSE_PRINT : NORMAL_PRINT;
        attributes.dwDrvNumberOfCopies = wishes.deviceCopies;
    });
    platform::scriptEscapes([=](int code, auto, std::span<std::byte> out) -> std::optional<int> {
        if (code != escape::kJobSettings) return std::nullopt;
        DriverJobSettings job = plainSettings();
        if (wishes.settings) wishes.settings(job);
        std::memcpy(out.data(), &job, std::min(out.size(), sizeof job));
        return 1;
    });
}

/// A program that prints.
class Program {
public:
    explicit Program(const Settings& settings = {}) : Program(kPrinter, &settings.devmode) {}
    Program(const std::u16string& printer, const DEVMODEW* settings)
        : dc(CreateDCW(u"WINSPOOL", printer.c_str(), nullptr, settings)) {
        const DOCINFOW document{sizeof document, u"Report", u"C:\\out\\report.pdf"};
        job = static_cast<DWORD>(StartDocW(dc, &document));
    }
    ~Program() { DeleteDC(dc); }
    void page() {
        ASSERT_GT(StartPage(dc), 0);
        Rectangle(dc, 10, 10, 100, 100);
        ASSERT_GT(EndPage(dc), 0);
    }
    void use(const Settings& settings) { ResetDCW(dc, &settings.devmode); }
    platform::spooler::JobResult finish() {
        EndDoc(dc);
        return platform::spooler::waitForJob(job, std::chrono::seconds(120));
    }
    HDC dc;
    DWORD job = 0;
};

/// Where a point of the page lies on the paper, in hundredths of its width and height.
struct Spot {
    int x, y;
};
inline Spot spotOf(const platform::PrintedSide& side, const platform::PlayedPage& page, double x, double y) {
    constexpr double kMargin = 4230, kMicrometresPerInch = 25400;
    const double px = page.document.left + x * (page.document.right - page.document.left);
    const double py = page.document.top + y * (page.document.bottom - page.document.top);
    const XFORM& w = page.world;
    const double dx = px * w.eM11 + py * w.eM21 + w.eDx, dy = px * w.eM12 + py * w.eM22 + w.eDy;
    const auto part = [](double pixels, int resolution, LONG paper) {
        return static_cast<int>(
            std::lround((pixels / resolution * kMicrometresPerInch + kMargin) / paper * 100));
    };
    return {part(dx, side.dotsPerInch.cx, side.paper.cx), part(dy, side.dotsPerInch.cy, side.paper.cy)};
}
/// "3>25,75": the middle of page 3 lies there, and its text runs to the right; "^", "v", "<" for other ways.
inline std::string shown(const platform::PrintedSide& side, const platform::PlayedPage& page) {
    const Spot middle = spotOf(side, page, 0.5, 0.5), end = spotOf(side, page, 1, 0.5);
    const int right = end.x - middle.x, down = end.y - middle.y;
    const char* const way =
        std::abs(right) > std::abs(down) ? (right > 0 ? ">" : "<") : (down > 0 ? "v" : "^");
    return std::to_string(page.page) + way + std::to_string(middle.x) + "," + std::to_string(middle.y);
}
/// The sheets in the order in which they came out: "1>50,50 / 2>50,50 | 3>50,50 /".
inline std::string shown(const platform::PrintLog& log, bool places = true) {
    std::string text;
    for (const auto& side : log.sides) {
        if (!text.empty()) text += side.back ? " / " : " | ";
        std::string pages;
        for (const auto& page : side.pages)
            pages += (pages.empty() ? "" : " ") + (places ? shown(side, page) : std::to_string(page.page));
        text += pages.empty() ? "-" : pages;
    }
    return text;
}

class PrintProcessor : public testing::Test {
protected:
    void SetUp() override {
        namespace fs = std::filesystem;
        platform::useMachineFolder({});
        platform::TestPrinter printer;
        printer.printer.processor = u"quillop";
        const fs::path folder = platform::hostPath(platform::spooler::kProcessorFolder);
        fs::create_directories(folder);
        fs::copy_file(platform::driverDisk() / "quillop.dll", folder / "quillop.dll");
        platform::spooler::storeProcessor(u"quillop", u"quillop.dll");
        platform::addPrinter(printer);
        platform::keepPrintLogs();
    }
    void TearDown() override { platform::useMachineFolder({}); }

    /// Prints so many pages and tells what became of them.
    static platform::PrintLog print(int pages, const Wishes& wishes = {}, const Settings& settings = {}) {
        driverWishes(wishes);
        return printed(settings, pages);
    }
    /// The same with the rendering side's answers as they are.
    static platform::PrintLog printed(const Settings& settings, int pages) {
        Program program(settings);
        for (int i = 0; i < pages; ++i) program.page();
        const auto result = program.finish();
        EXPECT_EQ(result.stage, platform::spooler::JobStage::Printed) << platform::toUtf8(result.problem);
        return platform::printLog(program.job);
    }
};

inline Settings withDuplex(SHORT duplex) {
    Settings settings;
    settings.devmode.dmDuplex = duplex;
    return settings;
}

}  // namespace printproc_tests
