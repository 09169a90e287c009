// What the number of a paper tells: how large it is, and whose.
#pragma once

#include <winspool.h>
#include <optional>

/// Width and length in tenths of a millimetre: those of the spooler's form in the place that the paper number
/// names, else what the DEVMODE says. Nothing when the printer's forms can't be read.
std::optional<SIZE> formSize(HANDLE printer, const DEVMODEW* devmode, int paper);

/// Behind the forms that are built in, and before the numbers that printers give to papers of their own.
inline bool isNumberOfUsersForm(DWORD paper) {
    constexpr DWORD kLastBuiltIn = 118;
    return paper > kLastBuiltIn && paper < DMPAPER_USER;
}
