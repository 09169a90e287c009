// What every component of the platform does the same way: count its references and name its interfaces.
#pragma once

#include <unknwn.h>

#include <atomic>
#include <utility>

namespace platform {

template <class Interface>
class Counted : public Interface {
public:
    Counted() = default;
    Counted(const Counted&) = delete;
    Counted& operator=(const Counted&) = delete;

    HRESULT QueryInterface(REFIID id, void** object) override {
        if (!object) return E_POINTER;
        *object = id == IID_IUnknown || answersTo(id) ? static_cast<Interface*>(this) : nullptr;
        if (!*object) return E_NOINTERFACE;
        AddRef();
        return S_OK;
    }
    ULONG AddRef() override { return ++references_; }
    ULONG Release() override {
        const ULONG left = --references_;
        if (left == 0) delete this;
        return left;
    }

protected:
    virtual ~Counted() = default;
    /// Whether the interface is one that this object's own interface is or derives from.
    virtual bool answersTo(REFIID id) const = 0;

private:
    std::atomic<ULONG> references_ = 1;
};

}  // namespace platform
