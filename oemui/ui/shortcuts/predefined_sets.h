// Quick sets that come with the printer: its feature description lists presets, and the types of documents
// that people print.
#pragma once

#include "rules/ui_context.h"
#include "shortcuts/quick_set.h"

/// Each is made from the default settings; one set for each name. The default settings themselves come first.
std::vector<QuickSet> predefinedSets(const CZVUiContext& sheet, const QuickSet& defaults);
