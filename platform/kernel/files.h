// Results of the host's file calls as the platform names them.
#pragma once

#include <windows.h>

#include <filesystem>
#include <functional>
#include <string_view>
#include <system_error>

namespace platform {

DWORD errorOf(std::error_code error);
/// Sets the last error when there is one. True when all went well.
bool succeeded(std::error_code error);
/// Puts the whole content there at once: a reader, or a crash, finds the old file or the new one.
std::error_code replaceFile(const std::filesystem::path& file, std::string_view content);

/// Answers DeviceIoControl: TRUE, or FALSE with the last error set.
using DeviceAnswer =
    std::function<BOOL(DWORD code, void* in, DWORD inSize, void* out, DWORD outSize, DWORD& returned)>;
/// A device that CreateFile opens by this path.
void addDevice(std::u16string_view path, DeviceAnswer answer);

}  // namespace platform
