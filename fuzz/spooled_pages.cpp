// Any bytes as a document in the spool folder: reading its pages must end, and nothing beyond the bytes is
// read.
#include "spooler/rendering/spooled_pages.h"

#include <winerror.h>

#include <algorithm>
#include <cstdint>
#include <cstring>

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    platform::spooler::PageReader reader(
        [=](std::uint64_t at, void* buffer, std::size_t bytes, std::size_t& read) {
            read = at < size ? std::min<std::size_t>(bytes, size - at) : 0;
            if (read > 0) std::memcpy(buffer, data + at, read);
            return DWORD{ERROR_SUCCESS};
        });
    DWORD pages = 0;
    reader.count(pages);
    for (DWORD page = 1; page <= pages; ++page) {
        const auto metafile = reader.metafile(page);
        const DEVMODEW* const devmode = reader.devmode(page);
        if (metafile.empty() || (devmode && devmode->dmSize < offsetof(DEVMODEW, dmOrientation)))
            std::abort();
    }
    return 0;
}
