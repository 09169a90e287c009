// Text in fixed fields and in strings: bounded copy, comparison, simple formats, conversion.
#pragma once

#include <windows.h>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

/// What a bounded copy answers when it had to cut the text.
inline constexpr HRESULT kTextCut = hresultOf(0x8007007A);

/// Copies at most capacity - 1 characters and always terminates. E_INVALIDARG for a missing argument,
/// kTextCut when the text didn't fit.
HRESULT HRCopyString(WCHAR* to, std::size_t capacity, const WCHAR* from);

HRESULT copyText(WCHAR* to, std::size_t capacity, std::u16string_view from);
HRESULT appendText(WCHAR* to, std::size_t capacity, std::u16string_view more);
template <std::size_t N>
HRESULT copyText(WCHAR (&to)[N], std::u16string_view from) {
    return copyText(to, N, from);
}
template <std::size_t N>
HRESULT appendText(WCHAR (&to)[N], std::u16string_view more) {
    return appendText(to, N, more);
}

/// The text in a field that it may fill without a terminator.
std::u16string_view textWithin(const WCHAR* field, std::size_t capacity);
template <std::size_t N>
std::u16string_view textIn(const WCHAR (&field)[N]) {
    return textWithin(field, N);
}
/// An empty text for a missing pointer.
inline std::u16string_view textAt(const WCHAR* text) {
    return text ? std::u16string_view(text) : std::u16string_view();
}

/// Whether there is nothing to read in it.
inline bool isBlank(std::u16string_view text) {
    return text.find_first_not_of(u' ') == text.npos;
}

// Keywords have ASCII letters alone, whose case is the same whatever the user's language.
constexpr WCHAR upperAscii(WCHAR c) {
    return c >= u'a' && c <= u'z' ? static_cast<WCHAR>(c - u'a' + u'A') : c;
}
std::u16string upperAscii(std::u16string_view text);
// Also for what people type. An ASCII letter is never the same as another, as it is in some languages.
bool equalNoCase(std::u16string_view first, std::u16string_view second);
bool containsNoCase(std::u16string_view text, std::u16string_view part);

/// One argument of formatText.
class FormatArgument {
public:
    FormatArgument(std::int64_t value) : number(value) {}
    FormatArgument(std::uint32_t value) : number(value) {}
    FormatArgument(std::int32_t value) : number(value) {}
    FormatArgument(std::u16string_view value) : text(value), isText(true) {}
    FormatArgument(const std::u16string& value) : text(value), isText(true) {}
    FormatArgument(const WCHAR* value) : text(textAt(value)), isText(true) {}

    std::int64_t number = 0;
    std::u16string_view text;
    bool isText = false;
};
/// Patterns with %s, %d, %u, %x (also %lx, %04x ...) and %%, as translated texts hold them. A place whose
/// argument is missing or of the other kind stays as it stands, so that no translation can do harm.
std::u16string formatText(std::u16string_view pattern, std::initializer_list<FormatArgument> arguments);

/// The whole number that a text begins with, after blanks; nothing without digits or outside 32 bits.
std::optional<int> leadingNumber(std::u16string_view text);

/// The decimal number that a text begins with, after blanks, with a full stop before its fraction.
std::optional<double> leadingDecimal(std::u16string_view text);

/// Nothing when the text can't be converted.
std::optional<std::string> narrow(std::u16string_view text, UINT codePage = CP_ACP);
std::optional<std::u16string> widen(std::string_view text, UINT codePage = CP_ACP);
