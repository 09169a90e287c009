/*
 * Checks typed text one character at a time and turns numbers and dates into text for the user.
 * The checks look at characters and not at values, and they know the full stop alone as decimal
 * sign, so text with a comma has to go through withFullStop first.
 */
#include "texts/typed_texts.h"

#include <algorithm>
#include <cmath>

#include "string_table.h"
#include "text.h"

static bool isDigit(WCHAR c) {
    return c >= u'0' && c <= u'9';
}
static bool isLetter(WCHAR c) {
    const WCHAR upper = upperAscii(c);
    if (upper < 0x80) return upper >= u'A' && upper <= u'Z';
    // Beyond ASCII, whatever isn't in these ranges counts as a letter: "é" (0xE9) does, "€"
    // (0x20AC) doesn't.
    const bool sign = c < 0xC0 || c == u'×' || c == u'÷' || (c >= 0x2000 && c < 0x3040);
    return !sign;
}

bool isAllDigits(std::u16string_view text) {
    return std::all_of(text.begin(), text.end(), isDigit);
}
bool isAlphaNumeric(std::u16string_view text) {
    return std::all_of(text.begin(), text.end(), [](WCHAR c) { return isDigit(c) || isLetter(c); });
}
bool isDecimalNumber(std::u16string_view text) {
    return std::count(text.begin(), text.end(), u'.') <= 1 &&
           std::all_of(text.begin(), text.end(), [](WCHAR c) { return isDigit(c) || c == u'.'; });
}
std::u16string withFullStop(std::u16string text) {
    std::replace(text.begin(), text.end(), u',', u'.');
    return text;
}
int hexDigitValue(WCHAR digit) {
    // "c" gives 12. Since "G" gives 0 just as "0" does, a caller who must tell them apart has to
    // check beforehand.
    const WCHAR upper = upperAscii(digit);
    return isDigit(upper) ? upper - u'0' : upper >= u'A' && upper <= u'F' ? upper - u'A' + 10 : 0;
}

std::u16string formatDecimal(double value) {
    const std::int64_t hundredths = std::llround(std::abs(value) * 100);
    // The sign is written apart, because whole hundredths would lose it: -0.5 splits into 0 and
    // 50. GetNumberFormatW accepts only such plain input, with a full stop and no grouping.
    const std::u16string plain =
        (value < 0 ? u"-" : u"") + formatText(u"%d.%02d", {hundredths / 100, hundredths % 100});
    WCHAR localized[64];
    const int length = GetNumberFormatW(uiLanguage(), LOCALE_NOUSEROVERRIDE, plain.c_str(), nullptr,
                                        localized, std::size(localized));
    std::u16string text = length > 0 ? std::u16string(textIn(localized)) : plain;
    // Trimming needs a separator before the last two digits. Without this check "100" would shrink
    // to "1".
    if (text.size() < 4 || isDigit(text[text.size() - 3])) return text;  // a format without decimals
    while (text.back() == u'0') text.pop_back();
    // When both decimals were zeros the separator is now last and goes too: "21.00" becomes "21",
    // while "8.50" ends as "8.5".
    if (!isDigit(text.back())) text.pop_back();
    return text;
}

std::u16string formatDate(const SYSTEMTIME& date) {
    WCHAR text[256] = {};
    GetDateFormatW(LOCALE_USER_DEFAULT, DATE_SHORTDATE, &date, nullptr, text, std::size(text));
    return std::u16string(textIn(text));
}
