/*
 * Holds one extra loader reference to the library and has a worker thread give it back. start()
 * takes the reference and creates the worker, which waits in periods of idle milliseconds while
 * markBusy() leaves marks for it. A semaphore guards the shared fields and is free during the
 * waits, so marks get through.
 */
#include "entry/keep_alive.h"

#include "owned.h"

CModuleKeepAlive::CModuleKeepAlive(DWORD idleMilliseconds)
    : lock(CreateSemaphoreW(nullptr, 1, 1, nullptr)), idle(idleMilliseconds) {}

BOOL CModuleKeepAlive::close() {
    return CloseHandle(lock);
}

BOOL CModuleKeepAlive::start(HMODULE module) {
    if (!waitForLock()) return FALSE;
    const bool started = !self && GetModuleFileNameA(module, path, MAX_PATH) != 0 && startWorker();
    releaseLock();
    return started;
}

bool CModuleKeepAlive::startWorker() {
    self = LoadLibraryA(path);
    if (!self) return false;
    // GetCurrentThread() gives a pseudo handle, which in the worker would mean the worker itself,
    // so a real handle is made for it to wait on.
    DuplicateHandle(GetCurrentProcess(), GetCurrentThread(), GetCurrentProcess(), &loader, 0, FALSE,
                    DUPLICATE_SAME_ACCESS);
    constexpr SIZE_T kStackSize = 4096;
    const KernelHandle thread(CreateThread(nullptr, kStackSize, worker, this, 0, nullptr));
    if (thread) return true;
    KernelHandle(std::exchange(loader, nullptr)).reset();
    FreeLibrary(std::exchange(self, nullptr));
    return false;
}

BOOL CModuleKeepAlive::markBusy() {
    if (!waitForLock()) return FALSE;
    busy = 1;
    releaseLock();
    return TRUE;
}

// Called and left with the lock held. False when the library needn't stay any longer.
bool CModuleKeepAlive::idlePeriodPasses() {
    const HANDLE thread = loader;
    const DWORD milliseconds = idle;
    releaseLock();
    bool loaderLives = true;
    if (thread)
        loaderLives = WaitForSingleObject(thread, milliseconds) == WAIT_TIMEOUT;
    else
        Sleep(milliseconds);
    // With idle at 1000, a mark at 300 ms turns from 1 to 0 at 1000 and buys a second period;
    // without another mark, the test at 2000 finds 0 and ends the loop.
    return waitForLock() && loaderLives && busy-- != 0;
}

DWORD WINAPI CModuleKeepAlive::worker(LPVOID object) {
    auto& keeper = *static_cast<CModuleKeepAlive*>(object);
    if (keeper.waitForLock())
        while (keeper.idlePeriodPasses()) {
        }
    // Both move into locals under the lock, since a null self lets another start() fill the fields
    // again.
    const HMODULE library = std::exchange(keeper.self, nullptr);
    const HANDLE thread = std::exchange(keeper.loader, nullptr);
    keeper.releaseLock();
    KernelHandle(thread).reset();
    // Nothing of this code may run after the last reference is gone.
    FreeLibraryAndExitThread(library, 0);
    return 0;
}
