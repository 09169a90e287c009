// What the printer makes of a side: mirrors, negatives, other colours, another size.
#include <zlib.h>

#include <regex>

#include <QImageReader>

#include "drivercore/devmode.h"
#include "drivercore/printer.h"
#include "standins/device/device_file.h"
#include "support.h"

using namespace rendering_tests;
namespace core = platform::drivercore;

namespace {

// Sizes are in micrometres: A4 is 210 by 297 mm with margins of 5 mm at the left, top and bottom
// and 30 mm at the right. What can be printed on therefore runs from 5 to 180 mm across and from 5
// to 292 mm down. The uneven sides show whether an effect turns about the printable area or about
// the sheet. At 100 dpi a sheet has 827 by 1169 pixels of 0.254 mm, and the numbers in the tests
// follow from this. MirrorPrint and NegativePrint are chosen by the tests too, though this text
// does not spell them out.
constexpr char kDescription[] = R"(
*ModelName: "Test"
*PostScript: TRUE
*MaxCopies: 9
*Feature: PaperSize { *Role: PAPER_SIZE
  *Option: A4 { *Id: 9 *Size: 210000 297000 *Unprintable: 5000 5000 30000 5000 }
  *Option: Roll { *Id: 300 *Size: 1117600 15000000 } }
*Feature: Resolution { *Role: RESOLUTION *Option: 100dpi { *Dpi: 100 } }
*Feature: Duplex { *Role: DUPLEX *Option: None { *Id: 1 } *Option: Long { *Id: 2 } *Option: Short { *Id: 3 } }
*Switch: ZVMirrorPrint "Mirror the page" {}
*Feature: ColorModel { *Role: COLOR *Option: CMYK { *Id: 2 } *Option: Gray { *Id: 1 } }
*Feature: JCLZVPrintInGrayScale { *Option: Color *Option: Mono }
*Feature: ZVPrintInSepia { *Option: Off *Option: On }
*Feature: Thriftmode { *Option: OFF *Option: ON }
*Feature: ZVPrinterClass { *Option: Office *Option: ZVPlotvane }
*Feature: ZVPDLType { *Option: PDL_PCL6 *Option: PDL_PS *Option: PDL_ZVGL2 }
*Feature: ZVTransverse { *Option: Off *Option: On }
*Switch: ZVCenterOnPage "Centre on the paper" {}
*Feature: ZVImageShift { *Option: TRUE *Option: FALSE }
*Feature: InputBin { *Option: AUTO *Option: Roll2 }
*Switch: ZVSaveRollPaper "Cut blank ends" {}
*Switch: ZVAutorotate "Turn pages to save paper" {}
*Feature: ZVPrintWithMargins { *Option: Standard *Option: OversizePaper *Option: Clip *Option: NoMargins }
*Switch: ZVRemoveMarginsBetweenPages "No margins between pages" {}
*Feature: ZVBorderless { *Option: Automatic *Option: Manual }
*Feature: Stapling { *Option: None *Option: 1left *Option: 2top *Option: Stitching }
*Feature: Punching { *Option: None *Option: Right *Option: Top }
*Feature: ZVPunchUnitType { *Option: ZV2HolePunch *Option: ZV4HolePunch }
*Feature: AccessoryOutputBins { *Option: None *Option: 500Stapler }
*Feature: Folding { *Option: None *Option: HalfFold *Option: HalfFoldNarrow *Option: LetterFold }
*Feature: OHTInterleave { *Option: Off *Option: Blank *Option: Printed }
*Switch: TextAsBlack "All text in black" {}
*Feature: ZVContrast { *Option: On *Option: High }
*Feature: ZVLitheglow { *Option: On *Option: High }
*Feature: ZVSharpness { *Option: On *Option: High }
*Feature: ZVSmoothing { *Option: On *Option: High }
*Feature: Orientation { *Role: ORIENTATION *Option: PORTRAIT { *Id: 1 } *Option: LANDSCAPE_CC90 { *Id: 2 } }
)";
using Choice = std::pair<const char*, const char*>;

