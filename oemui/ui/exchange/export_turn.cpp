/*
 * Keeps a request for an export in the printer's data, as a flag and, for a ticket, the path where
 * it goes.
 */
#include "exchange/export_turn.h"

#include "printer_data.h"

namespace {
constexpr WCHAR kAlways[] = u"AlwaysExport", kTicket[] = u"ExportTicketLocation";
}  // namespace

ExportTurn::ExportTurn(const std::u16string& printerName) : Turn(u"ZVExport", printerName) {}

bool requestTicket(HANDLE printer, std::string_view path) {
    return writePrinterNumber(printer, nullptr, kAlways, 1) &&
           writePrinterValue(printer, nullptr, kTicket, REG_SZ, path.data(), static_cast<DWORD>(path.size()));
}
bool dropTicketRequest(HANDLE printer) {
    // Without a path there is no ticket request, and the flag stays as it is.
    if (!readPrinterValue(printer, nullptr, kTicket)) return true;
    for (const WCHAR* const name : {kAlways, kTicket}) DeletePrinterDataW(printer, const_cast<WCHAR*>(name));
    // Reading the path again tells whether the deletions worked; their own results aren't looked
    // at.
    return !readPrinterValue(printer, nullptr, kTicket);
}

bool isExportRequested(HANDLE printer) {
    return readPrinterNumber(printer, nullptr, kAlways).value_or(0) != 0;
}
