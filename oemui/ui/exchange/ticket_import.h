// While a program converts a ticket, the driver's sheets open without anybody before them, and take over what
// the ticket says.
#pragma once

#include "rules/ui_context.h"

/// For one of the sheets, kDocumentSheet or kPrinterSheet, as soon as its items are there. False when no
/// ticket is being converted.
bool applyTicket(CZVUiContext& context, DWORD sheet);

/// The preferences are final: the library that the ticket belongs to may note in it what of it holds.
void annotateTicket(const CZVUiContext& context);

/// Whether libraries that an installation attached to the sheets are left out for now.
bool areSheetExtensionsOff(const PrivateDevmode* settings);
