/*
 * Turns the settings asked for into ones that can be shown together, overriding choices that
 * exclude each other. Later steps rely on earlier ones: the spooling mode may drop the booklet
 * before the booklet sets the pages per sheet, and that number then decides about scale and paper.
 */
#include "preview/preview_settings.h"

#include <algorithm>

#include "cells.h"
#include "texts/paper_texts.h"

PreviewSettings shownSettings(const PreviewSettings& asked) {
    constexpr int kSmallest = 25, kLargest = 400, kLargestOnRolls = 1000, kBordersForced = 2;
    PreviewSettings shown = asked;
    shown.scalePercent =
        std::clamp(asked.scalePercent, kSmallest, asked.largeFormat ? kLargestOnRolls : kLargest);
    if (asked.spoolingMode != kAllLayoutFunctions) shown.pageOrder = 0;
    if (asked.spoolingMode == kBordersForced) shown.pageBorders = true;
    if (asked.spoolingMode == kNoLayoutFunctions) {
        shown.pagesPerSheetCode = 1;
        shown.pageBorders = false;
        shown.booklet = 0;
        if (!asked.largeFormat) shown.scalePercent = 100;
    }
    if (shown.booklet) shown.pagesPerSheetCode = 2;
    const bool several = pagesOfCode(shown.pagesPerSheetCode) > 1;
    if (!several) shown.pagesPerSheetCode = 1;
    // The fraction is cut off, so a ratio of 0.707 gives 70 percent. If no ratio is found, the
    // clamped percentage from above stays.
    if (asked.printOnOtherPaper) {
        if (asked.largeFormat || !asked.scaleToFit)
            shown.scalePercent = 100;
        else if (const auto ratio = ratioToFit(asked.documentPaper, asked.outputPaper))
            shown.scalePercent = static_cast<int>(*ratio * 100);
    }
    if (several && !asked.largeFormat) shown.scalePercent = 100;
    if (asked.printOnOtherPaper && (several || asked.largeFormat)) {
        // Several pages share the other paper as if it were their own.
        shown.documentPaper = asked.outputPaper;
        shown.printOnOtherPaper = false;
    }
    return shown;
}
