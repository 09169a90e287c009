/*
 * Combines rows of 32-bit pixels by a truth table of eight bits over pattern, source and
 * destination, and translates between such tables and the pen's mix modes. combineRow has quick
 * loops for common tables and works out the rest bit by bit. The results have their alpha byte
 * set, except for plain copies, which take the source's as it is. The two pen functions don't undo
 * each other: one puts the pen in the source's place, the other reads it from the pattern's.
 */
#include "draw/raster.h"

#include <algorithm>
#include <cstring>

namespace platform::draw {
namespace {

using Pixel = std::uint32_t;
constexpr Pixel kOpaque = 0xFF000000;

template <class Mix>
void eachPixel(Pixel* destination, const Pixel* source, int count, Mix mix) {
    for (int i = 0; i < count; ++i) destination[i] = mix(source[i], destination[i]) | kOpaque;
}

// Works on all 32 bits at once: each set bit of the table adds the places where the three inputs
// match its row, with pattern as 4, source as 2 and destination as 1. Table 0x88 has rows 3 and 7
// set, which together give source & destination.
Pixel byTruthTable(std::uint8_t table, Pixel pattern, Pixel source, Pixel destination) {
    Pixel result = 0;
    for (int row = 0; row < 8; ++row)
        if (table >> row & 1)
            result |= (row & 4 ? pattern : ~pattern) & (row & 2 ? source : ~source) &
                      (row & 1 ? destination : ~destination);
    return result;
}

}  // namespace

void combineRow(std::uint8_t operation, Pixel* destination, const Pixel* source, const Pixel* pattern,
                int count) {
    // Null when the table needs the pattern. The loops that read first belong to tables that use
    // the source but no pattern, so they are entered only when it isn't null.
    const Pixel* first = usesPattern(operation) ? nullptr : source;
    // The usual ones have loops of their own.
    if (first || !usesSource(operation)) switch (operation) {
            case 0xCC:
                // memmove, as source and destination rows may overlap.
                std::memmove(destination, source, static_cast<std::size_t>(count) * sizeof(Pixel));
                return;
            case 0x88:
                return eachPixel(destination, first, count, [](Pixel s, Pixel d) { return s & d; });
            case 0xEE:
                return eachPixel(destination, first, count, [](Pixel s, Pixel d) { return s | d; });
            case 0x66:
                return eachPixel(destination, first, count, [](Pixel s, Pixel d) { return s ^ d; });
            case 0x33:
                return eachPixel(destination, first, count, [](Pixel s, Pixel) { return ~s; });
            case 0x00:
                std::fill_n(destination, count, kOpaque);
                return;
            case 0xFF:
                std::fill_n(destination, count, ~Pixel{0});
                return;
            default:
                break;
        }
    // A missing pattern or source counts as zero.
    for (int i = 0; i < count; ++i)
        destination[i] =
            byTruthTable(operation, pattern ? pattern[i] : 0, source ? source[i] : 0, destination[i]) |
            kOpaque;
}

std::uint8_t truthTableOfPen(int operation) {
    // Their numbers are one more than the truth table over (pen << 1 | destination).
    const unsigned table = static_cast<unsigned>(std::clamp(operation, 1, 16) - 1);
    // Four bits don't know the pattern, so both halves of the table are the same. R2_COPYPEN is
    // 13, its table 12, and the result 0xCC, a copy of the source.
    return static_cast<std::uint8_t>(table | table << 4);
}

// Takes the rows where the source bit is 0, which are 0, 1, 4 and 5, and pushes them together.
// 0xF0, a copy of the pattern, gives 12 and so 13, R2_COPYPEN.
int penOperation(std::uint8_t table) {
    return ((table & 0x03) | (table >> 2 & 0x0C)) + 1;
}

}  // namespace platform::draw
