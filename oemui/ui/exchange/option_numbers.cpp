#include "exchange/option_numbers.h"

#include "exchange/feature_tables.h"
#include "rules/paper/user_media.h"
#include "text.h"

static PaperListCache deviceList(const OEMCUIPPARAM& block, BYTE item) {
    PaperListCache lists;
    if (item == DMPUB_DEFSOURCE)
        lists.readSources(block.pPrinterName, kAnyPort, nullptr);
    else if (item == DMPUB_MEDIATYPE)
        lists.readMedia(block.pPrinterName, kAnyPort, block.pPublicDM);
    else
        lists.readPapers(block.pPrinterName, kAnyPort, block.pPublicDM);
    return lists;
}

std::u16string withoutVariant(const std::u16string& keyword) {
    return keyword.substr(0, keyword.find(u'~', 1));
}

std::u16string driversOption(const CZVUiContext& sheet, std::u16string_view feature,
                             const std::u16string& option) {
    const std::u16string keyword = toDriver(feature, option).value_or(option);
    return isMediaFeature(feature) ? keywordFromTicket(sheet, keyword) : keyword;
}

OptionNumbers::OptionNumbers(const OEMCUIPPARAM& block, BYTE item)
    : OptionNumbers(block, item, deviceList(block, item)) {}

OptionNumbers::OptionNumbers(const OEMCUIPPARAM& block, BYTE id, const PaperListCache& lists) {
    const OptionItems options(&block);
    const OPTITEM* const item = options.findById(id);
    const auto feature = item ? ::keywordOf(*item) : std::nullopt;
    if (!feature) return;
    const auto keywords = options.keywords(*feature);
    const auto numbers = deviceNumbers(*item, lists);
    for (std::size_t i = 0; i < keywords.size() && i < numbers.size(); ++i)
        if (numbers[i]) entries.push_back({withoutVariant(keywords[i]), static_cast<int>(*numbers[i])});
}

std::optional<int> OptionNumbers::numberOf(std::u16string_view keyword) const {
    for (const Entry& entry : entries)
        if (equalNoCase(entry.keyword, keyword)) return entry.number;
    return {};
}

std::optional<std::u16string> OptionNumbers::keywordOf(int number) const {
    for (const Entry& entry : entries)
        if (entry.number == number) return entry.keyword;
    return {};
}
