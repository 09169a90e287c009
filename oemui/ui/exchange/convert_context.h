// Converts a printer's settings from and into tickets. The driver's own sheets do the work, in the caller's
// process and without a window; this prepares what they find there.
#pragma once

#include "exchange/convert_session.h"
#include "exchange/kfg_library.h"
#include "exchange/unattended_sheets.h"

class ConvertContext {
public:
    /// False for a printer that the caller may not administer, and for a library that lacks a function.
    bool open(const WCHAR* printerName, const WCHAR* ticketManager);
    void close() { *this = {}; }

    /// Keeps what the ticket says in the session, where the sheets find it.
    bool readTicket(const SessionKey& session, DWORD ticketType, const WCHAR* ticketPath);
    /// The settings after the sheets; nothing when one of them failed. They say themselves which session they
    /// belong to. Without a part for documents they come back as they are.
    DevmodeBuffer applyTicket(const SessionKey& session, DevmodeBuffer settings, DWORD parts);
    /// The settings must not belong to a session.
    bool writeTicket(const WCHAR* ticketPath, DevmodeBuffer settings, DWORD parts);

private:
    bool importSections(const SessionKey& session, const std::u16string& path);
    bool describe(const SessionKey& session) const;
    bool runPrinterSheet(const SessionKey& session) const;

    std::u16string printerName, managerPath, ticket;
    DWORD type = 0;
    std::unique_ptr<KfgLibrary> library;
    Printer printer;
};
