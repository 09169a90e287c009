// What the system says about itself: text conversion, languages, versions, programs.
#include <windows.h>

#include <gmock/gmock.h>

#include "kernel/machine.h"
#include "testing/system.h"

using namespace platform;

namespace {

class System : public ::testing::Test {
protected:
    System() { useMachineFolder({}); }
};

/// Asks for the size first, as callers do.
template <class Call>
std::u16string sized(Call call) {
    // The first answer includes the terminating null: "0,50" needs 5. One place less has to fail
    // with 0, the exact size has to succeed, and the null is dropped from the result.
    std::u16string text(static_cast<std::size_t>(call(nullptr, 0)), u'#');
    EXPECT_EQ(call(text.data(), static_cast<int>(text.size()) - 1), 0);
    EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
    EXPECT_EQ(call(text.data(), static_cast<int>(text.size())), static_cast<int>(text.size()));
    return text.substr(0, text.size() - 1);
}

std::u16string number(LPCWSTR value, LANGID language) {
    // The null format asks for the language's own separators and number of decimals.
    return sized(
        [&](LPWSTR buffer, int size) { return GetNumberFormatW(language, 0, value, nullptr, buffer, size); });
}

}  // namespace

TEST_F(System, ConvertsTextInItsCodePage) {
    char bytes[8];
    BOOL lost = FALSE;
    // The euro sign has a byte in this code page, the Japanese letter becomes a question mark, and
    // the length of -1 includes the null: 3 bytes.
    EXPECT_EQ(WideCharToMultiByte(CP_ACP, 0, u"\u20AC\u3042", -1, nullptr, 0, nullptr, nullptr), 3);
    EXPECT_EQ(WideCharToMultiByte(CP_ACP, 0, u"\u20AC\u3042", -1, bytes, 8, nullptr, &lost), 3);
    EXPECT_STREQ(bytes, "\x80?");
    EXPECT_TRUE(lost);
    // With an explicit length of 1 no null is added, but the letter alone takes 3 bytes in UTF-8
    // and only 2 are offered.
    EXPECT_EQ(WideCharToMultiByte(CP_UTF8, 0, u"\u3042", 1, bytes, 2, nullptr, nullptr), 0);
    EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
    EXPECT_FALSE(IsDBCSLeadByteEx(CP_ACP, 0x82));

    // From here on CP_ACP means code page 932, where 0x82 begins a two-byte character.
    useSystem({.ansiCodePage = 932});
    EXPECT_TRUE(IsDBCSLeadByteEx(CP_ACP, 0x82));
    WCHAR wide[8];
    EXPECT_EQ(MultiByteToWideChar(CP_ACP, MB_PRECOMPOSED, "\x82\xA0\\", -1, wide, 8), 3);
    EXPECT_EQ(std::u16string(wide), u"\u3042\\");
    // Two bytes for the letter, one for the backslash and one for the null. lost is still TRUE
    // from above, so the call has to clear it itself.
    EXPECT_EQ(WideCharToMultiByte(CP_ACP, 0, wide, -1, bytes, 8, nullptr, &lost), 4);
    EXPECT_STREQ(bytes, "\x82\xA0\\");
    EXPECT_FALSE(lost);
    // 0xC3 opens a two-byte sequence that never comes. The flag turns that into an error where a
    // replacement would otherwise do.
    EXPECT_EQ(MultiByteToWideChar(CP_UTF8, MB_ERR_INVALID_CHARS, "\xC3", 1, wide, 8), 0);
    EXPECT_EQ(GetLastError(), ERROR_NO_UNICODE_TRANSLATION);
}

