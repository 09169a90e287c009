#include "kernel/threads.h"

#include <windows.h>

#include <pthread.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <algorithm>
#include <csetjmp>
#include <ctime>
#include <mutex>
#include <utility>
#include <vector>

#include "kernel/modules.h"
#include "kernel/times.h"

using namespace platform;

namespace {

/// Those that CreateThread made. Used with waitLock() held.
std::vector<std::shared_ptr<Thread>>& running() {
    static auto* const all = new std::vector<std::shared_ptr<Thread>>;  // outlives static objects
    return *all;
}

/// What the platform keeps for one thread.
struct ThreadFrame {
    std::shared_ptr<Thread> thread = std::make_shared<Thread>();
    std::jmp_buf* start = nullptr;  // in the frame that called the thread's routine
    DWORD exitCode = 0;
    HMODULE moduleToFree = nullptr;  // once the routine's code isn't needed any more
    std::shared_ptr<void>
        unmapAtEnd;  // that module's code; destructors of the thread's objects may lie in it

    ThreadFrame() {
        thread->id = GetCurrentThreadId();
        thread->created = timeOfDay();
    }
    void end() {
        unmapAtEnd.reset();
        std::lock_guard guard(waitLock());
        thread->exitCode = exitCode;
        thread->ended = true;
        std::erase(running(), thread);
        wakeWaiters();
    }
};

thread_local ThreadFrame* ownFrame = nullptr;

/// The thread's first object with a destructor, so that it goes last: when waiters hear of the thread's end,
/// nothing of the thread's own code is left to run.
struct ThreadEnd {
    ~ThreadEnd() {
        // When the first thread ends, the process does. Its frame stays for the destructors of static
        // objects.
        if (ownFrame->thread->id == GetCurrentProcessId()) {
            keepModules();
            return;
        }
        ownFrame->end();
        delete std::exchange(ownFrame, nullptr);
    }
};

ThreadFrame& frame() {
    if (!ownFrame) {
        ownFrame = new ThreadFrame;
        thread_local ThreadEnd end;
        static_cast<void>(&end);
    }
    return *ownFrame;
}
const std::shared_ptr<Thread> firstThread = frame().thread;

struct Start {
    LPTHREAD_START_ROUTINE routine;
    LPVOID parameter;
    std::shared_ptr<Thread> thread;  // filled in by the new thread
};

/// ExitThread comes back here by a long jump: the frames in between may belong to a library that is about to
/// be unloaded, and have nothing to unwind.
void callRoutine(ThreadFrame& own, LPTHREAD_START_ROUTINE routine, LPVOID parameter) {
    std::jmp_buf start;
    own.start = &start;
    if (setjmp(start) == 0) own.exitCode = routine(parameter);
    own.start = nullptr;
}

void endInModules(ThreadFrame& own) {
    if (own.moduleToFree) own.unmapAtEnd = releaseModule(own.moduleToFree);
    tellModulesOfThread(DLL_THREAD_DETACH);
}

void* runThread(void* raw) {
    ThreadFrame& own = frame();
    auto* const start = static_cast<Start*>(raw);
    const auto routine = start->routine;
    const auto parameter = start->parameter;
    {
        std::lock_guard guard(waitLock());
        own.thread->routine = routine;
        start->thread = own.thread;
        running().push_back(own.thread);
        wakeWaiters();
    }  // from here on `start` is gone
    tellModulesOfThread(DLL_THREAD_ATTACH);
    callRoutine(own, routine, parameter);
    endInModules(own);
    return nullptr;
}

std::shared_ptr<Thread> threadOf(HANDLE handle) {
    auto thread = handle == GetCurrentThread() ? currentThread() : objectOf<Thread>(handle);
    if (!thread) SetLastError(ERROR_INVALID_HANDLE);
    return thread;
}

}  // namespace

std::shared_ptr<Thread> platform::currentThread() {
    return frame().thread;
}