// Gives each test a printer described by kDescription. A test fills `block` where it needs a scale
// or a shift, then calls print(), which packs the named choices and `block` into one devmode, runs
// a whole job and returns its result. googletest makes a new fixture for every test, but within
// one test `block` keeps its values from one print() to the next.
class Effects : public Rendering {
protected:
    void SetUp() override {
        Rendering::SetUp();
        const std::u16string file = u"C:\\test.gpd";
        // The description has to be on the disk before the printer and the lookups in print()
        // refer to it.
        std::filesystem::create_directories(platform::hostPath(file).parent_path());
        std::ofstream(platform::hostPath(file)) << kDescription;
        platform::addPrinter({.driver = {.name = u"Test driver", .dataFile = file}});
        description = core::driverAt(file).description;
    }
    /// Two copies of a page: red, with a white quarter, or what `draw` makes of it.
    platform::spooler::JobResult print(const std::vector<Choice>& choices, LPCWSTR output,
                                       const std::function<void(HDC)>& draw = {}, int pages = 1) const {
        core::Settings settings(description);
        settings.copies = 2;
        for (const auto& [name, option] : choices) {
            // The index goes straight into features.at(), so a choice must name a feature that the
            // parsed description has.
            const int feature = description->featureIndex(name);
            settings.choices.choose(
                feature, optionIndex(description->features.at(static_cast<std::size_t>(feature)), option));
        }
        // The devmode is made with room for the private part, which the copy on the next line
        // fills byte for byte. Both must happen before Program takes the devmode, or the job would
        // run without the scale and the shifts.
        core::DevmodeBlock devmode = core::writeDevmode(settings, kPrinter, sizeof block);
        std::memcpy(core::pluginPart(*devmode.get()).data(), &block, sizeof block);
        Program program(devmode.get());
        EXPECT_GT(program.start(output), 0);
        for (int page = 0; page < pages; ++page)
            if (draw) {
                StartPage(program.dc);
                draw(program.dc);
                EndPage(program.dc);
            } else {
                program.page(kRed);
            }
        auto result = program.finish();
        // A job that ends otherwise marks the test as failed with the printer's own words, but the
        // result is still returned, so the checks of the caller run as well.
        EXPECT_EQ(result.stage, platform::spooler::JobStage::Printed) << platform::toUtf8(result.problem);
        return result;
    }
    // Filled by SetUp(); print() turns the names of features and options into indices with it.
    std::shared_ptr<const core::Description> description;
    // Only the header is set at first, all else is zero. Tests change scalePercent or imageShift
    // here before they print.
    PrivateDevmode block{.header = kSettingsHeader};
};

TEST_F(Effects, ChangeWhatIsPrintedAndLeaveTheEdges) {
    // Pure red weighs about 0.3 in a grey: 0.3 * 255 gives 77. Its negative is 255 - 77 = 178,
    // which shows that the page is turned to grey and inverted without one undoing the other.
    constexpr COLORREF kCyan = RGB(0, 255, 255), kBlack = 0, kGrey = RGB(77, 77, 77),
                       kInverseGrey = RGB(178, 178, 178);
    const Choice mirror{"MirrorPrint", "Yes"}, ownMirror{"ZVMirrorPrint", "TRUE"},
        negative{"NegativePrint", "Yes"};
    struct Case {
        std::vector<Choice> choices;
        COLORREF upperLeft, upperRight, below;
    };
    // The page is red but for its upper left quarter, so three points tell the cases apart. A
    // mirror swaps the upper two and leaves the lower one. Both mirrors together must give the
    // same as one, not turn the page back. Saving toner moves red halfway to white, from 0 to 128
    // in green and blue.
    for (const Case& wanted :
         {Case{{}, kWhite, kRed, kRed},
          {{mirror}, kRed, kWhite, kRed},
          {{ownMirror}, kRed, kWhite, kRed},
          {{mirror, ownMirror}, kRed, kWhite, kRed},
          {{negative}, kBlack, kCyan, kCyan},
          {{mirror, negative}, kCyan, kBlack, kCyan},
          {{{"ColorModel", "Gray"}}, kWhite, kGrey, kGrey},
          {{{"JCLZVPrintInGrayScale", "Mono"}}, kWhite, kGrey, kGrey},
          {{{"JCLZVPrintInGrayScale", "Mono"}, negative}, kBlack, kInverseGrey, kInverseGrey},
          {{{"Thriftmode", "ON"}}, kWhite, RGB(255, 128, 128), RGB(255, 128, 128)}}) {
        std::string names;
        for (const auto& [feature, option] : wanted.choices) names += std::string(feature) + " ";
        SCOPED_TRACE(names);
        const auto result = print(wanted.choices, kOutput);
        const QImage sheet = side(result, 1);
        EXPECT_EQ(colourAt(sheet, 0.05, 0.25), wanted.upperLeft);
        EXPECT_EQ(colourAt(sheet, 0.8, 0.25), wanted.upperRight);
        EXPECT_EQ(colourAt(sheet, 0.05, 0.75), wanted.below);
        // On a sheet 210 mm wide these points lie at 2 and 185 mm, both in the margins. They stay
        // white even for a negative, whose white parts turn black, and for a mirrored page, which
        // would reach into the right margin if it were turned about the middle of the sheet.
        for (const double edge : {0.01, 0.88}) EXPECT_EQ(colourAt(sheet, edge, 0.75), kWhite);
        // print() asks for two copies, so the second side is the same page again and must carry
        // the same effects.
        EXPECT_EQ(side(result, 2), sheet);
    }
}

