/*
 * Works out which pages share a side of a sheet, and in what order sheets and copies are printed.
 * Front and Back take a booklet's pages from its folding and other pages as a plain run of
 * consecutive numbers.
 */
#include "sheet_order.h"

#include <algorithm>
#include <numeric>

namespace {

/// Two pages side by side. `second`: the printer has turned the paper for them.
std::vector<DWORD> bookletPages(const Imposition& imposition, DWORD sheet, bool inner, bool second) {
    // Rounded up to whole sheets of four places: 6 pages get 8, the last two empty.
    const DWORD places = (imposition.pageCount + 3) / 4 * 4;
    // For sheet 5 of 8 pages low is 3 and high is 6: the outer side has 6 and 3, the inner one 4
    // and 5.
    const DWORD low = (sheet + 1) / 2;  // on the outer side, beside the high one
    const DWORD high = places - low + 1;
    std::vector<DWORD> pages = inner ? std::vector{low + 1, high - 1} : std::vector{high, low};
    // Turned over its long edge, the paper has its second side the other way round.
    if ((imposition.booklet == Booklet::BoundRight) != (second && imposition.longEdge))
        std::swap(pages[0], pages[1]);
    return pages;
}

Side bookletSide(const Imposition& imposition, DWORD sheet, bool second) {
    // Both sides take their settings from the side printed first. Its page may be an empty place,
    // hence the minimum: sheet 5 of 5 pages, bound left with the outer side first, lists 6 and
    // uses page 5.
    const DWORD firstListed = bookletPages(imposition, sheet, imposition.innerFirst, false)[0];
    return {bookletPages(imposition, sheet, imposition.innerFirst != second, second),
            sheet == 1 ? 1 : std::min(firstListed, imposition.pageCount)};
}

Side ordinarySide(const Imposition& imposition, DWORD firstPage) {
    Side side{std::vector<DWORD>(imposition.pagesPerSide), firstPage};
    std::iota(side.pages.begin(), side.pages.end(), firstPage);
    return side;
}

}  // namespace

Side Imposition::Front(DWORD sheet) const {
    if (booklet != Booklet::None) return bookletSide(*this, sheet, false);
    return ordinarySide(*this, sheet);
}

Side Imposition::Back(DWORD sheet) const {
    if (booklet != Booklet::None) return bookletSide(*this, sheet, true);
    return ordinarySide(*this, sheet + pagesPerSide);
}

int PageOrder::PageAt(int position) const {
    // Number 3 in a grid of 3 columns and 2 rows: position 0 becomes column 2, row 0, and so page
    // 4 counted from 0.
    const bool downFirst = number == 1 || number == 3, fromRight = number >= 2;
    const int row = position / grid.columns, place = position % grid.columns;
    const int column = fromRight ? grid.columns - 1 - place : place;
    return downFirst ? column * grid.rows + row : row * grid.columns + column;
}

HandTurnedOrder handTurnedOrder(bool backsFirst, bool reverseOrder, bool firstInput, bool secondInput) {
    // Equal inputs make the two passes run in opposite directions: with both true and no reversal,
    // fronts ascend and backs descend.
    const bool frontsAscend = (backsFirst ? secondInput : firstInput) != reverseOrder;
    const bool backsAscend = (backsFirst ? firstInput : secondInput) == reverseOrder;
    return {backsFirst, backsFirst ? backsAscend : frontsAscend, backsFirst ? frontsAscend : backsAscend};
}

std::vector<DWORD> CopyBatches(DWORD copies, DWORD perPass) {
    // At least 1, to keep the division valid. 7 copies at 3 a pass give 3, 3 and 1.
    const DWORD most = std::max<DWORD>(perPass, 1);
    std::vector<DWORD> batches(copies / most, most);
    if (copies % most != 0) batches.push_back(copies % most);
    return batches;
}
