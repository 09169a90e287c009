// What print processors lean on: playing pages, and talking with the rendering side.
#include <thread>

#include "common/escape_blocks.h"
#include "kernel/temp_folder.h"
#include "spooler/printers.h"
#include "support.h"

using namespace rendering_tests;
using platform::spooler::JobStage;

namespace {

/// What the processor of the tests does with a job; its answer is the job's.
std::function<bool(HANDLE file, HDC dc)> process;

// Allocated by openJob, passed around as the processor's handle and deleted by closeJob. It keeps
// the port and the settings because printJob receives nothing but this handle and the document's
// name.
struct OpenJob {
    std::u16string port;
    std::vector<BYTE> devmode;
};
// Follows the Windows way of asking twice: the needed size is stored in either case, and a buffer
// that is too small gets a count of 0 and FALSE.
BOOL datatypes(LPWSTR, LPWSTR, DWORD, LPBYTE buffer, DWORD bytes, LPDWORD needed, LPDWORD returned) {
    // Static, because the record carries just a pointer to the name, which has to stay valid after
    // the call.
    static char16_t name[] = u"NT EMF 1.008";
    *needed = sizeof(DATATYPES_INFO_1W);
    *returned = bytes >= *needed;
    if (*returned) reinterpret_cast<DATATYPES_INFO_1W*>(buffer)->pName = name;
    return *returned != 0;
}
HANDLE openJob(LPWSTR port, PRINTPROCESSOROPENDATA* data) {
    // A driver's private data lies directly behind the public part of a DEVMODE, so the copy spans
    // dmSize plus dmDriverExtra bytes; sizeof(DEVMODEW) would cut it off.
    const auto* const first = reinterpret_cast<const BYTE*>(data->pDevMode);
    return new OpenJob{port, {first, first + data->pDevMode->dmSize + data->pDevMode->dmDriverExtra}};
}
BOOL printJob(HANDLE handle, LPWSTR document) {
    auto* const job = static_cast<OpenJob*>(handle);
    const HANDLE file =
        GdiGetSpoolFileHandle(job->port.data(), reinterpret_cast<PDEVMODEW>(job->devmode.data()), document);
    DOCINFOW information{sizeof information, u"Report"};
    const HDC dc = GdiGetDC(file);
    // The order matters: world transforms are refused outside the advanced mode, and process needs
    // a started document. When process returns false, GdiEndDocEMF is skipped and the job's answer
    // is FALSE.
    const bool printed = SetGraphicsMode(dc, GM_ADVANCED) && GdiStartDocEMF(file, &information) &&
                         process(file, dc) && GdiEndDocEMF(file);
    // Reached on failure too, since the chain above yields a value instead of returning early.
    EXPECT_TRUE(GdiDeleteSpoolFileHandle(file));
    EXPECT_EQ(GetDeviceCaps(dc, HORZRES), 0);  // its context went with it
    return printed;
}
BOOL controlJob(HANDLE, DWORD) {
    return TRUE;
}
BOOL closeJob(HANDLE handle) {
    // The handle is untyped, so the cast must name the type that openJob created.
    delete static_cast<OpenJob*>(handle);
    return TRUE;
}

// Installs the functions above as a print processor and makes kPrinter use it, so a job printed by
// a Program ends up in printJob and from there in process. As process outlives a test while its
// lambdas may refer to the test's locals, a test has to assign its own before it starts a program.
class Playback : public Rendering {
protected:
    void SetUp() override {
        Rendering::SetUp();
        platform::addModule(u"player.dll",
                            {{"EnumPrintProcessorDatatypesW", reinterpret_cast<void*>(datatypes)},
                             {"OpenPrintProcessor", reinterpret_cast<void*>(openJob)},
                             {"PrintDocumentOnPrintProcessor", reinterpret_cast<void*>(printJob)},
                             {"ControlPrintProcessor", reinterpret_cast<void*>(controlJob)},
                             {"ClosePrintProcessor", reinterpret_cast<void*>(closeJob)}});
        platform::spooler::storeProcessor(u"player", u"player.dll");
        // This is a copy; the new processor counts once storePrinter has written it back.
        auto printer = *platform::spooler::findPrinter(kPrinter);
        printer.processor = u"player";
        platform::spooler::storePrinter(printer);
    }
};

// Sends no input and offers the block as the output buffer. The size comes from the type, so pass
// the structure itself, not a pointer to it.
template <class Block>
int ask(HDC dc, int code, Block& block) {
    return ExtEscape(dc, code, 0, nullptr, sizeof block, reinterpret_cast<LPSTR>(&block));
}
// The opposite of ask: the block is input and no answer is expected beyond the return value.
template <class Block>
int tell(HDC dc, int code, const Block& block) {
    return ExtEscape(dc, code, sizeof block, reinterpret_cast<LPCSTR>(&block), 0, nullptr);
}

TEST_F(Playback, PlacesPagesUnderTransformsOnOneSide) {
    // The first rectangle is empty and lies off the page; given as a border it must draw nothing,
    // which the log confirms below.
    RECT none = {-1, -1, -1, -1}, left = {100, 100, 1000, 1400}, cut = {1200, 100, 2200, 900};
    process = [&](HANDLE file, HDC dc) {
        DWORD type = 0;
        const HANDLE first = GdiGetPageHandle(file, 1, &type), second = GdiGetPageHandle(file, 2, nullptr);
        EXPECT_EQ(type, EMF_PP_NORMAL);
        if (!first || !second || !GdiStartPageEMF(file)) return false;
        EXPECT_FALSE(GdiStartPageEMF(file));  // sides don't nest
        // Rectangles are filled with the selected brush, so this leaves just the outline of the
        // border.
        SelectObject(dc, GetStockObject(NULL_BRUSH));
        RECT border = {50, 50, 1050, 1450};
        EXPECT_TRUE(GdiPlayPageEMF(file, first, &left, &border, nullptr));
        // A quarter turn to the left: what was the page's top left corner comes to the bottom.
        const XFORM turn = {0, -1, 1, 0, 1200, 1100};
        RECT turned = {0, 0, 1000, 1000};
        // A point (x, y) now goes to (1200 + y, 1100 - x). The 1000 by 1000 square thus covers
        // 1200 to 2200 across and 100 to 1100 down, while the clip rectangle is not turned and
        // ends it at 900.
        EXPECT_TRUE(SetWorldTransform(dc, &turn));
        EXPECT_TRUE(GdiPlayPageEMF(file, second, &turned, &none, &cut));
        return GdiEndPageEMF(file, 0) != FALSE;
    };
    Program program(Settings{});
    ASSERT_GT(program.start(), 0);
    program.page(kRed);
    program.page(kBlue);
    const auto result = program.finish();
    ASSERT_EQ(result.stage, JobStage::Printed) << platform::toUtf8(result.problem);

    const QImage picture = side(result, 1);
    // The picture's pixels lie 50 beyond the context's coordinates both ways: at(110, 110) reads
    // pixel (160, 160).
    const auto at = [&](int x, int y) { return QColor(picture.pixel(50 + x, 50 + y)); };
    const QColor white(Qt::white), red(Qt::red), blue(Qt::blue);
    // The programs' pages leave their top left corner blank, which tells how a page was turned.
    EXPECT_EQ(at(110, 110), white);
    EXPECT_EQ(at(990, 110), red);
    EXPECT_EQ(at(110, 1390), red);
    EXPECT_EQ(at(990, 1390), red);
    EXPECT_EQ(at(1010, 1390), white);
    EXPECT_NE(at(50, 700), white);  // the border
    EXPECT_EQ(at(1210, 110), blue);
    EXPECT_EQ(at(2190, 890), blue);
    EXPECT_EQ(at(2190, 910), white);  // cut off
    // Traced back through the turn, this is (1100 - 890, 1210 - 1200) = (210, 10) on the page,
    // near its top left.
    EXPECT_EQ(at(1210, 890), white);  // the corner that was left out
    const auto log = platform::printLog(static_cast<DWORD>(program.job));
    ASSERT_EQ(log.sides.size(), 1u);
    ASSERT_EQ(log.sides[0].pages.size(), 2u);
    EXPECT_FALSE(log.sides[0].pages[1].border);
    EXPECT_EQ(log.sides[0].pages[1].world.eDy, 1100);
}

TEST_F(Playback, HandsOutTheJobsOwnSettingsAndFollowsThem) {
    process = [](HANDLE file, HDC dc) {
        PDEVMODEW first = nullptr, second = nullptr, third = nullptr, last = nullptr;
        EXPECT_TRUE(GdiGetDevmodeForPage(file, 1, &first, &last));
        EXPECT_TRUE(GdiGetDevmodeForPage(file, 2, &second, &last));
        // The pointers are compared, not the contents: pages without a change of settings between
        // them share one DEVMODE.
        EXPECT_EQ(first, second);
        EXPECT_EQ(last, first);
        EXPECT_TRUE(GdiGetDevmodeForPage(file, 3, &third, &last));
        EXPECT_NE(third, first);
        // The last argument receives the settings of the page before, here page 2.
        EXPECT_EQ(last, second);
        EXPECT_EQ(third->dmOrientation, DMORIENT_LANDSCAPE);
        // Written through the pointer into the settings the spool file holds, so asking again
        // shows the change.
        third->dmPaperSize = DMPAPER_A5;  // stays
        EXPECT_TRUE(GdiGetDevmodeForPage(file, 3, &third, &last));
        EXPECT_EQ(third->dmPaperSize, DMPAPER_A5);

        EXPECT_TRUE(GdiResetDCEMF(file, third));
        // A5 on its side is 210 by 148 mm, which makes 2480 by 1748 dots at 300 per inch.
        EXPECT_EQ(GetDeviceCaps(dc, PHYSICALWIDTH), 2480);
        EXPECT_EQ(GetDeviceCaps(dc, PHYSICALHEIGHT), 1748);
        const XFORM still = {1, 0, 0, 1, 0, 0};
        // printJob had chosen the advanced mode, so the refusal shows that GdiResetDCEMF puts the
        // mode back; whoever needs transforms afterwards must choose it again.
        EXPECT_FALSE(SetWorldTransform(dc, &still)) << "only in the advanced mode";

        EXPECT_EQ(GdiGetPageCount(file), 3u);
        EXPECT_EQ(GdiGetPageHandle(file, 4, nullptr), nullptr);
        // This error tells a processor that it has passed the last page. Page 0 must fail
        // differently, as pages count from 1.
        EXPECT_EQ(GetLastError(), ERROR_NO_MORE_ITEMS);
        EXPECT_EQ(GdiGetPageHandle(file, 0, nullptr), nullptr);
        EXPECT_NE(GetLastError(), ERROR_NO_MORE_ITEMS);
        return GdiStartPageEMF(file) && GdiEndPageEMF(file, 0);  // a blank side
    };
    Settings settings;
    Program program(settings);
    ASSERT_GT(program.start(), 0);
    program.page(kRed);
    program.page(kRed);
    settings.devmode.dmOrientation = DMORIENT_LANDSCAPE;
    // Between two pages, so the third gets settings of its own while the first two keep theirs.
    ResetDCW(program.dc, settings);
    program.page(kRed);
    const auto result = program.finish();
    ASSERT_EQ(result.stage, JobStage::Printed) << platform::toUtf8(result.problem);
    EXPECT_EQ(side(result, 1).size(), QSize(2480, 1748));
    EXPECT_TRUE(platform::printLog(static_cast<DWORD>(program.job)).countedPages);
}

TEST_F(Playback, AnswersFromTheJobsSettingsAndMakesAPreviewFirst) {
    const auto previewFile = [](DWORD job) {
        char name[40];
        // The job's number is padded to four digits: job 7 gives [j0007]-[p01].bmp.
        std::snprintf(name, sizeof name, "[j%04u]-[p01].bmp", job);
        return platform::hostPath(platform::tempFolder() + u"\\" + platform::toUtf16(name));
    };
    Settings settings;
    settings.block.pdl = kPostScript;
    settings.block.watermarkOn = 1;
    settings.block.watermark.size = 150;
    settings.block.watermark.shade = 8;
    // copy() adds no terminating zero, so the rest of the array has to be zero already.
    std::u16string_view(u"DRAFT").copy(settings.block.watermark.text, 255);
    settings.block.scalePercent = 50;
    Program program(settings);
    process = [&](HANDLE file, HDC dc) {
        DriverJobSettings job{};
        EXPECT_GT(ask(dc, escape::kJobSettings, job), 0);
        EXPECT_EQ(job.deviceMode, 3);
        EXPECT_EQ(job.scalePercent, 50);
        EXPECT_EQ(std::u16string_view(job.watermark.text), u"DRAFT");
        PrintableAreaAnswer area{};
        EXPECT_GT(ask(dc, escape::kPrintableArea, area), 0);
        EXPECT_EQ(area.printableWidth, GetDeviceCaps(dc, HORZRES));
        EXPECT_EQ(ExtEscape(dc, escape::kPrintableArea, 0, nullptr, 8, reinterpret_cast<LPSTR>(&area)), 0);

        // The same page is played twice: the first pass becomes the preview, the second the
        // printed sheet.
        for (int pass = 0; pass < 2; ++pass) {
            SheetCountNotice notice{};
            notice.previewMode = 1;
            notice.printPass = pass;
            // Sent before the side starts, so that it is known which pass the side belongs to.
            EXPECT_GT(tell(dc, escape::kSheetCount, notice), 0);
            GdiStartPageEMF(file);
            // The text that comes is the watermark's: it belongs behind the page, not where it stands.
            ExtEscape(dc, escape::kWatermarkText, 0, nullptr, 0, nullptr);
            TextOutW(dc, 100, 100, u"DRAFT", 5);
            GdiPlayPageEMF(file, GdiGetPageHandle(file, 1, nullptr), nullptr, nullptr, nullptr);
            GdiEndPageEMF(file, 0);
            const QImage preview(
                QString::fromStdString(previewFile(static_cast<DWORD>(program.job)).string()));
            EXPECT_EQ(preview.width(), 794);  // 96 dots per inch
        }
        // From here on escapes go unanswered: the question that succeeded above returns 0.
        platform::silenceEscapes();
        EXPECT_EQ(ask(dc, escape::kJobSettings, job), 0);
        return true;
    };
    ASSERT_GT(program.start(), 0);
    // The page stays blank, so whatever is marked on the paper comes from the watermark.
    ASSERT_GT(StartPage(program.dc), 0);
    EndPage(program.dc);
    const auto result = program.finish();
    ASSERT_EQ(result.stage, JobStage::Printed) << platform::toUtf8(result.problem);
    EXPECT_FALSE(std::filesystem::exists(previewFile(static_cast<DWORD>(program.job))));
    // Two sides were played, but the preview is not among the sides of the output.
    EXPECT_FALSE(std::filesystem::exists(platform::spooler::fileOfSide(result.output, 2)));

    const QImage picture = side(result, 1);
    const auto marked = [&](const QRect& area) {
        int pixels = 0;
        for (int y = area.top(); y < area.bottom(); ++y)
            for (int x = area.left(); x < area.right(); ++x) pixels += picture.pixel(x, y) != 0xFFFFFFFF;
        return pixels;
    };
    // Text drawn where TextOutW put it, at (100, 100), would show up here.
    EXPECT_EQ(marked({0, 0, 620, 400}), 0);
    // Half of A4's 2480 by 3508 dots is 1240 by 1754, and the middle of that, (620, 877), lies in
    // this square.
    EXPECT_GT(marked({500, 750, 250, 250}), 1250);  // along the diagonal of the smaller page
    const auto log = platform::printLog(static_cast<DWORD>(program.job));
    ASSERT_EQ(log.sides.size(), 2u);
    EXPECT_TRUE(log.sides[0].preview);
    EXPECT_EQ(log.sides[1].sheet, 1);
    EXPECT_EQ(log.sides[1].texts.at(0).text, u"DRAFT");
    EXPECT_EQ(log.escapesOf(escape::kSheetCount).at(1).block<SheetCountNotice>().printPass, 1);
}

TEST_F(Playback, DrawsAWatermarkInItsColourAndDirection) {
    process = [](HANDLE file, HDC) {
        return GdiStartPageEMF(file) &&
               GdiPlayPageEMF(file, GdiGetPageHandle(file, 1, nullptr), nullptr, nullptr, nullptr) &&
               GdiEndPageEMF(file, 0);
    };
    for (const int angle : {0, 90}) {
        Settings settings;
        settings.block.watermarkOn = 1;
        WatermarkRecord& watermark = settings.block.watermark;
        watermark.size = 150;
        watermark.colour = 5;  // blue
        watermark.shade = 2;   // one of the lighter ones
        watermark.angleMode = 2;
        watermark.angle = angle;
        std::u16string_view(u"DRAFT").copy(watermark.text, 255);
        Program program(settings);
        ASSERT_GT(program.start(), 0);
        ASSERT_GT(StartPage(program.dc), 0);
        EndPage(program.dc);
        const QImage picture = side(program.finish(), 1);
        // A null rectangle takes on the first one united with it. If no pixel matches, its width
        // and height stay 0 and the check for more than 1000 fails.
        QRect drawn;
        // Looking at one pixel in 25 is enough to measure the extent of such large letters.
        constexpr int kStep = 5;
        for (int y = 0; y < picture.height(); y += kStep)
            for (int x = 0; x < picture.width(); x += kStep)
                if (picture.pixel(x, y) == qRgb(179, 179, 255)) drawn |= QRect(x, y, 1, 1);
        // Level text is long across the page and upright text long down it, so the two measures
        // trade places.
        EXPECT_GT(angle ? drawn.height() : drawn.width(), 1000);
        EXPECT_LT(angle ? drawn.width() : drawn.height(), 800);
    }
}

TEST_F(Playback, EndsWhenItsContextIsCancelled) {
    process = [](HANDLE file, HDC dc) {
        const HANDLE page = GdiGetPageHandle(file, 1, nullptr);
        EXPECT_TRUE(GdiStartPageEMF(file));
        // Joined at once, so the cancelling is complete before the page is played and the outcome
        // doesn't depend on timing.
        std::thread([&] { CancelDC(dc); }).join();
        // Playing, ending the side and ending the document fail alike, so a processor that heeds
        // any of these answers stops.
        EXPECT_FALSE(GdiPlayPageEMF(file, page, nullptr, nullptr, nullptr));
        EXPECT_FALSE(GdiEndPageEMF(file, 0));
        EXPECT_FALSE(GdiEndDocEMF(file));
        return false;
    };
    Program program(Settings{});
    ASSERT_GT(program.start(), 0);
    program.page(kRed);
    EXPECT_EQ(program.finish().stage, JobStage::Failed);
    // No partial output may remain. The folder itself has to exist, since is_empty throws
    // otherwise.
    EXPECT_TRUE(std::filesystem::is_empty(platform::hostPath(u"C:\\out")));
}

}  // namespace
