/*
 * Finds the print processor for a printer's job and runs the job through it. loadProcessor answers
 * either the built-in processor or one whose library it loads and whose entry points it looks up
 * by name; processorFor adds the check of the datatype. Both kinds hand out a ProcessorJob, whose
 * print does the work on one thread while control may pause or cancel it from another. The
 * built-in job shares its state between the two through atomics, whereas a loaded job passes both
 * calls on to the library. A loaded processor must outlive the jobs it opened.
 */
#include "spooler/print_processor.h"

#include <algorithm>
#include <atomic>
#include <cstring>

#include "kernel/text.h"
#include "spooler/answer.h"
#include "spooler/jobs.h"
#include "spooler/opened_printer.h"
#include "spooler/printers.h"
#include "spooler/rendering/plain_pages.h"
#include "spooler/rendering/spooled_pages.h"

namespace platform::spooler {
namespace {

/// The built-in one: bytes go to the port as they are, and each page on a side of its own.
class PlainJob : public ProcessorJob {
public:
    // The port and the devmode are copied, so the job doesn't lean on the caller's structure after
    // open. The datatype is looked at just here: kSpooledPages, in whatever case, goes page by
    // page, and any other goes out as bytes.
    PlainJob(std::u16string port, const PRINTPROCESSOROPENDATA& data)
        : job_(findJob(data.JobId)),
          port_(std::move(port)),
          devmode_(copyDevmode(data.pDevMode)),
          ofPages_(equalNoCase(viewOf(data.pDatatype), kSpooledPages)) {}

    bool print(const std::u16string& name) override {
        if (!ofPages_) return printBytes();
        // Without a devmode the page printer gets null rather than a pointer into an empty vector.
        auto* const devmode = devmode_.empty() ? nullptr : reinterpret_cast<DEVMODEW*>(devmode_.data());
        return printPlainPages(port_, devmode, name, [this] { return mayGoOn(); });
    }
    // Cancelling is final: cancelled_ is set before paused_ is cleared, so a printing thread that
    // wakes up finds the job cancelled, and a later pause no longer takes hold. Commands other
    // than pause let a paused job go on.
    void control(DWORD command) override {
        if (command == JOB_CONTROL_CANCEL) cancelled_ = true;
        paused_ = command == JOB_CONTROL_PAUSE && !cancelled_;
        paused_.notify_all();
    }

private:
    /// Waits while the job is paused.
    bool mayGoOn() const {
        // Returns at once when paused_ is false; otherwise it sleeps until control stores false
        // and notifies.
        paused_.wait(true);
        return !cancelled_;
    }
    // Copies the job to its output in pieces of at most 65536 bytes and asks mayGoOn before each,
    // so a pause or cancel takes effect between two pieces. A job of 70000 bytes may come as 65536
    // and 4464, then a read of 0 ends it with success. An empty job succeeds without a write.
    bool printBytes() {
        std::vector<BYTE> piece(65536);
        JobOutput& output = job_->output();
        for (std::uint64_t at = 0;;) {
            std::size_t read = 0;
            if (!mayGoOn() || job_->read(at, piece.data(), piece.size(), read) != ERROR_SUCCESS) return false;
            if (read == 0) return true;
            at += read;
            if (output.write(piece.data(), read) != ERROR_SUCCESS) {
                // A failed write is reported on the job; cancelling and failed reads just return
                // false.
                job_->report(u"The output file can't be written.");
                return false;
            }
        }
    }

