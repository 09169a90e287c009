// Print capabilities and print tickets with the plug-in's part in them.
#pragma once

#include <wingdi.h>

#include <string>

namespace platform::drivercore {

/// XML documents in UTF-8; see print_schema.h.
struct PrintDocuments {
    std::string capabilities;
    std::string ticket;
};

/// What the printer can do, and what the DEVMODE asks of it: without one, the printer's defaults. Throws
/// std::runtime_error when the printer or its driver can't be read.
PrintDocuments printDocuments(const std::u16string& printer, const DEVMODEW* devmode);

}  // namespace platform::drivercore
