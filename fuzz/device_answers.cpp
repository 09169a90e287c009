// Whatever a printer answers must be kept in a form that everybody can read back, and its status text must
// never lead past its end.
#include <cstdlib>
#include <vector>

#include "device/answer_cache.h"
#include "device/pen_status.h"
#include "kernel/machine.h"
#include "owned.h"
#include "printer/status_text.h"
#include "settings/user_store.h"
#include "testing/printers.h"

static HANDLE printer() {
    static const Printer opened = [] {
        platform::useMachineFolder({});
        platform::addPrinter();
        createRestrictedUserGuid(u"Test printer");
        return Printer(u"Test printer", PRINTER_ALL_ACCESS);
    }();
    return opened.get();
}

static void keep(BYTE type, const std::vector<BYTE>& bytes, Placeholder placeholder) {
    const AnswerCache cache(printer());
    cache.put(u"X", placeholder);
    if (!cache.store(u"X", {type, bytes})) std::abort();
    const auto value = cache.stored(u"X");
    if (!value) std::abort();
    // Texts end where they say.
    if (value->type == REG_SZ && value->bytes.size() != (value->text().size() + 1) * sizeof(WCHAR))
        std::abort();
    cache.text(u"X");
    cache.number(u"X");
    cache.texts(u"X");
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size < 2) return 0;
    // In memory of its own size, so that the sanitizer sees the end.
    const std::vector<BYTE> bytes(data + 2, data + size);
    keep(data[0] % 9, bytes, static_cast<Placeholder>(data[1] % 5));
    const std::string text(bytes.begin(), bytes.end());
    if (const auto status = PenStatus::decode(statusOf(text).value_or(text))) status->cartridgeSet();
    return 0;
}
