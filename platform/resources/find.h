// Resources of loaded libraries, for the rooms that make dialogs, pictures and texts of them.
#pragma once

#include <windows.h>

#include <cstddef>
#include <optional>
#include <span>
#include <string>

namespace platform {

/// The data of a resource in the user's language, or the nearest there is. Empty, with the last error set,
/// when the library has none. Valid while the library is loaded.
std::span<const std::byte> resourceData(HMODULE module, LPCWSTR type, LPCWSTR name);
inline std::span<const std::byte> resourceData(HMODULE module, LPCWSTR type, int number) {
    return resourceData(module, type, MAKEINTRESOURCEW(number));
}

/// A text of the string table in the user's language; none for a missing or empty one.
std::optional<std::u16string> resourceText(HMODULE module, UINT number);

}  // namespace platform