TEST_F(Effects, ScaleAndTurnAPageOnItsPaper) {
    const Choice postScript{"ZVPDLType", "PDL_PS"}, wide{"ZVPrinterClass", "ZVPlotvane"},
        turned{"ZVTransverse", "On"}, centred{"ZVCenterOnPage", "TRUE"};
    struct Case {
        int percent;
        std::vector<Choice> choices;
        QSize paper;
        const char* colours;  // in three rows: "r" for red
    };
    // A4 at 100 dpi: 210 / 25.4 * 100 gives 827 and 297 / 25.4 * 100 gives 1169.
    constexpr int kWidth = 827, kHeight = 1169;
    // With PostScript alone the paper keeps its size and the page is scaled from the upper left:
    // at 50 percent only the point at 0.1, 0.4 meets red, since it shows what lay at about 0.2,
    // 0.8. The wide class scales the paper along with the page, so the pattern stays and centring
    // has nothing to move. 1001 percent leaves page and paper as they are. Turning swaps the sides
    // of the paper and takes the page round clockwise, which brings the white quarter to the upper
    // right.
    for (const Case& wanted : {Case{100, {}, {kWidth, kHeight}, ".rr .rr rrr"},
                               {50, {postScript}, {kWidth, kHeight}, "... r.. ..."},
                               {150, {postScript}, {kWidth, kHeight}, "..r ..r rrr"},
                               {50, {postScript, centred}, {kWidth, kHeight}, "... .r. ..."},
                               {200, {wide}, {2 * kWidth, 2 * kHeight}, ".rr .rr rrr"},
                               {1001, {wide}, {kWidth, kHeight}, ".rr .rr rrr"},
                               {50, {wide, postScript, centred}, {kWidth / 2, kHeight / 2}, ".rr .rr rrr"},
                               {100, {wide, turned}, {kHeight, kWidth}, "r.. r.. rrr"},
                               {50, {wide, turned}, {kHeight / 2, kWidth / 2}, "r.. r.. rrr"}}) {
        SCOPED_TRACE(std::to_string(wanted.percent) + " " + wanted.colours);
        block.scalePercent = wanted.percent;
        const auto result = print(wanted.choices, kOutput);
        const QImage sheet = side(result, 1);
        // One pixel of play, because halving an odd width such as 827 does not come out even.
        EXPECT_NEAR(sheet.width(), wanted.paper.width(), 1);
        EXPECT_NEAR(sheet.height(), wanted.paper.height(), 1);
        std::string colours;
        // The points avoid the border of the white quarter, which lies at 0.44 across and 0.5 down
        // on an unscaled page.
        for (const double y : {0.1, 0.4, 0.75}) {
            if (!colours.empty()) colours += ' ';
            for (const double x : {0.1, 0.6, 0.8}) colours += colourAt(sheet, x, y) == kRed ? 'r' : '.';
        }
        EXPECT_EQ(colours, wanted.colours);
        EXPECT_EQ(side(result, 2), sheet);
    }
}

