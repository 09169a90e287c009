// A lock between programs. It goes with the process, however that ends.
#pragma once

#include <filesystem>

namespace platform {

class FileLock {
public:
    /// Where the file can't be made, nobody else is kept out.
    explicit FileLock(const std::filesystem::path& file);
    ~FileLock();
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;

    void take();
    bool tryTake();
    void giveBack();

private:
    int file_;
};

}  // namespace platform
