// Text files of "[section]" and "key=value" lines, read for whatever they hold and changed line by line.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

class IniFile {
public:
    /// UTF-16 and UTF-8 when the bytes begin with their mark, else text in the machine's code page.
    explicit IniFile(std::string_view bytes);
    std::string bytes() const;  // in the encoding that was read

    std::vector<std::u16string> sections() const;
    std::vector<std::u16string> keys(std::u16string_view section) const;
    std::optional<std::u16string> value(std::u16string_view section, std::u16string_view key) const;

    /// All other lines stay as they are, comments too.
    void set(std::u16string_view section, std::u16string_view key, std::u16string_view value);
    void removeKey(std::u16string_view section, std::u16string_view key);
    void removeSection(std::u16string_view section);

private:
    enum class Encoding { Ansi, Utf8, Utf16 };
    struct Range {
        std::size_t heading, end;  // lines; heading == end: no such section
    };
    Range find(std::u16string_view section) const;
    std::size_t lineOf(const Range& range, std::u16string_view key) const;

    Encoding encoding_ = Encoding::Ansi;
    std::vector<std::u16string> lines_;
};

}  // namespace platform
