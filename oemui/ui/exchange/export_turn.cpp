#include "exchange/export_turn.h"

#include <algorithm>

#include "printer_data.h"

namespace {
constexpr WCHAR kAlways[] = u"AlwaysExport", kTicket[] = u"ExportTicketLocation";
constexpr DWORD kPatience = 30000;

std::u16string mutexName(std::u16string printer) {
    std::ranges::replace(printer, u'\\', u',');
    return u"Global\\ZVExport " + printer;
}
}  // namespace

ExportTurn::ExportTurn(const std::u16string& printerName)
    : mutex(CreateMutexW(nullptr, FALSE, mutexName(printerName).c_str())) {
    const DWORD result = mutex ? WaitForSingleObject(mutex.get(), kPatience) : WAIT_FAILED;
    isMine = result == WAIT_OBJECT_0 || result == WAIT_ABANDONED;
}
ExportTurn::~ExportTurn() {
    if (isMine) ReleaseMutex(mutex.get());
}

bool requestTicket(HANDLE printer, std::string_view path) {
    return writePrinterNumber(printer, nullptr, kAlways, 1) &&
           writePrinterValue(printer, nullptr, kTicket, REG_SZ, path.data(), static_cast<DWORD>(path.size()));
}
void dropTicketRequest(HANDLE printer) {
    if (!readPrinterValue(printer, nullptr, kTicket)) return;
    for (const WCHAR* const name : {kAlways, kTicket}) DeletePrinterDataW(printer, const_cast<WCHAR*>(name));
}

bool isExportRequested(HANDLE printer) {
    return readPrinterNumber(printer, nullptr, kAlways).value_or(0) != 0;
}
