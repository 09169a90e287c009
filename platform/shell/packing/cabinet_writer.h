// Makes cabinet files, for the driver disk and for tests.
#pragma once

#include <zlib.h>

#include <cstdint>
#include <stdexcept>
#include <string>
#include <vector>

namespace platform::packing {

inline std::string bytes(std::uint64_t value, int count) {
    std::string out;
    for (; count > 0; --count, value >>= 8) out += static_cast<char>(value);
    return out;
}

/// One block of a folder; a compressed one may refer back to the text before it.
inline std::string block(const std::string& text, const std::string& before, bool compressed) {
    std::string packed = text;
    if (compressed) {
        packed.resize(text.size() + 100);
        z_stream stream{};
        deflateInit2(&stream, 9, Z_DEFLATED, -MAX_WBITS, 8, Z_DEFAULT_STRATEGY);
        if (!before.empty())
            deflateSetDictionary(&stream, reinterpret_cast<const Bytef*>(before.data()),
                                 static_cast<uInt>(before.size()));
        stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
        stream.avail_in = static_cast<uInt>(text.size());
        stream.next_out = reinterpret_cast<Bytef*>(packed.data());
        stream.avail_out = static_cast<uInt>(packed.size());
        if (deflate(&stream, Z_FINISH) != Z_STREAM_END) throw std::runtime_error("a block can't be packed");
        packed.resize(stream.total_out);
        deflateEnd(&stream);
        packed = "CK" + packed;
    }
    return bytes(0, 4) + bytes(packed.size(), 2) + bytes(text.size(), 2) + packed;
}

struct Member {
    std::string name, text;
};

/// A cabinet with one folder that holds these files one after the other.
inline std::string cabinet(const std::vector<Member>& members, bool compressed) {
    std::string all, files, blocks;
    for (const Member& member : members) {
        files += bytes(member.text.size(), 4) + bytes(all.size(), 4) + bytes(0, 2) + bytes(0x5A21, 2) +
                 bytes(0, 2) + bytes(0x20, 2) + member.name + '\0';
        all += member.text;
    }
    int count = 0;
    for (std::size_t at = 0; at < all.size(); at += 32768, ++count)
        blocks += block(all.substr(at, 32768), at ? all.substr(at - 32768, 32768) : "", compressed);
    const std::size_t filesAt = 36 + 8, dataAt = filesAt + files.size();
    return "MSCF" + bytes(0, 4) + bytes(dataAt + blocks.size(), 4) + bytes(0, 4) + bytes(filesAt, 4) +
           bytes(0, 4) + bytes(0x0103, 2) + bytes(1, 2) + bytes(members.size(), 2) + bytes(0, 6) +
           bytes(dataAt, 4) + bytes(static_cast<std::uint64_t>(count), 2) + bytes(compressed, 2) + files +
           blocks;
}

}  // namespace platform::packing