/// Where the first red lies and where the last, in millimetres: left, top, right, bottom.
std::array<int, 4> redOn(const QImage& sheet) {
    // The edges start out crossed, so any red pixel replaces them. A sheet without red gives its
    // full width and height as left and top, and zeros as right and bottom.
    int left = sheet.width(), top = sheet.height(), right = 0, bottom = 0;
    for (int y = 0; y < sheet.height(); ++y)
        for (int x = 0; x < sheet.width(); ++x)
            if (sheet.pixel(x, y) == qRgb(255, 0, 0)) {
                left = std::min(left, x);
                top = std::min(top, y);
                // One past the last red pixel, so that right minus left is the width of the red
                // area.
                right = std::max(right, x + 1);
                bottom = std::max(bottom, y + 1);
            }
    // 25.4 mm to the inch at 100 dots make 0.254 mm a pixel; 709 pixels are 180 mm. This holds
    // only for sheets printed at 100 dpi.
    const auto millimetres = [](int pixels) { return qRound(pixels * 0.254); };
    return {millimetres(left), millimetres(top), millimetres(right), millimetres(bottom)};
}

TEST_F(Effects, MoveTheImageOnEachSide) {
    // Fills all that can be printed on, so whatever a shift pushes over the edge is cut off there
    // and whatever it uncovers shows as white.
    const auto box = [](HDC dc) {
        fill(dc, 0, 0, GetDeviceCaps(dc, HORZRES), GetDeviceCaps(dc, VERTRES), kRed);
    };
    // With two-sided printing the first two sides are the front and back of the first sheet.
    // Without it the second side is the second copy of the first page, and so a front as well.
    const auto sides = [&](const std::vector<Choice>& choices) {
        const auto result = print(choices, kOutput, box, 2);
        return std::vector{redOn(side(result, 1)), redOn(side(result, 2))};
    };
    using Edges = std::array<int, 4>;
    constexpr Edges kUsual = {5, 5, 180, 292};
    const Choice longEdge{"Duplex", "Long"}, shortEdge{"Duplex", "Short"};
    ImageShiftRecord& shift = block.imageShift;
    shift = {.frontOn = 1, .frontDown = -20, .backDown = 5, .frontRight = 10};
    // Ten to the right takes the left edge from 5 to 15, while the right one stays at 180, where
    // the printable area ends. Twenty up takes the bottom from 292 to 272. The back's own 5 mm
    // plays no part as long as backOn is zero.
    EXPECT_THAT(sides({}), testing::ElementsAre(Edges{15, 5, 180, 272}, Edges{15, 5, 180, 272}));
    EXPECT_THAT(sides({longEdge}), testing::ElementsAre(Edges{15, 5, 180, 272}, kUsual));
    EXPECT_THAT(sides({longEdge, {"ZVImageShift", "FALSE"}}), testing::ElementsAre(kUsual, kUsual));
    shift.backOn = 1;
    // Now the back moves by its own 5 mm: the top goes from 5 to 10 and the bottom is cut off at
    // 292.
    EXPECT_THAT(sides({longEdge}).at(1), (Edges{5, 10, 180, 292}));
    shift.mirrorFront = 1;
    // The back now follows the front and its own 5 mm no longer count. Over the long edge left and
    // right change places, so 10 to the right becomes 10 to the left and the right edge moves from
    // 180 to 170; 20 up stays 20 up.
    EXPECT_THAT(sides({longEdge}).at(1), (Edges{5, 5, 170, 272}));
    // Over the short edge it is up and down that change places: 20 up becomes 20 down, and the top
    // moves from 5 to 25.
    EXPECT_THAT(sides({shortEdge}).at(1), (Edges{15, 25, 180, 292}));
    // Mirrored pages move the same way, also where the paper lies across.
    const Choice mirror{"MirrorPrint", "Yes"}, wide{"ZVPrinterClass", "ZVPlotvane"},
        turned{"ZVTransverse", "On"};
    // The red area looks the same when mirrored, so a difference could only come from a shift that
    // was mirrored along with the page.
    EXPECT_EQ(sides({longEdge, mirror}), sides({longEdge}));
    EXPECT_EQ(sides({wide, turned, mirror}), sides({wide, turned}));
    // Nothing gets lost: all of it shrinks by what the largest shift takes.
    shift = {.frontOn = 1, .reduceToFit = 1, .frontDown = 41, .frontRight = -10};
    // The shift down takes 41 of 287 mm and leaves 246. In proportion the width shrinks from 175
    // to 150 mm, which frees 25 mm. Of these (25 - 10) / 2 = 7.5 mm lie on the left, so the
    // picture begins at 12.5 and ends at 162.5 mm, read as 13 and 163.
    EXPECT_THAT(sides({}).at(0), (Edges{13, 46, 163, 292}));
}

