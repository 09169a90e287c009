// The library as the driver core loads it.
#pragma once

#include <unknwn.h>

/// Every call of the plug-in's interface does this first, so that the library stays for a while.
void markModuleBusy();

class CZVClassFactory final : public IClassFactory {
public:
    HRESULT QueryInterface(REFIID id, void** object) override;
    ULONG AddRef() override;
    ULONG Release() override;
    /// The plug-in object, or the provider of print tickets when only that one has the interface.
    HRESULT CreateInstance(IUnknown* outer, REFIID id, void** object) override;
    HRESULT LockServer(BOOL lock) override;

private:
    ~CZVClassFactory() = default;
    LONG references = 1;
};
