// Fonts: which installed one stands for a face name, its measures, and text as placed glyphs.
#pragma once

#include <wingdi.h>

#include <array>
#include <memory>
#include <numeric>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include <QFont>
#include <QGlyphRun>
#include <QRawFont>

namespace platform::draw {

/// A font as realised at a size in device pixels. Belongs to the thread that asked for it.
struct RealFont {
    QFont font;
    QRawFont raw;
    double size = 0;     // pixels of the em
    double stretch = 1;  // width wanted against the font's own
    int ascent = 0;      // whole pixels, as all measures below
    int descent = 0;
    int externalLeading = 0;
    int averageWidth = 0;
    int widestCharacter = 0;
    bool stands = false;        // for another face, whose glyphs have other numbers
    std::u16string_view signs;  // what the letters of a sign font stand for, from the blank on

    struct Glyph {
        quint32 index = 0;  // 0: the font has none
        double advance = 0;
    };
    /// Remembered, since most texts use few characters.
    Glyph glyphOf(char16_t character) const;

private:
    mutable std::array<std::optional<Glyph>, 256> usual_;
    mutable std::unordered_map<char16_t, std::optional<Glyph>> others_;
};

/// Of fonts that leave it open: 12 points.
constexpr int usualHeight(int dotsPerInch) {
    return dotsPerInch / 6;
}

/// `scale`: device pixels for a logical unit; `plain`: without grey edges.
std::shared_ptr<const RealFont> realFont(const LOGFONTW& font, double scale, bool plain);

struct PlacedText {
    std::vector<QGlyphRun> runs;   // from (0, 0) on the baseline
    std::vector<double> advances;  // of each character, in the font's pixels
    std::vector<double> lefts;     // where each begins, unless they stand one after the other
    double width = 0;

    double leftOf(std::size_t character) const {
        const auto first = advances.begin();
        return lefts.empty() ? std::accumulate(first, first + static_cast<std::ptrdiff_t>(character), 0.0)
                             : lefts[character];
    }
};

/// Lays a line of text out. `whole`: every advance is a whole number of pixels, as on a screen. With advances
/// given, they hold. `rightToLeft`: the line reads so; otherwise its first letter decides.
PlacedText placeText(const RealFont& font, std::u16string_view text, bool whole, bool rightToLeft,
                     std::span<const double> advances = {});
/// The same for characters that stand in the order in which they are seen, whatever their script.
PlacedText placeInOrder(const RealFont& font, std::u16string_view characters, bool whole,
                        std::span<const double> advances = {});
/// The same for numbers of glyphs in place of characters.
PlacedText placeGlyphs(const RealFont& font, std::u16string_view glyphs, bool whole,
                       std::span<const double> advances = {});

/// Where a character of a line is seen, from the line's left end.
struct LetterPlace {
    int left, right;
};
LetterPlace placeOfLetter(HDC context, std::u16string_view line, std::size_t letter, bool rightToLeft);
/// The mean of both alphabets in the context's font, by which dialogs and tabs are measured.
int letterWidth(HDC context);
/// The text with its lines ended where DrawTextW breaks them in that width.
std::u16string brokenText(HDC context, std::u16string_view text, int width, UINT format);

/// The faces that programs may choose from, by name.
struct Face {
    std::u16string name;
    BYTE pitchAndFamily;
    BYTE charSet;
};
const std::vector<Face>& faces();

}  // namespace platform::draw
