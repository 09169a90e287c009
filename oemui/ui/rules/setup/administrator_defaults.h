// What the printer's administrator decided for everybody.
#pragma once

#include "rules/ui_context.h"

struct MacroScan;

/// The locks are the states that a scan can find as well.
void VApplyKfgQualityLocks(const CZVUiContext& sheet, const MacroScan& locks);
