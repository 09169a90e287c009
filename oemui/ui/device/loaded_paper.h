// The paper that a printer for wide paper holds, in words for its pages: as the device told last, or as
// people corrected it.
#pragma once

#include "rules/ui_context.h"

/// A line for each source, "Roll 1: Glossy photo paper, 36 inches". Empty when nobody knows any of them.
std::u16string loadedPaperText(const CZVUiContext& sheet);
/// What lies in the printer, by its type and by its whole name.
std::vector<std::u16string> loadedMedia(const CZVUiContext& sheet);
/// A whole name begins with that of the maker.
bool isLoaded(const std::vector<std::u16string>& loaded, std::u16string_view medium);
