// A lock between programs. It goes with the process, however that ends.
#pragma once

#include <chrono>
#include <filesystem>

namespace platform {

class FileLock {
public:
    /// Where the file can't be made or locked, nobody else is kept out.
    explicit FileLock(const std::filesystem::path& file);
    ~FileLock();
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;

    /// False when another program keeps it for longer.
    bool take(std::chrono::milliseconds patience = std::chrono::hours(24));
    bool tryTake();
    void giveBack();

private:
    int file_;
};

}  // namespace platform
