// What only a roll can: paper cut and pages turned so that less is used.
#pragma once

#include "rules/ui_context.h"

/// What means nothing for a single sheet.
inline constexpr Feature kRollOptions[] = {Feature::SaveRollPaper, Feature::DisableAutoCutter,
                                           Feature::RemoveMarginsBetweenPages};

/// As the person wants it, or because there is no roll, or both sides are printed.
bool takesSheets(const CZVUiContext& sheet);
/// Sheets are neither cut nor turned. After the choice of a source, and when a page comes to the front.
void settleRollOptions(CZVUiContext& sheet);
/// Whether pages may be turned by 90 degrees: not what a program sends as it is to be printed, nor across a
/// roll that is too narrow, nor where the printer turns them as it likes.
bool canTurnByQuarter(const CZVUiContext& sheet);
void settleQuarterTurn(CZVUiContext& sheet);
/// Whether pages may be turned to save paper: on a roll whose width is known, and not when they are sent as
/// pictures.
bool canAutorotate(const CZVUiContext& sheet);
void syncAutorotation(CZVUiContext& sheet);
