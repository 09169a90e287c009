// How large a sheet of paper is.
#pragma once

#include <winspool.h>
#include <optional>

/// Width and length in tenths of a millimetre: those of the spooler's form in the place that the paper number
/// names, else what the DEVMODE says. Nothing when the printer's forms can't be read.
std::optional<SIZE> formSize(HANDLE printer, const DEVMODEW* devmode, int paper);
