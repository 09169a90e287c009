/*
 * Finds out whether a custom paper size can be printed on both sides. The driver lists the
 * possible sizes as option keywords, each a range in inches; ICheckCustomSizeDuplexRange parses
 * them and compares, and VCheckCustomSizeDuplex acts on its answer. BStoreCustomDuplexRanges
 * passes the same keywords on as they are, without parsing them.
 */
#include "rules/paper/custom_size.h"

#include <charconv>
#include <cmath>

#include "options/feature_tests.h"
#include "printer_data.h"
#include "rules/layout/layout_choices.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/paper_rules.h"

namespace {
constexpr Feature kRanges = Feature::CustomDUplexableRange;

struct Inches {
    double width, length;
};
/// As people see it, with two decimals.
double inches(LONG tenthsOfMillimetre) {
    // Rounding lets a size meet a limit that is written in short decimals: 990 tenths are 3.8976
    // inches, become 3.9, and so reach a least width of 3.9.
    return std::round(tenthsOfMillimetre / 254.0 * 100) / 100;
}

struct Range {
    Inches least, most;
    // The limits themselves belong to the range. Width and length aren't exchanged, so a size that
    // would fit only when turned doesn't count.
    bool holds(Inches size) const {
        return least.width <= size.width && size.width <= most.width && least.length <= size.length &&
               size.length <= most.length;
    }
};
/// "3.9x5.8x8.5x11.7": least width and length, then most.
std::optional<Range> rangeOf(std::u16string_view text) {
    const auto plain = narrow(text);
    if (!plain) return {};
    double numbers[4];
    const char* next = plain->data();
    const char* const end = next + plain->size();
    for (double& number : numbers) {
        while (next != end && (*next == 'x' || *next == '_')) ++next;
        // Reading stops at the first character that can't belong to the number, and the next round
        // goes on from there. Fewer than four numbers make the whole text unreadable; what follows
        // the fourth is ignored.
        const auto read = std::from_chars(next, end, number);
        if (read.ec != std::errc()) return {};
        next = read.ptr;
    }
    return Range{{numbers[0], numbers[1]}, {numbers[2], numbers[3]}};
}
}  // namespace

int ICheckCustomSizeDuplexRange(const CZVUiContext& sheet) {
    if (!sheet.papers || !sheet.core->pPublicDM) return 0;
    // What is brought to other paper is printed on that.
    const bool isOther = sheet.workingSettings.fitToPaper != 0;
    // A paper that pages are fitted to is known by its number alone, so its keyword has to be
    // found through its name. The selected paper's keyword comes straight from the option.
    const int number = isOther ? sheet.workingSettings.fitPaperSize : sheet.core->pPublicDM->dmPaperSize;
    const auto paper = isOther
                           ? sheet.options().keywordOfName(Feature::PaperSize, sheet.papers->nameOf(number))
                           : sheet.options().option(Feature::PaperSize);
    const auto size = sheet.papers->sizeOf(number);
    if (!paper || !isOfAnySize(*paper) || !size) return 0;
    // As it is fed, however pages lie on it.
    const Inches wanted{inches(size->x), inches(size->y)};
    int result = 0;
    for (const std::u16string& text : sheet.options().keywords(kRanges)) {
        const auto range = rangeOf(text);
        // An unreadable range ends the search with the answer so far: 0 if it is the first, 2 if
        // an earlier one was read and didn't fit.
        if (!range) break;
        // One range that fits is enough, whatever the others say.
        if (range->holds(wanted)) return 1;
        result = 2;
    }
    return result;
}

void VCheckCustomSizeDuplex(CZVUiContext& sheet) {
    if (usesUnit(sheet) && ICheckCustomSizeDuplexRange(sheet) == 2) dropBothSides(sheet);
}

// Two zeros end the list of texts, though there is only one.
bool BStoreCustomDuplexRanges(const CZVUiContext& sheet) {
    const auto ranges = sheet.options().keywords(kRanges);
    if (ranges.empty()) return false;
    std::u16string joined;
    for (const std::u16string& range : ranges) joined += (joined.empty() ? u"" : u"^") + range;
    joined.append(2, u'\0');
    writePrinterNumber(sheet.core->hPrinter, nullptr, u"ZVCustomPaperSizeCount",
                       static_cast<DWORD>(ranges.size()));
    // The length is in bytes and takes in both closing zeros, since they were appended as part of
    // the string.
    writePrinterValue(sheet.core->hPrinter, nullptr, u"ZVCustomPaperSizeDimensions", REG_MULTI_SZ,
                      joined.data(), static_cast<DWORD>(joined.size() * sizeof(WCHAR)));
    return true;
}
