#include "kernel/temp_folder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <atomic>
#include <filesystem>
#include <mutex>
#include <vector>

#include "kernel/copy_file.h"
#include "kernel/machine.h"
#include "kernel/paths.h"
#include "kernel/text.h"

namespace fs = std::filesystem;

namespace platform {
namespace {

/// Files that were noted in the folder, which lie elsewhere.
void removeLeftovers(const fs::path& folder) {
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        std::error_code none;
        const fs::path file = fs::read_symlink(entry->path(), none);
        // Other links have nothing to do with this.
        if (file.extension().string().starts_with(kPartialEnding)) fs::remove(file, none);
    }
}

/// A folder that a process holds by the system's lock, which ends with the process in whatever way.
class HeldFolder {
public:
    /// Takes hold of one that nobody holds.
    explicit HeldFolder(fs::path folder) : folder_(std::move(folder)) {
        file_ = ::open(folder_.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
        struct stat found {};
        // Somebody who tidied up may have removed it meanwhile.
        held_ = file_ >= 0 && ::flock(file_, LOCK_EX | LOCK_NB) == 0 && ::fstat(file_, &found) == 0 &&
                found.st_nlink > 0;
    }
    ~HeldFolder() {
        std::error_code ignored;
        if (held_) {
            removeLeftovers(folder_);
            fs::remove_all(folder_, ignored);
        }
        if (file_ >= 0) ::close(file_);
    }
    HeldFolder(const HeldFolder&) = delete;
    HeldFolder& operator=(const HeldFolder&) = delete;

    bool held() const { return held_; }
    std::u16string name() const { return toUtf16(folder_.filename().string()); }

private:
    const fs::path folder_;
    int file_ = -1;
    bool held_ = false;
};

struct Own {
    std::mutex lock;
    std::unique_ptr<HeldFolder> folder;
};
Own& own() {
    static auto* const one = new Own;
    return *one;
}
const bool registered = onReset(dropTempFolder);

std::unique_ptr<HeldFolder> makeFolder() {
    const fs::path all = hostPath(kTempFolder);
    for (;;) {
        std::string pattern = (all / (std::to_string(::getpid()) + "-XXXXXX")).string();
        if (!::mkdtemp(pattern.data())) return nullptr;
        auto folder = std::make_unique<HeldFolder>(pattern);
        if (folder->held()) return folder;
    }
}

}  // namespace

std::u16string tempFolder() {
    std::lock_guard guard(own().lock);
    if (!own().folder) own().folder = makeFolder();
    return own().folder ? joinPath(kTempFolder, own().folder->name()) : std::u16string(kTempFolder);
}

void dropTempFolder() {
    std::lock_guard guard(own().lock);
    own().folder.reset();
}

fs::path noteLeftover(const fs::path& file) {
    static std::atomic<unsigned> count = 0;
    const fs::path note = hostPath(tempFolder()) / ("leftover-" + std::to_string(++count));
    std::error_code ignored;  // without room for it, the file can still be written
    fs::create_symlink(fs::absolute(file, ignored), note, ignored);
    return note;
}

void removeAbandonedFiles() {
    std::error_code error;
    std::vector<fs::path> found;
    for (fs::directory_iterator entry(hostPath(kTempFolder), error), end; !error && entry != end;
         entry.increment(error))
        found.push_back(entry->path());
    for (const fs::path& path : found)
        if (fs::is_directory(fs::symlink_status(path, error)))
            HeldFolder abandoned(path);  // it goes with its holder
        else
            fs::remove(path, error);
}

}  // namespace platform
