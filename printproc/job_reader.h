// The bytes of a job, as the application wrote them.
#pragma once

#include <optional>
#include <span>

#include "owned.h"

/// Reads from the first byte on; waits for what is still being written.
class JobReader {
public:
    static constexpr std::size_t kPiece = 65536;

    explicit JobReader(const WCHAR* jobName) : job(jobName, 0) {}
    explicit operator bool() const { return static_cast<bool>(job); }

    /// How many bytes came, 0 at the end; nothing when they can't be read.
    std::optional<DWORD> Read(std::span<char> room) {
        DWORD read = 0;
        if (!ReadPrinter(job.get(), room.data(), static_cast<DWORD>(room.size()), &read)) return {};
        return read;
    }

    HANDLE Handle() const { return job.get(); }

private:
    Printer job;
};
