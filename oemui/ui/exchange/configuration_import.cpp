#include "exchange/configuration_import.h"

#include "exchange/configuration_files.h"
#include "exchange/convert_session.h"
#include "exchange/kfg_library.h"
#include "exchange/printer_names.h"
#include "exchange/settings_source.h"
#include "exchange/unattended_sheets.h"
#include "printer_data.h"
#include "spooler_query.h"
#include "text.h"

namespace {
/// Why there is no configuration; the administrator's tools read it.
enum class Status : DWORD { NoFiles = 0, Empty = 1, NotOpened = 2 };

void note(HANDLE printer, Status status) {
    writePrinterNumber(printer, nullptr, u"KFGStatus", static_cast<DWORD>(status));
}

/// One that wasn't exported since stays as it is.
bool isDue(HANDLE printer) {
    const auto stale = readPrinterText(printer, nullptr, u"Stale");
    for (const NamedValue& own : printerValues(printer, u"\\"))
        if (!equalNoCase(own.name, u"ConfigFile") || !stale || equalNoCase(*stale, u"False")) return true;
    return false;
}

/// Conversions and document events wait for its end.
class Installation {
public:
    explicit Installation(HANDLE printer) : printer(printer) { note(1); }
    ~Installation() { note(0); }
    Installation(const Installation&) = delete;

private:
    void note(DWORD value) const { writePrinterNumber(printer, nullptr, u"InstallationComplete", value); }
    HANDLE printer;
};

class Import {
public:
    Import(HANDLE printer, const KfgLibrary& library) : printer(printer), library(library) {}

    /// False for a section without features.
    bool section(const std::u16string& name) {
        std::vector<std::u16string> features;
        locks.clear();
        if (library->KFGSetContext(name.c_str())) features = library.features();
        library.visit(name, features, [&](const std::u16string& feature) { store(name, feature); });
        dropEarlierLocks(printer, name, locks);
        return !features.empty();
    }
    bool isUsable() const { return stored || !failed; }

private:
    void store(const std::u16string& section, const std::u16string& feature) {
        const auto option = library.value(feature);
        const bool isLocked = library.isLocked(feature);
        const bool kept = (!option || storeAdministratorSetting(printer, section, feature, *option)) &&
                          storeLock(printer, section, feature, isLocked);
        if (isLocked) locks.push_back(feature);
        (kept ? stored : failed) = true;
    }

    HANDLE printer;
    const KfgLibrary& library;
    std::vector<std::u16string> locks;
    bool stored = false, failed = false;
};
}  // namespace

bool importConfiguration(const WCHAR* printerName, bool renewed) {
    const Printer printer(printerName, PRINTER_ALL_ACCESS);
    const ConfigurationFiles files = configurationFiles(printer.get());
    if (files.library.empty() || files.configuration.empty()) {
        note(printer.get(), Status::NoFiles);
        return false;
    }
    const auto library = KfgLibrary::load(files.library, KfgLibrary::Functions::Exchange);
    if (!library) {
        note(printer.get(), Status::Empty);
        return false;
    }
    if (!isDue(printer.get())) return true;
    const KfgDocument configuration =
        KfgDocument::ofPrinter(*library, nameForConfigurations(std::u16string(textAt(printerName))), renewed);
    if (!configuration) {
        note(printer.get(), Status::NotOpened);
        return true;
    }
    writePrinterText(printer.get(), nullptr, u"Stale", u"True");
    Import import(printer.get(), *library);
    const bool hasPrinting = import.section(kPrintingSection), hasPhysical = import.section(kPhysicalSection);
    if (!hasPrinting && !hasPhysical) note(printer.get(), Status::Empty);
    if (import.isUsable()) writePrinterText(printer.get(), nullptr, u"KFGExist", u"True");
    return true;
}

bool completeInstallation(const WCHAR* printerName) {
    const Printer printer(printerName, PRINTER_ALL_ACCESS);
    if (!printer) return false;
    // One that was left by a program of this process's number would have its ticket applied.
    SessionKey::forProcess().remove();
    const Installation installation(printer.get());
    confirmDeviceSheet(printer.get());
    // Whoever renews the driver may have settings of his own. They aren't everybody's.
    const auto usual = printerInfo<PRINTER_INFO_2W>(printer.get());
    DevmodeBuffer settings =
        confirmDocumentSheet(printer.get(), printerName, usual ? usual->pDevMode : nullptr);
    PRINTER_INFO_8W everybody{settings.get()};
    return settings.get() && SetPrinterW(printer.get(), 8, reinterpret_cast<BYTE*>(&everybody), 0);
}
