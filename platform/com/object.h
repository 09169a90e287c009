// What every component of the platform does the same way: count its references and name its interfaces.
#pragma once

#include <unknwn.h>

#include <atomic>

namespace platform {

/// An object behind one or more interfaces. It begins with one reference and ends with the last.
template <class... Interfaces>
class References : public Interfaces... {
public:
    References() = default;
    References(const References&) = delete;
    References& operator=(const References&) = delete;

    ULONG AddRef() override { return ++references_; }
    ULONG Release() override {
        const ULONG left = --references_;
        if (left == 0) delete this;
        return left;
    }

protected:
    virtual ~References() = default;

private:
    std::atomic<ULONG> references_ = 1;
};

template <class Interface>
class Counted : public References<Interface> {
public:
    HRESULT QueryInterface(REFIID id, void** object) override {
        if (!object) return E_POINTER;
        *object = id == IID_IUnknown || answersTo(id) ? static_cast<Interface*>(this) : nullptr;
        if (!*object) return E_NOINTERFACE;
        this->AddRef();
        return S_OK;
    }

protected:
    /// Whether the interface is one that this object's own interface is or derives from.
    virtual bool answersTo(REFIID id) const = 0;
};

/// The usual case: an object with one interface that derives from no other.
template <class Interface, const IID& kInterface>
class Component : public Counted<Interface> {
    bool answersTo(REFIID id) const override { return id == kInterface; }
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

}  // namespace platform
