// Which sizes of the user's own the printer's unit can turn over.
#include <charconv>
#include <cmath>

#include "frame/czv_ui_context.h"
#include "printer_data.h"
#include "rules/feature_names.h"
#include "rules/feature_tests.h"

namespace {
constexpr WCHAR kRanges[] = u"ZVCustomDUplexableRange";

struct Inches {
    double width, length;
};
/// As people see it, with two decimals.
double inches(LONG tenthsOfMillimetre) {
    // An inch has 254 tenths of a millimetre: 2100 becomes 8.2677 and then 8.27. The rounding lets
    // a size that sits on a limit compare as equal to it, since the limits are short decimals too.
    return std::round(tenthsOfMillimetre / 254.0 * 100) / 100;
}

struct Range {
    Inches least, most;
    // The limits themselves belong to the range.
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
        // Reading stops at the first character that can't belong to the number, such as the "x"
        // that the loop then skips. With fewer than four numbers it fails at the end of the text,
        // and there is no range. Anything behind the fourth number is ignored.
        const auto read = std::from_chars(next, end, number);
        if (read.ec != std::errc()) return {};
        next = read.ptr;
    }
    return Range{{numbers[0], numbers[1]}, {numbers[2], numbers[3]}};
}
}  // namespace

// Returns 1 if a range holds the sheet and 2 if ranges were read but none does. 0 means that there
// is nothing to judge: another paper, an unknown size or no readable range.
int CZVUiContext::ICheckCustomSizeDuplexRange() const {
    const auto paper = options().option(keywordOf(DriverFeature::Paper, *this));
    if (!paper || (*paper != u"CUSTOMSIZE" && *paper != u"CustomPageSize")) return 0;
    const auto size =
        papers && block->pPublicDM ? papers->sizeOf(block->pPublicDM->dmPaperSize) : std::nullopt;
    std::vector<std::u16string> ranges;
    if (!size || options().keywords(kRanges, ranges, kDocumentSheet) != kOptionDone) return 0;
    Inches sheet{inches(size->x), inches(size->y)};
    // Width and length change places for anything but portrait: 2100 by 2970 in landscape is
    // compared as 11.69 by 8.27.
    if (workingSettings.orientation != DMORIENT_PORTRAIT) std::swap(sheet.width, sheet.length);
    int result = 0;
    for (const std::u16string& text : ranges) {
        const auto range = rangeOf(text);
        // A text that can't be read ends the search, and the result so far stands: 0 if it was the
        // first text, 2 after a range that didn't hold the sheet.
        if (!range) break;
        if (range->holds(sheet)) return 1;
        result = 2;
    }
    return result;
}

void CZVUiContext::VCheckCustomSizeDuplex() {
    if (!exists(options(), kRanges) || workingSettings.duplex == DMDUP_SIMPLEX ||
        workingSettings.manualTwoSided || ICheckCustomSizeDuplexRange() != 2)
        return;
    const bool unit = BIsDuplexUnitInstalled(FALSE);
    // Without the unit, two-sided printing is given up. With it, workingSettings.duplex isn't
    // reset here: only the item goes to simplex, and turning over by hand takes its place.
    if (!unit) workingSettings.duplex = DMDUP_SIMPLEX;
    BSetDuplexItemFromDevmode(DMDUP_SIMPLEX);
    if (!unit) return;
    // This also makes the next call return at its first check, so the switch isn't repeated.
    workingSettings.manualTwoSided = 1;
    VSetPrintOnBothSidesManually(TRUE);
}

// Two zeros end the list of texts, though there is only one.
BOOL CZVUiContext::BStoreCustomDuplexRanges() const {
    std::vector<std::u16string> ranges;
    if (!block || options().keywords(kRanges, ranges, kDocumentSheet) != kOptionDone || ranges.empty())
        return FALSE;
    std::u16string joined;
    for (const std::u16string& range : ranges) joined += (joined.empty() ? u"" : u"^") + range;
    joined.append(2, u'\0');
    // The ranges are joined by "^" into a single text, so their number is stored separately.
    writePrinterNumber(block->hPrinter, nullptr, u"ZVCustomPaperSizeCount",
                       static_cast<DWORD>(ranges.size()));
    // The size is in bytes and includes both closing zeros: a joined text of 16 characters gives
    // 18 characters, or 36 bytes.
    writePrinterValue(block->hPrinter, nullptr, u"ZVCustomPaperSizeDimensions", REG_MULTI_SZ, joined.data(),
                      static_cast<DWORD>(joined.size() * sizeof(WCHAR)));
    return TRUE;
}
