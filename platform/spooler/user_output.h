// The file that a person named for what is printed. Nothing that is there is lost by it, but an older PDF of
// that name, or pictures that were printed there before.
#pragma once

#include <filesystem>
#include <vector>

#include <QImage>

namespace platform::spooler {

class UserOutput {
public:
    /// Throws std::runtime_error, which says why, when nothing may be written there: the name belongs to a
    /// document to be printed, to a picture that wasn't printed, or to anything that is no plain file.
    UserOutput(std::filesystem::path file, std::vector<std::filesystem::path> documents);

    /// Takes over what was printed, each side's picture for itself; each file appears whole. Throws like the
    /// constructor.
    void take(const std::filesystem::path& printed) const;

private:
    void check(const std::filesystem::path& file) const;
    void removeOlderSides(int from) const;

    const std::filesystem::path file_;
    const std::vector<std::filesystem::path> documents_;
};

/// Writes a picture of something else, which takes an older one's place. Throws like UserOutput.
void keepPicture(const QImage& picture, const std::filesystem::path& file);

/// Whether a name says that sheets go there: a PDF, or pictures.
bool namesSheets(const std::filesystem::path& file);
/// The files of what was printed there: one, or a picture of each side.
std::vector<std::filesystem::path> filesOfSheets(const std::filesystem::path& file);

}  // namespace platform::spooler
