// The file that receives what a job prints. It appears under its name when the job is done, never half.
#pragma once

#include <windef.h>

#include <filesystem>
#include <string>
#include <string_view>

namespace platform::spooler {

class JobOutput {
public:
    /// `outputFile` may be empty, then the port decides: one that names a file is that file, any other port
    /// keeps what it received last in the spool folder.
    JobOutput(std::u16string_view outputFile, std::u16string_view port, std::string_view extension);
    ~JobOutput();
    JobOutput(const JobOutput&) = delete;
    JobOutput& operator=(const JobOutput&) = delete;

    /// Answers a system error code.
    DWORD write(const void* data, std::size_t bytes);
    /// A file of its own, for jobs that print several.
    DWORD writeFile(const std::filesystem::path& file, const void* data, std::size_t bytes);
    /// For writers that want a file: it exists, and may be replaced until the job is done. It goes with the
    /// process.
    const std::filesystem::path& partialFile() const { return partial_; }
    const std::filesystem::path& finalFile() const { return final_; }
    DWORD complete();
    /// Why writing failed, for people.
    const std::u16string& problem() const { return problem_; }

private:
    DWORD writeTo(int file, const void* data, std::size_t bytes);
    DWORD fail(int hostError);

    std::filesystem::path final_;
    std::filesystem::path partial_;
    int file_ = -1;
    DWORD error_ = 0;
    std::u16string problem_;
};

/// What an error of the host means for a document on its way.
std::u16string whyNotWritten(int hostError);

}  // namespace platform::spooler
