// Colour and print quality.
#pragma once

#include "rules/ui_context.h"

struct MacroScan;

/// Whether there was a reason to.
bool BClearColorAdjustmentsForMono(CZVUiContext& sheet);
void BRefreshConstrainedColorItems(const CZVUiContext& sheet);
void VSetBppForPrintQualityGroup(const CZVUiContext& sheet);
/// For a medium that black ink alone doesn't suit.
void VReplaceBlackOnlyGrayscale(const CZVUiContext& sheet);
/// For borderless paper and both sides, which need the colours.
void VSelectHighQualityForGrayscale(const CZVUiContext& sheet);
void BSelectHighQualityOption(const CZVUiContext& sheet, FeatureName feature);
void VCachePrintQualityOption(CZVUiContext& sheet);

// --- what the feature description knows
void VRestoreQualityOptions(const CZVUiContext& sheet, const MacroScan& scan);
void VApplyMinimizeMarginPopup(CZVUiContext& sheet);
void VRunMaximumDetailMacro(const CZVUiContext& sheet);
bool BIsMediaInGroup(const CZVUiContext& sheet, std::u16string_view group);
