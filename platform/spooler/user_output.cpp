/*
 * Puts finished output under the name a person chose, and refuses where that would destroy
 * something else. UserOutput checks the name when it is made, before anything is printed, and take
 * checks again for each side. take then prepares all copies, lets them take their places and
 * clears away pictures left from a longer document. Sides after the first have file names of their
 * own, which are followed until one holds no printed picture.
 */
#include "spooler/user_output.h"

#include <unistd.h>
#include <list>
#include <stdexcept>
#include <system_error>

#include <QImageReader>

#include "kernel/copy_file.h"
#include "kernel/machine.h"
#include "kernel/private_files.h"
#include "kernel/temp_folder.h"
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
    // Links aren't followed, so one that leads nowhere also counts as there and is refused later
    // as no plain file.
    return fs::symlink_status(file, error).type() != fs::file_type::not_found;
}

/// Whether a side was printed there; others only happen to have such a name.
bool isPrintedPicture(const fs::path& file) {
    // The mark is both the name and the content of a text stored in the picture.
    QImageReader reader(QString::fromStdString(file.string()));
    std::error_code error;
    return reader.text(kPictureMark) == kPictureMark && fs::is_regular_file(fs::symlink_status(file, error));
}

bool isPicture(const fs::path& file) {
    return equalNoCase(toUtf16(file.extension().string()), u".png");
}

/// Nobody shall lead what is written to another place, or find something replaced that he protected.
void refuseUnlessPlain(const fs::path& file) {
    std::error_code error;
    const fs::file_status status = fs::symlink_status(file, error);
    if (!fs::is_regular_file(status)) refuse(file, "is no plain file, so nothing is written there");
    constexpr fs::perms kWriters = fs::perms::owner_write | fs::perms::group_write | fs::perms::others_write;
    // For the superuser, access allows writing even to a file without any write permission, so the
    // permissions are looked at as well.
    if (::access(file.c_str(), W_OK) != 0 || (status.permissions() & kWriters) == fs::perms::none)
        refuse(file, "is write-protected");
}

/// An older file of that name leaves its rights to the new one.
fs::perms rightsFor(const fs::path& file) {
    return isThere(file) ? fs::status(file).permissions() : usualPermissions();
}

fs::path folderOf(const fs::path& file) {
    // A bare name such as "out.pdf" has no parent and means the current folder.
    return file.has_parent_path() ? file.parent_path() : fs::path(".");
}

}  // namespace

bool namesSheets(const fs::path& file) {
    return isPicture(file) || equalNoCase(toUtf16(file.extension().string()), u".pdf");
}

std::vector<fs::path> filesOfSheets(const fs::path& file) {
    std::vector<fs::path> files = {file};
    // A PDF is one file however many sides it has, so the loop ends at once for it.
    for (int side = 2; isPicture(file) && isPrintedPicture(fileOfSide(file, side)); ++side)
        files.push_back(fileOfSide(file, side));
    return files;
}

UserOutput::UserOutput(fs::path file, std::vector<fs::path> documents)
    : file_(std::move(file)), documents_(std::move(documents)) {
    const fs::path folder = folderOf(file_);
    std::error_code error;
    if (!fs::is_directory(folder, error)) refuse(folder, "is no folder");
    // Making a file takes both the right to write to its folder and the right to enter it.
    if (::access(folder.c_str(), W_OK | X_OK) != 0) refuse(folder, "takes no files from you");
    check(file_);
}

void UserOutput::check(const fs::path& file) const {
    if (!isThere(file)) return;
    refuseUnlessPlain(file);
    std::error_code error;
    // Compares the files themselves, not their names, so a document is also recognized by another
    // path or a hard link. A document that can't be looked up doesn't match.
    for (const fs::path& document : documents_)
        if (fs::equivalent(file, document, error)) refuse(file, "is itself to be printed");
    // An empty picture file may be replaced, since nothing is lost with it.
    if (isPicture(file) && !isPrintedPicture(file) && !fs::is_empty(file, error))
        refuse(file, "isn't a picture that was printed before, so it stays as it is");
}

void UserOutput::take(const fs::path& printed) const {
    int sides = 1;
    while (fs::exists(fileOfSide(printed, sides + 1))) ++sides;
    // Every target is checked before the first copy is made, because files may have appeared there
    // since the constructor looked.
    for (int side = 1; side <= sides; ++side) check(fileOfSide(file_, side));
    // All of them or none: only what is there whole takes the place of older files.
    std::list<WaitingCopy> copies;
    const auto mustBeWritten = [&](int side, const std::error_code& error) {
        if (error) refuse(fileOfSide(file_, side), "can't be written: " + error.message());
    };
    for (int side = 1; side <= sides; ++side) {
        const fs::path target = fileOfSide(file_, side);
        // The rights are read here, while the older file is still in its place.
        mustBeWritten(side,
                      copies.emplace_back(fileOfSide(printed, side), target, rightsFor(target)).error());
    }
    // Reached only when every copy was written without an error; a failure before this leaves the
    // older files where they are.
    for (int side = 1; WaitingCopy & copy : copies) mustBeWritten(side++, copy.takePlace());
    // If 5 pictures lay there and 3 sides were printed now, this starts at 4 and removes 4 and 5.
    removeOlderSides(sides + 1);
}

/// Pictures of a longer document that was printed there before.
void UserOutput::removeOlderSides(int from) const {
    if (!isPicture(file_)) return;
    std::error_code error;
    // Stops at the first name without a printed picture, so a stranger's file is kept, and so is
    // whatever follows it.
    for (int side = from; isPrintedPicture(fileOfSide(file_, side)); ++side)
        if (!fs::remove(fileOfSide(file_, side), error)) return;
}

void keepPicture(const QImage& picture, const fs::path& file) {
    if (isThere(file)) refuseUnlessPlain(file);
    const fs::path whole = hostPath(tempFolder()) / "picture.png";
    // Stands for a failed save, which tells only that it failed and not why.
    std::error_code error = std::make_error_code(std::errc::io_error);
    // The picture is first saved whole in the temporary folder, so a failure there doesn't touch
    // the older file.
    if (picture.save(QString::fromStdString(whole.string()))) error = copyFile(whole, file, rightsFor(file));
    if (error) refuse(file, "can't be written: " + error.message());
}

}  // namespace platform::spooler
