/*
 * Copies, compares, formats, parses and converts UTF-16 text. Writing to fixed fields ends in
 * copyText, which adds the null and reports a cut; comparing and searching without case share
 * sameLetter. Parsing and code page conversion return an empty optional on failure, which keeps it
 * apart from a zero or an empty text.
 */
#include "text.h"

#include <algorithm>
#include <charconv>
#include <cstring>

HRESULT HRCopyString(WCHAR* to, std::size_t capacity, const WCHAR* from) {
    // A null source leaves the target as it was, whereas an empty one empties it.
    return from ? copyText(to, capacity, from) : E_INVALIDARG;
}

HRESULT copyText(WCHAR* to, std::size_t capacity, std::u16string_view from) {
    if (!to || capacity == 0) return E_INVALIDARG;
    // One place is kept for the null: abcd into a capacity of 4 leaves abc and answers kTextCut.
    const std::size_t count = std::min(from.size(), capacity - 1);
    // memmove allows the source to overlap the target. An empty view may have null data, which
    // must not be passed on.
    if (count > 0) std::memmove(to, from.data(), count * sizeof(WCHAR));
    to[count] = 0;
    return count == from.size() ? S_OK : kTextCut;
}

HRESULT appendText(WCHAR* to, std::size_t capacity, std::u16string_view more) {
    if (!to || capacity == 0) return E_INVALIDARG;
    const std::size_t length = textWithin(to, capacity).size();
    // A field without a null in its capacity has no end to append at and stays unchanged. Past
    // this check at least the null's place is left for copyText.
    if (length == capacity) return E_INVALIDARG;
    return copyText(to + length, capacity - length, more);
}

std::u16string_view textWithin(const WCHAR* field, std::size_t capacity) {
    if (!field) return {};
    // A field filled to its capacity needs no null: all of it is the text.
    return {field, static_cast<std::size_t>(std::find(field, field + capacity, u'\0') - field)};
}

std::u16string upperAscii(std::u16string_view text) {
    std::u16string result(text);
    for (WCHAR& c : result) c = upperAscii(c);
    return result;
}

static bool sameLetter(WCHAR first, WCHAR second) {
    constexpr WCHAR kFirstBeyondAscii = 0x80;
    // As soon as one of them is ASCII, upperAscii alone decides and the system isn't asked.
    if (std::min(first, second) < kFirstBeyondAscii) return upperAscii(first) == upperAscii(second);
    // CharUpperW converts a whole string in place, hence the null at the end.
    WCHAR both[] = {first, second, 0};
    return first == second || (CharUpperW(both), both[0] == both[1]);
}

bool equalNoCase(std::u16string_view first, std::u16string_view second) {
    return std::equal(first.begin(), first.end(), second.begin(), second.end(), sameLetter);
}

bool containsNoCase(std::u16string_view text, std::u16string_view part) {
    return part.empty() ||
           std::search(text.begin(), text.end(), part.begin(), part.end(), sameLetter) != text.end();
}

static std::u16string digits(std::int64_t number, int base) {
    const bool negative = number < 0;
    // Negated as unsigned, because the lowest 64-bit number has no positive counterpart.
    std::uint64_t rest =
        negative ? 0 - static_cast<std::uint64_t>(number) : static_cast<std::uint64_t>(number);
    std::u16string result;
    // Runs at least once, so that 0 gives a digit.
    do {
        result.insert(result.begin(), u"0123456789abcdef"[rest % base]);
        rest /= base;
    } while (rest);
    return negative ? u"-" + result : result;
}

