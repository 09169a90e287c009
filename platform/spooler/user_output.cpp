#include "spooler/user_output.h"

#include <unistd.h>
#include <stdexcept>
#include <system_error>

#include <QImageReader>

#include "kernel/copy_file.h"
#include "kernel/private_files.h"
#include "kernel/text.h"
#include "spooler/rendering/sheets.h"

namespace fs = std::filesystem;

namespace platform::spooler {
namespace {

[[noreturn]] void refuse(const fs::path& file, const std::string& why) {
    throw std::runtime_error("\"" + file.string() + "\" " + why);
}

bool isThere(const fs::path& file) {
    std::error_code error;
    return fs::symlink_status(file, error).type() != fs::file_type::not_found;
}

/// Whether a side was printed there; others only happen to have such a name.
bool isPrintedPicture(const fs::path& file) {
    QImageReader reader(QString::fromStdString(file.string()));
    std::error_code error;
    return reader.text(kPictureMark) == kPictureMark && fs::is_regular_file(fs::symlink_status(file, error));
}

bool isPicture(const fs::path& file) {
    return equalNoCase(toUtf16(file.extension().string()), u".png");
}

fs::path folderOf(const fs::path& file) {
    return file.has_parent_path() ? file.parent_path() : fs::path(".");
}

}  // namespace

bool namesSheets(const fs::path& file) {
    return isPicture(file) || equalNoCase(toUtf16(file.extension().string()), u".pdf");
}

std::vector<fs::path> filesOfSheets(const fs::path& file) {
    std::vector<fs::path> files = {file};
    for (int side = 2; isPicture(file) && isPrintedPicture(fileOfSide(file, side)); ++side)
        files.push_back(fileOfSide(file, side));
    return files;
}

UserOutput::UserOutput(fs::path file, std::vector<fs::path> documents)
    : file_(std::move(file)), documents_(std::move(documents)) {
    const fs::path folder = folderOf(file_);
    std::error_code error;
    if (!fs::is_directory(folder, error)) refuse(folder, "is no folder");
    if (::access(folder.c_str(), W_OK | X_OK) != 0) refuse(folder, "takes no files from you");
    check(file_);
}

void UserOutput::check(const fs::path& file) const {
    if (!isThere(file)) return;
    std::error_code error;
    const fs::file_status status = fs::symlink_status(file, error);
    if (!fs::is_regular_file(status)) refuse(file, "is no plain file, so nothing is written there");
    for (const fs::path& document : documents_)
        if (fs::equivalent(file, document, error)) refuse(file, "is itself to be printed");
    constexpr fs::perms kWriters = fs::perms::owner_write | fs::perms::group_write | fs::perms::others_write;
    if (::access(file.c_str(), W_OK) != 0 || (status.permissions() & kWriters) == fs::perms::none)
        refuse(file, "is write-protected");
}

void UserOutput::take(const fs::path& printed) const {
    int sides = 1;
    while (fs::exists(fileOfSide(printed, sides + 1))) ++sides;
    for (int side = 1; side <= sides; ++side) check(fileOfSide(file_, side));
    // All of them or none: only what is there whole takes the place of older files.
    const auto waiting = [&](int side) { return partialNameOf(fileOfSide(file_, side)); };
    const auto leaveNone = [&](int side, const std::error_code& error) {
        std::error_code ignored;
        for (int each = 1; each <= sides; ++each) fs::remove(waiting(each), ignored);
        refuse(fileOfSide(file_, side), "can't be written: " + error.message());
    };
    for (int side = 1; side <= sides; ++side) {
        const fs::path target = fileOfSide(file_, side);
        // An older file of that name leaves its rights to the new one.
        const fs::perms rights = isThere(target) ? fs::status(target).permissions() : usualPermissions();
        if (const std::error_code error = copyFile(fileOfSide(printed, side), waiting(side), rights))
            leaveNone(side, error);
    }
    for (int side = 1; side <= sides; ++side) {
        std::error_code error;
        fs::rename(waiting(side), fileOfSide(file_, side), error);
        if (error) leaveNone(side, error);
    }
    removeOlderSides(sides + 1);
}

/// Pictures of a longer document that was printed there before.
void UserOutput::removeOlderSides(int from) const {
    if (!isPicture(file_)) return;
    std::error_code error;
    for (int side = from; isPrintedPicture(fileOfSide(file_, side)); ++side)
        if (!fs::remove(fileOfSide(file_, side), error)) return;
}

}  // namespace platform::spooler
