#include "kernel/codepages.h"

#include <windows.h>

#include <iconv.h>
#include <array>
#include <map>
#include <memory>
#include <mutex>
#include <unordered_map>

#include "kernel/copy_text.h"
#include "kernel/system_settings.h"
#include "kernel/text.h"

namespace platform {
namespace {

struct LeadBytes {
    UINT codePage;
    BYTE first, last, firstAgain, lastAgain;
};
constexpr LeadBytes kDoubleByte[] = {
    {932, 0x81, 0x9F, 0xE0, 0xFC}, {936, 0x81, 0xFE, 1, 0}, {949, 0x81, 0xFE, 1, 0}, {950, 0x81, 0xFE, 1, 0}};

bool isLeadByte(UINT codePage, BYTE byte) {
    for (const LeadBytes& entry : kDoubleByte)
        if (entry.codePage == codePage)
            return (byte >= entry.first && byte <= entry.last) ||
                   (byte >= entry.firstAgain && byte <= entry.lastAgain);
    return false;
}

/// One character between two encodings of the host; empty when it has no counterpart.
class Converter {
public:
    Converter(const std::string& to, const std::string& from)
        : state_(iconv_open(to.c_str(), from.c_str())) {}
    Converter(const Converter&) = delete;
    Converter& operator=(const Converter&) = delete;
    ~Converter() {
        if (valid()) iconv_close(state_);
    }
    bool valid() const { return state_ != reinterpret_cast<iconv_t>(-1); }
    std::string operator()(std::string character) const {
        std::array<char, 8> result{};
        char* in = character.data();
        char* out = result.data();
        std::size_t inLeft = character.size(), outLeft = result.size();
        iconv(state_, nullptr, nullptr, nullptr, nullptr);
        if (iconv(state_, &in, &inLeft, &out, &outLeft) != 0) return {};
        return {result.data(), result.size() - outLeft};
    }

private:
    iconv_t state_;
};

/// A code page with one or two bytes for a character, as tables.
struct CodePage {
    std::array<char16_t, 256> single{};  // 0: a lead byte
    std::unordered_map<std::uint16_t, char16_t> pairs;
    std::unordered_map<char16_t, std::string> bytes;

