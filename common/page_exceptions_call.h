// What the driver's pages and the library that edits page exceptions tell each other: the library exports one
// function, which gets this block and answers whether the user changed anything.
#pragma once

#include <prcomoem.h>

#include <algorithm>
#include <iterator>
#include <utility>

#include "private_devmode.h"

/// PageExceptionsRecord::inUse is made of these.
enum PageExceptionCode {
    kChapterPages = 1,
    kBlankInsertion = 2,
    kPrintedInsertion = 4,
    kCoverInsertion = 8,
};

/// The record's text lists the pages that the exceptions are about, such as "2,5-7". People also part them by
/// blanks or semicolons.
constexpr bool namesPage(const PageExceptionsRecord& exceptions, int page) {
    int number = 0, before = 0;
    bool isRange = false;  // from `before` on
    for (std::size_t i = 0; i <= std::size(exceptions.text); ++i) {
        const WCHAR c = i < std::size(exceptions.text) ? exceptions.text[i] : u'\0';
        if (c >= u'0' && c <= u'9') {
            number = std::min(number * 10 + (c - u'0'), 100'000'000);
            continue;
        }
        if (number != 0) {
            const auto [low, high] = std::minmax({isRange ? before : number, number});
            if (low <= page && page <= high) return true;
            before = std::exchange(number, 0);
            isRange = false;
        }
        if (!c) return false;
        if (c == u'-')
            isRange = before != 0;
        else if (c != u' ')
            before = 0, isRange = false;
    }
    return false;
}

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
