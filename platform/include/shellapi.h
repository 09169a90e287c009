// Starting programs and documents by name, well-known folders, and help pop-ups.
#pragma once

#include <windows.h>

PLATFORM_API HINSTANCE ShellExecuteW(HWND owner, LPCWSTR verb, LPCWSTR file, LPCWSTR parameters,
                                     LPCWSTR directory, INT show);

inline constexpr int CSIDL_APPDATA = 0x001A;
inline constexpr int CSIDL_COMMON_APPDATA = 0x0023;
inline constexpr int CSIDL_WINDOWS = 0x0024;
inline constexpr int CSIDL_SYSTEM = 0x0025;
PLATFORM_API HRESULT SHGetFolderPathW(HWND owner, int folder, HANDLE token, DWORD flags, LPWSTR path);

inline constexpr UINT HH_DISPLAY_TOPIC = 0x0000;
inline constexpr UINT HH_HELP_CONTEXT = 0x000F;
inline constexpr UINT HH_TP_HELP_CONTEXTMENU = 0x0010;
inline constexpr UINT HH_TP_HELP_WM_HELP = 0x0011;
PLATFORM_API HWND HtmlHelpW(HWND caller, LPCWSTR file, UINT command, DWORD_PTR data);
