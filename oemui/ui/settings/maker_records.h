// What the maker's programs leave in the registry and in a printer's data for the driver: the toolbox, the
// printer's own web pages, its serial number.
#pragma once

#include <prcomoem.h>
#include <windows.h>
#include <optional>
#include <string>

#include "registry_value.h"

/// Whether a form was registered as one that prints to the edges.
bool isBorderlessForm(const WCHAR* name);
/// Only for those who may write for the whole machine.
bool recordBorderlessForm(const std::u16string& name, bool borderless);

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

/// Whether this user still wants a dialog of stored jobs: a value for this printer, which is made with one
/// byte, 1, when it is missing.
std::optional<StoredValue> jobStorageDialogFlag(HANDLE printer, const WCHAR* subKey, const WCHAR* name);

/// The name under which a job is printed: a Novell network's, else the account's. Remembering it leaves a
/// mark for the maker's other programs.
std::optional<std::u16string> jobUserName(bool remember);
