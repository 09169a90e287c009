#include "com/servers.h"

#include <mutex>
#include <vector>

#include "kernel/machine.h"
#include "registry/store.h"

namespace platform {
namespace {

template <class Function>
Function exportOf(HMODULE library, const char* name) {
    return reinterpret_cast<Function>(GetProcAddress(library, name));
}

struct Server {
    std::u16string path;
    HMODULE library;
    HRESULT (*canUnload)();  // some lack it
    int making = 0;          // objects that don't exist yet, so that the library doesn't count them

    bool isIdle() const { return making == 0 && (!canUnload || canUnload() == S_OK); }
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

/// The server stays loaded until `release`, even when all others leave their apartments. Null: there is none.
HMODULE take(const std::u16string& path) {
    const auto takeLoaded = [&]() -> HMODULE {
        for (Server& server : servers().loaded)
            if (server.path == path) return ++server.making, server.library;
        return nullptr;
    };
    {
        std::lock_guard guard(servers().lock);
        if (const HMODULE library = takeLoaded()) return library;
    }
    // Its entry point may use components itself.
    const HMODULE library = LoadLibraryW(path.c_str());
    if (!library) return nullptr;
    const auto canUnload = exportOf<HRESULT (*)()>(library, "DllCanUnloadNow");
    std::unique_lock guard(servers().lock);
    if (takeLoaded()) {  // another thread was faster
        guard.unlock();
        FreeLibrary(library);
    } else {
        servers().loaded.push_back({path, library, canUnload, 1});
    }
    return library;
}

void release(const std::u16string& path) {
    std::lock_guard guard(servers().lock);
    for (Server& server : servers().loaded)
        if (server.path == path) --server.making;
}

HRESULT createFrom(HMODULE library, REFCLSID classId, REFIID id, void** object) {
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

const bool registered = onReset(freeServers);

}  // namespace

HRESULT createFromServer(REFCLSID classId, REFIID id, void** object) {
    const std::u16string path = libraryOf(classId);
    if (path.empty()) return REGDB_E_CLASSNOTREG;
    const HMODULE library = take(path);
    if (!library) return CO_E_DLLNOTFOUND;
    const HRESULT created = createFrom(library, classId, id, object);
    release(path);
    return created;
}

void freeServers() {
    std::vector<Server> idle;
    {
        std::lock_guard guard(servers().lock);
        std::erase_if(servers().loaded, [&](const Server& server) {
            const bool goes = server.isIdle();
            if (goes) idle.push_back(server);
            return goes;
        });
    }
    for (const Server& server : idle) FreeLibrary(server.library);
}

}  // namespace platform
