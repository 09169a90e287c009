// User-interface texts by number, from the string tables of a resource library, in the user's language.
#pragma once

#include <windows.h>
#include <optional>
#include <span>
#include <string>
#include <vector>

/// The language that texts are looked up in: the user's, or the variant of it that the texts have. A text
/// that isn't translated leaves it alone and comes in English.
LANGID uiLanguage();
void setUiLanguage(LANGID language);
/// Back to the user's own language.
inline void resetUiLanguage() {
    setUiLanguage(GetUserDefaultUILanguage());
}

constexpr WORD primaryLanguage(LANGID language) {
    return language & 0x3FF;
}
constexpr LANGID languageOf(int primary, int sub) {
    return static_cast<LANGID>(sub << 10 | primary);
}
inline constexpr LANGID kUsEnglish = languageOf(9, 1);
/// Arabic and Hebrew dialogs run from right to left.
constexpr bool isRightToLeft(LANGID language) {
    return primaryLanguage(language) == 1 || primaryLanguage(language) == 13;
}

/// Those that any of the library's texts has.
std::vector<LANGID> textLanguages(HMODULE library);
/// The wanted one or a variant of it.
std::optional<LANGID> nearestLanguage(std::span<const LANGID> languages, LANGID wanted);
/// Sets the language to one that any of the library's texts has: the wanted one, a variant of it, else US
/// English.
void pickResourceLanguage(HMODULE library, LANGID wanted);

/// The text in the current language, else in the library's English. Nothing for a missing or empty text and
/// for number -1.
std::optional<std::u16string> findText(HMODULE library, int number);
/// The text in exactly that language.
std::optional<std::u16string> findTextIn(HMODULE library, int number, LANGID language);
using TextComparison = bool (*)(std::u16string_view first, std::u16string_view second);
/// Whether it is that text in any language that the library has, or in our English.
bool isTextInAnyLanguage(
    HMODULE library, int number, std::u16string_view text,
    TextComparison isSame = [](auto first, auto second) { return first == second; });
/// The text, else the English one given.
std::u16string textOr(HMODULE library, int number, std::u16string_view english);
/// For a place that words its English otherwise than the table of texts: the translation, else the English
/// given.
std::u16string translationOr(HMODULE library, int number, std::u16string_view english);
/// The text, else the one of the English table.
std::u16string uiText(HMODULE library, int number);

/// One entry of a string table's block of 16; empty when the block ends before it.
std::u16string entryOfBlock(std::span<const BYTE> block, int place);