TEST_F(System, WritesNumbersAndDatesAsTheLanguageDoes) {
    // Two decimals are kept and halves round away from zero, so .895 becomes .90.
    EXPECT_EQ(number(u"-1234567.895", 0x0409), u"-1,234,567.90");
    // Rounding carries through all the digits and makes a new group: 999.999 becomes 1000.00,
    // written with the German separators.
    EXPECT_EQ(number(u"999.999", 0x0407), u"1.000,00");
    EXPECT_EQ(number(u"0.5", 0x040C), u"0,50");
    EXPECT_EQ(GetNumberFormatW(0x0409, 0, u"1x", nullptr, nullptr, 0), 0);
    // The language of the interface and that of formats are set apart, so a mix-up of the two
    // would show.
    useSystem({.userInterfaceLanguage = 0x0411, .userLocale = 0x0407});
    EXPECT_EQ(GetUserDefaultUILanguage(), 0x0411);
    EXPECT_EQ(GetUserDefaultLangID(), 0x0407);
    const SYSTEMTIME date{.wYear = 2007, .wMonth = 3, .wDay = 8};
    const auto shortDate = [&](LCID locale) {
        return sized([&](LPWSTR buffer, int size) {
            return GetDateFormatW(locale, DATE_SHORTDATE, &date, nullptr, buffer, size);
        });
    };
    EXPECT_EQ(shortDate(LOCALE_USER_DEFAULT), u"08.03.2007");
    EXPECT_EQ(shortDate(0x0409), u"3/8/2007");
    const auto info = [](LCTYPE type) {
        return sized(
            [&](LPWSTR buffer, int size) { return GetLocaleInfoW(LOCALE_USER_DEFAULT, type, buffer, size); });
    };
    EXPECT_EQ(info(LOCALE_ICOUNTRY), u"49");
    EXPECT_EQ(info(LOCALE_SISO3166CTRYNAME), u"DE");
    WCHAR text[] = u"stra\u00DFe \u00E9";
    // Each character is replaced in place by one other, so the sharp s, whose capital form would
    // be two letters, stays.
    EXPECT_EQ(std::u16string(CharUpperW(text)), u"STRA\u00DFE \u00C9");
    // A value that fits in 16 bits is taken as a single character, not as an address, and comes
    // back the same way.
    EXPECT_EQ(CharUpperW(reinterpret_cast<LPWSTR>(std::uintptr_t{u'q'})),
              reinterpret_cast<LPWSTR>(std::uintptr_t{u'Q'}));
}

TEST_F(System, KeepsLocalTimeApartFromUtc) {
    useSystem({.minutesAheadOfUtc = 120});
    const SYSTEMTIME utc{.wYear = 2007, .wMonth = 3, .wDay = 7, .wHour = 23, .wMinute = 30};
    FILETIME moment{}, local{};
    SYSTEMTIME there{};
    ASSERT_TRUE(SystemTimeToFileTime(&utc, &moment));
    ASSERT_TRUE(FileTimeToLocalFileTime(&moment, &local));
    ASSERT_TRUE(FileTimeToSystemTime(&local, &there));
    // 23:30 and 120 minutes make 01:30 on the next day.
    EXPECT_EQ(there.wDay, 8);
    EXPECT_EQ(there.wHour, 1);
    // 2007 is no leap year, so February ends on the 28th.
    const SYSTEMTIME impossible{.wYear = 2007, .wMonth = 2, .wDay = 29};
    EXPECT_FALSE(SystemTimeToFileTime(&impossible, &moment));
}

TEST_F(System, AnswersVersionNamesAndVariables) {
    useSystem({.majorVersion = 6, .minorVersion = 0, .computerName = u"DESK"});
    // The structure's first member has to carry its size before the call.
    OSVERSIONINFOW version{sizeof version};
    ASSERT_TRUE(GetVersionExW(&version));
    EXPECT_EQ(version.dwMajorVersion, 6u);
    WCHAR name[5];
    DWORD size = 4;
    // DESK needs 5 places with its null. The failed call writes that into size, which the next
    // call uses; on success size is the length without the null.
    EXPECT_FALSE(GetComputerNameW(name, &size));
    EXPECT_EQ(size, 5u);
    EXPECT_TRUE(GetComputerNameW(name, &size));
    EXPECT_EQ(size, 4u);
    WCHAR user[20];
    size = 20;
    EXPECT_TRUE(GetUserNameW(user, &size));
    EXPECT_EQ(size, std::u16string(user).size() + 1);  // with its end
    SetEnvironmentVariableW(u"Model", u"X1");
    WCHAR text[40];
    // Names of variables ignore case, and the result counts the text without its null.
    EXPECT_EQ(GetEnvironmentVariableW(u"MODEL", text, 40), 2u);
    EXPECT_EQ(std::u16string(text), u"X1");
}
