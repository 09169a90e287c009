// The core's own answers to what programs ask about a printer.
#pragma once

#include <winspool.h>

#include "drivercore/document.h"

namespace platform::drivercore {

constexpr DWORD kUnknownCapability = 0xFFFFFFFF;

/// Fills the output when there is one; the caller made it as large as the count said.
DWORD capability(Document& document, const Printer& printer, WORD which, void* output);

}  // namespace platform::drivercore
