// Which pages go on which side of which sheet, and in what order sheets are printed. Nothing here knows a
// printer: pages and sheets are numbers.
#pragma once

#include <windows.h>

#include <vector>

#include "cells.h"

/// One side of a sheet.
struct Side {
    std::vector<DWORD> pages;  // by position; a number beyond the last page stands for an empty cell
    DWORD settingsPage = 0;    // whose settings the side is printed with
};

enum class Booklet { None = 0, BoundLeft = 1, BoundRight = 2 };

/// A sheet is named by the first of the pages in its place, counted on without gaps: 1, 5 and 9 for a
/// booklet. One that is printed on both sides may have an empty back. A booklet of eight pages, bound left:
///
///     Front(1)      Back(1)       Front(5)      Back(5)
///     +---+---+     +---+---+     +---+---+     +---+---+
///     | 8 | 1 |     | 2 | 7 |     | 6 | 3 |     | 4 | 5 |
///     +---+---+     +---+---+     +---+---+     +---+---+
///
/// Where the printer turns the paper over its long edge, a back lies upside down: 7 and 2.
struct Imposition {
    DWORD pagesPerSide = 1;
    // Two pages a side, so that the folded stack reads in order.
    Booklet booklet = Booklet::None;
    bool longEdge = false;    // over which the printer turns the paper
    bool innerFirst = false;  // the side that is inside after folding comes first
    DWORD pageCount = 0;      // needed for booklets only

    Side Front(DWORD sheet) const;
    Side Back(DWORD sheet) const;
};

/// In which order pages fill the cells of a side, as its reader sees them:
///
///     0: 1 2 3    1: 1 3 5    2: 3 2 1    3: 5 3 1
///        4 5 6       2 4 6       6 5 4       6 4 2
struct PageOrder {
    Grid grid;
    int number = 0;  // 0 across, 1 down, 2 and 3 the same from the right

    /// Which of the side's pages, from 0, stands at a position, from 0 in rows from the top left.
    int PageAt(int position) const;
};

/// Both sides without a unit that turns the paper: all sheets go through the printer twice. The stack that
/// comes back may lie the other way round, so each pass has its own end to start at.
struct HandTurnedOrder {
    bool backsFirst = false;
    bool firstPassAscends = true;
    bool secondPassAscends = true;
};
HandTurnedOrder handTurnedOrder(bool backsFirst, bool reverseOrder, bool firstInput, bool secondInput);

/// Copies come in batches of as many as the device makes by itself.
std::vector<DWORD> CopyBatches(DWORD copies, DWORD perPass);
