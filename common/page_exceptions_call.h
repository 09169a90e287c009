// What the driver's pages and the library that edits page exceptions tell each other: the library exports one
// function, which gets this block and answers whether the user changed anything.
#pragma once

#include <prcomoem.h>

#include "private_devmode.h"

/// PageExceptionsRecord::inUse is made of these.
enum PageExceptionCode {
    kChapterPages = 1,
    kBlankInsertion = 2,
    kPrintedInsertion = 4,
    kCoverInsertion = 8,
};

struct PageExceptionsCallBlock {
    const OEMUIPSPARAM* sheet;
    OEMCUIPPARAM* core;
    std::int32_t code;  // of the exception to begin with
    HWND page;
    std::int32_t otherPagesMedia, otherPagesSource;
    std::int32_t bothSides, bothSidesByHand, pagesPerSheet, booklet;  // 0 or 1
    WCHAR helpFile[260];
    WCHAR texts[260];  // the library that holds them
    WCHAR port[260];
    PageExceptionsRecord* records;
    std::int32_t recordCount;
    std::int32_t lowEnd;
};
using PageExceptionsEditor = BOOL(WINAPI*)(PageExceptionsCallBlock* call);
