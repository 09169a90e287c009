// What happens to printers, to their driver and to documents.
#include "entry/oem_ui.h"

#include "entry/core_call.h"
#include "entry/document_events.h"
#include "entry/module.h"
#include "entry/printer_events.h"
#include "exchange/driver_switches.h"
#include "printer/printer_facts.h"
#include "printer/printer_queries.h"
#include "spooler_query.h"
#include "system_version.h"

HRESULT CZVOemUI::UpgradePrinter(DWORD level, PBYTE information) {
    return answer([&] {
        if (information) handleUpgrade(level, information);
        return true;
    });
}

HRESULT CZVOemUI::PrinterEvent(LPWSTR printer, INT event, DWORD flags, LPARAM parameter) {
    return answer([&] {
        handlePrinterEvent(extensions, printer, event, flags, parameter);
        return true;
    });
}

HRESULT CZVOemUI::DriverEvent(DWORD event, DWORD level, LPBYTE information, LPARAM parameter) {
    answer([&] {
        handleDriverEvent(extensions, event, level, information, parameter);
        return true;
    });
    // What answer() yields is dropped; the core hears E_NOTIMPL even after the handlers ran.
    return E_NOTIMPL;
}

// Page events come again and again within a document, so for them the callers reuse what an
// earlier event found out.
static bool isOfPage(INT event) {
    return event == DOCUMENTEVENT_STARTPAGE || event == DOCUMENTEVENT_ENDPAGE;
}

/// What attached libraries hear of it, if anything.
static std::optional<::DriverEvent> extensionOf(INT event) {
    constexpr std::pair<INT, ::DriverEvent> kExtended[] = {
        {DOCUMENTEVENT_CREATEDCPRE, ::DriverEvent::DocEventCreateDCPre},
        {DOCUMENTEVENT_CREATEDCPOST, ::DriverEvent::DocEventCreateDCPost},
        {DOCUMENTEVENT_RESETDCPRE, ::DriverEvent::DocEventResetDCPre},
        {DOCUMENTEVENT_RESETDCPOST, ::DriverEvent::DocEventResetDCPost},
        {DOCUMENTEVENT_STARTDOC, ::DriverEvent::DocEventStartDocPre},
        {DOCUMENTEVENT_STARTPAGE, ::DriverEvent::DocEventStartPage},
        {DOCUMENTEVENT_ENDPAGE, ::DriverEvent::DocEventEndPage},
        {DOCUMENTEVENT_STARTDOCPOST, ::DriverEvent::DocEventStartDocPost}};
    // An event outside the table, such as DOCUMENTEVENT_QUERYFILTER, gives nothing, and
    // documentEvent() then neither loads nor calls attached libraries.
    for (const auto& [known, extension] : kExtended)
        if (known == event) return extension;
    return {};
}

HRESULT CZVOemUI::DocumentEvent(HANDLE printer, HDC deviceContext, INT event, ULONG inBytes, PVOID in,
                                ULONG outBytes, PVOID out, INT* result) {
    markModuleBusy();
    // While the printer is being set up, its settings mean nothing yet. Once a document is enough to ask.
    if (!isOfPage(event) || !printerIsSetUp) printerIsSetUp = isSetUp(printer);
    // Leaves before the event filter is filled or a library attached. In a document of 10 pages,
    // the 20 page events reuse the answer of the event before them without asking the printer.
    if (!*printerIsSetUp) return S_OK;
    // Asked once for the life of the object, unlike the state above, which other than page events
    // ask for anew.
    if (!postScript) postScript = writesPostScriptMark(printer);
    if (*postScript) sheet.pdlType = kPostScript;
    // Refused only when all three hold: PostScript, a system below 5.1 and the switch off. The
    // switch is read just on such older systems, and attached libraries don't hear of a refused
    // event.
    if (*postScript && !isSystemAtLeast(5, 1) && !isDriverSwitchOn(printer, kPostScriptEvents)) {
        if (result) *result = DOCUMENTEVENT_UNSUPPORTED;
        return E_NOTIMPL;
    }
    return answer([&] {
        documentEvent(printer, deviceContext, event, inBytes, in, outBytes, out, result);
        return true;
    });
}

void CZVOemUI::documentEvent(HANDLE printer, HDC deviceContext, INT event, ULONG inBytes, PVOID in,
                             ULONG outBytes, PVOID out, INT* result) {
    // Attached libraries hear of an event before the plug-in's own work on it: at
    // DOCUMENTEVENT_STARTDOCPOST they are called ahead of showStartDocDialogs().
    if (const auto extension = extensionOf(event)) {
        // Once a document is enough here as well: its pages find what is attached already.
        if (!isOfPage(event) || !knowsExtensions) {
            // The fourth level needs no access to a printer's server.
            const auto name = printerInfo<PRINTER_INFO_4W>(printer);
            extensions.load(printer, name ? name->pPrinterName : nullptr);
            // Set even when the name wasn't to be had, so that the pages don't try again.
            knowsExtensions = true;
        }
        extensions.call(*extension, printer, printer, deviceContext, event, inBytes, in, outBytes, out,
                        result);
    }
    if (event == DOCUMENTEVENT_STARTDOCPOST)
        showStartDocDialogs(printer, sheet.helper, deviceContext, in, inBytes);
    // Through this event the spooler learns which others the driver wants to hear of.
    if (event == DOCUMENTEVENT_QUERYFILTER) {
        fillEventFilter(out, outBytes);
        if (result) *result = DOCUMENTEVENT_SUCCESS;
    }
}
