// The paper that a printer for wide paper holds, in words for its pages: as the device told last, or as
// people corrected it.
#pragma once

#include "rules/ui_context.h"

/// A line for each source, "Roll 1: Glossy photo paper, 36 inches". Empty when nobody knows any of them.
std::u16string loadedPaperText(const CZVUiContext& sheet);
/// What lies in the printer.
struct LoadedMedia {
    std::vector<std::u16string> types;
    std::vector<std::u16string> names;  // as a whole, beginning with the maker's
    bool contains(std::u16string_view medium) const;
};
LoadedMedia loadedMedia(const CZVUiContext& sheet);
