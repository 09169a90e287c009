// What the library exports. One document is open at a time, between start and end.
#include <optional>

#include "configuration.h"
#include "files.h"
#include "kfg_exports.h"
#include "text.h"

namespace {
bool isRegistered;

struct Opened {
    Configuration configuration;
    std::u16string exportedTo;  // at the end
    bool isNewTicket = false;
};
std::optional<Opened> opened;

std::string utf8(const WCHAR* text) {
    return narrow(textAt(text), CP_UTF8).value_or(std::string());
}

/// The buffer is filled up to its last character, which ends it.
int answer(WCHAR* buffer, std::u16string_view text) {
    const std::size_t capacity = textAt(buffer).size() + 1;
    return text.size() < capacity && copyText(buffer, capacity, text) == S_OK;
}
int answer(WCHAR* buffer, const char* text) {
    return text && answer(buffer, widen(text, CP_UTF8).value_or(std::u16string()));
}
int answerList(WCHAR* buffer, const std::vector<std::string>& names) {
    std::u16string list;
    for (const std::string& name : names) {
        const auto wide = widen(name, CP_UTF8);
        // An empty one would end the list.
        if (wide && !wide->empty()) list += *wide + kKfgNoNames;
    }
    return answer(buffer, list.empty() ? kKfgNoNames : list);
}

bool open(const std::u16string& file) {
    if (!isRegistered || opened || file.empty()) return false;
    opened.emplace();
    if (!opened->configuration.load(file)) opened.reset();
    return opened.has_value();
}
int close() {
    const bool wasOpen = opened.has_value();
    opened.reset();
    return wasOpen;
}
}  // namespace

PLATFORM_EXPORT HRESULT DllRegisterServer() {
    isRegistered = true;
    return S_OK;
}
PLATFORM_EXPORT HRESULT DllUnregisterServer() {
    isRegistered = false;
    return S_OK;
}

PLATFORM_EXPORT int KFGStartConfig(const WCHAR* name, int kind, WCHAR*, int) {
    constexpr int kFile = 4;
    const std::u16string text(textAt(name));
    return open(kind == kFile ? text : shippedConfiguration(text));
}
PLATFORM_EXPORT int KFGEndConfig() {
    return close();
}

PLATFORM_EXPORT int KFGStartExport(const WCHAR* printerName, const WCHAR*, int) {
    const std::u16string name(textAt(printerName)), ticket = wantedTicketOf(name);
    const std::u16string file = configurationOf(name);
    if (!open(file)) return 0;
    opened->isNewTicket = !ticket.empty();
    opened->exportedTo = ticket.empty() ? file : ticket;
    if (ticket.empty()) return 1;
    Configuration earlier;  // the other section was written before
    earlier.load(ticket);
    opened->configuration.takeSettings(earlier);
    return 1;
}
PLATFORM_EXPORT int KFGEndExport() {
    if (!opened) return 0;
    if (opened->isNewTicket) opened->configuration.dropFactory();
    const bool saved = opened->configuration.save(opened->exportedTo);
    close();
    return saved;
}
PLATFORM_EXPORT int saveDOMLocal(const WCHAR* file, WCHAR*) {
    return opened && opened->configuration.save(std::u16string(textAt(file)));
}

PLATFORM_EXPORT int KFGSetContext(const WCHAR* path) {
    return opened && opened->configuration.setContext(utf8(path));
}
PLATFORM_EXPORT int KFGSetContextPRV(const WCHAR* path) {
    if (!KFGSetContext(path)) return 0;
    // Whoever exports a section begins there, and a ticket holds nothing but what is exported.
    if (opened->isNewTicket && utf8(path).starts_with("current/")) opened->configuration.clearContext();
    return 1;
}
PLATFORM_EXPORT int KFGSetContextRelative(const WCHAR* feature) {
    return opened && opened->configuration.enterFeature(utf8(feature));
}
PLATFORM_EXPORT int KFGContextToFlatContext() {
    return opened && !opened->configuration.flatContext().empty();
}
PLATFORM_EXPORT int KFGGetFlatContext(WCHAR* path) {
    return opened && answer(path, opened->configuration.flatContext().c_str());
}

