#include "kernel/modules.h"

#include <windows.h>

#include <dlfcn.h>
#include <link.h>
#include <algorithm>
#include <map>
#include <mutex>
#include <set>
#include <vector>

#include "kernel/codepages.h"
#include "kernel/copy_text.h"
#include "kernel/handles.h"
#include "kernel/machine.h"
#include "kernel/paths.h"
#include "kernel/system_settings.h"
#include "kernel/text.h"

namespace fs = std::filesystem;

// Named here so that the linker lets the loader find the program's own resources by name.
extern "C" [[gnu::weak]] const std::byte platform_module_resources, platform_module_resources_end;
[[gnu::used]] static const std::byte* const programResources[] = {&platform_module_resources,
                                                                  &platform_module_resources_end};

namespace platform {
namespace {

using EntryPoint = BOOL (*)(HINSTANCE module, DWORD reason, LPVOID reserved);

/// The system's own libraries: all their functions are in ours.
constexpr std::u16string_view kSystemLibraries[] = {
    u"advapi32.dll", u"comctl32.dll", u"comdlg32.dll", u"compstui.dll", u"gdi32.dll",    u"hhctrl.ocx",
    u"kernel32.dll", u"ntdll.dll",    u"ole32.dll",    u"oleaut32.dll", u"setupapi.dll", u"shell32.dll",
    u"spoolss.dll",  u"user32.dll",   u"version.dll",  u"winspool.drv",
};

struct Module : Object {
    ~Module() override;
    /// The address of a symbol that the library itself defines, not one that it uses.
    void* symbol(const char* name) const {
        if (!native) return nullptr;
        void* const address = dlsym(native, name);
        Dl_info information{};
        link_map* owner = nullptr;
        const bool known =
            address && dladdr1(address, &information, reinterpret_cast<void**>(&owner), RTLD_DL_LINKMAP);
        return known && owner == native ? address : nullptr;
    }
    void notify(DWORD reason) const {
        if (entryPoint) entryPoint(handle, reason, nullptr);
    }

