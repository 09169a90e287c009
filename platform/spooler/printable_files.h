// What a person's files are, as far as they can be printed.
#pragma once

#include <filesystem>
#include <fstream>
#include <string>

namespace platform::spooler {

/// Throws std::runtime_error, which names the file, when it can't be read.
std::ifstream openFile(const std::filesystem::path& path);

enum class FileKind { Metafile, Text };
/// Throws std::runtime_error, which says what the file is, when it is neither.
FileKind kindOf(const std::filesystem::path& path);

/// The lines of a text, whatever writes it: UTF-8, UTF-16 or the machine's code page, and any kind of line
/// ends.
class TextFile {
public:
    explicit TextFile(const std::filesystem::path& path);
    bool readLine(std::u16string& line);

private:
    enum class Letters { Bytes, Utf16Little, Utf16Big };
    int nextUnit();  // a byte, or two of UTF-16; below 0 at the end

    std::ifstream file_;
    Letters letters_ = Letters::Bytes;
    bool afterReturn_ = false;
};

}  // namespace platform::spooler
