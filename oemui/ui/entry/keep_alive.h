// Keeps the library in the process for a while after its last use. The driver core loads and frees it around
// every question; loading it afresh each time would cost more than the answers.
#pragma once

#include <windows.h>

class CModuleKeepAlive {
public:
    explicit CModuleKeepAlive(DWORD idleMilliseconds);

    /// Takes one more reference to the library, which a thread gives back after an idle period without a
    /// mark, or as soon as the calling thread has ended. FALSE while such a thread runs.
    BOOL start(HMODULE module);
    /// A call came in.
    BOOL markBusy();
    /// At the end of the process.
    BOOL close();

private:
    bool startWorker();
    bool waitForLock() { return WaitForSingleObject(lock, INFINITE) == WAIT_OBJECT_0; }
    void releaseLock() { ReleaseSemaphore(lock, 1, nullptr); }
    bool idlePeriodPasses();
    static DWORD WINAPI worker(LPVOID object);

    char path[MAX_PATH] = {};
    HMODULE self = nullptr;  // the extra reference; null while no thread runs
    HANDLE lock;             // a semaphore that guards all of this
    LONG busy = 0;
    HANDLE loader = nullptr;  // the thread that loaded the library
    DWORD idle;
};
