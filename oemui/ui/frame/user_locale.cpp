/*
 * Asks Windows for the user's country code and account name, and turns failures into plain
 * defaults.
 */
#include "frame/user_locale.h"

#include "text.h"

bool isMetricLocale() {
    const int characters = GetLocaleInfoW(LOCALE_USER_DEFAULT, LOCALE_ICOUNTRY, nullptr, 0);
    if (characters <= 0) return false;
    std::u16string text(static_cast<std::size_t>(characters), u'\0');
    const bool read = GetLocaleInfoW(LOCALE_USER_DEFAULT, LOCALE_ICOUNTRY, text.data(), characters) > 0;
    // A failed read counts as 1, so it ends in false as missing text does; 49 gives true, 52 and 2
    // give false.
    const int country = read ? leadingNumber(text).value_or(0) : 1;
    // North America, and Latin America from Peru to Ecuador.
    return country > 2 && (country < 50 || country > 59) && (country < 500 || country > 599);
}

std::u16string currentUserName() {
    WCHAR name[257];
    DWORD characters = std::size(name);
    if (!GetUserNameW(name, &characters)) return {};
    return upperAscii(textIn(name));
}
