// How new the operating system is.
#pragma once

#include <windows.h>

// Compares the version that Windows reports, minor numbers only between equal majors; a failed
// query answers false.
inline bool isSystemAtLeast(WORD major, WORD minor) {
    OSVERSIONINFOW version{sizeof(OSVERSIONINFOW)};
    return GetVersionExW(&version) && (version.dwMajorVersion > major ||
                                       (version.dwMajorVersion == major && version.dwMinorVersion >= minor));
}
