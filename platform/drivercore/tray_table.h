// The printer's table of trays and the papers in them, as plug-ins read it from the printer data.
#pragma once

#include <vector>

#include "drivercore/printer.h"

namespace platform::drivercore {

/// A paper source that is no tray: the printer chooses one.
bool isAutomatic(const Option& source);
/// Which paper sources the printer has as it is fitted, in the order of the options.
std::vector<bool> fittedSources(const Settings& settings);
/// No document takes its paper from a tray that somebody switched off.
void excludeMissingTrays(Settings& settings);
/// A new printer has none before it is set up. Until then it tells all the sources that it may ever get, and
/// plug-ins keep their names and numbers.
bool hasTrayTable(HANDLE printer);
std::vector<unsigned char> trayTable(const Settings& settings);
void readTrayTable(HANDLE printer, Settings& settings);
DWORD storeTrayTable(HANDLE printer, const Settings& settings);

}  // namespace platform::drivercore
