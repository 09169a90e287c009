// Other margins than the driver's usual ones: as on older printers, the same on all sides, or the smallest.
// Only one of them can be had.
#pragma once

#include "rules/ui_context.h"

inline constexpr Feature kMarginOptions[] = {Feature::EmulateTonvrelMargins, Feature::SymmetricMargins,
                                             Feature::MinimizeMargins};

bool canChooseMargins(const CZVUiContext& sheet, Feature margins);
/// Its item has the choice already. What doesn't go with it gives way; a person may be asked.
void settleMarginChoice(CZVUiContext& sheet, Feature margins);
/// The usual ones are back.
void forgetMargins(CZVUiContext& sheet);
/// As a page comes to the front: banners have none of them, and what a person had chosen before comes back
/// after them.
void restoreMargins(CZVUiContext& sheet);
/// Programs are told whether opposite margins are equal, after each choice about margins and both sides.
void reportMargins(CZVUiContext& sheet);
