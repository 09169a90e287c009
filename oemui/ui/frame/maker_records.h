// What the maker's programs leave in the registry and in a printer's data for the driver: the toolbox, the
// printer's own web pages, its serial number.
#pragma once

#include <windows.h>
#include <optional>
#include <string>

/// Whether a form was registered as one that prints to the edges.
bool isBorderlessForm(const WCHAR* name);

/// The program that looks after printers of this driver.
std::optional<std::u16string> toolboxPath(HANDLE printer);
/// Keeps the toolbox's places in the data of a local printer, where clients of the machine find them.
bool syncToolboxPaths(HANDLE printer);

/// Whether the printer's web pages may be offered.
bool isWebLinkUsable(HANDLE printer);
/// Keeps the address behind a local printer's port, or forgets it when there is none.
void updateWebAddress(HANDLE printer);

/// Takes the serial number out of what the device last said of itself.
bool updateSerialNumber(HANDLE printer);

/// The name under which a job is printed: a Novell network's, else the account's. Remembering it leaves a
/// mark for the maker's other programs.
std::optional<std::u16string> jobUserName(bool remember);
