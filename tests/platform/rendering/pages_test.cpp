// From a program's drawing to the sheets of the output.
#include <random>
#include <thread>

#include "support.h"
#include "testing/soon.h"

using namespace rendering_tests;
using platform::spooler::controlJob;
using platform::spooler::JobStage;
using platform::spooler::waitForJob;
using platform::testing::soon;
using std::chrono::milliseconds;
using std::chrono::seconds;

namespace {

std::string bytesOf(const platform::spooler::JobResult& result) {
    std::ifstream file(result.output, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

TEST_F(Rendering, PrintsEachPageInItsSizeWithItsCornersInPlace) {
    Settings settings;
    Program program(settings);
    // A4 at 300 dpi has 2480 by 3508 pixels. The margins take 50 on each side, which leaves 2380
    // by 3408.
    EXPECT_EQ(GetDeviceCaps(program.dc, PHYSICALWIDTH), 2480);
    EXPECT_EQ(GetDeviceCaps(program.dc, PHYSICALOFFSETX), 50);
    EXPECT_EQ(GetDeviceCaps(program.dc, HORZRES), 2380);
    EXPECT_EQ(GetDeviceCaps(program.dc, DESKTOPVERTRES), 3408);
    ASSERT_GT(program.start(), 0);
    SetBkMode(program.dc, TRANSPARENT);  // stays in force for all pages
    ASSERT_GT(StartPage(program.dc), 0);
    // Drawing counts from the printable area, so this square lies between 50 and 150 on the sheet.
    // The checks below look two pixels inside and outside its corners; the green square likewise
    // ends at 2430 across.
    fill(program.dc, 0, 0, 100, 100, kRed);
    fill(program.dc, 2280, 3308, 2380, 3408, kGreen);
    fill(program.dc, -50, 1000, 0, 1100, kBlue);         // in the margin, where nothing can be printed
    EXPECT_EQ(ResetDCW(program.dc, settings), nullptr);  // not on an open page
    ASSERT_GT(EndPage(program.dc), 0);

    settings.devmode.dmOrientation = DMORIENT_LANDSCAPE;
    settings.devmode.dmPaperSize = DMPAPER_A5;
    // Between pages the change is accepted. A5 across is 210 by 148 mm, so the width stays 2480
    // and the height becomes 1748.
    ASSERT_NE(ResetDCW(program.dc, settings), nullptr);
    EXPECT_EQ(GetDeviceCaps(program.dc, PHYSICALWIDTH), 2480);
    EXPECT_EQ(GetDeviceCaps(program.dc, PHYSICALHEIGHT), 1748);
    program.page(kBlue);
    const auto result = program.finish();
    ASSERT_EQ(result.stage, JobStage::Printed) << platform::toUtf8(result.problem);

    const QImage first = side(result, 1), second = side(result, 2);
    EXPECT_EQ(first.size(), QSize(2480, 3508));
    EXPECT_EQ(QColor(first.pixel(52, 52)), QColor(Qt::red));
    EXPECT_EQ(QColor(first.pixel(148, 148)), QColor(Qt::red));
    EXPECT_EQ(QColor(first.pixel(48, 52)), QColor(Qt::white));
    EXPECT_EQ(QColor(first.pixel(152, 148)), QColor(Qt::white));
    EXPECT_EQ(QColor(first.pixel(2427, 3455)), QColor(Qt::green));
    EXPECT_EQ(QColor(first.pixel(2432, 3455)), QColor(Qt::white));
    EXPECT_EQ(QColor(first.pixel(25, 1100)), QColor(Qt::white));
    EXPECT_EQ(second.size(), QSize(2480, 1748));
    EXPECT_EQ(colourAt(second, 0.25, 0.25), kWhite);
    EXPECT_EQ(colourAt(second, 0.75, 0.25), kBlue);

    const auto log = platform::printLog(static_cast<DWORD>(program.job));
    ASSERT_EQ(log.sides.size(), 2u);
    // The log counts paper in micrometres and keeps for each side the settings it was printed
    // with.
    EXPECT_EQ(log.sides[1].paper.cx, 210000);
    EXPECT_EQ(log.sides[1].settings().dmOrientation, DMORIENT_LANDSCAPE);
    EXPECT_FALSE(log.countedPages);
}

TEST_F(Rendering, WritesAPdfWithPagesOfTheirOwnSizes) {
    Settings settings;
    Program program(settings);
    ASSERT_GT(program.start(u"C:\\out\\report.pdf"), 0);
    program.page(kRed);
    settings.devmode.dmOrientation = DMORIENT_LANDSCAPE;
    ResetDCW(program.dc, settings);
    program.page(kGreen);
    const auto result = program.finish();
    ASSERT_EQ(result.stage, JobStage::Printed) << platform::toUtf8(result.problem);
    const std::string pdf = bytesOf(result);
    EXPECT_EQ(pdf.substr(0, 5), "%PDF-");
    // PDF measures in points, 72 to the inch: 210 mm are 595 and 297 mm are 842, the widths of A4
    // upright and across.
    EXPECT_THAT(pdf, testing::HasSubstr("/MediaBox [0 0 595"));
    EXPECT_THAT(pdf, testing::HasSubstr("/MediaBox [0 0 842"));
    EXPECT_THAT(pdf, testing::HasSubstr("%%EOF"));
}

TEST_F(Rendering, PrintsLettersOfNoGivenHeightAsLargeAsAScreenShowsThem) {
    for (const short dpi : {300, 600}) {
        Settings settings;
        settings.devmode.dmPrintQuality = settings.devmode.dmYResolution = dpi;
        Program program(settings);
        const HFONT usual = CreateFontW(0, 0, 0, 0, FW_NORMAL, 0, 0, 0, 0, 0, 0, 0, FIXED_PITCH, u"");
        ASSERT_GT(program.start(), 0);
        StartPage(program.dc);
        const HGDIOBJ before = SelectObject(program.dc, usual);
        TextOutW(program.dc, 0, 0, u"H", 1);
        // A font must not be deleted while it is selected, so the former one goes back first. The
        // page is still open then, and the letter has to print although its font is gone.
        SelectObject(program.dc, before);
        DeleteObject(usual);
        EndPage(program.dc);
        const QImage picture = side(program.finish(), 1);  // 300 dots per inch
        // Counts the rows that hold ink. The stems of an H run through its full height, so this is
        // the height of the letter. The output has 300 dots per inch for either device resolution,
        // so both must give the same number.
        int inked = 0;
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                if (qGray(picture.pixel(x, y)) < 128) {
                    ++inked;
                    break;
                }
        EXPECT_NEAR(inked, 29, 3) << dpi;  // a capital of 12 points
    }
}

TEST_F(Rendering, KeepsDrawnPicturesExactAndStoresEachOnce) {
    constexpr int kSide = 100;
    std::vector<COLORREF> photograph(kSide * kSide), letters(kSide * kSide, 0xFFFFFF);
    // A fixed seed gives the same noise in each run. Noise stands for a photograph with its many
    // colours, while the other picture has only two, as letters on paper do.
    std::mt19937 noise(1);
    for (COLORREF& pixel : photograph) pixel = noise() & 0xFFFFFF;
    for (std::size_t i = 0; i < letters.size(); i += 7) letters[i] = 0xFF0000;
    const Settings settings;
    Program program(settings);
    ASSERT_GT(program.start(u"C:\\out\\report.pdf"), 0);
    for (int page = 0; page < 3; ++page) {
        StartPage(program.dc);
        BITMAPINFO format{};
        format.bmiHeader = {sizeof(BITMAPINFOHEADER), kSide, kSide, 1, 32};
        for (const auto* picture : {&photograph, &letters})
            StretchDIBits(program.dc, 100, picture == &letters ? 1000 : 100, 800, 800, 0, 0, kSide, kSide,
                          picture->data(), &format, DIB_RGB_COLORS, SRCCOPY);
        EndPage(program.dc);
    }
    const std::string pdf = bytesOf(program.finish());
    const auto count = [&](std::string_view text) {
        int found = 0;
        for (std::size_t at = pdf.find(text); at != pdf.npos; at = pdf.find(text, at + 1)) ++found;
        return found;
    };
    // Six drawings on three pages, but only two different pictures. Just the noise may be stored
    // as JPEG, which is what DCTDecode means; the two-coloured one must stay exact.
    EXPECT_EQ(count("/Subtype /Image"), 2);
    EXPECT_EQ(count("/DCTDecode"), 1) << "which loses detail, as photographs may";
}

TEST_F(Rendering, KeepsShapesWhereTheResolutionsOfTheAxesDiffer) {
    Settings settings;
    settings.devmode.dmPrintQuality = 100;
    settings.devmode.dmYResolution = 200;
    // dmFields names the members that count; without this flag the vertical resolution could be
    // passed over.
    settings.devmode.dmFields |= DM_YRESOLUTION;
    Program program(settings);
    EXPECT_EQ(GetDeviceCaps(program.dc, LOGPIXELSY), 200);
    ASSERT_GT(program.start(), 0);
    program.page(kGreen);
    const auto result = program.finish();
    const QImage picture = side(result, 1);
    // The sheet has twice as many device pixels to the inch down as across. The ratio of A4 shows
    // that the picture evens this out, and the points on either side of the middle show that the
    // drawing was evened out with it.
    EXPECT_NEAR(static_cast<double>(picture.height()) / picture.width(), 297.0 / 210, 0.01);
    EXPECT_EQ(colourAt(picture, 0.25, 0.45), kWhite);
    EXPECT_EQ(colourAt(picture, 0.25, 0.55), kGreen);
    EXPECT_EQ(colourAt(picture, 0.9, 0.9), kGreen);
}

TEST_F(Rendering, PrintsBothSidesAndMakesCopiesAsTheDeviceDoes) {
    struct Case {
        const char* name;
        SHORT duplex, collate;
        std::vector<COLORREF> sides;
    };
    // Uncollated copies repeat a whole sheet, so two-sided red and green come out as a pair twice.
    // The third page has a sheet to itself, and no blank back is written for it.
    const Case cases[] = {
        {"one by one", DMDUP_SIMPLEX, DMCOLLATE_FALSE, {kRed, kRed, kGreen, kGreen, kBlue, kBlue}},
        {"collated", DMDUP_SIMPLEX, DMCOLLATE_TRUE, {kRed, kGreen, kBlue, kRed, kGreen, kBlue}},
        {"two-sided", DMDUP_VERTICAL, DMCOLLATE_FALSE, {kRed, kGreen, kRed, kGreen, kBlue, kBlue}}};
    for (const Case& one : cases) {
        SCOPED_TRACE(one.name);
        Settings settings;
        // A low resolution keeps the many sides of these cases small; only their colours matter.
        settings.devmode.dmPrintQuality = settings.devmode.dmYResolution = 50;
        settings.devmode.dmCopies = 2;
        settings.devmode.dmDuplex = one.duplex;
        settings.devmode.dmCollate = one.collate;
        Program program(settings);
        ASSERT_GT(program.start(), 0);
        for (const COLORREF colour : {kRed, kGreen, kBlue}) program.page(colour);
        const auto result = program.finish();
        std::vector<COLORREF> sides;
        for (int i = 1; std::filesystem::exists(platform::spooler::fileOfSide(result.output, i)); ++i) {
            sides.push_back(colourAt(side(result, i), 0.75, 0.75));
            EXPECT_EQ(colourAt(side(result, i), 0.25, 0.25), kWhite);
            // Removed once it is read, so that nothing of this case is left for the next one to
            // find.
            std::filesystem::remove(platform::spooler::fileOfSide(result.output, i));
        }
        EXPECT_EQ(sides, one.sides);
        std::string places;
        for (const auto& side : platform::printLog(static_cast<DWORD>(program.job)).sides)
            places += std::to_string(side.sheet) + (side.back ? "b " : "f ");
        // The log holds each side once, however many copies were made, with "f" for fronts and "b"
        // for backs.
        EXPECT_EQ(places, one.duplex == DMDUP_SIMPLEX ? "1f 2f 3f " : "1f 1b 2f ");
    }
}

TEST_F(Rendering, PausesAndCancelsWhileADocumentIsStillWritten) {
    Settings settings;
    Program program(settings);
    ASSERT_GT(program.start(), 0);
    const auto job = static_cast<DWORD>(program.job);
    program.page(kRed);
    const auto printed = [&] { return platform::spooler::findJob(job)->state().pagesPrinted; };
    // The page is printed while the document is still open, on the spooler's side, so the test has
    // to wait for it.
    ASSERT_TRUE(soon([&] { return printed() == 1; }));

    controlJob(job, JOB_CONTROL_PAUSE);
    program.page(kGreen);
    // Nothing signals that a page was held back, so the test gives the printer time in which it
    // could have printed and then looks at the count.
    std::this_thread::sleep_for(milliseconds(50));
    EXPECT_EQ(printed(), 1u);
    controlJob(job, JOB_CONTROL_RESUME);
    ASSERT_TRUE(soon([&] { return printed() == 2; }));

    // From another thread, in the middle of a page.
    ASSERT_GT(StartPage(program.dc), 0);
    // Joined at once, so the calls below surely come after the cancelling. Each of them has to
    // fail, though the program never cancelled anything on its own thread.
    std::thread([&] { EXPECT_TRUE(CancelDC(program.dc)); }).join();
    EXPECT_FALSE(TextOutW(program.dc, 0, 0, u"late", 4));
    EXPECT_LE(EndPage(program.dc), 0);
    EXPECT_LE(EndDoc(program.dc), 0);
    EXPECT_EQ(waitForJob(job, seconds(120)).stage, JobStage::Cancelled);
    const auto folder = platform::hostPath(u"C:\\out");
    // A cancelled job leaves no output behind, also none of the two pages that were already
    // printed.
    EXPECT_TRUE(!std::filesystem::exists(folder) || std::filesystem::is_empty(folder));
}

TEST_F(Rendering, FailsJobsWhoseSpooledPagesAreDamaged) {
    // Appends the words as they lie in memory. A record is a kind, a length in bytes and then its
    // data: 1 for settings, 2 for a page.
    const auto text = [](std::initializer_list<std::uint32_t> words) {
        std::string bytes;
        for (const std::uint32_t word : words)
            bytes.append(reinterpret_cast<const char*>(&word), sizeof word);
        return bytes;
    };
    // The mark is 8 bytes long and a record's head another 8, so its data begin at 16. Added to
    // the length 0xFFFFFFF0 this is 2 to the power of 32, so an end worked out in 32 bits would
    // come to 0 and seem to fit. Settings filled with 0xFF claim far greater sizes inside than the
    // 300 bytes they have.
    const std::string mark = "Pages 1\n", devmode(300, '\xFF');
    const std::pair<const char*, std::string> cases[] = {
        {"no pages at all", ""},
        {"another file", "GIF89a, and so on"},
        {"a cut mark", "Page"},
        {"an unknown record", mark + text({77, 4, 0})},
        {"a cut head", mark + text({2})},
        {"a page longer than the file", mark + text({2, 0xFFFFFFF0, 1, 2, 3})},
        {"a page that is no metafile", mark + text({2, 8, 1, 2})},
        {"settings larger than their record", mark + text({1, 300}) + devmode + text({2, 8, 1, 2})},
        {"settings without end", mark + text({1, 0xFFFFFFF0}) + devmode}};
    for (const auto& [name, bytes] : cases) {
        SCOPED_TRACE(name);
        // The printing functions take pointers to text they might change, hence copies of their
        // own.
        std::u16string printerName = kPrinter, title = u"Damaged", datatype = u"NT EMF 1.008";
        HANDLE printer = nullptr;
        ASSERT_TRUE(OpenPrinterW(printerName.data(), &printer, nullptr));
        DOC_INFO_1W document{title.data(), nullptr, datatype.data()};
        // Hands the bytes to the spooler directly as a ready metafile document, since drawing
        // through a device context could not produce such damage.
        const DWORD job = StartDocPrinterW(printer, 1, reinterpret_cast<LPBYTE>(&document));
        DWORD written = 0;
        std::string data = bytes;
        WritePrinter(printer, data.data(), static_cast<DWORD>(data.size()), &written);
        EndDocPrinter(printer);
        ClosePrinter(printer);
        const auto result = waitForJob(job, seconds(120));
        EXPECT_EQ(result.stage, JobStage::Failed);
        // A failed job also has to say why.
        EXPECT_FALSE(result.problem.empty());
        // Takes the failed job out of the queue before the next case begins.
        controlJob(job, JOB_CONTROL_DELETE);
    }
}

}  // namespace
