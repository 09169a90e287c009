// Jobs that are sent as pictures of their pages.
#pragma once

#include "rules/ui_context.h"

/// Whether nothing can turn the pages any more, since nobody lays them out on the way to the printer.
bool arePagesFixed(const CZVUiContext& sheet);
void VUpdateSendAsBitmapFlag(CZVUiContext& sheet);
/// Takes the turn by 90 degrees back where nothing can do it. Whether it did.
bool BResetTransverseForBitmap(CZVUiContext& sheet);
