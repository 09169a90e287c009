// What a paper that the user made can do on a wide printer, as the maker's colour utility lists it.
#pragma once

#include "rules/ui_context.h"

/// After the choice of a medium: quality, cutter and passes follow the paper's own.
void applyOwnMedium(const CZVUiContext& sheet);
/// For the settings, when the page is left.
void noteOwnMedium(CZVUiContext& sheet);
