#include "spooler/install.h"

#include <winddiui.h>
#include <algorithm>
#include <chrono>
#include <stdexcept>

#include "drivercore/packages.h"
#include "kernel/file_lock.h"
#include "kernel/machine.h"
#include "kernel/paths.h"
#include "kernel/temp_folder.h"
#include "kernel/text.h"
#include "registry/store.h"
#include "spooler/driver_files.h"
#include "spooler/print_processor.h"
#include "spooler/printers.h"
#include "standins/device/device_file.h"

namespace platform::spooler {
namespace {

using drivercore::DriverPackage;

/// One program installs at a time. That takes a second or two, unless the program was stopped meanwhile.
class InstallationLock {
public:
    explicit InstallationLock(const std::function<void()>& onWaiting = {}) {
        constexpr std::chrono::seconds kUsual(4), kLongest(30);
        if (file_.take(kUsual)) return;
        if (onWaiting) onWaiting();
        if (!file_.take(kLongest - kUsual))
            throw std::runtime_error(
                "another program began to set the printers up and doesn't end; it may have been stopped");
    }

private:
    FileLock file_{machineFolder() / "installation.lock"};
};

Driver driverOf(const DriverPackage& package) {
    const auto path = [](std::u16string_view name) { return joinPath(kDriverFolder, name); };
    Driver driver;
    driver.name = package.driverName;
    // The driver's own modules are part of this system.
    driver.driverFile = path(u"printdrv.dll");
    driver.configFile = path(u"printdui.dll");
    driver.dataFile = path(package.dataFile);
    if (!package.helpFile.empty()) driver.helpFile = path(package.helpFile);
    for (const std::u16string& name : package.dependentFiles) driver.dependentFiles.push_back(path(name));
    driver.datatype = u"RAW";
    driver.ownData = package.driverData;
    return driver;
}

/// The printer's own print processor when the disk has it; the built-in one serves it else.
std::u16string installProcessor(const std::filesystem::path& disk, const std::u16string& processor) {
    const std::u16string file = processor + u".dll";
    if (!copyProcessor(disk, file)) return kPlainProcessor;
    if (!processorFile(processor)) storeProcessor(processor, file);
    return processor;
}

/// What the disk says of the printer's device; a description that is there belongs to the user.
void provideDevice(const std::filesystem::path& disk, const DriverPackage& package) {
    const std::filesystem::path target = deviceFile(package.printerName);
    const std::filesystem::path given = (disk / toUtf8(package.dataFile)).replace_extension(".device");
    if (std::filesystem::exists(target) || !std::filesystem::exists(given)) return;
    std::filesystem::create_directories(target.parent_path());
    copyDriverFile(given, target);
}

void storePrinterData(const DriverPackage& package) {
    const StoreKey key = makeKey(kMachineKey, printerKey(package.printerName, u"PrinterDriverData"));
    for (const auto& [name, number] : package.printerData) putValue(key, numberValue(name, number));
}

void storePrograms(const DriverPackage& package) {
    for (const auto& [key, value, file] : package.programs)
        putValue(makeKey(kMachineKey, key), textValue(value, joinPath(kDriverFolder, file)));
}

/// The printer is in the store at once and whole, but marked until its driver has set it up.
void registerPackage(const std::filesystem::path& disk, const DriverPackage& package, bool isDefault) {
    StoreChange change;
    storeDriver(driverOf(package));
    storePrograms(package);
    const bool hadProcessor = processorFile(package.printProcessor).has_value();
    const std::u16string processor = installProcessor(disk, package.printProcessor);
    auto printer = findPrinter(package.printerName);
    if (!printer) {
        printer = Printer{.name = package.printerName, .port = package.port, .driver = package.driverName};
        printer->processor = processor;
        if (isDefault) printer->attributes |= PRINTER_ATTRIBUTE_DEFAULT;
        printer->status = PRINTER_STATUS_INITIALIZING;
        storePrinter(*printer);
        storeUsualData(*printer);
        storePrinterData(package);
    } else if (!hadProcessor && printer->processor != processor) {
        printer->processor = processor;  // it came with a later disk
        storePrinter(*printer);
    }
    change.commit();
}

/// Programs read there whether pages can be laid out and reversed on their way to the printer.
void storeCapabilities(const std::u16string& name) {
    const auto printer = findPrinter(name);
    const auto processor = printer ? loadProcessor(printer->processor) : nullptr;
    const auto record =
        processor ? processor->capabilities(u"NT EMF 1.008", printer->attributes) : std::vector<BYTE>();
    if (record.empty()) return;
    const StoreKey key = makeKey(kMachineKey, printerKey(name, u"PrinterDriverData"));
    putValue(key, {u"PrintProcCaps_EMF", REG_BINARY, record});
}

/// A driver's record with the texts that it points to.
struct DriverTexts {
    explicit DriverTexts(const Driver& from) : driver(from) {
        for (const std::u16string& file : driver.dependentFiles) files += file + u'\0';
    }
    template <class Record>
    Record record() {
        Record record{};
        record.cVersion = driver.version;
        record.pName = driver.name.data();
        record.pEnvironment = environment.data();
        record.pDriverPath = driver.driverFile.data();
        record.pDataFile = driver.dataFile.data();
        record.pConfigFile = driver.configFile.data();
        record.pDependentFiles = files.data();
        return record;
    }
    Driver driver;
    std::u16string environment = kEnvironment, files;
};

void tellDriver(const Driver& driver) {
    DriverTexts texts(driver);
    auto record = texts.record<DRIVER_INFO_3W>();
    DrvDriverEvent(DRIVER_EVENT_INITIALIZE, 3, reinterpret_cast<LPBYTE>(&record), 0);
}

bool isRenewed(const Driver& driver, const std::set<std::u16string>& files) {
    const auto isNew = [&](std::u16string_view path) { return files.contains(foldCase(fileNameOf(path))); };
    return isNew(driver.dataFile) || std::ranges::any_of(driver.dependentFiles, isNew);
}

/// Tells the printers' drivers that they are newer than the printers.
void upgradePrinters(const std::set<std::u16string>& renewedFiles) {
    for (std::u16string name : printerNames()) {
        const auto printer = findPrinter(name);
        const auto driver = printer ? findDriver(printer->driver) : std::nullopt;
        if (!driver || (printer->status & PRINTER_STATUS_INITIALIZING) || !isRenewed(*driver, renewedFiles))
            continue;
        DriverTexts texts(*driver);
        std::u16string folder(kDriverFolder);
        auto record = texts.record<DRIVER_UPGRADE_INFO_2W>();
        record.pPrinterName = name.data();
        record.pOldDriverDirectory = folder.data();
        DrvUpgradePrinter(2, reinterpret_cast<LPBYTE>(&record));
    }
}

/// The settings in the driver's present form, or its defaults. Empty when the driver can't.
std::vector<BYTE> convertedDevmode(const std::u16string& printer, const DEVMODEW* old) {
    const DWORD mode = old ? CDM_CONVERT : CDM_DRIVER_DEFAULT;
    DWORD bytes = 0;
    DrvConvertDevMode(printer.c_str(), old, nullptr, &bytes, mode);
    std::vector<BYTE> devmode(bytes);
    const bool converted =
        bytes != 0 &&
        DrvConvertDevMode(printer.c_str(), old, reinterpret_cast<PDEVMODEW>(devmode.data()), &bytes, mode);
    return converted ? devmode : std::vector<BYTE>();
}

/// The driver sets the printer up; only then is it ready.
void initialise(const std::u16string& name) {
    std::u16string text = name;
    if (!DrvPrinterEvent(text.data(), PRINTER_EVENT_INITIALIZE, PRINTER_EVENT_FLAG_NO_UI, 0))
        throw std::runtime_error("The driver of \"" + toUtf8(name) + "\" can't set the printer up");
    auto devmode = convertedDevmode(name, nullptr);
    if (devmode.empty())
        throw std::runtime_error("The driver of \"" + toUtf8(name) + "\" gives no default settings");
    auto printer = findPrinter(name);
    if (!printer) return;
    if (printer->devmode.empty()) printer->devmode = std::move(devmode);
    printer->status &= ~PRINTER_STATUS_INITIALIZING;
    storePrinter(*printer);
}

/// A renewed driver may keep its settings in another form.
void renewSettings(const DriverPackage& package) {
    auto printer = findPrinter(package.printerName);
    if (!printer || printer->devmode.size() < sizeof(DEVMODEW)) return;
    auto devmode =
        convertedDevmode(printer->name, reinterpret_cast<const DEVMODEW*>(printer->devmode.data()));
    if (devmode.empty() || devmode == printer->devmode) return;
    printer->devmode = std::move(devmode);
    storePrinter(*printer);
}

void initialiseNewPrinters() {
    for (const std::u16string& name : printerNames()) {
        const auto printer = findPrinter(name);
        if (!printer || !(printer->status & PRINTER_STATUS_INITIALIZING)) continue;
        if (const auto driver = findDriver(printer->driver)) tellDriver(*driver);
        initialise(name);
    }
}

bool hasUnfinishedPrinters() {
    for (const std::u16string& name : printerNames())
        if (const auto printer = findPrinter(name);
            printer && (printer->status & PRINTER_STATUS_INITIALIZING))
            return true;
    return false;
}

void install() {
    const std::filesystem::path disk = driverDisk();
    const std::vector<DriverPackage> packages = drivercore::packagesIn(disk);  // damaged ones stop here
    if (packages.empty()) throw std::runtime_error("There is no printer on the driver disk " + disk.string());
    const std::set<std::u16string> renewedFiles = copyDriverFiles(disk);
    const ManyStoreChanges changes;
    const bool isFirst = printerNames().empty();
    std::optional<StoreDraft> draft;
    if (isFirst) draft.emplace();
    for (const DriverPackage& package : packages)
        registerPackage(disk, package, isFirst && package.isDefault);
    for (const DriverPackage& package : packages) provideDevice(disk, package);
    for (const DriverPackage& package : packages) storeCapabilities(package.printerName);
    for (const DriverPackage& package : packages) renewSettings(package);
    upgradePrinters(renewedFiles);
    initialiseNewPrinters();
    if (draft) draft->keep();
    forgetRenewedFiles();
}

}  // namespace

void installPrinters() {
    const InstallationLock lock;
    install();
}

void ensureInstalled(const std::function<void()>& onWaiting) {
    removeAbandonedFiles();
    const InstallationLock lock(onWaiting);
    if (printerNames().empty() || hasUnfinishedPrinters() || filesChanged(driverDisk())) install();
}

}  // namespace platform::spooler