    HMODULE handle = nullptr;
    std::u16string path;
    fs::path file;           // empty when it isn't a file
    void* native = nullptr;  // from dlopen, where it is a link_map
    int references = 0;
    bool entered = false;  // its entry point has been told
    bool ofEarlierMachine = false;
    EntryPoint entryPoint = nullptr;
};

struct TestModule {
    std::u16string name;  // as given: a bare name fits in any folder
    std::vector<ModuleExport> functions;
    std::vector<std::byte> resources;
};

struct Loader {
    /// Held while entry points run, as the platform does: a thread started there begins afterwards.
    std::recursive_mutex lock;
    std::vector<std::shared_ptr<Module>> modules;  // in the order of loading
    std::vector<std::shared_ptr<TestModule>> testModules;
    std::set<std::pair<std::u16string, std::string>> hidden;
    std::map<std::u16string, ModuleUse> uses;  // by name in small letters
    std::vector<std::function<void(HMODULE)>> forgetters;
    bool processEnds = false;
};

Loader& loader() {
    static auto* const one = new Loader;
    return *one;
}

Module::~Module() {
    std::lock_guard guard(loader().lock);
    if (native && !loader().processEnds) dlclose(native);
}

const bool registered = onReset([] {
    std::lock_guard guard(loader().lock);
    loader().testModules.clear();
    loader().hidden.clear();
    loader().uses.clear();
    for (const auto& module : loader().modules) module->ofEarlierMachine = !module->file.empty();
});

ModuleUse& useOf(std::u16string_view name) {
    return loader().uses[foldCase(fileNameOf(name))];
}

/// The name to look for: ".dll" is added to a name without an extension, a dot at the end says there is none.
std::u16string completeName(std::u16string_view name) {
    std::u16string complete(name);
    if (fileNameOf(name).find(u'.') == std::u16string_view::npos) complete += u".dll";
    if (!complete.empty() && complete.back() == u'.') complete.pop_back();
    return complete;
}

bool isBare(std::u16string_view name) {
    return fileNameOf(name) == name;
}

bool sameName(std::u16string_view wanted, std::u16string_view path) {
    return equalNoCase(isBare(wanted) ? fileNameOf(path) : path, wanted);
}

std::shared_ptr<Module> enter(std::shared_ptr<Module> module) {
    module->handle = handleFor<HMODULE>(module);
    loader().modules.push_back(module);
    return module;
}

std::shared_ptr<Module> findLoaded(std::u16string_view name) {
    for (const auto& module : loader().modules)
        if (!module->ofEarlierMachine && sameName(name, module->path)) return module;
    return nullptr;
}

std::shared_ptr<Module> programModule() {
    static const std::shared_ptr<Module> program = [] {
        auto module = std::make_shared<Module>();
        module->native = dlopen(nullptr, RTLD_LAZY);
        module->references = 1;
        module->handle = handleFor<HMODULE>(module);
        return module;
    }();
    return program;
}

std::shared_ptr<Module> openSystemLibrary(std::u16string_view name) {
    const bool inSystemFolder = isBare(name) || equalNoCase(folderOf(name), kSystemFolder);
    const auto* const known =
        std::find_if(std::begin(kSystemLibraries), std::end(kSystemLibraries),
                     [&](auto library) { return equalNoCase(library, fileNameOf(name)); });
    if (!inSystemFolder || known == std::end(kSystemLibraries)) return nullptr;
    Dl_info self{};
    dladdr(reinterpret_cast<void*>(&moduleResources), &self);
    auto module = std::make_shared<Module>();
    module->path = joinPath(kSystemFolder, *known);
    module->native = dlopen(self.dli_fname, RTLD_LAZY | RTLD_NOLOAD);
    module->references = 1;  // the system's own libraries stay
    return enter(module);
}

std::shared_ptr<TestModule> findTestModule(std::u16string_view name) {
    for (const auto& module : loader().testModules)
        if (sameName(isBare(module->name) ? fileNameOf(name) : name, module->name)) return module;
    return nullptr;
}

/// The file of a library and the platform's path of it. A bare name is looked for where the platform does,
/// then among the drivers to install, as though it were installed.
std::pair<fs::path, std::u16string> findFile(std::u16string_view name) {
    std::error_code error;
    if (!isBare(name)) return {hostPath(name), fullPath(name)};
    for (const std::u16string_view folder : {kDriverFolder, kSystemFolder}) {
        const std::u16string path = joinPath(folder, name);
        if (const fs::path file = hostPath(path); fs::is_regular_file(file, error)) return {file, path};
    }
    return {fileIn(driverDisk(), name), joinPath(kDriverFolder, name)};
}

std::shared_ptr<Module> openFile(std::u16string_view name) {
    const auto [file, path] = findFile(name);
    std::error_code error;
    if (!fs::is_regular_file(file, error)) return SetLastError(ERROR_MOD_NOT_FOUND), nullptr;
    const fs::path real = fs::canonical(file, error);
    for (const auto& module : loader().modules)
        if (module->file == real) {
            module->ofEarlierMachine = false;
            module->path = path;
            return module;
        }
    auto module = std::make_shared<Module>();
    module->native = dlopen(real.c_str(), RTLD_LAZY | RTLD_LOCAL);
    if (!module->native) {
        OutputDebugStringW(toUtf16(dlerror()).c_str());
        return SetLastError(ERROR_BAD_EXE_FORMAT), nullptr;
    }
    module->path = path;
    module->file = real;
    module->entryPoint = reinterpret_cast<EntryPoint>(module->symbol("DllMain"));
    return enter(module);
}

std::shared_ptr<Module> openTestModule(std::u16string_view name) {
    if (!findTestModule(name)) return nullptr;
    auto module = std::make_shared<Module>();
    module->path = isBare(name) ? joinPath(kDriverFolder, name) : fullPath(name);
    return enter(module);
}

std::shared_ptr<Module> moduleOf(HMODULE handle) {
    auto module = handle ? objectOf<Module>(handle) : programModule();
    if (!module) SetLastError(ERROR_MOD_NOT_FOUND);
    return module;
}

void leave(const std::shared_ptr<Module>& module) {
    auto& modules = loader().modules;
    modules.erase(std::remove(modules.begin(), modules.end(), module), modules.end());
    removeObject(reinterpret_cast<std::uintptr_t>(module->handle));
}

HMODULE load(std::u16string_view given, DWORD flags) {
    if (given.empty()) return SetLastError(ERROR_MOD_NOT_FOUND), nullptr;
    std::lock_guard guard(loader().lock);
    const std::u16string complete = completeName(given);
    const std::u16string name = isBare(complete) ? complete : fullPath(complete);
    std::shared_ptr<Module> module = findLoaded(name);
    if (!module) module = openTestModule(name);
    if (!module) module = openSystemLibrary(name);
    if (!module) module = openFile(name);
    if (!module) return nullptr;

    ++module->references;
    const bool asData = (flags & (DONT_RESOLVE_DLL_REFERENCES | LOAD_LIBRARY_AS_DATAFILE)) != 0;
    if (!asData && !module->entered && module->entryPoint) {
        module->entered = true;
        if (!module->entryPoint(module->handle, DLL_PROCESS_ATTACH, nullptr)) {
            module->notify(DLL_PROCESS_DETACH);
            module->entered = false;
            if (--module->references == 0) leave(module);
            return SetLastError(ERROR_DLL_INIT_FAILED), nullptr;
        }
    }
    ++useOf(module->path).loads;
    return module->handle;
}

HMODULE find(std::u16string_view name) {
    if (name.empty()) return programModule()->handle;
    std::lock_guard guard(loader().lock);
    const std::u16string complete = completeName(name);
    auto module = findLoaded(complete);
    if (!module) module = openSystemLibrary(complete);
    if (!module) SetLastError(ERROR_MOD_NOT_FOUND);
    return module ? module->handle : nullptr;
}

/// The library that holds the address; the program when none of them does.
std::shared_ptr<Module> moduleAt(const void* address) {
    Dl_info information{};
    void* owner = nullptr;
    if (!dladdr1(address, &information, &owner, RTLD_DL_LINKMAP)) return nullptr;
    for (const auto& module : loader().modules)
        if (module->native == owner) return module;
    return programModule();
}

std::u16string pathOf(const Module& module) {
    return &module == programModule().get() ? systemSettings().processPath : module.path;
}

}  // namespace

std::span<const std::byte> moduleResources(HMODULE handle) {
    const auto module = moduleOf(handle);
    if (!module) return {};
    if (!module->native) {
        std::lock_guard guard(loader().lock);
        const auto made = findTestModule(module->path);
        return made ? std::span<const std::byte>(made->resources) : std::span<const std::byte>();
    }
    const auto* const begin = static_cast<const std::byte*>(module->symbol("platform_module_resources"));
    const auto* const end = static_cast<const std::byte*>(module->symbol("platform_module_resources_end"));
    return begin && end ? std::span(begin, end) : std::span<const std::byte>();
}

void tellModulesOfThread(DWORD reason) {
    std::lock_guard guard(loader().lock);
    if (loader().processEnds) return;
    for (const auto& module : std::vector(loader().modules))
        if (module->entered) module->notify(reason);
}

std::shared_ptr<void> releaseModule(HMODULE handle) {
    std::lock_guard guard(loader().lock);
    const auto module = moduleOf(handle);
    if (!module || loader().processEnds) return nullptr;
    ++useOf(module->path).frees;
    if (--module->references == 0) {
        if (module->entered) module->notify(DLL_PROCESS_DETACH);
        for (const auto& forget : loader().forgetters) forget(handle);
        leave(module);
    }
    return module;
}

bool onUnload(std::function<void(HMODULE)> forget) {
    std::lock_guard guard(loader().lock);
    loader().forgetters.push_back(std::move(forget));
    return true;
}

void keepModules() {
    std::lock_guard guard(loader().lock);
    loader().processEnds = true;
}

void addModule(std::u16string_view name, std::vector<ModuleExport> functions,
               std::vector<std::byte> resources) {
    std::lock_guard guard(loader().lock);
    loader().testModules.push_back(std::make_shared<TestModule>(
        TestModule{completeName(name), std::move(functions), std::move(resources)}));
}

void hideExport(std::u16string_view module, std::string_view function) {
    std::lock_guard guard(loader().lock);
    loader().hidden.emplace(foldCase(completeName(module)), function);
}

ModuleUse moduleUse(std::u16string_view name) {
    std::lock_guard guard(loader().lock);
    ModuleUse use = useOf(completeName(name));
    const auto module = findLoaded(completeName(name));
    use.references = module ? module->references : 0;
    return use;
}

}  // namespace platform

