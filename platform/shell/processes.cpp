// Started programs: those on the machine's disk run, a test plays others, and the rest is only shown.
#include <windows.h>

#include <atomic>
#include <vector>

#include "kernel/machine.h"
#include "kernel/paths.h"
#include "kernel/text.h"
#include "kernel/waits.h"
#include "shell/processes.h"
#include "shell/program.h"

namespace platform {
namespace {

struct Process : Waitable {
    explicit Process(DWORD code) : exitCode(code) {}
    bool signalled() const override { return exitCode != STILL_ACTIVE; }
    void end(DWORD code) {
        std::lock_guard guard(waitLock());
        exitCode = code;
        wakeWaiters();
    }
    DWORD exitCode;
};

using StandIn = std::function<std::optional<DWORD>(const StartedProcess&)>;
struct Processes {
    std::mutex lock;
    std::vector<StartedProcess> started;
    std::vector<std::shared_ptr<Process>> running;
    StandIn standIn;
};
Processes& processes() {
    static auto* const one = new Processes;
    return *one;
}
const bool registered = onReset([] {
    std::lock_guard guard(processes().lock);
    processes().started.clear();
    processes().running.clear();
    processes().standIn = nullptr;
});

/// Null when there is no such program.
std::shared_ptr<Process> run(const StartedProcess& start, bool hidden) {
    auto process = std::make_shared<Process>(STILL_ACTIVE);
    if (const auto program = findProgram(start.application, start.commandLine)) {
        const auto ended = [process](int code) { process->end(static_cast<DWORD>(code)); };
        return startProgram(*program, hostPath(start.directory), hidden, ended) ? process : nullptr;
    }
    const std::u16string& what = start.commandLine.empty() ? start.application : start.commandLine;
    return !hidden && showMissingProgram(what, [process] { process->end(0); }) ? process : nullptr;
}

/// What a test makes of it.
std::shared_ptr<Process> play(const StartedProcess& start, const StandIn& standIn) {
    const std::optional<DWORD> exitCode = standIn(start);
    if (!exitCode) return nullptr;
    auto process = std::make_shared<Process>(*exitCode);
    std::lock_guard guard(processes().lock);
    if (*exitCode == STILL_ACTIVE) processes().running.push_back(process);
    return process;
}

}  // namespace

std::vector<StartedProcess> startedProcesses() {
    std::lock_guard guard(processes().lock);
    return processes().started;
}

void playProcesses(StandIn standIn) {
    std::lock_guard guard(processes().lock);
    processes().standIn = std::move(standIn);
}

void endProcesses(DWORD exitCode) {
    std::vector<std::shared_ptr<Process>> ending;
    {
        std::lock_guard guard(processes().lock);
        ending.swap(processes().running);
    }
    for (const auto& process : ending) process->end(exitCode);
}

}  // namespace platform

using namespace platform;

BOOL CreateProcessW(LPCWSTR application, LPWSTR commandLine, LPSECURITY_ATTRIBUTES, LPSECURITY_ATTRIBUTES,
                    BOOL, DWORD, LPVOID, LPCWSTR directory, STARTUPINFOW* startup,
                    PROCESS_INFORMATION* information) {
    StartedProcess start{std::u16string(viewOf(application)), std::u16string(viewOf(commandLine)),
                         directory ? directory : currentDirectory()};
    if (startup && (startup->dwFlags & STARTF_USESHOWWINDOW)) start.showWindow = startup->wShowWindow;
    StandIn standIn;
    {
        std::lock_guard guard(processes().lock);
        processes().started.push_back(start);
        standIn = processes().standIn;
    }
    const bool hidden = startup && (startup->dwFlags & STARTF_USESHOWWINDOW) && start.showWindow == SW_HIDE;
    const auto process = standIn ? play(start, standIn) : run(start, hidden);
    if (!process) return SetLastError(ERROR_FILE_NOT_FOUND), FALSE;
    static std::atomic<DWORD> nextId = 1000;
    *information = {handleFor<HANDLE>(process), handleFor<HANDLE>(process), nextId += 4, nextId += 4};
    return TRUE;
}

BOOL GetExitCodeProcess(HANDLE handle, LPDWORD exitCode) {
    const auto process = objectOf<Process>(handle);
    if (!process) return SetLastError(ERROR_INVALID_HANDLE), FALSE;
    std::lock_guard guard(waitLock());
    *exitCode = process->exitCode;
    return TRUE;
}
