// The ways in which the system hands text to a caller's buffer.
#pragma once

#include <windows.h>

#include <algorithm>
#include <string>

namespace platform {

/// Too long a text is cut: the answer is then the buffer's size, and the last error says so.
template <class Character>
DWORD copyCut(const std::basic_string<Character>& text, Character* buffer, DWORD size) {
    if (size == 0 || !buffer) return SetLastError(ERROR_INSUFFICIENT_BUFFER), 0;
    const auto count = static_cast<DWORD>(std::min<std::size_t>(text.size(), size - 1));
    std::copy_n(text.data(), count, buffer);
    buffer[count] = 0;
    const bool whole = count == text.size();
    SetLastError(whole ? ERROR_SUCCESS : ERROR_INSUFFICIENT_BUFFER);
    return whole ? count : size;
}

/// Too long a text isn't copied at all: the answer is the size it needs with its end, else its length.
inline DWORD copyWhole(const std::u16string& text, LPWSTR buffer, DWORD size) {
    if (!buffer || text.size() + 1 > size) return static_cast<DWORD>(text.size() + 1);
    std::copy_n(text.c_str(), text.size() + 1, buffer);
    return static_cast<DWORD>(text.size());
}

}  // namespace platform
