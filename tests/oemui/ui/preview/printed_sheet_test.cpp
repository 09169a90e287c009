// The picture of the sheet beside the sheet that comes out of the printer.
#include "../../../printproc/support.h"
#include "../seen_sheet.h"
#include "cells.h"
#include "devmode_view.h"
#include "drivercore/devmode.h"
#include "drivercore/opened_printer.h"
#include "drivercore/printer.h"
#include "preview/painted_sheet.h"
#include "preview/roll_picture.h"
#include "preview/sheet_layout.h"
#include "settings/settings_codes.h"
#include "sheets/sheet_picture.h"
#include "spooler/print_files.h"
#include "spooler/rendering/escape_answers.h"
#include "spooler/rendering/sheet_settings.h"
#include "testing/core.h"
#include "testing/installed_machine.h"

using namespace printproc_tests;
using namespace preview;
using page_tests::marksInPicture;
using page_tests::marksOnPaper;
using platform::spooler::sheetSettings;

namespace {

struct Paper {
    const char* name;
    SHORT number;
    SIZE size;  // tenths of a millimetre
};
constexpr Paper kA4 = {"A4", DMPAPER_A4, {2100, 2970}}, kLegal = {"Legal", DMPAPER_LEGAL, {2159, 3556}},
                kEnvelope = {"Envelope #10", 20, {1048, 2413}};

// One combination to print and to draw. Code and order are the codes of the settings, not counts:
// code 3 puts four pages on a side.
struct Choice {
    int code = 1;  // pages per sheet
    int order = 0;
    int booklet = 0;
    SHORT orientation = DMORIENT_PORTRAIT;
    bool flipPagesUp = false;
    Paper paper = kA4;

    std::string name() const {
        return paper.name + std::string(", code ") + std::to_string(code) + ", order " +
               std::to_string(order) + ", booklet " + std::to_string(booklet) +
               (orientation == DMORIENT_PORTRAIT ? ", portrait" : ", landscape") +
               (flipPagesUp ? ", pages up" : "");
    }
};

/// Where a page lies on a sheet held so that it can be read, in hundredths.
struct Place {
    DWORD page;
    int x, y;
    // Equal within six hundredths of the sheet in each direction. The matchers below compare with
    // this operator, so it decides how far paper and picture may differ.
    bool operator==(const Place& other) const {
        constexpr int kGaps = 6;  // the picture has wider ones
        return page == other.page && std::abs(x - other.x) <= kGaps && std::abs(y - other.y) <= kGaps;
    }
    // GoogleTest finds this by name and prints a readable place when a comparison fails.
    friend void PrintTo(const Place& place, std::ostream* out) {
        *out << place.page << " at " << place.x << "," << place.y;
    }
};
struct Seen {
    bool portrait;
    std::vector<Place> pages;
};

// Reads a printed side as a person would, who turns the sheet until its text is upright. The
// places and the shape are then given for the sheet as held, which makes them comparable with the
// picture.
Seen seenOnPaper(const platform::PrintedSide& side) {
    Seen seen{side.paper.cx < side.paper.cy, {}};
    for (const auto& page : side.pages) {
        // The middle of the page and the middle of its right edge show which way the text runs. An
        // end above the middle means upwards.
        const Spot middle = spotOf(side, page, 0.5, 0.5), end = spotOf(side, page, 1, 0.5);
        // Text that runs upwards is read with the left edge on top.
        const bool turned = end.y < middle.y;
        // Text may run to the right or upwards; a page that is upside down or runs downwards fails
        // here.
        EXPECT_TRUE(turned || end.x > middle.x);
        // With the left edge on top, the distance from the foot becomes x and the old x becomes y.
        // A page at 30,75 is read at 25,30.
        seen.pages.push_back(turned ? Place{page.page, 100 - middle.y, middle.x}
                                    : Place{page.page, middle.x, middle.y});
        // Held that way, a sheet that is wider than high stands upright, so the comparison is the
        // reverse of the one above.
        if (turned) seen.portrait = side.paper.cx > side.paper.cy;
    }
    return seen;
}

// Gives the middle of each cell in hundredths of the drawn sheet. Cells with numbers beyond the
// job's last page are left out, as nothing is printed there.
Seen seenInPicture(const SheetLayout& layout, DWORD pageCount) {
    Seen seen{layout.portrait, {}};
    for (const PageCell& cell : layout.cells) {
        const auto part = [](LONG from, LONG to, LONG first, LONG size) {
            // Multiplies before dividing, as these are whole numbers. A cell from 100 to 200 on a
            // sheet that starts at 100 and is 200 wide gives (150 - 100) * 100 / 200 = 25.
            return static_cast<int>(((from + to) / 2 - first) * 100 / size);
        };
        if (static_cast<DWORD>(cell.number) <= pageCount)
            seen.pages.push_back(
                {static_cast<DWORD>(cell.number),
                 part(cell.area.left, cell.area.right, layout.sheet.left, widthOf(layout.sheet)),
                 part(cell.area.top, cell.area.bottom, layout.sheet.top, heightOf(layout.sheet))});
    }
    return seen;
}

// Sends one choice down two ways, through the print processor to a print log and through
// shownSettings and layOutSheet to a picture, and compares the two. The same job is then printed
// for turning by hand and compared with the automatic one.
class PrintedSheet : public PrintProcessor {
protected:
    static platform::PrintLog printSheets(const Choice& choice, int pages, bool byHand = false) {
        const DWORD perSide = static_cast<DWORD>(pagesOfCode(choice.code));
        // The job wants several pages on a side while the driver reports one, so arranging them
        // falls to the print processor.
        platform::scriptJobAttributes([=](ATTRIBUTE_INFO_3& attributes) {
            attributes.dwJobNumberOfPagesPerSide = perSide;
            attributes.dwDrvNumberOfPagesPerSide = 1;
        });
        Settings settings;
        // The public part and the driver's own block hold the same orientation and must agree.
        settings.devmode.dmOrientation = settings.block.orientation = choice.orientation;
        settings.devmode.dmPaperSize = choice.paper.number;
        settings.block.flipPagesUp = choice.flipPagesUp;
        settings.block.pagesPerSheetCode = choice.code;
        settings.block.pageOrderIndex = choice.order;
        settings.block.booklet = choice.booklet;
        // The binding is worked out from the block, so the fields above have to be filled in
        // first.
        settings.devmode.dmDuplex = settings.block.duplex = duplexBinding(settings.block);
        settings.block.pageBorders = 1;
        if (byHand) {
            settings.block.manualTwoSided = 1;
            // The public part now asks for single sides, while the block keeps the binding that
            // was worked out above.
            settings.devmode.dmDuplex = DMDUP_SIMPLEX;
        }
        Program program(settings);
        for (int i = 0; i < pages; ++i) program.page();
        EXPECT_EQ(program.finish().stage, platform::spooler::JobStage::Printed);
        return platform::printLog(program.job);
    }

