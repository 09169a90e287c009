// Quick sets that come with the printer: its feature description lists presets, and the types of documents
// that people print.
#pragma once

#include "rules/ui_context.h"
#include "shortcuts/quick_set.h"

/// Each is made from the default settings; one set for each name. The default settings themselves come first.
/// Their qualities are tried out on the sheet, which then is as before.
std::vector<QuickSet> predefinedSets(CZVUiContext& sheet, const QuickSet& defaults);
