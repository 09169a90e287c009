// The printers that a folder of driver files describes, as an installation reads them.
#pragma once

#include <windef.h>

#include <filesystem>
#include <string>
#include <utility>
#include <vector>

namespace platform::drivercore {

struct DriverPackage {
    std::u16string printerName;  // what the printers folder shows
    bool isDefault = false;      // on a fresh machine
    std::u16string driverName;
    std::u16string port;
    std::u16string printProcessor;
    std::u16string dataFile;                     // the printer's description
    std::u16string helpFile;                     // may be missing
    std::vector<std::u16string> dependentFiles;  // in the order in which the driver names them
    // What programs read of the printer and of its driver, by name.
    std::vector<std::pair<std::u16string, DWORD>> printerData;
    std::vector<std::pair<std::u16string, std::u16string>> driverData;
    struct Program {  // one of the files, and where in the registry others find it
        std::u16string key, value, file;
    };
    std::vector<Program> programs;
};

/// One package for each printer description in the folder; one of them is the default. Throws
/// std::runtime_error that names file and line.
std::vector<DriverPackage> packagesIn(const std::filesystem::path& folder);

}  // namespace platform::drivercore
