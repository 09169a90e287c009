// What the selected paper does to the layout of pages on it.
#pragma once

#include "rules/ui_context.h"

/// A paper that is larger than the printer takes is scaled; on banners and papers without margins, pages are
/// printed as they are, one on a sheet.
void VApplyPaperSizeRestrictions(CZVUiContext& sheet);
