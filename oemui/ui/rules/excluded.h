// A choice may exclude an option that was chosen elsewhere. Once it is taken back, that option returns,
// unless somebody chose another one since.
#pragma once

#include "rules/ui_context.h"

/// Selects what the choice asks for in place of the feature's option.
void exclude(CZVUiContext& sheet, Feature feature, int option);
void exclude(CZVUiContext& sheet, Feature feature, std::u16string_view option);
/// After somebody else did so; the option had been `before`.
void noteExcluded(CZVUiContext& sheet, Feature feature, std::optional<int> before);
/// Also where `instead` was the option already.
void noteExcluded(CZVUiContext& sheet, Feature feature, int before, int instead);
/// Whether the option is back.
bool allow(CZVUiContext& sheet, Feature feature);
/// Somebody decided about it anew.
void forgetExcluded(CZVUiContext& sheet, Feature feature);
std::optional<int> optionToReturn(const CZVUiContext& sheet, Feature feature);
