#include "device/answer_cache.h"

#include <algorithm>
#include <cstring>

#include "settings/user_store.h"
#include "spooler_query.h"
#include "text.h"

namespace {
constexpr DWORD kNoNumber = 6400;
constexpr std::u16string_view kNoText = u" ";

DWORD firstWordOf(const StoredValue& value) {
    DWORD word = 0;
    std::memcpy(&word, value.bytes.data(), std::min(value.bytes.size(), sizeof word));
    return word;
}

/// Placeholders can't be told from the same answers by their type.
bool isAnswer(const StoredValue& value) {
    const DWORD word = firstWordOf(value);
    return word != kNoNumber && word != kNoText[0];
}
}  // namespace

std::optional<StoredValue> AnswerCache::stored(const std::u16string& name) const {
    return readStoredSetting(printer, kDeviceAnswers, name.c_str());
}

std::optional<DWORD> AnswerCache::firstWord(const std::u16string& name) const {
    const auto value = stored(name);
    return value ? std::optional(firstWordOf(*value)) : std::nullopt;
}

std::optional<DWORD> AnswerCache::number(const std::u16string& name) const {
    const auto value = stored(name);
    return value && isAnswer(*value) ? std::optional(firstWordOf(*value)) : std::nullopt;
}

std::optional<std::u16string> AnswerCache::text(const std::u16string& name) const {
    const auto value = stored(name);
    if (!value || value->type != REG_SZ) return {};
    auto text = value->text();
    return text.empty() || text == kNoText ? std::nullopt : std::optional(std::move(text));
}

std::vector<std::u16string> AnswerCache::texts(const std::u16string& name) const {
    const auto value = stored(name);
    return value ? value->texts() : std::vector<std::u16string>();
}

bool AnswerCache::write(const std::u16string& name, DWORD type, const void* data, std::size_t bytes) const {
    return printer && writeStoredSetting(printer, true, kDeviceAnswers, name.c_str(), type, data,
                                         static_cast<DWORD>(bytes));
}

bool AnswerCache::put(const std::u16string& name, DWORD number) const {
    return write(name, REG_DWORD, &number, sizeof number);
}
bool AnswerCache::put(const std::u16string& name, const StoredValue& value) const {
    return write(name, value.type, value.bytes.data(), value.bytes.size());
}
bool AnswerCache::put(const std::u16string& name, std::u16string_view text) const {
    return put(name, valueOf(text));
}
bool AnswerCache::put(const std::u16string& name, const std::vector<std::u16string>& texts) const {
    return texts.empty() ? (remove(name), true) : put(name, valueOf(texts));
}
bool AnswerCache::put(const std::u16string& name, Placeholder placeholder) const {
    constexpr BYTE kZeroByte = 0;
    switch (placeholder) {
        case Placeholder::Number:
            return put(name, kNoNumber);
        case Placeholder::Text:
            return put(name, kNoText);
        case Placeholder::EmptyText:
            return put(name, std::u16string_view());
        case Placeholder::ZeroByte:
            return write(name, REG_BINARY, &kZeroByte, 1);
        case Placeholder::Zero:
            return put(name, DWORD{0});
    }
    return false;
}

void AnswerCache::remove(const std::u16string& name) const {
    const auto guid = restrictedUserGuid(printer);
    RegistryKey own;
    if (guid && RegOpenKeyExW(HKEY_CURRENT_USER, (kMakerKey + *guid + u'\\' + kDeviceAnswers).c_str(), 0,
                              KEY_SET_VALUE, own.receive()) == ERROR_SUCCESS)
        RegDeleteValueW(own.get(), name.c_str());
    DeletePrinterDataW(printer, const_cast<WCHAR*>(name.c_str()));
}

bool AnswerCache::store(const std::u16string& name, const DeviceAnswer& answer) const {
    const AnswerBytes bytes(answer.bytes);
    const bool isNumber = answer.type == 1 || answer.type == 2 || answer.type == 8;
    const bool isBlock = answer.type == 0 || answer.type == 4 || answer.type == 5;
    if (isNumber && bytes.size() == sizeof(DWORD)) return write(name, REG_DWORD, bytes.data(), bytes.size());
    if (!isBlock) return true;
    if (bytes.empty()) return put(name, std::u16string_view());

    // Whatever a text was expected for is one, strange letters included.
    const TextMark mark = textMarkOf(bytes);
    const auto before = stored(name);
    const bool isText = mark == TextMark::Wide || mark == TextMark::Utf8 || isPrintable(withoutMark(bytes)) ||
                        (before && before->type == REG_SZ);
    const bool isBitmap = mark == TextMark::None && equalNoCase(name, u"MEDIA-NAMES-AVAILABLE");
    if (!isText || isBitmap) return write(name, REG_BINARY, bytes.data(), bytes.size());
    return put(name, answerText(bytes));
}
