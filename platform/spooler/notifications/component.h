// What every component object does: count its references, and tell its interfaces.
#pragma once

#include <unknwn.h>

#include <atomic>

namespace platform::spooler {

/// An object with one interface. It begins with one reference and ends with the last.
template <class Interface, const IID& kInterface>
class Component : public Interface {
public:
    Component() = default;
    Component(const Component&) = delete;
    Component& operator=(const Component&) = delete;

    HRESULT QueryInterface(REFIID id, void** object) override {
        if (!object) return E_POINTER;
        const bool known = id == IID_IUnknown || id == kInterface;
        *object = known ? this : nullptr;
        if (known) AddRef();
        return known ? S_OK : E_NOINTERFACE;
    }
    ULONG AddRef() override { return ++references_; }
    ULONG Release() override {
        const ULONG left = --references_;
        if (left == 0) delete this;
        return left;
    }

protected:
    virtual ~Component() = default;

private:
    std::atomic<ULONG> references_ = 1;
};

/// Lets a component live as long as somebody uses it.
template <class Interface>
class Reference {
public:
    explicit Reference(Interface* object) : object_(object) { object_->AddRef(); }
    Reference(const Reference& other) : Reference(other.object_) {}
    Reference& operator=(const Reference&) = delete;
    ~Reference() { object_->Release(); }
    Interface* operator->() const { return object_; }
    Interface* get() const { return object_; }

private:
    Interface* const object_;
};

}  // namespace platform::spooler
