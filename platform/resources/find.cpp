#include "resources/find.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "kernel/modules.h"
#include "kernel/text.h"
#include "resources/format.h"

namespace platform {
namespace {

constexpr LANGID kEnglish = 0x0409;

/// The resources of one library. A damaged block has no entries.
class Directory {
public:
    explicit Directory(HMODULE module) : data_(moduleResources(module)) {
        ResourceHeader header;
        if (data_.size() < sizeof header) return;
        std::memcpy(&header, data_.data(), sizeof header);
        if (header.magic != kResourceMagic || header.bytes > data_.size()) return;
        if (header.count > (header.bytes - sizeof header) / sizeof(ResourceEntry)) return;
        entries_ = {reinterpret_cast<const ResourceEntry*>(data_.data() + sizeof header), header.count};
    }

    std::span<const ResourceEntry> entries() const { return entries_; }

    std::span<const std::byte> dataOf(const ResourceEntry& entry) const {
        if (entry.offset > data_.size() || entry.size > data_.size() - entry.offset) return {};
        return data_.subspan(entry.offset, entry.size);
    }

    /// The number or text as callers know it. Texts end within the block.
    LPCWSTR nameOf(std::uint32_t stored) const {
        if (!(stored & kTextName)) return MAKEINTRESOURCEW(static_cast<int>(stored));
        const std::size_t place = stored & ~kTextName;
        for (std::size_t at = place; place % 2 == 0 && at + 2 <= data_.size(); at += 2)
            if (data_[at] == std::byte{} && data_[at + 1] == std::byte{})
                return reinterpret_cast<LPCWSTR>(data_.data() + place);
        return u"";
    }

    bool matches(std::uint32_t stored, LPCWSTR wanted) const {
        const LPCWSTR name = nameOf(stored);
        if (IS_INTRESOURCE(name) || IS_INTRESOURCE(wanted)) return name == wanted;
        return equalNoCase(name, wanted);
    }

private:
    std::span<const std::byte> data_;
    std::span<const ResourceEntry> entries_;
};

/// "#123" names the number 123.
LPCWSTR plainName(LPCWSTR name) {
    if (IS_INTRESOURCE(name) || name[0] != u'#') return name;
    std::uint32_t number = 0;
    for (const char16_t* digit = name + 1; *digit >= u'0' && *digit <= u'9' && number < 0x10000; ++digit)
        number = number * 10 + (*digit - u'0');
    return MAKEINTRESOURCEW(static_cast<int>(number));
}

/// How well a language serves the user when none was asked for; the first of the best wins.
int rank(LANGID language) {
    const LANGID user = GetUserDefaultUILanguage();
    if (language == user) return 5;
    if (PRIMARYLANGID(language) == PRIMARYLANGID(user)) return 4;
    if (language == LANG_NEUTRAL) return 3;
    if (language == GetSystemDefaultLangID()) return 2;
    return language == kEnglish ? 1 : 0;
}

const ResourceEntry* find(const Directory& directory, LPCWSTR type, LPCWSTR name, WORD language) {
    type = plainName(type);
    name = plainName(name);
    DWORD error = ERROR_RESOURCE_TYPE_NOT_FOUND;
    const ResourceEntry* best = nullptr;
    for (const ResourceEntry& entry : directory.entries()) {
        if (!directory.matches(entry.type, type)) continue;
        if (error == ERROR_RESOURCE_TYPE_NOT_FOUND) error = ERROR_RESOURCE_NAME_NOT_FOUND;
        if (!directory.matches(entry.name, name)) continue;
        error = ERROR_RESOURCE_LANG_NOT_FOUND;
        if (entry.language == language) return &entry;
        const bool any = PRIMARYLANGID(language) == LANG_NEUTRAL;
        if (any &&
            (!best || rank(static_cast<LANGID>(entry.language)) > rank(static_cast<LANGID>(best->language))))
            best = &entry;
    }
    if (!best) SetLastError(directory.entries().empty() ? ERROR_RESOURCE_DATA_NOT_FOUND : error);
    return best;
}

/// The entry behind a handle that was given out for this library.
const ResourceEntry* entryOf(const Directory& directory, HRSRC resource) {
    const auto* const entry = reinterpret_cast<const ResourceEntry*>(resource);
    const auto entries = directory.entries();
    const bool inside = !entries.empty() && std::less_equal<>()(entries.data(), entry) &&
                        std::less<>()(entry, entries.data() + entries.size());
    if (!inside) SetLastError(ERROR_INVALID_PARAMETER);
    return inside ? entry : nullptr;
}

/// Calls visit once for each different value of a field, in stored order, until it answers FALSE.
template <class Matches, class Visit>
BOOL enumerate(const Directory& directory, std::uint32_t ResourceEntry::*field, DWORD missing,
               Matches matches, Visit visit) {
    std::vector<std::uint32_t> seen;
    for (const ResourceEntry& entry : directory.entries()) {
        const std::uint32_t value = entry.*field;
        if (!matches(entry) || std::find(seen.begin(), seen.end(), value) != seen.end()) continue;
        seen.push_back(value);
        if (!visit(value)) return FALSE;
    }
    if (seen.empty()) SetLastError(missing);
    return !seen.empty();
}

}  // namespace

std::span<const std::byte> resourceData(HMODULE module, LPCWSTR type, LPCWSTR name) {
    const Directory directory(module);
    const ResourceEntry* const entry = find(directory, type, name, LANG_NEUTRAL);
    return entry ? directory.dataOf(*entry) : std::span<const std::byte>();
}

std::optional<std::u16string> resourceText(HMODULE module, UINT number) {
    const auto block = resourceData(module, RT_STRING, static_cast<int>(number / 16 + 1));
    std::size_t at = 0;
    for (UINT slot = 0; at + 2 <= block.size(); ++slot) {
        std::uint16_t length;
        std::memcpy(&length, block.data() + at, 2);
        at += 2;
        if (length * std::size_t{2} > block.size() - at) break;
        if (slot == number % 16) {
            std::u16string text(length, u'\0');
            std::memcpy(text.data(), block.data() + at, length * std::size_t{2});
            return length == 0 ? std::nullopt : std::optional(text);
        }
        at += length * std::size_t{2};
    }
    return std::nullopt;
}

}  // namespace platform

