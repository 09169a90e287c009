/*
 * Starts outside programs and shows a message box when one can't be started. BLaunchToolbox looks
 * for its program under the registry key of the services first, then in the maker's records for
 * the printer, and hands the command line to BLaunchWithBrowserCheck. That one looks at the
 * registered browser before it launches, while BLaunchProcess and BLaunchHelperProgram launch at
 * once.
 */
#include "device/outside_programs.h"

#include <algorithm>

#include "launch.h"
#include "registry_value.h"
#include "rules/ui_context.h"
#include "settings/maker_records.h"
#include "spooler_query.h"

namespace {
constexpr WCHAR kFailure[] = u"Unable to perform the operation";
constexpr std::size_t kMostBytes = 260;  // of a path or name in the registry

/// A text that can be used: the maker's programs keep short ones.
std::optional<std::u16string> textAt(HKEY root, const std::u16string& key, const WCHAR* name) {
    const auto value = readRegistryValue(root, key.c_str(), name);
    // A longer value counts as missing; it isn't cut.
    return value && value->bytes.size() <= kMostBytes ? std::optional(value->text()) : std::nullopt;
}

std::u16string serviceName(const CZVUiContext& sheet, std::u16string_view service) {
    return sheet.options().nameOfKeyword(Feature::PSServicesOption, service).value_or(u"");
}

/// Nothing when the driver doesn't offer the service.
std::optional<std::u16string> servicesKey(const CZVUiContext& sheet) {
    // Without this check an empty name would lead to the key above, which may well exist for other
    // printers.
    const std::u16string name = serviceName(sheet, u"LaunchPellanToolBox");
    return name.empty() ? std::nullopt : std::optional(u"SOFTWARE\\Quorvane\\ZV Printers\\" + name);
}

std::u16string asProgram(std::u16string path) {
    // "tool" becomes "tool.exe"; "Tool.EXE" stays as it is.
    return containsNoCase(path, u".exe") ? path : path + u".exe";
}

/// Paths without a drive lie beside the driver's files.
std::optional<std::u16string> wholePath(std::u16string path) {
    if (path.find(u':') != path.npos) return path;
    WCHAR folder[MAX_PATH];
    DWORD needed = 0;
    // The size is in bytes, not characters. The folder that comes back lacks the "3" of version 3
    // drivers, which is added below.
    if (!GetPrinterDriverDirectoryW(nullptr, nullptr, 1, reinterpret_cast<BYTE*>(folder), sizeof folder,
                                    &needed))
        return {};
    return folder + std::u16string(u"\\3\\") + path;
}

void tellFailure() {
    MessageBoxW(nullptr, kFailure, u"", MB_ICONERROR);
}

/// A missing entry is no obstacle.
bool canBrowserShowPages() {
    constexpr std::u16string_view kAble[] = {u"Opera", u"NSShell", u"IExplore"};
    // A null name reads the default value of the key.
    const auto browser = textAt(HKEY_CLASSES_ROOT, u"http\\shell\\open\\ddeexec\\Application", nullptr);
    // Only a browser that is named and not in the list is refused. The comparison minds the case
    // of letters.
    if (browser && std::find(std::begin(kAble), std::end(kAble), *browser) == std::end(kAble)) return false;
    // A missing command differs from an empty text and so passes; only an entry that is there but
    // empty says no.
    return textAt(HKEY_CLASSES_ROOT, u"http\\shell\\open\\command", nullptr) != u"";
}
}  // namespace

bool BHasServicesToolboxKey(const CZVUiContext& sheet) {
    const auto path = servicesKey(sheet);
    RegistryKey key;
    return path &&
           RegOpenKeyExW(HKEY_LOCAL_MACHINE, path->c_str(), 0, KEY_READ, key.receive()) == ERROR_SUCCESS;
}

bool BLaunchToolbox(const CZVUiContext& sheet) {
    if (!sheet.core) return false;
    if (BHasServicesToolboxKey(sheet)) {
        if (const auto program = textAt(HKEY_LOCAL_MACHINE, *servicesKey(sheet), u"Executable"))
            BLaunchWithBrowserCheck(quoted(asProgram(*program)));
        // Once the key exists, the printer's own toolbox isn't tried, even if the key names no
        // program.
        return false;
    }
    const auto stored = toolboxPath(sheet.core->hPrinter);
    const auto path = stored ? wholePath(*stored) : std::nullopt;
    const auto information = printerInfo<PRINTER_INFO_2W>(sheet.core->hPrinter);
    if (!path || !information) return false;
    // The service's name follows as a further argument, or as nothing when the driver has none.
    BLaunchWithBrowserCheck(commandLineOf({asProgram(*path), ::textAt(information->pPrinterName)}) + u' ' +
                            serviceName(sheet, u"LaunchToolBox"));
    // Says that a program was found. Whether it started was the message box's business.
    return true;
}

bool BLaunchProcess(std::u16string_view commandLine) {
    const bool started = launch(commandLine);
    if (!started) MessageBoxW(nullptr, std::u16string(commandLine).c_str(), u"", MB_OK);
    return started;
}

bool BLaunchHelperProgram(std::u16string_view commandLine) {
    const bool started = launch(commandLine);
    if (!started) MessageBoxW(nullptr, u"", u"Launching of PU has Failed", MB_OK);
    return started;
}

bool BLaunchWithBrowserCheck(std::u16string_view commandLine) {
    // A refused browser and a failed start give the same message.
    const bool started = canBrowserShowPages() && launch(commandLine);
    if (!started) tellFailure();
    return started;
}
