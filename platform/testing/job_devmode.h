// The settings of a job for a printer without a driver.
#pragma once

#include "common/private_devmode.h"

namespace platform::testing {

/// An upright A4 page printed once on one side, with the plug-in's block at the end.
struct JobDevmode {
    DEVMODEW devmode{};
    BYTE core[8]{};
    PrivateDevmode block{};

    explicit JobDevmode(SHORT dpi) {
        devmode.dmSize = sizeof devmode;
        devmode.dmDriverExtra = sizeof core + sizeof block;
        devmode.dmFields =
            DM_ORIENTATION | DM_PAPERSIZE | DM_COPIES | DM_PRINTQUALITY | DM_DUPLEX | DM_COLLATE;
        devmode.dmOrientation = DMORIENT_PORTRAIT;
        devmode.dmPaperSize = DMPAPER_A4;
        devmode.dmCopies = 1;
        devmode.dmPrintQuality = devmode.dmYResolution = dpi;
        devmode.dmDuplex = DMDUP_SIMPLEX;
        block.header = kSettingsHeader;
        block.marker[0] = block.marker[1] = 1;
    }
};
static_assert(sizeof(JobDevmode) == sizeof(DEVMODEW) + 8 + sizeof(PrivateDevmode));

}  // namespace platform::testing
