// A document of metafile pages as it lies in the spool folder. It can be read while it is still being
// written: a mark, then records of a kind, a length and bytes; a DEVMODE holds for the pages behind it.
#pragma once

#include <wingdi.h>

#include <functional>
#include <memory>
#include <span>
#include <vector>

namespace platform::spooler {

inline constexpr char16_t kSpooledPages[] = u"NT EMF 1.008";

class PageWriter {
public:
    using Write = std::function<bool(const void* data, std::size_t bytes)>;
    explicit PageWriter(Write write) : write_(std::move(write)) {}

    /// One that is already in force isn't written again.
    bool devmode(std::span<const BYTE> devmode);
    bool page(std::span<const BYTE> metafile);

private:
    bool record(std::uint32_t kind, std::span<const BYTE> data);
    const Write write_;
    std::vector<BYTE> devmode_;
    bool begun_ = false;
};

/// Pages are numbered from 1. What lies in memory of a page is where it is.
class PageReader {
public:
    /// Waits for bytes that are still to come; none at the end. Answers a system error code.
    using Read = std::function<DWORD(std::uint64_t at, void* buffer, std::size_t bytes, std::size_t& read)>;
    explicit PageReader(Read read) : read_(std::move(read)) {}

    /// Waits until the page has come: ERROR_NO_MORE_ITEMS when the document ends before it, any other error
    /// when the document can't be read further.
    DWORD find(DWORD page);
    /// Waits for the end of the document.
    DWORD count(DWORD& pages);
    /// The metafile of a page that was found; empty when it can't be read.
    std::vector<BYTE> metafile(DWORD page) const;
    /// Lives as long as the reader. Pages behind the same one share it; null: the document has none.
    DEVMODEW* devmode(DWORD page) const;

private:
    struct Place {
        std::uint64_t at;
        std::uint32_t bytes;
        std::uint32_t devmode;  // how many were read before it
    };
    DWORD readOn();
    DWORD readDevmode(std::uint64_t at, std::uint32_t bytes);
    DWORD readWhole(std::uint64_t at, void* buffer, std::size_t bytes) const;
    const Read read_;
    std::vector<Place> pages_;
    std::vector<std::unique_ptr<std::uint64_t[]>> devmodes_;
    std::uint64_t next_ = 0;
    DWORD ended_ = 0;  // why there is nothing more
};

}  // namespace platform::spooler
