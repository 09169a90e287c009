// Objects that the system makes of registered classes.
#pragma once

#include <objbase.h>

/// Holds one reference to a component.
template <class Interface>
class Component {
public:
    Component() = default;
    /// Holds nothing when there is no such class.
    Component(REFCLSID classId, REFIID id) {
        void* made = nullptr;
        if (CoCreateInstance(classId, nullptr, CLSCTX_ALL, id, &made) >= 0)
            object = static_cast<Interface*>(made);
    }
    Component(const Component&) = delete;
    Component& operator=(const Component&) = delete;
    ~Component() {
        if (object) object->Release();
    }
    Interface* operator->() const { return object; }
    Interface* get() const { return object; }
    explicit operator bool() const { return object != nullptr; }

private:
    Interface* object = nullptr;
};
