// Documents and jobs as callers see them.
#include <winbase.h>

#include "kernel/text.h"
#include "spooler/answer.h"
#include "spooler/jobs.h"
#include "spooler/opened_printer.h"

namespace platform::spooler {
namespace {

/// What a function with a buffer and its length in characters answers.
template <class Function>
std::u16string nameFrom(Function function) {
    WCHAR buffer[257] = {};
    DWORD characters = 256;
    return function(buffer, &characters) ? buffer : u"";
}

std::u16string firstOf(std::u16string_view one, std::u16string_view other) {
    return std::u16string(one.empty() ? other : one);
}

DWORD startJobOn(OpenedPrinter& opened, const DOC_INFO_1W& document) {
    const auto printer = findPrinter(opened.printer);
    if (!printer) return ERROR_INVALID_PRINTER_NAME;
    JobTicket ticket;
    ticket.printer = printer->name;
    ticket.document = viewOf(document.pDocName);
    ticket.datatype = firstOf(viewOf(document.pDatatype), firstOf(opened.datatype, printer->datatype));
    ticket.parameters = printer->parameters;
    ticket.outputFile = viewOf(document.pOutputFile);
    ticket.port = printer->port;
    ticket.processor = printer->processor;
    ticket.user = nameFrom(GetUserNameW);
    ticket.machine = nameFrom(GetComputerNameW);
    ticket.devmode = opened.devmode.empty() ? printer->devmode : opened.devmode;
    GetSystemTime(&ticket.submitted);
    return startJob(std::move(ticket), opened.job);
}

DWORD startDocument(HANDLE handle, DWORD level, const void* information) {
    const auto opened = openedPrinter(handle);
    if (!opened) return ERROR_INVALID_HANDLE;
    if (level != 1) return ERROR_INVALID_LEVEL;
    if (!information) return ERROR_INVALID_PARAMETER;
    if (opened->documentOpen) return ERROR_INVALID_PRINTER_STATE;
    DOC_INFO_1W document;
    std::memcpy(&document, information, sizeof document);
    DWORD error = ERROR_INVALID_HANDLE;
    if (opened->use == PrinterName::Use::Queue) error = startJobOn(*opened, document);
    // The job chose where its output goes when it was started.
    if (opened->use == PrinterName::Use::Port) error = opened->job->output().write(nullptr, 0);
    opened->documentOpen = error == ERROR_SUCCESS;
    return error;
}

/// The handle when a document was started through it, else null with the last error set.
std::shared_ptr<OpenedPrinter> withDocument(HANDLE handle) {
    auto opened = openedPrinter(handle);
    if (!opened || opened->documentOpen) return opened;
    SetLastError(ERROR_SPL_NO_STARTDOC);
    return nullptr;
}

DWORD statusOf(const JobState& state) {
    DWORD status = state.written ? 0 : JOB_STATUS_SPOOLING;
    if (state.paused) status |= JOB_STATUS_PAUSED;
    switch (state.stage) {
        case JobStage::Waiting:
            return status;
        case JobStage::Printing:
            return status | JOB_STATUS_PRINTING;
        case JobStage::Failed:
            return status | JOB_STATUS_ERROR;
        case JobStage::Printed:
            return status | JOB_STATUS_PRINTED;
        case JobStage::Cancelled:
            return status | JOB_STATUS_DELETING;
    }
    return status;
}

/// The place in the printer's queue, from 1.
DWORD positionOf(const Job& job) {
    DWORD position = 0;
    for (const auto& one : jobsOf(job.ticket().printer)) {
        ++position;
        if (one.get() == &job) break;
    }
    return position;
}

void fill1(JOB_INFO_1W& record, const std::shared_ptr<Job>& job, AnswerTail& tail) {
    const JobTicket& ticket = job->ticket();
    const JobState state = job->state();
    record.JobId = ticket.id;
    record.pPrinterName = tail.text(ticket.printer);
    record.pMachineName = tail.text(ticket.machine);
    record.pUserName = tail.text(ticket.user);
    record.pDocument = tail.text(ticket.document);
    record.pDatatype = tail.text(ticket.datatype);
    record.pStatus = state.problem.empty() ? nullptr : tail.text(state.problem);
    record.Status = statusOf(state);
    record.Priority = 1;
    record.Position = positionOf(*job);
    record.TotalPages = state.pages;
    record.PagesPrinted = state.pagesPrinted;
    record.Submitted = ticket.submitted;
}

std::shared_ptr<Job> jobOf(const OpenedPrinter& opened, DWORD id) {
    auto job = findJob(id);
    return job && equalNoCase(job->ticket().printer, opened.printer) ? job : nullptr;
}

DWORD setJob(HANDLE handle, DWORD id, DWORD level, DWORD command) {
    const auto opened = openedPrinter(handle);
    if (!opened) return ERROR_INVALID_HANDLE;
    if (level != 0) return ERROR_INVALID_LEVEL;
    const auto job = jobOf(*opened, id);
    if (!job) return ERROR_INVALID_PARAMETER;
    if (!userAdministersPrinters() && !equalNoCase(job->ticket().user, nameFrom(GetUserNameW)))
        return ERROR_ACCESS_DENIED;
    return controlJob(id, command);
}

}  // namespace
}  // namespace platform::spooler

