/*
 * Translates between paper keywords and device numbers through one table, which both functions
 * search from the top. Keywords may share a number, so going from a keyword to its number and back
 * may give a different keyword.
 */
#include "printer/media_codes.h"

#include "text.h"

namespace {
struct Media {
    std::u16string_view keyword;
    int code;
};
// The order of the rows matters where a number occurs twice: "PLAIN" gives 1000, but 1000 gives
// "PLAIN_PAPER", the row above it. A further keyword for a known number belongs below the one that
// mediaKeywordOf should return. The numbers aren't sorted, as 3100 follows 4050, so a binary
// search wouldn't work here.
constexpr Media kMedia[] = {{u"PLAIN_PAPER", 1000},
                            {u"PLAIN", 1000},
                            {u"BRIGHT_WHITE_BOND_PAPER", 1010},
                            {u"COATED_PAPER", 1100},
                            {u"HEAVYWEIGHT_COATED_PAPER", 1110},
                            {u"HEAVY_WEIGHT_COATED_PAPER", 1110},
                            {u"SUPER_HEAVYWEIGHT_COATED_PAPER", 1120},
                            {u"SUPER_HEAVY_COATED_PAPER", 1120},
                            {u"PHOTO_GLOSS_PAPER", 2000},
                            {u"PHOTO_SEMI_GLOSS_SATIN_PAPER", 2010},
                            {u"PHOTO_MATTE_PAPER", 2021},
                            {u"PROOFING_GLOSS_PAPER", 2100},
                            {u"PROOFING_SEMI_GLOSS_SATIN_PAPER", 2110},
                            {u"PROOFING_MATTE_PAPER", 2120},
                            {u"CANVAS", 4000},
                            {u"WATERCOLOR_PAPER", 4010},
                            {u"PHOTO_RAG", 4020},
                            {u"SMOOTH_PAPER", 4030},
                            {u"VELVET_PAPER", 4040},
                            {u"TEXTURED_FINE_ART_PAPER", 4050},
                            {u"TRANSPARENT_CLEAR_FILM", 3100},
                            {u"MATTE_FILM", 3110},
                            {u"NATURAL_TRACING_PAPER", 3000},
                            {u"TRANSLUCENT_BOND", 3010},
                            {u"VELLUM", 3020},
                            {u"BACKLIT_MATERIAL", 3200},
                            // The maker's own brands
                            {u"ZV_SUPER_HEAVYWEIGHT_PLUS", 1121},
                            {u"ZV_EVERYDAY_PHOTO_GLOSS", 2001},
                            {u"ZV_EVERYDAY_PHOTO_SATIN", 2011},
                            {u"ZV_EVERYDAY_PHOTO_MATTE", 2020},
                            {u"ZV_CONTRACT_PROOF_GLOSS", 2101},
                            {u"ZV_CONTRACT_PROOF_SATIN", 2111},
                            {u"ZV_CONTRACT_PROOF_MATTE", 2121},
                            {u"ZV_ARTIST_CANVAS_MATTE", 4001},
                            {u"ZV_ARTIST_CANVAS_SATIN", 4002},
                            {u"ZV_STUDIO_CANVAS", 4003},
                            {u"ZV_COTTON_RAG", 4021},
                            {u"ZV_SMOOTH_FINE_ART", 4031},
                            {u"ZV_TEXTURED_FINE_ART", 4051},
                            {u"ZV_TEXTURED_FINE_ART_HEAVY", 4052}};
}  // namespace

// The whole keyword must match; one that only begins like a row finds nothing. An unknown keyword
// gives an empty optional, so no number has to be set aside to mean none.
std::optional<int> mediaCodeOf(std::u16string_view keyword) {
    for (const Media& media : kMedia)
        if (equalNoCase(media.keyword, keyword)) return media.code;
    return {};
}

// The text is a literal in the table, so the view stays valid for as long as the module is loaded.
std::u16string_view mediaKeywordOf(int code) {
    for (const Media& media : kMedia)
        if (media.code == code) return media.keyword;
    return {};
}