PLATFORM_EXPORT int KFGEnumFeatures(const WCHAR* feature, WCHAR* list) {
    return opened && answerList(list, opened->configuration.features(utf8(feature)));
}
PLATFORM_EXPORT int KFGEnumOptions(const WCHAR* path, WCHAR* list) {
    return opened && answerList(list, opened->configuration.options(utf8(path)));
}
PLATFORM_EXPORT int KFGEnumListToken(WCHAR* name, WCHAR* list) {
    const std::u16string_view all = textAt(list);
    const std::size_t end = all.find(kKfgNoNames);
    if (end == 0 || end == all.npos || !answer(name, all.substr(0, end))) return 0;
    const std::u16string rest(all.substr(end + std::size(kKfgNoNames) - 1));
    copyText(list, all.size() + 1, rest);
    return 1;
}

PLATFORM_EXPORT int KFGGet(const WCHAR* feature, WCHAR* option) {
    return opened && answer(option, opened->configuration.value(utf8(feature)));
}
PLATFORM_EXPORT int KFGGetNamedFeatureAttribute(const WCHAR* feature, const WCHAR* attribute, WCHAR* value) {
    return opened && answer(value, opened->configuration.attribute(utf8(feature), utf8(attribute).c_str()));
}
PLATFORM_EXPORT int KFGSetExport(const WCHAR* feature, const WCHAR* option) {
    return opened && opened->configuration.set(utf8(feature), utf8(option));
}
PLATFORM_EXPORT int KFGCreateChildElement(const WCHAR* flatPath, const WCHAR* element) {
    return opened && opened->configuration.addElement(utf8(flatPath), utf8(element));
}
PLATFORM_EXPORT int KFGRemoveElement(const WCHAR* flatPath) {
    return opened && opened->configuration.removeElement(utf8(flatPath));
}

// The maker's own tools call these; nothing on this system does.
#define NOT_OFFERED(name)        \
    PLATFORM_EXPORT int name() { \
        return 0;                \
    }
NOT_OFFERED(KFGGetLastCOMError)
NOT_OFFERED(KFGCharToWide)
NOT_OFFERED(KFGWideToChar)
NOT_OFFERED(loadDOM)
NOT_OFFERED(loadDOMLocal)
NOT_OFFERED(saveDOM)
NOT_OFFERED(unloadDOM)
NOT_OFFERED(startServer)
NOT_OFFERED(killServer)
NOT_OFFERED(KFGConstraintCheck)
NOT_OFFERED(KFGCountChildElements)
NOT_OFFERED(KFGRestoreDefaults)
NOT_OFFERED(KFGSetFlatContext)
NOT_OFFERED(KFGFlatContextToContext)
NOT_OFFERED(KFGGetContext)
NOT_OFFERED(KFGGetContextPRV)
NOT_OFFERED(KFGSet)
NOT_OFFERED(KFGSetAttribute)
NOT_OFFERED(KFGSetFeatureAttribute)
NOT_OFFERED(KFGSetOptionAttribute)
NOT_OFFERED(KFGSetText)
NOT_OFFERED(KFGSetListSeparator)
NOT_OFFERED(KFGGetText)
NOT_OFFERED(KFGGetPRV)
NOT_OFFERED(KFGGetAttributes)
NOT_OFFERED(KFGGetFeatureAttributes)
NOT_OFFERED(KFGGetNamedAttribute)
NOT_OFFERED(KFGGetOptionAttributes)
NOT_OFFERED(KFGGetNamedOptionAttribute)
NOT_OFFERED(KFGGetListSeparator)
NOT_OFFERED(KFGEnumAttributes)
NOT_OFFERED(KFGEnumFeatureAttributes)
NOT_OFFERED(KFGEnumOptionAttributes)
NOT_OFFERED(KFGEnumChildElements)
NOT_OFFERED(KFGEnumChildElementText)
