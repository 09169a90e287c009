// Where a printer's port leads: the network address behind it.
#pragma once

#include <windows.h>
#include <optional>
#include <string>

/// Nothing for a port that leads to no network device, or to one whose address can't be had.
std::optional<std::u16string> networkAddressOf(std::u16string_view portName);
