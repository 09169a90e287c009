#include "com/classes.h"

#include <atomic>
#include <mutex>
#include <optional>
#include <random>
#include <vector>

#include "com/servers.h"
#include "kernel/machine.h"

namespace platform {
namespace {

struct Entry {
    CLSID id;
    CreateObject create;
};

struct Classes {
    std::mutex lock;
    std::vector<Entry> own;
    std::vector<Entry> registered;  // looked at first; an empty one hides the platform's own class
    std::mt19937_64 numbers{std::random_device{}()};
};

Classes& classes() {
    static auto* const all = new Classes;
    return *all;
}

const bool registered = onReset([] {
    std::lock_guard guard(classes().lock);
    classes().registered.clear();
    classes().numbers.seed(std::random_device{}());
});

/// Nothing for a class that neither the platform nor a test has; an empty one for a class taken away.
std::optional<CreateObject> findClass(REFCLSID id) {
    std::lock_guard guard(classes().lock);
    for (const auto* list : {&classes().registered, &classes().own})
        for (const Entry& entry : *list)
            if (entry.id == id) return entry.create;
    return std::nullopt;
}

struct Apartment {
    int open = 0;
    DWORD model = 0;
    ~Apartment();
};
std::atomic<int> sharedApartments;  // threads that joined the multithreaded one
std::atomic<int> openThreads;       // threads with an apartment
thread_local Apartment apartment;

void closeApartment(DWORD model) {
    if (model == COINIT_MULTITHREADED) --sharedApartments;
    --openThreads;
}

Apartment::~Apartment() {
    if (open > 0) closeApartment(model);
}

}  // namespace

bool offerClass(REFCLSID classId, CreateObject create) {
    std::lock_guard guard(classes().lock);
    classes().own.push_back({classId, std::move(create)});
    return true;
}

void registerClass(REFCLSID classId, CreateObject create) {
    std::lock_guard guard(classes().lock);
    std::erase_if(classes().registered, [&](const Entry& entry) { return entry.id == classId; });
    classes().registered.push_back({classId, std::move(create)});
}

int openApartments() {
    return apartment.open;
}

void seedGuids(std::uint64_t seed) {
    std::lock_guard guard(classes().lock);
    classes().numbers.seed(seed);
}

}  // namespace platform

using namespace platform;

HRESULT CoInitialize(LPVOID reserved) {
    return CoInitializeEx(reserved, COINIT_APARTMENTTHREADED);
}

HRESULT CoInitializeEx(LPVOID, DWORD model) {
    model &= COINIT_APARTMENTTHREADED;
    if (apartment.open > 0 && apartment.model != model) return RPC_E_CHANGED_MODE;
    if (apartment.open <= 0) {
        if (model == COINIT_MULTITHREADED) ++sharedApartments;
        ++openThreads;
    }
    apartment.model = model;
    return ++apartment.open > 1 ? S_FALSE : S_OK;
}

void CoUninitialize() {
    if (--apartment.open != 0) return;
    closeApartment(apartment.model);
    if (openThreads == 0) freeServers();
}

HRESULT CoCreateInstance(REFCLSID classId, IUnknown* outer, DWORD, REFIID id, void** object) {
    if (!object) return E_POINTER;
    *object = nullptr;
    // A thread without an apartment of its own works in the shared one, if there is one.
    if (apartment.open <= 0 && sharedApartments == 0) return CO_E_NOTINITIALIZED;
    const std::optional<CreateObject> known = findClass(classId);
    if (known && !*known) return REGDB_E_CLASSNOTREG;
    if (outer) return CLASS_E_NOAGGREGATION;
    return known ? (*known)(id, object) : createFromServer(classId, id, object);
}

HRESULT CoCreateGuid(GUID* guid) {
    if (!guid) return E_INVALIDARG;
    std::lock_guard guard(classes().lock);
    const std::uint64_t first = classes().numbers(), second = classes().numbers();
    guid->Data1 = static_cast<std::uint32_t>(first);
    guid->Data2 = static_cast<std::uint16_t>(first >> 32);
    guid->Data3 = static_cast<std::uint16_t>(0x4000 | ((first >> 48) & 0x0FFF));  // made from random numbers
    for (int byte = 0; byte < 8; ++byte) guid->Data4[byte] = static_cast<std::uint8_t>(second >> (8 * byte));
    guid->Data4[0] = static_cast<std::uint8_t>(0x80 | (guid->Data4[0] & 0x3F));
    return S_OK;
}
