// The colour page's lists. The driver describes them in features "ZVHueloom_A_B", which the tree doesn't
// show.
#include "rules/trees/tree_rules.h"

namespace {
constexpr std::size_t kLongestText = 256;
constexpr int kFirstOption = 3;  // the ones before it tell numbers

// Empty parts are kept, so places stay fixed: "ZVHueloom_A_B" gives three parts with "A" at place
// 1, and an empty text gives one empty part.
std::vector<std::u16string> partsOf(std::u16string_view text) {
    std::vector<std::u16string> parts(1);
    for (const WCHAR c : text)
        if (c == u'_')
            parts.emplace_back();
        else
            parts.back() += c;
    return parts;
}
std::u16string part(const std::u16string& keyword, std::size_t place) {
    const auto parts = partsOf(keyword);
    return place < parts.size() ? parts[place] : std::u16string();
}
// A missing part or one without a number gives 0.
int numberIn(const std::u16string& keyword, std::size_t place) {
    return leadingNumber(part(keyword, place)).value_or(0);
}

void describe(HueloomOption& entry, const OPTITEM& item, const std::vector<std::u16string>& keywords) {
    // The keywords at 0, 1 and 2 are read below, so a shorter list leaves the entry without its
    // numbers.
    if (keywords.size() <= kFirstOption) return;
    if (entry.kind == 1) {
        entry.first = numberIn(keywords[0], 1);
        entry.second = static_cast<int>(item.HelpIndex);
    } else if (keywords[2].size() <= kLongestText) {
        // Counted from the first real option: selection 5 gives 5 - 3 = 2, and a selection before
        // it gives a negative offset.
        entry.offset = item.Sel - kFirstOption;
        entry.first = numberIn(keywords[2], 2);
        entry.text = part(keywords[2], 1).substr(0, 79);
        entry.second = numberIn(keywords[1], 1);
    }
}
}  // namespace

// The old entries go first, even if there are no driver items to replace them. Each matching
// feature is hidden in the tree, then adds entries for its name's parts (kinds 1 and 2) and for
// its options (kind 3).
void VBuildHueloomOptionSets(CZVUiContext& sheet) {
    sheet.hueloomOptions.clear();
    if (!sheet.core || !sheet.core->pDrvOptItems) return;
    sheet.options().hide(Feature::Hueloom);
    // The loop over the options includes its upper bound. With 10 options, 1 lets it run to index
    // 9, the last; PostScript's 2 stops it at 8 and leaves the last one out.
    const int trailing = pdlOf(sheet) == kPostScript ? 2 : 1;
    for (DWORD i = 0; i < sheet.core->cDrvOptItems; ++i) {
        OPTITEM& item = sheet.core->pDrvOptItems[i];
        const auto feature = keywordOf(item);
        if (!feature || feature->find(u"ZVHueloom_") == feature->npos) continue;
        sheet.options().hide(*feature);
        const auto keywords = sheet.options().keywords(*feature);
        const auto parts = partsOf(*feature);
        for (std::size_t place = 1; place < parts.size(); ++place) {
            const auto isKnown = [&](const HueloomOption& entry) {
                return entry.kind == 1 && entry.text == parts[1];
            };
            // Features that share their second part, such as "ZVHueloom_A_B" and "ZVHueloom_A_C",
            // get a single entry of kind 1 for "A".
            if (place == 1 && std::any_of(sheet.hueloomOptions.begin(), sheet.hueloomOptions.end(), isKnown))
                continue;
            HueloomOption& entry = sheet.hueloomOptions.emplace_back();
            // Place 1 is kind 1; place 2 and whatever follows it are kind 2.
            entry.kind = static_cast<int>(std::min<std::size_t>(place, 2));
            entry.feature = feature->substr(0, 79);
            entry.text = parts[place].substr(0, 79);
            describe(entry, item, keywords);
        }
        for (int option = kFirstOption; option <= optionCount(item) - trailing; ++option) {
            HueloomOption& entry = sheet.hueloomOptions.emplace_back();
            entry.kind = 3;
            entry.feature = feature->substr(0, 79);
            entry.option = textAt(nameOf(*optionAt(item, option))).substr(0, 255);
        }
    }
}
