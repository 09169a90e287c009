// A library that tells the debugger what the loader does with it, and that can keep itself loaded by its own
// thread.
#include <windows.h>

namespace {

struct StaticObject {
    int value = 17;
};
StaticObject constructed;
HMODULE self = nullptr;
int attachedThreads = 0;

/// Its destructor lies in this library and runs when the thread ends: the code has to be there still.
struct OwnedByThread {
    ~OwnedByThread() { OutputDebugStringA("thread's object"); }
    int value = 1;
};
thread_local OwnedByThread owned;

DWORD WINAPI stayForAWhile(LPVOID wake) {
    HMODULE reference = self;
    ++owned.value;
    WaitForSingleObject(wake, INFINITE);
    OutputDebugStringA("worker ends");
    FreeLibraryAndExitThread(reference, 7);
    return 0;  // its code may be gone
}

}  // namespace

PLATFORM_EXPORT BOOL DllMain(HINSTANCE module, DWORD reason, LPVOID) {
    constexpr const char* kReasons[] = {"detach", "attach", "thread attach", "thread detach"};
    OutputDebugStringA(kReasons[reason]);
    if (reason == DLL_PROCESS_ATTACH) {
        self = module;
        WCHAR refuse[8];
        return constructed.value == 17 && GetEnvironmentVariableW(u"REFUSE", refuse, 8) == 0;
    }
    if (reason == DLL_THREAD_ATTACH) ++attachedThreads;
    return TRUE;
}

PLATFORM_EXPORT int AttachedThreads() {
    return attachedThreads;
}

/// Takes a reference on the library and holds it until the event is set.
PLATFORM_EXPORT HANDLE KeepLoaded(HANDLE wake) {
    char path[MAX_PATH];
    GetModuleFileNameA(self, path, MAX_PATH);
    LoadLibraryA(path);
    return CreateThread(nullptr, 4096, stayForAWhile, wake, 0, nullptr);
}
