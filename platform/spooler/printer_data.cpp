// Printer data: values below the printer's own key in the registry, read and written through its handle.
#include <winspool.h>

#include "registry/store.h"
#include "spooler/answer.h"
#include "spooler/opened_printer.h"
#include "spooler/printers.h"

namespace platform::spooler {
namespace {

constexpr char16_t kUsualKey[] = u"PrinterDriverData";  // of the calls that name no key

/// The path behind the handle's key, when it may be used so.
DWORD pathOf(HANDLE handle, LPCWSTR key, bool change, std::u16string& path) {
    // The path is filled in before the permission is tested, so it may be set even when an error
    // comes back; callers use it only after ERROR_SUCCESS.
    const auto opened = openedPrinter(handle);
    if (!opened) return ERROR_INVALID_HANDLE;
    if (!key) return ERROR_INVALID_PARAMETER;
    // A handle can outlive its printer, so the printer's own key is looked for on each call.
    // Without this, setData could create keys for a printer that was deleted.
    if (!findKey(kMachineKey, printerKey(opened->printer))) return ERROR_INVALID_PRINTER_NAME;
    path = printerKey(opened->printer, key);
    return change ? mayChange(*opened) : ERROR_SUCCESS;
}

// Size and type are told before the room is compared. For a value of 12 bytes, a call with no
// buffer and 0 bytes gets ERROR_MORE_DATA with *needed at 12, and a second call with 12 bytes gets
// the data.
DWORD getData(HANDLE printer, LPCWSTR key, LPCWSTR name, LPDWORD type, LPBYTE data, DWORD bytes,
              LPDWORD needed) {
    std::u16string path;
    if (const DWORD error = pathOf(printer, key, false, path)) return error;
    if (!name || !needed || (!data && bytes != 0)) return ERROR_INVALID_PARAMETER;
    *needed = 0;
    const auto found = findValue(findKey(kMachineKey, path), name);
    if (!found) return ERROR_FILE_NOT_FOUND;
    *needed = static_cast<DWORD>(found->data.size());
    if (type) *type = found->type;
    if (bytes < *needed) return ERROR_MORE_DATA;
    // An empty value succeeds even with a null buffer, which memcpy must not be given.
    if (*needed != 0) std::memcpy(data, found->data.data(), *needed);
    return ERROR_SUCCESS;
}

// The key is created when it isn't there yet, so callers needn't make it first. Null data with 0
// bytes stores an empty value.
DWORD setData(HANDLE printer, LPCWSTR key, LPCWSTR name, DWORD type, const BYTE* data, DWORD bytes) {
    std::u16string path;
    if (const DWORD error = pathOf(printer, key, true, path)) return error;
    if (!name || (!data && bytes != 0)) return ERROR_INVALID_PARAMETER;
    putValue(makeKey(kMachineKey, path), {name, type, {data, data + bytes}});
    return ERROR_SUCCESS;
}

// Answers the values of the key as records, with names and data in the tail. A key that isn't
// there is an error, but one without values gives a count of 0.
DWORD listData(HANDLE printer, LPCWSTR key, LPBYTE values, DWORD bytes, LPDWORD needed, LPDWORD returned) {
    std::u16string path;
    if (const DWORD error = pathOf(printer, key, false, path)) return error;
    if (!needed || !returned) return ERROR_INVALID_PARAMETER;
    *needed = *returned = 0;
    const StoreKey at = findKey(kMachineKey, path);
    if (!at) return ERROR_FILE_NOT_FOUND;
    const std::vector<StoredValue> all = valuesOf(at);
    const auto fill = [](PRINTER_ENUM_VALUESW& record, const StoredValue& value, AnswerTail& tail) {
        record.pValueName = tail.text(value.name);
        // In bytes and with the closing zero: "Port" gives (4 + 1) * 2 = 10.
        record.cbValueName = static_cast<DWORD>((value.name.size() + 1) * 2);
        record.dwType = value.type;
        record.pData = tail.block(value.data);
        record.cbData = static_cast<DWORD>(value.data.size());
    };
    const DWORD error = answerRecords<PRINTER_ENUM_VALUESW>(all, values, bytes, needed, returned, fill);
    *returned = static_cast<DWORD>(all.size());  // a size query tells the number, too
    // Calls on printer data tell of a short buffer by ERROR_MORE_DATA, as getData does, while
    // answerRecords uses the code of the printer calls.
    return error == ERROR_INSUFFICIENT_BUFFER ? ERROR_MORE_DATA : error;
}

DWORD deleteData(HANDLE printer, LPCWSTR key, LPCWSTR name) {
    std::u16string path;
    if (const DWORD error = pathOf(printer, key, true, path)) return error;
    if (!name) return ERROR_INVALID_PARAMETER;
    // removeValue tells whether it removed something, so deleting a value twice fails the second
    // time.
    return removeValue(findKey(kMachineKey, path), name) ? ERROR_SUCCESS : ERROR_FILE_NOT_FOUND;
}

// An empty key, or one of backslashes alone, is refused, because its path would lead to the
// printer's own key and the whole printer would go. pathOf has to run first: it turns away a null
// key, from which no view may be made.
DWORD deleteDataKey(HANDLE printer, LPCWSTR key) {
    std::u16string path;
    if (const DWORD error = pathOf(printer, key, true, path)) return error;
    // The printer itself is no data.
    if (std::u16string_view(key).find_first_not_of(u'\\') == std::u16string_view::npos)
        return ERROR_INVALID_PARAMETER;
    const StoreKey at = findKey(kMachineKey, path);
    if (!at) return ERROR_FILE_NOT_FOUND;
    removeKey(at);
    return ERROR_SUCCESS;
}

/// What a call on printer data came to.
template <class Call>
DWORD onData(Call call) {
    // The StoreReading is made before the call and lives until its code is known, so the lookups
    // and copies of one call happen within the same reading. The functions above count on this and
    // make none themselves.
    return codeOf([&] {
        const StoreReading reading;
        return call();
    });
}

}  // namespace
}  // namespace platform::spooler

