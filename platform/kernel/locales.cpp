// Languages, and how numbers, dates and times are written in them.
#include <windows.h>

#include <algorithm>
#include <iterator>
#include <QDate>
#include <QLocale>

#include "kernel/languages.h"
#include "kernel/system_settings.h"
#include "kernel/text.h"

using namespace platform;

namespace {

struct Language {
    LANGID id;
    const char* name;
    const char* country;  // the number that leads to its telephones
};
constexpr Language kLanguages[] = {
    {0x0401, "ar_SA", "966"}, {0x0402, "bg_BG", "359"}, {0x0403, "ca_ES", "34"},  {0x0404, "zh_TW", "886"},
    {0x0405, "cs_CZ", "420"}, {0x0406, "da_DK", "45"},  {0x0407, "de_DE", "49"},  {0x0408, "el_GR", "30"},
    {0x0409, "en_US", "1"},   {0x040A, "es_ES", "34"},  {0x040B, "fi_FI", "358"}, {0x040C, "fr_FR", "33"},
    {0x040D, "he_IL", "972"}, {0x040E, "hu_HU", "36"},  {0x0410, "it_IT", "39"},  {0x0411, "ja_JP", "81"},
    {0x0412, "ko_KR", "82"},  {0x0413, "nl_NL", "31"},  {0x0414, "nb_NO", "47"},  {0x0415, "pl_PL", "48"},
    {0x0416, "pt_BR", "55"},  {0x0418, "ro_RO", "40"},  {0x0419, "ru_RU", "7"},   {0x041A, "hr_HR", "385"},
    {0x041B, "sk_SK", "421"}, {0x041D, "sv_SE", "46"},  {0x041E, "th_TH", "66"},  {0x041F, "tr_TR", "90"},
    {0x0421, "id_ID", "62"},  {0x0422, "uk_UA", "380"}, {0x0424, "sl_SI", "386"}, {0x0425, "et_EE", "372"},
    {0x0426, "lv_LV", "371"}, {0x0427, "lt_LT", "370"}, {0x042A, "vi_VN", "84"},  {0x0804, "zh_CN", "86"},
    {0x0807, "de_CH", "41"},  {0x0809, "en_GB", "44"},  {0x080A, "es_MX", "52"},  {0x080C, "fr_BE", "32"},
    {0x0810, "it_CH", "41"},  {0x0813, "nl_BE", "32"},  {0x0816, "pt_PT", "351"}, {0x0C04, "zh_HK", "852"},
    {0x0C07, "de_AT", "43"},  {0x0C09, "en_AU", "61"},  {0x0C0A, "es_ES", "34"},  {0x0C0C, "fr_CA", "2"},
    {0x1009, "en_CA", "2"},   {0x100C, "fr_CH", "41"},
};

/// The language of a locale, or null with the last error set.
const Language* languageOf(LCID locale) {
    LANGID id = LANGIDFROMLCID(locale);
    if (id == 0 || id == LOCALE_USER_DEFAULT) id = systemSettings().userLocale;
    if (id == LOCALE_SYSTEM_DEFAULT) id = systemSettings().systemLocale;
    if (SUBLANGID(id) == SUBLANG_NEUTRAL) id = MAKELANGID(id, SUBLANG_DEFAULT);
    const auto* const found = std::find_if(std::begin(kLanguages), std::end(kLanguages),
                                           [&](const Language& known) { return known.id == id; });
    if (found != std::end(kLanguages)) return found;
    SetLastError(ERROR_INVALID_PARAMETER);
    return nullptr;
}

/// The platform writes plainer signs than the host in some places.
std::u16string plainSigns(const QString& text) {
    QString plain = text;
    plain.replace(QChar(0x202F), QChar(0xA0)).replace(QChar(0x2019), u'\'');
    return plain.toStdU16String();
}

int answer(const std::u16string& text, LPWSTR buffer, int size) {
    const int needed = static_cast<int>(text.size()) + 1;
    if (size == 0) return needed;
    if (!buffer || size < needed)
        return SetLastError(buffer ? ERROR_INSUFFICIENT_BUFFER : ERROR_INVALID_PARAMETER), 0;
    std::copy_n(text.c_str(), needed, buffer);
    return needed;
}

std::u16string infoOf(const Language& language, LCTYPE type) {
    const QLocale locale(QString::fromLatin1(language.name));
    switch (type & ~LOCALE_NOUSEROVERRIDE) {
        case LOCALE_ICOUNTRY:
            return toUtf16(language.country);
        case LOCALE_IMEASURE:
            return locale.measurementSystem() == QLocale::ImperialUSSystem ? u"1" : u"0";
        case LOCALE_SDECIMAL:
            return plainSigns(locale.decimalPoint());
        case LOCALE_STHOUSAND:
            return plainSigns(locale.groupSeparator());
        case LOCALE_SISO639LANGNAME:
            return toUtf16(std::string(language.name, 2));
        case LOCALE_SISO3166CTRYNAME:
            return toUtf16(language.name + 3);
        case LOCALE_SLANGUAGE:
            return (QLocale::languageToString(locale.language()) + QStringLiteral(" (") +
                    QLocale::territoryToString(locale.territory()) + QStringLiteral(")"))
                .toStdU16String();
        default:
            return {};
    }
}

// --- numbers

struct Number {
    bool negative = false;
    std::u16string whole, fraction;
};

bool isDigits(std::u16string_view text) {
    return std::all_of(text.begin(), text.end(), [](char16_t unit) { return unit >= u'0' && unit <= u'9'; });
}

std::optional<Number> parseNumber(std::u16string_view text) {
    Number number;
    number.negative = text.substr(0, 1) == u"-";
    if (number.negative) text.remove_prefix(1);
    const std::size_t point = std::min(text.find(u'.'), text.size());
    number.whole = text.substr(0, point);
    number.fraction = text.substr(std::min(point + 1, text.size()));
    if (text.empty() || !isDigits(number.whole) || !isDigits(number.fraction)) return std::nullopt;
    return number;
}

/// Rounds halves away from zero, on the digits themselves.
void roundTo(Number& number, std::size_t digits) {
    const bool up = number.fraction.size() > digits && number.fraction[digits] >= u'5';
    number.fraction.resize(digits, u'0');
    std::u16string all = number.whole + number.fraction;
    if (up) {
        std::size_t at = all.size();
        while (at > 0 && all[at - 1] == u'9') all[--at] = u'0';
        if (at > 0)
            ++all[at - 1];
        else
            all.insert(all.begin(), u'1');
    }
    const std::size_t leadingZeros = std::min(all.find_first_not_of(u'0'), all.size() - digits);
    if (all.find_first_not_of(u'0') == std::u16string::npos) number.negative = false;
    number.whole = all.substr(leadingZeros, all.size() - digits - leadingZeros);
    number.fraction = all.substr(all.size() - digits);
}

/// "3" separates thousands; "32" the first three digits and then pairs.
std::u16string group(std::u16string digits, UINT grouping, std::u16string_view separator) {
    const std::size_t first = grouping >= 10 ? grouping / 10 : grouping;
    const std::size_t further = grouping >= 10 ? grouping % 10 : grouping;
    if (first == 0) return digits;
    for (std::size_t at = digits.size(), step = first; at > step; step = further ? further : digits.size()) {
        at -= step;
        digits.insert(at, separator);
    }
    return digits;
}

std::u16string writeNumber(Number number, const NUMBERFMTW& format) {
    roundTo(number, format.NumDigits);
    std::u16string text = group(number.whole, format.Grouping, viewOf(format.lpThousandSep));
    if (text.empty() && format.LeadingZero) text = u"0";
    if (format.NumDigits) text.append(viewOf(format.lpDecimalSep)).append(number.fraction);
    if (!number.negative) return text;
    constexpr std::u16string_view kBefore[] = {u"(", u"-", u"- ", u"", u""};
    constexpr std::u16string_view kAfter[] = {u")", u"", u"", u"-", u" -"};
    const UINT order = std::min<UINT>(format.NegativeOrder, 4);
    return std::u16string(kBefore[order]).append(text).append(kAfter[order]);
}

// --- dates and times

QString shortDatePicture(const QLocale& locale) {
    QString picture = locale.dateFormat(QLocale::ShortFormat);
    return picture.contains(QStringLiteral("yyyy"))
               ? picture
               : picture.replace(QStringLiteral("yy"), QStringLiteral("yyyy"));
}

SYSTEMTIME givenOrNow(const SYSTEMTIME* given) {
    SYSTEMTIME time{};
    if (given)
        time = *given;
    else
        GetLocalTime(&time);
    return time;
}

}  // namespace

