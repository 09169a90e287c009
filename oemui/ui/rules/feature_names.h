// Driver features whose keyword depends on the language that the printer is spoken to in.
#pragma once

#include "frame/option_items.h"
#include "private_devmode.h"

class CZVUiContext;

enum class DriverFeature {
    DryTime,
    GrayScale,
    InkVolume,
    ManualTwoSided,
    Memory,
    Paper,
    PaperSource,
    Quickdot,
    Stapling,
    TonerSaving,
    TurboMode,
};

const WCHAR* keywordOf(DriverFeature feature, int pdl);
/// In the language of the open printer.
const WCHAR* keywordOf(DriverFeature feature, const CZVUiContext& context);

/// The language of the open printer, see Pdl: as the settings say, else the driver. 0 when nobody can tell.
int pdlOf(const CZVUiContext& context);
/// As the driver says.
int readPdl(const OptionItems& options);
