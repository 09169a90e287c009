// Settings go where the printer's data say: into its configuration, or into the ticket that a program makes.
// All programs read these data, so only one exports at a time.
#pragma once

#include <string>

#include "settings/turn.h"

class ExportTurn : public Turn {
public:
    explicit ExportTurn(const std::u16string& printerName);
};

/// Has every program that confirms the printer's settings write them into the ticket.
bool requestTicket(HANDLE printer, std::string_view path);
/// False when it is still there: who may only print can't take it away.
bool dropTicketRequest(HANDLE printer);

/// Whether the printer's data ask for an export in any program.
bool isExportRequested(HANDLE printer);
