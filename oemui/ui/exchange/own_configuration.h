// Each printer has a configuration of its own, so that programs can see what its users set. What came with
// the driver stays as it is.
#pragma once

#include <windows.h>

/// Copies what the administrator decided, else the driver's template, to a folder that every user of the
/// machine may write in. False without either, or when the copy can't be made safely.
bool makeOwnConfiguration(const WCHAR* printerName);
