#include "spooler/driver_files.h"

#include <fstream>
#include <stdexcept>
#include <vector>

#include "kernel/copy_file.h"
#include "kernel/machine.h"
#include "kernel/paths.h"
#include "kernel/text.h"
#include "spooler/printers.h"

namespace fs = std::filesystem;

namespace platform::spooler {
namespace {

/// Requests to the user's desktop know a library by another name than its file on the disk.
constexpr struct {
    const char* alias;
    const char* file;
} kAliases[] = {{"pelmora.dll", "doravik.dll"}};

std::vector<fs::path> filesOn(const fs::path& disk) {
    std::error_code error;
    std::vector<fs::path> files;
    for (fs::directory_iterator entry(disk, error), end; !error && entry != end; entry.increment(error))
        if (entry->is_regular_file()) files.push_back(entry->path());
    if (error)
        throw std::runtime_error("The driver disk can't be read: " + disk.string() + ": " + error.message());
    return files;
}

/// A copy carries its original's time.
bool isCurrent(const fs::path& original, const fs::path& copy) {
    std::error_code error;
    return fs::exists(copy, error) && fs::file_size(copy, error) == fs::file_size(original, error) &&
           fs::last_write_time(copy, error) == fs::last_write_time(original, error) && !error;
}

void linkAliases(const fs::path& folder) {
    for (const auto& one : kAliases) {
        std::error_code error;
        if (!fs::exists(folder / one.file, error) || fs::exists(folder / one.alias, error)) continue;
        const fs::path partial = partialNameOf(folder / one.alias);
        fs::create_symlink(one.file, partial);
        fs::rename(partial, folder / one.alias);
    }
}

/// The folder, without the half files of an installation that was broken off.
fs::path folderFor(std::u16string_view path) {
    fs::path folder = hostPath(path);
    fs::create_directories(folder);
    std::vector<fs::path> halves;
    for (const auto& entry : fs::directory_iterator(folder))
        if (entry.path().extension().string().starts_with(kPartialEnding)) halves.push_back(entry.path());
    for (const fs::path& half : halves) fs::remove(half);
    return folder;
}

}  // namespace

void copyDriverFile(const fs::path& original, const fs::path& target) {
    if (isCurrent(original, target)) return;
    const fs::perms rights =
        (fs::status(original).permissions() & fs::perms::owner_all) | fs::perms::owner_write;
    if (const std::error_code error = copyFile(original, target, rights))
        throw std::runtime_error("The driver's files can't be copied to " + target.parent_path().string() +
                                 ": " + error.message());
}

/// What was copied since all printers heard of it. The program may be killed in between.
static fs::path renewedList() {
    return machineFolder() / "renewed.txt";
}

bool filesChanged(const fs::path& disk) {
    if (std::error_code error; fs::exists(renewedList(), error)) return true;
    const fs::path folder = hostPath(kDriverFolder);
    for (const fs::path& file : filesOn(disk))
        if (!isCurrent(file, folder / file.filename())) return true;
    return false;
}

std::set<std::u16string> copyDriverFiles(const fs::path& disk) {
    const fs::path folder = folderFor(kDriverFolder);
    std::set<std::u16string> renewed;
    std::ifstream earlier(renewedList());
    for (std::string name; std::getline(earlier, name);) renewed.insert(toUtf16(name));
    std::ofstream list(renewedList(), std::ios::app);
    for (const fs::path& file : filesOn(disk)) {
        if (isCurrent(file, folder / file.filename())) continue;
        const std::u16string name = foldCase(toUtf16(file.filename().string()));
        list << toUtf8(name) << std::endl;
        copyDriverFile(file, folder / file.filename());
        renewed.insert(name);
    }
    linkAliases(folder);
    return renewed;
}

void forgetRenewedFiles() {
    std::error_code ignored;
    fs::remove(renewedList(), ignored);
}

bool copyProcessor(const fs::path& disk, const std::u16string& fileName) {
    const fs::path original = disk / toUtf8(fileName);
    if (!isPlainFileName(fileName) || !fs::is_regular_file(original)) return false;
    copyDriverFile(original, folderFor(kProcessorFolder) / original.filename());
    return true;
}

}  // namespace platform::spooler
