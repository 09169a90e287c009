// How small and large a paper of the user's own may be.
#pragma once

#include "rules/description/macros.h"
#include "rules/ui_context.h"

/// As the driver's description says, in thousandths of a millimetre; zeros where it says nothing.
SizeLimits ownSizeLimits(const CZVUiContext& sheet);

/// The same from the chosen paper source, kept in the settings: a roll or the sheets of a wide printer limit
/// it, others change nothing.
void BUpdateCustomSizeLimits(CZVUiContext& sheet);
