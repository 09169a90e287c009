// The set of ink cartridges that a document is printed with. The printer knows it best, unless somebody chose
// another one since the cartridges were exchanged.
#pragma once

struct CZVUiContext;

/// Selects what the printer told last. Nobody waits for what it says now: that serves the next sheet.
void selectCartridges(const CZVUiContext& sheet);
/// When the sheet is applied: from now on a person's choice holds. The printer's tools ask for it, too.
void noteCartridges(const CZVUiContext& sheet);
