#include "kernel/file_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>
#include <cerrno>

namespace platform {

FileLock::FileLock(const std::filesystem::path& file) {
    std::error_code ignored;
    std::filesystem::create_directories(file.parent_path(), ignored);
    file_ = ::open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
}
FileLock::~FileLock() {
    if (file_ >= 0) ::close(file_);
}

void FileLock::take() {
    while (file_ >= 0 && ::flock(file_, LOCK_EX) != 0 && errno == EINTR) {
    }
}
bool FileLock::tryTake() {
    return file_ < 0 || ::flock(file_, LOCK_EX | LOCK_NB) == 0;
}
void FileLock::giveBack() {
    if (file_ >= 0) ::flock(file_, LOCK_UN);
}

}  // namespace platform