    explicit CodePage(UINT number) {
        const std::string name = "CP" + std::to_string(number);
        const Converter toUnicode("UTF-16LE", name), fromUnicode(name, "UTF-16LE");
        valid = toUnicode.valid() && fromUnicode.valid();
        for (unsigned byte = 0; valid && byte < 256; ++byte) {
            if (isLeadByte(number, static_cast<BYTE>(byte))) {
                for (unsigned second = 0x40; second < 0xFF; ++second)
                    if (const char16_t unit =
                            add({static_cast<char>(byte), static_cast<char>(second)}, toUnicode, fromUnicode))
                        pairs[static_cast<std::uint16_t>(byte << 8 | second)] = unit;
                continue;
            }
            single[byte] = add({static_cast<char>(byte)}, toUnicode, fromUnicode);
            // Bytes without a character stand for the control codes of the same number.
            if (!single[byte])
                bytes.emplace(single[byte] = static_cast<char16_t>(byte),
                              std::string{static_cast<char>(byte)});
        }
    }
    char16_t add(const std::string& coded, const Converter& toUnicode, const Converter& fromUnicode) {
        const std::string unit = toUnicode(coded);
        if (unit.size() != 2) return 0;
        const auto character =
            static_cast<char16_t>(static_cast<BYTE>(unit[0]) | static_cast<BYTE>(unit[1]) << 8);
        const std::string back = fromUnicode(unit);  // of two codes for one character, the usual one
        bytes.emplace(character, back.empty() ? coded : back);
        return character;
    }
    bool valid = false;
};

const CodePage* codePage(UINT number) {
    static auto* const known = new std::map<UINT, CodePage>;
    static std::mutex lock;
    std::lock_guard guard(lock);
    const CodePage& page = known->try_emplace(number, number).first->second;
    return page.valid ? &page : nullptr;
}

UINT realCodePage(UINT codePage) {
    return codePage == CP_ACP ? GetACP() : codePage;
}

/// False when strict and some bytes are no text.
bool decode(const CodePage& page, std::string_view text, bool strict, std::u16string& result) {
    for (std::size_t at = 0; at < text.size(); ++at) {
        const auto byte = static_cast<BYTE>(text[at]);
        char16_t unit = page.single[byte];
        if (!unit && byte) {
            const auto second = at + 1 < text.size() ? static_cast<BYTE>(text[at + 1]) : 0;
            const auto found = page.pairs.find(static_cast<std::uint16_t>(byte << 8 | second));
            if (second) ++at;
            if (found == page.pairs.end() && strict) return false;
            unit = found == page.pairs.end() ? u'\u30FB' : found->second;
        }
        result += unit;
    }
    return true;
}

std::string encode(const CodePage& page, std::u16string_view text, std::string_view fallback,
                   bool& usedFallback) {
    std::string result;
    for (std::size_t at = 0; at < text.size(); ++at) {
        const auto found = page.bytes.find(text[at]);
        if (found != page.bytes.end()) {
            result += found->second;
            continue;
        }
        result += fallback;
        usedFallback = true;
        // A pair of surrogates is one character.
        if ((text[at] & 0xFC00) == 0xD800 && at + 1 < text.size() && (text[at + 1] & 0xFC00) == 0xDC00) ++at;
    }
    return result;
}

/// A negative length: up to and with the end mark.
template <class Character>
std::basic_string_view<Character> input(const Character* text, int length) {
    if (length >= 0) return {text, static_cast<std::size_t>(length)};
    return {text, std::char_traits<Character>::length(text) + 1};
}

template <class Character>
int answer(const std::basic_string<Character>& result, Character* buffer, int size) {
    if (size == 0) return static_cast<int>(result.size());
    const bool fits = result.size() <= static_cast<std::size_t>(size);
    std::copy_n(result.data(), fits ? result.size() : static_cast<std::size_t>(size), buffer);
    if (!fits) SetLastError(ERROR_INSUFFICIENT_BUFFER);
    return fits ? static_cast<int>(result.size()) : 0;
}

}  // namespace

std::u16string fromAnsi(std::string_view text) {
    std::u16string result;
    if (const CodePage* const page = codePage(GetACP())) decode(*page, text, false, result);
    return result;
}

std::string toAnsi(std::u16string_view text) {
    bool usedFallback = false;
    const CodePage* const page = codePage(GetACP());
    return page ? encode(*page, text, "?", usedFallback) : std::string();
}

}  // namespace platform

using namespace platform;

UINT GetACP() {
    return systemSettings().ansiCodePage;
}

BOOL IsDBCSLeadByteEx(UINT codePage, BYTE character) {
    return isLeadByte(realCodePage(codePage), character);
}

int MultiByteToWideChar(UINT number, DWORD flags, LPCSTR text, int bytes, LPWSTR buffer, int characters) {
    if (!text || bytes == 0 || characters < 0 || (characters && !buffer))
        return SetLastError(ERROR_INVALID_PARAMETER), 0;
    const std::string_view source = input(text, bytes);
    const bool strict = (flags & MB_ERR_INVALID_CHARS) != 0;
    std::u16string result;
    bool valid = true;
    if (number == CP_UTF8) {
        result = toUtf16(source);
        valid = !strict || toUtf8(result) == source;
    } else if (const CodePage* const page = codePage(realCodePage(number))) {
        valid = decode(*page, source, strict, result);
    } else {
        return SetLastError(ERROR_INVALID_PARAMETER), 0;
    }
    if (!valid) return SetLastError(ERROR_NO_UNICODE_TRANSLATION), 0;
    return answer(result, buffer, characters);
}

int WideCharToMultiByte(UINT number, DWORD, LPCWSTR text, int characters, LPSTR buffer, int bytes,
                        LPCSTR defaultCharacter, LPBOOL usedDefault) {
    if (!text || characters == 0 || bytes < 0 || (bytes && !buffer))
        return SetLastError(ERROR_INVALID_PARAMETER), 0;
    const std::u16string_view source = input(text, characters);
    bool usedFallback = false;
    std::string result;
    if (number == CP_UTF8) {
        result = toUtf8(source);
    } else if (const CodePage* const page = codePage(realCodePage(number))) {
        result = encode(*page, source, defaultCharacter ? defaultCharacter : "?", usedFallback);
    } else {
        return SetLastError(ERROR_INVALID_PARAMETER), 0;
    }
    if (usedDefault) *usedDefault = usedFallback;
    return answer(result, buffer, bytes);
}
