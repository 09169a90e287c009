// Printers by the names that others know them by.
#pragma once

#include <string>

/// Whether the server in "\\server\printer" is a group of machines that stands in for each of them.
bool isClusterPrinter(const std::u16string& name);

/// The printer as the library of configurations wants it: without its server, except on a cluster, and
/// without what follows a comma.
std::u16string nameForConfigurations(const std::u16string& name);
