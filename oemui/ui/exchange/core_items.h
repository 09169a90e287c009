// Mirrored pages, negatives and the language level: settings of the core's own that it gives no keyword, so
// that they are found by their place.
#pragma once

#include "options/option_items.h"

/// False for another feature, and for one that this printer doesn't have.
bool writeCoreItem(OEMCUIPPARAM& block, int pdl, std::u16string_view feature, std::u16string_view option);
std::optional<std::u16string> readCoreItem(const OEMCUIPPARAM& block, int pdl, std::u16string_view feature);
bool isCoreItem(std::u16string_view feature);
/// Null for another feature, and for one that this printer doesn't have.
const OPTITEM* findCoreItem(const OptionItems& options, std::u16string_view feature);
