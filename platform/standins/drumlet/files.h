// The files that configurations lie in.
#pragma once

#include <string>
#include <string_view>

/// Empty for a file that can't be read.
std::string readFile(const std::u16string& path);
/// Whoever stops it leaves the earlier file whole. The file keeps its rights.
bool writeFile(const std::u16string& path, std::string_view bytes);

/// What the administrator sent with the printer's driver; empty without such a file.
std::u16string shippedConfiguration(const std::u16string& printerName);
/// Where the printer's settings are written: a file of its own, else the one that came with its driver. Empty
/// without either.
std::u16string configurationOf(const std::u16string& printerName);
/// Where the printer's settings are wanted as a ticket right now; empty when nobody wants them.
std::u16string wantedTicketOf(const std::u16string& printerName);
