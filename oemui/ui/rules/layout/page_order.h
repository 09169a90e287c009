// Whether a document comes out with its first or its last page first.
#pragma once

#include "rules/ui_context.h"

/// The plug-in's own item, in the place of the driver's.
inline constexpr BYTE kOwnPageOrder = 104;

void VSetPageOrder(CZVUiContext& sheet, int backToFront);
/// What follows from printing on one side or both.
void orderPagesForSides(CZVUiContext& sheet);
void VSyncFirstFeatureItem(CZVUiContext& sheet);
void VSyncPageOrderAndOrientation(CZVUiContext& sheet);
