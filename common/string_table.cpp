#include "string_table.h"

#include <atomic>

#include "english_texts.h"
#include "text.h"

namespace {
constexpr int kTextsInBlock = 16;
constexpr int kStringTable = 6;

std::atomic<LANGID> language{kUsEnglish};

std::u16string textOfBlock(HMODULE library, HRSRC resource, int number) {
    const auto* const data = static_cast<const BYTE*>(LockResource(LoadResource(library, resource)));
    if (!data) return {};
    return entryOfBlock({data, SizeofResource(library, resource)}, number % kTextsInBlock);
}

HRSRC findBlock(HMODULE library, int number, LANGID wanted) {
    return FindResourceExW(library, MAKEINTRESOURCEW(kStringTable),
                           MAKEINTRESOURCEW(number / kTextsInBlock + 1), wanted);
}

BOOL CALLBACK takeNearLanguage(HMODULE, LPCWSTR, LPCWSTR, WORD found, LONG_PTR wanted) {
    const bool near = primaryLanguage(found) == primaryLanguage(static_cast<LANGID>(wanted));
    language = near ? found : kUsEnglish;
    return !near;
}

BOOL CALLBACK takeFirstBlock(HMODULE library, LPCWSTR type, LPWSTR name, LONG_PTR wanted) {
    EnumResourceLanguagesW(library, type, name, takeNearLanguage, wanted);
    return FALSE;
}

BOOL CALLBACK takeStringTable(HMODULE library, LPWSTR type, LONG_PTR wanted) {
    const bool texts =
        IS_INTRESOURCE(type) ? type == MAKEINTRESOURCEW(kStringTable) : equalNoCase(type, u"RT_STRING");
    if (!texts) return TRUE;
    EnumResourceNamesW(library, type, takeFirstBlock, wanted);
    return FALSE;
}
}  // namespace

LANGID uiLanguage() {
    return language;
}
void setUiLanguage(LANGID wanted) {
    language = wanted;
}

void pickResourceLanguage(HMODULE library, LANGID wanted) {
    EnumResourceTypesW(library, takeStringTable, wanted);
}

std::optional<std::u16string> findText(HMODULE library, int number) {
    if (number < 0) return {};
    HRSRC block = findBlock(library, number, language);
    if (!block && GetLastError() == ERROR_RESOURCE_LANG_NOT_FOUND) {
        pickResourceLanguage(library, language);
        block = findBlock(library, number, language);
    }
    if (!block) return {};
    auto text = textOfBlock(library, block, number);
    if (text.empty()) return {};
    return text;
}

std::optional<std::u16string> findTextIn(HMODULE library, int number, LANGID wanted) {
    const HRSRC block = number < 0 ? nullptr : findBlock(library, number, wanted);
    if (!block) return {};
    auto text = textOfBlock(library, block, number);
    if (text.empty()) return {};
    return text;
}

std::u16string textOr(HMODULE library, int number, std::u16string_view english) {
    return findText(library, number).value_or(std::u16string(english));
}

std::u16string uiText(HMODULE library, int number) {
    return textOr(library, number, englishText(number));
}

std::u16string entryOfBlock(std::span<const BYTE> block, int place) {
    std::size_t at = 0;
    for (int entry = 0; at + 2 <= block.size(); ++entry) {
        const std::size_t length = block[at] | block[at + 1] << 8;
        at += 2;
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
