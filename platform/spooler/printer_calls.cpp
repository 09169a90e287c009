// Printers and drivers as callers see them.
#include <winddiui.h>

#include <algorithm>

#include "kernel/text.h"
#include "registry/store.h"
#include "spooler/answer.h"
#include "spooler/jobs.h"
#include "spooler/opened_printer.h"
#include "spooler/printers.h"

namespace platform::spooler {
namespace {

// Callers that leave a text null in a PRINTER_INFO_2W thereby empty that field.
std::u16string orEmpty(LPCWSTR text) {
    return text ? text : u"";
}

// Names and printers are read separately, so a name whose printer can't be found any more is left
// out.
std::vector<Printer> allPrinters() {
    std::vector<Printer> printers;
    for (const auto& name : printerNames())
        if (auto printer = findPrinter(name)) printers.push_back(std::move(*printer));
    return printers;
}

// Texts and the devmode go into the tail, and the record keeps the pointers it gives back. An
// empty server is answered as null, which is how callers recognise a local printer.
void fill2(PRINTER_INFO_2W& record, const Printer& printer, AnswerTail& tail) {
    record.pServerName = printer.server.empty() ? nullptr : tail.text(printer.server);
    record.pPrinterName = tail.text(printer.name);
    record.pShareName = tail.text(printer.share);
    record.pPortName = tail.text(printer.port);
    record.pDriverName = tail.text(printer.driver);
    record.pComment = tail.text(printer.comment);
    record.pLocation = tail.text(printer.location);
    record.pDevMode = reinterpret_cast<LPDEVMODEW>(tail.block(printer.devmode));
    record.pSepFile = tail.text(printer.separatorFile);
    record.pPrintProcessor = tail.text(printer.processor);
    record.pDatatype = tail.text(printer.datatype);
    record.pParameters = tail.text(printer.parameters);
    record.Attributes = printer.attributes;
    // The printer has one priority, which serves as the default one, too.
    record.Priority = printer.priority;
    record.DefaultPriority = printer.priority;
    record.Status = printer.status;
}

void fill4(PRINTER_INFO_4W& record, const Printer& printer, AnswerTail& tail) {
    record.pPrinterName = tail.text(printer.name);
    record.pServerName = printer.server.empty() ? nullptr : tail.text(printer.server);
    record.Attributes = printer.attributes;
}

void fill8(PRINTER_INFO_8W& record, const Printer& printer, AnswerTail& tail) {
    record.pDevMode = reinterpret_cast<LPDEVMODEW>(tail.block(printer.devmode));
}

// Serves both the list of printers and the single printer of GetPrinterW, which has no count to
// return and passes null for it. The level picks the record and the function that fills it.
DWORD answerPrinters(const std::vector<Printer>& printers, DWORD level, LPBYTE buffer, DWORD bytes,
                     LPDWORD needed, LPDWORD returned) {
    switch (level) {
        case 2:
            return answerRecords<PRINTER_INFO_2W>(printers, buffer, bytes, needed, returned, fill2);
        case 4:
            return answerRecords<PRINTER_INFO_4W>(printers, buffer, bytes, needed, returned, fill4);
        case 8:
            return answerRecords<PRINTER_INFO_8W>(printers, buffer, bytes, needed, returned, fill8);
        default:
            return ERROR_INVALID_LEVEL;
    }
}

// Makes its checks before the first assignment, so a refused change leaves the printer as it was.
// It changes the caller's copy alone; setPrinter stores it.
DWORD changePrinter(Printer& printer, const PRINTER_INFO_2W& wanted) {
    // Printers can't be renamed here. A null name or one that differs in case is accepted, but the
    // stored name stays.
    if (wanted.pPrinterName && !equalNoCase(wanted.pPrinterName, printer.name))
        return ERROR_INVALID_PRINTER_NAME;
    const std::u16string driver = orEmpty(wanted.pDriverName);
    // A driver is looked up only when it changes, so the comment of a printer can still be edited
    // after its driver has gone. The processor below follows the same rule.
    if (!equalNoCase(driver, printer.driver) && !findDriver(driver)) return ERROR_UNKNOWN_PRINTER_DRIVER;
    const std::u16string processor = orEmpty(wanted.pPrintProcessor);
    // The built-in processor has no file and would fail the lookup, so it is let through by name.
    if (!equalNoCase(processor, printer.processor) && !equalNoCase(processor, kPlainProcessor) &&
        !processorFile(processor))
        return ERROR_UNKNOWN_PRINTPROCESSOR;
    printer.driver = driver;
    printer.processor = processor;
    printer.share = orEmpty(wanted.pShareName);
    printer.port = orEmpty(wanted.pPortName);
    printer.comment = orEmpty(wanted.pComment);
    printer.location = orEmpty(wanted.pLocation);
    printer.separatorFile = orEmpty(wanted.pSepFile);
    printer.datatype = orEmpty(wanted.pDatatype);
    printer.parameters = orEmpty(wanted.pParameters);
    // The attributes are replaced as a whole, including PRINTER_ATTRIBUTE_DEFAULT, which
    // defaultPrinter goes by. Callers who want to change one bit should start from what
    // GetPrinterW answers.
    printer.attributes = wanted.Attributes;
    printer.priority = wanted.Priority;
    // A null devmode keeps the old one, whereas null texts empty their fields.
    if (wanted.pDevMode) printer.devmode = copyDevmode(wanted.pDevMode);
    return ERROR_SUCCESS;
}

// Handle and permission are tested before the caller's data is looked at. The printer found is a
// copy, and nothing reaches the store until storePrinter at the end, so each early return leaves
// the stored printer alone.
DWORD setPrinter(HANDLE handle, DWORD level, LPBYTE information, DWORD command) {
    const auto opened = openedPrinter(handle);
    if (!opened) return ERROR_INVALID_HANDLE;
    if (const DWORD error = mayChange(*opened)) return error;
    // Commands such as pausing or purging aren't carried out here and are refused.
    if (!information || command != 0) return ERROR_INVALID_PARAMETER;
    auto printer = findPrinter(opened->printer);
    if (!printer) return ERROR_INVALID_PRINTER_NAME;
    if (level == 2) {
        PRINTER_INFO_2W wanted;
        // Copied out, since a byte pointer promises no alignment for the record.
        std::memcpy(&wanted, information, sizeof wanted);
        if (const DWORD error = changePrinter(*printer, wanted)) return error;
    } else if (level == 8) {
        PRINTER_INFO_8W wanted;
        std::memcpy(&wanted, information, sizeof wanted);
        auto devmode = copyDevmode(wanted.pDevMode);
        // Level 8 carries nothing but the devmode, so here its absence is an error, unlike at
        // level 2.
        if (devmode.empty()) return ERROR_INVALID_PARAMETER;
        printer->devmode = std::move(devmode);
    } else {
        return ERROR_INVALID_LEVEL;
    }
    storePrinter(*printer);
    return ERROR_SUCCESS;
}

/// The driver hears of it first, for it keeps things of its own.
DWORD deletePrinter(HANDLE handle) {
    const auto opened = openedPrinter(handle);
    if (!opened) return ERROR_INVALID_HANDLE;
    if (const DWORD error = mayChange(*opened)) return error;
    if (!findPrinter(opened->printer)) return ERROR_INVALID_PRINTER_NAME;
    // This is the last of the checks; they all come before the event, so the driver doesn't hear
    // of a deletion that is then refused.
    if (!jobsOf(opened->printer).empty()) return ERROR_PRINTER_HAS_JOBS_QUEUED;
    // The event takes a writable string, so it gets a copy and the opened printer's name stays
    // untouched.
    std::u16string name = opened->printer;
    // The printer's key is still in the registry while the driver handles this; it is removed
    // afterwards.
    DrvPrinterEvent(name.data(), PRINTER_EVENT_DELETE, PRINTER_EVENT_FLAG_NO_UI, 0);
    removeKey(findKey(kMachineKey, printerKey(name)));
    return ERROR_SUCCESS;
}

// The handle holds the printer's name, and the printer is looked up afresh, so changes made since
// it was opened show.
DWORD getPrinter(HANDLE handle, DWORD level, LPBYTE buffer, DWORD bytes, LPDWORD needed) {
    const auto opened = openedPrinter(handle);
    if (!opened) return ERROR_INVALID_HANDLE;
    const auto printer = findPrinter(opened->printer);
    if (!printer) return ERROR_INVALID_PRINTER_NAME;
    return answerPrinters({*printer}, level, buffer, bytes, needed, nullptr);
}

void fillDriver1(DRIVER_INFO_1W& record, const Driver& driver, AnswerTail& tail) {
    record.pName = tail.text(driver.name);
}

// A template because DRIVER_INFO_2W and DRIVER_INFO_3W share these fields by name but are
// unrelated types.
template <class Record>
void fillDriver2(Record& record, const Driver& driver, AnswerTail& tail) {
    record.cVersion = driver.version;
    record.pName = tail.text(driver.name);
    record.pEnvironment = tail.text(kEnvironment);
    record.pDriverPath = tail.text(driver.driverFile);
    record.pDataFile = tail.text(driver.dataFile);
    record.pConfigFile = tail.text(driver.configFile);
}

// Starts with the fields of level 2 and adds its own. Help file, monitor and datatype are optional
// and become null when the driver has none.
void fillDriver3(DRIVER_INFO_3W& record, const Driver& driver, AnswerTail& tail) {
    fillDriver2(record, driver, tail);
    record.pHelpFile = driver.helpFile.empty() ? nullptr : tail.text(driver.helpFile);
    record.pDependentFiles = tail.texts(driver.dependentFiles);
    record.pMonitorName = driver.monitor.empty() ? nullptr : tail.text(driver.monitor);
    record.pDefaultDataType = driver.datatype.empty() ? nullptr : tail.text(driver.datatype);
}

// Null and the empty string both stand for the machine's own environment.
bool isOurEnvironment(LPCWSTR environment) {
    return !environment || *environment == 0 || equalNoCase(environment, kEnvironment);
}

DWORD getDriver(HANDLE handle, LPCWSTR environment, DWORD level, LPBYTE buffer, DWORD bytes, LPDWORD needed) {
    const auto opened = openedPrinter(handle);
    if (!opened) return ERROR_INVALID_HANDLE;
    if (!isOurEnvironment(environment)) return ERROR_INVALID_ENVIRONMENT;
    const auto printer = findPrinter(opened->printer);
    // A printer that is gone and a driver that is gone end in the same error below.
    const auto driver = printer ? findDriver(printer->driver) : std::nullopt;
    if (!driver) return ERROR_UNKNOWN_PRINTER_DRIVER;
    const std::vector<Driver> one{*driver};
    switch (level) {
        case 1:
            return answerRecords<DRIVER_INFO_1W>(one, buffer, bytes, needed, nullptr, fillDriver1);
        case 2:
            return answerRecords<DRIVER_INFO_2W>(one, buffer, bytes, needed, nullptr,
                                                 fillDriver2<DRIVER_INFO_2W>);
        case 3:
            return answerRecords<DRIVER_INFO_3W>(one, buffer, bytes, needed, nullptr, fillDriver3);
        default:
            return ERROR_INVALID_LEVEL;
    }
}

/// Folders are answered as their text alone.
DWORD answerFolder(std::u16string_view folder, LPCWSTR environment, DWORD level, LPBYTE buffer, DWORD bytes,
                   LPDWORD needed) {
    // A null buffer is accepted only with a size of 0, as a query. The size is in bytes and
    // includes the closing zero: a folder of 10 characters needs (10 + 1) * 2 = 22. It is stored
    // before the room is compared, so a caller with too small a buffer learns what to bring.
    if (level != 1) return ERROR_INVALID_LEVEL;
    if (!isOurEnvironment(environment)) return ERROR_INVALID_ENVIRONMENT;
    if (!needed || (!buffer && bytes != 0)) return ERROR_INVALID_PARAMETER;
    *needed = static_cast<DWORD>((folder.size() + 1) * 2);
    if (bytes < *needed) return ERROR_INSUFFICIENT_BUFFER;
    // A view needn't end in a zero, so the text goes through a string, whose c_str supplies the
    // one that *needed counts.
    std::memcpy(buffer, std::u16string(folder).c_str(), *needed);
    return ERROR_SUCCESS;
}

// `characters` comes in as the room and goes out as the length with the closing zero, both counted
// in characters and not in bytes. For "Office" it becomes 7, and 14 bytes are copied.
DWORD defaultPrinter(LPWSTR buffer, LPDWORD characters) {
    if (!characters) return ERROR_INVALID_PARAMETER;
    const std::vector<Printer> printers = allPrinters();
    if (printers.empty()) return ERROR_FILE_NOT_FOUND;
    const auto marked = std::find_if(printers.begin(), printers.end(), [](const Printer& one) {
        return one.attributes & PRINTER_ATTRIBUTE_DEFAULT;
    });
    // Without a marked printer the first one is the default, and with several marked ones the
    // first of them. The name is a reference into `printers`, which lives until the return.
    const std::u16string& name = (marked == printers.end() ? printers.front() : *marked).name;
    // Kept aside, because the next line overwrites the caller's room with the length.
    const DWORD room = *characters;
    *characters = static_cast<DWORD>(name.size() + 1);
    if (!buffer || room < *characters) return ERROR_INSUFFICIENT_BUFFER;
    std::memcpy(buffer, name.c_str(), *characters * sizeof *buffer);
    return ERROR_SUCCESS;
}

}  // namespace
}  // namespace platform::spooler

