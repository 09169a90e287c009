// The user-interface plug-in that a printer's description names.
#pragma once

#include <prcomoem.h>

#include <memory>

#include "drivercore/printer.h"

namespace platform::drivercore {

class Plugin {
public:
    /// Null when the description names none. A library that can't be used is reported to the debugger, and
    /// the driver works without it.
    static std::unique_ptr<Plugin> load(const Printer& printer);
    ~Plugin();
    Plugin(const Plugin&) = delete;
    Plugin& operator=(const Plugin&) = delete;

    IPrintOemUI* operator->() const { return interface_; }
    /// Null with a plug-in of the first interface.
    IPrintOemUI2* second() const { return second_; }
    HANDLE module() const { return module_; }
    /// Another object of the plug-in's, or null. It ends before this one.
    IUnknown* create(REFIID id) const;
    /// Its part of a DEVMODE: how large it is, and what marks it.
    DWORD devmodeBytes() const { return devmodeBytes_; }
    DWORD signature() const { return signature_; }

private:
    Plugin() = default;
    bool create(const Printer& printer);
    void publishCore(const Printer& printer);
    void askForDevmode(const Printer& printer);

    HMODULE module_ = nullptr;
    IPrintOemUI* interface_ = nullptr;
    IPrintOemUI2* second_ = nullptr;
    DWORD devmodeBytes_ = 0;
    DWORD signature_ = 0;
};

/// What the core publishes to plug-ins: its procedures as an interface, and the helper that reads and writes
/// options of any DEVMODE. The caller owns one reference.
IUnknown* createCoreInterface(const Printer& printer);

}  // namespace platform::drivercore
