// What programs are told about the printer, where the driver core doesn't know it all.
#pragma once

#include <prcomoem.h>

/// One question of DeviceCapabilities, which the driver core has answered already.
struct CapabilityQuestion {
    WORD capability = 0;
    HANDLE printer = nullptr;
    const WCHAR* device = nullptr;  // the printer's name
    void* output = nullptr;         // filled by the core; null when only the number of entries is asked
    DWORD coreResult = 0;
    // The document's settings, as the core holds them.
    POEMUIOBJ core = nullptr;
    PDEVMODEW publicPart = nullptr;
    void* pluginPart = nullptr;
};

/// The result, with the output rewritten to fit it; the core's own where there is nothing better to say.
DWORD answerCapability(const CapabilityQuestion& question);
