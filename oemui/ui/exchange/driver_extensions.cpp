/*
 * Finds the manifest of attached libraries through the registry and runs their functions by event.
 * Loading takes the manifest's file name from the driver's machine-wide key, or else from the
 * user's copy that rememberManifest wrote, and reads the file into the hooks. Until that has
 * succeeded, visiting an event does nothing. Libraries loaded when a sheet opens are kept until a
 * sheet's destroy event.
 */
#include "exchange/driver_extensions.h"

#include "component_files.h"
#include "own_module.h"
#include "printer/printer_queries.h"
#include "registry_value.h"
#include "settings/user_store.h"
#include "spooler_query.h"
#include "text.h"

namespace {
/// Whether a name leads to a file in a folder or in one below it.
bool staysInside(std::u16string_view name) {
    // Each part between backslashes must be a plain file name: "x\y.dll" is checked as "x", then
    // as "y.dll".
    const std::size_t end = name.find(u'\\');
    return isPlainFileName(name.substr(0, end)) && (end == name.npos || staysInside(name.substr(end + 1)));
}

/// In the driver's folder; beside this library when nobody knows that.
std::optional<std::u16string> pathOf(HANDLE printer, std::u16string_view file) {
    // Both the manifest and the libraries that it names pass through here, so the check covers
    // names from the registry and from the file.
    if (!staysInside(file)) return {};
    if (const auto folder = driverFolder(printer)) return *folder + u'\\' + std::u16string(file);
    WCHAR path[MAX_PATH];
    if (!GetModuleFileNameW(ownModule(), path, MAX_PATH)) return {};
    const std::u16string_view own = textIn(path);
    return std::u16string(own.substr(0, own.rfind(u'\\') + 1)) + std::u16string(file);
}

/// As the driver's installation names it.
std::optional<std::u16string> manifestOfDriver(HANDLE printer, const WCHAR* name,
                                               std::u16string_view environment) {
    // Without an environment the printer alone leads to the key, and the name isn't used.
    const auto key =
        environment.empty() ? driverRegistryPath(printer) : driverRegistryPath(environment, name);
    const auto value =
        key ? readRegistryValue(HKEY_LOCAL_MACHINE, key->c_str(), u"DEMFileName") : std::nullopt;
    if (!value) return {};
    return value->text();
}

// The name for a user who can't read that place, as on a connection to another machine.
constexpr WCHAR kCopy[] = u"DEMFile";
std::u16string keyOfCopy(const WCHAR* name) {
    return std::u16string(kMakerKey) + u"DEMFileData\\" + name;
}

std::optional<std::u16string> manifestName(HANDLE printer, const WCHAR* name,
                                           std::u16string_view environment) {
    if (auto own = manifestOfDriver(printer, name, environment)) return own;
    const auto copy = readRegistryValue(HKEY_CURRENT_USER, keyOfCopy(name).c_str(), kCopy);
    if (!copy) return {};
    return copy->text();
}
}  // namespace

bool DriverExtensions::load(HANDLE printer, const WCHAR* name, std::u16string_view environment) {
    // Hooks that were read once stay, even when a later call names another printer or driver.
    if (hooks) return true;
    const auto manifest = name ? manifestName(printer, name, environment) : std::nullopt;
    const auto path = manifest ? pathOf(printer, *manifest) : std::nullopt;
    if (path) hooks = readEventHooks(*path);
    return hooks.has_value();
}

void rememberManifest(HANDLE printer) {
    const auto driver = driverInfo<DRIVER_INFO_2W>(printer);
    const auto manifest = driver ? manifestOfDriver(printer, driver->pName, {}) : std::nullopt;
    // The copy is filed under the driver's name, so load finds it only if its caller gives that
    // name. The size counts the closing null: 9 characters make 20 bytes.
    if (manifest)
        writeRegistryValueFlushed(HKEY_CURRENT_USER, keyOfCopy(driver->pName).c_str(), kCopy, REG_SZ,
                                  manifest->c_str(),
                                  static_cast<DWORD>((manifest->size() + 1) * sizeof(WCHAR)));
}

void DriverExtensions::visit(DriverEvent event, HANDLE printer, const std::function<void(FARPROC)>& run) {
    if (!hooks) return;
    const bool opensSheet = event == DriverEvent::DocPropSheetInit || event == DriverEvent::DevPropSheetInit;
    const bool closesSheet =
        event == DriverEvent::DocPropSheetDestroy || event == DriverEvent::DevPropSheetDestroy;
    const std::string name = narrow(eventName(event)).value_or(std::string());
    for (const std::u16string& file : (*hooks)[event]) {
        const auto path = pathOf(printer, file);
        if (!path) continue;
        // With a full path, this flag makes Windows look for the library's own dependencies in the
        // library's folder first.
        Library library(LoadLibraryExW(path->c_str(), nullptr, LOAD_WITH_ALTERED_SEARCH_PATH));
        if (!library) continue;
        if (const FARPROC function = GetProcAddress(library.get(), name.c_str())) run(function);
        // The sheet's windows may run code from the library after this call, so it has to stay
        // loaded while they are open.
        if (opensSheet) sheetLibraries.push_back(std::move(library));
    }
    // This comes after the loop, so that the functions for the destroy event run while the sheet's
    // libraries are still loaded.
    if (closesSheet) sheetLibraries.clear();
}
