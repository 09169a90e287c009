#include "com/servers.h"

#include <mutex>
#include <vector>

#include "kernel/machine.h"
#include "registry/store.h"

namespace platform {
namespace {

struct Server {
    std::u16string path;
    HMODULE library;
};
struct Servers {
    std::mutex lock;
    std::vector<Server> loaded;
};
Servers& servers() {
    static auto* const one = new Servers;
    return *one;
}

/// Empty when the class isn't registered.
std::u16string libraryOf(REFCLSID classId) {
    WCHAR text[39];
    StringFromGUID2(classId, text, 39);
    const std::u16string path = u"SOFTWARE\\Classes\\CLSID\\" + std::u16string(text) + u"\\InprocServer32";
    try {
        const StoreKey key = findKey(kMachineKey, path);
        const auto value = key ? findValue(key, u"") : std::nullopt;
        return value ? textOf(*value) : std::u16string();
    } catch (const StoreError&) {
        return {};
    }
}

HMODULE serverAt(const std::u16string& path) {
    {
        std::lock_guard guard(servers().lock);
        for (const Server& server : servers().loaded)
            if (server.path == path) return server.library;
    }
    // Its entry point may use components itself.
    const HMODULE library = LoadLibraryW(path.c_str());
    if (!library) return nullptr;
    std::lock_guard guard(servers().lock);
    servers().loaded.push_back({path, library});
    return library;
}

template <class Function>
Function exportOf(HMODULE library, const char* name) {
    return reinterpret_cast<Function>(GetProcAddress(library, name));
}

const bool registered = onReset(freeServers);

}  // namespace

HRESULT createFromServer(REFCLSID classId, REFIID id, void** object) {
    const std::u16string path = libraryOf(classId);
    if (path.empty()) return REGDB_E_CLASSNOTREG;
    const HMODULE library = serverAt(path);
    if (!library) return CO_E_DLLNOTFOUND;
    const auto getClass = exportOf<HRESULT (*)(REFCLSID, REFIID, void**)>(library, "DllGetClassObject");
    void* found = nullptr;
    const HRESULT result =
        getClass ? getClass(classId, IID_IClassFactory, &found) : CLASS_E_CLASSNOTAVAILABLE;
    if (FAILED(result)) return result;
    auto* const factory = static_cast<IClassFactory*>(found);
    const HRESULT created = factory->CreateInstance(nullptr, id, object);
    factory->Release();
    return created;
}

void freeServers() {
    std::vector<Server> idle;
    {
        std::lock_guard guard(servers().lock);
        std::erase_if(servers().loaded, [&](const Server& server) {
            const auto canUnload = exportOf<HRESULT (*)()>(server.library, "DllCanUnloadNow");
            const bool stays = canUnload && canUnload() != S_OK;
            if (!stays) idle.push_back(server);
            return !stays;
        });
    }
    for (const Server& server : idle) FreeLibrary(server.library);
}

}  // namespace platform
