// Print quality.
#pragma once

#include "rules/ui_context.h"

struct MacroScan;

void VCachePrintQualityOption(CZVUiContext& sheet);

// --- what the feature description knows
void VRestoreQualityOptions(const CZVUiContext& sheet, const MacroScan& scan);
// Does nothing unless marginPopupPending is set.
void VApplyMinimizeMarginPopup(CZVUiContext& sheet);
void VRunMaximumDetailMacro(const CZVUiContext& sheet);
// Looks for the chosen medium in both lists of the group, ignoring case.
bool BIsMediaInGroup(const CZVUiContext& sheet, std::u16string_view group);
