// How a side is divided among its pages: for the sheets that are printed and for their pictures.
#pragma once

struct Grid {
    int columns = 1;
    int rows = 1;
};
struct Cell {
    int column = 0;
    int row = 0;
};

/// Two or six pages lie on their side on most paper; whoever reads them turns the sheet. Wide printers turn
/// it always, and stored settings name the edge over which sheets are turned as if all did: for how pages
/// come out on other printers, ask `pagesLie`.
constexpr bool pagesUsuallyLie(unsigned pages) {
    return pages == 2 || pages == 6;
}

/// Of PrivateDevmode::pagesPerSheetCode; 1 for a code that says nothing.
constexpr int pagesOfCode(int code) {
    constexpr int kPages[] = {1, 2, 4, 6, 9, 16};
    return code >= 1 && code <= 6 ? kPages[code - 1] : 1;
}

/// 1, the code for one page, where nobody offers that many.
constexpr int codeOfPages(int pages) {
    for (int code = 2; code <= 6; ++code)
        if (pagesOfCode(code) == pages) return code;
    return 1;
}

/// Whether a side can be divided among them.
constexpr bool canShareSide(int pages) {
    return pagesOfCode(codeOfPages(pages)) == pages;
}

/// A poster's size is stored as 0 to 3, for 2 to 5 sheets a side.
constexpr int posterTilesPerSide(int size) {
    return size >= 0 && size <= 3 ? size + 2 : 2;
}

/// For 1, 2, 4, 6, 9 or 16 pages; `wide`: the sheet is wider than high.
constexpr Grid gridOf(int pages, bool wide) {
    const Grid grid = pages == 2    ? Grid{2, 1}
                      : pages == 6  ? Grid{3, 2}
                      : pages == 4  ? Grid{2, 2}
                      : pages == 9  ? Grid{3, 3}
                      : pages == 16 ? Grid{4, 4}
                                    : Grid{};
    return wide ? grid : Grid{grid.rows, grid.columns};
}

/// Whether pages lie on their side on a sheet of that size, in any unit: where they fill their cells better
/// so.
constexpr bool pagesLie(int pages, double width, double height) {
    constexpr double kAlmostSquare = 1.02;  // such cells are no reason to turn the sheet
    const bool wide = width > height;
    const Grid grid = gridOf(pages, wide);
    const double cellWidth = width / grid.columns, cellHeight = height / grid.rows;
    return wide ? cellHeight > cellWidth * kAlmostSquare : cellWidth > cellHeight * kAlmostSquare;
}

/// Positions, from 0, run in rows from the top left. For pages that lie on their side the reader turns the
/// sheet: its bottom left corner becomes the top left one. Six pages (positions 0 to 5):
///
///     as printed        as read
///     +---+---+     +---+---+---+
///     | 2 | 5 |     | 0 | 1 | 2 |
///     +---+---+     +---+---+---+
///     | 1 | 4 |     | 3 | 4 | 5 |
///     +---+---+     +---+---+---+
///     | 0 | 3 |
///     +---+---+
constexpr Cell cellAt(Grid grid, int position, bool turned) {
    if (!turned) return {position % grid.columns, position / grid.columns};
    return {position / grid.rows, grid.rows - 1 - position % grid.rows};
}
