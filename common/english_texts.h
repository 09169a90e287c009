// The user-interface texts in English, by number. The one place where they are written down: they serve when
// the library of texts lacks one, and they are that library's English part (see oemui/texts).
#pragma once

#include <windows.h>
#include <span>
#include <string>

/// The text of the watermark that prints nothing, and its name in stored settings.
inline constexpr WCHAR kNoWatermark[] = u" [none]";

struct EnglishText {
    int number;
    const WCHAR* text;
};
std::span<const EnglishText> englishTexts();

/// Empty for an unknown number.
std::u16string_view englishText(int number);
