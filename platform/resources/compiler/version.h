// VERSIONINFO of a script, in the platform's nested blocks.
#pragma once

#include "resources/compiler/tokens.h"

namespace resources {
/// Reads what follows VERSIONINFO.
std::vector<std::uint8_t> readVersion(Script& script);
}  // namespace resources
