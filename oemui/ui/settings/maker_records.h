// What the maker's programs leave in the registry and in a printer's data for the driver: the toolbox, the
// printer's own web pages, its serial number.
#pragma once

#include <prcomoem.h>
#include <windows.h>
#include <optional>
#include <string>

#include "registry_value.h"

/// The program that looks after printers of this driver.
std::optional<std::u16string> toolboxPath(HANDLE printer);
/// Keeps the toolbox's places in the data of a local printer, where clients of the machine find them.
bool syncToolboxPaths(HANDLE printer);

/// Whether the printer's web pages may be offered.
bool isWebLinkUsable(HANDLE printer);
/// Keeps the address behind a local printer's port, or forgets it when there is none.
void updateWebAddress(HANDLE printer);
/// Not for a user who may not write printer data.
void updateWebAddress(const OEMCUIPPARAM& core);

/// Takes the serial number out of what the device last said of itself.
bool storeSerialNumber(HANDLE printer);
/// The same for a printer that hangs at this machine.
bool updateSerialNumber(HANDLE printer);
bool updateSerialNumber(const OEMCUIPPARAM& core);
