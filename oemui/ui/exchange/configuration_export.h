// What a person set in a printer's sheets is written into its configuration, or into the ticket that a
// program is waiting for.
#pragma once

#include "rules/ui_context.h"

/// "Physical/" after the printer's own sheet, "Printing/" after the preferences. Does so only in the printers
/// folder, and where the printer's data asks for it.
void exportAfterApply(const CZVUiContext& context, std::u16string_view section);
