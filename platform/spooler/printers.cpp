#include "spooler/printers.h"

#include <algorithm>

#include "kernel/text.h"
#include "registry/store.h"
#include "spooler/stored_values.h"

namespace platform::spooler {
namespace {

constexpr char16_t kEnvironments[] = u"SYSTEM\\CurrentControlSet\\Control\\Print\\Environments\\";

struct TextField {
    const char16_t* value;
    std::u16string Printer::*field;
};
constexpr TextField kPrinterTexts[] = {
    {u"Name", &Printer::name},
    {u"Server", &Printer::server},
    {u"Share Name", &Printer::share},
    {u"Port", &Printer::port},
    {u"Printer Driver", &Printer::driver},
    {u"Description", &Printer::comment},
    {u"Location", &Printer::location},
    {u"Separator File", &Printer::separatorFile},
    {u"Print Processor", &Printer::processor},
    {u"Datatype", &Printer::datatype},
    {u"Parameters", &Printer::parameters},
};
struct NumberField {
    const char16_t* value;
    DWORD Printer::*field;
};
constexpr NumberField kPrinterNumbers[] = {
    {u"Attributes", &Printer::attributes},
    {u"Priority", &Printer::priority},
    {u"Status", &Printer::status},
};
constexpr char16_t kDefaultDevmode[] = u"Default DevMode";

struct DriverField {
    const char16_t* value;
    std::u16string Driver::*field;
};
constexpr DriverField kDriverTexts[] = {
    {u"Driver", &Driver::driverFile},
    {u"Data File", &Driver::dataFile},
    {u"Configuration File", &Driver::configFile},
    {u"Help File", &Driver::helpFile},
    {u"Monitor", &Driver::monitor},
    {u"Datatype", &Driver::datatype},
};

std::u16string environmentKey(std::u16string_view below) {
    return std::u16string(kEnvironments) + kEnvironment + u'\\' + std::u16string(below);
}
std::u16string driverKey(std::u16string_view name) {
    return environmentKey(u"Drivers\\version-3\\") + std::u16string(name);
}

}  // namespace

std::u16string printerKey(std::u16string_view name, std::u16string_view below) {
    std::u16string key(name);
    std::replace(key.begin(), key.end(), u'\\', u',');  // names of other machines' printers hold backslashes
    key = std::u16string(kPrintersPath) + u'\\' + key;
    while (!below.empty() && below.front() == u'\\') below.remove_prefix(1);
    return below.empty() ? key : key + u'\\' + std::u16string(below);
}

std::vector<std::u16string> printerNames() {
    std::vector<std::u16string> names;
    for (const std::u16string& key : keysOf(findKey(kMachineKey, kPrintersPath))) {
        std::u16string name = StoredValues(printerKey(key)).text(u"Name");
        if (!name.empty()) names.push_back(std::move(name));
    }
    return names;
}

std::optional<Printer> findPrinter(std::u16string_view name) {
    if (name.empty()) return std::nullopt;
    const StoredValues values(printerKey(name));
    if (!values.find(u"Name")) return std::nullopt;
    Printer printer;
    for (const auto& one : kPrinterTexts) printer.*one.field = values.text(one.value);
    for (const auto& one : kPrinterNumbers) printer.*one.field = values.number(one.value);
    printer.devmode = wholeDevmode(values.bytes(kDefaultDevmode));
    return printer;
}

std::vector<BYTE> wholeDevmode(std::vector<BYTE> stored) {
    if (stored.size() < sizeof(DEVMODEW)) return {};
    const auto& devmode = *reinterpret_cast<const DEVMODEW*>(stored.data());
    const std::size_t claimed = std::size_t{devmode.dmSize} + devmode.dmDriverExtra;
    return claimed <= stored.size() ? stored : std::vector<BYTE>();
}

void storePrinter(const Printer& printer) {
    StoreChange change;
    const StoreKey key = makeKey(kMachineKey, printerKey(printer.name));
    for (const auto& one : kPrinterTexts) putValue(key, textValue(one.value, printer.*one.field));
    for (const auto& one : kPrinterNumbers) putValue(key, numberValue(one.value, printer.*one.field));
    if (printer.devmode.empty())
        removeValue(key, kDefaultDevmode);
    else
        putValue(key, {kDefaultDevmode, REG_BINARY, printer.devmode});
    change.commit();
}

void storeUsualData(const Printer& printer) {
    // What the spooler tells the network's directory.
    putValue(makeKey(kMachineKey, printerKey(printer.name, u"DsSpooler")),
             textValue(u"driverName", printer.driver));
    const StoreKey key = makeKey(kMachineKey, printerKey(printer.name, u"PrinterDriverData"));
    // Drivers read these to tell a printer that is in use from one that is being set up.
    for (const char16_t* const name : {u"InstallationComplete", u"CombinedMediaStatus"})
        putValue(key, numberValue(name, 0));
}

std::optional<Driver> findDriver(std::u16string_view name) {
    if (name.empty() || !findKey(kMachineKey, driverKey(name))) return std::nullopt;
    const StoredValues values(driverKey(name));
    Driver driver;
    driver.name = name;
    for (const auto& one : kDriverTexts) driver.*one.field = values.text(one.value);
    driver.dependentFiles = values.texts(u"Dependent Files");
    driver.version = values.number(u"Version", 3);
    return driver;
}

void storeDriver(const Driver& driver) {
    StoreChange change;
    const StoreKey key = makeKey(kMachineKey, driverKey(driver.name));
    for (const auto& one : kDriverTexts) putValue(key, textValue(one.value, driver.*one.field));
    putValue(key, textsValue(u"Dependent Files", driver.dependentFiles));
    putValue(key, numberValue(u"Version", driver.version));
    for (const auto& [name, text] : driver.ownData) putValue(key, textValue(name, text));
    change.commit();
}

std::optional<std::u16string> processorFile(std::u16string_view processor) {
    if (processor.empty()) return std::nullopt;
    const std::u16string file =
        StoredValues(environmentKey(u"Print Processors\\") + std::u16string(processor)).text(u"Driver");
    return isPlainFileName(file) ? std::optional(file) : std::nullopt;
}

void storeProcessor(const std::u16string& processor, const std::u16string& fileName) {
    putValue(makeKey(kMachineKey, environmentKey(u"Print Processors\\") + processor),
             textValue(u"Driver", fileName));
}

bool isPlainFileName(std::u16string_view name) {
    return !name.empty() && name != u"." && name != u".." &&
           name.find_first_of(u"\\/:*?\"<>|") == name.npos &&
           std::none_of(name.begin(), name.end(), [](char16_t unit) { return unit < u' '; });
}

}  // namespace platform::spooler
