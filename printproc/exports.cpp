// What the spooler finds in the library.
#include <cstring>
#include <iterator>
#include <map>

#include "print_jobs.h"
#include "text.h"

namespace {

/// The jobs that are open. A handle from outside is looked up here and never followed.
class OpenJobs {
public:
    HANDLE add(std::shared_ptr<ProcessorRecord> record) {
        std::lock_guard guard(lock);
        const HANDLE handle = record.get();
        records.emplace(handle, std::move(record));
        return handle;
    }
    /// Null with the last error set for anything else than an open job.
    std::shared_ptr<ProcessorRecord> find(HANDLE handle) {
        std::lock_guard guard(lock);
        const auto found = records.find(handle);
        if (found != records.end()) return found->second;
        SetLastError(ERROR_INVALID_HANDLE);
        return nullptr;
    }
    void remove(HANDLE handle) {
        std::lock_guard guard(lock);
        records.erase(handle);
    }

private:
    std::mutex lock;
    std::map<HANDLE, std::shared_ptr<ProcessorRecord>> records;
};
OpenJobs openJobs;

BOOL failWith(DWORD error) {
    SetLastError(error);
    return FALSE;
}

constexpr DWORD textBytes(const Datatype& type) {
    return static_cast<DWORD>((type.name.size() + 1) * sizeof(WCHAR));
}

constexpr DWORD kListBytes = [] {
    DWORD bytes = 0;
    for (const Datatype& type : kDatatypes) bytes += sizeof(DATATYPES_INFO_1W) + textBytes(type);
    return bytes;
}();

bool laysOutPages(DWORD attributes) {
    constexpr DWORD kThroughServer = PRINTER_ATTRIBUTE_LOCAL | PRINTER_ATTRIBUTE_NETWORK;
    return (attributes & (PRINTER_ATTRIBUTE_DIRECT | PRINTER_ATTRIBUTE_RAW_ONLY)) == 0 &&
           (attributes & kThroughServer) != kThroughServer;
}

PRINTPROCESSOR_CAPS_1 capabilitiesOf(JobPath path, DWORD attributes) {
    constexpr DWORD kAnyNumber = 0xFFFFFFFF;
    constexpr DWORD kOnePage = 1;
    constexpr DWORD kPagesPerSide = 1 << 0 | 1 << 1 | 1 << 3 | 1 << 5 | 1 << 8 | 1 << 15;  // 1 2 4 6 9 16
    if (path != JobPath::Emf) return {1, kOnePage, NORMAL_PRINT, kAnyNumber};
    if (!laysOutPages(attributes)) return {1, kOnePage, NORMAL_PRINT, 1};
    return {1, kPagesPerSide, REVERSE_PRINT | BOOKLET_PRINT, kAnyNumber};
}

}  // namespace

PLATFORM_EXPORT BOOL DllMain(HINSTANCE, DWORD, LPVOID) {
    return TRUE;
}

PLATFORM_EXPORT BOOL EnumPrintProcessorDatatypesW(LPWSTR, LPWSTR, DWORD, LPBYTE buffer, DWORD bytes,
                                                  LPDWORD needed, LPDWORD returned) {
    if (!needed || !returned) return FALSE;
    *returned = 0;
    *needed = kListBytes;
    if (bytes < kListBytes) return failWith(ERROR_INSUFFICIENT_BUFFER);
    if (!buffer) return failWith(ERROR_INVALID_PARAMETER);
    BYTE* text = buffer + bytes;
    for (const Datatype& type : kDatatypes) {
        text -= textBytes(type);
        std::memcpy(text, type.name.data(), textBytes(type));
        const DATATYPES_INFO_1W entry = {reinterpret_cast<LPWSTR>(text)};
        std::memcpy(buffer + *returned * sizeof entry, &entry, sizeof entry);
        ++*returned;
    }
    return TRUE;
}

PLATFORM_EXPORT HANDLE OpenPrintProcessor(LPWSTR printerName, PRINTPROCESSOROPENDATA* data) {
    if (!data || textAt(data->pDatatype).empty()) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return nullptr;
    }
    auto record = openRecord(printerName, *data);
    return record ? openJobs.add(std::move(record)) : nullptr;
}

PLATFORM_EXPORT BOOL PrintDocumentOnPrintProcessor(HANDLE job, LPWSTR jobName) {
    const auto record = openJobs.find(job);
    if (!record) return FALSE;
    switch (*kDatatypes[record->datatypeIndex].path) {
        case JobPath::Raw:
            return PrintRawJob(*record, jobName, static_cast<FormFeed>(record->datatypeIndex));
        case JobPath::Emf:
            return PrintEmfJob(*record, jobName);
        case JobPath::Text:
            return PrintTextJob(*record, jobName);
    }
    return FALSE;
}

PLATFORM_EXPORT BOOL ControlPrintProcessor(HANDLE job, DWORD command) {
    const auto record = openJobs.find(job);
    return record && record->Control(command);
}

PLATFORM_EXPORT BOOL ClosePrintProcessor(HANDLE job) {
    if (!openJobs.find(job)) return FALSE;
    openJobs.remove(job);
    return TRUE;
}

PLATFORM_EXPORT DWORD GetPrintProcessorCapabilities(LPWSTR datatype, DWORD attributes, LPBYTE buffer,
                                                    DWORD bytes, LPDWORD needed) {
    if (!datatype || !buffer || !needed) return ERROR_INVALID_PARAMETER;
    *needed = sizeof(PRINTPROCESSOR_CAPS_1);
    if (bytes < *needed) return ERROR_MORE_DATA;
    const auto index = datatypeIndexOf(datatype);
    if (!index) return ERROR_INVALID_DATATYPE;
    const PRINTPROCESSOR_CAPS_1 answer = capabilitiesOf(*kDatatypes[*index].path, attributes);
    std::memcpy(buffer, &answer, sizeof answer);
    return ERROR_SUCCESS;
}
