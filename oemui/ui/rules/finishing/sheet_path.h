// How sheets come out of the printer, and how a person puts them back in.
#pragma once

#include "rules/ui_context.h"

bool BIsOutputBinFaceUp(CZVUiContext& sheet);
int IGetManualFeedOrientation(CZVUiContext& sheet);
bool VApplyManualDuplexDialogItems(CZVUiContext& sheet);
void VApplyDeviceOutputBinNames(CZVUiContext& sheet);
