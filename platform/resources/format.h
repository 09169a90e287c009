// How resources lie in a library: a header, a directory in the script's order, then texts and data.
#pragma once

#include <cstdint>

namespace platform {

inline constexpr std::uint32_t kResourceMagic = 0x31534552;  // "RES1"

struct ResourceHeader {
    std::uint32_t magic;
    std::uint32_t count;  // entries that follow
    std::uint32_t bytes;  // of the whole
    std::uint32_t reserved;
};

/// Types and names are numbers, or kTextName and the place of a text that ends with NUL.
inline constexpr std::uint32_t kTextName = 0x80000000;
struct ResourceEntry {
    std::uint32_t type;
    std::uint32_t name;
    std::uint32_t language;
    std::uint32_t offset;
    std::uint32_t size;
};

}  // namespace platform
