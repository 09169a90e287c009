// A block of little-endian data that grows as it is written.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace resources {

class Bytes {
public:
    void u8(std::uint32_t value) { data_.push_back(static_cast<std::uint8_t>(value)); }
    void u16(std::uint32_t value) {
        u8(value);
        u8(value >> 8);
    }
    void u32(std::uint32_t value) {
        u16(value);
        u16(value >> 16);
    }
    void units(std::u16string_view text) {
        for (const char16_t unit : text) u16(unit);
    }
    /// A text with the NUL that ends it.
    void text(std::u16string_view text) {
        units(text);
        u16(0);
    }
    void append(const std::vector<std::uint8_t>& other) {
        data_.insert(data_.end(), other.begin(), other.end());
    }
    void align(std::size_t to = 4) { data_.resize((data_.size() + to - 1) / to * to); }
    void putU16(std::size_t at, std::uint32_t value) {
        data_.at(at) = static_cast<std::uint8_t>(value);
        data_.at(at + 1) = static_cast<std::uint8_t>(value >> 8);
    }
    std::size_t size() const { return data_.size(); }
    const std::vector<std::uint8_t>& data() const { return data_; }
    std::vector<std::uint8_t> take() { return std::move(data_); }

private:
    std::vector<std::uint8_t> data_;
};

}  // namespace resources
