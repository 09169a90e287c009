#include "rules/description/event_hooks.h"

#include "rules/description/xml_node.h"
#include "text.h"

namespace {
constexpr std::size_t kLongestName = 256;

constexpr std::u16string_view kEventNames[] = {
    u"PrinterEventInitPre",  u"PrinterEventInitPost", u"PrinterEventDelete",  u"PrinterEventConnect",
    u"PrinterEventRefresh",  u"DocEventStartDocPre",  u"DocEventCreateDCPre", u"DocEventCreateDCPost",
    u"DocEventStartDocPost", u"DocEventStartPage",    u"DocEventEndPage",     u"DocEventResetDCPre",
    u"DocEventResetDCPost",  u"DocPropSheetInit",     u"DocPropSheetDestroy", u"DevPropSheetInit",
    u"DevPropSheetDestroy",  u"DriverEventInit",      u"DriverEventDelete",   u"CommonUIProp"};
static_assert(std::size(kEventNames) == kDriverEvents);

std::optional<DriverEvent> eventNamed(std::u16string_view name) {
    for (std::size_t i = 0; i < kDriverEvents; ++i)
        if (kEventNames[i] == name) return static_cast<DriverEvent>(i);
    return {};
}

// The first child names the event; each further one names a library, one element deeper.
void readEvent(const XmlNode& element, EventHookTable& table) {
    const XmlNodes parts = element.children();
    const auto event = parts.empty() ? std::nullopt : eventNamed(parts.front().text());
    if (!event) return;
    for (std::size_t i = 1; i < parts.size(); ++i) {
        const XmlNodes inner = parts[i].children();
        const auto library = inner.empty() ? std::nullopt : inner.front().value();
        if (!library) return;
        table[*event].push_back(library->substr(0, kLongestName));
    }
}
}  // namespace

std::u16string_view eventName(DriverEvent event) {
    return kEventNames[static_cast<std::size_t>(event)];
}

std::optional<EventHookTable> readEventHooks(std::u16string_view manifestPath) {
    const ComApartment apartment;
    const XmlNodes events =
        manifestPath.empty() ? XmlNodes() : loadXml(manifestPath).query(u"//events/event");
    if (events.empty()) return {};
    EventHookTable table;
    for (const XmlNode& event : events) readEvent(event, table);
    return table;
}
