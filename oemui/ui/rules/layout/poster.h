// Posters: one page spread over many sheets.
#pragma once

#include "rules/ui_context.h"

bool BIsPosterPrintingAvailable(const CZVUiContext& sheet);
/// The chosen size as a code; nothing without a poster.
std::optional<int> BGetPosterSelection(const CZVUiContext& sheet);
