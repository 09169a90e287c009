// Raw bytes go to the printer as they are.
#include <vector>

#include "form_feed_scanner.h"
#include "job_reader.h"
#include "print_jobs.h"

namespace {

enum class Outcome { Done, Cancelled, Failed };

class RawJob {
public:
    RawJob(ProcessorRecord& record, FormFeed formFeed)
        : record(record), scanner(formFeed), scans(formFeed != FormFeed::None) {}

    bool Start() {
        DOC_INFO_1W document = {textOrNull(record.documentName), textOrNull(record.outputFile),
                                textOrNull(record.datatype)};
        return StartDocPrinterW(record.printer.get(), 1, reinterpret_cast<LPBYTE>(&document)) != 0;
    }
    bool End() { return EndDocPrinter(record.printer.get()) != FALSE; }

    Outcome SendCopy(const WCHAR* jobName) {
        JobReader reader(jobName);
        if (!reader) return failure();
        for (;;) {
            const auto read = reader.Read(buffer);
            if (!record.MayContinue()) return Outcome::Cancelled;
            if (!read) return failure();
            if (*read == 0) break;
            const std::span piece(buffer.data(), *read);
            if (scans) scanner.Scan(piece);
            if (!write(piece)) return failure();
        }
        constexpr char kFormFeed[] = {12};
        return !scanner.NeedsFormFeed() || write(kFormFeed) ? Outcome::Done : failure();
    }

private:
    /// A cancelled job's calls fail before its record knows that it is cancelled.
    Outcome failure() const {
        return record.IsCancelled() || GetLastError() == ERROR_PRINT_CANCELLED ? Outcome::Cancelled
                                                                               : Outcome::Failed;
    }
    bool write(std::span<const char> bytes) {
        while (!bytes.empty()) {
            DWORD written = 0;
            if (!WritePrinter(record.printer.get(), const_cast<char*>(bytes.data()),
                              static_cast<DWORD>(bytes.size()), &written))
                return false;
            if (written == 0) {
                SetLastError(ERROR_WRITE_FAULT);
                return false;
            }
            bytes = bytes.subspan(written);
        }
        return true;
    }

    ProcessorRecord& record;
    // Lives as long as the job: a copy may end with what the copy before it ended with.
    FormFeedScanner scanner;
    const bool scans;
    std::vector<char> buffer = std::vector<char>(JobReader::kPiece);
};

}  // namespace

bool PrintRawJob(ProcessorRecord& record, const WCHAR* jobName, FormFeed formFeed) {
    constexpr DWORD kMostCopies = 0xFFFF;
    RawJob job(record, formFeed);
    if (record.copies == 0 || record.copies >= kMostCopies || !job.Start()) return false;
    Outcome outcome = Outcome::Done;
    for (DWORD copy = 0; copy < record.copies && outcome == Outcome::Done; ++copy)
        outcome = job.SendCopy(jobName);
    const DWORD error = GetLastError();
    const bool ended = job.End();
    if (outcome == Outcome::Failed) SetLastError(error);
    return outcome == Outcome::Cancelled || (outcome == Outcome::Done && ended);
}
