// The watermark that an administrator or a ticket names.
#pragma once

#include "exchange/settings_source.h"
#include "rules/ui_context.h"

/// Behind the settings of the same source, which say how it looks. One that people can choose already stays
/// as it is for them, and gives the document its name and text; a new one is kept among the others. Nothing
/// is printed where the source tells the pages but no watermark.
void applyOwnWatermark(CZVUiContext& sheet, const SettingsSource& source);