using namespace platform::spooler;

// This call and the ones below return the error code itself, not a BOOL with the last error behind
// it as the calls on printers do.
DWORD GetPrinterDataExW(HANDLE printer, LPCWSTR key, LPCWSTR name, LPDWORD type, LPBYTE data, DWORD bytes,
                        LPDWORD needed) {
    return onData([&] { return getData(printer, key, name, type, data, bytes, needed); });
}

DWORD SetPrinterDataExW(HANDLE printer, LPCWSTR key, LPCWSTR name, DWORD type, LPBYTE data, DWORD bytes) {
    return onData([&] { return setData(printer, key, name, type, data, bytes); });
}

DWORD EnumPrinterDataExW(HANDLE printer, LPCWSTR key, LPBYTE values, DWORD bytes, LPDWORD needed,
                         LPDWORD returned) {
    return onData([&] { return listData(printer, key, values, bytes, needed, returned); });
}

DWORD DeletePrinterDataExW(HANDLE printer, LPCWSTR key, LPCWSTR name) {
    return onData([&] { return deleteData(printer, key, name); });
}

DWORD DeletePrinterKeyW(HANDLE printer, LPCWSTR key) {
    return onData([&] { return deleteDataKey(printer, key); });
}

// The calls without a key are the Ex calls on kUsualKey, so a value written by one form can be
// read by the other.
DWORD GetPrinterDataW(HANDLE printer, LPWSTR name, LPDWORD type, LPBYTE data, DWORD bytes, LPDWORD needed) {
    return GetPrinterDataExW(printer, kUsualKey, name, type, data, bytes, needed);
}

DWORD SetPrinterDataW(HANDLE printer, LPWSTR name, DWORD type, LPBYTE data, DWORD bytes) {
    return SetPrinterDataExW(printer, kUsualKey, name, type, data, bytes);
}

DWORD DeletePrinterDataW(HANDLE printer, LPWSTR name) {
    return DeletePrinterDataExW(printer, kUsualKey, name);
}