void platform::waitForThreads() {
    std::unique_lock lock(waitLock());
    waitUntil(lock, INFINITE, [] {
        return std::ranges::none_of(running(), [](const std::shared_ptr<Thread>& thread) {
            return thread->machine == machineNumber();
        });
    });
}

bool platform::isAtWork(HMODULE library) {
    std::unique_lock lock(waitLock());
    const auto threads = running();
    lock.unlock();
    return std::ranges::any_of(threads, [&](const std::shared_ptr<Thread>& thread) {
        constexpr DWORD kOfRoutine =
            GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS | GET_MODULE_HANDLE_EX_FLAG_UNCHANGED_REFCOUNT;
        HMODULE owner = nullptr;
        GetModuleHandleExW(kOfRoutine, reinterpret_cast<LPCWSTR>(thread->routine), &owner);
        return owner && owner == library;
    });
}

// The requested stack size is a hint for another machine's code; the host's usual size serves.
HANDLE CreateThread(LPSECURITY_ATTRIBUTES, SIZE_T, LPTHREAD_START_ROUTINE routine, LPVOID parameter, DWORD,
                    LPDWORD threadId) {
    Start start{routine, parameter, nullptr};
    pthread_t native{};
    if (!routine || pthread_create(&native, nullptr, runThread, &start) != 0)
        return SetLastError(routine ? ERROR_NOT_ENOUGH_MEMORY : ERROR_INVALID_PARAMETER), nullptr;
    pthread_detach(native);
    std::unique_lock lock(waitLock());
    waitUntil(lock, INFINITE, [&] { return start.thread != nullptr; });
    if (threadId) *threadId = start.thread->id;
    return handleFor<HANDLE>(start.thread);
}

void ExitThread(DWORD exitCode) {
    ThreadFrame& own = frame();
    own.exitCode = exitCode;
    if (own.start) std::longjmp(*own.start, 1);
    // Not one of CreateThread's.
    endInModules(own);
    pthread_exit(nullptr);
}

void FreeLibraryAndExitThread(HMODULE module, DWORD exitCode) {
    frame().moduleToFree = module;
    ExitThread(exitCode);
}

BOOL GetExitCodeThread(HANDLE handle, LPDWORD exitCode) {
    const auto thread = threadOf(handle);
    if (!thread) return FALSE;
    std::lock_guard guard(waitLock());
    *exitCode = thread->exitCode;
    return TRUE;
}

HANDLE GetCurrentProcess() {
    return reinterpret_cast<HANDLE>(static_cast<std::intptr_t>(-1));
}
HANDLE GetCurrentThread() {
    return reinterpret_cast<HANDLE>(static_cast<std::intptr_t>(-2));
}
DWORD GetCurrentThreadId() {
    thread_local const auto id = static_cast<DWORD>(syscall(SYS_gettid));
    return id;
}
DWORD GetCurrentProcessId() {
    return static_cast<DWORD>(getpid());
}

/// All processor time counts as the process's own: nobody looks at the system's share by itself.
BOOL GetProcessTimes(HANDLE process, FILETIME* creation, FILETIME* exit, FILETIME* kernel, FILETIME* user) {
    if (process != GetCurrentProcess()) return SetLastError(ERROR_INVALID_HANDLE), FALSE;
    *creation = fileTimeOf(firstThread->created);
    *exit = *kernel = fileTimeOf(0);
    timespec used{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &used);
    *user = fileTimeOf(static_cast<std::uint64_t>(used.tv_sec) * kTicksPerSecond +
                       static_cast<std::uint64_t>(used.tv_nsec) / 100);
    return TRUE;
}

LONG InterlockedIncrement(volatile LONG* value) {
    return __atomic_add_fetch(value, 1, __ATOMIC_SEQ_CST);
}
LONG InterlockedDecrement(volatile LONG* value) {
    return __atomic_sub_fetch(value, 1, __ATOMIC_SEQ_CST);
}
