// An installed printer as the core knows it: its description, and what is kept in its printer data.
#pragma once

#include <winspool.h>

#include <filesystem>
#include <memory>
#include <string>

#include "drivercore/devmode.h"

namespace platform::drivercore {

struct Printer {
    HANDLE handle = nullptr;
    std::u16string name;
    std::u16string driverFolder;  // a path of the platform, with a backslash at its end
    std::shared_ptr<const Description> description;
    std::shared_ptr<const Description> driversOwn;  // the same without the papers that users added
};

/// Throws std::runtime_error when the printer, its driver or the description can't be read.
Printer printerOf(HANDLE handle);
/// A driver without a printer, by the path of its description.
Printer driverAt(std::u16string_view dataFile);
/// Reads a description on the disk whatever is known of it: a file that it includes may be another now.
std::shared_ptr<const Description> readForInstallation(const std::filesystem::path& file);

/// The printer as it is fitted, and a document at the description's defaults.
Settings printerSettings(const Printer& printer);
/// The defaults that the spooler keeps for the printer's documents; of size 0 when it has none, as for a
/// printer that was deleted.
DevmodeBlock storedDevmode(const Printer& printer);

/// Keeps the options that belong to the printer in its printer data. Answers a system error code.
DWORD storePrinterOptions(HANDLE printer, const Settings& settings);
DWORD storePrinterOption(HANDLE printer, std::string_view feature, std::string_view option);

}  // namespace platform::drivercore
