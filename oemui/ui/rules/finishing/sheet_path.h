// How sheets come out of the printer, and how a person puts them back in.
#pragma once

#include "rules/ui_context.h"

/// Whether sheets lie face up in the chosen bin. The settings note it.
bool BIsOutputBinFaceUp(CZVUiContext& sheet);
/// Notes in the settings which way up paper is fed by hand. 0 outside a call, else 1.
int IGetManualFeedOrientation(CZVUiContext& sheet);
/// The steps of turning the paper, for the dialog that explains them. False when the driver tells none.
bool VApplyManualDuplexDialogItems(CZVUiContext& sheet);
void VApplyDeviceOutputBinNames(CZVUiContext& sheet);
