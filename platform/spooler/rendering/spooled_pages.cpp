#include "spooler/rendering/spooled_pages.h"

#include <winerror.h>

#include <algorithm>
#include <cstring>

namespace platform::spooler {
namespace {

constexpr char kMark[8] = {'P', 'a', 'g', 'e', 's', ' ', '1', '\n'};
enum Kind : std::uint32_t { kDevmode = 1, kPage = 2 };
struct RecordHead {
    std::uint32_t kind;
    std::uint32_t bytes;
};
constexpr std::size_t kSmallestDevmode = offsetof(DEVMODEW, dmOrientation);
constexpr std::size_t kLargestDevmode = 2 * 65535;

}  // namespace

bool PageWriter::record(std::uint32_t kind, std::span<const BYTE> data) {
    if (data.size() > UINT32_MAX) return false;
    if (!begun_ && !write_(kMark, sizeof kMark)) return false;
    begun_ = true;
    const RecordHead head{kind, static_cast<std::uint32_t>(data.size())};
    return write_(&head, sizeof head) && write_(data.data(), data.size());
}

bool PageWriter::devmode(std::span<const BYTE> devmode) {
    if (devmode.empty() || std::ranges::equal(devmode, devmode_)) return true;
    devmode_.assign(devmode.begin(), devmode.end());
    return record(kDevmode, devmode);
}

bool PageWriter::page(std::span<const BYTE> metafile) {
    return record(kPage, metafile);
}

DWORD PageReader::readWhole(std::uint64_t at, void* buffer, std::size_t bytes) const {
    for (std::size_t done = 0; done < bytes;) {
        std::size_t read = 0;
        const DWORD error = read_(at + done, static_cast<BYTE*>(buffer) + done, bytes - done, read);
        if (error != ERROR_SUCCESS) return error;
        if (read == 0) return done == 0 ? ERROR_NO_MORE_ITEMS : ERROR_INVALID_DATA;
        done += read;
    }
    return ERROR_SUCCESS;
}

DWORD PageReader::readDevmode(std::uint64_t at, std::uint32_t bytes) {
    if (bytes < kSmallestDevmode || bytes > kLargestDevmode) return ERROR_INVALID_DATA;
    // Whoever gets it may take it for a whole DEVMODE.
    auto block = std::make_unique<std::uint64_t[]>(std::max<std::size_t>(bytes, sizeof(DEVMODEW)) / 8 + 1);
    if (readWhole(at, block.get(), bytes) != ERROR_SUCCESS) return ERROR_INVALID_DATA;
    const auto* const devmode = reinterpret_cast<const DEVMODEW*>(block.get());
    if (devmode->dmSize < kSmallestDevmode || devmode->dmSize + std::size_t{devmode->dmDriverExtra} > bytes)
        return ERROR_INVALID_DATA;
    devmodes_.push_back(std::move(block));
    return ERROR_SUCCESS;
}

/// One record more. A page counts when its last byte is there.
DWORD PageReader::readOn() {
    if (next_ == 0) {
        char mark[sizeof kMark];
        if (const DWORD error = readWhole(0, mark, sizeof mark); error != ERROR_SUCCESS) return error;
        if (std::memcmp(mark, kMark, sizeof mark) != 0) return ERROR_INVALID_DATA;
        next_ = sizeof mark;
    }
    RecordHead head;
    if (const DWORD error = readWhole(next_, &head, sizeof head); error != ERROR_SUCCESS) return error;
    const std::uint64_t at = next_ + sizeof head;
    if (head.kind == kDevmode) {
        if (const DWORD error = readDevmode(at, head.bytes); error != ERROR_SUCCESS) return error;
    } else if (head.kind == kPage && head.bytes > 0) {
        BYTE last;
        const DWORD error = readWhole(at + head.bytes - 1, &last, 1);
        if (error != ERROR_SUCCESS) return error == ERROR_NO_MORE_ITEMS ? ERROR_INVALID_DATA : error;
        pages_.push_back({at, head.bytes, static_cast<std::uint32_t>(devmodes_.size())});
    } else {
        return ERROR_INVALID_DATA;
    }
    next_ = at + head.bytes;
    return ERROR_SUCCESS;
}

DWORD PageReader::find(DWORD page) {
    if (page == 0) return ERROR_INVALID_PARAMETER;
    while (pages_.size() < page && ended_ == ERROR_SUCCESS) ended_ = readOn();
    return pages_.size() >= page ? ERROR_SUCCESS : ended_;
}

DWORD PageReader::count(DWORD& pages) {
    const DWORD error = find(UINT32_MAX);
    pages = static_cast<DWORD>(pages_.size());
    return error == ERROR_NO_MORE_ITEMS ? ERROR_SUCCESS : error;
}

std::vector<BYTE> PageReader::metafile(DWORD page) const {
    if (page == 0 || page > pages_.size()) return {};
    const Place& place = pages_[page - 1];
    std::vector<BYTE> data(place.bytes);  // all of it is there: the last byte was read
    if (readWhole(place.at, data.data(), data.size()) != ERROR_SUCCESS) data.clear();
    return data;
}

DEVMODEW* PageReader::devmode(DWORD page) const {
    if (page == 0 || page > pages_.size() || devmodes_.empty()) return nullptr;
    const std::uint32_t read = pages_[page - 1].devmode;
    return reinterpret_cast<DEVMODEW*>(devmodes_[read == 0 ? 0 : read - 1].get());
}

}  // namespace platform::spooler
