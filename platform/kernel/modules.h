// The loader: libraries are shared objects, found by the platform's names for them.
#pragma once

#include <winbase.h>

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

/// The resources that the build put into a library (null: into the program), in the resource compiler's form.
/// Empty when there are none, or no such library.
std::span<const std::byte> moduleResources(HMODULE module);

/// Calls the entry point of every loaded library: DLL_THREAD_ATTACH or DLL_THREAD_DETACH.
void tellModulesOfThread(DWORD reason);

/// Whatever was made from a library's resources for everybody goes with the library. Called before it leaves.
bool onUnload(std::function<void(HMODULE)> forget);

/// FreeLibrary, except that the code leaves the process only when the result goes.
std::shared_ptr<void> releaseModule(HMODULE module);

/// The process ends: from now on libraries stay where they are, whatever threads still do.
void keepModules();

struct ModuleExport {
    std::string name;
    void* function;
};
/// A library made of functions of the program itself. By a bare name it is found in whatever folder it is
/// looked for.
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

}  // namespace platform
