// A printer that no administrator configures gets a configuration of its own, so that programs can see what
// its users set.
#pragma once

#include <windows.h>

/// Copies the driver's template to a folder that every user of the machine may write in. False without a
/// template, or when the copy can't be made safely.
bool makeOwnConfiguration(const WCHAR* printerName);
