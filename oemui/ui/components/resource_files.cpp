#include "components/resource_files.h"

#include <setupapi.h>
#include <algorithm>
#include <vector>

#include "component_files.h"
#include "options/option_items.h"
#include "printer/printer_queries.h"
#include "printer_data.h"
#include "spooler_query.h"
#include "string_table.h"
#include "text.h"

const WCHAR* languageCode(LANGID language) {
    constexpr struct {
        int primary;
        const WCHAR* code;
    } kCodes[] = {{1, u"AR"},  {3, u"CA"},  {5, u"CS"},  {6, u"DA"},  {7, u"DE"},  {8, u"EL"},
                  {10, u"ES"}, {11, u"FI"}, {12, u"FR"}, {13, u"HE"}, {14, u"HU"}, {16, u"IT"},
                  {17, u"JA"}, {18, u"KO"}, {19, u"NL"}, {20, u"NO"}, {21, u"PL"}, {22, u"PT"},
                  {25, u"RU"}, {27, u"SK"}, {29, u"SV"}, {30, u"TH"}, {31, u"TR"}};
    if (primaryLanguage(language) == LANG_CHINESE) return SUBLANGID(language) == 1 ? u"HT" : u"HC";
    for (const auto& row : kCodes)
        if (row.primary == primaryLanguage(language)) return row.code;
    return u"EN";
}

std::u16string nameFromTemplate(std::u16string_view pattern, LANGID language) {
    std::vector<std::u16string_view> pieces;
    while (!pattern.empty()) {
        const std::size_t end = std::min(pattern.find(u'_'), pattern.size());
        if (end > 0) pieces.push_back(pattern.substr(0, end));
        pattern.remove_prefix(std::min(end + 1, pattern.size()));
    }
    if (pieces.empty()) return {};
    std::u16string name(pieces[0]);
    if (pieces.size() > 1) name += languageCode(language);
    if (pieces.size() > 2) name += pieces[2];
    return name;
}

std::optional<std::u16string> temporaryPath(std::u16string_view fileName) {
    WCHAR folder[MAX_PATH];
    const DWORD length = GetTempPathW(MAX_PATH, folder);
    if (length == 0 || length + fileName.size() >= MAX_PATH) return {};
    return std::u16string(textIn(folder)) + std::u16string(fileName);
}

// --- files of the cabinet

namespace {
struct FileTimes {
    FILETIME created{}, read{}, written{};
};

KernelHandle openFile(const std::u16string& path, DWORD access) {
    return KernelHandle(CreateFileW(path.c_str(), access, FILE_SHARE_READ, nullptr, OPEN_EXISTING,
                                    FILE_ATTRIBUTE_NORMAL, nullptr));
}

std::optional<FileTimes> timesOf(const std::u16string& path) {
    const KernelHandle file = openFile(path, GENERIC_READ);
    FileTimes times;
    if (!file || !GetFileTime(file.get(), &times.created, &times.read, &times.written)) return {};
    return times;
}

struct Extraction {
    const std::u16string& name;
    const std::u16string& target;
};

UINT CALLBACK takeWanted(PVOID context, UINT notification, UINT_PTR first, UINT_PTR) {
    if (notification != SPFILENOTIFY_FILEINCABINET) return ERROR_SUCCESS;
    const auto& wanted = *static_cast<const Extraction*>(context);
    auto& file = *reinterpret_cast<FILE_IN_CABINET_INFO_W*>(first);
    if (!equalNoCase(textAt(file.NameInCabinet), wanted.name)) return FILEOP_SKIP;
    copyText(file.FullTargetName, wanted.target);
    return FILEOP_DOIT;
}

/// The copy gets the cabinet's times, so that a newer cabinet shows.
void extract(const std::u16string& cabinet, const FileTimes& times, Extraction wanted) {
    if (!SetupIterateCabinetW(cabinet.c_str(), 0, takeWanted, &wanted)) return;
    const KernelHandle copy = openFile(wanted.target, GENERIC_WRITE);
    if (copy) SetFileTime(copy.get(), &times.created, &times.read, &times.written);
}

/// Whether there is an up-to-date copy now.
bool hasCopy(const std::u16string& cabinet, const FileTimes& times, Extraction wanted) {
    if (const auto copy = timesOf(wanted.target)) {
        if (CompareFileTime(&copy->written, &times.written) >= 0) return true;
        DeleteFileW(wanted.target.c_str());
    }
    extract(cabinet, times, wanted);
    return timesOf(wanted.target).has_value();
}
}  // namespace

std::optional<std::u16string> extractResourceFile(HANDLE printer, std::u16string_view cabinetName,
                                                  std::u16string_view nameTemplate) {
    const auto folder = driverFolder(printer);
    if (!folder || !isPlainFileName(cabinetName)) return {};
    const std::u16string cabinet = *folder + u'\\' + std::u16string(cabinetName);
    const auto times = timesOf(cabinet);
    if (!times) return {};
    for (const LANGID language : {uiLanguage(), kUsEnglish}) {
        const std::u16string name = nameFromTemplate(nameTemplate, language);
        const auto target = isPlainFileName(name) ? temporaryPath(name) : std::nullopt;
        if (target && hasCopy(cabinet, *times, {name, *target})) return target;
    }
    return {};
}

/// The driver names the cabinet first, then what is in it.
static void refresh(HANDLE printer, const std::vector<std::u16string>& options, std::size_t place) {
    if (options.size() > place) extractResourceFile(printer, options[0], options[place]);
}

void refreshResourceFile(DWORD sheet, OEMCUIPPARAM* core, bool alternative) {
    const OptionItems items(core);
    const Feature feature =
        sheet == kDocumentSheet ? Feature::DocPropResourceData : Feature::PrnPropResourceData;
    if (!items.option(feature) || !readPrinterValue(core->hPrinter, nullptr, u"InstallationComplete")) return;
    refresh(core->hPrinter, items.keywords(alternative ? Feature::DocPropResourceData : feature, sheet),
            alternative ? 2 : 1);
}

void refreshResourceFile(HANDLE printer, IPrintCoreHelper* core) {
    if (const auto options = listedOptions(core, Feature::DocPropResourceData)) refresh(printer, *options, 1);
}

// --- help files

std::optional<std::u16string> helpFilePath(HANDLE printer, HelpFile kind) {
    const std::u16string component = componentName(printer, Component::HelpNames);
    if (!isDependentFile(printer, component)) return {};
    std::u16string name = component.substr(0, 3) + languageCode(GetUserDefaultUILanguage());
    if (component.size() > 5) name += component.substr(5, 3);
    const auto path = temporaryPath(name + (kind == HelpFile::PopUps ? u".CHM::/zvhelp.txt" : u".HLP"));
    if (!path) return {};
    if (kind == HelpFile::Old) {
        OutputDebugStringW(path->c_str());
        return path;
    }
    WCHAR whole[MAX_PATH];
    const DWORD length = GetLongPathNameW(path->c_str(), whole, MAX_PATH);
    return length > 0 && length < MAX_PATH ? std::u16string(textIn(whole)) : path;
}