    /// The person who turns the paper gets the same sheets as from a unit that does. The stack goes back as
    /// it came out, so that a back has its top where the front has its foot, unless the front came out upside
    /// down.
    static void compareByHand(const Choice& choice, int pages, const platform::PrintLog& byUnit) {
        const auto log = printSheets(choice, pages, true);
        ASSERT_EQ(log.sides.size(), byUnit.sides.size());
        const bool longEdge = byUnit.sides[0].settings().dmDuplex == DMDUP_VERTICAL;
        // The instructions speak of the pages' top only where it points to the printer.
        const auto instructions = jobRecord(sheetSettings(kPrinter, &log.sides[0].settings())).manualDuplex;
        // The third step is expected just where the binding is along the long edge and the front
        // reads as portrait.
        EXPECT_EQ(instructions.step3 != 0, longEdge && seenOnPaper(byUnit.sides[0]).portrait);
        for (const auto& side : log.sides) {
            // The first half of the sides is the stack that goes back into the printer. Comparing
            // addresses gives the position, as the sides lie one after the other in memory.
            const bool isFirst = &side < &log.sides[log.sides.size() / 2];
            // An empty side has no page number by which to find its counterpart.
            if (side.pages.empty()) continue;
            // The two jobs put out their sides in different order, so they are matched by the
            // first page on them.
            const auto same = std::ranges::find_if(byUnit.sides, [&](const auto& other) {
                return !other.pages.empty() && other.pages[0].page == side.pages[0].page;
            });
            ASSERT_NE(same, byUnit.sides.end());
            EXPECT_THAT(seenOnPaper(side).pages, testing::ElementsAreArray(seenOnPaper(*same).pages));
            // Binding along the long edge turns the first stack round and leaves the second as it
            // is; along the short edge neither is turned.
            for (const auto& page : side.pages) EXPECT_EQ(page.turnedRound, isFirst && longEdge) << page.page;
        }
    }

