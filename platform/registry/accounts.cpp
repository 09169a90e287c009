// Accounts and their identifiers: as text ("S-1-5-32-544"), as stored bytes, and by name.
#include <sddl.h>

#include <algorithm>
#include <cstring>

#include "kernel/text.h"
#include "kernel/users.h"

using namespace platform;

namespace {

/// An identifier as callers hold it: revision, count, six bytes of authority (highest first), then the parts.
struct Sid {
    BYTE revision;
    BYTE count;
    BYTE authority[6];
    DWORD parts[15];
};
// One byte each for revision and count, and six for the authority. The parts follow without
// padding, so a Sid can be copied as plain bytes.
constexpr DWORD kHeadBytes = 8;
constexpr std::size_t kMostParts = 15;

// Covers only the parts in use: S-1-5-32-544 has two, so 8 + 2 * 4 = 16 bytes of the struct's 68.
DWORD sizeOf(const Sid& sid) {
    return kHeadBytes + sid.count * DWORD{4};
}

std::optional<std::uint64_t> takeNumber(std::u16string_view& text, std::uint64_t largest) {
    std::uint64_t number = 0;
    std::size_t digits = 0;
    for (; digits < text.size() && text[digits] >= u'0' && text[digits] <= u'9'; ++digits) {
        number = number * 10 + (text[digits] - u'0');
        // Checked after each digit, so the number has at most 48 bits before the next
        // multiplication and can't overflow 64.
        if (number > largest) return std::nullopt;
    }
    if (digits == 0) return std::nullopt;
    text.remove_prefix(digits);
    return number;
}

std::optional<Sid> parse(std::u16string_view text) {
    if (!equalNoCase(text.substr(0, 4), u"S-1-")) return std::nullopt;
    text.remove_prefix(4);
    const auto authority = takeNumber(text, 0xFFFFFFFFFFFF);
    if (!authority) return std::nullopt;
    Sid sid{.revision = 1};
    for (int byte = 0; byte < 6; ++byte)
        sid.authority[byte] = static_cast<BYTE>(*authority >> (8 * (5 - byte)));
    while (!text.empty()) {
        // The count is checked before a part is stored, so a sixteenth part fails instead of
        // running past the array. "S-1-5-" fails below, for want of digits.
        if (text[0] != u'-' || sid.count == kMostParts) return std::nullopt;
        text.remove_prefix(1);
        const auto part = takeNumber(text, 0xFFFFFFFF);
        if (!part) return std::nullopt;
        sid.parts[sid.count++] = static_cast<DWORD>(*part);
    }
    // "S-1-5" alone is refused: at least one part must follow the authority.
    return sid.count == 0 ? std::nullopt : std::optional(sid);
}

// The revision is written as 1 whatever the struct holds, so callers check with IsValidSid first,
// which also bounds the count.
std::u16string format(const Sid& sid) {
    std::uint64_t authority = 0;
    for (const BYTE byte : sid.authority) authority = authority << 8 | byte;
    std::string text = "S-1-" + std::to_string(authority);
    for (int part = 0; part < sid.count; ++part) text += "-" + std::to_string(sid.parts[part]);
    return toUtf16(text);
}

/// Memory that the caller ends with LocalFree.
template <class Target>
BOOL handOut(const void* data, SIZE_T bytes, Target* target) {
    void* const copy = LocalAlloc(LPTR, bytes);
    if (!copy) return FALSE;
    std::memcpy(copy, data, bytes);
    *target = static_cast<Target>(copy);
    return TRUE;
}

BOOL failWith(DWORD error) {
    SetLastError(error);
    return FALSE;
}

// A null count means that the caller doesn't want this text, which then hinders nothing. The
// comparison is strict to leave room for the NUL: "Users" needs 6 characters.
bool fits(std::u16string_view text, LPCWSTR buffer, const DWORD* characters) {
    return !characters || (buffer && *characters > text.size());
}

/// Counts the NUL when the text didn't fit, and not when it did, as callers expect.
void copyOut(std::u16string_view text, LPWSTR buffer, LPDWORD characters, bool all) {
    if (!characters) return;
    *characters = static_cast<DWORD>(text.size() + (all ? 0 : 1));
    if (all) *std::copy(text.begin(), text.end(), buffer) = u'\0';
}

}  // namespace

