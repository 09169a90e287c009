// A library that makes one kind of object.
#include <objbase.h>

#include "com/object.h"

namespace {
constexpr CLSID kThing = {0x11112222, 0x3333, 0x4444, {0x55, 0x66, 0x77, 0x88, 0x99, 0xAA, 0xBB, 0xCC}};

// Objects alive now, kept by Thing's constructor and destructor and read by DllCanUnloadNow. It is
// atomic because objects may come and go in several threads.
std::atomic<int> things;

struct Thing final : platform::Counted<IUnknown> {
    Thing() { ++things; }
    ~Thing() override { --things; }
    bool answersTo(REFIID) const override { return false; }
};

struct Factory final : platform::Component<IClassFactory, IID_IClassFactory> {
    HRESULT CreateInstance(IUnknown*, REFIID id, void** object) override {
        auto* const thing = new Thing;
        const HRESULT result = thing->QueryInterface(id, object);
        // Drops the reference from creation; the one QueryInterface added belongs to the caller.
        // If the interface was refused, this deletes the object.
        thing->Release();
        return result;
    }
    HRESULT LockServer(BOOL) override { return S_OK; }
};
}  // namespace

PLATFORM_EXPORT HRESULT DllGetClassObject(REFCLSID classId, REFIID id, void** object) {
    if (classId != kThing) return CLASS_E_CLASSNOTAVAILABLE;
    auto* const factory = new Factory;
    const HRESULT result = factory->QueryInterface(id, object);
    // As with the object above, the caller's reference is the one that remains.
    factory->Release();
    return result;
}

// Answers S_FALSE as long as a Thing lives, since its code is in this library.
PLATFORM_EXPORT HRESULT DllCanUnloadNow() {
    return things == 0 ? S_OK : S_FALSE;
}
