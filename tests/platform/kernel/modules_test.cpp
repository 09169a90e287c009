/*
 * Checks how modules are loaded, counted, notified and unloaded, and how built-in and test-made
 * modules answer. The fixture copies a real sample library into the driver folder, and the tests
 * load it through the Win32 calls. The library reports each notice to the debugger, so debugTexts
 * shows the order of events, while mapped asks the host's own loader whether the code is still
 * there.
 */
#include "kernel/modules.h"

#include <windows.h>

#include <dlfcn.h>
#include <gmock/gmock.h>

#include "kernel/machine.h"
#include "kernel/paths.h"
#include "kernel/threads.h"
#include "testing/system.h"

using namespace platform;
using ::testing::ElementsAre;
namespace fs = std::filesystem;

namespace {

const std::u16string kSample = joinPath(kDriverFolder, u"sample.dll");

// The cast checks nothing: the caller has to name the exact signature of the export, and gets null
// if there is none.
template <class Function>
Function function(HMODULE module, const char* name) {
    return reinterpret_cast<Function>(GetProcAddress(module, name));
}

std::u16string fileNameOfModule(HMODULE module) {
    WCHAR path[MAX_PATH];
    return {path, GetModuleFileNameW(module, path, MAX_PATH)};
}

class Modules : public ::testing::Test {
protected:
    Modules() {
        // The machine folder comes first, because hostPath depends on it for the place of the
        // copy.
        useMachineFolder({});
        fs::copy_file(fs::path(TEST_LIBRARIES) / "sample.dll", hostPath(kSample));
    }
    /// Whether the library's code is in the process.
    static bool mapped() {
        // RTLD_NOLOAD finds a library only if it is already loaded, but still takes a reference.
        // Without the dlclose the question itself would keep the library in the process.
        void* const native = dlopen(hostPath(kSample).c_str(), RTLD_LAZY | RTLD_NOLOAD);
        if (native) dlclose(native);
        return native != nullptr;
    }
};

}  // namespace

TEST_F(Modules, CountsReferencesAndReallyLeavesAtTheLast) {
    const HMODULE first = LoadLibraryW(u"c:\\windows\\SYSTEM32\\spool/drivers\\w32x86\\3\\SAMPLE.DLL");
    ASSERT_TRUE(first);
    // A bare name without extension finds the loaded module and adds a reference. GetModuleHandleW
    // adds none, hence 2 below.
    EXPECT_EQ(LoadLibraryA("sample"), first);
    EXPECT_EQ(GetModuleHandleW(u"Sample.dll"), first);
    EXPECT_EQ(moduleUse(u"sample.dll").references, 2);
    EXPECT_TRUE(FreeLibrary(first));
    EXPECT_TRUE(mapped());
    EXPECT_TRUE(FreeLibrary(first));
    EXPECT_FALSE(mapped());
    EXPECT_FALSE(FreeLibrary(first));
    EXPECT_FALSE(GetModuleHandleW(u"sample.dll"));
    // Two loads give one attach, and only the last FreeLibrary gives the detach.
    EXPECT_THAT(debugTexts(), ElementsAre(u"attach", u"detach"));

    EXPECT_FALSE(LoadLibraryW(u"missing.dll"));
    EXPECT_EQ(GetLastError(), ERROR_MOD_NOT_FOUND);
}

TEST_F(Modules, EntryPointHearsOfThreadsAndMayRefuse) {
    const HMODULE sample = LoadLibraryW(kSample.c_str());
    const HANDLE thread = CreateThread(
        nullptr, 0, [](LPVOID) -> DWORD { return 5; }, nullptr, 0, nullptr);
    EXPECT_EQ(WaitForSingleObject(thread, INFINITE), WAIT_OBJECT_0);
    DWORD exitCode = 0;
    EXPECT_TRUE(GetExitCodeThread(thread, &exitCode));
    EXPECT_EQ(exitCode, 5u);
    CloseHandle(thread);
    // The library counts attached threads and never counts down, so the ended thread still shows.
    EXPECT_EQ(function<int (*)()>(sample, "AttachedThreads")(), 1);
    FreeLibrary(sample);
    EXPECT_THAT(debugTexts(), ElementsAre(u"attach", u"thread attach", u"thread detach", u"detach"));

    // The sample's entry point returns false when this variable is set. The load then fails and
    // the code has to leave the process again.
    SetEnvironmentVariableW(u"REFUSE", u"1");
    EXPECT_FALSE(LoadLibraryW(kSample.c_str()));
    EXPECT_EQ(GetLastError(), ERROR_DLL_INIT_FAILED);
    EXPECT_FALSE(mapped());
}

