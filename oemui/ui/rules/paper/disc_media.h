// Discs that are printed, and paper from which a print is transferred to them.
#pragma once

#include "rules/ui_context.h"

/// Either of them. There is one round place for one page, and no back.
bool isForDisc(const CZVUiContext& sheet);
/// Its print has to be mirrored, and no smaller.
bool isDiscTransfer(const CZVUiContext& sheet);

/// After the choice of a paper type: what a disc rules out gives way.
void settleDisc(CZVUiContext& sheet, std::u16string_view previousMedium);