using namespace platform;

HRSRC FindResourceExW(HMODULE module, LPCWSTR type, LPCWSTR name, WORD language) {
    return reinterpret_cast<HRSRC>(const_cast<ResourceEntry*>(find(Directory(module), type, name, language)));
}

HRSRC FindResourceW(HMODULE module, LPCWSTR name, LPCWSTR type) {
    return FindResourceExW(module, type, name, LANG_NEUTRAL);
}

HGLOBAL LoadResource(HMODULE module, HRSRC resource) {
    const Directory directory(module);
    const ResourceEntry* const entry = entryOf(directory, resource);
    return entry ? const_cast<std::byte*>(directory.dataOf(*entry).data()) : nullptr;
}

LPVOID LockResource(HGLOBAL data) {
    return data;
}

DWORD SizeofResource(HMODULE module, HRSRC resource) {
    const Directory directory(module);
    const ResourceEntry* const entry = entryOf(directory, resource);
    return entry ? static_cast<DWORD>(directory.dataOf(*entry).size()) : 0;
}

BOOL EnumResourceNamesW(HMODULE module, LPCWSTR type, ENUMRESNAMEPROCW visit, LONG_PTR parameter) {
    const Directory directory(module);
    return enumerate(
        directory, &ResourceEntry::name, ERROR_RESOURCE_TYPE_NOT_FOUND,
        [&](const ResourceEntry& entry) { return directory.matches(entry.type, plainName(type)); },
        [&](std::uint32_t name) {
            return visit(module, type, const_cast<LPWSTR>(directory.nameOf(name)), parameter);
        });
}

BOOL EnumResourceLanguagesW(HMODULE module, LPCWSTR type, LPCWSTR name, ENUMRESLANGPROCW visit,
                            LONG_PTR parameter) {
    const Directory directory(module);
    return enumerate(
        directory, &ResourceEntry::language, ERROR_RESOURCE_NAME_NOT_FOUND,
        [&](const ResourceEntry& entry) {
            return directory.matches(entry.type, plainName(type)) &&
                   directory.matches(entry.name, plainName(name));
        },
        [&](std::uint32_t language) {
            return visit(module, type, name, static_cast<WORD>(language), parameter);
        });
}

int LoadStringW(HINSTANCE module, UINT id, LPWSTR buffer, int characters) {
    if (!buffer || characters <= 0) return 0;
    const std::u16string text = resourceText(module, id).value_or(std::u16string());
    const std::size_t copied = std::min(text.size(), static_cast<std::size_t>(characters) - 1);
    std::copy_n(text.data(), copied, buffer);
    buffer[copied] = u'\0';
    return static_cast<int>(copied);
}
