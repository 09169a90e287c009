// What the platform says about a file of the host.
#pragma once

#include <winbase.h>

#include <filesystem>

namespace platform {

DWORD attributesOf(const std::filesystem::path& file);  // INVALID_FILE_ATTRIBUTES: no such file
struct FileTimes {
    FILETIME creation, access, write;
};
FileTimes timesOf(const std::filesystem::path& file);
/// Why a file isn't found: ERROR_PATH_NOT_FOUND when its folder isn't there either.
DWORD missingPart(const std::filesystem::path& file);

}  // namespace platform