LANGID platform::languageNamed(std::string_view name) {
    for (const std::string_view wanted : {name, name.substr(0, 2)})
        for (const Language& known : kLanguages)
            if (wanted.size() >= 2 && std::string_view(known.name).starts_with(wanted)) return known.id;
    return 0;
}

HostLanguages platform::hostLanguages() {
    const auto known = [](const QLocale& locale) {
        const LANGID language = languageNamed(locale.name().toStdString());
        return language ? language : SystemSettings{}.userLocale;
    };
    const QLocale host = QLocale::system();
    const QStringList preferred = host.uiLanguages();
    return {.texts = known(preferred.isEmpty() ? host : QLocale(preferred.first())), .formats = known(host)};
}

void platform::speakThePersonsLanguage() {
    const HostLanguages languages = hostLanguages();
    SystemSettings system = systemSettings();
    system.userInterfaceLanguage = languages.texts;
    system.userLocale = languages.formats;
    useSystem(std::move(system));
}

LANGID GetUserDefaultUILanguage() {
    return systemSettings().userInterfaceLanguage;
}
LANGID GetUserDefaultLangID() {
    return systemSettings().userLocale;
}
LANGID GetSystemDefaultLangID() {
    return systemSettings().systemLocale;
}

int GetLocaleInfoW(LCID locale, LCTYPE type, LPWSTR buffer, int characters) {
    const Language* const language = languageOf(locale);
    if (!language) return 0;
    const std::u16string text = infoOf(*language, type);
    if (text.empty()) return SetLastError(ERROR_INVALID_FLAGS), 0;
    return answer(text, buffer, characters);
}

