#include "served_classes.h"

#include <string>

#include "own_module.h"
#include "owned.h"

std::atomic<int> livingObjects;

namespace {
class Factory final : public Served<IClassFactory, IID_IClassFactory> {
public:
    explicit Factory(const ServedClass& served) : served(served) {}
    HRESULT CreateInstance(IUnknown* outer, REFIID id, void** object) override {
        return outer ? CLASS_E_NOAGGREGATION : served.create(id, object);
    }
    HRESULT LockServer(BOOL lock) override {
        livingObjects += lock ? 1 : -1;
        return S_OK;
    }

private:
    const ServedClass& served;
};

std::u16string keyOf(const ServedClass& served) {
    WCHAR id[39];
    StringFromGUID2(served.id, id, 39);
    return u"CLSID\\" + std::u16string(id);
}
}  // namespace

PLATFORM_EXPORT HRESULT DllGetClassObject(REFCLSID classId, REFIID id, void** object) {
    for (const ServedClass& served : servedClasses()) {
        if (served.id != classId) continue;
        auto* const factory = new Factory(served);
        const HRESULT result = factory->QueryInterface(id, object);
        factory->Release();
        return result;
    }
    return CLASS_E_CLASSNOTAVAILABLE;
}

PLATFORM_EXPORT HRESULT DllCanUnloadNow() {
    return livingObjects == 0 ? S_OK : S_FALSE;
}

PLATFORM_EXPORT HRESULT DllRegisterServer() {
    WCHAR path[MAX_PATH];
    const DWORD length = GetModuleFileNameW(ownModule(), path, MAX_PATH);
    for (const ServedClass& served : servedClasses()) {
        RegistryKey key;
        if (RegCreateKeyExW(HKEY_CLASSES_ROOT, (keyOf(served) + u"\\InprocServer32").c_str(), 0, nullptr,
                            REG_OPTION_NON_VOLATILE, KEY_ALL_ACCESS, nullptr, key.receive(),
                            nullptr) != ERROR_SUCCESS ||
            RegSetValueExW(key.get(), nullptr, 0, REG_SZ, reinterpret_cast<const BYTE*>(path),
                           (length + 1) * DWORD{sizeof(WCHAR)}) != ERROR_SUCCESS)
            return E_FAIL;
    }
    return S_OK;
}

PLATFORM_EXPORT HRESULT DllUnregisterServer() {
    for (const ServedClass& served : servedClasses())
        for (const std::u16string& key : {keyOf(served) + u"\\InprocServer32", keyOf(served)})
            if (RegDeleteKeyW(HKEY_CLASSES_ROOT, key.c_str()) != ERROR_SUCCESS) return E_FAIL;
    return S_OK;
}
