/*
 * Reads all values of one key at once and answers every typed question from that copy. The typed
 * getters go through find and fall back to an empty result, or to the caller's number, when the
 * name is missing. textsValue goes the other way and builds a value in the layout that texts takes
 * apart.
 */
#include "spooler/stored_values.h"

#include <cstring>

#include "kernel/text.h"

namespace platform::spooler {

StoredValues::StoredValues(std::u16string_view path) {
    const StoreReading reading;
    if (const StoreKey key = findKey(kMachineKey, path)) values_ = valuesOf(key);
}

// The pointer leads into values_, so it must not outlive this object.
const StoredValue* StoredValues::find(std::u16string_view name) const {
    for (const StoredValue& value : values_)
        if (equalNoCase(value.name, name)) return &value;
    return nullptr;
}

std::u16string StoredValues::text(std::u16string_view name) const {
    const StoredValue* const value = find(name);
    return value ? textOf(*value) : u"";
}

std::vector<std::u16string> StoredValues::texts(std::u16string_view name) const {
    std::vector<std::u16string> texts;
    const StoredValue* const value = find(name);
    if (!value || value->data.size() < 2) return texts;
    // An odd last byte is dropped: 7 bytes give 3 units.
    std::u16string all(value->data.size() / 2, u'\0');
    std::memcpy(all.data(), value->data.data(), all.size() * 2);
    // The units "a", 0, "bc", 0, 0 give "a" at 0 and "bc" at 2, and the zero at 5 ends the list. A
    // last text without its zero is taken up to the end of the data.
    for (std::size_t at = 0; at < all.size() && all[at] != u'\0'; at += texts.back().size() + 1)
        texts.push_back(all.substr(at, all.find(u'\0', at) - at));
    return texts;
}

DWORD StoredValues::number(std::u16string_view name, DWORD fallback) const {
    const StoredValue* const value = find(name);
    return value ? numberOf(*value).value_or(fallback) : fallback;
}

std::vector<BYTE> StoredValues::bytes(std::u16string_view name) const {
    const StoredValue* const value = find(name);
    return value ? value->data : std::vector<BYTE>();
}

StoredValue textsValue(std::u16string_view name, const std::vector<std::u16string>& texts) {
    std::u16string all;
    // An empty text in the list would look like its end to whoever reads it back.
    for (const std::u16string& text : texts) all += text + u'\0';
    all += u'\0';
    const auto* const first = reinterpret_cast<const BYTE*>(all.data());
    return {std::u16string(name), REG_MULTI_SZ, {first, first + all.size() * 2}};
}

}  // namespace platform::spooler