int GetNumberFormatW(LCID locale, DWORD, LPCWSTR value, const NUMBERFMTW* format, LPWSTR buffer,
                     int characters) {
    const Language* const language = languageOf(locale);
    if (!language) return 0;
    const auto number = parseNumber(viewOf(value));
    if (!number || (format && format->NumDigits > 9)) return SetLastError(ERROR_INVALID_PARAMETER), 0;
    std::u16string point = infoOf(*language, LOCALE_SDECIMAL),
                   thousands = infoOf(*language, LOCALE_STHOUSAND);
    const NUMBERFMTW usual{2, 1, 3, point.data(), thousands.data(), 1};
    return answer(writeNumber(*number, format ? *format : usual), buffer, characters);
}

int GetDateFormatW(LCID locale, DWORD flags, const SYSTEMTIME* date, LPCWSTR format, LPWSTR buffer,
                   int characters) {
    const Language* const language = languageOf(locale);
    if (!language) return 0;
    const SYSTEMTIME time = givenOrNow(date);
    const QDate day(time.wYear, time.wMonth, time.wDay);
    if (!day.isValid()) return SetLastError(ERROR_INVALID_PARAMETER), 0;
    const QLocale host(QString::fromLatin1(language->name));
    const QString picture = format                    ? QString::fromUtf16(format)
                            : (flags & DATE_LONGDATE) ? host.dateFormat(QLocale::LongFormat)
                                                      : shortDatePicture(host);
    return answer(plainSigns(host.toString(day, picture)), buffer, characters);
}

LPWSTR CharUpperW(LPWSTR text) {
    const auto upper = [](char16_t unit) { return QChar(unit).toUpper().unicode(); };
    if (IS_INTRESOURCE(text)) {
        const auto character = static_cast<char16_t>(reinterpret_cast<std::uintptr_t>(text));
        return reinterpret_cast<LPWSTR>(static_cast<std::uintptr_t>(upper(character)));
    }
    for (LPWSTR unit = text; *unit; ++unit) *unit = upper(*unit);
    return text;
}
