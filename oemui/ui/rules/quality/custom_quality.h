// Print quality in detail: what goes with a paper type and with the best quality.
#pragma once

#include <array>

#include "rules/ui_context.h"

bool BIsMediaInGlossGroup(const CZVUiContext& sheet);
bool BGlossEnhancerApplies(const CZVUiContext& sheet);
bool BMorePassesApplies(const CZVUiContext& sheet);
/// Maximum detail on shining paper needs them.
bool areMorePassesForced(const CZVUiContext& sheet);

/// What follows from a choice of the quality's level, detail, passes or gloss: the description's macros, and
/// passes that are forced.
void followCustomQuality(CZVUiContext& sheet);
/// What the chosen detail means for this paper type.
void VRunMaximumDetailMacro(CZVUiContext& sheet);
/// The dots follow from the detail, and from what the page is best for.
void followDetail(CZVUiContext& sheet);
void VRunQualityGroupMacros(CZVUiContext& sheet);
/// Where a choice led to them: such a job takes much room and time.
void warnOfMostDots(CZVUiContext& sheet);

/// Texts for the resolution of black, of colours in the picture and of colours on paper; 0 for an unknown
/// one.
std::array<int, 3> resolutionTexts(CZVUiContext& sheet);
/// "Render dpi: 600 x 600".
std::u16string renderResolutionText(const CZVUiContext& sheet);