    static void compare(const Choice& choice) {
        SCOPED_TRACE(choice.name());
        // One page more than fits on a side gives the back something to show: code 3 prints 4 + 1
        // = 5 pages. A booklet has four pages to a sheet, so eight fill two sheets.
        const int pages = choice.booklet ? 8 : pagesOfCode(choice.code) + 1;
        const auto log = printSheets(choice, pages);
        ASSERT_GE(log.sides.size(), 2u);
        // flipPagesUp isn't passed on, as it doesn't change the front; its effect on the binding
        // is checked at the end.
        const PreviewSettings shown = shownSettings({.orientation = choice.orientation,
                                                     .documentPaper = choice.paper.size,
                                                     .pagesPerSheetCode = choice.code,
                                                     .pageOrder = choice.order,
                                                     .pageBorders = true,
                                                     .booklet = choice.booklet});
        const SheetLayout layout = layOutSheet(shown, {0, 0, 400, 400});
        const Seen paper = seenOnPaper(log.sides[0]),
                   picture = seenInPicture(layout, static_cast<DWORD>(pages));
        EXPECT_EQ(paper.portrait, picture.portrait);
        // The order is left open, because the log lists pages as they were played and the layout
        // lists its cells.
        EXPECT_THAT(paper.pages, testing::UnorderedElementsAreArray(picture.pages));
        // A border is a box that matches the first cell exactly. With a single cell such a box
        // doesn't count, as borders belong to sheets with several pages.
        const auto isBorder = [&](const Figure& figure) {
            const auto* const box = std::get_if<Box>(&figure);
            return layout.cells.size() > 1 && box && EqualRect(&box->area, &layout.cells[0].area);
        };
        EXPECT_EQ(log.sides[0].pages.at(0).border.has_value(),
                  std::ranges::any_of(drawSheet(shown, layout), isBorder));

        compareByHand(choice, pages, log);

        // Turned over the edge that has the rings, the back reads on upright.
        if (choice.booklet) return;
        // Upright sheets turn over the long edge and wide ones over the short edge; flipPagesUp
        // swaps the two. A wide sheet with pages up thus binds along the long edge.
        const bool longEdge = picture.portrait != choice.flipPagesUp;
        EXPECT_EQ(log.sides[0].settings().dmDuplex, longEdge ? DMDUP_VERTICAL : DMDUP_HORIZONTAL);
        EXPECT_EQ(seenOnPaper(log.sides[1]).portrait, paper.portrait);
    }
};

TEST_F(PrintedSheet, LooksLikeItsPicture) {
    for (const SHORT orientation : {DMORIENT_PORTRAIT, DMORIENT_LANDSCAPE}) {
        // Code 1 has no arrangement to vary, so its two rounds differ just in flipPagesUp, which
        // goes with order 1 here.
        for (int code = 1; code <= 6; ++code)
            for (int order = 0; order < (code == 1 ? 2 : 4); ++order)
                compare(
                    {.code = code, .order = order, .orientation = orientation, .flipPagesUp = order == 1});
        for (const int booklet : {1, 2}) compare({.code = 2, .booklet = booklet, .orientation = orientation});
        // Long sheets needn't be turned for their pages.
        for (const bool up : {false, true})
            compare({.code = 4, .orientation = orientation, .flipPagesUp = up, .paper = kLegal});
        compare({.code = 2, .order = 2, .orientation = orientation, .paper = kEnvelope});
        compare({.code = 2, .booklet = 1, .orientation = orientation, .paper = kEnvelope});
    }
}

// --- one choice after the other on the sample printers

struct Options {
    const char* file;  // the printer's description
    // Pairs of a feature and its option, as the printer's description names them.
    std::vector<std::pair<const char*, const char*>> chosen;
    // Runs on the settings block after the options above have been written to it; by default it
    // changes nothing.
    std::function<void(PrivateDevmode&)> settings = [](PrivateDevmode&) {};
};

/// A page on its sheet, held so that it can be read; in thousandths of the sheet.
struct Shown {
    int left = 0, top = 0, right = 0, bottom = 0;
    bool upsideDown = false;  // the sheet came out so
    bool mirrored = false;
    std::size_t marks = 0;  // texts behind the sheet's pages

