// When the sheet is applied: what the pages and the tree left in the working settings and in the driver's
// options moves into the DEVMODE.
#pragma once

#include "rules/ui_context.h"

/// Runs once an apply, on the last page in tab order that was shown.
void VFinalizeSettings(CZVUiContext& sheet);
