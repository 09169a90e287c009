#include "rules/user_media.h"

#include "printer/media_codes.h"
#include "printer/paper_list_store.h"
#include "text.h"

namespace {
/// Options and papers know each other by their names.
std::vector<PaperListEntry> papersOf(const CZVUiContext& sheet, std::u16string_view medium) {
    const auto name = sheet.core ? sheet.options().nameOfKeyword(Feature::MediaType, medium) : std::nullopt;
    if (!name) return {};
    std::vector<PaperListEntry> papers = readPaperList(sheet.core->hPrinter).papers;
    std::erase_if(papers, [&](const PaperListEntry& paper) { return paper.name != *name; });
    return papers;
}
}  // namespace

std::optional<std::u16string> BMapUserDefinedMediaType(const CZVUiContext& sheet,
                                                       std::u16string_view medium) {
    constexpr std::u16string_view kUserDefined = u"UserDefined";
    if (!equalNoCase(medium.substr(0, kUserDefined.size()), kUserDefined)) return {};
    for (const PaperListEntry& paper : papersOf(sheet, medium)) {
        const auto code = leadingNumber(paper.originalId);
        const std::u16string_view original = code ? mediaKeywordOf(*code) : std::u16string_view();
        if (!original.empty()) return std::u16string(original);
    }
    return {};
}

std::optional<std::u16string> BGetPaperListIdForMedia(const CZVUiContext& sheet, std::u16string_view medium) {
    const auto papers = papersOf(sheet, medium);
    return papers.empty() ? std::nullopt : std::optional(papers.front().id);
}
