// What the system says about itself: its version, languages and names.
#pragma once

#include <windows.h>

#include <optional>
#include <string>

namespace platform {

/// useSystem({.majorVersion = 6, .minorVersion = 0}); a fresh machine is back at these.
struct SystemSettings {
    DWORD majorVersion = 5;
    DWORD minorVersion = 1;
    DWORD buildNumber = 2600;
    std::u16string servicePack = u"Service Pack 3";
    WORD processorArchitecture = PROCESSOR_ARCHITECTURE_INTEL;
    std::u16string processPath = u"C:\\Program Files\\Print Desk\\printdesk.exe";
    std::u16string computerName = u"WORKSTATION";
    LANGID userInterfaceLanguage = 0x0409;
    LANGID userLocale = 0x0409;
    LANGID systemLocale = 0x0409;
    UINT ansiCodePage = 1252;
    std::optional<int> minutesAheadOfUtc;  // none: the time zone of the host
};
SystemSettings systemSettings();
void useSystem(SystemSettings settings);

}  // namespace platform
