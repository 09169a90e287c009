// Large printers have options for papers that people derive from others, in the maker's colour utility. What
// belongs to the original then holds for them. Nothing for other options, and where nobody knows the paper.
#pragma once

#include "rules/ui_context.h"

/// The driver's keyword for what the option's paper was derived from.
std::optional<std::u16string> BMapUserDefinedMediaType(const CZVUiContext& sheet, std::u16string_view medium);
/// The utility's own name for the paper.
std::optional<std::u16string> BGetPaperListIdForMedia(const CZVUiContext& sheet, std::u16string_view medium);