using namespace platform::spooler;

BOOL GetPrinterW(HANDLE printer, DWORD level, LPBYTE buffer, DWORD bytes, LPDWORD needed) {
    return answer([&] { return getPrinter(printer, level, buffer, bytes, needed); });
}

BOOL SetPrinterW(HANDLE printer, DWORD level, LPBYTE information, DWORD command) {
    return answer([&] { return setPrinter(printer, level, information, command); });
}

BOOL DeletePrinter(HANDLE printer) {
    return answer([&] { return deletePrinter(printer); });
}

BOOL EnumPrintersW(DWORD flags, LPWSTR, DWORD level, LPBYTE buffer, DWORD bytes, LPDWORD needed,
                   LPDWORD returned) {
    return answer([&]() -> DWORD {
        // Tested here because answerPrinters also serves GetPrinterW, where null is right.
        if (!returned) return ERROR_INVALID_PARAMETER;
        // Without PRINTER_ENUM_LOCAL the list is empty rather than an error, though the level is
        // still checked.
        const auto printers = flags & PRINTER_ENUM_LOCAL ? allPrinters() : std::vector<Printer>();
        return answerPrinters(printers, level, buffer, bytes, needed, returned);
    });
}

BOOL GetDefaultPrinterW(LPWSTR buffer, LPDWORD characters) {
    return answer([&] { return defaultPrinter(buffer, characters); });
}

BOOL GetPrinterDriverW(HANDLE printer, LPWSTR environment, DWORD level, LPBYTE buffer, DWORD bytes,
                       LPDWORD needed) {
    return answer([&] { return getDriver(printer, environment, level, buffer, bytes, needed); });
}

// The server name is ignored: the folder is the same constant whichever server is named. The same
// goes for the processors' folder below.
BOOL GetPrinterDriverDirectoryW(LPWSTR, LPWSTR environment, DWORD level, LPBYTE buffer, DWORD bytes,
                                LPDWORD needed) {
    return answer([&] { return answerFolder(kDriverDirectory, environment, level, buffer, bytes, needed); });
}

BOOL GetPrintProcessorDirectoryW(LPWSTR, LPWSTR environment, DWORD level, LPBYTE buffer, DWORD bytes,
                                 LPDWORD needed) {
    return answer([&] { return answerFolder(kProcessorFolder, environment, level, buffer, bytes, needed); });
}
