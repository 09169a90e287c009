/*
 * Keeps a document's bytes in a file to which one writer appends while readers follow. write()
 * raises size_ only after the bytes are in the file; read() waits on changed_ until its offset
 * lies below size_, the document is complete or the job is cancelled. lock_ guards size_, the
 * state and the output pointer, and is released while document bytes are moved. The output is made
 * on first request, and after dropOutput() the next request makes a new one.
 */
#include "spooler/jobs.h"

#include <winbase.h>
#include <winerror.h>

#include <fcntl.h>
#include <unistd.h>
#include <system_error>

#include "kernel/machine.h"

namespace platform::spooler {

Job::Job(JobTicket ticket) : ticket_(std::move(ticket)) {
    const std::filesystem::path folder = hostPath(u"C:\\WINDOWS\\system32\\spool\\PRINTERS");
    // Throws filesystem_error, which is a system_error like the one below, so startJob needs only
    // one catch.
    std::filesystem::create_directories(folder);
    std::string pattern = (folder / "job-XXXXXX").string();
    file_ = ::mkostemp(pattern.data(), O_CLOEXEC);
    if (file_ < 0) throw std::system_error(errno, std::generic_category(), pattern);
    // Nameless from now on: whatever ends the job or the process frees the space.
    ::unlink(pattern.c_str());
}

Job::~Job() {
    ::close(file_);
}

JobState Job::state() const {
    std::lock_guard guard(lock_);
    return state_;
}

// `change` runs with lock_ held, so it must not call state(), cancelled() or anything else that
// locks this job.
void Job::change(const std::function<void(JobState&)>& change) {
    std::lock_guard guard(lock_);
    if (state_.stage != JobStage::Cancelled) change(state_);
    changed_.notify_all();
}

DWORD Job::write(const void* data, std::size_t bytes) {
    std::unique_lock guard(lock_);
    if (state_.stage == JobStage::Cancelled) return ERROR_PRINT_CANCELLED;
    const char* next = static_cast<const char*>(data);
    while (bytes != 0) {
        const std::uint64_t at = size_;
        guard.unlock();  // readers go on meanwhile; only one writes
        const ssize_t written = ::pwrite(file_, next, bytes, static_cast<off_t>(at));
        // Saved at once, for taking the lock may change errno.
        const int error = errno;
        guard.lock();
        if (written < 0 && error == EINTR) continue;
        if (written <= 0) {
            state_.problem = whyNotWritten(error);
            return error == ENOSPC ? ERROR_DISK_FULL : ERROR_WRITE_FAULT;
        }
        size_ += static_cast<std::uint64_t>(written);
        next += written;
        bytes -= static_cast<std::size_t>(written);
        changed_.notify_all();
    }
    return ERROR_SUCCESS;
}

DWORD Job::read(std::uint64_t at, void* buffer, std::size_t bytes, std::size_t& read) const {
    read = 0;
    std::unique_lock guard(lock_);
    changed_.wait(guard, [&] { return size_ > at || state_.written || state_.stage == JobStage::Cancelled; });
    if (state_.stage == JobStage::Cancelled) return ERROR_PRINT_CANCELLED;
    // With size_ at 100, 50 bytes asked for at 80 give 20, and at 100 a complete document gives 0.
    // Testing at < size_ first keeps the unsigned difference from wrapping.
    const std::size_t wanted =
        at < size_ ? static_cast<std::size_t>(std::min<std::uint64_t>(bytes, size_ - at)) : 0;
    guard.unlock();
    while (read < wanted) {
        const ssize_t got =
            ::pread(file_, static_cast<char*>(buffer) + read, wanted - read, static_cast<off_t>(at + read));
        if (got < 0 && errno == EINTR) continue;
        if (got <= 0) return ERROR_READ_FAULT;
        read += static_cast<std::size_t>(got);
    }
    return ERROR_SUCCESS;
}

void Job::countPage() {
    change([](JobState& state) { ++state.pages; });
}

void Job::countPrintedPage() {
    change([](JobState& state) { ++state.pagesPrinted; });
}

void Job::report(std::u16string problem) {
    change([&](JobState& state) { state.problem = std::move(problem); });
}

JobOutput& Job::output(std::string_view extension) {
    std::lock_guard guard(lock_);
    if (!output_) output_ = std::make_unique<JobOutput>(ticket_.outputFile, ticket_.port, extension);
    return *output_;
}

void Job::dropOutput() {
    std::lock_guard guard(lock_);
    // Read before reset(), which destroys the output and with it the partial file.
    if (output_ && !output_->problem().empty()) state_.problem = output_->problem();
    output_.reset();
}

}  // namespace platform::spooler
