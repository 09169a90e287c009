// Who may do what with a file, as whoever made it said. Nothing is refused by it: tests look at it.
#pragma once

#include <windows.h>

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

/// For a file or folder that was just made.
void keepAccessList(const std::filesystem::path& made, LPSECURITY_ATTRIBUTES security);

/// Of a file that another one is about to replace.
void passAccessListOn(const std::filesystem::path& from, const std::filesystem::path& to);

struct Access {
    std::u16string account;
    DWORD mask = 0;
    bool allowed = true;
    bool operator==(const Access&) const = default;
};
/// The access list that a file or folder was made with; empty when nothing was said.
std::vector<Access> accessOf(std::u16string_view path);

}  // namespace platform
