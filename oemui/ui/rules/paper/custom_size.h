// Which sizes of the user's own the printer's unit can turn over.
#pragma once

#include "rules/ui_context.h"

int ICheckCustomSizeDuplexRange(const CZVUiContext& sheet);  // 0 no custom size, 1 fits both sides, 2 doesn't
/// One side is left where the unit can't turn the paper.
void VCheckCustomSizeDuplex(CZVUiContext& sheet);
/// For the driver's rendering side. False when the driver tells none.
bool BStoreCustomDuplexRanges(const CZVUiContext& sheet);
