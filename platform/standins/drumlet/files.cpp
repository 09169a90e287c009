#include "files.h"

#include <vector>

#include "owned.h"
#include "printer_data.h"
#include "registry_value.h"
#include "spooler_query.h"
#include "text.h"

std::string readFile(const std::u16string& path) {
    const KernelHandle file(
        CreateFileW(path.c_str(), GENERIC_READ, FILE_SHARE_READ, nullptr, OPEN_EXISTING, 0, nullptr));
    if (!file) return {};
    std::string bytes(GetFileSize(file.get(), nullptr), '\0');
    DWORD read = 0;
    if (!ReadFile(file.get(), bytes.data(), static_cast<DWORD>(bytes.size()), &read, nullptr)) return {};
    bytes.resize(read);
    return bytes;
}

/// Always a new file, so that nobody's link is followed.
static bool writeNewFile(const std::u16string& path, std::string_view bytes) {
    DeleteFileW(path.c_str());
    const KernelHandle file(CreateFileW(path.c_str(), GENERIC_WRITE, 0, nullptr, CREATE_NEW, 0, nullptr));
    DWORD written = 0;
    return file && WriteFile(file.get(), bytes.data(), static_cast<DWORD>(bytes.size()), &written, nullptr) &&
           written == bytes.size();
}

bool writeFile(const std::u16string& path, std::string_view bytes) {
    const std::u16string partial = path + u".new";
    const bool isThere = GetFileAttributesW(path.c_str()) != INVALID_FILE_ATTRIBUTES;
    if (writeNewFile(partial, bytes) &&
        (isThere ? ReplaceFileW(path.c_str(), partial.c_str(), nullptr, 0, nullptr, nullptr)
                 : MoveFileW(partial.c_str(), path.c_str())))
        return true;
    DeleteFileW(partial.c_str());
    return false;
}

/// Both places hold a path in the system's 8-bit letters, without a terminator.
static std::u16string pathIn(const std::optional<StoredValue>& value) {
    if (!value) return {};
    const std::string text(value->bytes.begin(), value->bytes.end());
    return widen(text.substr(0, text.find('\0'))).value_or(std::u16string());
}

/// A file that came with the driver; the ending in capitals.
static std::u16string fileOfDriver(const std::u16string& printerName, std::u16string_view ending) {
    const Printer printer(printerName.c_str(), PRINTER_ACCESS_USE);
    const auto driver = printer ? driverInfo<DRIVER_INFO_3W>(printer.get()) : nullptr;
    if (!driver) return {};
    for (const std::u16string& file : textsOf(driver->pDependentFiles))
        if (upperAscii(file).ends_with(ending)) return file;
    return {};
}

std::u16string shippedConfiguration(const std::u16string& printerName) {
    return fileOfDriver(printerName, u".CFG");
}

std::u16string configurationOf(const std::u16string& printerName) {
    const std::u16string key = u"SYSTEM\\CurrentControlSet\\Control\\Print\\Printers\\" + printerName;
    std::u16string file = pathIn(readRegistryValue(HKEY_LOCAL_MACHINE, key.c_str(), u"ConfigFile"));
    if (file.empty()) file = shippedConfiguration(printerName);
    return file.empty() ? fileOfDriver(printerName, u".EXP") : file;
}

std::u16string wantedTicketOf(const std::u16string& printerName) {
    const Printer printer(printerName.c_str(), PRINTER_ACCESS_USE);
    return pathIn(readPrinterValue(printer.get(), nullptr, u"ExportTicketLocation"));
}
