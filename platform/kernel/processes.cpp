// Started programs (a test plays them) and activation contexts.
#include <windows.h>

#include <atomic>
#include <vector>

#include "kernel/machine.h"
#include "kernel/paths.h"
#include "kernel/text.h"
#include "kernel/waits.h"
#include "testing/system.h"

namespace platform {
namespace {

struct Process : Waitable {
    explicit Process(DWORD code) : exitCode(code) {}
    bool signalled() const override { return exitCode != STILL_ACTIVE; }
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

struct ActivationContext : Object {};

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
    std::lock_guard guard(waitLock());
    for (const auto& process : ending) process->exitCode = exitCode;
    wakeWaiters();
}

std::size_t openActivationContexts() {
    return openObjects<ActivationContext>();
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
    const std::optional<DWORD> exitCode = standIn ? standIn(start) : std::nullopt;
    if (!exitCode) return SetLastError(ERROR_FILE_NOT_FOUND), FALSE;

    static std::atomic<DWORD> nextId = 1000;
    const auto process = std::make_shared<Process>(*exitCode);
    if (*exitCode == STILL_ACTIVE) {
        std::lock_guard guard(processes().lock);
        processes().running.push_back(process);
    }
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

// The platform has one set of controls, so a context changes nothing but is counted and must be used in
// order.
static thread_local std::vector<ULONG_PTR> activeContexts;

HANDLE CreateActCtxW(const ACTCTXW* context) {
    const bool fromModule = context && (context->dwFlags & ACTCTX_FLAG_HMODULE_VALID) != 0;
    WCHAR path[MAX_PATH];
    if (!context || (fromModule && GetModuleFileNameW(context->hModule, path, MAX_PATH) == 0))
        return SetLastError(ERROR_INVALID_PARAMETER), INVALID_HANDLE_VALUE;
    return handleFor<HANDLE>(std::make_shared<ActivationContext>());
}

void ReleaseActCtx(HANDLE context) {
    if (objectOf<ActivationContext>(context)) removeObject(reinterpret_cast<std::uintptr_t>(context));
}

BOOL ActivateActCtx(HANDLE context, ULONG_PTR* cookie) {
    if (context && !objectOf<ActivationContext>(context)) return SetLastError(ERROR_INVALID_HANDLE), FALSE;
    static std::atomic<ULONG_PTR> next = 0;
    *cookie = ++next;
    activeContexts.push_back(*cookie);
    return TRUE;
}

BOOL DeactivateActCtx(DWORD, ULONG_PTR cookie) {
    if (activeContexts.empty() || activeContexts.back() != cookie)
        return SetLastError(ERROR_INVALID_PARAMETER), FALSE;
    activeContexts.pop_back();
    return TRUE;
}
