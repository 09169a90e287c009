#include "spooler/storage.h"

#include <winnt.h>

#include <algorithm>
#include <cstring>
#include <map>
#include <mutex>

#include "kernel/machine.h"
#include "kernel/text.h"

namespace platform::spooler {
namespace storage {
namespace {

struct Key {
    std::u16string name;
    std::vector<StoredValue> values;
    std::vector<Key> keys;

    StoredValue* find(std::u16string_view wanted) {
        for (auto& one : values)
            if (equalNoCase(one.name, wanted)) return &one;
        return nullptr;
    }
    Key* child(std::u16string_view wanted) {
        for (auto& one : keys)
            if (equalNoCase(one.name, wanted)) return &one;
        return nullptr;
    }
};

std::recursive_mutex lock;
Key root;

Key* locate(std::u16string_view path, bool make) {
    Key* at = &root;
    while (!path.empty() && at) {
        const std::size_t end = std::min(path.find(u'\\'), path.size());
        const std::u16string_view part = path.substr(0, end);
        path.remove_prefix(std::min(end + 1, path.size()));
        if (part.empty()) continue;
        Key* next = at->child(part);
        if (!next && make) next = &at->keys.emplace_back(Key{std::u16string(part), {}, {}});
        at = next;
    }
    return at;
}

const bool registered = onReset([] {
    std::lock_guard guard(lock);
    root = {};
});

}  // namespace

std::optional<StoredValue> value(const std::u16string& key, std::u16string_view name) {
    std::lock_guard guard(lock);
    Key* const at = locate(key, false);
    StoredValue* const found = at ? at->find(name) : nullptr;
    return found ? std::optional(*found) : std::nullopt;
}

std::vector<StoredValue> values(const std::u16string& key) {
    std::lock_guard guard(lock);
    Key* const at = locate(key, false);
    return at ? at->values : std::vector<StoredValue>();
}

std::vector<std::u16string> subKeys(const std::u16string& key) {
    std::lock_guard guard(lock);
    std::vector<std::u16string> names;
    if (Key* const at = locate(key, false))
        for (const Key& one : at->keys) names.push_back(one.name);
    return names;
}

bool exists(const std::u16string& key) {
    std::lock_guard guard(lock);
    return locate(key, false) != nullptr;
}

void set(const std::u16string& key, std::u16string_view name, DWORD type, const void* data,
         std::size_t bytes) {
    std::lock_guard guard(lock);
    Key* const at = locate(key, true);
    StoredValue* found = at->find(name);
    if (!found) found = &at->values.emplace_back(StoredValue{std::u16string(name), 0, {}});
    found->type = type;
    const BYTE* const from = static_cast<const BYTE*>(data);
    found->data.assign(from, from + bytes);
}

bool removeValue(const std::u16string& key, std::u16string_view name) {
    std::lock_guard guard(lock);
    Key* const at = locate(key, false);
    return at && std::erase_if(at->values, [&](const auto& one) { return equalNoCase(one.name, name); }) != 0;
}

bool removeKey(const std::u16string& key) {
    std::lock_guard guard(lock);
    const std::size_t end = key.find_last_of(u'\\');
    Key* const parent = end == key.npos ? &root : locate(key.substr(0, end), false);
    const std::u16string name = key.substr(end == key.npos ? 0 : end + 1);
    return parent &&
           std::erase_if(parent->keys, [&](const auto& one) { return equalNoCase(one.name, name); }) != 0;
}

void together(const std::function<void()>& work) {
    std::lock_guard guard(lock);
    const Key before = root;
    try {
        work();
    } catch (...) {
        root = before;
        throw;
    }
}

}  // namespace storage

std::vector<BYTE> bytesValue(const std::u16string& key, std::u16string_view name) {
    auto found = storage::value(key, name);
    return found ? std::move(found->data) : std::vector<BYTE>();
}

std::u16string textValue(const std::u16string& key, std::u16string_view name) {
    const std::vector<BYTE> data = bytesValue(key, name);
    std::u16string text(data.size() / 2, u'\0');
    std::memcpy(text.data(), data.data(), text.size() * 2);
    return text.substr(0, text.find(u'\0'));
}

DWORD numberValue(const std::u16string& key, std::u16string_view name, DWORD fallback) {
    const std::vector<BYTE> data = bytesValue(key, name);
    if (data.size() == sizeof fallback) std::memcpy(&fallback, data.data(), sizeof fallback);
    return fallback;
}

std::vector<std::u16string> textsValue(const std::u16string& key, std::u16string_view name) {
    const std::vector<BYTE> data = bytesValue(key, name);
    std::u16string all(data.size() / 2, u'\0');
    std::memcpy(all.data(), data.data(), all.size() * 2);
    std::vector<std::u16string> texts;
    for (std::size_t at = 0; at < all.size() && all[at] != u'\0';) {
        texts.push_back(all.substr(at, all.find(u'\0', at) - at));
        at += texts.back().size() + 1;
    }
    return texts;
}

void setText(const std::u16string& key, std::u16string_view name, const std::u16string& text) {
    storage::set(key, name, REG_SZ, text.c_str(), (text.size() + 1) * 2);
}

void setNumber(const std::u16string& key, std::u16string_view name, DWORD number) {
    storage::set(key, name, REG_DWORD, &number, sizeof number);
}

void setTexts(const std::u16string& key, std::u16string_view name, const std::vector<std::u16string>& texts) {
    std::u16string all;
    for (const auto& text : texts) all += text + u'\0';
    all += u'\0';
    storage::set(key, name, REG_MULTI_SZ, all.data(), all.size() * 2);
}

void setBytes(const std::u16string& key, std::u16string_view name, const std::vector<BYTE>& bytes) {
    storage::set(key, name, REG_BINARY, bytes.data(), bytes.size());
}

}  // namespace platform::spooler
