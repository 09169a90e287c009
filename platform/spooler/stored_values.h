// The values of one key below the local machine's root, read at once.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "registry/store.h"

namespace platform::spooler {

class StoredValues {
public:
    explicit StoredValues(std::u16string_view path);

    const StoredValue* find(std::u16string_view name) const;
    std::u16string text(std::u16string_view name) const;
    std::vector<std::u16string> texts(std::u16string_view name) const;
    DWORD number(std::u16string_view name, DWORD fallback = 0) const;
    std::vector<BYTE> bytes(std::u16string_view name) const;

private:
    std::vector<StoredValue> values_;
};

StoredValue textsValue(std::u16string_view name, const std::vector<std::u16string>& texts);

}  // namespace platform::spooler
