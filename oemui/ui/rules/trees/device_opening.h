// What opening the device's settings does beside filling their tree.
#pragma once

#include "rules/ui_context.h"

/// Sources that the printer doesn't have, or that papers are too large for.
void offerDeviceTrays(CZVUiContext& sheet);

/// Some sets of cartridges leave nothing to decide.
void disableDecidedCartridges(CZVUiContext& sheet);

/// For either sheet: sizes that the driver only takes from programs.
void hideCustomPageSize(CZVUiContext& sheet);

/// What other programs read of the driver. Written while the printer is being set up.
void publishDriverFacts(const CZVUiContext& sheet);
