// Cabinet files: folders of data blocks, stored or MSZIP-compressed, and the files cut from them.
#pragma once

#include <windef.h>

#include <filesystem>
#include <fstream>
#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

namespace platform {

/// What is wrong with a cabinet, and the system error that says it.
class CabinetError : public std::runtime_error {
public:
    CabinetError(const std::string& what, DWORD code) : std::runtime_error(what), code_(code) {}
    DWORD code() const { return code_; }

private:
    DWORD code_;
};

struct CabinetFile {
    std::u16string name;
    DWORD size = 0;
    DWORD offset = 0;  // within the folder's unpacked data
    WORD folder = 0;
    WORD date = 0, time = 0, attributes = 0;
};

class Cabinet {
public:
    /// Reads the list of files.
    explicit Cabinet(const std::filesystem::path& path);
    const std::vector<CabinetFile>& files() const { return files_; }
    /// Unpacks one file piece by piece, checking every block. Files in their order are read in one go.
    void extract(const CabinetFile& file,
                 const std::function<void(const char* data, std::size_t size)>& write);

private:
    struct Folder {
        DWORD start = 0;
        WORD blocks = 0;
        WORD compression = 0;
    };

    std::vector<BYTE> read(std::size_t size);
    std::u16string readName(WORD attributes);
    void readFolders(std::size_t count, std::size_t reserved);
    void readFiles(std::size_t count);
    void openFolder(WORD folder);
    void nextBlock();
    std::vector<BYTE> unpacked(const std::vector<BYTE>& packed, std::size_t size) const;
    [[noreturn]] void fail(const std::string& what) const;

    std::filesystem::path path_;
    std::ifstream in_;
    std::size_t blockReserve_ = 0;
    std::vector<Folder> folders_;
    std::vector<CabinetFile> files_;

    // Where reading stands: the folder, its next block, and the last one unpacked.
    int folder_ = -1;
    std::size_t blocksLeft_ = 0;
    std::streamoff nextBlock_ = 0;
    std::uint64_t blockStart_ = 0;
    std::vector<BYTE> block_;
};

}  // namespace platform
