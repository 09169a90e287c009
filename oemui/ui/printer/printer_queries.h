// What the spooler and the driver's files tell about a printer.
#pragma once

#include <winsplp.h>
#include <optional>
#include <string>

/// Where the printer hangs, told from its port's name.
enum PortClass {
    kOtherPort = 0,
    kLpt1 = 1,
    kLpt2 = 2,
    kLpt3 = 3,
    kUsb = 4,
    kDot4 = 5,
    kFilePort = 6,
    kPathPort = 8
};
PortClass portClassOf(std::u16string_view portName);

std::optional<std::u16string> printerName(HANDLE printer);
/// Whether the printer belongs to this machine.
bool isLocalPrinter(HANDLE printer);
/// Whether a name among the driver's dependent files contains this one, in any case.
bool isDependentFile(HANDLE printer, std::u16string_view file);
/// The driver's key in the registry below the machine's, with a tail; nothing for one of 128 characters or
/// more.
std::optional<std::u16string> driverRegistryPath(std::u16string_view environment, std::u16string_view tail);
/// Of the printer's own driver.
std::optional<std::u16string> driverRegistryPath(HANDLE printer);
/// A file beside the driver; nothing for what is no plain file name.
std::optional<std::u16string> driverFile(HANDLE printer, std::u16string_view name);

/// Whether the printer's DEVMODE has the mark of PostScript drivers, "PRIV".
bool writesPostScriptMark(HANDLE printer);

std::optional<PRINTPROCESSOR_CAPS_1> printProcessorCapabilities(HANDLE printer);
bool printProcessorCanReverse(HANDLE printer);
