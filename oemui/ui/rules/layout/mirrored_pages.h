// Pages that are printed as a mirror shows them.
#pragma once

#include "rules/ui_context.h"

bool isMirroringOffered(const CZVUiContext& sheet);
bool BIsMirrorPrintOn(const CZVUiContext& sheet);
void mirrorPages(CZVUiContext& sheet, bool on);
/// The place of a PostScript driver's own item for mirrored pages among those without a standard id.
int IGetMirrorItemIndex(const CZVUiContext& sheet);
