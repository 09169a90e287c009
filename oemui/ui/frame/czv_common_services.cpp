// The parts of the common service object that ask the machine, the printer's data and the maker's programs.
#include <shellapi.h>
#include <cstring>

#include "dialog.h"
#include "frame/czv_common.h"
#include "frame/maker_records.h"
#include "frame/memory_options.h"
#include "frame/network_port.h"
#include "frame/printer_queries.h"
#include "frame/product_help.h"
#include "frame/resource_files.h"
#include "frame/user_store.h"
#include "job_text.h"

static BOOL handOut(const std::optional<std::u16string>& text, WCHAR** out) {
    if (!out) return FALSE;
    *out = text ? localText(*text).release() : nullptr;
    return *out != nullptr;
}

// --- the printer

BOOL CZVCommon::BGetPrintProcCaps(HANDLE printer, PRINTPROCESSOR_CAPS_1* capabilities) {
    const auto value = readPrinterValue(printer, nullptr, u"PrintProcCaps_EMF");
    if (!value || !capabilities || value->bytes.size() < sizeof *capabilities) return FALSE;
    std::memcpy(capabilities, value->bytes.data(), sizeof *capabilities);
    return TRUE;
}
BOOL CZVCommon::BPrintProcCanReverse(HANDLE printer) {
    PRINTPROCESSOR_CAPS_1 capabilities;
    return BGetPrintProcCaps(printer, &capabilities) && (capabilities.dwPageOrderFlags & REVERSE_PRINT);
}
BOOL CZVCommon::BIsNetworkPort(const WCHAR* port, WCHAR* address) {
    const auto found = networkAddressOf(textAt(port));
    if (address) copyText(address, 256, found.value_or(std::u16string()));
    return found.has_value();
}

// --- the maker's records

BOOL CZVCommon::BGetBorderlessFormValue(const WCHAR* form) {
    return isBorderlessForm(form);
}
BOOL CZVCommon::BGetToolboxPath(HANDLE printer) {
    return toolboxPath(printer).has_value();
}
BOOL CZVCommon::BSyncToolboxPaths(HANDLE printer) {
    return syncToolboxPaths(printer);
}
BOOL CZVCommon::BIsEwsLinkUsable(HANDLE printer) {
    return isWebLinkUsable(printer);
}
void CZVCommon::VUpdateEwsAddress(Block block) {
    if (!block) return;
    const UserStore store(block->hPrinter, block->pPrinterName, block->pPublicDM);
    if (!store.isPerUser()) updateWebAddress(store.printer());
}
BOOL CZVCommon::BUpdateSerialNumber(Block block) {
    if (!block) return FALSE;
    const UserStore store(block->hPrinter, block->pPrinterName, block->pPublicDM);
    return !store.isPerUser() && updateSerialNumber(store.printer());
}
BOOL CZVCommon::BCreateMakerUserKey(const WCHAR* subKey, const WCHAR* name, const void* data, DWORD bytes) {
    return writeMakerUserValue(subKey, name, data, bytes);
}

BOOL CZVCommon::BReadJobStorageDialogFlag(HANDLE printer, const WCHAR* subKey, const WCHAR* name, BYTE** data,
                                          DWORD* bytes) {
    const auto guid = restrictedUserGuid(printer);
    if (!guid || !name || !data || !bytes) return FALSE;
    const std::u16string below = subKey ? *guid + u'\\' + subKey : *guid;
    const std::u16string path = kMakerKey + below;
    constexpr BYTE kShown = 1;
    if (!readRegistryValue(HKEY_CURRENT_USER, path.c_str(), name) &&
        !writeMakerUserValue(below.c_str(), name, &kShown, sizeof kShown))
        return FALSE;
    const auto value = readRegistryValue(HKEY_CURRENT_USER, path.c_str(), name);
    auto copy = value ? localBlock<BYTE>(value->bytes.size()) : nullptr;
    if (!copy) return FALSE;
    std::copy(value->bytes.begin(), value->bytes.end(), copy.get());
    *bytes = static_cast<DWORD>(value->bytes.size());
    *data = copy.release();
    return TRUE;
}

// --- jobs and options in words

BOOL CZVCommon::BGetJobUserName(WCHAR** name, BOOL remember) {
    return handOut(jobUserName(remember), name);
}
BOOL CZVCommon::BSanitizeJobText(WCHAR* text, const WCHAR* encoding) {
    std::u16string changed(textAt(text));
    if (!sanitizeJobText(changed, jobTextEncoding(textAt(encoding)))) return FALSE;
    copyText(text, textAt(text).size() + 1, changed);
    return TRUE;
}
BOOL CZVCommon::VFormatDate(const SYSTEMTIME& date, WCHAR** text) {
    WCHAR formatted[256];
    if (!GetDateFormatW(LOCALE_USER_DEFAULT, DATE_SHORTDATE, &date, nullptr, formatted, std::size(formatted)))
        return FALSE;
    return handOut(std::u16string(textIn(formatted)), text);
}
BOOL CZVCommon::BParseMemoryRange(int pdl, const char* option, int* lower, int* upper) {
    const auto range = option ? memoryRange(pdl, option) : std::nullopt;
    *lower = range ? range->lower : 0;
    *upper = range ? range->upper : 0;
    return range.has_value();
}
int CZVCommon::IParseMemorySize(const char* option) {
    return option ? memorySize(option) : 0;
}

// --- help and files by language

HWND CZVCommon::HShowControlHelp(HWND window, int control, int topic, const WCHAR* helpFile) {
    return showControlHelp(window, control, topic, helpFile);
}
BOOL CZVCommon::BIsProductHelpAvailable(Block block, int page) {
    return productHelpCommand(block, page).has_value();
}
BOOL CZVCommon::BLaunchProductHelp(Block block, int page, const WCHAR* argument) {
    return startProductHelp(block, page, textAt(argument));
}
BOOL CZVCommon::BGetHelpFilePath(HANDLE printer, WCHAR** path) {
    return handOut(helpFilePath(printer, HelpFile::PopUps), path);
}
BOOL CZVCommon::BGetHlpFilePath(HANDLE printer, WCHAR** path) {
    return handOut(helpFilePath(printer, HelpFile::Old), path);
}
void CZVCommon::VCleanOldResourceFiles(DWORD sheet, Block block) {
    refreshResourceFile(sheet, block, false);
}
void CZVCommon::VCleanOldResourceFilesAlt(DWORD sheet, Block block) {
    refreshResourceFile(sheet, block, true);
}
BOOL CZVCommon::BIsTarnwickInstallDone(Block block) {
    return OptionItems(block).option(u"ZVTarnwick") &&
           readPrinterNumber(block->hPrinter, nullptr, u"InstallationComplete") == DWORD{0};
}
