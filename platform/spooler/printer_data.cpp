// Printer data: values below the printer's own key in the registry, read and written through its handle.
#include "spooler/answer.h"
#include "spooler/opened_printer.h"
#include "spooler/printers.h"
#include "spooler/storage.h"

namespace platform::spooler {
namespace {

constexpr char16_t kUsualKey[] = u"PrinterDriverData";  // of the calls that name no key

/// The handle's key in the registry, when it may be used so.
DWORD keyOf(HANDLE handle, LPCWSTR key, bool change, std::u16string& path) {
    const auto opened = openedPrinter(handle);
    if (!opened) return ERROR_INVALID_HANDLE;
    if (!key) return ERROR_INVALID_PARAMETER;
    if (!findPrinter(opened->printer)) return ERROR_INVALID_PRINTER_NAME;
    path = printerKey(opened->printer, key);
    return change ? mayChange(*opened) : ERROR_SUCCESS;
}

}  // namespace
}  // namespace platform::spooler

using namespace platform::spooler;

DWORD GetPrinterDataExW(HANDLE printer, LPCWSTR key, LPCWSTR name, LPDWORD type, LPBYTE data, DWORD bytes,
                        LPDWORD needed) {
    std::u16string path;
    if (const DWORD error = keyOf(printer, key, false, path)) return error;
    if (!name || !needed || (!data && bytes != 0)) return ERROR_INVALID_PARAMETER;
    *needed = 0;
    const auto found = storage::value(path, name);
    if (!found) return ERROR_FILE_NOT_FOUND;
    *needed = static_cast<DWORD>(found->data.size());
    if (type) *type = found->type;
    if (bytes < *needed) return ERROR_MORE_DATA;
    if (*needed != 0) std::memcpy(data, found->data.data(), *needed);
    return ERROR_SUCCESS;
}

DWORD SetPrinterDataExW(HANDLE printer, LPCWSTR key, LPCWSTR name, DWORD type, LPBYTE data, DWORD bytes) {
    std::u16string path;
    if (const DWORD error = keyOf(printer, key, true, path)) return error;
    if (!name || (!data && bytes != 0)) return ERROR_INVALID_PARAMETER;
    storage::set(path, name, type, data, bytes);
    return ERROR_SUCCESS;
}

DWORD EnumPrinterDataExW(HANDLE printer, LPCWSTR key, LPBYTE values, DWORD bytes, LPDWORD needed,
                         LPDWORD returned) {
    std::u16string path;
    if (const DWORD error = keyOf(printer, key, false, path)) return error;
    if (!needed || !returned) return ERROR_INVALID_PARAMETER;
    *needed = *returned = 0;
    if (!storage::exists(path)) return ERROR_FILE_NOT_FOUND;
    const std::vector<StoredValue> all = storage::values(path);
    const DWORD error = answerRecords<PRINTER_ENUM_VALUESW>(
        all, values, bytes, needed, returned,
        [](PRINTER_ENUM_VALUESW& record, const StoredValue& value, AnswerTail& tail) {
            record.pValueName = tail.text(value.name);
            record.cbValueName = static_cast<DWORD>((value.name.size() + 1) * 2);
            record.dwType = value.type;
            record.pData = tail.block(value.data);
            record.cbData = static_cast<DWORD>(value.data.size());
        });
    *returned = static_cast<DWORD>(all.size());  // a size query tells the number, too
    return error == ERROR_INSUFFICIENT_BUFFER ? ERROR_MORE_DATA : error;
}

DWORD DeletePrinterDataExW(HANDLE printer, LPCWSTR key, LPCWSTR name) {
    std::u16string path;
    if (const DWORD error = keyOf(printer, key, true, path)) return error;
    if (!name) return ERROR_INVALID_PARAMETER;
    return storage::removeValue(path, name) ? ERROR_SUCCESS : ERROR_FILE_NOT_FOUND;
}

DWORD DeletePrinterKeyW(HANDLE printer, LPCWSTR key) {
    std::u16string path;
    if (const DWORD error = keyOf(printer, key, true, path)) return error;
    const std::u16string_view name = key;
    // The printer itself is no data.
    if (name.find_first_not_of(u'\\') == name.npos) return ERROR_INVALID_PARAMETER;
    return storage::removeKey(path) ? ERROR_SUCCESS : ERROR_FILE_NOT_FOUND;
}

DWORD GetPrinterDataW(HANDLE printer, LPWSTR name, LPDWORD type, LPBYTE data, DWORD bytes, LPDWORD needed) {
    return GetPrinterDataExW(printer, kUsualKey, name, type, data, bytes, needed);
}

DWORD SetPrinterDataW(HANDLE printer, LPWSTR name, DWORD type, LPBYTE data, DWORD bytes) {
    return SetPrinterDataExW(printer, kUsualKey, name, type, data, bytes);
}

DWORD DeletePrinterDataW(HANDLE printer, LPWSTR name) {
    return DeletePrinterDataExW(printer, kUsualKey, name);
}
