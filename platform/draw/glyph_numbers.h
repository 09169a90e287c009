// Printed text often names glyphs of the font it was made with. Another font stands for it here, so the
// numbers are taken back to characters, for the fonts whose order of glyphs is known.
#pragma once

#include <string>
#include <string_view>

namespace platform::draw {

/// The characters behind glyph numbers of a face; 0 for those that aren't known.
std::u16string charactersOfGlyphs(std::u16string_view face, std::u16string_view glyphs);

}  // namespace platform::draw