TEST_F(Effects, LayDrawingsOnTheRollAndCutThem) {
    const auto drawing = [](HDC dc) {  // from its left edge to the middle, with blank areas above and below
        const int width = GetDeviceCaps(dc, HORZRES), height = GetDeviceCaps(dc, VERTRES);
        fill(dc, 0, height / 4, width / 2, height / 2, kRed);
    };
    using Measures = std::array<int, 6>;  // of the paper, then of the drawing on it, in millimetres
    // Prints on the wide class, to which the roll settings in these cases apply, and checks in
    // passing that both copies are alike.
    const auto measured = [&](std::vector<Choice> choices) {
        choices.emplace_back("ZVPrinterClass", "ZVPlotvane");
        const auto result = print(choices, kOutput, drawing);
        const QImage sheet = side(result, 1);
        EXPECT_EQ(side(result, 2), sheet);
        const auto [left, top, right, bottom] = redOn(sheet);
        return Measures{
            qRound(sheet.width() * 0.254), qRound(sheet.height() * 0.254), left, top, right, bottom};
    };
    const Choice cut{"ZVSaveRollPaper", "TRUE"}, saving{"ZVAutorotate", "TRUE"},
        postScript{"ZVPDLType", "PDL_PS"}, landscape{"Orientation", "LANDSCAPE_CC90"};
    const auto margins = [](const char* option) { return Choice{"ZVPrintWithMargins", option}; };
    // The drawing covers the left half and the second quarter from the top of the 175 by 287 mm
    // that can be printed on. Cutting leaves its 71 mm with about the margins around them. Turning
    // puts the 210 mm side along the roll instead of 297, and a cut then stops 30 mm below the
    // drawing, the right margin having become the lower one. A landscape page already lies across,
    // so there is nothing to save.
    EXPECT_EQ(measured({}), (Measures{210, 297, 5, 77, 92, 148}));
    EXPECT_EQ(measured({cut}), (Measures{210, 82, 5, 6, 92, 76}));
    EXPECT_EQ(measured({saving}), (Measures{297, 210, 149, 5, 220, 92}));
    EXPECT_EQ(measured({saving, cut}), (Measures{297, 122, 149, 5, 220, 92}));
    EXPECT_EQ(measured({saving, landscape}), measured({landscape}));
    // PostScript printers lay it along the roll.
    EXPECT_EQ(measured({landscape, postScript, cut}), (Measures{153, 210, 5, 49, 148, 92}));
    EXPECT_EQ(measured({landscape, postScript, cut, saving}).at(0), 297);

    // What sticks out is lost.
    std::filesystem::create_directories(platform::deviceFile(kPrinter).parent_path());
    std::ofstream(platform::deviceFile(kPrinter)) << "[roll 2]\nwidth = 80 mm\n";
    const Choice narrow{"InputBin", "Roll2"};
    // The sheet is as wide as the roll, 80 mm, and the right margin still takes 30 of them, which
    // cuts the drawing off at 50.
    EXPECT_EQ(measured({narrow}), (Measures{80, 297, 5, 77, 50, 148}));
    EXPECT_EQ(measured({narrow, saving}), measured({narrow}));
    EXPECT_EQ(measured({narrow, {"ZVTransverse", "On"}}).at(0), 80);

    // Here the page is drawn over the full 210 by 297 mm. Oversize paper adds the margins around
    // it, 35 and 10 mm. Clip keeps the paper and loses what falls into the margins, so red begins
    // at 5 instead of 0. Without margins the page grows slightly about its middle: the top moves
    // from 74 to 73, the middle stays at 148. The manual way keeps the page's size and takes 4 mm
    // off each side of the paper.
    EXPECT_EQ(measured({margins("OversizePaper")}), (Measures{245, 307, 5, 79, 110, 153}));
    EXPECT_EQ(measured({margins("Clip")}), (Measures{210, 297, 5, 74, 105, 148}));
    EXPECT_EQ(measured({margins("NoMargins")}), (Measures{210, 297, 0, 73, 105, 148}));
    EXPECT_EQ(measured({margins("NoMargins"), {"ZVBorderless", "Manual"}}),
              (Measures{202, 289, 0, 70, 101, 144}));

    const Choice joined{"ZVRemoveMarginsBetweenPages", "TRUE"};
    // The margins along the roll go, 5 mm at each end, and the drawing moves up by 5. When the
    // page is turned these are the 5 and 30 mm of its sides, hence 175 instead of 210. With Clip
    // the choice changes nothing.
    EXPECT_EQ(measured({joined}), (Measures{210, 287, 5, 72, 92, 143}));
    EXPECT_EQ(measured({joined, cut}).at(1), 73);
    EXPECT_EQ(measured({joined, saving}), (Measures{297, 175, 149, 0, 220, 87}));
    EXPECT_EQ(measured({joined, margins("Clip")}), (Measures{210, 297, 5, 74, 105, 148}));
}

