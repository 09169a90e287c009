// What gave way to a choice of a person, such as staples to a small paper, and returns behind it: a key that
// goes down a list chooses each entry on its way.
#pragma once

#include <map>

#include "rules/ui_context.h"

/// The options of what may give way to other choices: staples, what saves a roll, toner and the like.
struct ExcludableOption {
    std::optional<int> option;
    bool isInConflict;
};
using ExcludableOptions = std::map<Feature, ExcludableOption>;
ExcludableOptions excludableOptions(const CZVUiContext& sheet);
/// Behind each choice of a person: what the printer can't do beside it gives way, such as staples to a small
/// paper, and returns once it can. `before` are the options until then; `chosen` is null for what is no
/// option.
void settleExcluded(CZVUiContext& sheet, const ExcludableOptions& before, const OPTITEM* chosen);
/// As the sheet opens: units may have gone since staples, holes or a bin were chosen.
void dropWithoutUnit(CZVUiContext& sheet);
