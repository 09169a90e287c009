// Copies of the driver disk's files in the system's folders.
#pragma once

#include <filesystem>
#include <set>
#include <string>

namespace platform::spooler {

/// Copies one file unless the copy is current. Throws std::runtime_error.
void copyDriverFile(const std::filesystem::path& original, const std::filesystem::path& target);
/// Whether a copy is missing or older than its original, or printers haven't heard of one yet.
bool filesChanged(const std::filesystem::path& disk);
/// Copies what has changed to the driver folder, and names it. A file appears there whole, and one in use
/// stays as it is for those who use it. Those of an installation that was broken off are named as well.
std::set<std::u16string> copyDriverFiles(const std::filesystem::path& disk);
/// All printers have heard of them.
void forgetRenewedFiles();
/// The same for one print processor's library. False when the disk has none.
bool copyProcessor(const std::filesystem::path& disk, const std::u16string& fileName);

}  // namespace platform::spooler
