// What a process needs for a moment lies in a folder of its own, which goes with it.
#pragma once

#include <filesystem>
#include <string>

namespace platform {

/// "C:\WINDOWS\Temp\NAME": this process's.
std::u16string tempFolder();
void dropTempFolder();
/// A file elsewhere, yet to be made, that is to go with the folder if it is still there then. Removing the
/// note, whose place is answered, ends that.
std::filesystem::path noteLeftover(const std::filesystem::path& file);
/// For the start of a program: removes what processes left behind that were ended before they could tidy up.
void removeAbandonedFiles();

}  // namespace platform
