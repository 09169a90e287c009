// A watermark of the administrator's own, which the driver doesn't bring.
#pragma once

#include "exchange/settings_source.h"
#include "private_devmode.h"

/// Behind the settings of the same source, which choose among the driver's watermarks. Leaves those alone.
/// The new one is kept with the printer's, where users find it.
void applyOwnWatermark(PrivateDevmode& settings, HANDLE printer, const SettingsSource& source);
