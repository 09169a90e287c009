/*
 * Turns glyph numbers of a face back into characters by fixed tables. Each table lists runs of
 * neighbouring glyphs, and find searches it by halves for the run that holds a number. Calibri has
 * a table of its own; every other face shares the usual one.
 */
#include "draw/glyph_numbers.h"

#include <algorithm>
#include <iterator>

#include "kernel/text.h"

namespace platform::draw {
namespace {

// characters[i] belongs to glyph + i. Within a table the runs must rise by first glyph, since find
// searches by halves, and must not overlap.
struct Run {
    char16_t glyph;  // the first one
    std::u16string_view characters;
};

// Most fonts begin with the same 258 glyphs in the same order; the first three show nothing.
constexpr Run kUsual[] = {
    {3,
     u" !\"#$%&'()*+,-./0123456789:;<=>?@ABCDEFGHIJKLMNOPQRSTUVWXYZ[\\]^_`abcdefghijklmnopqrstuvwxyz{|}~"
     u"ÄÅÇÉÑÖÜáàâäãåçéèêëíìîïñóòôöõúùûü†°¢£§•¶ß®©™´¨≠ÆØ∞±≤≥¥µ∂∑∏π∫ªºΩæø¿¡¬√ƒ≈∆«»…\u00A0ÀÃÕŒœ–—“”‘’÷◊ÿŸ⁄¤‹›ﬁﬂ"
     u"‡·‚„‰ÂÊÁËÈÍÎÏÌÓÔ\u25A1ÒÚÛÙıˆ˜¯˘˙˚¸˝˛ˇŁłŠšŽž¦ÐðÝýÞþ−×¹²³½¼¾₣ĞğİŞşĆćČčđ"},
    {672, u"אבגדהוזחטיךכלםמןנסעףפץצקרשת"},
};

constexpr Run kCalibri[] = {
    {3, u" A"},   {17, u"BC"},
    {24, u"D"},   {28, u"E"},
    {38, u"FG"},  {44, u"H"},
    {47, u"I"},   {58, u"J"},
    {60, u"K"},   {62, u"L"},
    {68, u"MN"},  {75, u"O"},
    {87, u"P"},   {89, u"QR"},
    {94, u"S"},   {100, u"T"},
    {104, u"U"},  {115, u"VW"},
    {121, u"XY"}, {127, u"Z"},
    {258, u"a"},  {271, u"bc"},
    {282, u"d"},  {286, u"e"},
    {296, u"f"},  {336, u"g"},
    {346, u"h"},  {349, u"i"},
    {361, u"j"},  {364, u"k"},
    {367, u"l"},  {373, u"mn"},
    {381, u"o"},  {393, u"p"},
    {395, u"qr"}, {400, u"s"},
    {410, u"t"},  {437, u"u"},
    {448, u"vw"}, {454, u"xy"},
    {460, u"z"},  {853, u","},
    {855, u":."}, {882, u"-"},
    {894, u"()"}, {1004, u"0123456789"},
};

template <std::size_t N>
char16_t find(const Run (&runs)[N], char16_t glyph) {
    // The first run that begins beyond the glyph; the one before it may hold it. In kCalibri 18
    // lands in the run from 17 and gives C, while 19 is past its end and gives 0.
    const auto* after = std::upper_bound(std::begin(runs), std::end(runs), glyph,
                                         [](char16_t wanted, const Run& run) { return wanted < run.glyph; });
    if (after == std::begin(runs)) return 0;
    const Run& run = *std::prev(after);
    const std::size_t index = static_cast<std::size_t>(glyph - run.glyph);
    return index < run.characters.size() ? run.characters[index] : 0;
}

}  // namespace

// The result is as long as the input; a glyph without an entry becomes U+0000, which does not end
// the string.
std::u16string charactersOfGlyphs(std::u16string_view face, std::u16string_view glyphs) {
    const bool calibri = equalNoCase(face, u"Calibri");
    std::u16string characters(glyphs);
    std::ranges::transform(characters, characters.begin(), [=](char16_t glyph) {
        return calibri ? find(kCalibri, glyph) : find(kUsual, glyph);
    });
    return characters;
}

}  // namespace platform::draw
