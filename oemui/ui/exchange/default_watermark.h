// A watermark of the administrator's own, which the driver doesn't bring.
#pragma once

#include "exchange/settings_source.h"
#include "rules/ui_context.h"

/// Behind the settings of the same source, which choose among the driver's watermarks. Leaves those alone.
/// The new one is kept among the others, where users find it.
/// Nothing is printed where the source tells the pages but no watermark.
void applyOwnWatermark(const CZVUiContext& sheet, const SettingsSource& source);
