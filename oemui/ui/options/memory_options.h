// Options of installed memory, whose keywords tell its size: "512MB", "256-511MB", "MB128", "64M".
#pragma once

#include <optional>
#include <string>
#include <string_view>

class OptionItems;

/// Megabytes.
struct MemoryRange {
    int lower = 0;
    int upper = 0;
};
/// Nothing without a number. Only PostScript drivers name a range; elsewhere the first number is both bounds.
std::optional<MemoryRange> memoryRange(int pdl, std::string_view option);
/// The most that the option stands for; 0 when it names no size.
int memorySize(std::string_view option);

/// The driver's largest option that isn't above the megabytes, or its smallest; nothing without options.
std::optional<std::u16string> memoryOption(const OptionItems& options, int megabytes);