std::u16string formatText(std::u16string_view pattern, std::initializer_list<FormatArgument> arguments) {
    std::u16string result;
    auto next = arguments.begin();
    for (std::size_t i = 0; i < pattern.size(); ++i) {
        if (pattern[i] != u'%') {
            result += pattern[i];
            continue;
        }
        if (i + 1 < pattern.size() && pattern[i + 1] == u'%') {
            result += pattern[++i];
            continue;
        }
        // Reads the zero flag, the width and any l before the kind: %04lx with 255 gives 00ff. The
        // width stops at 64, so a long run of digits can neither overflow it nor pad without end.
        std::size_t kindAt = i + 1;
        const bool zeros = kindAt < pattern.size() && pattern[kindAt] == u'0';
        std::size_t width = 0;
        for (; kindAt < pattern.size() && pattern[kindAt] >= u'0' && pattern[kindAt] <= u'9'; ++kindAt)
            width = std::min<std::size_t>(width * 10 + (pattern[kindAt] - u'0'), 64);
        while (kindAt < pattern.size() && pattern[kindAt] == u'l') ++kindAt;
        const WCHAR kind = kindAt < pattern.size() ? pattern[kindAt] : u'\0';
        const bool known = kind == u's' || kind == u'd' || kind == u'u' || kind == u'x';
        // A placeholder of unknown kind, without an argument or with one of the other type stays
        // in the text as written. It uses up no argument, so the next placeholder is tried with
        // the same one.
        if (!known || next == arguments.end() || next->isText != (kind == u's')) {
            result += u'%';
            continue;
        }
        const std::u16string value =
            next->isText ? std::u16string(next->text) : digits(next->number, kind == u'x' ? 16 : 10);
        // The sizes are compared first since their difference is unsigned and would wrap for a
        // value longer than the width, which is kept whole.
        result.append(value.size() < width ? width - value.size() : 0, zeros ? u'0' : u' ');
        result += value;
        ++next;
        i = kindAt;
    }
    return result;
}

std::optional<int> leadingNumber(std::u16string_view text) {
    std::size_t i = 0;
    while (i < text.size() && text[i] == u' ') ++i;
    const bool negative = i < text.size() && text[i] == u'-';
    if (negative) ++i;
    const std::size_t first = i;
    std::int64_t value = 0;
    for (; i < text.size() && text[i] >= u'0' && text[i] <= u'9'; ++i) {
        value = value * 10 + (text[i] - u'0');
        // Checked after each digit, so the 64-bit value can't overflow. The limit holds before the
        // sign is applied, which refuses -2147483648 too.
        if (value > INT32_MAX) return {};
    }
    if (i == first) return {};
    return static_cast<int>(negative ? -value : value);
}

std::optional<double> leadingDecimal(std::u16string_view text) {
    std::string digits;
    // For a text of spaces only the search gives npos; the minimum turns it into the size, where
    // substr gives an empty view and doesn't throw.
    for (const WCHAR c : text.substr(std::min(text.find_first_not_of(u' '), text.size()))) {
        const bool sign = c == u'-' && digits.empty();
        if (!sign && c != u'.' && (c < u'0' || c > u'9')) break;
        digits += static_cast<char>(c);
    }
    double value = 0;
    // Reads the longest number at the start, with a point in any locale: 1.5.2 gives 1.5, a lone
    // minus nothing.
    const auto read = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    return read.ec == std::errc() ? std::optional(value) : std::nullopt;
}

std::optional<std::string> narrow(std::u16string_view text, UINT codePage) {
    // The system call fails for length 0, which would look like an error.
    if (text.empty()) return std::string();
    const int length = static_cast<int>(text.size());
    // Measures first. With an explicit length no null is counted or written.
    const int bytes = WideCharToMultiByte(codePage, 0, text.data(), length, nullptr, 0, nullptr, nullptr);
    if (bytes <= 0) return {};
    std::string result(static_cast<std::size_t>(bytes), '\0');
    if (WideCharToMultiByte(codePage, 0, text.data(), length, result.data(), bytes, nullptr, nullptr) !=
        bytes)
        return {};
    return result;
}

std::optional<std::u16string> widen(std::string_view text, UINT codePage) {
    if (text.empty()) return std::u16string();
    const int length = static_cast<int>(text.size());
    // MultiByteToWideChar rejects MB_PRECOMPOSED for UTF-8.
    const DWORD flags = codePage == CP_UTF8 ? 0 : MB_PRECOMPOSED;
    const int characters = MultiByteToWideChar(codePage, flags, text.data(), length, nullptr, 0);
    if (characters <= 0) return {};
    std::u16string result(static_cast<std::size_t>(characters), u'\0');
    if (MultiByteToWideChar(codePage, flags, text.data(), length, result.data(), characters) != characters)
        return {};
    return result;
}
