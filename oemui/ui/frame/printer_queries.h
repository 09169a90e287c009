// What the spooler and the driver's files tell about a printer.
#pragma once

#include <winspool.h>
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
