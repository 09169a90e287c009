#include "shell/cabinet.h"

#include <windows.h>
#include <zlib.h>

#include <cstring>

#include "kernel/text.h"

namespace platform {
namespace {

constexpr std::size_t kLargestBlock = 32768;
constexpr std::size_t kMostExpansion = 6144;  // of a block that couldn't be compressed
constexpr std::size_t kLongestName = 256;
constexpr WORD kHasPrevious = 1, kHasNext = 2, kHasReserve = 4;
constexpr WORD kNameIsUtf8 = 0x80;
enum Compression : WORD { Stored = 0, MsZip = 1, CompressionMask = 0x0F };

WORD u16(const std::vector<BYTE>& data, std::size_t at) {
    return static_cast<WORD>(data.at(at) | data.at(at + 1) << 8);
}
DWORD u32(const std::vector<BYTE>& data, std::size_t at) {
    return u16(data, at) | static_cast<DWORD>(u16(data, at + 2)) << 16;
}

/// Words of four bytes under exclusive or; what is left at the end counts from its last byte.
DWORD checksum(const BYTE* data, std::size_t size, DWORD sum) {
    for (; size >= 4; data += 4, size -= 4)
        sum ^= static_cast<DWORD>(data[0] | data[1] << 8 | data[2] << 16) | static_cast<DWORD>(data[3]) << 24;
    DWORD rest = 0;
    for (std::size_t at = 0; at < size; ++at) rest = rest << 8 | data[at];
    return sum ^ rest;
}

}  // namespace

void Cabinet::fail(const std::string& what) const {
    throw CabinetError(path_.string() + ": " + what, ERROR_INVALID_DATA);
}

Cabinet::Cabinet(const std::filesystem::path& path) : path_(path), in_(path, std::ios::binary) {
    if (!in_ || std::filesystem::is_directory(path))
        throw CabinetError(path.string() + " can't be read", ERROR_FILE_NOT_FOUND);
    const std::vector<BYTE> header = read(36);
    if (std::memcmp(header.data(), "MSCF", 4) != 0 || header[25] != 1) fail("this is no cabinet");
    const WORD flags = u16(header, 30);
    if (flags & (kHasPrevious | kHasNext))
        throw CabinetError(path.string() + ": sets of several cabinets aren't supported",
                           ERROR_NOT_SUPPORTED);
    std::size_t folderReserve = 0;
    if (flags & kHasReserve) {
        const std::vector<BYTE> sizes = read(4);
        folderReserve = sizes[2];
        blockReserve_ = sizes[3];
        read(u16(sizes, 0));
    }
    readFolders(u16(header, 26), folderReserve);
    in_.seekg(u32(header, 16));
    readFiles(u16(header, 28));
}

std::vector<BYTE> Cabinet::read(std::size_t size) {
    std::vector<BYTE> data(size);
    if (!in_.read(reinterpret_cast<char*>(data.data()), static_cast<std::streamsize>(size)))
        fail("the file ends too early");
    return data;
}

std::u16string Cabinet::readName(WORD attributes) {
    std::string name;
    for (char c; in_.get(c) && c != '\0'; name += c)
        if (name.size() >= kLongestName) fail("a file's name is too long");
    if (!in_) fail("the file ends too early");
    if (attributes & kNameIsUtf8) return toUtf16(name);
    std::u16string wide(name.size(), u'\0');
    const int size = MultiByteToWideChar(CP_ACP, 0, name.data(), static_cast<int>(name.size()), wide.data(),
                                         static_cast<int>(wide.size()));
    wide.resize(static_cast<std::size_t>(std::max(size, 0)));
    return wide;
}

void Cabinet::readFolders(std::size_t count, std::size_t reserved) {
    for (; count > 0; --count) {
        const std::vector<BYTE> entry = read(8 + reserved);
        folders_.push_back(
            {u32(entry, 0), u16(entry, 4), static_cast<WORD>(u16(entry, 6) & CompressionMask)});
    }
}

void Cabinet::readFiles(std::size_t count) {
    for (; count > 0; --count) {
        const std::vector<BYTE> entry = read(16);
        CabinetFile file{.size = u32(entry, 0), .offset = u32(entry, 4), .folder = u16(entry, 8)};
        file.date = u16(entry, 10);
        file.time = u16(entry, 12);
        file.attributes = u16(entry, 14);
        file.name = readName(file.attributes);
        if (file.folder >= folders_.size()) fail("a file lies in a folder that isn't there");
        files_.push_back(std::move(file));
    }
}

void Cabinet::openFolder(WORD folder) {
    const Folder& opened = folders_[folder];
    if (opened.compression != Stored && opened.compression != MsZip)
        throw CabinetError(path_.string() + ": this compression isn't supported", ERROR_NOT_SUPPORTED);
    folder_ = folder;
    blocksLeft_ = opened.blocks;
    nextBlock_ = opened.start;
    blockStart_ = 0;
    block_.clear();
}

void Cabinet::nextBlock() {
    if (blocksLeft_ == 0) fail("a file is longer than its folder");
    --blocksLeft_;
    in_.clear();
    in_.seekg(nextBlock_);
    const std::vector<BYTE> head = read(8);
    const std::vector<BYTE> reserve = read(blockReserve_);
    const std::size_t packedSize = u16(head, 4), size = u16(head, 6);
    if (size > kLargestBlock || packedSize > kLargestBlock + kMostExpansion) fail("a block is too large");
    const std::vector<BYTE> packed = read(packedSize);
    // The sum covers the sizes, the reserve and the data; 0 means that none was made.
    const DWORD sum = u32(head, 0), dataSum = checksum(packed.data(), packed.size(), 0);
    std::vector<BYTE> rest(head.begin() + 4, head.end());
    rest.insert(rest.end(), reserve.begin(), reserve.end());
    if (sum != 0 && checksum(rest.data(), rest.size(), dataSum) != sum) fail("a block is damaged");
    nextBlock_ = in_.tellg();
    blockStart_ += block_.size();
    block_ = unpacked(packed, size);
}

/// Each compressed block may refer back to the one before it.
std::vector<BYTE> Cabinet::unpacked(const std::vector<BYTE>& packed, std::size_t size) const {
    if (folders_[static_cast<std::size_t>(folder_)].compression == Stored) {
        if (packed.size() != size) fail("a block is damaged");
        return packed;
    }
    if (packed.size() < 2 || packed[0] != 'C' || packed[1] != 'K') fail("a block is damaged");
    std::vector<BYTE> data(size);
    z_stream stream{};
    stream.next_in = const_cast<BYTE*>(packed.data() + 2);
    stream.avail_in = static_cast<uInt>(packed.size() - 2);
    stream.next_out = data.data();
    stream.avail_out = static_cast<uInt>(size);
    if (inflateInit2(&stream, -MAX_WBITS) != Z_OK) throw std::bad_alloc();
    if (!block_.empty()) inflateSetDictionary(&stream, block_.data(), static_cast<uInt>(block_.size()));
    const int result = inflate(&stream, Z_FINISH);
    inflateEnd(&stream);
    if (result != Z_STREAM_END || stream.avail_out != 0) fail("a block is damaged");
    return data;
}

void Cabinet::extract(const CabinetFile& file,
                      const std::function<void(const char* data, std::size_t size)>& write) {
    if (folder_ != file.folder || file.offset < blockStart_) openFolder(file.folder);
    const std::uint64_t end = std::uint64_t{file.offset} + file.size;
    for (std::uint64_t at = file.offset; at < end;) {
        while (at >= blockStart_ + block_.size()) nextBlock();
        const std::size_t from = static_cast<std::size_t>(at - blockStart_);
        const std::size_t size =
            static_cast<std::size_t>(std::min<std::uint64_t>(block_.size() - from, end - at));
        write(reinterpret_cast<const char*>(block_.data()) + from, size);
        at += size;
    }
}

}  // namespace platform
