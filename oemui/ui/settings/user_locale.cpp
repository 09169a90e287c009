/*
 * Asks Windows for the user's region, language and account name, with 1 or an empty text for what
 * can't be read.
 */
#include "settings/user_locale.h"

#include "text.h"

int countryCode() {
    WCHAR text[16] = {};
    const int characters = GetLocaleInfoW(LOCALE_USER_DEFAULT, LOCALE_ICOUNTRY, text, std::size(text));
    return characters > 0 ? leadingNumber(textIn(text)).value_or(1) : 1;
}

bool isMetricLocale() {
    // Codes 1, 2, 50 to 59 and 500 to 599 give false: 49 is metric, 52 and 593 aren't.
    const int country = countryCode();
    // North America, and Latin America from Peru to Ecuador.
    return country > 2 && (country < 50 || country > 59) && (country < 500 || country > 599);
}

std::u16string localeTag() {
    const auto name = [](LCTYPE kind) {
        WCHAR text[16] = {};
        GetLocaleInfoW(LOCALE_USER_DEFAULT, kind, text, std::size(text));
        return std::u16string(textIn(text));
    };
    const std::u16string language = name(LOCALE_SISO639LANGNAME);
    // Without a language the whole tag is empty, not a hyphen with a country.
    return language.empty() ? language : language + u'-' + name(LOCALE_SISO3166CTRYNAME);
}

std::u16string currentUserName() {
    WCHAR name[257];
    DWORD characters = std::size(name);
    if (!GetUserNameW(name, &characters)) return {};
    return CharUpperW(name);
}
