/*
 * Puts links to the computer's .ttf files side by side into the Windows font folder, whatever
 * subfolder each comes from.
 */
#include "draw/font_files.h"

#include <filesystem>

#include <QStandardPaths>

#include "kernel/machine.h"
#include "kernel/paths.h"

namespace fs = std::filesystem;

namespace platform::draw {

void linkFontFiles() {
    const fs::path folder = hostPath(joinPath(kWindowsFolder, u"Fonts"));
    std::error_code error;
    fs::create_directories(folder, error);
    constexpr auto kReadable = fs::directory_options::skip_permission_denied;
    for (const QString& place : QStandardPaths::standardLocations(QStandardPaths::FontsLocation))
        for (fs::recursive_directory_iterator file(place.toStdString(), kReadable, error), end;
             !error && file != end; file.increment(error)) {
            const fs::path& path = file->path();
            std::error_code isThere;
            // A name that is already there fails into isThere, not error, so the walk goes on and
            // the older link stays.
            if (path.extension() == ".ttf") fs::create_symlink(path, folder / path.filename(), isThere);
        }
}

}  // namespace platform::draw
