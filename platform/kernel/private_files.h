// What the machine keeps belongs to one person: nobody else reads it or can have prepared it.
#pragma once

#include <filesystem>

namespace platform {

/// The folder, made for this user alone or found to be his. Throws std::runtime_error when somebody else
/// could have prepared it.
void makePrivateFolder(const std::filesystem::path& folder);

/// From now on, only the user may read what this process writes...
void keepNewFilesPrivate();
/// ...but for the files that he asks for: they get what his other programs give them.
std::filesystem::perms usualPermissions();

}  // namespace platform