/// At the usual resolution they would take gigabytes.
TEST_F(Effects, ShowMetresOfARollInAPictureThatTheMemoryHolds) {
    const auto result = print({{"PaperSize", "Roll"}}, kOutput, [](HDC) {});
    // Reads the size from the head of the file, without decoding the picture.
    const QSize size = QImageReader(QString::fromStdString(result.output.string())).size();
    EXPECT_NEAR(static_cast<double>(size.height()) / size.width(), 15000 / 1117.6, 0.01);
    // At 100 dpi the roll would take 4400 by 59055 pixels, about 2.6e8, so this holds only if the
    // resolution was lowered. The ratio above shows that both axes were lowered alike.
    EXPECT_LT(static_cast<double>(size.width()) * size.height(), 2e8);
}

/// What lies in each part of a sheet, three in a row: red, blue, black, or marks in gray.
std::string marksOn(const QImage& sheet) {
    constexpr int kColumns = 3, kRows = 5;
    std::string marks;
    for (int part = 0; part < kColumns * kRows; ++part) {
        const int width = sheet.width() / kColumns, height = sheet.height() / kRows;
        const QImage picture = sheet.copy(part % kColumns * width, part / kColumns * height, width, height);
        std::string seen;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                const QRgb pixel = picture.pixel(x, y);
                // Blue and black come before the test for grey, because both are dark enough to
                // count as marks otherwise.
                seen += pixel == qRgb(255, 0, 0)   ? 'r'
                        : pixel == qRgb(0, 0, 255) ? 'b'
                        : pixel == qRgb(0, 0, 0)   ? 'k'
                        : qGray(pixel) < 225       ? 'x'
                                                   : '.';
            }
        if (part > 0 && part % kColumns == 0) marks += ' ';
        constexpr std::string_view kOrder = "rbkx.";
        // The first mark in this order that occurs anywhere in the part stands for it, so a fold
        // line that runs through the red square reads as "r". Every pixel adds one of the five
        // marks, so one is found as long as the part has pixels.
        marks += *std::ranges::find_if(kOrder, [&](char mark) { return seen.find(mark) != seen.npos; });
    }
    return marks;
}

