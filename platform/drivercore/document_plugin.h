// The plug-in's part in what a program does with its printer context: found and loaded once for all of it.
#pragma once

#include <winddiui.h>

#include <memory>

#include "drivercore/plugin.h"

namespace platform::drivercore {

class DocumentPlugin {
public:
    /// Throws std::runtime_error when the printer, its driver or the description can't be read.
    explicit DocumentPlugin(HANDLE printer) : printer_(printerOf(printer)), plugin_(Plugin::load(printer_)) {}

    /// The call and its answers are those of DrvDocumentEvent.
    int tell(HDC context, int event, ULONG inBytes, PVOID in, ULONG outBytes, PVOID out) const;

private:
    const Printer printer_;
    const std::unique_ptr<Plugin> plugin_;
};

}  // namespace platform::drivercore
