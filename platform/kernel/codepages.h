// 8-bit text in the machine's code page.
#pragma once

#include <string>
#include <string_view>

namespace platform {

std::u16string fromAnsi(std::string_view text);
std::string toAnsi(std::u16string_view text);  // characters that the code page lacks become "?"

}  // namespace platform
