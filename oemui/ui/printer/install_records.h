// What is written to a printer's data when the printer is set up: its trays and media, and the date. All open
// the printer by name; one that can't be opened is left as it is.
#pragma once

#include <windows.h>
#include <optional>
#include <string>
#include <vector>

void CacheTrayInfo(const WCHAR* printerName);
void CacheMediaInfo(const WCHAR* printerName);
/// What they stored: names and numbers as the driver core lists them. Nothing when it can't be read whole.
struct ListedName {
    std::u16string name;
    DWORD number = 0;
};
std::optional<std::vector<ListedName>> cachedTrays(HANDLE printer);
std::optional<std::vector<ListedName>> cachedMedia(HANDLE printer);

bool RecordInstallDate(const WCHAR* printerName);
/// The present moment, as dates are kept.
std::u16string timeStamp();

/// A short name that no other computer has; a new one at each call.
std::u16string MakeUniqueMachineName();
