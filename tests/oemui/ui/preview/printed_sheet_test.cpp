// The picture of the sheet beside the sheet that comes out of the printer.
#include "../../../printproc/support.h"
#include "cells.h"
#include "preview/sheet_layout.h"
#include "settings/settings_codes.h"

using namespace printproc_tests;
using namespace preview;

namespace {

struct Choice {
    int code = 1;  // pages per sheet
    int order = 0;
    int booklet = 0;
    SHORT orientation = DMORIENT_PORTRAIT;
    bool flipPagesUp = false;

    std::string name() const {
        return "code " + std::to_string(code) + ", order " + std::to_string(order) + ", booklet " +
               std::to_string(booklet) + (orientation == DMORIENT_PORTRAIT ? ", portrait" : ", landscape") +
               (flipPagesUp ? ", pages up" : "");
    }
};

/// Where a page lies on a sheet held so that it can be read, in hundredths.
struct Place {
    DWORD page;
    int x, y;
    bool operator==(const Place& other) const {
        constexpr int kGaps = 6;  // the picture has wider ones
        return page == other.page && std::abs(x - other.x) <= kGaps && std::abs(y - other.y) <= kGaps;
    }
    friend void PrintTo(const Place& place, std::ostream* out) {
        *out << place.page << " at " << place.x << "," << place.y;
    }
};
struct Seen {
    bool portrait;
    std::vector<Place> pages;
};

Seen seenOnPaper(const platform::PrintedSide& side) {
    Seen seen{side.paper.cx < side.paper.cy, {}};
    for (const auto& page : side.pages) {
        const Spot middle = spotOf(side, page, 0.5, 0.5), end = spotOf(side, page, 1, 0.5);
        // Text that runs upwards is read with the left edge on top.
        const bool turned = end.y < middle.y;
        EXPECT_TRUE(turned || end.x > middle.x);
        seen.pages.push_back(turned ? Place{page.page, 100 - middle.y, middle.x}
                                    : Place{page.page, middle.x, middle.y});
        if (turned) seen.portrait = side.paper.cx > side.paper.cy;
    }
    return seen;
}

Seen seenInPicture(const SheetLayout& layout, DWORD pageCount) {
    Seen seen{layout.portrait, {}};
    for (const PageCell& cell : layout.cells) {
        const auto part = [](LONG from, LONG to, LONG first, LONG size) {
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

class PrintedSheet : public PrintProcessor {
protected:
    /// Both sides of the first sheet.
    static platform::PrintLog printSheet(const Choice& choice, int pages) {
        const DWORD perSide = static_cast<DWORD>(pagesOfCode(choice.code));
        platform::scriptJobAttributes([=](ATTRIBUTE_INFO_3& attributes) {
            attributes.dwJobNumberOfPagesPerSide = perSide;
            attributes.dwDrvNumberOfPagesPerSide = 1;
        });
        Settings settings;
        settings.devmode.dmOrientation = settings.block.orientation = choice.orientation;
        settings.devmode.dmDuplex = settings.block.duplex = static_cast<SHORT>(
            duplexBinding(choice.code, choice.orientation, choice.flipPagesUp, choice.booklet != 0));
        settings.block.flipPagesUp = choice.flipPagesUp;
        settings.block.pagesPerSheetCode = choice.code;
        settings.block.pageOrderIndex = choice.order;
        settings.block.booklet = choice.booklet;
        Program program(settings);
        for (int i = 0; i < pages; ++i) program.page();
        EXPECT_EQ(program.finish().stage, platform::spooler::JobStage::Printed);
        return platform::printLog(program.job);
    }

    static void compare(const Choice& choice) {
        SCOPED_TRACE(choice.name());
        const int pages = choice.booklet ? 8 : pagesOfCode(choice.code) + 1;
        const auto log = printSheet(choice, pages);
        ASSERT_GE(log.sides.size(), 2u);
        const SheetLayout layout = layOutSheet(shownSettings({.orientation = choice.orientation,
                                                              .documentPaper = {2100, 2970},
                                                              .pagesPerSheetCode = choice.code,
                                                              .pageOrder = choice.order,
                                                              .booklet = choice.booklet}),
                                               {0, 0, 400, 400});
        const Seen paper = seenOnPaper(log.sides[0]),
                   picture = seenInPicture(layout, static_cast<DWORD>(pages));
        EXPECT_EQ(paper.portrait, picture.portrait);
        EXPECT_THAT(paper.pages, testing::UnorderedElementsAreArray(picture.pages));

        // Turned over the edge that has the rings, the back reads on upright.
        if (choice.booklet) return;
        const bool longEdge = picture.portrait != choice.flipPagesUp;
        EXPECT_EQ(log.sides[0].settings().dmDuplex, longEdge ? DMDUP_VERTICAL : DMDUP_HORIZONTAL);
        EXPECT_EQ(seenOnPaper(log.sides[1]).portrait, paper.portrait);
    }
};

TEST_F(PrintedSheet, LooksLikeItsPicture) {
    for (const SHORT orientation : {DMORIENT_PORTRAIT, DMORIENT_LANDSCAPE}) {
        for (int code = 1; code <= 6; ++code)
            for (int order = 0; order < (code == 1 ? 2 : 4); ++order)
                compare(
                    {.code = code, .order = order, .orientation = orientation, .flipPagesUp = order == 1});
        for (const int booklet : {1, 2}) compare({.code = 2, .booklet = booklet, .orientation = orientation});
    }
}

}  // namespace
