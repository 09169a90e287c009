// What a library of components owes the system: it makes its objects, and writes itself into the registry.
#pragma once

#include <objbase.h>
#include <span>

#include "com/object.h"

/// An object that keeps its library loaded.
extern std::atomic<int> livingObjects;
template <class Interface, const IID& kInterface>
class Served : public platform::Component<Interface, kInterface> {
protected:
    Served() { ++livingObjects; }
    ~Served() override { --livingObjects; }
};

/// For ServedClass::create.
template <class Object>
HRESULT createObject(REFIID id, void** object) {
    auto* const made = new Object;
    const HRESULT result = made->QueryInterface(id, object);
    made->Release();
    return result;
}

struct ServedClass {
    CLSID id;
    HRESULT (*create)(REFIID id, void** object);
};
/// Each library says which ones are its own.
std::span<const ServedClass> servedClasses();
