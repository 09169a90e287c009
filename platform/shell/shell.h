// What was asked of the shell: programs and documents started, and help shown.
#pragma once

#include <shellapi.h>

#include <string>
#include <utility>
#include <vector>

namespace platform {

struct ShellStart {
    HWND owner = nullptr;
    std::u16string verb, file, parameters, directory;
    INT show = 0;
};
/// Every successful ShellExecute since the start of the machine.
std::vector<ShellStart> shellStarts();
/// From now on nothing starts: ShellExecute answers this system error, such as ERROR_ACCESS_DENIED. 0 ends
/// it.
void failShellStarts(DWORD error);

struct HelpRequest {
    HWND window = nullptr;
    std::u16string file;
    UINT command = 0;
    DWORD_PTR data = 0;
    std::vector<std::pair<DWORD, DWORD>> topics;  // control and topic, for the two pop-up commands
};
std::vector<HelpRequest> helpRequests();

}  // namespace platform
