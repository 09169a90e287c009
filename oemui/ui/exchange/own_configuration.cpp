#include "exchange/own_configuration.h"

#include <shellapi.h>

#include "component_files.h"
#include "components/access_list.h"
#include "exchange/configuration_files.h"
#include "owned.h"
#include "printer/install_records.h"
#include "printer_data.h"
#include "text.h"

namespace {
/// Everybody may read, write and delete, but not decide who may do so.
constexpr ACCESS_MASK kShared = GENERIC_READ | GENERIC_WRITE | GENERIC_EXECUTE | DELETE_ACCESS;

/// A link in place of a folder or file would lead what is written to another place.
bool isLink(const std::u16string& path) {
    const DWORD attributes = GetFileAttributesW(path.c_str());
    return attributes != INVALID_FILE_ATTRIBUTES && (attributes & FILE_ATTRIBUTE_REPARSE_POINT);
}

/// Empty when one of the folders can't be had.
std::u16string sharedFolder(SECURITY_ATTRIBUTES* access) {
    WCHAR base[MAX_PATH] = {};
    if (FAILED(SHGetFolderPathW(nullptr, CSIDL_COMMON_APPDATA, nullptr, 0, base))) return {};
    std::u16string folder(textIn(base));
    for (const WCHAR* const name : {u"\\Quorvane", u"\\ZV Print Settings"}) {
        folder += name;
        if (!CreateDirectoryW(folder.c_str(), access) && GetLastError() != ERROR_ALREADY_EXISTS) return {};
        if (isLink(folder)) return {};
    }
    return folder;
}

bool copyToNewFile(const std::u16string& from, const std::u16string& to, SECURITY_ATTRIBUTES* access) {
    const KernelHandle source(
        CreateFileW(from.c_str(), GENERIC_READ, FILE_SHARE_READ, nullptr, OPEN_EXISTING, 0, nullptr));
    if (!source) return false;
    DeleteFileW(to.c_str());
    const KernelHandle copy(CreateFileW(to.c_str(), GENERIC_WRITE, 0, access, CREATE_NEW, 0, nullptr));
    if (!copy) return false;
    BYTE bytes[4096];
    DWORD read = 0, written = 0;
    while (ReadFile(source.get(), bytes, sizeof bytes, &read, nullptr)) {
        if (read == 0) return true;
        if (!WriteFile(copy.get(), bytes, read, &written, nullptr) || written != read) return false;
    }
    return false;
}

/// Always a new file, so that nobody's link is followed and nobody's rights stay. It takes its name when it
/// is whole.
bool copyAnew(const std::u16string& from, const std::u16string& to, SECURITY_ATTRIBUTES* access) {
    const std::u16string partial = to + u".new";
    if (!copyToNewFile(from, partial, access)) return false;
    DeleteFileW(to.c_str());
    return MoveFileW(partial.c_str(), to.c_str());
}
}  // namespace

bool makeOwnConfiguration(const WCHAR* printerName) {
    const Printer printer(printerName, PRINTER_ALL_ACCESS);
    const ConfigurationFiles files = configurationFiles(printer.get());
    // What an administrator decided comes with all that is known of the printer, like the template.
    const bool isOnlyWritten = files.configuration.empty();
    const std::u16string& shipped = isOnlyWritten ? files.exportTemplate : files.configuration;
    if (files.library.empty() || shipped.empty()) return false;
    CAclBuilder rights;
    if (!rights.addAllowed(u"Everyone", kShared)) return false;
    CSecurityAttr access(rights.buildAcl());
    const std::u16string folder = sharedFolder(access.get());
    if (folder.empty()) return false;
    // Set up once more, the printer keeps its file.
    const std::u16string earlier = configurationFileOf(printerName);
    const std::u16string name = earlier.substr(earlier.rfind(u'\\') + 1);
    const bool isOurs = isPlainFileName(name) && equalNoCase(earlier, folder + u'\\' + name);
    const std::u16string file = folder + u'\\' + (isOurs ? name : MakeUniqueMachineName() + u".cfg");
    return copyAnew(shipped, file, access.get()) && setConfigurationFile(printerName, file) &&
           (!isOnlyWritten || writePrinterText(printer.get(), nullptr, u"KFGExportOnly", u"True"));
}
