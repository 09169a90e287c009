#include "job_parameters.h"

#include "text.h"

namespace {

constexpr std::u16string_view kBlanks = u" \t";

std::u16string_view withoutBlanks(std::u16string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    return text;
}

/// The value of one entry, without its ";"; empty when the entry has another name or isn't well formed.
std::u16string_view valueOf(std::u16string_view entry, std::u16string_view keyword) {
    entry = withoutBlanks(entry);
    const std::size_t end = entry.find_first_of(u"= \t");
    if (end == entry.npos || entry[end] != u'=') return {};
    if (!equalNoCase(entry.substr(0, end).substr(0, keyword.size()), keyword)) return {};
    const std::u16string_view value = withoutBlanks(entry.substr(end + 1));
    return value.find_first_of(kBlanks) == value.npos ? value : std::u16string_view();
}

bool isDigit(WCHAR c) {
    return c >= u'0' && c <= u'9';
}

}  // namespace

std::optional<DWORD> FindJobParameter(std::u16string_view parameters, std::u16string_view keyword) {
    for (std::size_t end; (end = parameters.find(u';')) != parameters.npos;
         parameters.remove_prefix(end + 1)) {
        const std::u16string_view value = valueOf(parameters.substr(0, end), keyword);
        if (value.empty() || !isDigit(value[0])) continue;
        if (const auto number = leadingNumber(value)) return static_cast<DWORD>(*number);
    }
    return {};
}
