// How small and large a paper of the user's own may be.
#pragma once

#include "rules/ui_context.h"

/// The chosen paper source decides: a roll, sheets of a wide printer, or neither, which changes nothing.
void BUpdateCustomSizeLimits(CZVUiContext& sheet);
