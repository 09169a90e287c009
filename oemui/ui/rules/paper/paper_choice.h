// What follows from the choice of a paper, of its type or of its source. The driver's items have the choice
// already, and its feature description's macros have run.
#pragma once

#include "rules/ui_context.h"

void applyPaperChoice(CZVUiContext& sheet, std::u16string_view previousPaper);
/// Chooses the paper's twin, with all that follows.
void applyBorderlessChoice(CZVUiContext& sheet, bool on);
void applyMediaChoice(CZVUiContext& sheet, std::u16string_view previousMedium);
/// A source that a paper type asked for goes with it.
void settleAskedSource(CZVUiContext& sheet);
void applySourceChoice(CZVUiContext& sheet);
/// The same for single pages and covers, also when one of these is added: the document's choices stay.
void applyOwnPaper(CZVUiContext& sheet);
/// After the choice of a group of print qualities.
void applyQualityChoice(CZVUiContext& sheet);
/// Once somebody chose the colours of the document, and as the sheet opens: with this quality and paper type
/// they stay as they are.
void noteBesideColours(CZVUiContext& sheet);
/// After the choice of a single quality: its group comes along, with all that belongs to it.
void applySingleQuality(CZVUiContext& sheet);
/// The group alone, whose macros choose the resolution as well.
void bringQualityGroup(CZVUiContext& sheet);
/// Wide printers have places between speed and quality, or settings of one's own.
bool usesStandardQuality(const CZVUiContext& sheet);
/// After the choice of a place.
void applyStandardQuality(CZVUiContext& sheet);
/// For the settings, when the page is left.
void noteQuality(CZVUiContext& sheet);
