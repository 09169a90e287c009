// The printers, drivers and print processors of this machine, as they are stored.
#pragma once

#include <winspool.h>

#include <optional>
#include <string>
#include <vector>

namespace platform::spooler {

inline constexpr char16_t kEnvironment[] = u"Windows NT x86";
inline constexpr char16_t kDriverDirectory[] =
    u"C:\\WINDOWS\\system32\\spool\\drivers\\w32x86";  // files lie in "\3" below it
inline constexpr char16_t kProcessorFolder[] = u"C:\\WINDOWS\\system32\\spool\\prtprocs\\w32x86";
inline constexpr char16_t kPlainProcessor[] = u"winprint";  // built in: sends a job's bytes as they are

struct Printer {
    std::u16string name;
    std::u16string server;  // empty for a printer of this machine
    std::u16string share;
    std::u16string port;
    std::u16string driver;
    std::u16string comment;
    std::u16string location;
    std::u16string separatorFile;
    std::u16string processor = kPlainProcessor;
    std::u16string datatype = u"RAW";
    std::u16string parameters;
    DWORD attributes = PRINTER_ATTRIBUTE_LOCAL;
    DWORD priority = 1;
    DWORD status = 0;
    std::vector<BYTE> devmode;  // the default for everybody
};

std::vector<std::u16string> printerNames();
std::optional<Printer> findPrinter(std::u16string_view name);
void storePrinter(const Printer& printer);
/// A stored DEVMODE, or nothing when it is shorter than it says: anybody may have written there.
std::vector<BYTE> wholeDevmode(std::vector<BYTE> stored);
/// The printer data that every installed printer has from the start.
void storeUsualData(const Printer& printer);
/// The printer's own key in the registry, or a key below it: where its data lies.
std::u16string printerKey(std::u16string_view name, std::u16string_view below = {});

struct Driver {
    std::u16string name;
    // Full paths.
    std::u16string driverFile;
    std::u16string dataFile;
    std::u16string configFile;
    std::u16string helpFile;
    std::vector<std::u16string> dependentFiles;
    std::u16string monitor;
    std::u16string datatype;
    DWORD version = 3;
    /// What its installation leaves for the driver itself to read: name and text.
    std::vector<std::pair<std::u16string, std::u16string>> ownData;
};
std::optional<Driver> findDriver(std::u16string_view name);
void storeDriver(const Driver& driver);

/// The library of a print processor: a plain file name in the folder of print processors, or nothing.
std::optional<std::u16string> processorFile(std::u16string_view processor);
void storeProcessor(const std::u16string& processor, const std::u16string& fileName);

/// Whether a name from outside stays in the folder that it is put behind.
bool isPlainFileName(std::u16string_view name);

}  // namespace platform::spooler
