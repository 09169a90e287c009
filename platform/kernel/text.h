// UTF-16 above the seam, UTF-8 below: conversions for the platform's own use.
#pragma once

#include <string>
#include <string_view>

namespace platform {

std::string toUtf8(std::u16string_view text);   // lone surrogates become U+FFFD
std::u16string toUtf16(std::string_view text);  // bytes that are no UTF-8 become U+FFFD
inline std::u16string_view viewOf(const char16_t* text) {
    return text ? std::u16string_view(text) : std::u16string_view();
}
std::u16string foldCase(std::u16string_view text);  // for comparing names without regard to case
bool equalNoCase(std::u16string_view first, std::u16string_view second);

}  // namespace platform