using namespace platform;

HMODULE LoadLibraryA(LPCSTR fileName) {
    return load(fromAnsi(fileName ? fileName : ""), 0);
}
HMODULE LoadLibraryW(LPCWSTR fileName) {
    return load(viewOf(fileName), 0);
}
HMODULE LoadLibraryExW(LPCWSTR fileName, HANDLE, DWORD flags) {
    return load(viewOf(fileName), flags);
}

BOOL FreeLibrary(HMODULE module) {
    std::lock_guard guard(loader().lock);  // nobody loads it again before it is gone
    return module && releaseModule(module) != nullptr;
}

FARPROC GetProcAddress(HMODULE handle, LPCSTR name) {
    const auto module = moduleOf(handle);
    if (!module || !name) return nullptr;
    std::lock_guard guard(loader().lock);
    if (loader().hidden.count({foldCase(fileNameOf(module->path)), name}) != 0)
        return SetLastError(ERROR_PROC_NOT_FOUND), nullptr;
    void* address = module->symbol(name);
    if (const auto made = module->native ? nullptr : findTestModule(module->path))
        for (const ModuleExport& entry : made->functions)
            if (entry.name == name) address = entry.function;
    if (!address) SetLastError(ERROR_PROC_NOT_FOUND);
    return reinterpret_cast<FARPROC>(address);
}

HMODULE GetModuleHandleW(LPCWSTR fileName) {
    return find(viewOf(fileName));
}

BOOL GetModuleHandleExW(DWORD flags, LPCWSTR fileName, HMODULE* result) {
    if (!result) return SetLastError(ERROR_INVALID_PARAMETER), FALSE;
    std::lock_guard guard(loader().lock);
    if ((flags & GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS) != 0) {
        const auto holder = moduleAt(fileName);
        *result = holder ? holder->handle : nullptr;
    } else {
        *result = find(viewOf(fileName));
    }
    if (!*result) return SetLastError(ERROR_MOD_NOT_FOUND), FALSE;
    if ((flags & GET_MODULE_HANDLE_EX_FLAG_UNCHANGED_REFCOUNT) == 0) ++moduleOf(*result)->references;
    return TRUE;
}

DWORD GetModuleFileNameW(HMODULE handle, LPWSTR buffer, DWORD characters) {
    const auto module = moduleOf(handle);
    return module ? copyCut(pathOf(*module), buffer, characters) : 0;
}

DWORD GetModuleFileNameA(HMODULE handle, LPSTR buffer, DWORD characters) {
    const auto module = moduleOf(handle);
    return module ? copyCut(toAnsi(pathOf(*module)), buffer, characters) : 0;
}
