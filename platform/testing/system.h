// What tests may set and read of the machine: version, languages, clock, libraries, processes, memory.
// Everything is back to its start after platform::useMachineFolder().
#pragma once

#include <windows.h>

#include <chrono>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace platform {

// --- what the system says about itself: useSystem({.majorVersion = 6, .minorVersion = 0});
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

// --- the clock: sleeps, timed waits, timers and the time of day follow it
enum class ClockMode {
    Real,
    Instant,  // a sleep is over at once; a timed wait gives others a moment, then its time is over
    Held,     // time stands still until advanceClock()
};
void useClock(ClockMode mode);
void advanceClock(std::chrono::milliseconds time);
/// The time of day, UTC. Hold the clock to keep it there.
void setSystemTime(const SYSTEMTIME& time);
/// Every Sleep() since the start of the machine, in milliseconds, in order, from all threads.
std::vector<DWORD> sleeps();

// --- what was written for a debugger
std::vector<std::u16string> debugTexts();

// --- memory
/// Blocks of LocalAlloc and GlobalAlloc that nobody has freed since the start of the machine.
std::size_t liveBlocks();
/// Calls of LocalFree and GlobalFree with something that is no such block.
std::size_t wrongFrees();

// --- libraries
struct ModuleExport {
    std::string name;
    void* function;
};
/// A library made of functions of the test. By a bare name it is found in whatever folder it is looked for.
void addModule(std::u16string_view name, std::vector<ModuleExport> functions,
               std::vector<std::byte> resources = {});
/// GetProcAddress doesn't find this function any more: hideExport(u"winspool.drv",
/// "CreatePrintAsyncNotifyChannel").
void hideExport(std::u16string_view module, std::string_view function);
struct ModuleUse {
    int references = 0;  // 0: not loaded
    int loads = 0;       // successful calls of LoadLibrary since the start of the machine
    int frees = 0;
};
ModuleUse moduleUse(std::u16string_view name);

// --- processes: each start is recorded, and the test may play the programs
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

// --- files
struct Access {
    std::u16string account;
    DWORD mask = 0;
    bool allowed = true;
    bool operator==(const Access&) const = default;
};
/// The access list that a file or folder was made with; empty when nothing was said.
std::vector<Access> accessOf(std::u16string_view path);

// --- devices
/// Answers DeviceIoControl: TRUE, or FALSE with the last error set.
using DeviceAnswer =
    std::function<BOOL(DWORD code, void* in, DWORD inSize, void* out, DWORD outSize, DWORD& returned)>;
/// A device that CreateFile opens by this path.
void addDevice(std::u16string_view path, DeviceAnswer answer);

// --- activation contexts that nobody has released
std::size_t openActivationContexts();

}  // namespace platform
