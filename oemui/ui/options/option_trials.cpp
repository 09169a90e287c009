// What the core only tells by trial: the keywords of options.
#include <algorithm>

#include "options/option_items.h"
#include "text.h"

static std::optional<int> placeOf(const std::vector<std::u16string>& keywords, std::u16string_view wanted) {
    for (std::size_t i = 0; i < keywords.size(); ++i)
        if (equalNoCase(keywords[i], wanted)) return static_cast<int>(i);
    return {};
}

std::vector<std::u16string> OptionItems::keywords(FeatureName feature, DWORD sheet) const {
    std::vector<std::u16string> options;
    OPTITEM* const item = hasCore() ? locate(feature) : nullptr;
    if (!item) {
        if (auto current = option(feature)) options.push_back(std::move(*current));
        return options;
    }
    if (cache)
        if (const auto found = cache->known.find(item->pOptType); found != cache->known.end())
            return found->second;
    const LONG first = item->Sel;
    for (int i = 0; i < optionCount(*item); ++i) {
        change(*item, i, sheet);
        auto current = option(feature);
        if (!current) {
            options.clear();
            break;
        }
        options.push_back(std::move(*current));
    }
    if (item->Sel != first) change(*item, first, sheet);
    if (cache && !options.empty()) cache->known.emplace(item->pOptType, options);
    return options;
}

/// How many keywords at the front have no name. The paper sources may begin with one such option; otherwise
/// every keyword needs its name.
static std::optional<std::size_t> keywordsBeforeNames(std::u16string_view feature, std::size_t keywords,
                                                      std::size_t names) {
    if (keywords == names) return 0;
    const bool sources = featureNamed(feature) == Feature::InputBin;
    return sources && keywords == names + 1 ? std::optional<std::size_t>(1) : std::nullopt;
}

std::optional<std::u16string> OptionItems::translate(FeatureName feature, std::u16string_view option,
                                                     bool fromKeyword) const {
    const OPTITEM* const item = find(feature);
    if (!item) return {};
    const auto options = keywords(feature);
    const auto all = names(*item);
    const auto unnamed = keywordsBeforeNames(keywordFor(feature), options.size(), all.size());
    for (std::size_t i = 0; unnamed && i < all.size(); ++i) {
        const std::u16string& keyword = options[i + *unnamed];
        if (equalNoCase(fromKeyword ? keyword : all[i], option)) return fromKeyword ? all[i] : keyword;
    }
    return {};
}
std::optional<std::u16string> OptionItems::nameOfKeyword(FeatureName feature,
                                                         std::u16string_view option) const {
    return translate(feature, option, true);
}
std::optional<std::u16string> OptionItems::keywordOfName(FeatureName feature,
                                                         std::u16string_view name) const {
    return translate(feature, name, false);
}

std::optional<int> OptionItems::indexOfKeyword(std::u16string_view option, FeatureName feature,
                                               const OPTITEM* wanted) const {
    OPTITEM* const item = wanted ? own(wanted) : locate(feature);
    if (!item || !hasCore()) return {};
    if (cache) return placeOf(keywords(feature), option);
    const LONG first = item->Sel;
    std::optional<int> index;
    for (int i = 0; i < optionCount(*item) && !index; ++i) {
        change(*item, i, kDocumentSheet);
        const auto current = this->option(feature);
        if (current && equalNoCase(*current, option)) index = i;
    }
    const LONG previous = item->Sel;
    if (previous != first) {
        item->Sel = first;
        item->Flags |= OPTIF_CHANGED;
    }
    tellCore(*item, previous, kDocumentSheet, optionAt(*item, first));
    return index;
}

std::set<const OPTPARAM*> OptionItems::ruledOut(std::span<const OPTITEM* const> items) const {
    std::vector<std::pair<OPTITEM*, LONG>> chosen;
    const auto select = [&](OPTITEM& item, LONG option) { change(item, option, kDocumentSheet); };
    for (const OPTITEM* const each : items) {
        OPTITEM* const item = items.size() > 1 && hasCore() ? own(each) : nullptr;
        if (!item || !optionAt(*item, item->Sel) || item->Sel == 0) continue;
        chosen.emplace_back(item, item->Sel);
        select(*item, 0);
    }
    std::set<const OPTPARAM*> marked;
    for (const OPTITEM* const item : items)
        for (int i = 0; i < optionCount(*item); ++i)
            if (isMarked(optionAt(*item, i))) marked.insert(optionAt(*item, i));
    for (const auto& [item, option] : chosen) select(*item, option);
    return marked;
}

bool ChangeableItems::select(FeatureName feature, std::u16string_view wanted, DWORD sheet) {
    OPTITEM* const item = hasCore() ? find(feature) : nullptr;
    if (!item) return false;
    if (cache) {
        const auto place = placeOf(keywords(feature), wanted);
        return place && select(feature, *place, sheet);
    }
    const LONG first = item->Sel;
    for (int i = 0; i < optionCount(*item); ++i) {
        change(*item, i, sheet);
        const auto current = option(feature);
        if (current && equalNoCase(*current, wanted)) return true;
    }
    if (item->Sel != first) change(*item, first, sheet);
    return false;
}
