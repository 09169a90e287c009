#include "exchange/session_tag.h"

#include <algorithm>
#include <cstring>

#include "settings/private_sections.h"

namespace {
/// Where the first mark names its session; the wanted one, when one is given. A mark may lie at any byte, so
/// each is copied before it is looked at.
std::optional<std::size_t> findSession(std::span<const BYTE> bytes, const GUID* wanted = nullptr) {
    for (std::size_t start = 0; start + sizeof(ConvertSessionTag) <= bytes.size(); ++start) {
        if (std::memcmp(&bytes[start], &kFreeSessionTag, sizeof(std::uint32_t)) != 0) continue;
        ConvertSessionTag tag;
        std::memcpy(&tag, &bytes[start], sizeof tag);
        if (wanted && std::memcmp(tag.session, wanted, sizeof tag.session) != 0) continue;
        std::memset(tag.session, 0, sizeof tag.session);
        if (std::memcmp(&tag, &kFreeSessionTag, sizeof tag) == 0)
            return start + offsetof(ConvertSessionTag, session);
    }
    return {};
}

bool writeSession(std::span<BYTE> bytes, std::optional<std::size_t> place, const GUID& session) {
    if (place) std::memcpy(&bytes[*place], &session, sizeof session);
    return place.has_value();
}
}  // namespace

std::optional<GUID> sessionIn(std::span<const BYTE> bytes) {
    const auto place = findSession(bytes);
    if (!place) return {};
    GUID session;
    std::memcpy(&session, &bytes[*place], sizeof session);
    return session;
}

bool stampSession(std::span<BYTE> bytes, const GUID& session) {
    return writeSession(bytes, findSession(bytes), session);
}
bool clearSession(std::span<BYTE> bytes, const GUID& session) {
    return writeSession(bytes, findSession(bytes, &session), GUID{});
}

std::span<const BYTE> bytesOf(const PrivateDevmode& settings) {
    const std::size_t claimed = settings.header.dwSize;
    if (claimed < sizeof settings.header) return {};
    return {reinterpret_cast<const BYTE*>(&settings), std::min(claimed, sizeof settings)};
}
