/*
 * Decodes the hexadecimal status of an ink printer into pen states, and those into the code of a
 * cartridge set. The first two digits choose a form, which says where the words of the pens lie
 * and which bits hold the state. decode keeps a state for each word, also for an empty place, so
 * that positions stay pen numbers. cartridgeSet then compares the inks of the first pens with
 * known sets.
 */
#include "device/pen_status.h"

#include <algorithm>
#include <cstdint>
#include <string>

#include "printer/status_text.h"
#include "texts/typed_texts.h"

namespace {
using Word = std::uint32_t;
constexpr Word kNoPen = 0xC0000000;

/// A strange digit counts as 0. The number ends with the text.
Word hexNumber(std::string_view text, std::size_t at, std::size_t digits) {
    // Starting past the end gives 0, since substr would throw there. "1F" gives 1 * 16 + 15 = 31.
    Word number = 0;
    for (const char c : text.substr(std::min(at, text.size()), digits)) {
        number = number << 4 | static_cast<Word>(hexDigitValue(static_cast<BYTE>(c)));
    }
    return number;
}

/// Where a form of the status keeps the words of its pens.
struct Form {
    std::size_t first, digits, most;
    int stateBit, stateMask;
};
// Form 1 stands at index 0. Its words start at character 17 with 8 digits each, 6 at most.
constexpr Form kForms[] = {
    {17, 8, 6, 8, 0x1F}, {17, 4, 8, 12, 0xF}, {19, 8, 8, 8, 0x1F}, {23, 8, 2, 8, 0x1F}};

// Leading words are skipped only while their top two bits are 10. A word of 0xC0000000 has 11
// there, so it stays and holds its place.
std::vector<Word> wordsOf(std::string_view status, const Form& form, bool hasLeadingWords) {
    std::size_t at = form.first;
    // These are no pens: the highest bit without the next.
    while (hasLeadingWords && at < status.size() && hexNumber(status, at, form.digits) >> 30 == 2)
        at += form.digits;
    std::vector<Word> words;
    for (; words.size() < form.most && at < status.size(); at += form.digits)
        words.push_back(hexNumber(status, at, form.digits));
    return words;
}

/// Kinds of ink by the state that the device gives a pen.
enum Ink { kNone, A, B, C, D, E, F, G, H, I, J, K, L, M };
Ink inkOf(int state) {
    constexpr struct {
        int state;
        Ink ink;
    } kInks[] = {{1, A}, {2, B}, {3, C}, {10, D}, {11, E}, {12, F}, {4, G},
                 {7, H}, {5, I}, {8, J}, {6, K},  {17, L}, {18, M}, {19, M}};
    for (const auto& row : kInks)
        if (row.state == state) return row.ink;
    return kNone;
}
/// One bit for each.
constexpr unsigned inks(std::initializer_list<Ink> all) {
    // An empty place sets bit 0, which no known set asks for. A and B together give 2 + 4 = 6.
    unsigned bits = 0;
    for (const Ink ink : all) bits |= 1U << ink;
    return bits;
}
}  // namespace

std::optional<PenStatus> PenStatus::read(HANDLE printer) {
    const std::string text = readStatusText(printer);
    const auto status = statusOf(text);
    return status ? decode(*status) : std::nullopt;
}

std::optional<PenStatus> PenStatus::decode(std::string_view status) {
    constexpr Word kNoPens = 11, kThirdForm = 3, kFourthForm = 4;
    const Word form = hexNumber(status, 0, 2);
    // An empty status reads as form 0 and ends here.
    if (form < 1 || form > std::size(kForms)) return {};
    const Form& layout = kForms[form - 1];
    PenStatus result;
    result.tellsPens = hexNumber(status, 2, 1) != kNoPens;
    for (const Word word : wordsOf(status, layout, form == kThirdForm)) {
        // A word of 0 counts as a pen only in the fourth form. In the first, 0x00000500 is a pen
        // with state 5.
        if (word != kNoPen && (word != 0 || form == kFourthForm)) ++result.pensIn;
        result.states.push_back(static_cast<int>(word >> layout.stateBit) & layout.stateMask);
    }
    return result;
}

int PenStatus::stateOf(int pen) const {
    return pen >= 1 && pen <= static_cast<int>(states.size()) ? states[static_cast<std::size_t>(pen - 1)] : 0;
}

int PenStatus::cartridgeSet() const {
    constexpr int kUnknown = -1;
    constexpr struct {
        int pens, looked;  // how many are in, and among how many they are looked for
        unsigned inks;
        int code;
    } kSets[] = {{2, 3, inks({A, B}), 70},
                 {2, 3, inks({B, C}), 80},
                 {2, 3, inks({B, D}), 100},
                 {2, 3, inks({B, E}), 190},
                 {3, 3, inks({A, B, C}), 90},
                 {3, 3, inks({B, C, D}), 110},
                 {3, 3, inks({B, E, A}), 180},
                 {6, 6, inks({A, G, H, I, J, K}), 80},
                 {8, 8, inks({A, G, I, K, H, J, L, M}), 350}};
    if (!tellsPens) return kUnknown;
    if (pensIn == 1) {
        // Indexed by ink from kNone to E, hence the check against E below.
        constexpr int kSingle[] = {kUnknown, 40, 50, 60, 120, 200};
        int pen = 1;
        while (pen < 3 && stateOf(pen) == 0) ++pen;
        const Ink ink = inkOf(stateOf(pen));
        return ink <= E ? kSingle[ink] : kUnknown;
    }
    for (const auto& set : kSets) {
        unsigned in = 0;
        for (int pen = 1; pen <= set.looked; ++pen) in |= inks({inkOf(stateOf(pen))});
        // The number of pens must fit exactly, but other bits may be set. With A and B in and the
        // third place empty, the bits are 7, and 7 & 6 is 6: code 70.
        if (pensIn == set.pens && (in & set.inks) == set.inks) return set.code;
    }
    return kUnknown;
}
