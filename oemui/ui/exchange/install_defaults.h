// What an administrator decided reaches a printer's options once, while it is set up. It goes into the
// defaults for everybody; later sheets apply nothing, so that users keep what they choose. Locks hold at
// every opening.
#pragma once

#include "rules/ui_context.h"

/// For one of the sheets, kDocumentSheet or kPrinterSheet, as soon as its items are there: what a program's
/// ticket says, else what the administrator does.
void takeOverStoredSettings(CZVUiContext& sheet, DWORD kind);
