// Accounts as text, and access lists of files.
#pragma once

#include <windows.h>

PLATFORM_API BOOL ConvertStringSidToSidW(LPCWSTR text, PSID* sid);
PLATFORM_API BOOL ConvertSidToStringSidW(PSID sid, LPWSTR* text);
PLATFORM_API BOOL IsValidSid(PSID sid);
PLATFORM_API DWORD GetLengthSid(PSID sid);