TEST_F(Effects, ShowWhatBecomesOfTheSheets) {
    const auto draw = [](HDC dc) {  // red in the middle, blue letters below
        const int width = GetDeviceCaps(dc, HORZRES), height = GetDeviceCaps(dc, VERTRES);
        fill(dc, width / 2, height / 2, width / 2 + 40, height / 2 + 40, kRed);
        SetTextColor(dc, kBlue);
        SetBkMode(dc, TRANSPARENT);
        TextOutW(dc, width / 2, height * 9 / 10, u"HHH", 3);
    };
    const Choice longEdge{"Duplex", "Long"}, shortEdge{"Duplex", "Short"}, staple{"Stapling", "1left"},
        fourHoles{"ZVPunchUnitType", "ZV4HolePunch"}, landscape{"Orientation", "LANDSCAPE_CC90"};
    const std::string plain = "... ... .r. ... .b.", blank = "... ... ... ... ...";
    struct Case {
        std::vector<Choice> choices;
        std::vector<std::string> sides;  // of two pages
    };
    // On the back a staple shows where it comes through the sheet: at the upper right when turned
    // over the long edge, at the lower left over the short one. A fold across the page shows left
    // and right of the red square, a lengthwise one above and below it. Sheets between
    // transparencies follow their page, blank or with the same print.
    for (const Case& wanted :
         {Case{{}, {plain, plain}},
          {{staple}, {"x.. ... .r. ... .b.", "x.. ... .r. ... .b."}},
          {{staple, longEdge}, {"x.. ... .r. ... .b.", "..x ... .r. ... .b."}},
          {{staple, shortEdge}, {"x.. ... .r. ... .b.", "... ... .r. ... xb."}},
          {{staple, landscape, {"AccessoryOutputBins", "500Stapler"}},
           {"..x ... .r. .b. ...", "..x ... .r. .b. ..."}},
          {{{"Stapling", "2top"}}, {"x.x ... .r. ... .b.", "x.x ... .r. ... .b."}},
          {{{"Punching", "Right"}}, {"... ..x .r. ..x .b.", "... ..x .r. ..x .b."}},
          {{{"Punching", "Right"}, fourHoles}, {"..x ..x .r. ..x .bx", "..x ..x .r. ..x .bx"}},
          {{{"Punching", "Top"}, fourHoles}, {"x.x ... .r. ... .b.", "x.x ... .r. ... .b."}},
          {{{"Folding", "HalfFold"}}, {"... ... xrx ... .b.", "... ... xrx ... .b."}},
          {{{"Folding", "HalfFoldNarrow"}}, {".x. .x. .r. .x. .b.", ".x. .x. .r. .x. .b."}},
          {{{"Folding", "HalfFold"}, landscape}, {".x. .x. .r. .b. .x.", ".x. .x. .r. .b. .x."}},
          {{{"Folding", "LetterFold"}}, {"... xxx .r. xxx .b.", "... xxx .r. xxx .b."}},
          {{{"TextAsBlack", "TRUE"}}, {"... ... .r. ... .k.", "... ... .r. ... .k."}},
          {{{"OHTInterleave", "Blank"}}, {plain, blank, plain, blank}},
          {{{"OHTInterleave", "Printed"}}, {plain, plain, plain, plain}}}) {
        std::string names;
        for (const auto& [feature, option] : wanted.choices) names += std::string(feature) + option + " ";
        SCOPED_TRACE(names);
        // The second copy of each sheet follows at once.
        const auto result = print(wanted.choices, kOutput, draw, 2);
        // Copies are made sheet by sheet, so the expected sides are repeated in groups of this
        // size. A transparency and the sheet after it form such a group too: four sides for two
        // pages.
        const std::size_t sidesOfSheet =
            wanted.sides.size() == 4 || names.find("Duplex") != names.npos ? 2 : 1;
        std::vector<std::string> sides;
        for (std::size_t at = 0; at < wanted.sides.size(); at += sidesOfSheet)
            for (int copy = 0; copy < 2; ++copy)
                sides.insert(sides.end(), wanted.sides.begin() + static_cast<long>(at),
                             wanted.sides.begin() + static_cast<long>(at + sidesOfSheet));
        std::vector<std::string> printed;
        // Reads on until there is no further side, so that surplus sides fail the comparison as
        // well as lacking ones.
        for (int number = 1; !side(result, number).isNull(); ++number)
            printed.push_back(marksOn(side(result, number)));
        EXPECT_EQ(printed, sides);
    }
}

TEST_F(Effects, CorrectPhotosAsChosen) {
    const auto draw = [](HDC dc) {  // dark on the left, light on the right
        const BITMAPINFO format{{.biSize = sizeof(BITMAPINFOHEADER),
                                 .biWidth = 2,
                                 .biHeight = 1,
                                 .biPlanes = 1,
                                 .biBitCount = 32}};
        const std::uint32_t tones[] = {0x646464, 0x9C9C9C};
        StretchDIBits(dc, 0, 0, GetDeviceCaps(dc, HORZRES), GetDeviceCaps(dc, VERTRES), 0, 0, 2, 1, tones,
                      &format, DIB_RGB_COLORS, SRCCOPY);
    };
    struct Case {
        const char* feature;
        int dark, light;
    };
    // The tones are 0x64 = 100 and 0x9C = 156, 28 on either side of 128. Without a choice they
    // come out unchanged. Contrast and sharpness drive them apart, smoothing brings them closer,
    // and the glow lifts both, the dark one more.
    for (const Case& wanted : {Case{nullptr, 100, 156},
                               {"ZVContrast", 87, 169},
                               {"ZVLitheglow", 142, 188},
                               {"ZVSharpness", 90, 167},
                               {"ZVSmoothing", 111, 146}}) {
        std::vector<Choice> choices;
        if (wanted.feature) choices.emplace_back(wanted.feature, "High");
        const QImage sheet = side(print(choices, kOutput, draw), 1);
        // Both points lie well inside their halves: the picture runs from pixel 20 to 709 and its
        // tones meet near 364.
        EXPECT_NEAR(qGray(sheet.pixel(60, 500)), wanted.dark, 1) << choices.size() << wanted.dark;
        EXPECT_NEAR(qGray(sheet.pixel(660, 500)), wanted.light, 1) << wanted.light;
    }
}

