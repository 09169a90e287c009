// Documents and jobs as callers see them.
#include <winbase.h>

#include "kernel/text.h"
#include "kernel/users.h"
#include "spooler/answer.h"
#include "spooler/jobs.h"
#include "spooler/opened_printer.h"

namespace platform::spooler {
namespace {

std::u16string computerName() {
    WCHAR buffer[MAX_COMPUTERNAME_LENGTH + 1] = {};
    DWORD characters = MAX_COMPUTERNAME_LENGTH + 1;
    return GetComputerNameW(buffer, &characters) ? buffer : u"";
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
    ticket.user = currentUser().name;
    ticket.machine = computerName();
    ticket.devmode = opened.devmode.empty() ? printer->devmode : opened.devmode;
    GetSystemTime(&ticket.submitted);
    return startJob(std::move(ticket), opened.job);
}

DWORD startDocument(HANDLE handle, DWORD level, const void* information, DWORD& job) {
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
    if (error != ERROR_SUCCESS) return error;
    opened->documentOpen = true;
    job = opened->job->ticket().id;
    return ERROR_SUCCESS;
}

/// Does the work with the handle when a document was started through it.
template <class Work>
BOOL withDocument(HANDLE handle, Work work) {
    return answer([&]() -> DWORD {
        const auto opened = openedPrinter(handle);
        if (!opened) return ERROR_INVALID_HANDLE;
        return opened->documentOpen ? work(*opened) : ERROR_SPL_NO_STARTDOC;
    });
}

DWORD writeDocument(OpenedPrinter& opened, const void* data, DWORD bytes, LPDWORD written) {
    if (!written || (!data && bytes != 0)) return ERROR_INVALID_PARAMETER;
    const DWORD error = opened.use == PrinterName::Use::Port ? opened.job->output().write(data, bytes)
                                                             : opened.job->write(data, bytes);
    if (error == ERROR_SUCCESS) *written = bytes;
    return error;
}

DWORD readDocument(HANDLE handle, void* buffer, DWORD bytes, LPDWORD read) {
    const auto opened = openedPrinter(handle);
    if (!opened) return ERROR_INVALID_HANDLE;
    if (!read || (!buffer && bytes != 0)) return ERROR_INVALID_PARAMETER;
    if (opened->use != PrinterName::Use::Job) return ERROR_NOT_SUPPORTED;  // no printer talks back here
    std::size_t got = 0;
    const DWORD error = opened->job->read(opened->readAt, buffer, bytes, got);
    opened->readAt += got;
    *read = static_cast<DWORD>(got);
    return error;
}

DWORD endDocument(OpenedPrinter& opened) {
    opened.documentOpen = false;
    if (opened.use == PrinterName::Use::Port) return ERROR_SUCCESS;
    opened.job->endWriting();
    return opened.job->cancelled() ? ERROR_PRINT_CANCELLED : ERROR_SUCCESS;
}

DWORD abortDocument(OpenedPrinter& opened) {
    opened.documentOpen = false;
    if (opened.use == PrinterName::Use::Port)
        opened.job->dropOutput();
    else
        controlJob(opened.job->ticket().id, JOB_CONTROL_CANCEL);
    return ERROR_SUCCESS;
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

DWORD getJob(HANDLE handle, DWORD id, DWORD level, LPBYTE buffer, DWORD bytes, LPDWORD needed) {
    const auto opened = openedPrinter(handle);
    if (!opened) return ERROR_INVALID_HANDLE;
    if (level != 1) return ERROR_INVALID_LEVEL;
    const auto job = jobOf(*opened, id);
    if (!job) return ERROR_INVALID_PARAMETER;
    return answerRecords<JOB_INFO_1W>(std::vector{job}, buffer, bytes, needed, nullptr, fill1);
}

DWORD setJob(HANDLE handle, DWORD id, DWORD level, DWORD command) {
    const auto opened = openedPrinter(handle);
    if (!opened) return ERROR_INVALID_HANDLE;
    if (level != 0) return ERROR_INVALID_LEVEL;
    const auto job = jobOf(*opened, id);
    if (!job) return ERROR_INVALID_PARAMETER;
    if (!userAdministersPrinters() && !equalNoCase(job->ticket().user, currentUser().name))
        return ERROR_ACCESS_DENIED;
    return controlJob(id, command);
}

}  // namespace
}  // namespace platform::spooler

using namespace platform::spooler;

DWORD StartDocPrinterW(HANDLE printer, DWORD level, LPBYTE document) {
    DWORD job = 0;
    answer([&] { return startDocument(printer, level, document, job); });
    return job;
}

BOOL StartPagePrinter(HANDLE printer) {
    return withDocument(printer, [](OpenedPrinter& opened) {
        if (opened.use == PrinterName::Use::Queue) opened.job->countPage();
        return ERROR_SUCCESS;
    });
}

BOOL EndPagePrinter(HANDLE printer) {
    return withDocument(printer, [](OpenedPrinter& opened) {
        if (opened.use == PrinterName::Use::Port) opened.job->countPrintedPage();
        return ERROR_SUCCESS;
    });
}

BOOL WritePrinter(HANDLE printer, LPVOID data, DWORD bytes, LPDWORD written) {
    if (written) *written = 0;
    return withDocument(printer,
                        [&](OpenedPrinter& opened) { return writeDocument(opened, data, bytes, written); });
}

BOOL ReadPrinter(HANDLE printer, LPVOID buffer, DWORD bytes, LPDWORD read) {
    if (read) *read = 0;
    return answer([&] { return readDocument(printer, buffer, bytes, read); });
}

BOOL EndDocPrinter(HANDLE printer) {
    return withDocument(printer, endDocument);
}

BOOL AbortPrinter(HANDLE printer) {
    return withDocument(printer, abortDocument);
}

BOOL GetJobW(HANDLE printer, DWORD job, DWORD level, LPBYTE buffer, DWORD bytes, LPDWORD needed) {
    return answer([&] { return getJob(printer, job, level, buffer, bytes, needed); });
}

BOOL SetJobW(HANDLE printer, DWORD job, DWORD level, LPBYTE, DWORD command) {
    return answer([&] { return setJob(printer, job, level, command); });
}
