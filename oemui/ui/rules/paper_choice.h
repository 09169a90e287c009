// What follows from the choice of a paper, of its type or of its source. The driver's items have the choice
// already, and its feature description's macros have run.
#pragma once

#include "rules/ui_context.h"

void applyPaperChoice(CZVUiContext& sheet, std::u16string_view previousPaper);
void applyMediaChoice(CZVUiContext& sheet, std::u16string_view previousMedium);
void applySourceChoice(CZVUiContext& sheet);
/// After the choice of a group of print qualities.
void applyQualityChoice(const CZVUiContext& sheet);
