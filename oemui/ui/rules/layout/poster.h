// Posters: one page spread over many sheets.
#pragma once

#include "rules/ui_context.h"

bool BIsPosterPrintingAvailable(const CZVUiContext& sheet);
/// The feature whose options are their sizes. In the simplified interface its first one means none.
Feature posterSizes(const CZVUiContext& sheet);
/// The chosen size as a code, see posterTilesPerSide; nothing without a poster.
std::optional<int> BGetPosterSelection(const CZVUiContext& sheet);
