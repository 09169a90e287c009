#include "processor_record.h"

#include "datatypes.h"
#include "job_parameters.h"
#include "spooler_query.h"
#include "text.h"

namespace {

std::vector<BYTE> bytesOf(const DEVMODEW* devmode) {
    if (!devmode) return {};
    const auto* const first = reinterpret_cast<const BYTE*>(devmode);
    return {first, first + devmode->dmSize + devmode->dmDriverExtra};
}

/// A printer that gets its data directly can't be sent a document twice.
bool mayMakeCopies(HANDLE printer) {
    const auto information = printerInfo<PRINTER_INFO_2W>(printer);
    return information && (information->Attributes & PRINTER_ATTRIBUTE_DIRECT) == 0;
}

void readParameters(ProcessorRecord& record) {
    const bool isText = kDatatypes[record.datatypeIndex].path == JobPath::Text;
    record.copies = FindJobParameter(record.parameters, u"COPIES").value_or(record.copies);
    const DWORD tabs = FindJobParameter(record.parameters, u"TABS").value_or(0);
    if (isText && tabs != 0) record.tabStop = tabs;
    if (record.copies <= 1) return;
    const Printer opened(record.printer ? nullptr : record.printerName.c_str(), 0);
    const HANDLE printer = record.printer ? record.printer.get() : opened.get();
    if (!printer || !mayMakeCopies(printer)) record.copies = 1;
}

bool openDevice(ProcessorRecord& record, const DEVMODEW* devmode) {
    switch (*kDatatypes[record.datatypeIndex].path) {
        case JobPath::Raw:
            record.printer = Printer(record.printerName.c_str(), 0);
            return static_cast<bool>(record.printer);
        case JobPath::Emf:
            record.devmode = bytesOf(devmode);
            return true;
        case JobPath::Text:
            record.textContext = MemoryContext(CreateDCW(u"", record.printerName.c_str(), u"", devmode));
            return static_cast<bool>(record.textContext);
    }
    return false;
}

}  // namespace

std::shared_ptr<ProcessorRecord> openRecord(const WCHAR* printerName, const PRINTPROCESSOROPENDATA& data) {
    const auto index = datatypeIndexOf(textAt(data.pDatatype));
    if (!index) {
        SetLastError(ERROR_INVALID_DATATYPE);
        return nullptr;
    }
    auto record = std::make_shared<ProcessorRecord>();
    record->datatypeIndex = *index;
    record->jobId = data.JobId;
    record->printerName = textAt(printerName);
    record->queuePrinterName = textAt(data.pPrinterName);
    record->documentName = textAt(data.pDocumentName);
    record->outputFile = textAt(data.pOutputFile);
    record->datatype = textAt(data.pDatatype);
    record->parameters = textAt(data.pParameters);
    if (!record->pauseEvent || !openDevice(*record, data.pDevMode)) return nullptr;
    readParameters(*record);
    return record;
}

BOOL ProcessorRecord::Control(DWORD command) {
    std::lock_guard guard(controlLock);
    switch (command) {
        case JOB_CONTROL_PAUSE:
            if (IsCancelled()) return FALSE;  // it would wait for ever
            ResetEvent(pauseEvent.get());
            flags |= kPaused;
            return TRUE;
        case JOB_CONTROL_CANCEL:
            flags |= kCancelled;
            if (deviceContext) CancelDC(deviceContext);
            [[fallthrough]];  // a paused job must wake up to see that it is cancelled
        case JOB_CONTROL_RESUME:
            SetEvent(pauseEvent.get());
            flags &= ~kPaused;
            return TRUE;
        default:
            return FALSE;
    }
}

bool ProcessorRecord::MayContinue() {
    if (flags & kPaused) WaitForSingleObject(pauseEvent.get(), INFINITE);
    return !IsCancelled();
}

void ProcessorRecord::SetDeviceContext(HDC context) {
    std::lock_guard guard(controlLock);
    deviceContext = context;
}
