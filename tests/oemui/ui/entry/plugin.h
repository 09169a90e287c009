// The plug-in as the driver core has it: a library loaded by name, and its object.
#pragma once

#include <gmock/gmock.h>
#include <prcomoem.h>

#include "kernel/machine.h"
#include "testing/printers.h"
#include "testing/system.h"

namespace frame_tests {

inline constexpr CLSID kPluginClass = {
    0xABCE80D7, 0x9F46, 0x11D1, {0x88, 0x2A, 0x00, 0xC0, 0x4F, 0xB9, 0x61, 0xEC}};

// Takes over a reference that the caller already holds: it adds none and releases one at the end.
// Declare it after the LoadedPlugin it depends on, so that the release still finds the library's
// code.
template <class Interface>
class Reference {
public:
    explicit Reference(Interface* object = nullptr) : object(object) {}
    ~Reference() {
        if (object) object->Release();
    }
    Reference(const Reference&) = delete;
    Interface* operator->() const { return object; }
    explicit operator bool() const { return object != nullptr; }
    Interface* get() const { return object; }

private:
    Interface* object;
};

class LoadedPlugin {
public:
    LoadedPlugin() : module(LoadLibraryW(u"brenzat.dll")) {}
    ~LoadedPlugin() { FreeLibrary(module); }
    LoadedPlugin(const LoadedPlugin&) = delete;

    // The caller vouches for the function's type. An unknown name gives null, which must not be
    // called.
    template <class Function>
    Function function(const char* name) const {
        return reinterpret_cast<Function>(GetProcAddress(module, name));
    }
    HRESULT getClass(REFCLSID id, void** factory) const {
        return function<HRESULT (*)(REFCLSID, REFIID, void**)>("DllGetClassObject")(id, IID_IClassFactory,
                                                                                    factory);
    }
    IClassFactory* factory() const {
        void* factory = nullptr;
        EXPECT_EQ(getClass(kPluginClass, &factory), S_OK);
        return static_cast<IClassFactory*>(factory);
    }
    // Hands the caller one reference, usually to be put into a Reference. Interface and id have to
    // be changed together, as the cast can't notice a mismatch.
    template <class Interface = IPrintOemUI2>
    Interface* create(REFIID id = IID_IPrintOemUI2) const {
        const Reference<IClassFactory> made(factory());
        void* object = nullptr;
        EXPECT_EQ(made->CreateInstance(nullptr, id, &object), S_OK);
        return static_cast<Interface*>(object);
    }

    const HMODULE module;
};

// Gives a test one printer on an empty machine. Derived fixtures run this SetUp before their own
// and this TearDown after it.
class Plugin : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        platform::addPrinter();
        // Full access, because tests also write the printer's data through this handle.
        PRINTER_DEFAULTSW everything{nullptr, nullptr, PRINTER_ALL_ACCESS};
        ASSERT_TRUE(OpenPrinterW(name.data(), &printer, &everything));
    }
    void TearDown() override {
        ClosePrinter(printer);
        platform::useMachineFolder({});
    }

    // Has to equal the name that addPrinter() gives when called without one.
    std::u16string name = u"Test printer";
    HANDLE printer = nullptr;
};

}  // namespace frame_tests
