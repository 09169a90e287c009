// The paper and device settings that a printer starts with.
#pragma once

#include "rules/ui_context.h"

/// Empty while the printer is being set up, and for a feature that it lacks.
std::u16string VGetInstallTimeOption(const CZVUiContext& sheet, FeatureName feature);
/// Whether there was one.
bool BApplyInstallPaperSize(CZVUiContext& sheet);
void VApplyInstallTimeSettings(CZVUiContext& sheet);

/// Asks the library that the driver names what the printer can do, and keeps it in the printer's data.
bool BRunInstallTimeConfig(const CZVUiContext& sheet);