    const std::shared_ptr<Job> job_;
    const std::u16string port_;
    std::vector<BYTE> devmode_;
    const bool ofPages_;
    std::atomic<bool> paused_ = false;
    std::atomic<bool> cancelled_ = false;
};

class PlainProcessor : public PrintProcessor {
public:
    std::vector<std::u16string> datatypes() override { return {u"RAW", kSpooledPages}; }
    // Unlike a loaded processor, this one doesn't refuse a job: it has no null to answer.
    std::unique_ptr<ProcessorJob> open(const std::u16string& port, PRINTPROCESSOROPENDATA& data) override {
        return std::make_unique<PlainJob>(port, data);
    }
};

/// What a print processor's library offers, under these names.
struct Entries {
    BOOL(*datatypes)
    (LPWSTR server, LPWSTR processor, DWORD level, LPBYTE buffer, DWORD bytes, LPDWORD needed,
     LPDWORD returned);
    HANDLE (*open)(LPWSTR printer, PRINTPROCESSOROPENDATA* data);
    BOOL (*print)(HANDLE job, LPWSTR document);
    BOOL (*control)(HANDLE job, DWORD command);
    BOOL (*close)(HANDLE job);
    // Answers an error code, where its neighbours answer a BOOL, and may be null.
    DWORD (*capabilities)(LPWSTR datatype, DWORD attributes, LPBYTE buffer, DWORD bytes, LPDWORD needed);
};

// Owns the handle that the library's open returned and closes it at the end. The entry points are
// borrowed from the LoadedProcessor, whose destructor unloads the library, so the job has to be
// destroyed first.
class LoadedJob : public ProcessorJob {
public:
    LoadedJob(const Entries& entries, HANDLE job) : entries_(entries), job_(job) {}
    ~LoadedJob() override { entries_.close(job_); }
    bool print(const std::u16string& jobName) override {
        // The entry point takes a writable string, so it gets a copy.
        std::u16string name = jobName;
        return entries_.print(job_, name.data()) != FALSE;
    }
    void control(DWORD command) override { entries_.control(job_, command); }

private:
    const Entries& entries_;
    const HANDLE job_;
};

// Owns the loaded library from construction on and frees it even when entry points are missing.
// Ask complete() before anything else, since the other methods call through the pointers without a
// test, except for capabilities.
class LoadedProcessor : public PrintProcessor {
public:
    LoadedProcessor(std::u16string_view name, HMODULE library) : name_(name), library_(library) {
        // The chain stops at the first name that isn't found; the pointers behind it stay null.
        complete_ = find(entries_.datatypes, "EnumPrintProcessorDatatypesW") &&
                    find(entries_.open, "OpenPrintProcessor") &&
                    find(entries_.print, "PrintDocumentOnPrintProcessor") &&
                    find(entries_.control, "ControlPrintProcessor") &&
                    find(entries_.close, "ClosePrintProcessor");
        find(entries_.capabilities, "GetPrintProcessorCapabilities");  // older ones lack it
    }
    ~LoadedProcessor() override { FreeLibrary(library_); }
    bool complete() const { return complete_; }

