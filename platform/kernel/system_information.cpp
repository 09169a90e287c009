// Version, processor, names and folders of the system.
#include <windows.h>

#include <cstring>
#include <thread>

#include "kernel/copy_text.h"
#include "kernel/paths.h"
#include "kernel/system_settings.h"
#include "kernel/users.h"

using namespace platform;

BOOL GetVersionExW(LPOSVERSIONINFOW version) {
    const DWORD size = version->dwOSVersionInfoSize;
    if (size != sizeof(OSVERSIONINFOW) && size != sizeof(OSVERSIONINFOEXW))
        return SetLastError(ERROR_INSUFFICIENT_BUFFER), FALSE;
    const SystemSettings system = systemSettings();
    OSVERSIONINFOEXW answer{size, system.majorVersion, system.minorVersion, system.buildNumber,
                            VER_PLATFORM_WIN32_NT};
    copyCut(system.servicePack, answer.szCSDVersion, 128);
    answer.wProductType = 1;  // a workstation
    std::memcpy(version, &answer, size);
    return TRUE;
}

void GetNativeSystemInfo(SYSTEM_INFO* information) {
    *information = {};
    information->wProcessorArchitecture = systemSettings().processorArchitecture;
    information->dwPageSize = 4096;
    information->dwAllocationGranularity = 65536;
    information->dwNumberOfProcessors = std::thread::hardware_concurrency();
}

/// Names: the size counts the end mark when it is too small, and doesn't when the name was copied.
static BOOL copyName(const std::u16string& name, LPWSTR buffer, LPDWORD characters, DWORD errorTooSmall,
                     bool countsEnd) {
    const DWORD size = buffer ? *characters : 0;
    const DWORD length = static_cast<DWORD>(name.size());
    copyWhole(name, buffer, size);
    const bool fits = length < size;
    *characters = fits && !countsEnd ? length : length + 1;
    if (!fits) SetLastError(errorTooSmall);
    return fits;
}

BOOL GetComputerNameW(LPWSTR buffer, LPDWORD characters) {
    return copyName(systemSettings().computerName.substr(0, MAX_COMPUTERNAME_LENGTH), buffer, characters,
                    ERROR_BUFFER_OVERFLOW, false);
}

/// Unlike the computer's name, the count of a copied user name includes the end mark.
BOOL GetUserNameW(LPWSTR buffer, LPDWORD characters) {
    return copyName(currentUser().name, buffer, characters, ERROR_INSUFFICIENT_BUFFER, true);
}

UINT GetWindowsDirectoryW(LPWSTR buffer, UINT characters) {
    return copyWhole(std::u16string(kWindowsFolder), buffer, characters);
}
