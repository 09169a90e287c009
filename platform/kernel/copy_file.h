// Copies of files that appear under their names at once and whole.
#pragma once

#include <filesystem>
#include <system_error>

namespace platform {

/// What a copy is called until it is complete: the target's name, this, and the process's number.
inline constexpr char kPartialEnding[] = ".new-";
std::filesystem::path partialNameOf(const std::filesystem::path& target);

/// Replaces what is there. Nothing of a copy stays that couldn't be finished.
std::error_code copyFile(const std::filesystem::path& from, const std::filesystem::path& to,
                         std::filesystem::perms rights);

}  // namespace platform
