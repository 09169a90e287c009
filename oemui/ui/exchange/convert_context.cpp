/*
 * Passes tickets to and from the driver's sheets by way of registry values. For reading,
 * readTicket() lets the library parse the ticket and stores its options under the session's key;
 * applyTicket() then runs the sheets with that same key. For writing, writeTicket() requests a
 * ticket, marks the process's key and runs the sheets, then compares the parts noted as written
 * with those wanted. Both ways need a successful open() first and fail without it.
 */
#include "exchange/convert_context.h"

#include "exchange/export_turn.h"
#include "exchange/settings_source.h"
#include "text.h"

bool ConvertContext::open(const WCHAR* wantedPrinter, const WCHAR* ticketManager) {
    close();
    if (!wantedPrinter || !ticketManager) return false;
    printerName = wantedPrinter;
    managerPath = ticketManager;
    printer = Printer(wantedPrinter, PRINTER_ALL_ACCESS);
    library = printer ? KfgLibrary::load(managerPath, KfgLibrary::Functions::All) : nullptr;
    // Lets go of the printer and the names as well, so that a loaded library means an open printer
    // everywhere else in the class.
    if (!library) close();
    return library != nullptr;
}

// --- from a ticket

bool ConvertContext::readTicket(const SessionKey& session, DWORD ticketType, const WCHAR* ticketPath) {
    if (!library || !ticketPath) return false;
    // Kept as members because describe() writes them, now and again later for the process's key.
    ticket = ticketPath;
    type = ticketType;
    session.remove();  // with an earlier ticket
    if (describe(session) && importSections(session, ticket)) return true;
    // A ticket that was stored in part must not be found by applyTicket().
    session.remove();
    return false;
}

// Stops at the first value that can't be written; the callers remove the key then. kConverting
// comes last, so isConverting() turns true when the other values are in place.
bool ConvertContext::describe(const SessionKey& session) const {
    return session.begin() && session.write(u"DisableDPSExtension", 1) &&
           session.write(u"TicketManager", managerPath) &&
           session.write(u"TicketType", formatText(u"%u", {type})) &&
           session.write(u"PrinterName", printerName) && session.write(u"TicketPath", ticket) &&
           session.write(kConverting, u"TRUE");
}

/// A ticket may be about the printer or its documents alone.
bool ConvertContext::importSections(const SessionKey& session, const std::u16string& path) {
    const KfgDocument document = KfgDocument::ofFile(*library, path);
    if (!document) return false;
    const TicketSettings settings(session);
    bool any = false, stored = true;
    for (const std::u16string section : {kPrintingSection, kPhysicalSection}) {
        // A section that the ticket lacks is skipped; it takes the absence of both to make the
        // import fail.
        if (!(*library)->KFGSetContext(section.c_str())) continue;
        any = true;
        library->visit(section, library->features(), [&](const std::u16string& feature) {
            const auto option = library->value(feature);
            // store() stands before the && so that the remaining options are still stored after
            // one has failed.
            if (option) stored = settings.store(*treeOf(section, feature), feature, *option) && stored;
        });
    }
    return any && stored;
}

/// The printer's own sheet knows no settings of a document, so it looks for the process's session.
bool ConvertContext::runPrinterSheet(const SessionKey& session) const {
    const SessionKey process = SessionKey::forProcess();
    // The values are already where the sheet looks. They aren't removed here, since the document's
    // sheet may still need them.
    if (process == session) return confirmDeviceSheet(printer.get());
    const TicketSettings from(session), to(process);
    bool prepared = describe(process);
    for (const NamedText& item : from.list(SettingsTree::Physical))
        prepared = prepared && to.store(SettingsTree::Physical, item.name, item.text);
    const bool done = prepared && confirmDeviceSheet(printer.get());
    // Also after a failure, or the process would still count as converting.
    process.remove();
    return done;
}

DevmodeBuffer ConvertContext::applyTicket(const SessionKey& session, DevmodeBuffer settings, DWORD parts) {
    if (!library) return {};
    // The ticket's contents replace what the caller chose: parts 5 with a ticket that has document
    // settings alone becomes 2.
    if (parts & kPartsOfTicket) {
        const TicketSettings source(session);
        const bool hasPrinter = !source.list(SettingsTree::Physical).empty();
        const bool hasDocument = !source.list(SettingsTree::DevmodeItems).empty() ||
                                 !source.list(SettingsTree::OptionItems).empty();
        parts = (hasPrinter ? kPrinterPart : 0) | (hasDocument ? kDocumentPart : 0);
    }
    if (!(parts & (kPrinterPart | kDocumentPart))) return {};
    // The document's sheet isn't run once the printer's has failed.
    if ((parts & kPrinterPart) && !runPrinterSheet(session)) return {};
    if (!(parts & kDocumentPart)) return settings;
    // Written in both cases, because the key outlives this call: parts 2 stores 1, and a later
    // call with parts 3 sets it back to 0.
    session.write(kDocumentAlone, DWORD{!(parts & kPrinterPart)});
    return confirmDocumentSheet(printer.get(), printerName.c_str(), settings.get());
}

// --- into a ticket

namespace {
/// While it lives, whatever is applied in this process goes into the ticket.
class TicketExport {
public:
    TicketExport(HANDLE printer, const std::u16string& printerName, const std::u16string& ticket)
        : turn(printerName), printer(printer) {
        const auto path = narrow(ticket);
        // The order matters: no request without the turn, and no marks in the registry without a
        // request.
        begun = turn && path && requestTicket(printer, *path) && session.begin() &&
                session.write(kConvertingToTicket, u"TRUE") && session.write(kConverting, u"TRUE");
    }
    ~TicketExport() {
        session.remove();
        // Without the turn the constructor made no request, so there is none of its own to drop.
        if (turn) dropTicketRequest(printer);
    }
    TicketExport(const TicketExport&) = delete;
    explicit operator bool() const { return begun; }

private:
    // Declared first and so destroyed last: the turn is given up after the destructor has dropped
    // the request.
    const ExportTurn turn;
    const SessionKey session = SessionKey::forProcess();
    HANDLE printer;
    bool begun;
};
}  // namespace

bool ConvertContext::writeTicket(const WCHAR* ticketPath, DevmodeBuffer settings, DWORD parts) {
    // There is no ticket yet that kPartsOfTicket could ask, so 4 alone becomes 0 and fails, and 7
    // becomes 3.
    parts &= kPrinterPart | kDocumentPart;
    if (!library || !ticketPath || !parts) return false;
    const TicketExport exported(printer.get(), printerName, ticketPath);
    if (!exported) return false;
    if ((parts & kPrinterPart) && !confirmDeviceSheet(printer.get())) return false;
    if ((parts & kDocumentPart) &&
        !confirmDocumentSheet(printer.get(), printerName.c_str(), settings.get()).get())
        return false;
    // Read while the export still lives, since its destructor removes the key with the noted
    // parts. With 3 wanted and 1 noted the ticket is incomplete, even though the sheets succeeded.
    return writtenParts() == parts;
}
