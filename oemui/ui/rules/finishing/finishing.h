// What the printer's finisher does with the sheets: staples, holes, folds, the bin they end in, and which
// side lies up there.
#pragma once

#include "rules/ui_context.h"

// Whether there is a unit for it.
bool canStaple(const CZVUiContext& sheet);
bool canPunch(const CZVUiContext& sheet);
bool canFold(const CZVUiContext& sheet);
/// Another one than the finisher folds. Its settings stand in the tree.
bool hasOtherFolder(const CZVUiContext& sheet);
/// The smallest stapler has one.
bool hasSeveralBins(const CZVUiContext& sheet);

/// Folded sheets take neither staples nor holes, and those that a person turns neither staples nor folds.
/// What was chosen can always be taken back.
bool isFinishingFree(const CZVUiContext& sheet, Feature finishing);
/// What gives way to staples, holes, folds and bins.
inline constexpr Feature kGivingWayToFinishing[] = {Feature::StraightPaperPath, Feature::FaceControl};
/// Some bins take the sheets one way only.
bool isFaceFree(const CZVUiContext& sheet);

/// What follows from a choice of staples, holes, folds, bin or face. The driver's item has it already.
void applyFinishingChoice(CZVUiContext& sheet, Feature chosen);

/// After a choice of paper: some can come out one way only.
void fitFaceToPaper(CZVUiContext& sheet);
