#include "preview/preview_settings.h"

#include <algorithm>
#include <optional>

#include "cells.h"

namespace {

/// At which the document fills the other paper in one direction. Nothing for a document without a size.
std::optional<int> percentToFit(SIZE document, SIZE output) {
    if (document.cx <= 0 || document.cy <= 0) return {};
    const std::int64_t wide = std::int64_t{100} * output.cx / document.cx;
    const std::int64_t high = std::int64_t{100} * output.cy / document.cy;
    return static_cast<int>(std::min({wide, high, std::int64_t{INT32_MAX}}));
}

}  // namespace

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
    if (asked.printOnOtherPaper) {
        if (asked.largeFormat || !asked.scaleToFit)
            shown.scalePercent = 100;
        else if (const auto fitting = percentToFit(asked.documentPaper, asked.outputPaper))
            shown.scalePercent = *fitting;
    }
    if (several && !asked.largeFormat) shown.scalePercent = 100;
    if (asked.printOnOtherPaper && (several || asked.largeFormat)) {
        // Several pages share the other paper as if it were their own.
        shown.documentPaper = asked.outputPaper;
        shown.printOnOtherPaper = false;
    }
    return shown;
}
