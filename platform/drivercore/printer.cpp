/*
 * Reads an installed printer through the spooler and keeps its fitted options in the printer data.
 * A handle gives the printer's and the driver's records; the driver's data file leads to a
 * description, which a table behind a lock keeps in memory. Papers that users added are laid over
 * that description, and the stored pairs are then read into settings built on it. Storing goes the
 * other way, from whole settings or a single option to one multi-string value. A printer that
 * can't be read ends in an exception, a failed store in a system error code.
 */
#include "drivercore/printer.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <mutex>
#include <stdexcept>
#include <vector>

#include "drivercore/devmode.h"
#include "drivercore/tray_table.h"
#include "drivercore/user_papers.h"
#include "kernel/machine.h"
#include "kernel/text.h"

namespace platform::drivercore {
namespace {

constexpr char16_t kOptionsValue[] = u"InstalledOptions";

/// The record that a call of the spooler fills, and what it points to; empty when it fails.
template <class Call>
std::vector<unsigned char> recordOf(Call call) {
    // Usual records fit at the first call. One of 20000 bytes fails at 16384 and reports its size
    // in needed, and the second call offers that much. A record's pointers lead into this same
    // buffer, so it has to outlive whatever is read through them.
    constexpr DWORD kUsualBytes = 16 * 1024;
    std::vector<unsigned char> buffer(kUsualBytes);
    DWORD needed = 0;
    if (call(buffer.data(), kUsualBytes, &needed)) return buffer;
    buffer.resize(std::max(needed, kUsualBytes));
    if (!call(buffer.data(), needed, &needed)) buffer.clear();
    return buffer;
}

std::vector<unsigned char> printerRecord(HANDLE handle) {
    const auto getPrinter = [&](LPBYTE buffer, DWORD bytes, LPDWORD needed) {
        return GetPrinterW(handle, 2, buffer, bytes, needed);
    };
    return recordOf(getPrinter);
}

/// Descriptions are read once for as long as their file stays the same. They are known by its name and time,
/// which an installed copy has from its original.
struct Known {
    std::filesystem::file_time_type changed;
    std::shared_ptr<const Description> description;
};
std::mutex knownLock;
std::map<std::string, Known> known;
// Declared after the lock and the table, so both exist before the callback is handed over. Whoever
// still holds a description that is cleared here keeps it through the shared pointer.
const bool registered = onReset([] {
    std::lock_guard guard(knownLock);
    known.clear();
});

std::shared_ptr<const Description> descriptionAt(const std::filesystem::path& file) {
    std::error_code error;
    const auto changed = std::filesystem::last_write_time(file, error);
    std::lock_guard guard(knownLock);
    // A new entry has no description, which forces the first read whatever the time says. Reading
    // under the lock keeps two callers of this function from reading the same file side by side.
    Known& entry = known[file.filename().string()];
    if (!entry.description || entry.changed != changed) entry = {changed, readDescription(file)};
    return entry.description;
}

/// Pairs "Feature=Option".
std::vector<std::u16string> storedOptions(HANDLE printer) {
    DWORD type = 0, needed = 0;
    const LPWSTR name = const_cast<LPWSTR>(kOptionsValue);
    // Asked without a buffer, the spooler answers ERROR_MORE_DATA and the size. A value that is
    // missing or of another type counts as no options.
    if (GetPrinterDataW(printer, name, &type, nullptr, 0, &needed) != ERROR_MORE_DATA || type != REG_MULTI_SZ)
        return {};
    std::u16string all(needed / sizeof(char16_t), u'\0');
    if (GetPrinterDataW(printer, name, &type, reinterpret_cast<LPBYTE>(all.data()), needed, &needed) !=
        ERROR_SUCCESS)
        return {};
    std::vector<std::u16string> pairs;
    // With A=1, null, B=2, null, null the pairs start at 0 and 4, and the null at 8 ends the loop.
    // If the closing nulls are missing, the last pair reaches to the end of the text and start
    // passes it.
    for (std::size_t start = 0; start < all.size() && all[start] != u'\0';) {
        const std::size_t end = std::min(all.find(u'\0', start), all.size());
        pairs.push_back(all.substr(start, end - start));
        start = end + 1;
    }
    return pairs;
}

DWORD storeOptions(HANDLE printer, const std::vector<std::u16string>& pairs) {
    std::u16string all;
    // Each pair brings its own null and one more closes the list. The value is replaced as a
    // whole, so pairs must also hold what is to stay.
    for (const std::u16string& pair : pairs) all += pair + u'\0';
    all += u'\0';
    return SetPrinterDataW(printer, const_cast<LPWSTR>(kOptionsValue), REG_MULTI_SZ,
                           reinterpret_cast<LPBYTE>(all.data()),
                           static_cast<DWORD>(all.size() * sizeof(char16_t)));
}

void readPrinterOptions(HANDLE printer, Settings& settings) {
    const Description& description = settings.choices.description();
    for (const std::u16string& pair : storedOptions(printer)) {
        const std::string text = toUtf8(pair);
        const std::size_t equals = text.find('=');
        const int index = equals == std::string::npos ? -1 : description.featureIndex(text.substr(0, equals));
        // Pairs without an equals sign, of unknown features or of features that belong to
        // documents are passed over. An option that the feature doesn't have leaves the choice as
        // it was.
        if (index < 0 || !description.features[static_cast<std::size_t>(index)].printerWide) continue;
        const int option =
            optionIndex(description.features[static_cast<std::size_t>(index)], text.substr(equals + 1));
        if (option >= 0) settings.choices.choose(index, option);
    }
}

}  // namespace

std::shared_ptr<const Description> readForInstallation(const std::filesystem::path& file) {
    std::error_code error;
    // The time is taken before the reading: if the file changes in between, the entry carries the
    // older time and descriptionAt reads the file again.
    const auto changed = std::filesystem::last_write_time(file, error);
    auto description = readDescription(file);
    std::lock_guard guard(knownLock);
    known[file.filename().string()] = {changed, description};
    return description;
}

Printer printerOf(HANDLE handle) {
    const auto getDriver = [&](LPBYTE buffer, DWORD bytes, LPDWORD needed) {
        return GetPrinterDriverW(handle, nullptr, 3, buffer, bytes, needed);
    };
    const auto printerBuffer = printerRecord(handle);
    if (printerBuffer.empty()) throw std::runtime_error("the printer can't be read");
    const auto driverBuffer = recordOf(getDriver);
    if (driverBuffer.empty()) throw std::runtime_error("the printer's driver can't be read");
    const auto* driver = reinterpret_cast<const DRIVER_INFO_3W*>(driverBuffer.data());
    if (!driver->pDataFile) throw std::runtime_error("the printer's driver has no description");

    Printer printer = driverAt(driver->pDataFile);
    // driversOwn stays as it was read, so that changed papers can be laid over it anew. The handle
    // is borrowed: a Printer doesn't close it.
    printer.description = withUserPapers(printer.driversOwn, handle);
    printer.handle = handle;
    printer.name = viewOf(reinterpret_cast<const PRINTER_INFO_2W*>(printerBuffer.data())->pPrinterName);
    return printer;
}

Printer driverAt(std::u16string_view dataFile) {
    Printer driver;
    driver.driverFolder = dataFile.substr(0, dataFile.find_last_of(u'\\') + 1);
    driver.description = driver.driversOwn = descriptionAt(hostPath(dataFile));
    return driver;
}

Settings printerSettings(const Printer& printer) {
    Settings settings(printer.description);
    readPrinterOptions(printer.handle, settings);
    readTrayTable(printer.handle, settings);
    return settings;
}

DevmodeBlock storedDevmode(const Printer& printer) {
    const auto buffer = printerRecord(printer.handle);
    const DEVMODEW* stored =
        buffer.empty() ? nullptr : reinterpret_cast<const PRINTER_INFO_2W*>(buffer.data())->pDevMode;
    // pDevMode leads into buffer, which ends with this call, so the block takes a copy.
    DevmodeBlock block(stored ? devmodeSize(*stored) : 0);
    if (stored) std::memcpy(block.get(), stored, block.size());
    return block;
}

DWORD storePrinterOptions(HANDLE printer, const Settings& settings) {
    const Description& description = settings.choices.description();
    std::vector<std::u16string> pairs;
    // Features still at their default are written too. Stored pairs that this description doesn't
    // know are dropped, as the whole value is replaced.
    for (std::size_t i = 0; i < description.features.size(); ++i)
        if (description.features[i].printerWide)
            pairs.push_back(toUtf16(description.features[i].keyword + "=" +
                                    settings.choices.chosenOption(static_cast<int>(i)).keyword));
    return storeOptions(printer, pairs);
}

DWORD storePrinterOption(HANDLE printer, std::string_view feature, std::string_view option) {
    std::vector<std::u16string> pairs = storedOptions(printer);
    const std::u16string start = toUtf16(feature) + u"=";
    // The equals sign is part of what is compared, so storing Tray1 leaves Tray10=True alone.
    // Every earlier pair of the feature goes, whatever its case, before the new one is added.
    std::erase_if(pairs, [&](const std::u16string& pair) {
        return equalNoCase(std::u16string_view(pair).substr(0, start.size()), start);
    });
    pairs.push_back(start + toUtf16(option));
    // The option has to be stored first, because printerSettings below reads it back from the
    // printer data to work out the tray table.
    const DWORD result = storeOptions(printer, pairs);
    // The option may bring a tray, or take one away.
    return result == ERROR_SUCCESS && hasTrayTable(printer)
               ? storeTrayTable(printer, printerSettings(printerOf(printer)))
               : result;
}

}  // namespace platform::drivercore
