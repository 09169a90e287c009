// The programs that were started: each start is recorded, and somebody else may play the programs.
#pragma once

#include <windows.h>

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace platform {

struct StartedProcess {
    std::u16string application;  // empty when only a command line was given
    std::u16string commandLine;
    std::u16string directory;
    WORD showWindow = 0;
};
std::vector<StartedProcess> startedProcesses();
/// Plays every program started from now on: runs before CreateProcess returns, and answers the exit code
/// (STILL_ACTIVE: it runs until endProcesses()), or nothing when there is no such program. Without a stand-in
/// there are only those on the machine's disk, which really run.
void playProcesses(std::function<std::optional<DWORD>(const StartedProcess&)> standIn);
void endProcesses(DWORD exitCode);

}  // namespace platform
