// Papers that are larger than what the printer can take: they are scaled to a smaller one.
#pragma once

#include "options/feature_tests.h"
#include "rules/ui_context.h"

bool BIsScaleFromLargePaperInstalled(const CZVUiContext& sheet);
/// Also chooses the next smaller paper, which it is brought to.
bool BIsLargePaperSelected(CZVUiContext& sheet);
/// Width and length of the largest paper, in thousandths of a millimetre.
std::optional<NumberPair> VGetActualCustomRange(const CZVUiContext& sheet);
/// What the printer takes, where larger paper is scaled. In tenths of a millimetre.
std::optional<SIZE> largestPaper(const CZVUiContext& sheet);
/// Larger than the printer takes. In tenths of a millimetre.
bool isTooLarge(const CZVUiContext& sheet, POINT size);
/// The same of the selected paper.
bool isPaperTooLarge(const CZVUiContext& sheet);

/// Takes papers that are too large away from the trays of the device's tree: from all of them, or only from
/// those that the device lists.
void VUpdateLargePaperSources(CZVUiContext& sheet, bool listedSourcesOnly = false);
