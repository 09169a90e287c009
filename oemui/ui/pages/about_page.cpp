#include "pages/about_page.h"

#include <winver.h>

#include "component_files.h"
#include "resources/about_page.h"
#include "settings/user_store.h"
#include "spooler_query.h"
#include "text.h"
#include "texts/typed_texts.h"

namespace {
constexpr SettingRow kRows[] = {
    {.control = IDS_COPYRIGHT1, .text = 883, .kind = RowKind::Text},
    {.control = IDS_COPYRIGHT2, .text = 884, .kind = RowKind::Text},
    {.control = IDC_STA_FILELIST, .text = 3433, .kind = RowKind::Text},
    {.control = IDC_STA_NOTIFICATION, .text = 3432, .kind = RowKind::Text},
    {.control = IDC_LB_NOTIFICATION, .kind = RowKind::Text, .help = 15212},
};

std::u16string fileName(const std::u16string& path) {
    return path.substr(path.find_last_of(u'\\') + 1);
}

std::u16string versionOf(const std::u16string& path) {
    std::vector<BYTE> record(GetFileVersionInfoSizeW(path.c_str(), nullptr));
    VS_FIXEDFILEINFO* version = nullptr;
    UINT bytes = 0;
    if (record.empty() ||
        !GetFileVersionInfoW(path.c_str(), 0, static_cast<DWORD>(record.size()), record.data()) ||
        !VerQueryValueW(record.data(), u"\\", reinterpret_cast<void**>(&version), &bytes) || !version)
        return {};
    return formatText(u"%d.%d.%d.%d", {HIWORD(version->dwFileVersionMS), LOWORD(version->dwFileVersionMS),
                                       HIWORD(version->dwFileVersionLS), LOWORD(version->dwFileVersionLS)});
}

std::u16string dateOf(const std::u16string& path) {
    const KernelHandle file(CreateFileW(path.c_str(), GENERIC_READ, FILE_SHARE_READ, nullptr, OPEN_EXISTING,
                                        FILE_ATTRIBUTE_NORMAL, nullptr));
    FILETIME written;
    SYSTEMTIME date;
    if (!file || !GetFileTime(file.get(), nullptr, nullptr, &written) ||
        !FileTimeToSystemTime(&written, &date))
        return {};
    return formatText(u"%d.%d.%d", {date.wMonth, date.wDay, date.wYear});
}

/// Files without a version are known by their date.
std::u16string versionOrDate(const std::u16string& path) {
    const std::u16string version = versionOf(path);
    return version.empty() ? dateOf(path) : version;
}

/// "03/07/2007:23:30:00", in UTC, as the user's day. A text that is no such time stays as it is.
std::u16string dayOf(const std::u16string& stored) {
    int parts[6] = {};
    std::size_t at = 0;
    for (int& part : parts) {
        part = leadingNumber(std::u16string_view(stored).substr(std::min(at, stored.size()))).value_or(0);
        at = stored.find_first_of(u"/:", at);
        if (at != stored.npos) ++at;
    }
    const auto word = [&](int part) { return static_cast<WORD>(parts[part]); };
    SYSTEMTIME time{word(2), word(0), 0, word(1), word(3), word(4), word(5), 0};
    FILETIME universal, local;
    SYSTEMTIME converted;
    if (SystemTimeToFileTime(&time, &universal) && FileTimeToLocalFileTime(&universal, &local) &&
        FileTimeToSystemTime(&local, &converted))
        time = converted;
    const std::u16string day = formatDate(time);
    return day.empty() ? stored : day;
}

std::optional<std::u16string> dayIn(HANDLE printer, const WCHAR* name) {
    const auto stored = readPrinterText(printer, nullptr, name);
    return stored && !stored->empty() ? std::optional(dayOf(*stored)) : std::nullopt;
}

int storedState(HANDLE printer) {
    for (const StoreOwner owner : {StoreOwner::CurrentUser, StoreOwner::DefaultUser})
        if (const auto value = readStoredSetting(printer, u"ZVBIDIInfo", u"EACStatus", owner))
            return static_cast<int>(value->number().value_or(0));
    return 0;
}

std::optional<std::u16string> printProcessorPath(HANDLE printer) {
    const auto info = printerInfo<PRINTER_INFO_2W>(printer);
    WCHAR folder[MAX_PATH] = {};
    DWORD needed = 0;
    if (!info || !GetPrintProcessorDirectoryW(info->pServerName, nullptr, 1, reinterpret_cast<BYTE*>(folder),
                                              sizeof folder, &needed))
        return {};
    return std::u16string(textIn(folder)) + u'\\' + componentName(printer, Component::PrintProcessor);
}
}  // namespace

