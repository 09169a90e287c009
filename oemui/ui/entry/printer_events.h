// What happens to a printer when it is set up, connected to or deleted, and to its driver.
#pragma once

#include "exchange/driver_extensions.h"

void handlePrinterEvent(DriverExtensions& extensions, WCHAR* printerName, int event, DWORD flags,
                        LPARAM parameter);
/// An existing printer gets a new driver, at level 2 with its name.
void handleUpgrade(DWORD level, const BYTE* information);
void handleDriverEvent(DriverExtensions& extensions, DWORD event, DWORD level, BYTE* information,
                       LPARAM parameter);
