// Single values of a printer that the system's spooler knows how to ask for.
#pragma once

#include <windows.h>
#include <optional>
#include <string>

inline constexpr WCHAR kPenStatusValue[] = u"/Printer/PenStatus";
inline constexpr WCHAR kDuplexUnitValue[] = u"/Printer/Installableoption/Duplexunit";
inline constexpr WCHAR kInputBinValue[] = u"/Printer/InputBin";

/// Nothing without an answer, or for one that is no number.
std::optional<int> askSpooler(const std::u16string& printer, const std::u16string& value);
