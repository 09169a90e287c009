// Stored watermarks and shortcuts may come from anybody: reading them must stay within the value, and what
// was written must be read back.
#include "byte_stream.h"

#include <cstdlib>
#include <vector>

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size < 8) return 0;
    const std::span<const BYTE> steps(data, 8);
    // In memory of its own size, so that the sanitizer sees the end.
    const std::vector<BYTE> stored(data + 8, data + size);
    ByteReader reader(stored);
    std::vector<BYTE> copy(stored.size() + 8 * ByteWriter::sizeOfText(0));
    ByteWriter writer(copy);
    std::vector<std::u16string> texts;
    for (const BYTE step : steps) {
        if (step % 3 == 0) {
            writer.byte(reader.byte());
        } else if (step % 3 == 1) {
            writer.dword(reader.dword());
        } else {
            texts.push_back(reader.text());
            writer.text(texts.back());
        }
    }
    if (reader.failed() || writer.failed()) return 0;
    ByteReader again(copy);
    auto text = texts.begin();
    for (const BYTE step : steps) {
        if (step % 3 == 0)
            again.byte();
        else if (step % 3 == 1)
            again.dword();
        else if (again.text() != *text++)
            std::abort();
    }
    return 0;
}
