/*
 * Reads sizes from the digits in a keyword alone, so the unit's spelling and place don't matter,
 * and picks the option for a given amount of memory.
 */
#include "options/memory_options.h"

#include <cctype>
#include <charconv>

#include "options/option_items.h"
#include "text.h"

// Takes the next number out of the text; nothing when there is none.
static std::optional<int> takeNumber(std::string_view& text) {
    const std::size_t first = text.find_first_of("0123456789");
    if (first == text.npos) return {};
    int number = 0;
    const auto [end, error] = std::from_chars(text.data() + first, text.data() + text.size(), number);
    // A number too large for an int ends here and counts as none.
    if (error != std::errc()) return {};
    // Everything up to the number's end goes, so that the next call finds the second one:
    // "256-511MB" leaves "-511MB".
    text.remove_prefix(static_cast<std::size_t>(end - text.data()));
    return number;
}

static std::optional<MemoryRange> rangeIn(std::string_view option) {
    const auto lower = takeNumber(option);
    if (!lower) return {};
    // "256-511MB" and "256MB-511MB" alike.
    const auto upper = option.find('-') != option.npos ? takeNumber(option) : std::nullopt;
    return MemoryRange{*lower, upper.value_or(*lower)};
}

std::optional<MemoryRange> memoryRange(int pdl, std::string_view option) {
    auto range = rangeIn(option);
    if (range && pdl != kPostScript) range->upper = range->lower;
    return range;
}

int memorySize(std::string_view option) {
    // Uses rangeIn and not memoryRange, so "256-511MB" gives 511 for every printer language.
    return rangeIn(option).value_or(MemoryRange()).upper;
}

std::optional<std::u16string> memoryOption(const OptionItems& options, int megabytes) {
    std::optional<std::u16string> chosen;
    for (const std::u16string& keyword : options.keywords(Feature::Memory, kPrinterSheet)) {
        const auto range = memoryRange(options.pdl(), narrow(keyword).value_or(std::string()));
        // The first readable option is taken in any case, later ones only if they fit, so the
        // result relies on rising sizes: of 128, 256 and 512 MB, 300 gives 256 and 64 gives 128.
        if (range && (!chosen || range->lower <= megabytes)) chosen = keyword;
    }
    return chosen;
}
