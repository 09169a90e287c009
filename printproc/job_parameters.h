// The parameters that a queue gives its jobs: "COPIES=2;TABS=4;".
#pragma once

#include <windows.h>

#include <optional>
#include <string_view>

/// The number behind the keyword. Only an entry whose value is followed directly by ";" counts, and only when
/// the value begins with a digit. A longer name that begins with the keyword matches as well.
std::optional<DWORD> FindJobParameter(std::u16string_view parameters, std::u16string_view keyword);