    // Edges may differ by nine thousandths of the sheet, which leaves room for rounding to pixels
    // on both sides. The flags and the number of marks must match exactly.
    bool operator==(const Shown& other) const {
        const auto near = [](int one, int two) { return std::abs(one - two) <= 9; };
        return near(left, other.left) && near(top, other.top) && near(right, other.right) &&
               near(bottom, other.bottom) && upsideDown == other.upsideDown && mirrored == other.mirrored &&
               marks == other.marks;
    }
    friend void PrintTo(const Shown& page, std::ostream* out) {
        *out << page.left << "," << page.top << " to " << page.right << "," << page.bottom
             << (page.upsideDown ? ", upside down" : "") << (page.mirrored ? ", mirrored" : "") << ", "
             << page.marks << " marks";
    }
};

// Prints with sample printer descriptions and draws the same settings. choose() prepares both
// sides: print() and onPaper() use its devmode, while inPicture() uses its sheet. It must
// therefore run before any of them.
class SamplePrinters : public testing::Test {
protected:
    static void SetUpTestSuite() { platform::testing::useInstalledMachine(); }
    static void TearDownTestSuite() { platform::useMachineFolder({}); }

    /// Makes the document's settings, and what an open sheet would know of them.
    void choose(const Options& wanted) {
        namespace core = platform::drivercore;
        const auto file = platform::samplePrinter(wanted.file);
        options = std::make_unique<platform::PrinterOptions>(file);
        name = platform::toUtf16(core::readDescription(file)->modelName);
        // Starts from the printer's own preferences. The references taken next point into this
        // buffer, so it mustn't change its size while they or the sheet are in use.
        devmode = platform::spooler::printingPreferences(name);
        auto& whole = *reinterpret_cast<DEVMODEW*>(devmode.data());
        auto& block = *settingsBlockOf(&whole);
        const core::OpenedPrinter opened(name);
        core::Settings settings = core::printerSettings(core::printerOf(opened.get()));
        // The devmode is read over the printer's settings, so what the document says wins.
        core::readDevmode(whole, settings);
        // Every option is chosen twice, in the options behind the sheet and in the settings that
        // go into the devmode. Otherwise picture and paper would start from different choices.
        for (const auto& [feature, option] : wanted.chosen) {
            ASSERT_TRUE(options->choose(feature, option)) << feature;
            const auto& description = settings.choices.description();
            const int number = description.featureIndex(feature);
            settings.choices.choose(
                number, optionIndex(description.features[static_cast<std::size_t>(number)], option));
        }
        core::updateDevmode(settings, whole);
        // Comes after updateDevmode, which could otherwise overwrite these changes, and before the
        // block is copied into the sheet.
        wanted.settings(block);
        papers.read(name.c_str(), kAnyPort, nullptr);
        sheet = std::make_unique<CZVUiContext>();
        sheet->core = options->block();
        // The sheet holds pointers into the devmode and to the paper list, so these must outlive
        // it.
        sheet->publicPart = &whole;
        sheet->papers = &papers;
        sheet->workingSettings = block;
    }
    const DEVMODEW& document() const { return *reinterpret_cast<const DEVMODEW*>(devmode.data()); }
    platform::PrintedSide print(int pages) const {
        // Logs have to be kept before the job starts, as they are read after it is finished.
        platform::keepPrintLogs();
        Program program(name, &document());
        for (int i = 0; i < pages; ++i) program.page();
        EXPECT_EQ(program.finish().stage, platform::spooler::JobStage::Printed);
        return platform::printLog(program.job).sides.at(0);
    }
    // Works out where the whole page of the document ends up on the paper used, margins included,
    // and turns the result upright if the sheet came out upside down.
    Shown onPaper(const platform::PrintedSide& side) const {
        // These differ when the document is printed on other paper: one is the format of the
        // printed side, the other that of the document.
        const auto paper = sheetSettings(name, &side.settings()).format,
                   own = sheetSettings(name, &document()).format;
        const platform::PlayedPage& page = side.pages.at(0);
        const XFORM& w = page.world;
        const QRect inner = own.printable();
        const auto spot = [&](const QPoint& corner) {  // of the whole page, whose printable part is played
            // The document rectangle matches the printable part, so a corner of the whole page
            // falls outside it. With a margin of 100 the corner at 0 counts as -100 and lands left
            // of the rectangle.
            const double x = page.document.left + (corner.x() - inner.x()) *
                                                      double(page.document.right - page.document.left) /
                                                      inner.width();
            const double y = page.document.top + (corner.y() - inner.y()) *
                                                     double(page.document.bottom - page.document.top) /
                                                     inner.height();
            // Applies the world transform, which holds the scale, shift and rotation of the played
            // page.
            const QPointF device(x * w.eM11 + y * w.eM21 + w.eDx, x * w.eM12 + y * w.eM22 + w.eDy);
            // Device coordinates begin at the printable area, so its offset is added to measure
            // from the edge of the paper.
            const QPointF place = device + paper.printable().topLeft();
            return QPoint(qRound(place.x() * 1000 / paper.physical().width()),
                          qRound(place.y() * 1000 / paper.physical().height()));
        };
        // Two opposite corners are enough; their order along x tells whether the sheet is upside
        // down.
        QPoint first = spot({0, 0}), last = spot({own.physical().width(), own.physical().height()});
        Shown shown{.upsideDown = first.x() > last.x(), .mirrored = paper.mirrored};
        if (shown.upsideDown) {
            // Half a turn maps a point to 1000 minus itself. Corners at 900,850 and 100,150 become
            // 100,150 and 900,850, so left is again less than right.
            first = QPoint(1000, 1000) - first;
            last = QPoint(1000, 1000) - last;
        }
        shown.left = first.x(), shown.top = first.y(), shown.right = last.x(), shown.bottom = last.y();
        shown.marks = static_cast<std::size_t>(
            std::ranges::count(side.pages, true, &platform::PlayedPage::watermarked));
        return shown;
    }
    // Takes the path of the dialog, from the sheet's context through describeSheet and
    // shownSettings to the layout, and measures the first cell against the drawn sheet.
    Shown inPicture() const {
        const PreviewSettings settings = shownSettings(describeSheet(*sheet));
        const SheetLayout layout = layOutSheet(settings, {0, 0, 1000, 1000});
        RECT page = layout.cells.at(0).area;
        // The cell doesn't include the shift to the middle, so it is added here as the drawing
        // would.
        if (settings.centreOnPage) {
            const POINT shift = shiftOfSmallPage(settings, layout, page);
            page = moved(page, shift.x, shift.y);
        }
        const auto part = [](LONG at, LONG from, LONG size) {
            return static_cast<int>((at - from) * 1000 / size);
        };
        const RECT& whole = layout.sheet;
        Shown shown{part(page.left, whole.left, widthOf(whole)),
                    part(page.top, whole.top, heightOf(whole)),
                    part(page.right, whole.left, widthOf(whole)),
                    part(page.bottom, whole.top, heightOf(whole)),
                    settings.oppositeEdge,
                    settings.mirror};
        // Counts labels by their text, so that page numbers aren't taken for watermarks.
        for (const Figure& figure : drawSheet(settings, layout))
            if (const auto* const label = std::get_if<Label>(&figure)) shown.marks += label->text == u"Draft";
        return shown;
    }

