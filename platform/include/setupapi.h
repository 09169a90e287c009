// Reading cabinet files.
#pragma once

#include <windows.h>

struct FILE_IN_CABINET_INFO_W {
    LPCWSTR NameInCabinet;
    DWORD FileSize;
    DWORD Win32Error;
    WORD DosDate;
    WORD DosTime;
    WORD DosAttribs;
    WCHAR FullTargetName[260];
};
struct FILEPATHS_W {
    LPCWSTR Target;
    LPCWSTR Source;
    UINT Win32Error;
    DWORD Flags;
};
inline constexpr UINT SPFILENOTIFY_FILEINCABINET = 0x11;
inline constexpr UINT SPFILENOTIFY_FILEEXTRACTED = 0x13;
inline constexpr UINT FILEOP_DOIT = 1;
inline constexpr UINT FILEOP_SKIP = 2;
using PSP_FILE_CALLBACK_W = UINT(CALLBACK*)(PVOID context, UINT notification, UINT_PTR first,
                                            UINT_PTR second);
PLATFORM_API BOOL SetupIterateCabinetW(LPCWSTR cabinet, DWORD reserved, PSP_FILE_CALLBACK_W handler,
                                       PVOID context);
