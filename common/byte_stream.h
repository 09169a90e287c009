// The stored form of watermarks, shortcuts and device tables: little-endian values and texts one after
// another, without alignment. Values come from other users and versions, so neither side leaves its buffer.
#pragma once

#include <windows.h>
#include <span>
#include <string>
#include <string_view>

inline constexpr std::size_t kLongestStreamText = 256;

/// Reads values in the order in which they were written. Behind the end everything reads as zero or empty,
/// and failed() stays true.
class ByteReader {
public:
    explicit ByteReader(std::span<const BYTE> bytes) : rest(bytes) {}

    /// Empty when there are fewer.
    std::span<const BYTE> take(std::size_t count);
    std::uint8_t byte();
    /// Also reads what ByteWriter::word wrote.
    std::uint32_t dword();
    /// At most 256 characters; one that isn't terminated there ends there.
    std::u16string text();

    std::size_t left() const { return rest.size(); }
    bool failed() const { return ranOut; }

private:
    std::span<const BYTE> rest;
    bool ranOut = false;
};

/// Writes into a zero-filled buffer. What no longer fits isn't written, nor anything after it, and failed()
/// stays true.
class ByteWriter {
public:
    explicit ByteWriter(std::span<BYTE> bytes) : rest(bytes) {}

    /// A place for as many, to be filled; empty when they don't fit.
    std::span<BYTE> take(std::size_t count);
    void byte(std::uint8_t value);
    /// Two bytes in a place of four; the other two keep what the buffer held.
    void word(std::uint16_t value);
    void dword(std::uint32_t value);
    /// The characters (at most 256) and three zero bytes.
    void text(std::u16string_view value);

    std::size_t left() const { return rest.size(); }
    bool failed() const { return ranOut; }

    static constexpr std::size_t sizeOfText(std::size_t characters) { return 2 * characters + 3; }

private:
    std::span<BYTE> rest;
    bool ranOut = false;
};
