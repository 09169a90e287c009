// What people choose about printing on both sides, and what follows from it.
#pragma once

#include "rules/ui_context.h"

/// Not for a disc, nor for a size that the unit can't take where nobody may turn it by hand.
bool canPrintBothSides(const CZVUiContext& sheet);
/// The edge follows from the layout. What doesn't go with both sides gives way.
void chooseBothSides(CZVUiContext& sheet, bool on);
/// The same for who named the edge: the settings have it already.
void settleBothSides(CZVUiContext& sheet);
void chooseFlipPagesUp(CZVUiContext& sheet, bool up);

/// Whether a person turns the paper, or would.
bool isTurnedByHand(const CZVUiContext& sheet);
/// Whether both a person and the unit can turn this paper.
bool canChooseUnit(const CZVUiContext& sheet);
void chooseUnit(CZVUiContext& sheet, bool on);

/// Stiff paper goes straight through, past all that would bend it.
bool canGoStraight(const CZVUiContext& sheet);
void VSetStraightPaperPath(CZVUiContext& sheet, bool on);

/// The unit needs larger margins: the pages become smaller, or the layout changes a little.
bool canKeepLayout(const CZVUiContext& sheet);
void chooseToKeepLayout(CZVUiContext& sheet, bool on);
/// The unit needs the usual margins. Others that a person chose come back with one side.
void settleMargins(CZVUiContext& sheet);
