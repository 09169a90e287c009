// Print quality: configurations have one word for it, drivers several features. The feature description
// translates.
#pragma once

#include "exchange/settings_source.h"
#include "rules/ui_context.h"

struct MacroScan;

/// Selects what the stored word stands for. Before the options are applied: some may say more exactly what is
/// wanted.
void applyStoredQuality(CZVUiContext& context, const SettingsSource& source);
/// Selects what a scan of the feature description found.
void VRestoreQualityOptions(CZVUiContext& sheet, const MacroScan& scan);
/// Hides what the administrator's word leaves out, at every opening.
void lockQualities(CZVUiContext& context, const SettingsSource& source);
/// The word for what is selected; the driver's own when there is none.
std::optional<std::u16string> printQualityOf(const CZVUiContext& context);
