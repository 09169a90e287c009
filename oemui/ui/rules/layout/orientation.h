// Whether sheets stand or lie.
#pragma once

#include "rules/ui_context.h"

/// The plug-in's own item, in the place of the driver's.
inline constexpr BYTE kOwnOrientation = 103;

/// The one place for it: the settings, the driver's item and the plug-in's own say the same. DMORIENT_.
void setOrientation(CZVUiContext& sheet, short orientation);
/// The same as places among the driver's options, for rows of pages.
std::optional<int> liesOnSide(const CZVUiContext& sheet);
void layOnSide(CZVUiContext& sheet, int lying);
/// PostScript printers are told the settings' orientation in words of their own.
void tellOrientation(CZVUiContext& sheet);
/// As a click on its picture does.
void switchOrientation(CZVUiContext& sheet);
