// The loader: libraries are shared objects, found by the platform's names for them.
#pragma once

#include <winbase.h>

#include <memory>
#include <span>

namespace platform {

/// The resources that the build put into a library (null: into the program), in the resource compiler's form.
/// Empty when there are none, or no such library.
std::span<const std::byte> moduleResources(HMODULE module);

/// Calls the entry point of every loaded library: DLL_THREAD_ATTACH or DLL_THREAD_DETACH.
void tellModulesOfThread(DWORD reason);

/// FreeLibrary, except that the code leaves the process only when the result goes.
std::shared_ptr<void> releaseModule(HMODULE module);

/// The process ends: from now on libraries stay where they are, whatever threads still do.
void keepModules();

}  // namespace platform
