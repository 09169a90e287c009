#include "kernel/machine.h"

#include <unistd.h>
#include <algorithm>
#include <atomic>
#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <stdexcept>
#include <vector>

#include "kernel/paths.h"
#include "kernel/private_files.h"
#include "kernel/temp_folder.h"
#include "kernel/text.h"
#include "kernel/threads.h"

namespace fs = std::filesystem;

// There when the program is built with the leak checker.
extern "C" [[gnu::weak]] int __lsan_do_recoverable_leak_check();

namespace platform {
namespace {

struct Machine {
    std::mutex lock;
    fs::path folder;
    bool temporary = false;
    std::vector<std::function<void()>> resets;

    /// Every machine has the folders that a fresh system has.
    void use(const fs::path& chosen) {
        folder = chosen;
        for (const std::u16string_view standard : {kDriverFolder, kTempFolder}) {
            std::string below = toUtf8(standard.substr(3));
            std::replace(below.begin(), below.end(), '\\', '/');
            std::error_code error;  // a folder that can't be written shows when something is stored there
            fs::create_directories(folder / "c" / below, error);
        }
    }
    ~Machine() { dropTemporary(); }
    void dropTemporary() {
        std::error_code ignored;
        if (temporary) fs::remove_all(folder, ignored);
        temporary = false;
    }
};

std::atomic<unsigned> number = 1;

Machine& machine() {
    static Machine one;
    return one;
}

fs::path usualFolder() {
    const auto folderIn = [](const char* variable) {
        const char* const value = std::getenv(variable);
        return fs::path(value ? value : "");
    };
    if (const fs::path chosen = folderIn("PRINTDESK_HOME"); !chosen.empty()) return fs::absolute(chosen);
    // What isn't absolute would be another folder for each folder that the program is started in.
    if (const fs::path data = folderIn("XDG_DATA_HOME"); data.is_absolute()) return data / "printdesk";
    if (const fs::path home = folderIn("HOME"); home.is_absolute())
        return home / ".local" / "share" / "printdesk";
    throw std::runtime_error("HOME names no folder, so there is no place for printers and settings");
}

}  // namespace

fs::path machineFolder() {
    Machine& one = machine();
    std::lock_guard guard(one.lock);
    if (one.folder.empty()) {
        const fs::path usual = usualFolder();
        makePrivateFolder(usual);
        one.use(usual);
    }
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
            if (!mkdtemp(pattern.data()))
                throw fs::filesystem_error("no temporary folder", pattern,
                                           std::error_code(errno, std::generic_category()));
            one.use(pattern);
            one.temporary = true;
        } else {
            one.use(folder);
        }
        resets = one.resets;
    }
    currentThread()->machine = ++number;
    for (const auto& reset : resets) reset();
}

unsigned machineNumber() {
    return number;
}

void endProcess(int result) {
    constexpr int kLeaks = 23;
    if (__lsan_do_recoverable_leak_check && __lsan_do_recoverable_leak_check() != 0) result = kLeaks;
    dropTempFolder();
    {
        Machine& one = machine();
        std::lock_guard guard(one.lock);
        one.dropTemporary();
    }
    std::fflush(nullptr);
    _exit(result);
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

fs::path fileIn(const fs::path& folder, std::u16string_view name) {
    const fs::path exact = folder / toUtf8(name);
    std::error_code error;
    if (fs::exists(exact, error)) return exact;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
        if (equalNoCase(toUtf16(entry->path().filename().string()), name)) return entry->path();
    return exact;
}

fs::path hostPath(std::u16string_view path) {
    const std::u16string full = fullPath(path);
    std::u16string_view rest = full;
    const fs::path nowhere = machineFolder() / "no drive" / "none";
    const bool network = rest.substr(0, 2) == u"\\\\";
    // A drive is one letter. Anything else must not become a name beside the drives.
    if (!network && !(full[0] < 0x80 && std::isalpha(full[0]))) return nowhere;
    fs::path place = machineFolder() / (network ? "network" : toUtf8(foldCase(rest.substr(0, 1))));
    rest.remove_prefix(2);
    std::vector<std::u16string> names;
    fs::path asWritten = place;
    while (!rest.empty()) {
        const std::size_t end = std::min(rest.find(u'\\'), rest.size());
        const std::u16string name(rest.substr(0, end));
        if (name == u"." || name == u"..") return nowhere;  // a server's or share's name; others are resolved
        if (!name.empty()) asWritten /= toUtf8(names.emplace_back(name));
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    std::error_code error;
    if (fs::exists(asWritten, error)) return asWritten;
    for (const std::u16string& name : names) place = fileIn(place, name);
    return place;
}

}  // namespace platform
