// The arithmetic of pages and sheets, over all small documents at once.
#include "sheet_order.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>

namespace {

using Pages = std::vector<DWORD>;

Pages upTo(DWORD last) {
    Pages pages(last);
    std::iota(pages.begin(), pages.end(), 1);
    return pages;
}
// Numbers above the last page stand for empty places and are dropped. A 0 would pass and spoil the
// comparison, so it can't go unnoticed.
void append(Pages& to, const Pages& more, DWORD last) {
    std::copy_if(more.begin(), more.end(), std::back_inserter(to), [&](DWORD page) { return page <= last; });
}

TEST(Sheets, HoldEachPageOnceAndInOrder) {
    for (const DWORD perSide : {1, 2, 4, 6, 9, 16})
        for (DWORD pages = 1; pages <= 40; ++pages) {
            const Imposition sheets{.pagesPerSide = perSide};
            Pages read;
            // A sheet is named by the first page number it covers: with 4 a side, sheets start at
            // 1, 9, 17 and so on.
            for (DWORD sheet = 1; sheet <= pages; sheet += 2 * perSide) {
                append(read, sheets.Front(sheet).pages, pages);
                append(read, sheets.Back(sheet).pages, pages);
            }
            EXPECT_EQ(read, upTo(pages)) << perSide << " a side";
        }
}

/// The two sides of a sheet as someone sees them who turns it like a page of the booklet.
struct Opened {
    Pages outer, inner;
};
// The halves are swapped first, because the turning concerns the side printed second, whichever
// that is. Only then are the sides sorted into outer and inner.
Opened openSheet(const Imposition& sheets, DWORD sheet) {
    Pages first = sheets.Front(sheet).pages, second = sheets.Back(sheet).pages;
    if (sheets.longEdge) std::swap(second[0], second[1]);  // printed upside down for someone who turns it so
    if (sheets.innerFirst) std::swap(first, second);
    return {first, second};
}

// Reads the booklet as a person would: through the front halves from the outermost sheet inwards,
// then back outwards through the rear halves. For 8 pages this gives 1, 2 from the first sheet and
// 3, 4 from the second, then 5, 6 from the second and 7, 8 from the first. The counts that are not
// multiples of four check the empty places.
TEST(Sheets, FoldIntoABooklet) {
    for (const Booklet bound : {Booklet::BoundLeft, Booklet::BoundRight})
        for (const bool longEdge : {false, true})
            for (const bool innerFirst : {false, true})
                for (DWORD pages = 1; pages <= 41; ++pages) {
                    const Imposition sheets{2, bound, longEdge, innerFirst, pages};
                    // The half that carries the front cover: the right one when bound on the left,
                    // otherwise the left one.
                    const std::size_t front = bound == Booklet::BoundLeft ? 1 : 0, rear = 1 - front;
                    Pages read, outwards;
                    for (DWORD i = 1; i <= pages; i += 4) {
                        const Opened sheet = openSheet(sheets, i);
                        // Inserting at the front leaves the sheets in reverse, ready for the way
                        // back.
                        outwards.insert(outwards.begin(), i);
                        append(read, {sheet.outer[front], sheet.inner[rear]}, pages);
                        // The settings must come from a page that exists. With 5 pages the
                        // outermost sheet has an empty place for page 8, which can't supply any.
                        EXPECT_LE(sheets.Front(i).settingsPage, pages);
                        EXPECT_EQ(sheets.Front(i).settingsPage, sheets.Back(i).settingsPage);
                    }
                    for (const DWORD i : outwards) {
                        const Opened sheet = openSheet(sheets, i);
                        append(read, {sheet.inner[front], sheet.outer[rear]}, pages);
                    }
                    EXPECT_EQ(read, upTo(pages));
                }
    const Imposition eight{2, Booklet::BoundLeft, true, false, 8};
    // The front holds 8 and 1. The back is 7, 2 and not 2, 7 because turning over the long edge
    // puts it upside down.
    EXPECT_EQ(eight.Front(1).pages, (Pages{8, 1}));
    EXPECT_EQ(eight.Back(1).pages, (Pages{7, 2}));
    const Imposition innerFirst{2, Booklet::BoundLeft, true, true, 8};
    EXPECT_EQ(innerFirst.Front(5).pages, (Pages{4, 5}));
    EXPECT_EQ(innerFirst.Back(5).pages, (Pages{3, 6}));
}

TEST(Sheets, MeetTheirOtherSideWhenTheStackIsPutBack) {
    // Equal inputs: the sheet printed last is taken first.
    for (const bool backsFirst : {false, true})
        for (const bool reverse : {false, true})
            for (const bool first : {false, true})
                for (const bool second : {false, true}) {
                    const HandTurnedOrder order = handTurnedOrder(backsFirst, reverse, first, second);
                    // Whatever the other two arguments are, equal inputs make the passes run in
                    // opposite directions and different inputs make them run the same way.
                    EXPECT_EQ(order.firstPassAscends == order.secondPassAscends, first != second);
                    EXPECT_EQ(order.backsFirst, backsFirst);
                }
    const HandTurnedOrder usual = handTurnedOrder(false, false, true, true);
    EXPECT_TRUE(usual.firstPassAscends);  // 1, 3, 5, then the blank side, 4, 2
}

// Lists the page in each cell, row by row. Order 1 fills down the columns, 2 runs from right to
// left, and 3 goes down the columns starting at the right, so 3, 1, 4, 2 means page 1 sits at the
// top right. The uneven grids catch columns and rows being mixed up.
TEST(Sheets, FillTheirCellsInFourOrders) {
    const auto filled = [](int columns, int rows, int order) {
        const PageOrder pages{{columns, rows}, order};
        std::vector<int> numbers;
        for (int i = 0; i < columns * rows; ++i) numbers.push_back(pages.PageAt(i) + 1);
        return numbers;
    };
    using Numbers = std::vector<int>;
    EXPECT_EQ(filled(2, 2, 0), (Numbers{1, 2, 3, 4}));
    EXPECT_EQ(filled(2, 2, 1), (Numbers{1, 3, 2, 4}));
    EXPECT_EQ(filled(2, 2, 3), (Numbers{3, 1, 4, 2}));
    EXPECT_EQ(filled(3, 2, 1), (Numbers{1, 3, 5, 2, 4, 6}));
    EXPECT_EQ(filled(2, 3, 2), (Numbers{2, 1, 4, 3, 6, 5}));
    EXPECT_EQ(filled(3, 3, 3), (Numbers{7, 4, 1, 8, 5, 2, 9, 6, 3}));
}

TEST(Copies, ComeInBatches) {
    EXPECT_EQ(CopyBatches(3, 2), (Pages{2, 1}));
    // A limit of 0 counts as 1; taken literally, no batch would ever make progress.
    EXPECT_EQ(CopyBatches(3, 0), (Pages{1, 1, 1}));
    EXPECT_EQ(CopyBatches(2, 99), (Pages{2}));
}

}  // namespace
