// The printer's table of trays and the papers in them, as plug-ins read it from the printer data.
#pragma once

#include <vector>

#include "drivercore/printer.h"

namespace platform::drivercore {

/// A paper source that is no tray: the printer chooses one.
bool isAutomatic(const Option& source);
std::vector<unsigned char> trayTable(const Settings& settings);
void readTrayTable(HANDLE printer, Settings& settings);
DWORD storeTrayTable(HANDLE printer, const Settings& settings);

}  // namespace platform::drivercore
