// Between the open sheet and quick sets.
#pragma once

#include "rules/ui_context.h"
#include "shortcuts/quick_set.h"

/// What the sheet has now.
QuickSet setOfSheet(const CZVUiContext& sheet, std::u16string name);
/// What the printer gives everybody to start with; while it is being set up, that is what the sheet has.
QuickSet setOfPrinter(const CZVUiContext& sheet, std::u16string name);

/// What the set has of a feature; nothing where people deleted that size or type since.
std::optional<std::u16string> optionNow(const CZVUiContext& sheet, const QuickSet& set,
                                        std::u16string_view feature);

/// The sheet takes the set over, but for what its administrator locked, and for the PIN.
void applySet(CZVUiContext& sheet, const QuickSet& set);
/// What he locked at another option than the set has.
std::vector<const OPTITEM*> lockedAgainst(const CZVUiContext& sheet, const QuickSet& set);
/// Whether the sheet has what applySet() would give it.
bool hasSet(const CZVUiContext& sheet, const QuickSet& set);

// --- what counts as another choice. Much in the settings only follows from the rest.
bool isChoice(const CZVUiContext& sheet, std::u16string_view feature);
bool haveSameChoices(const CZVUiContext& sheet, const PrivateDevmode& one, const PrivateDevmode& other);
