/*
 * Collects what a job prints in a numbered file in the temp folder and renames it once complete()
 * is called, so whoever opens the final name finds the whole file or the previous one. A failure
 * stays in error_: later writes then add nothing, and complete() refuses. An output destroyed
 * without a successful complete() removes its partial file.
 */
#include "spooler/job_output.h"

#include <winerror.h>

#include <fcntl.h>
#include <unistd.h>
#include <atomic>
#include <system_error>

#include "kernel/machine.h"
#include "kernel/temp_folder.h"
#include "kernel/text.h"
#include "spooler/printers.h"

namespace fs = std::filesystem;

namespace platform::spooler {
namespace {

// "LPT1:" with the extension "prn" becomes LPT1.prn in the PORTS folder. A port longer than two
// characters with a slash or backslash in it is taken as a path, and the extension is ignored.
fs::path portFile(std::u16string_view port, std::string_view extension) {
    if (port.size() > 2 && port.find_first_of(u"\\/") != port.npos) return hostPath(port);
    std::u16string name(port.substr(0, port.find(u':')));
    if (!isPlainFileName(name)) name = u"port";
    return hostPath(u"C:\\WINDOWS\\system32\\spool\\PORTS\\" + name + u'.' + toUtf16(extension));
}

}  // namespace

JobOutput::JobOutput(std::u16string_view outputFile, std::u16string_view port, std::string_view extension)
    : final_(outputFile.empty() ? portFile(port, extension) : hostPath(outputFile)) {
    std::error_code ignored;
    fs::create_directories(final_.parent_path(), ignored);
    static std::atomic<unsigned> count = 0;
    partial_ = hostPath(tempFolder()) / ("output-" + std::to_string(++count));
    partial_ += final_.extension();
    file_ = ::open(partial_.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666);
    if (file_ < 0) fail(errno);
}

JobOutput::~JobOutput() {
    if (file_ >= 0) ::close(file_);
    std::error_code ignored;
    if (!partial_.empty()) fs::remove(partial_, ignored);
}

DWORD JobOutput::write(const void* data, std::size_t bytes) {
    return writeTo(file_, data, bytes);
}

DWORD JobOutput::writeFile(const fs::path& path, const void* data, std::size_t bytes) {
    const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666);
    if (file < 0) return fail(errno);
    // Shares error_ with the main output: after an earlier failure the new file stays empty and
    // that failure is answered again.
    writeTo(file, data, bytes);
    ::close(file);
    return error_;
}

DWORD JobOutput::writeTo(int file, const void* data, std::size_t bytes) {
    const char* next = static_cast<const char*>(data);
    while (error_ == ERROR_SUCCESS && bytes != 0) {
        const ssize_t written = ::write(file, next, bytes);
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return fail(errno);
        next += written;
        bytes -= static_cast<std::size_t>(written);
    }
    return error_;
}

DWORD JobOutput::complete() {
    if (error_ != ERROR_SUCCESS) return error_;
    std::error_code error;
    // Moves whatever now lies under the partial name, so a writer may have replaced the file
    // there. Clearing partial_ afterwards tells the destructor that nothing is left to remove.
    fs::rename(partial_, final_, error);
    if (error) return fail(error.value());
    partial_.clear();
    return ERROR_SUCCESS;
}

DWORD JobOutput::fail(int hostError) {
    problem_ = whyNotWritten(hostError);
    return error_ = hostError == ENOSPC ? ERROR_DISK_FULL : ERROR_WRITE_FAULT;
}

std::u16string whyNotWritten(int hostError) {
    return u"The disk of " + toUtf16(machineFolder().string()) + u" doesn't take the document: " +
           toUtf16(std::generic_category().message(hostError));
}

}  // namespace platform::spooler
