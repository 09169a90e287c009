// What the machine counts of its programs' memory.
#pragma once

#include <cstddef>

namespace platform {

/// Blocks of LocalAlloc that nobody has freed since the start of the machine.
std::size_t liveBlocks();
/// Calls of LocalFree with something that is no such block.
std::size_t wrongFrees();

}  // namespace platform
