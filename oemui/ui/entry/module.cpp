/*
 * Gives the driver core its way into the library: DllGetClassObject() hands out a factory, whose
 * CreateInstance() makes the plug-in object or the provider of print tickets. New objects pass
 * through make() and hand(), which settle lack of memory and the first reference. Beside that, one
 * global keepAlive starts at process attach and is prolonged by markModuleBusy().
 */
#include "entry/module.h"

#include <new>

#include "entry/keep_alive.h"
#include "entry/oem_ui.h"
#include "exchange/print_ticket_provider.h"

namespace {
constexpr DWORD kIdleMilliseconds = 1000;
constexpr CLSID kClasses[] = {{0xABCE80D7, 0x9F46, 0x11D1, {0x88, 0x2A, 0x00, 0xC0, 0x4F, 0xB9, 0x61, 0xEC}},
                              {0x91723892, 0x45D2, 0x48E2, {0x9E, 0xC9, 0x56, 0x23, 0x79, 0xDA, 0xF9, 0x92}}};

volatile LONG serverLocks;

struct KeepAlive : CModuleKeepAlive {
    KeepAlive() : CModuleKeepAlive(kIdleMilliseconds) {}
    ~KeepAlive() { close(); }
} keepAlive;

/// Gives the first reference back; the object ends when the interface wasn't to be had.
template <class Object>
HRESULT hand(Object* object, REFIID id, void** out) {
    if (!object) return E_OUTOFMEMORY;
    // A factory, for one, starts with a count of 1. When it has the interface, the count goes to 2
    // and back to 1, now the caller's; otherwise it falls to 0 and the object deletes itself.
    const HRESULT result = object->QueryInterface(id, out);
    object->Release();
    return result;
}

template <class Object>
Object* make() {
    try {
        return new Object;
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}
}  // namespace

void markModuleBusy() {
    keepAlive.markBusy();
}

// --- the factory

HRESULT CZVClassFactory::QueryInterface(REFIID id, void** object) {
    if (!object) return E_INVALIDARG;
    *object = id == IID_IUnknown || id == IID_IClassFactory ? this : nullptr;
    if (!*object) return E_NOINTERFACE;
    AddRef();
    return S_OK;
}
ULONG CZVClassFactory::AddRef() {
    return static_cast<ULONG>(InterlockedIncrement(&references));
}
ULONG CZVClassFactory::Release() {
    const LONG left = InterlockedDecrement(&references);
    if (left == 0) delete this;
    return static_cast<ULONG>(left);
}

HRESULT CZVClassFactory::CreateInstance(IUnknown* outer, REFIID id, void** object) {
    if (outer) return CLASS_E_NOAGGREGATION;
    if (!object) return E_INVALIDARG;
    const HRESULT result = hand(make<CZVOemUI>(), id, object);
    // Only E_NOINTERFACE leads on to the second class; lack of memory is reported at once.
    return result == E_NOINTERFACE ? hand(make<PrintTicketProvider>(), id, object) : result;
}

HRESULT CZVClassFactory::LockServer(BOOL lock) {
    lock ? InterlockedIncrement(&serverLocks) : InterlockedDecrement(&serverLocks);
    return S_OK;
}

// --- exports

PLATFORM_EXPORT HRESULT DllGetClassObject(REFCLSID classId, REFIID id, void** object) {
    // Both class ids lead to the same factory, so the interface asked of it decides what is made,
    // not the id.
    if (classId != kClasses[0] && classId != kClasses[1]) return CLASS_E_CLASSNOTAVAILABLE;
    return hand(make<CZVClassFactory>(), id, object);
}

/// Living objects don't count: the core frees the library with its last object, and it stays for a while
/// then.
PLATFORM_EXPORT HRESULT DllCanUnloadNow() {
    return serverLocks != 0 ? S_FALSE : S_OK;
}

PLATFORM_EXPORT BOOL DllMain(HINSTANCE module, DWORD reason, LPVOID) {
    if (reason == DLL_PROCESS_ATTACH) {
        // A load while the extra reference lives raises no new process attach; from then on only
        // marks prolong the stay.
        keepAlive.start(module);
    }
    return TRUE;
}
