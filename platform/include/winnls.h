// Text conversion, languages, and formats of the user's locale.
#pragma once

#include <winbase.h>

inline constexpr UINT CP_ACP = 0;
inline constexpr UINT CP_UTF8 = 65001;
inline constexpr DWORD MB_PRECOMPOSED = 1;
inline constexpr DWORD MB_ERR_INVALID_CHARS = 8;
PLATFORM_API int MultiByteToWideChar(UINT codePage, DWORD flags, LPCSTR text, int bytes, LPWSTR buffer,
                                     int characters);
PLATFORM_API int WideCharToMultiByte(UINT codePage, DWORD flags, LPCWSTR text, int characters, LPSTR buffer,
                                     int bytes, LPCSTR defaultCharacter, LPBOOL usedDefault);
PLATFORM_API UINT GetACP();
PLATFORM_API BOOL IsDBCSLeadByteEx(UINT codePage, BYTE character);

inline constexpr LCID LOCALE_SYSTEM_DEFAULT = 0x0800;
inline constexpr LCID LOCALE_USER_DEFAULT = 0x0400;
inline constexpr LCTYPE LOCALE_NOUSEROVERRIDE = 0x80000000;
inline constexpr LCTYPE LOCALE_ICOUNTRY = 0x05;
inline constexpr LCTYPE LOCALE_IMEASURE = 0x0D;
inline constexpr LCTYPE LOCALE_SDECIMAL = 0x0E;
inline constexpr LCTYPE LOCALE_STHOUSAND = 0x0F;
inline constexpr LCTYPE LOCALE_SLANGUAGE = 0x02;
inline constexpr LCTYPE LOCALE_SISO639LANGNAME = 0x59;
inline constexpr LCTYPE LOCALE_SISO3166CTRYNAME = 0x5A;
inline constexpr DWORD DATE_SHORTDATE = 1;
inline constexpr DWORD DATE_LONGDATE = 2;
struct NUMBERFMTW {
    UINT NumDigits;
    UINT LeadingZero;
    UINT Grouping;
    LPWSTR lpDecimalSep;
    LPWSTR lpThousandSep;
    UINT NegativeOrder;
};
PLATFORM_API LANGID GetUserDefaultUILanguage();
PLATFORM_API LANGID GetUserDefaultLangID();
PLATFORM_API LANGID GetSystemDefaultLangID();
PLATFORM_API int GetLocaleInfoW(LCID locale, LCTYPE type, LPWSTR buffer, int characters);
PLATFORM_API int GetNumberFormatW(LCID locale, DWORD flags, LPCWSTR value, const NUMBERFMTW* format,
                                  LPWSTR buffer, int characters);
PLATFORM_API int GetDateFormatW(LCID locale, DWORD flags, const SYSTEMTIME* date, LPCWSTR format,
                                LPWSTR buffer, int characters);

// Upper and lower case by the language's rules; a value below 0x10000 is one character, answered as such.
PLATFORM_API LPWSTR CharUpperW(LPWSTR text);
