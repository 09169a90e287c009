// Version records: nested blocks of length, length of the value, kind, key, value and further blocks.
#include <windows.h>

#include <cstring>
#include <filesystem>
#include <memory>

#include "kernel/machine.h"
#include "kernel/text.h"
#include "resources/find.h"

using namespace platform;

namespace {

struct Block {
    const BYTE* start = nullptr;
    std::size_t size = 0;
    std::u16string_view key;
    std::size_t value = 0;  // where it begins
    std::size_t valueBytes = 0;
    bool isText = false;
};

std::size_t aligned(std::size_t place) {
    return (place + 3) / 4 * 4;
}

WORD wordAt(const BYTE* at) {
    WORD word;
    std::memcpy(&word, at, sizeof word);
    return word;
}

/// The block at this place, if it is whole and within its room.
bool readBlock(const BYTE* start, std::size_t room, Block& block) {
    if (room < 8) return false;
    block = {.start = start, .size = wordAt(start), .isText = wordAt(start + 4) == 1};
    if (block.size < 8 || block.size > room) return false;
    std::size_t end = 6;
    while (end + 2 <= block.size && wordAt(start + end) != 0) end += 2;
    if (end + 2 > block.size) return false;
    block.key = {reinterpret_cast<const char16_t*>(start + 6), (end - 6) / 2};
    block.value = aligned(end + 2);
    block.valueBytes = wordAt(start + 2) * std::size_t{block.isText ? 2u : 1u};
    return block.value + block.valueBytes <= block.size || block.valueBytes == 0;
}

bool findChild(const Block& parent, std::u16string_view key, Block& found) {
    for (std::size_t at = aligned(parent.value + parent.valueBytes); at < parent.size;
         at = aligned(at + found.size)) {
        if (!readBlock(parent.start + at, parent.size - at, found)) return false;
        if (equalNoCase(found.key, key)) return true;
    }
    return false;
}

/// Works on the version record of a file, which stays loaded meanwhile.
template <class Work>
auto withRecord(LPCWSTR path, const Work& work) -> decltype(work({})) {
    WCHAR process[MAX_PATH] = {};
    GetModuleFileNameW(nullptr, process, MAX_PATH);
    std::error_code error;
    // The program itself needn't lie on the machine's drives.
    const bool own = equalNoCase(viewOf(path), process) && !std::filesystem::exists(hostPath(process), error);
    const HMODULE library = own ? nullptr : LoadLibraryExW(path, nullptr, LOAD_LIBRARY_AS_DATAFILE);
    if (!library && !own) return {};
    const auto result = work(resourceData(library, RT_VERSION, 1));
    if (library) FreeLibrary(library);
    return result;
}

}  // namespace

DWORD GetFileVersionInfoSizeW(LPCWSTR path, LPDWORD handle) {
    if (handle) *handle = 0;
    return withRecord(path,
                      [](std::span<const std::byte> record) { return static_cast<DWORD>(record.size()); });
}

BOOL GetFileVersionInfoW(LPCWSTR path, DWORD, DWORD bytes, LPVOID data) {
    return withRecord(path, [&](std::span<const std::byte> record) -> BOOL {
        if (record.empty()) return FALSE;
        if (!data || bytes < record.size()) {
            SetLastError(ERROR_INSUFFICIENT_BUFFER);
            return FALSE;
        }
        std::memcpy(data, record.data(), record.size());
        return TRUE;
    });
}

BOOL VerQueryValueW(LPCVOID block, LPCWSTR subBlock, LPVOID* buffer, UINT* length) {
    Block found;
    std::u16string_view path = viewOf(subBlock);
    const auto* const start = static_cast<const BYTE*>(block);
    bool there = block && buffer && readBlock(start, wordAt(start), found);
    while (there && !path.empty()) {
        const std::u16string_view key = path.substr(0, path.find(u'\\'));
        path.remove_prefix(std::min(key.size() + 1, path.size()));
        const Block parent = found;
        if (!key.empty()) there = findChild(parent, key, found);
    }
    if (length)
        *length = there ? static_cast<UINT>(found.isText ? found.valueBytes / 2 : found.valueBytes) : 0;
    if (there) *buffer = const_cast<BYTE*>(found.start + found.value);
    if (!there) SetLastError(ERROR_RESOURCE_TYPE_NOT_FOUND);
    return there;
}