/// What a document holds, unpacked: its pictures and the drawing commands of its pages.
std::vector<std::string> partsOf(const std::filesystem::path& document) {
    std::ifstream file(document, std::ios::binary);
    const std::string pdf{std::istreambuf_iterator<char>(file), {}};
    std::vector<std::string> parts;
    for (std::size_t at = 0; (at = pdf.find("/FlateDecode", at)) != pdf.npos;) {
        // The data begin right after this word and its line break, seven characters in all.
        at = pdf.find("stream\n", at) + 7;
        // 64 KiB is the room for one unpacked part, so the tests keep pages and pictures small.
        // uncompress() stops at the end of the compressed data, which is why it may be given all
        // the rest of the file, and it reports the true length in `size`.
        std::string& part = parts.emplace_back(1 << 16, ' ');
        uLongf size = part.size();
        uncompress(reinterpret_cast<Bytef*>(part.data()), &size,
                   reinterpret_cast<const Bytef*>(pdf.data() + at), pdf.size() - at);
        part.resize(size);
    }
    return parts;
}

/// How far from the left the corners of its shapes lie, in device pixels.
std::vector<int> cornersOn(const std::filesystem::path& document) {
    const std::string page = partsOf(document).at(0);
    // Matches the PDF operators that begin a path or draw a line, "x y m" and "x y l", and keeps
    // x. It needs whole numbers, as coordinates in device pixels are.
    const std::regex corner(R"((\d+) \d+ [ml]\n)");
    std::vector<int> corners;
    for (std::sregex_iterator at(page.begin(), page.end(), corner), end; at != end; ++at)
        corners.push_back(std::stoi((*at)[1]));
    return corners;
}

TEST_F(Effects, MirrorADocumentsPagesWithoutMakingPicturesOfThem) {
    // The printable area in pixels: 5 mm are 20, and the right margin of 30 mm is 118.
    constexpr int kLeft = 20, kRight = 827 - 118;
    std::vector<int> corners = cornersOn(print({}, u"C:\\out\\usual.pdf").output);
    // Keeps the comparison below from passing on two empty lists, as it would if pages became
    // pictures and had no corners left.
    EXPECT_GE(corners.size(), 8u);
    // Turned about the middle of the printable area, 20 becomes 709 and 709 becomes 20. The order
    // of the corners must stay the same too.
    for (int& corner : corners) corner = kLeft + kRight - corner;
    EXPECT_EQ(cornersOn(print({{"MirrorPrint", "Yes"}}, u"C:\\out\\mirrored.pdf").output), corners);
}

TEST_F(Effects, ChangeTheColoursOfADocumentsShapesAndPictures) {
    const auto draw = [](HDC dc) {
        const BITMAPINFO format{{.biSize = sizeof(BITMAPINFOHEADER),
                                 .biWidth = 1,
                                 .biHeight = 1,
                                 .biPlanes = 1,
                                 .biBitCount = 32}};
        const std::uint32_t red = 0xFF0000;
        StretchDIBits(dc, 0, 0, 100, 100, 0, 0, 1, 1, &red, &format, DIB_RGB_COLORS, SRCCOPY);
        fill(dc, 200, 200, 300, 300, kRed);
    };
    const auto parts = partsOf(print({{"ZVPrintInSepia", "On"}}, u"C:\\out\\sepia.pdf", draw).output);
    // Shape and picture must get the same brown: 0x86, 0x62 and 0x3B are 134, 98 and 59, and
    // divided by 255 they give the three fractions here. The picture has a single pixel, so its
    // unpacked data are just these three bytes.
    EXPECT_THAT(parts, testing::Contains(testing::HasSubstr("0.525490224 0.384313732 0.231372550 scn")));
    EXPECT_THAT(parts, testing::Contains("\x86\x62\x3B"));
}

}  // namespace
