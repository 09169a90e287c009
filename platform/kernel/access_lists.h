// Who may do what with a file, as whoever made it said. Nothing is refused by it: tests look at it.
#pragma once

#include <windows.h>

#include <filesystem>

namespace platform {

/// For a file or folder that was just made.
void keepAccessList(const std::filesystem::path& made, LPSECURITY_ATTRIBUTES security);

}  // namespace platform
