#include "spooler/rendering/document_events.h"

#include <winbase.h>

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <stdexcept>

#include "spooler/printers.h"

namespace platform::spooler {
namespace {

constexpr UINT kRoom = 16;  // there are fewer events

std::vector<DWORD> wantedEvents(const drivercore::DocumentPlugin& plugin) {
    constexpr std::size_t kHead = offsetof(DOCEVENT_FILTER, aDocEventCall);
    alignas(DOCEVENT_FILTER) BYTE buffer[kHead + kRoom * sizeof(DWORD)] = {};
    auto* const filter = reinterpret_cast<DOCEVENT_FILTER*>(buffer);
    filter->cbSize = sizeof buffer;
    filter->cElementsAllocated = kRoom;
    if (plugin.tell(nullptr, DOCUMENTEVENT_QUERYFILTER, 0, nullptr, sizeof buffer, buffer) !=
        DOCUMENTEVENT_SUCCESS)
        return {};
    std::vector<DWORD> events(std::min(filter->cElementsReturned, kRoom));
    std::memcpy(events.data(), buffer + kHead, events.size() * sizeof(DWORD));
    return events;
}

}  // namespace

DocumentEvents::DocumentEvents(std::u16string name) {
    const auto printer = findPrinter(name);
    if (!printer || !findDriver(printer->driver) || !OpenPrinterW(name.data(), &printer_, nullptr)) return;
    try {
        plugin_ = std::make_unique<drivercore::DocumentPlugin>(printer_);
        wanted_ = wantedEvents(*plugin_);
    } catch (const std::runtime_error& error) {  // the document prints without it
        OutputDebugStringA((std::string("Printer driver: ") + error.what() + "\n").c_str());
    }
}

DocumentEvents::~DocumentEvents() {
    plugin_.reset();
    if (printer_) ClosePrinter(printer_);
}

bool DocumentEvents::tell(HDC context, int event, void* in, ULONG inBytes) const {
    if (std::ranges::find(wanted_, static_cast<DWORD>(event)) == wanted_.end()) return true;
    return plugin_->tell(context, event, inBytes, in, 0, nullptr) != DOCUMENTEVENT_FAILURE;
}

}  // namespace platform::spooler
