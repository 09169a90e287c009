#include "kernel/copy_file.h"

#include <fcntl.h>
#include <unistd.h>
#include <vector>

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
    fs::path name = target;
    return name += kPartialEnding + std::to_string(::getpid());
}

std::error_code copyFile(const fs::path& from, const fs::path& to, fs::perms rights) {
    const fs::path partial = partialNameOf(to);
    std::error_code error;
    {
        const File source(from, O_RDONLY), target(partial, O_WRONLY | O_CREAT | O_TRUNC | O_NOFOLLOW);
        error = source < 0 || target < 0 ? lastError() : copyBytes(source, target);
    }
    if (!error) fs::permissions(partial, rights, error);
    if (!error) fs::last_write_time(partial, fs::last_write_time(from, error), error);
    if (!error) fs::rename(partial, to, error);
    std::error_code ignored;
    if (error) fs::remove(partial, ignored);
    return error;
}

}  // namespace platform
