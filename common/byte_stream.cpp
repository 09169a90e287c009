/*
 * Reads and writes little-endian values over a span that shrinks from the front. Every access goes
 * through take, which checks the length; after the first one that doesn't fit, all later ones fail
 * too, even smaller ones.
 */
#include "byte_stream.h"

#include <algorithm>

template <class Byte>
static std::span<Byte> takeFrom(std::span<Byte>& rest, std::size_t count, bool& ranOut) {
    // Compares before cutting: a count beyond the end would be undefined for first and subspan.
    if (ranOut || count > rest.size()) {
        ranOut = true;
        return {};
    }
    const std::span<Byte> taken = rest.first(count);
    rest = rest.subspan(count);
    return taken;
}

std::span<const BYTE> ByteReader::take(std::size_t count) {
    return takeFrom(rest, count, ranOut);
}
std::span<BYTE> ByteWriter::take(std::size_t count) {
    return takeFrom(rest, count, ranOut);
}

std::uint8_t ByteReader::byte() {
    const auto bytes = take(1);
    return bytes.empty() ? 0 : bytes[0];
}

std::uint32_t ByteReader::dword() {
    const auto bytes = take(4);
    if (bytes.empty()) return 0;
    // The top byte is made unsigned before the shift, which could otherwise reach the sign bit of
    // an int.
    return bytes[0] | bytes[1] << 8 | bytes[2] << 16 | static_cast<std::uint32_t>(bytes[3]) << 24;
}

std::u16string ByteReader::text() {
    std::u16string result;
    if (ranOut) return result;
    while (result.size() < kLongestStreamText) {
        const std::size_t at = result.size() * 2;
        if (at + 2 > rest.size()) break;
        const auto unit = static_cast<WCHAR>(rest[at] | rest[at + 1] << 8);
        if (unit == 0) break;
        result += unit;
    }
    // Skips characters and ending together, 7 bytes for "AB". If the ending is cut short, the text
    // is still returned, but failed() becomes true.
    take(ByteWriter::sizeOfText(result.size()));
    return result;
}

void ByteWriter::byte(std::uint8_t value) {
    if (const auto bytes = take(1); !bytes.empty()) bytes[0] = value;
}

void ByteWriter::word(std::uint16_t value) {
    const auto bytes = take(4);
    if (bytes.empty()) return;
    bytes[0] = LOBYTE(value);
    bytes[1] = HIBYTE(value);
}

void ByteWriter::dword(std::uint32_t value) {
    for (BYTE& target : take(4)) {
        target = static_cast<BYTE>(value);
        value >>= 8;
    }
}

void ByteWriter::text(std::u16string_view value) {
    // Ends at the first zero character, as the reader would stop there.
    value = value.substr(0, std::min(value.find(u'\0'), kLongestStreamText));
    const auto bytes = take(sizeOfText(value.size()));
    if (bytes.empty()) return;
    auto target = bytes.begin();
    for (const WCHAR unit : value) {
        *target++ = LOBYTE(unit);
        *target++ = HIBYTE(unit);
    }
    std::fill(target, bytes.end(), BYTE{0});
}
