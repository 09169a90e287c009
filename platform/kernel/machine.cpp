#include "kernel/machine.h"

#include <cstdlib>
#include <mutex>
#include <unistd.h>
#include <vector>

#include "kernel/text.h"

namespace fs = std::filesystem;

namespace platform {
namespace {

struct Machine {
    std::mutex lock;
    fs::path folder;
    bool temporary = false;
    std::vector<std::function<void()>> resets;

    ~Machine() { dropTemporary(); }
    void dropTemporary() {
        std::error_code ignored;
        if (temporary) fs::remove_all(folder, ignored);
        temporary = false;
    }
};

Machine& machine() {
    static Machine one;
    return one;
}

fs::path usualFolder() {
    if (const char* chosen = std::getenv("PRINTDESK_HOME")) return chosen;
    if (const char* data = std::getenv("XDG_DATA_HOME")) return fs::path(data) / "printdesk";
    const char* home = std::getenv("HOME");
    return fs::path(home ? home : "/tmp") / ".local" / "share" / "printdesk";
}

/// The entry of a folder whose name matches but for case, else the name as given.
fs::path entryFor(const fs::path& folder, const std::u16string& name) {
    const fs::path exact = folder / toUtf8(name);
    std::error_code error;
    if (fs::exists(exact, error)) return exact;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
        if (equalNoCase(toUtf16(entry->path().filename().string()), name)) return entry->path();
    return exact;
}

}  // namespace

fs::path machineFolder() {
    Machine& one = machine();
    std::lock_guard guard(one.lock);
    if (one.folder.empty()) one.folder = usualFolder();
    return one.folder;
}

void useMachineFolder(const fs::path& folder) {
    Machine& one = machine();
    std::vector<std::function<void()>> resets;
    {
        std::lock_guard guard(one.lock);
        one.dropTemporary();
        if (folder.empty()) {
            std::string pattern = (fs::temp_directory_path() / "printdesk-XXXXXX").string();
            if (!mkdtemp(pattern.data())) throw fs::filesystem_error("no temporary folder", pattern, std::error_code(errno, std::generic_category()));
            one.folder = pattern;
            one.temporary = true;
        } else {
            one.folder = folder;
        }
        resets = one.resets;
    }
    for (const auto& reset : resets) reset();
}

bool storeInMemory() {
    Machine& one = machine();
    std::lock_guard guard(one.lock);
    return one.temporary;
}

bool onReset(std::function<void()> reset) {
    Machine& one = machine();
    std::lock_guard guard(one.lock);
    one.resets.push_back(std::move(reset));
    return true;
}

fs::path driverDisk() {
    if (const char* chosen = std::getenv("PRINTDESK_DRIVERS")) return chosen;
    std::error_code error;
    const fs::path program = fs::read_symlink("/proc/self/exe", error);
    return program.parent_path().parent_path() / "drivers";
}

fs::path hostPath(std::u16string_view path) {
    std::u16string drive = u"c";
    if (path.size() >= 2 && path[1] == u':') {
        drive = foldCase(path.substr(0, 1));
        path.remove_prefix(2);
    }
    fs::path place = machineFolder() / toUtf8(drive);
    while (!path.empty()) {
        const std::size_t end = path.find_first_of(u"\\/");
        const std::u16string name(path.substr(0, end));
        path.remove_prefix(end == std::u16string_view::npos ? path.size() : end + 1);
        if (name.empty() || name == u".") continue;
        if (name == u"..") {
            // A drive has nothing above its root.
            if (place != machineFolder() / toUtf8(drive)) place = place.parent_path();
            continue;
        }
        place = entryFor(place, name);
    }
    return place;
}

}  // namespace platform