using namespace platform::spooler;

DWORD StartDocPrinterW(HANDLE printer, DWORD level, LPBYTE document) {
    if (!succeeded(startDocument(printer, level, document))) return 0;
    return openedPrinter(printer)->job->ticket().id;
}

BOOL StartPagePrinter(HANDLE printer) {
    const auto opened = withDocument(printer);
    if (opened && opened->use == PrinterName::Use::Queue) opened->job->countPage();
    return opened != nullptr;
}

BOOL EndPagePrinter(HANDLE printer) {
    const auto opened = withDocument(printer);
    if (opened && opened->use == PrinterName::Use::Port) opened->job->countPrintedPage();
    return opened != nullptr;
}

BOOL WritePrinter(HANDLE printer, LPVOID data, DWORD bytes, LPDWORD written) {
    if (written) *written = 0;
    const auto opened = withDocument(printer);
    if (!opened) return FALSE;
    if (!written || (!data && bytes != 0)) return succeeded(ERROR_INVALID_PARAMETER);
    const DWORD error = opened->use == PrinterName::Use::Port ? opened->job->output().write(data, bytes)
                                                              : opened->job->write(data, bytes);
    if (error == ERROR_SUCCESS) *written = bytes;
    return succeeded(error);
}

BOOL ReadPrinter(HANDLE printer, LPVOID buffer, DWORD bytes, LPDWORD read) {
    const auto opened = openedPrinter(printer);
    if (!opened) return FALSE;
    if (!read || (!buffer && bytes != 0)) return succeeded(ERROR_INVALID_PARAMETER);
    *read = 0;
    if (opened->use != PrinterName::Use::Job)
        return succeeded(ERROR_NOT_SUPPORTED);  // no printer talks back here
    std::size_t got = 0;
    const DWORD error = opened->job->read(opened->readAt, buffer, bytes, got);
    opened->readAt += got;
    *read = static_cast<DWORD>(got);
    return succeeded(error);
}

BOOL EndDocPrinter(HANDLE printer) {
    const auto opened = withDocument(printer);
    if (!opened) return FALSE;
    opened->documentOpen = false;
    if (opened->use == PrinterName::Use::Queue) {
        opened->job->endWriting();
        if (opened->job->cancelled()) return succeeded(ERROR_PRINT_CANCELLED);
    }
    return TRUE;
}

BOOL AbortPrinter(HANDLE printer) {
    const auto opened = withDocument(printer);
    if (!opened) return FALSE;
    opened->documentOpen = false;
    if (opened->use == PrinterName::Use::Port)
        opened->job->dropOutput();
    else
        controlJob(opened->job->ticket().id, JOB_CONTROL_CANCEL);
    return TRUE;
}

BOOL GetJobW(HANDLE printer, DWORD job, DWORD level, LPBYTE buffer, DWORD bytes, LPDWORD needed) {
    const auto opened = openedPrinter(printer);
    if (!opened) return FALSE;
    if (level != 1) return succeeded(ERROR_INVALID_LEVEL);
    const auto found = jobOf(*opened, job);
    if (!found) return succeeded(ERROR_INVALID_PARAMETER);
    return succeeded(answerRecords<JOB_INFO_1W>(std::vector{found}, buffer, bytes, needed, nullptr, fill1));
}

BOOL SetJobW(HANDLE printer, DWORD job, DWORD level, LPBYTE, DWORD command) {
    return succeeded(setJob(printer, job, level, command));
}
