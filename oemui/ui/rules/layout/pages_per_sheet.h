// Several pages on a side, a booklet of them, or one page on many sheets. What doesn't go with a
// choice gives way behind it, see layout_choices.h.
#pragma once

#include "rules/ui_context.h"

/// By the settings' code.
void choosePagesPerSheet(CZVUiContext& sheet, int code);
/// 1 and 2 are its binding edges, 0 ends it. It brings both sides along.
void chooseBooklet(CZVUiContext& sheet, int booklet);
/// The place of its size in the driver's list.
void choosePoster(CZVUiContext& sheet, int option);

/// The place in the driver's item for pages per sheet that the settings ask for.
int pagesPerSheetOption(const CZVUiContext& sheet);
void VApplyPagesPerSheetRule(CZVUiContext& sheet);
