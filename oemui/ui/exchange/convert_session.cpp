/*
 * Gives a process or a session a registry path and reads and writes the values there. An object
 * holds just the path, so whoever builds the same one shares the state, be it the converting
 * program or a sheet. Settings lead to their key through the session marked in them. The questions
 * about a running conversion and the record of written parts rest on these keys and end with
 * remove().
 */
#include "exchange/convert_session.h"

#include <objbase.h>

#include "exchange/session_tag.h"
#include "owned.h"
#include "registry_value.h"
#include "settings/user_store.h"
#include "text.h"

// Process 1234 gets a name ending in ZVProcID1234. A session's GUID starts with a brace, so the
// two kinds can't collide.
static std::u16string pathFor(std::u16string_view identifier) {
    return std::u16string(kMakerKey) + u"ZVProcID" + std::u16string(identifier);
}

static constexpr WCHAR kOwner[] = u"ProcessStarted";

// Tells apart two processes that had the same number one after the other. High part 31 and low
// part 5 become "31.5".
static std::u16string processStart() {
    FILETIME started{}, unused{};
    GetProcessTimes(GetCurrentProcess(), &started, &unused, &unused, &unused);
    return formatText(u"%u.%u", {started.dwHighDateTime, started.dwLowDateTime});
}

SessionKey SessionKey::forProcess() {
    const SessionKey key(pathFor(formatText(u"%u", {GetCurrentProcessId()})));
    const auto owner = key.text(kOwner);
    // Another start time means that the key was left by an earlier process, so its values go
    // before they are taken for this one's. A key without an owner is kept.
    if (owner && *owner != processStart()) key.remove();
    return key;
}

bool SessionKey::begin() const {
    return write(kOwner, processStart());
}

SessionKey SessionKey::forSession(const GUID& session) {
    // A GUID takes 38 characters with its braces and hyphens, and one more for the terminator.
    WCHAR text[40] = {};
    StringFromGUID2(session, text, std::size(text));
    return SessionKey(pathFor(textIn(text)));
}

std::optional<SessionKey> SessionKey::forSettings(const PrivateDevmode* settings) {
    if (!settings) return forProcess();
    const auto bytes = bytesOf(*settings);
    if (bytes.empty()) return {};
    const auto session = sessionIn(bytes);
    // Settings without a mark, or with an empty one, belong to the process.
    return session && *session != GUID{} ? forSession(*session) : forProcess();
}

SessionKey SessionKey::below(std::u16string_view name) const {
    return SessionKey(path + u'\\' + std::u16string(name));
}

std::optional<StoredValue> SessionKey::read(const WCHAR* name) const {
    return readRegistryValue(HKEY_CURRENT_USER, path.c_str(), name);
}

std::optional<std::u16string> SessionKey::text(const WCHAR* name) const {
    const auto value = read(name);
    if (!value || value->type != REG_SZ) return {};
    return value->text();
}

std::vector<NamedText> SessionKey::texts() const {
    std::vector<NamedText> found;
    RegistryKey key;
    if (RegOpenKeyExW(HKEY_CURRENT_USER, path.c_str(), 0, KEY_READ, key.receive()) != ERROR_SUCCESS)
        return found;
    // The longest name that Windows allows for a registry value, without its terminator.
    constexpr std::size_t kLongestValueName = 16383;
    std::u16string name(kLongestValueName + 1, u'\0');
    for (DWORD index = 0;; ++index) {
        // Holds the room on the way in and the length on the way out, so it has to be reset for
        // each value. After "TicketType" it would be 10, too little for a longer name.
        auto characters = static_cast<DWORD>(name.size());
        // The end of the list arrives as an error too, so whatever was found until then is
        // returned.
        if (RegEnumValueW(key.get(), index, name.data(), &characters, nullptr, nullptr, nullptr, nullptr) !=
            ERROR_SUCCESS)
            return found;
        const auto value = readRegistryValue(key.get(), name.c_str());
        // The buffer keeps its full size, so the name is cut to its length. Values of other types
        // are left out.
        if (value && value->type == REG_SZ) found.push_back({name.substr(0, characters), value->text()});
    }
}

bool SessionKey::write(const WCHAR* name, std::u16string_view text) const {
    // A view needn't end in a terminator, but REG_SZ is stored with one: "TRUE" takes 5
    // characters, 10 bytes.
    const std::u16string terminated(text);
    return writeRegistryValue(HKEY_CURRENT_USER, path.c_str(), name, REG_SZ, terminated.c_str(),
                              static_cast<DWORD>((terminated.size() + 1) * sizeof(WCHAR)));
}
bool SessionKey::write(const WCHAR* name, DWORD number) const {
    return writeRegistryValue(HKEY_CURRENT_USER, path.c_str(), name, REG_DWORD, &number, sizeof number);
}

void SessionKey::remove() const {
    deleteRegistryTree(path);
}

static bool saysTrue(const PrivateDevmode* settings, const WCHAR* name) {
    const auto session = SessionKey::forSettings(settings);
    // A missing value, and one of another type, counts as not true.
    return session && session->text(name) == u"TRUE";
}
bool isConverting(const PrivateDevmode* settings) {
    return saysTrue(settings, kConverting);
}
bool isConvertingToTicket(const PrivateDevmode* settings) {
    return saysTrue(settings, kConvertingToTicket);
}

static constexpr WCHAR kWrittenParts[] = u"WrittenParts";

DWORD writtenParts() {
    const auto parts = SessionKey::forProcess().read(kWrittenParts);
    return parts ? parts->number().value_or(0) : 0;
}
void noteWrittenPart(DWORD part) {
    // Adds to what is there: 1 followed by 2 gives 3. The sum lasts until the process's key is
    // removed.
    SessionKey::forProcess().write(kWrittenParts, writtenParts() | part);
}
