/*
 * Answers questions about a printer from its stored data, its spooler record and its print
 * processor, and also lists its forms and passes it raw bytes. No state is kept between calls, so
 * two answers may come from different moments.
 */
#include "printer/printer_facts.h"

#include "printer/printer_queries.h"
#include "printer_data.h"
#include "spooler_query.h"
#include "text.h"

static bool setupStateIs(HANDLE printer, DWORD state) {
    return readPrinterNumber(printer, nullptr, u"InstallationComplete") == state;
}
bool isBeingSetUp(HANDLE printer) {
    return setupStateIs(printer, 1);
}
bool isSetUp(HANDLE printer) {
    return setupStateIs(printer, 0);
}

bool keepsPages(HANDLE printer) {
    // The print processor is asked last, since && stops at the first no. A record that can't be
    // read counts as no.
    const auto information = printerInfo<PRINTER_INFO_2W>(printer);
    constexpr DWORD kNotKept = PRINTER_ATTRIBUTE_DIRECT | PRINTER_ATTRIBUTE_RAW_ONLY;
    return information && !(information->Attributes & kNotKept) &&
           !containsNoCase(textAt(information->pPortName), u"FILE:") && printProcessorCanReverse(printer);
}

std::vector<SpoolerForm> spoolerForms(HANDLE printer) {
    DWORD count = 0;
    const auto forms = queryBlock<FORM_INFO_1W>([&](BYTE* buffer, DWORD bytes, DWORD* needed) {
        return EnumFormsW(printer, 1, buffer, bytes, needed, &count);
    });
    std::vector<SpoolerForm> result;
    // A failed query gives no block, and the list stays empty whatever the count says. Names are
    // copied because they point into the block.
    for (DWORD i = 0; forms && i < count; ++i) {
        const FORM_INFO_1W& form = forms.get()[i];
        result.push_back({std::u16string(textAt(form.pName)), form.Size, form.Flags == FORM_USER});
    }
    return result;
}

bool sendRawJob(HANDLE printer, const WCHAR* name, std::span<const BYTE> bytes) {
    DOC_INFO_1W document{const_cast<WCHAR*>(name), nullptr, const_cast<WCHAR*>(u"RAW")};
    if (!StartDocPrinterW(printer, 1, reinterpret_cast<BYTE*>(&document))) return false;
    bool sent = false;
    if (StartPagePrinter(printer)) {
        DWORD written = 0;
        sent = WritePrinter(printer, const_cast<BYTE*>(bytes.data()), static_cast<DWORD>(bytes.size()),
                            &written) &&
               written == bytes.size();
        // The call stands before "sent", so that a failed or short write still ends the page, and
        // below the document.
        sent = EndPagePrinter(printer) && sent;
    }
    return EndDocPrinter(printer) && sent;
}
