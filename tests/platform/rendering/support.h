// A printer without a driver, programs that draw on it, and a print processor that does what the test says.
#pragma once

#include <gmock/gmock.h>
#include <winsplp.h>

#include <fstream>
#include <functional>
#include <iterator>
#include <string>

#include <QImage>

#include "common/private_devmode.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "spooler/jobs.h"
#include "spooler/rendering/sheets.h"
#include "testing/job_devmode.h"
#include "testing/printers.h"
#include "testing/rendering.h"
#include "testing/system.h"

namespace rendering_tests {

inline constexpr char16_t kPrinter[] = u"Test printer";
inline constexpr char16_t kOutput[] = u"C:\\out\\page.png";
inline constexpr COLORREF kRed = RGB(255, 0, 0), kGreen = RGB(0, 255, 0), kBlue = RGB(0, 0, 255);

struct Settings : platform::testing::JobDevmode {
    Settings() : JobDevmode(300) {}
    operator const DEVMODEW*() const { return &devmode; }
};

inline void fill(HDC dc, int left, int top, int right, int bottom, COLORREF colour) {
    const HBRUSH brush = CreateSolidBrush(colour);
    const RECT area = {left, top, right, bottom};
    FillRect(dc, &area, brush);
    DeleteObject(brush);
}

/// A program's printer context.
class Program {
public:
    explicit Program(const DEVMODEW* settings, LPCWSTR printer = kPrinter)
        : dc(CreateDCW(u"WINSPOOL", printer, nullptr, settings)) {}
    ~Program() { DeleteDC(dc); }
    int start(LPCWSTR output = kOutput) {
        const DOCINFOW document{sizeof document, u"Report", output};
        return job = StartDocW(dc, &document);
    }
    /// A page of one colour, with the first quarter left white.
    void page(COLORREF colour) {
        ASSERT_GT(StartPage(dc), 0);
        const int right = GetDeviceCaps(dc, HORZRES), bottom = GetDeviceCaps(dc, VERTRES);
        fill(dc, 0, bottom / 2, right, bottom, colour);
        fill(dc, right / 2, 0, right, bottom / 2, colour);
        ASSERT_GT(EndPage(dc), 0);
    }
    platform::spooler::JobResult finish() {
        EXPECT_GT(EndDoc(dc), 0);
        return platform::spooler::waitForJob(static_cast<DWORD>(job), std::chrono::seconds(120));
    }
    HDC dc;
    int job = 0;
};

class Rendering : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        platform::addPrinter();
        platform::keepPrintLogs();
    }
    void TearDown() override { platform::useMachineFolder({}); }

    static QImage side(const platform::spooler::JobResult& result, int number) {
        return QImage(QString::fromStdString(platform::spooler::fileOfSide(result.output, number).string()));
    }
};

/// The colour at a place told in parts of the picture, with small differences left out.
inline COLORREF colourAt(const QImage& picture, double x, double y) {
    if (picture.isNull()) return CLR_INVALID;
    const QRgb pixel = picture.pixel(static_cast<int>(x * (picture.width() - 1)),
                                     static_cast<int>(y * (picture.height() - 1)));
    const auto part = [](int value) { return value > 250 ? 255 : value < 5 ? 0 : value; };
    return RGB(part(qRed(pixel)), part(qGreen(pixel)), part(qBlue(pixel)));
}
inline constexpr COLORREF kWhite = RGB(255, 255, 255);

}  // namespace rendering_tests
