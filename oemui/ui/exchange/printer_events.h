// What happens to a printer when it is set up, connected to or deleted, and to its driver.
#pragma once

#include "exchange/driver_extensions.h"

void handlePrinterEvent(DriverExtensions& extensions, WCHAR* printerName, int event, DWORD flags,
                        LPARAM parameter);
void handleDriverEvent(DriverExtensions& extensions, DWORD event, DWORD level, BYTE* information,
                       LPARAM parameter);
