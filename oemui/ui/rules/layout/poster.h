// Posters: one page spread over many sheets.
#pragma once

#include "rules/ui_context.h"

bool BIsPosterPrintingAvailable(const CZVUiContext& sheet);
/// The chosen size as a code; nothing without a poster.
std::optional<int> BGetPosterSelection(const CZVUiContext& sheet);
void VCheckPosterAgainstPaper(CZVUiContext& sheet, const PaperListCache& lists);
/// A poster and a watermark exclude each other: either the watermark gives way, whose text becomes the one
/// for none, or the poster, and the button that chooses its tiles is disabled.
void VTurnOffPosterPrinting(CZVUiContext& sheet, bool removeWatermark, std::u16string_view noWatermark,
                            HWND tilesButton);
