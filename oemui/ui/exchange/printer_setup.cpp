#include "exchange/printer_setup.h"

#include "component_files.h"
#include "owned.h"
#include "printer_data.h"
#include "spooler_query.h"
#include "text.h"

void ensurePrintProcessor(HANDLE printer) {
    const auto information = printerInfo<PRINTER_INFO_2W>(printer);
    if (!information) return;
    std::u16string processor = componentName(printer, Component::PrintProcessor);
    processor.resize(std::min(processor.rfind(u'.'), processor.size()));
    if (equalNoCase(textAt(information->pPrintProcessor), processor)) return;
    information->pPrintProcessor = processor.data();
    // Whoever may change a printer may not always change who else may.
    information->pSecurityDescriptor = nullptr;
    SetPrinterW(printer, 2, reinterpret_cast<BYTE*>(information.get()), 0);
}

static bool bringsHelper(HANDLE printer) {
    const auto driver = driverInfo<DRIVER_INFO_3W>(printer);
    if (!driver) return false;
    for (const std::u16string& file : textsOf(driver->pDependentFiles))
        if (upperAscii(file).ends_with(u"PONDREL.DLL")) return true;
    return false;
}

void offerDeviceHelper(HANDLE printer) {
    constexpr WCHAR kCopied[] = u"CopyFiles\\BIDI", kServer[] = u"gravoid.DLL\0";
    SYSTEM_INFO system;
    GetNativeSystemInfo(&system);
    WCHAR folder[MAX_PATH] = {};
    DWORD needed = 0;
    if (system.wProcessorArchitecture == PROCESSOR_ARCHITECTURE_AMD64 ||
        !GetPrinterDriverDirectoryW(nullptr, nullptr, 1, reinterpret_cast<BYTE*>(folder), sizeof folder,
                                    &needed))
        return;
    const std::u16string helper = std::u16string(textIn(folder)) + u"\\3\\pondrel.dll";
    // Other machines have their spooler's folder elsewhere.
    const std::size_t spooler = helper.find(u"spool");
    if (spooler == helper.npos || GetFileAttributesW(helper.c_str()) == INVALID_FILE_ATTRIBUTES ||
        !bringsHelper(printer))
        return;
    writePrinterText(printer, kCopied, u"Directory", u"..\\..");
    writePrinterValue(printer, kCopied, u"FILES", REG_MULTI_SZ, kServer, sizeof kServer);
    writePrinterText(printer, kCopied, u"Module", helper.substr(spooler));
}