TEST_F(Modules, LibraryHeldByItsOwnThreadUnloadsItselfWithIt) {
    const HMODULE sample = LoadLibraryW(kSample.c_str());
    const HANDLE wake = CreateEventW(nullptr, TRUE, FALSE, nullptr);
    const HANDLE worker = function<HANDLE (*)(HANDLE)>(sample, "KeepLoaded")(wake);
    // KeepLoaded took a second reference before it returned, so this one isn't the last and the
    // worker's code stays.
    FreeLibrary(sample);
    EXPECT_EQ(WaitForSingleObject(worker, 10), WAIT_TIMEOUT);
    EXPECT_TRUE(mapped() && isAtWork(sample));
    // The worker wakes, gives up the last reference and exits with 7 in one call, since it could
    // not return into code that is gone.
    SetEvent(wake);
    EXPECT_EQ(WaitForSingleObject(worker, INFINITE), WAIT_OBJECT_0);
    EXPECT_FALSE(isAtWork(sample));
    EXPECT_FALSE(mapped());
    DWORD exitCode = 0;
    GetExitCodeThread(worker, &exitCode);
    EXPECT_EQ(exitCode, 7u);
    // The thread's object is destroyed after the detach, so the code must stay mapped until the
    // thread's destructors have run. No "thread detach" comes, as the library has already been
    // told of its own end.
    EXPECT_THAT(debugTexts(),
                ElementsAre(u"attach", u"thread attach", u"worker ends", u"detach", u"thread's object"));
    CloseHandle(worker);
    CloseHandle(wake);
}

TEST_F(Modules, LoadedAsDataRunNoCode) {
    // Loaded this way, the entry point hears neither of the load nor of the release.
    const HMODULE sample = LoadLibraryExW(kSample.c_str(), nullptr, DONT_RESOLVE_DLL_REFERENCES);
    ASSERT_TRUE(sample);
    FreeLibrary(sample);
    EXPECT_TRUE(debugTexts().empty());
}

TEST_F(Modules, SystemLibrariesAnswerByNameAndTestsStandIn) {
    const HMODULE kernel = GetModuleHandleW(u"KERNEL32");
    EXPECT_EQ(GetProcAddress(kernel, "GetNativeSystemInfo"), reinterpret_cast<FARPROC>(&GetNativeSystemInfo));
    hideExport(u"kernel32.dll", "GetNativeSystemInfo");
    EXPECT_FALSE(GetProcAddress(kernel, "GetNativeSystemInfo"));
    EXPECT_EQ(GetLastError(), ERROR_PROC_NOT_FOUND);
    EXPECT_EQ(fileNameOfModule(kernel), u"C:\\WINDOWS\\system32\\kernel32.dll");

    // Static, because a lambda that captures nothing can be turned into a plain function pointer.
    // It is reset by hand in case the test runs again in the same process.
    static int calls;
    calls = 0;
    addModule(u"helper.dll", {{"Help", reinterpret_cast<void*>(+[] { ++calls; })}}, {std::byte{42}});
    // Found under the driver folder's path although no such file was put there: the added module
    // stands in for it.
    const HMODULE helper = LoadLibraryW(joinPath(kDriverFolder, u"HELPER.dll").c_str());
    ASSERT_TRUE(helper);
    function<void (*)()>(helper, "Help")();
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(GetProcAddress(helper, "GetNativeSystemInfo"));
    ASSERT_EQ(moduleResources(helper).size(), 1u);
    EXPECT_TRUE(moduleResources(kernel).data() != moduleResources(helper).data());
    FreeLibrary(helper);
    EXPECT_EQ(moduleUse(u"helper").frees, 1);

    useSystem({.processPath = u"C:\\Office\\WINWORD.EXE"});
    EXPECT_EQ(fileNameOfModule(nullptr), u"C:\\Office\\WINWORD.EXE");
    WCHAR cut[5];
    // Five places hold four characters and the null. A cut name returns the buffer's size, not the
    // length of the text, and sets the error.
    EXPECT_EQ(GetModuleFileNameW(nullptr, cut, 5), 5u);
    EXPECT_EQ(std::u16string(cut), u"C:\\O");
    EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
}
