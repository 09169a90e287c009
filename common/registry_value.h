// Reading the registry, and the maker's own key of the current user.
#pragma once

#include <winreg.h>
#include <functional>
#include <optional>
#include <string>

#include "printer_data.h"

/// Below the machine's and below each user's settings.
inline constexpr WCHAR kMakerKey[] = u"Software\\Quorvane\\";

std::optional<StoredValue> readRegistryValue(HKEY key, const WCHAR* name);
/// The view chooses between the two halves of a 64-bit system: KEY_WOW64_32KEY or 0.
std::optional<StoredValue> readRegistryValue(HKEY root, const WCHAR* path, const WCHAR* name,
                                             REGSAM view = 0);

/// Visits the keys below, in their order, at most 1000, until the visitor answers true; answers whether it
/// did.
bool findSubKey(HKEY key, const std::function<bool(const std::u16string& name)>& visit);

/// Creates the key when it is missing.
bool writeRegistryValue(HKEY root, const WCHAR* path, const WCHAR* name, DWORD type, const void* data,
                        DWORD bytes);
/// Writes a binary value below the maker's key of the current user. The sub-key may be null; one that makes
/// the path longer than the registry takes is left out.
bool writeMakerUserValue(const WCHAR* subKey, const WCHAR* name, const void* data, DWORD bytes);
