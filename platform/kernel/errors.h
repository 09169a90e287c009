// What programs write for a debugger.
#pragma once

#include <string>
#include <vector>

namespace platform {

/// All of it since the start of the machine.
std::vector<std::u16string> debugTexts();

}  // namespace platform
