/*
 * Finds numbered texts in a library's string tables, in a current language that all callers share.
 * A number leads to a block, the block to its resource in one language, and the entry is reached
 * by stepping over those before it. findText tries the current language, then a variant of it,
 * then US English; textOr and uiText add a last English text of their own. Taking a variant also
 * makes it the current language, so a lookup can change where later ones begin.
 */
#include "string_table.h"

#include <algorithm>
#include <atomic>

#include "english_texts.h"
#include "text.h"

namespace {
// Blocks are named from 1: text 35 is entry 3 of block 3.
constexpr int kTextsInBlock = 16;
constexpr int kStringTable = 6;

std::atomic<LANGID> language{kUsEnglish};

std::u16string textOfBlock(HMODULE library, HRSRC resource, int number) {
    // The data belong to the loaded library and need no freeing; entryOfBlock copies the text out.
    const auto* const data = static_cast<const BYTE*>(LockResource(LoadResource(library, resource)));
    if (!data) return {};
    return entryOfBlock({data, SizeofResource(library, resource)}, number % kTextsInBlock);
}

HRSRC findBlock(HMODULE library, int number, LANGID wanted) {
    return FindResourceExW(library, MAKEINTRESOURCEW(kStringTable),
                           MAKEINTRESOURCEW(number / kTextsInBlock + 1), wanted);
}

// Called for each language of each block, so the same one comes repeatedly and is kept once, in
// the order of first sight.
BOOL CALLBACK noteLanguage(HMODULE, LPCWSTR, LPCWSTR, WORD found, LONG_PTR languages) {
    auto& all = *reinterpret_cast<std::vector<LANGID>*>(languages);
    if (std::find(all.begin(), all.end(), found) == all.end()) all.push_back(found);
    return TRUE;
}

BOOL CALLBACK noteLanguagesOfBlock(HMODULE library, LPCWSTR type, LPWSTR name, LONG_PTR languages) {
    return EnumResourceLanguagesW(library, type, name, noteLanguage, languages);
}

std::optional<std::u16string> findTranslation(HMODULE library, int number) {
    // One copy serves all the comparisons below, even if another thread sets the language
    // meanwhile.
    const LANGID current = language;
    if (auto text = findTextIn(library, number, current)) return text;
    // When the library has the current language, only this text is missing, and the language
    // stays. Otherwise a variant takes its place for later lookups too.
    const auto nearest = nearestLanguage(textLanguages(library), current);
    if (!nearest || *nearest == current) return {};
    language = *nearest;
    return findTextIn(library, number, *nearest);
}
}  // namespace

LANGID uiLanguage() {
    return language;
}
void setUiLanguage(LANGID wanted) {
    language = wanted;
}

/// Looks through every block, since a language may lack all texts of one.
std::vector<LANGID> textLanguages(HMODULE library) {
    std::vector<LANGID> languages;
    EnumResourceNamesW(library, MAKEINTRESOURCEW(kStringTable), noteLanguagesOfBlock,
                       reinterpret_cast<LONG_PTR>(&languages));
    return languages;
}

std::optional<LANGID> nearestLanguage(std::span<const LANGID> languages, LANGID wanted) {
    if (std::find(languages.begin(), languages.end(), wanted) != languages.end()) return wanted;
    // The first variant in the list wins: 0x0C07 accepts 0x0407, since both have 7 in their low
    // ten bits.
    const auto variant = std::find_if(languages.begin(), languages.end(), [&](LANGID language) {
        return primaryLanguage(language) == primaryLanguage(wanted);
    });
    return variant == languages.end() ? std::nullopt : std::optional(*variant);
}

void pickResourceLanguage(HMODULE library, LANGID wanted) {
    language = nearestLanguage(textLanguages(library), wanted).value_or(kUsEnglish);
}

std::optional<std::u16string> findText(HMODULE library, int number) {
    auto text = findTranslation(library, number);
    return text ? text : findTextIn(library, number, kUsEnglish);
}

std::optional<std::u16string> findTextIn(HMODULE library, int number, LANGID wanted) {
    // Negative numbers must stop here: -1 / 16 + 1 would name block 1.
    const HRSRC block = number < 0 ? nullptr : findBlock(library, number, wanted);
    if (!block) return {};
    auto text = textOfBlock(library, block, number);
    // A block has a place for each of its 16 numbers, and an unused one has length 0, so empty
    // means missing.
    if (text.empty()) return {};
    return text;
}

bool isTextInAnyLanguage(HMODULE library, int number, std::u16string_view text, TextComparison isSame) {
    struct Search {
        int number;
        std::u16string_view text;
        TextComparison isSame;
        bool isFound;
    } search{number, text, isSame, !text.empty() && isSame(englishText(number), text)};
    // The callback can't capture, so the search travels through the parameter. Returning FALSE at
    // the first match ends the enumeration; going on would let the next language overwrite
    // isFound.
    const auto compare = [](HMODULE library, LPCWSTR, LPCWSTR, WORD language, LONG_PTR parameter) -> BOOL {
        auto& wanted = *reinterpret_cast<Search*>(parameter);
        const auto translation = findTextIn(library, wanted.number, language);
        wanted.isFound = translation && wanted.isSame(*translation, wanted.text);
        return !wanted.isFound;
    };
    if (!search.isFound && !text.empty())
        EnumResourceLanguagesW(library, MAKEINTRESOURCEW(kStringTable),
                               MAKEINTRESOURCEW(number / kTextsInBlock + 1), compare,
                               reinterpret_cast<LONG_PTR>(&search));
    return search.isFound;
}

std::u16string textOr(HMODULE library, int number, std::u16string_view english) {
    return findText(library, number).value_or(std::u16string(english));
}

std::u16string translationOr(HMODULE library, int number, std::u16string_view english) {
    // In any kind of English the library isn't asked, and findTranslation leaves out the step to
    // its English, which would displace the caller's wording.
    const bool translated = primaryLanguage(language) != primaryLanguage(kUsEnglish);
    return (translated ? findTranslation(library, number) : std::nullopt).value_or(std::u16string(english));
}

std::u16string uiText(HMODULE library, int number) {
    return textOr(library, number, englishText(number));
}

// Each entry is a 16-bit length, low byte first, then that many characters without a null. The
// bytes 01 00 41 00 02 00 42 00 43 00 hold A at place 0 and BC at place 1.
std::u16string entryOfBlock(std::span<const BYTE> block, int place) {
    std::size_t at = 0;
    for (int entry = 0; at + 2 <= block.size(); ++entry) {
        const std::size_t length = block[at] | block[at + 1] << 8;
        at += 2;
        // Checked for skipped entries as well, so that a wrong length can't lead reading past the
        // block.
        if (at + 2 * length > block.size()) return {};
        if (entry < place) {
            at += 2 * length;
            continue;
        }
        std::u16string text;
        for (std::size_t i = 0; i < length; ++i)
            text += static_cast<WCHAR>(block[at + 2 * i] | block[at + 2 * i + 1] << 8);
        return text;
    }
    return {};
}
