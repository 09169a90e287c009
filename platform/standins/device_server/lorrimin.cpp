// The maker's small installer: registers the server for good, so that the printer's alerts find it later.
#include "own_module.h"
#include "owned.h"
#include "text.h"

PLATFORM_EXPORT BOOL InitializeMiniInstaller(HANDLE, DWORD, DWORD) {
    WCHAR path[MAX_PATH];
    GetModuleFileNameW(ownModule(), path, MAX_PATH);
    const std::u16string folder(path, std::u16string_view(path).rfind(u'\\') + 1);
    for (const WCHAR* const name :
         {u"terskps.dll", u"tersk.dll", u"wemblapi.dll", u"gravoidps.dll", u"gravoid.dll"}) {
        const Library server(LoadLibraryW((folder + name).c_str()));
        const auto registerServer =
            server ? reinterpret_cast<HRESULT (*)()>(GetProcAddress(server.get(), "DllRegisterServer"))
                   : nullptr;
        if (!registerServer || registerServer() != S_OK) return FALSE;
    }
    return TRUE;
}

/// There is nothing to end: what was installed stays.
PLATFORM_EXPORT BOOL KillMiniInstaller(HANDLE, DWORD, DWORD) {
    return TRUE;
}
