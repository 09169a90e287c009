// What is written to a printer's data when the printer is set up: its trays and media, and the date. All open
// the printer by name; one that can't be opened is left as it is.
#pragma once

#include <windows.h>
#include <string>

void CacheTrayInfo(const WCHAR* printerName);
void CacheMediaInfo(const WCHAR* printerName);
bool RecordInstallDate(const WCHAR* printerName);
/// The present moment, as dates are kept.
std::u16string timeStamp();

/// A short name that no other computer has; a new one at each call.
std::u16string MakeUniqueMachineName();