    std::vector<std::u16string> datatypes() override {
        // The first call, without a buffer, asks for the size; the second fetches the records. The
        // vector holds records rather than bytes to be aligned for them, and the one added covers
        // a remainder: with records of 8 bytes, 43 bytes needed give 43 / 8 + 1 = 6 records, or 48
        // bytes. It also keeps the buffer from being empty when needed stays 0.
        DWORD needed = 0, returned = 0;
        entries_.datatypes(nullptr, name_.data(), 1, nullptr, 0, &needed, &returned);
        std::vector<DATATYPES_INFO_1W> buffer(needed / sizeof(DATATYPES_INFO_1W) + 1);
        const DWORD room = static_cast<DWORD>(buffer.size() * sizeof buffer[0]);
        if (!entries_.datatypes(nullptr, name_.data(), 1, reinterpret_cast<LPBYTE>(buffer.data()), room,
                                &needed, &returned))
            return {};
        std::vector<std::u16string> names;
        // The count comes from the library, so it is capped at what the buffer holds. The names
        // are copied because pName may point into the buffer, which goes away on return.
        for (DWORD i = 0; i < std::min<std::size_t>(returned, buffer.size()); ++i)
            names.emplace_back(viewOf(buffer[i].pName));
        return names;
    }
    std::unique_ptr<ProcessorJob> open(const std::u16string& portName,
                                       PRINTPROCESSOROPENDATA& data) override {
        std::u16string name = portName;
        const HANDLE job = entries_.open(name.data(), &data);
        return job ? std::make_unique<LoadedJob>(entries_, job) : nullptr;
    }
    std::vector<BYTE> capabilities(std::u16string_view datatype, DWORD attributes) override {
        if (!entries_.capabilities) return {};
        std::u16string name(datatype);
        // There is room for exactly one record of level 1; a library that reports an error, for
        // want of room or otherwise, counts as one that doesn't say.
        std::vector<BYTE> record(sizeof(PRINTPROCESSOR_CAPS_1));
        DWORD needed = 0;
        const DWORD room = static_cast<DWORD>(record.size());
        const DWORD error = entries_.capabilities(name.data(), attributes, record.data(), room, &needed);
        return error == ERROR_SUCCESS ? record : std::vector<BYTE>();
    }

private:
    // The type comes from the field, and the cast accepts any signature, so a field in Entries has
    // to match what the library exports under that name.
    template <class Function>
    bool find(Function& entry, const char* name) {
        entry = reinterpret_cast<Function>(reinterpret_cast<void (*)()>(GetProcAddress(library_, name)));
        return entry != nullptr;
    }
    std::u16string name_;
    const HMODULE library_;
    Entries entries_{};
    bool complete_ = false;
};

}  // namespace

// Asks for the datatypes anew on each call, which for a loaded processor means two calls into its
// library.
bool PrintProcessor::prints(std::u16string_view datatype) {
    const auto known = datatypes();
    return std::any_of(known.begin(), known.end(),
                       [&](const auto& one) { return equalNoCase(one, datatype); });
}

std::shared_ptr<PrintProcessor> loadProcessor(std::u16string_view name) {
    if (equalNoCase(name, kPlainProcessor)) return std::make_shared<PlainProcessor>();
    const auto file = processorFile(name);
    const HMODULE library =
        file ? LoadLibraryW((std::u16string(kProcessorFolder) + u'\\' + *file).c_str()) : nullptr;
    if (library) {
        auto processor = std::make_shared<LoadedProcessor>(name, library);
        // An incomplete processor is destroyed at the end of this block, which unloads its
        // library. The error is set after that, so unloading can't overwrite it.
        if (processor->complete()) return processor;
    }
    SetLastError(ERROR_UNKNOWN_PRINTPROCESSOR);
    return nullptr;
}

std::shared_ptr<PrintProcessor> processorFor(std::u16string_view name, std::u16string_view datatype) {
    auto processor = loadProcessor(name);
    // A null processor is passed on with the error that loadProcessor set. The printer's own
    // processor comes first even for RAW; the built-in one steps in when the own one is there but
    // doesn't list RAW.
    if (!processor || processor->prints(datatype)) return processor;
    if (equalNoCase(datatype, u"RAW")) return std::make_shared<PlainProcessor>();
    SetLastError(ERROR_INVALID_DATATYPE);
    return nullptr;
}

}  // namespace platform::spooler

// The server name is ignored. For a loaded processor, datatypes() calls the library's own function
// of this same name, found through its module handle.
BOOL EnumPrintProcessorDatatypesW(LPWSTR, LPWSTR processor, DWORD level, LPBYTE buffer, DWORD bytes,
                                  LPDWORD needed, LPDWORD returned) {
    using namespace platform;
    return spooler::answer([&]() -> DWORD {
        if (level != 1) return ERROR_INVALID_LEVEL;
        if (!returned) return ERROR_INVALID_PARAMETER;
        const auto found = spooler::loadProcessor(viewOf(processor));
        // Read at once, before another call can change the last error.
        if (!found) return GetLastError();
        const auto fill = [](DATATYPES_INFO_1W& record, const std::u16string& name,
                             spooler::AnswerTail& tail) { record.pName = tail.text(name); };
        return spooler::answerRecords<DATATYPES_INFO_1W>(found->datatypes(), buffer, bytes, needed, returned,
                                                         fill);
    });
}