BOOL ConvertStringSidToSidW(LPCWSTR text, PSID* sid) {
    if (!text || !sid) return failWith(ERROR_INVALID_PARAMETER);
    const auto parsed = parse(text);
    return parsed ? handOut(&*parsed, sizeOf(*parsed), sid) : failWith(ERROR_INVALID_SID);
}

BOOL ConvertSidToStringSidW(PSID sid, LPWSTR* text) {
    if (!text) return failWith(ERROR_INVALID_PARAMETER);
    if (!IsValidSid(sid)) return failWith(ERROR_INVALID_SID);
    const std::u16string written = format(*static_cast<const Sid*>(sid));
    return handOut(written.c_str(), (written.size() + 1) * 2, text);
}

// Looks at the first two bytes only, so the caller's memory must really hold as many parts as the
// count says.
BOOL IsValidSid(PSID sid) {
    const auto* const bytes = static_cast<const BYTE*>(sid);
    return bytes && bytes[0] == 1 && bytes[1] <= kMostParts;
}

DWORD GetLengthSid(PSID sid) {
    return kHeadBytes + static_cast<const BYTE*>(sid)[1] * DWORD{4};
}

BOOL LookupAccountSidW(LPCWSTR, PSID sid, LPWSTR name, LPDWORD nameCharacters, LPWSTR domain,
                       LPDWORD domainCharacters, SID_NAME_USE* use) {
    if (!IsValidSid(sid)) return failWith(ERROR_INVALID_SID);
    // Accounts hold their identifiers as text, so texts are compared, and both must be written in
    // the same way, without leading zeros.
    const std::u16string wanted = format(*static_cast<const Sid*>(sid));
    for (const Account& account : accounts()) {
        if (account.sid != wanted) continue;
        // Both texts are measured before either is copied. One buffer that is too small holds back
        // both, and the caller gets both sizes from one call.
        const bool all =
            fits(account.name, name, nameCharacters) && fits(account.domain, domain, domainCharacters);
        copyOut(account.name, name, nameCharacters, all);
        copyOut(account.domain, domain, domainCharacters, all);
        if (use) *use = account.use;
        return all ? TRUE : failWith(ERROR_INSUFFICIENT_BUFFER);
    }
    return failWith(ERROR_NONE_MAPPED);
}

BOOL LookupAccountNameW(LPCWSTR, LPCWSTR name, PSID sid, LPDWORD sidBytes, LPWSTR domain,
                        LPDWORD domainCharacters, SID_NAME_USE* use) {
    if (!name || !sidBytes) return failWith(ERROR_INVALID_PARAMETER);
    for (const Account& account : accounts()) {
        const std::u16string full = account.domain + u"\\" + account.name;
        const auto parsed = parse(account.sid);
        // Matches the bare name or domain\name, and the first account that fits either wins. An
        // account whose identifier can't be parsed is passed over.
        if (!parsed || (!equalNoCase(account.name, name) && !equalNoCase(full, name))) continue;
        // A null sid counts as too small, which is how a caller asks for the sizes.
        const bool all =
            sid && *sidBytes >= sizeOf(*parsed) && fits(account.domain, domain, domainCharacters);
        if (all) std::memcpy(sid, &*parsed, sizeOf(*parsed));
        *sidBytes = sizeOf(*parsed);
        copyOut(account.domain, domain, domainCharacters, all);
        if (use) *use = account.use;
        return all ? TRUE : failWith(ERROR_INSUFFICIENT_BUFFER);
    }
    return failWith(ERROR_NONE_MAPPED);
}
