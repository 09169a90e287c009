// What a new printer needs of the system, besides its settings.
#pragma once

#include <windows.h>

/// Has the maker's own print processor take the printer's jobs.
void ensurePrintProcessor(HANDLE printer);

/// Tells machines that connect to the printer to copy the helper that talks to the device. Only for drivers
/// that bring it.
void offerDeviceHelper(HANDLE printer);
