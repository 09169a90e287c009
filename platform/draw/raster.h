// Raster operations: how pattern, source and destination pixels give the new destination.
#pragma once

#include <cstdint>

namespace platform::draw {

/// A row of pixels in place. `operation` is the truth table: bit (pattern << 2 | source << 1 | destination).
/// A null pattern or source counts as black.
void combineRow(std::uint8_t operation, std::uint32_t* destination, const std::uint32_t* source,
                const std::uint32_t* pattern, int count);

inline std::uint8_t truthTable(std::uint32_t rasterOperation) {
    return (rasterOperation >> 16) & 0xFF;
}
inline bool usesSource(std::uint8_t table) {
    return ((table >> 2) & 0x33) != (table & 0x33);
}
inline bool usesPattern(std::uint8_t table) {
    return (table >> 4) != (table & 0x0F);
}
inline bool usesDestination(std::uint8_t table) {
    return ((table >> 1) & 0x55) != (table & 0x55);
}

/// The same for the sixteen operations of pens and brushes (R2_...), the pen standing for the source.
std::uint8_t truthTableOfPen(int operation);
/// And back, for a table that doesn't look at the source.
int penOperation(std::uint8_t table);

}  // namespace platform::draw
