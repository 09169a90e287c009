// What the spooler keeps for good: keys with typed values below the local machine's root of the registry.
#pragma once

#include <windef.h>

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform::spooler {

struct StoredValue {
    std::u16string name;
    DWORD type = 0;
    std::vector<BYTE> data;
};

/// Names in any case; values and keys are listed in the order in which they were made.
namespace storage {
std::optional<StoredValue> value(const std::u16string& key, std::u16string_view name);
std::vector<StoredValue> values(const std::u16string& key);
std::vector<std::u16string> subKeys(const std::u16string& key);
bool exists(const std::u16string& key);
/// Makes the key when it is missing.
void set(const std::u16string& key, std::u16string_view name, DWORD type, const void* data,
         std::size_t bytes);
bool removeValue(const std::u16string& key, std::u16string_view name);
/// With everything below it.
bool removeKey(const std::u16string& key);
/// Everything the work stores becomes visible and lasting at once, or nothing of it when it throws.
void together(const std::function<void()>& work);
}  // namespace storage

// Values of the usual types.
std::u16string textValue(const std::u16string& key, std::u16string_view name);
DWORD numberValue(const std::u16string& key, std::u16string_view name, DWORD fallback = 0);
std::vector<std::u16string> textsValue(const std::u16string& key, std::u16string_view name);
std::vector<BYTE> bytesValue(const std::u16string& key, std::u16string_view name);
void setText(const std::u16string& key, std::u16string_view name, const std::u16string& text);
void setNumber(const std::u16string& key, std::u16string_view name, DWORD number);
void setTexts(const std::u16string& key, std::u16string_view name, const std::vector<std::u16string>& texts);
void setBytes(const std::u16string& key, std::u16string_view name, const std::vector<BYTE>& bytes);

}  // namespace platform::spooler
