#include "kernel/file_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>
#include <cerrno>
#include <thread>

namespace platform {

FileLock::FileLock(const std::filesystem::path& file) {
    std::error_code ignored;
    std::filesystem::create_directories(file.parent_path(), ignored);
    file_ = ::open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
}
FileLock::~FileLock() {
    if (file_ >= 0) ::close(file_);
}

bool FileLock::take(std::chrono::milliseconds patience) {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds kStep(10);
    const auto start = Clock::now();
    while (!tryTake()) {
        if (Clock::now() - start >= patience) return false;
        std::this_thread::sleep_for(kStep);
    }
    return true;
}
bool FileLock::tryTake() {
    return file_ < 0 || ::flock(file_, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}
void FileLock::giveBack() {
    if (file_ >= 0) ::flock(file_, LOCK_UN);
}

}  // namespace platform
