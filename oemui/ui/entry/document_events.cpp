/*
 * Names the document events to be reported, and at the start of a document shows up to two dialogs
 * that live in a separate library. An escape to the rendering side comes first, since the record
 * it fills decides what is shown; only then is the library loaded and the job looked up. The job
 * storage dialog comes before the one for manual duplex. Each gets a block of fixed text fields,
 * filled here from the record, the job and the printer.
 */
#include "entry/document_events.h"

#include <winddiui.h>
#include <cstring>

#include "component_files.h"
#include "components/resource_files.h"
#include "escape_blocks.h"
#include "job_text.h"
#include "settings/stored_jobs.h"
#include "settings/user_store.h"
#include "spooler_query.h"
#include "text.h"

void fillEventFilter(void* output, ULONG bytes) {
    constexpr DWORD kEvents[] = {DOCUMENTEVENT_STARTDOCPOST, DOCUMENTEVENT_STARTDOC,
                                 DOCUMENTEVENT_CREATEDCPRE,  DOCUMENTEVENT_CREATEDCPOST,
                                 DOCUMENTEVENT_RESETDCPRE,   DOCUMENTEVENT_RESETDCPOST,
                                 DOCUMENTEVENT_STARTPAGE,    DOCUMENTEVENT_ENDPAGE};
    constexpr ULONG kHead = offsetof(DOCEVENT_FILTER, aDocEventCall);
    if (!output || bytes < kHead) return;
    auto& filter = *static_cast<DOCEVENT_FILTER*>(output);
    // The room is bounded twice: by the count that the caller states and by the bytes behind the
    // head. If 3 entries fit, 3 are written and returned, while 8 are still reported as needed.
    const ULONG room = std::min<ULONG>(filter.cElementsAllocated, (bytes - kHead) / sizeof(DWORD));
    filter.cElementsNeeded = std::size(kEvents);
    filter.cElementsReturned = std::min<ULONG>(room, std::size(kEvents));
    std::memcpy(static_cast<BYTE*>(output) + kHead, kEvents, filter.cElementsReturned * sizeof(DWORD));
}

namespace {
std::u16string pathOrName(HANDLE printer, Component component) {
    return componentPath(printer, component).value_or(componentName(printer, component));
}

JobTextEncoding encodingOf(const JobRecord& record) {
    switch (record.jobNameEncoding) {
        case 1:
            return JobTextEncoding::Utf8;
        case 3:
            return JobTextEncoding::EightBit;
        default:
            return JobTextEncoding::SevenBit;
    }
}

JobStorageBlock describeStoredJob(HANDLE printer, const JobRecord& record, const JOB_INFO_1W* job) {
    JobStorageBlock block{};
    // Without job information the record's user name is taken whatever its flag says. The job name
    // has no such fallback: with its flag off and no job it stays empty.
    const bool ownUser = record.useUserName == 1 || !job;
    copyText(block.userName, ownUser ? textIn(record.userName) : textAt(job->pUserName));
    if (record.useJobName == 1) {
        copyText(block.jobName, textIn(record.jobName));
    } else if (job) {
        std::u16string name(textAt(job->pDocument));
        sanitizeJobText(name, encodingOf(record));
        copyText(block.jobName, name);
    }
    if (const auto information = printerInfo<PRINTER_INFO_2W>(printer)) {
        copyText(block.texts[0], textAt(information->pPrinterName));
        copyText(block.texts[1], textAt(information->pPortName));
        copyText(block.texts[2], textAt(information->pLocation));
    }
    copyText(block.settingsKey, restrictedUserGuid(printer).value_or(std::u16string()));
    // Both flags must be 1. With 1 and 0, both come out as off.
    const bool numbered = record.numbersJobs[0] == 1 && record.numbersJobs[1] == 1;
    block.numbersJobs[0] = block.numbersJobs[1] = numbered;
    copyText(block.textLibrary, pathOrName(printer, Component::Texts));
    copyText(block.helpFile, helpFilePath(printer, HelpFile::PopUps).value_or(std::u16string()));
    return block;
}

// The block is a copy, so the paths filled in here don't touch the caller's record. Without a help
// file it keeps the one that came with the record.
void showManualDuplex(HANDLE printer, ManualDuplexBlock block, HMODULE library) {
    const auto show = reinterpret_cast<ManualDuplexDialogProc>(GetProcAddress(library, kManualDuplexDialog));
    if (!show) return;
    copyText(block.textLibrary, pathOrName(printer, Component::Texts));
    if (const auto help = helpFilePath(printer, HelpFile::PopUps)) copyText(block.helpFile, *help);
    copyText(block.secondTextLibrary, pathOrName(printer, Component::StatusResources));
    block.printer = static_cast<std::uint32_t>(reinterpret_cast<std::uintptr_t>(printer));
    show(block, FALSE, library);
}

bool isCancelled(const JOB_INFO_1W* job) {
    // A job that couldn't be looked up counts as not cancelled, so the paper dialog still comes.
    return job && (job->Status & JOB_STATUS_DELETING);
}
}  // namespace

void showStartDocDialogs(HANDLE printer, IPrintCoreHelper* core, HDC context, const void* input,
                         ULONG inputBytes) {
    JobRecord record{};
    // Without an answer the record stays empty and nothing is shown.
    ExtEscape(context, escape::kJobRecord, 0, nullptr, sizeof record, reinterpret_cast<char*>(&record));
    // The user's wish is only asked for when the record wants the dialog; no answer counts as yes.
    const bool storesJob = record.showJobStorage == 1 && wantsJobStorageDialog(printer).value_or(true);
    const bool turnsPaper = record.manualDuplex.show == 1;
    if (!printer || (!storesJob && !turnsPaper)) return;

    // Not freed: a dialog that doesn't hold printing up lives on in it.
    const HMODULE library = LoadLibraryW(pathOrName(printer, Component::EventDialogs).c_str());
    if (!library) return;
    refreshResourceFile(printer, core);  // the person may never have opened a sheet
    DWORD id = 0;
    // The input begins with the job's number. If it is missing or too short, the number stays 0,
    // no job is looked up and the storage dialog gets its names from the record alone.
    if (input && inputBytes >= sizeof id) std::memcpy(&id, input, sizeof id);
    const auto job = id ? jobInfo(printer, id) : nullptr;
    if (storesJob)
        if (const auto show =
                reinterpret_cast<JobStorageDialogProc>(GetProcAddress(library, kJobStorageDialog)))
            show(describeStoredJob(printer, record, job.get()));
    if (turnsPaper && !isCancelled(job.get())) showManualDuplex(printer, record.manualDuplex, library);
}
