// Paths as the platform writes them: "C:\folder\file.ext".
#pragma once

#include <string>
#include <string_view>

namespace platform {

inline constexpr std::u16string_view kWindowsFolder = u"C:\\WINDOWS";
inline constexpr std::u16string_view kSystemFolder = u"C:\\WINDOWS\\system32";
inline constexpr std::u16string_view kDriverFolder = u"C:\\WINDOWS\\system32\\spool\\drivers\\w32x86\\3";
inline constexpr std::u16string_view kTempFolder = u"C:\\WINDOWS\\Temp";

/// The path with drive letter, counted from the current directory, without "." and "..".
std::u16string fullPath(std::u16string_view path);
std::u16string currentDirectory();
void setCurrentDirectory(std::u16string_view path);
/// What follows the last backslash.
std::u16string_view fileNameOf(std::u16string_view path);
std::u16string_view folderOf(std::u16string_view path);
std::u16string joinPath(std::u16string_view folder, std::u16string_view name);

}  // namespace platform