DialogTemplate AboutPage::dialogTemplate() const {
    return {IDD_DLG_ABOUTPAGE, IDD_DLG_ABOUTPAGE_RTL};
}
MaskedPicture AboutPage::logo() const {
    return {105, 106, IDC_BITMAP_HOLDER};
}
std::span<const SettingRow> AboutPage::rows() const {
    return kRows;
}

void AboutPage::addLine(int list, const std::u16string& line) const {
    SendMessageW(control(list), LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(line.c_str()));
}

// --- the driver's files

void AboutPage::addFile(const std::u16string& path) const {
    std::u16string name = upperAscii(fileName(path));
    name.resize(std::max<std::size_t>(name.size(), 12), u' ');
    addLine(IDC_LB_FILELIST, name + u"\t\t" + versionOrDate(path));
}

void AboutPage::onOpen() {
    const HANDLE printer = sheet.core ? sheet.core->hPrinter : nullptr;
    const auto driver = driverInfo<DRIVER_INFO_3W>(printer);
    if (!driver) return;
    const std::vector<std::u16string> others = textsOf(driver->pDependentFiles);

    // The library of texts gives the driver's version; without it the last file does.
    const std::u16string texts = componentName(printer, Component::Texts);
    auto known = std::find_if(others.begin(), others.end(),
                              [&](const std::u16string& path) { return equalNoCase(fileName(path), texts); });
    if (known == others.end() && !others.empty()) --known;
    const std::u16string version = known == others.end() ? std::u16string() : versionOrDate(*known);
    SetWindowTextW(control(IDS_PRINTER_NAME),
                   formatText(u"%s  (%s)", {driver->pName, version.c_str()}).c_str());

    constexpr int kColumn[] = {92, 96};  // of the two tabs, behind the longest name
    SendMessageW(control(IDC_LB_FILELIST), LB_SETTABSTOPS, std::size(kColumn),
                 reinterpret_cast<LPARAM>(kColumn));
    for (const WCHAR* const file :
         {driver->pDataFile, driver->pDriverPath, driver->pConfigFile, driver->pHelpFile})
        if (file && *file) addFile(file);
    for (const std::u16string& file : others) addFile(file);
    if (const auto processor = printProcessorPath(printer); processor && !versionOrDate(*processor).empty())
        addFile(*processor);
    SendMessageW(control(IDC_LB_FILELIST), LB_SETCURSEL, 0, 0);
}

// --- how the printer was configured

void AboutPage::addStatus(int text, const std::optional<std::u16string>& date) const {
    addLine(IDC_LB_NOTIFICATION, sheet.text(text) + (date ? u' ' + *date : std::u16string()));
}

void AboutPage::onActivate() {
    enum Text {
        LastConfigured = 3044,
        Default,
        Automatic,
        NotAutomatic,
        NotAttempted,
        Administrator,
        AdministratorNotApplied,
        NoAdministrator,
        ByUser = 3076,
        ByAdministrator
    };
    SendMessageW(control(IDC_LB_NOTIFICATION), LB_RESETCONTENT, 0, 0);
    const HANDLE printer = sheet.core ? sheet.core->hPrinter : nullptr;
    if (!printer) return;
    const auto installed = dayIn(printer, u"InstallDate");

    const int automatic = storedState(printer);
    if (automatic == 1) addStatus(NotAttempted);
    if (automatic == 2) addStatus(NotAutomatic);
    if (automatic == 3) addStatus(Automatic, installed);

    const DWORD preferences = readPrinterNumber(printer, nullptr, u"KFGStatus").value_or(0);
    if (preferences == 1) addStatus(NoAdministrator);
    if (preferences == 2) addStatus(AdministratorNotApplied);
    if (preferences == 3) addStatus(Administrator, installed);
    const bool administered =
        preferences == 3 && readPrinterNumber(printer, nullptr, u"PrnPropChng") == DWORD{1};

    const auto changed = dayIn(printer, u"NotifyDate");
    addStatus(LastConfigured, changed ? changed : installed);
    addStatus(changed ? ByUser : automatic == 3 ? Automatic : administered ? ByAdministrator : Default);
}
