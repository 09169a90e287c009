// The set of ink cartridges that a document is printed with. The printer knows it best, unless somebody chose
// another one since the cartridges were exchanged.
#pragma once

#include <windows.h>
#include <optional>
#include <string_view>

struct CZVUiContext;

/// Has the spooler ask for them, without waiting.
void askForCartridges(std::u16string_view printerName);
/// The number of those that the printer told last; nothing until it did.
std::optional<int> toldCartridges(HANDLE printer);

/// Selects what the printer told last. Nobody waits for what it says now: that serves the next sheet.
void selectCartridges(CZVUiContext& sheet);
/// When the sheet is applied: from now on a person's choice holds. The printer's tools ask for it, too.
void noteCartridges(const CZVUiContext& sheet);