    std::u16string name;
    std::vector<BYTE> devmode;
    std::unique_ptr<platform::PrinterOptions> options;
    PaperListCache papers;
    // Declared last and so destroyed first, because it points into the members above.
    std::unique_ptr<CZVUiContext> sheet;
};

TEST_F(SamplePrinters, PutAPageWhereThePictureShowsIt) {
    // The inner lambda copies the percentage, since it is called after the outer one has returned.
    const auto scaled = [](int percent) { return [=](PrivateDevmode& to) { to.scalePercent = percent; }; };
    const auto on = [](int paper, bool fitted, SHORT orientation = DMORIENT_PORTRAIT) {
        return [=](PrivateDevmode& to) {
            // fitToPaper selects the other paper; whether the page is scaled to it depends on
            // scaleToFit alone.
            to.fitToPaper = 1;
            to.fitPaperSize = paper;
            to.scaleToFit = fitted;
            to.orientation = orientation;
        };
    };
    const std::pair centred{"ZVCenterOnPage", "TRUE"}, upsideDown{"ZVOrientRotate180", "True"};
    const struct {
        const char* name;
        Options options;
    } cases[] = {
        {"as it is", {"studio.gpd", {}}},
        {"smaller", {"studio.gpd", {}, scaled(50)}},
        {"in the middle", {"studio.gpd", {centred}, scaled(50)}},
        {"in the middle, upside down", {"studio.gpd", {centred, upsideDown}, scaled(70)}},
        {"larger", {"studio.gpd", {centred}, scaled(150)}},
        {"smaller in PostScript", {"office_ps.gpd", {}, scaled(80)}},
        {"upside down in PostScript", {"office_ps.gpd", {upsideDown}, scaled(80)}},
        {"to the edges", {"studio.gpd", {{"PaperSize", "ZV_BORDERLESS_A4"}}, scaled(50)}},
        {"mirrored", {"studio.gpd", {{"ZVMirrorPrint", "TRUE"}}}},
        {"fitted", {"studio.gpd", {}, on(DMPAPER_LETTER, true)}},
        {"fitted, landscape",
         {"office_pcl.gpd",
          {{"PaperSize", "LETTER"}, {"Orientation", "LANDSCAPE_CC90"}},
          on(DMPAPER_A5, true, DMORIENT_LANDSCAPE)}},
        {"on larger paper", {"office_pcl.gpd", {{"PaperSize", "A5"}}, on(DMPAPER_A4, false)}},
        {"on smaller paper", {"office_pcl.gpd", {}, on(DMPAPER_A5, false)}},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        choose(one.options);
        EXPECT_EQ(onPaper(print(1)), inPicture());
    }
}

// --- staples, holes and folds

TEST_F(SamplePrinters, StapleAndPunchWhereThePictureShowsIt) {
    // Opened with full access, because the next call stores an option in the printer.
    const platform::drivercore::OpenedPrinter office(u"Quorvane Officeline C640", PRINTER_ALL_ACCESS);
    ASSERT_EQ(
        platform::drivercore::storePrinterOption(office.get(), "AccessoryOutputBins", "BookletMakerFinisher"),
        DWORD{ERROR_SUCCESS});
    using Chosen = std::vector<std::pair<const char*, const char*>>;
    const Chosen finishings[] = {{{"Stapling", "1left"}, {"Punching", "Top"}},
                                 {{"Stapling", "2left"}, {"Punching", "Left"}},
                                 {{"Stapling", "Stitching"}, {"Folding", "HalfFold"}}};
    // The option and the code name the same layout in two places and must agree: two pages have
    // code 2, four have code 3 and six have code 4.
    const struct {
        const char* name;
        Chosen chosen;
        int code = 1, booklet = 0;
    } layouts[] = {
        {"one page", {}},
        {"two pages", {{"PagesPerSheet", "2"}}, 2},
        {"six pages", {{"PagesPerSheet", "6"}}, 4},
        {"six pages on long paper", {{"PagesPerSheet", "6"}, {"PaperSize", "LEGAL"}}, 4},
        {"a booklet", {{"Duplex", "Horizontal"}}, 1, 1},
        {"upside down", {{"ZVOrientRotate180", "True"}, {"PagesPerSheet", "4"}}, 3},
        {"a poster upside down", {{"ZVOrientRotate180", "True"}, {"ZVPosterPrinting", "TRUE"}}},
        {"a booklet upside down", {{"ZVOrientRotate180", "True"}, {"Duplex", "Horizontal"}}, 1, 1}};
    for (const auto& layout : layouts)
        for (const SHORT orientation : {DMORIENT_PORTRAIT, DMORIENT_LANDSCAPE})
            for (const Chosen& finishing : finishings) {
                SCOPED_TRACE(std::string(layout.name) + ", " + finishing.back().first + " " +
                             finishing.back().second +
                             (orientation == DMORIENT_PORTRAIT ? "" : ", landscape"));
                // Captures by reference, which holds because choose() calls it within the same
                // round of the loop.
                Options options{"office_pcl.gpd", layout.chosen, [&](PrivateDevmode& to) {
                                    to.orientation = orientation;
                                    to.pagesPerSheetCode = layout.code;
                                    to.booklet = layout.booklet;
                                }};
                options.chosen.insert(options.chosen.end(), finishing.begin(), finishing.end());
                // The orientation is also chosen as an option, to match the one set in the block.
                if (orientation == DMORIENT_LANDSCAPE)
                    options.chosen.emplace_back("Orientation", "LANDSCAPE_CC90");
                choose(options);
                EXPECT_THAT(
                    marksOnPaper(print(1)),
                    testing::UnorderedElementsAreArray(marksInPicture(shownSettings(describeSheet(*sheet)))));
            }
}

// The paper changes its orientation within the job, yet all marks must lie on one physical edge,
// the left one of page 1. That edge is the top of a landscape front and, seen from the back, the
// right of a portrait page or the bottom of a landscape one.
TEST_F(SamplePrinters, StapleAStackAtTheEdgeThatItsFirstPageNames) {
    for (const bool lastFirst : {false, true}) {
        choose({"office_pcl.gpd",
                {{"Stapling", "2left"},
                 {"Duplex", "Vertical"},
                 {"PageOrder", lastFirst ? "BackToFront" : "FrontToBack"}}});
        platform::keepPrintLogs();
        Program program(name, &document());
        DEVMODEW& settings = *reinterpret_cast<DEVMODEW*>(devmode.data());
        for (const SHORT orientation :
             {DMORIENT_PORTRAIT, DMORIENT_LANDSCAPE, DMORIENT_LANDSCAPE, DMORIENT_PORTRAIT}) {
            settings.dmOrientation = orientation;
            // ResetDC is allowed between pages but not within one, so it comes before the page
            // starts.
            ResetDCW(program.dc, &settings);
            program.page();
        }
        EXPECT_EQ(program.finish().stage, platform::spooler::JobStage::Printed);
        // The map sorts by page number, so the expected places hold whichever sheet is printed
        // first.
        std::map<DWORD, std::string> places;
        for (const auto& side : platform::printLog(program.job).sides)
            places[side.pages.at(0).page] = marksOnPaper(side).at(0);
        EXPECT_THAT(places, testing::ElementsAre(std::pair(1, "staple left"), std::pair(2, "staple bottom"),
                                                 std::pair(3, "staple top"), std::pair(4, "staple right")));
    }
}

TEST_F(SamplePrinters, MarkThePagesThatThePictureMarks) {
    // Four pages share the side, so there are four marks, or one if only the first page gets it.
    for (const std::size_t marks : {4u, 1u}) {
        choose({"office_pcl.gpd", {{"PagesPerSheet", "4"}}, [=](PrivateDevmode& to) {
                    to.pagesPerSheetCode = 3;
                    to.watermarkOn = 1;
                    to.firstPageOnly = marks == 1;
                    copyText(to.watermark.text, u"Draft");
                }});
        EXPECT_EQ(onPaper(print(4)).marks, marks);
        EXPECT_EQ(inPicture().marks, marks);
    }
}

TEST_F(SamplePrinters, ChangeThePaperOfDrawingsAsThePictureDoes) {
    // Compares the size alone, as the place on the roll isn't part of what is printed.
    const auto sizeOnRoll = [](const PreviewSettings& settings) {
        const RECT place = layOutOnRoll(settings, {0, 0, 200, 200}, {}).place;
        return std::pair(widthOf(place), heightOf(place));
    };
    for (const char* const paper : {"PaperSize", "PageSize"})
        for (const int percent : {50, 300})
            for (const auto& turned :
                 {std::pair{"ZVTransverse", "Off"}, {"ZVTransverse", "On"}, {"ZVAutorotate", "TRUE"}}) {
                SCOPED_TRACE(paper + std::string(" ") + std::to_string(percent) + " " + turned.first + " " +
                             turned.second);
                // Compares the text; two char pointers would be compared by address.
                const bool postScript = paper == std::string("PageSize");
                choose({postScript ? "wide_ps.gpd" : "wide.gpd",
                        {{paper, "A4"}, turned},
                        [=](PrivateDevmode& to) { to.scalePercent = percent; }});
                const PreviewSettings shown = shownSettings(describeSheet(*sheet));
                // The second picture takes the paper that really came out as its document. Scale
                // and rotation are already contained in that size, so they are switched off and
                // not applied twice.
                PreviewSettings printed = shown;
                const SIZE micrometres = print(1).paper;
                // Turns micrometres into tenths of a millimetre: 210000 / 100 = 2100.
                printed.documentPaper = {micrometres.cx / 100, micrometres.cy / 100};
                printed.scalePercent = 100;
                printed.rotated = printed.autoRotate = false;
                EXPECT_EQ(sizeOnRoll(shown), sizeOnRoll(printed));
            }
}

}  // namespace
