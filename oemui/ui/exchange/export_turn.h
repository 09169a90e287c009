// Settings go where the printer's data say: into its configuration, or into the ticket that a program makes.
// All programs read these data, so only one exports at a time.
#pragma once

#include <string>

#include "owned.h"

class ExportTurn {
public:
    /// Waits for others. A program that is killed gives its turn back.
    explicit ExportTurn(const std::u16string& printerName);
    ~ExportTurn();
    ExportTurn(const ExportTurn&) = delete;
    ExportTurn& operator=(const ExportTurn&) = delete;
    /// False when others never came to an end.
    explicit operator bool() const { return isMine; }

private:
    KernelHandle mutex;
    bool isMine;
};

/// Has every program that confirms the printer's settings write them into the ticket.
bool requestTicket(HANDLE printer, std::string_view path);
/// Does nothing without such a request.
void dropTicketRequest(HANDLE printer);

/// Whether the printer's data ask for an export in any program.
bool isExportRequested(HANDLE printer);
