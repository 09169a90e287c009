#include "kernel/private_files.h"

#include <sys/stat.h>
#include <unistd.h>
#include <stdexcept>
#include <system_error>

namespace fs = std::filesystem;

namespace platform {
namespace {

constexpr mode_t kOthers = 077;

const mode_t startMask = [] {
    const mode_t mask = ::umask(kOthers);
    ::umask(mask);
    return mask;
}();

}  // namespace

void makePrivateFolder(const fs::path& folder) {
    std::error_code error;
    if (folder.has_parent_path()) fs::create_directories(folder.parent_path(), error);
    if (!error && ::mkdir(folder.c_str(), 0700) == 0) return;
    if (!error && errno != EEXIST) error = {errno, std::generic_category()};
    if (error) throw std::runtime_error(folder.string() + " can't be made: " + error.message());
    struct stat found {};
    if (::stat(folder.c_str(), &found) != 0 || !S_ISDIR(found.st_mode))
        throw std::runtime_error(folder.string() + " is no folder");
    if (found.st_uid != ::geteuid()) throw std::runtime_error(folder.string() + " belongs to somebody else");
    if (found.st_mode & S_IWOTH) throw std::runtime_error("anybody may write in " + folder.string());
    // A group could change what is kept there. Else only a machine's folder is closed, which was made when
    // they were still open to all; any other one keeps what it has.
    const bool isOpen =
        (found.st_mode & S_IWGRP) || ((found.st_mode & kOthers) && fs::exists(folder / "store.db", error));
    if (isOpen && ::chmod(folder.c_str(), 0700) != 0)
        throw std::runtime_error("a group may write in " + folder.string());
}

void keepNewFilesPrivate() {
    ::umask(kOthers);
}

fs::perms usualPermissions() {
    return static_cast<fs::perms>(0666 & ~startMask);
}

}  // namespace platform
