#include "kernel/copy_file.h"

#include <fcntl.h>
#include <unistd.h>
#include <cstdio>
#include <random>
#include <vector>

#include "kernel/temp_folder.h"

namespace fs = std::filesystem;

namespace platform {
namespace {

class File {
public:
    File(const fs::path& path, int flags) : file_(::open(path.c_str(), flags | O_CLOEXEC, 0600)) {}
    ~File() {
        if (file_ >= 0) ::close(file_);
    }
    File(const File&) = delete;
    File& operator=(const File&) = delete;
    operator int() const { return file_; }

private:
    const int file_;
};

std::error_code lastError() {
    return {errno, std::generic_category()};
}

std::error_code copyBytes(int from, int to) {
    std::vector<char> piece(1 << 18);
    for (;;) {
        const ssize_t got = ::read(from, piece.data(), piece.size());
        if (got == 0) return {};
        if (got < 0 && errno != EINTR) return lastError();
        for (ssize_t done = 0; done < got;) {
            const ssize_t written = ::write(to, piece.data() + done, static_cast<std::size_t>(got - done));
            if (written > 0) done += written;
            if (written < 0 && errno != EINTR) return lastError();
        }
    }
}

}  // namespace

fs::path partialNameOf(const fs::path& target) {
    std::random_device random;
    char number[17];
    std::snprintf(number, sizeof number, "%08x%08x", random(), random());
    fs::path name = target;
    return name += kPartialEnding + std::string(number);
}

WaitingCopy::WaitingCopy(const fs::path& from, fs::path to, fs::perms rights)
    : target_(std::move(to)), partial_(partialNameOf(target_)), note_(noteLeftover(partial_)) {
    {
        // It must be new: whoever may write in the folder could have put a link there.
        const File source(from, O_RDONLY), target(partial_, O_WRONLY | O_CREAT | O_EXCL);
        error_ = source < 0 || target < 0 ? lastError() : copyBytes(source, target);
    }
    if (!error_) fs::permissions(partial_, rights, error_);
    if (!error_) fs::last_write_time(partial_, fs::last_write_time(from, error_), error_);
}

WaitingCopy::~WaitingCopy() {
    std::error_code ignored;
    fs::remove(partial_, ignored);
    fs::remove(note_, ignored);
}

std::error_code WaitingCopy::takePlace() {
    if (!error_) fs::rename(partial_, target_, error_);
    return error_;
}

std::error_code copyFile(const fs::path& from, const fs::path& to, fs::perms rights) {
    return WaitingCopy(from, to, rights).takePlace();
}

}  // namespace platform
