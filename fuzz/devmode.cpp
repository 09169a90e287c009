// A DEVMODE comes from any application. The plug-in must take over what is its own, give defaults for all
// else, and never touch memory around either block.
#include <cstdlib>
#include <cstring>
#include <memory>

#include "devmode_view.h"
#include "kernel/machine.h"
#include "owned.h"
#include "settings/app_info.h"
#include "settings/devmode_handling.h"
#include "testing/printers.h"

static HANDLE printer() {
    static const Printer opened = [] {
        platform::useMachineFolder({});
        platform::addPrinter();
        return Printer(u"Test printer", PRINTER_ALL_ACCESS);
    }();
    return opened.get();
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size < 3) return 0;
    const int choice = data[0];
    const std::size_t blockAt = data[1] | data[2] << 8;
    data += 3;
    size -= 3;

    // The DEVMODE lies in memory of just its size; the core has checked that its two parts fit into it.
    constexpr std::size_t kSizes = offsetof(DEVMODEW, dmFields);
    if (size < kSizes) return 0;
    const std::unique_ptr<BYTE[]> bytes(new BYTE[size]);
    std::memcpy(bytes.get(), data, size);
    auto* const input = reinterpret_cast<DEVMODEW*>(bytes.get());
    if (input->dmSize < kSizes || std::size_t{input->dmSize} + input->dmDriverExtra > size) return 0;
    if (blockAt + sizeof(OEM_DMEXTRAHEADER) > input->dmDriverExtra) return 0;
    if ((input->dmSize + blockAt) % alignof(WCHAR)) return 0;  // the core hands out no odd address
    BYTE* const block = bytes.get() + input->dmSize + blockAt;
    if (choice & 1) std::memcpy(block, &kSettingsHeader, sizeof kSettingsHeader);

    DEVMODEW publicPart = publicPartOf(input);
    const auto output = std::make_unique<PrivateDevmode>();
    OEMDMPARAM parameters{sizeof parameters,
                          nullptr,
                          printer(),
                          reinterpret_cast<HANDLE>(0x10000),
                          input,
                          &publicPart,
                          block,
                          output.get(),
                          sizeof *output};
    static AppInfo caller;
    const bool whole = choice & 2;  // with the printer and the caller, which is slower
    const bool merge = choice & 4;
    const bool done = whole ? handleDevmode(merge ? OEMDM_MERGE : OEMDM_CONVERT, &parameters, caller)
                            : (merge ? mergeBlock(&parameters) : convertBlock(&parameters));
    if (!done || !isCurrentBlock(output.get()) || output->watermark.text[255] != 0) std::abort();
    return 0;
}
