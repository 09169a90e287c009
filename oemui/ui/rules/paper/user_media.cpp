/*
 * Fits media that people or the device defined into the driver's fixed media options, and carries
 * such a choice on to tickets, settings and print quality. A free option is filled by giving it a
 * name and showing it; names then link options to the paper list, while keywords link them to the
 * user's own media. Naming has to come before replaceDeletedMedium and namedMedia, which take an
 * option without a proper name for an unused one. Applying a derived paper sets its features
 * first, then its quality, and last runs the macros of the quality group.
 */
#include "rules/paper/user_media.h"

#include <algorithm>

#include "options/tree_memory.h"
#include "printer/media_codes.h"
#include "printer/paper_list_store.h"
#include "rules/feature_questions.h"
#include "rules/quality/custom_quality.h"
#include "rules/quality/photo_settings.h"
#include "rules/setup/install_time.h"
#include "settings/custom_media.h"
#include "text.h"

static constexpr std::u16string_view kUserDefined = u"UserDefined";  // options, with their numbers
static constexpr std::u16string_view kOwnType = u"Media:";  // before a name that tickets would mistake

// --- names

/// A blank among the names leaves its option free. In an open tree the options without a name are hidden.
static std::vector<std::u16string> nameFreeOptions(CZVUiContext& sheet, std::span<const std::u16string> names,
                                                   bool isOpen) {
    std::vector<std::u16string> added;
    OPTITEM* const media = sheet.options().find(Feature::MediaType);
    auto name = names.begin();
    for (int i = 0; media && i < optionCount(*media); ++i) {
        OPTPARAM& option = *optionAt(*media, i);
        // Free means named by exactly one blank. Hidden options are passed over unless the tree is
        // open, where being hidden is no sign that an option is out of use.
        if ((option.Flags & OPTPF_HIDE && !isOpen) || textAt(nameOf(option)) != u" ") continue;
        while (name != names.end() && name->empty()) ++name;
        if (name == names.end()) break;
        const std::u16string& next = *name++;
        // An empty name is skipped without using up an option, but a blank one uses its option and
        // leaves it unnamed. The names A, empty, blank, B on three free options give A, free, B.
        if (isBlank(next)) continue;
        added.push_back(next.substr(0, 255));
        // The option holds a bare pointer that has to outlive this call, so the text is made with
        // the core's heap and not taken from the local vector.
        option.pData = treeText(sheet.core->hOEMHeap, added.back());
        option.Flags &= static_cast<BYTE>(~OPTPF_HIDE);
    }
    return added;
}

std::vector<std::u16string> BAddBidiMediaTypes(CZVUiContext& sheet) {
    if (!sheet.ports.device) return {};
    return nameFreeOptions(sheet, sheet.ports.device->mediaNames(), false);
}

void BSetMediaTypeOptionTexts(CZVUiContext& sheet, std::span<const std::u16string> names) {
    nameFreeOptions(sheet, names, false);
}

std::vector<std::u16string> nameNewPapers(CZVUiContext& sheet) {
    const OPTITEM* const media = sheet.options().findById(DMPUB_MEDIATYPE);
    if (!media) return {};
    std::vector<std::u16string> papers = usersPapers(sheet.core->hPrinter);
    const auto known = sheet.options().names(*media);
    // Papers that an option shows already are left out, so that calling this again doesn't name a
    // second option after the same paper.
    std::erase_if(papers, [&](const std::u16string& paper) { return std::ranges::count(known, paper) != 0; });
    return nameFreeOptions(sheet, papers, true);
}

bool takesOwnMedia(const CZVUiContext& sheet) {
    return isOn(sheet.options(), Feature::AddCustomMedia);
}

std::vector<std::u16string> nameOwnMedia(CZVUiContext& sheet) {
    OPTITEM* const types = sheet.options().findById(DMPUB_MEDIATYPE);
    // The user's list is read only if the item exists and the feature is on; otherwise no option
    // changes.
    const auto own = types && takesOwnMedia(sheet) ? CustomMediaList::read() : std::nullopt;
    if (!own || own->media().empty()) return {};
    const auto known = sheet.options().names(*types);
    std::vector<std::u16string> added;
    for (int i = 0; i < optionCount(*types); ++i) {
        OPTPARAM& option = *optionAt(*types, i);
        const auto entry = own->entryOf(textAt(nameOf(option)));  // it is called by its keyword so far
        const std::u16string name = entry ? own->media()[*entry].name : std::u16string();
        // An option stays as it is when the list has no entry for it, when the entry has no name,
        // or when some option had that name before the loop began.
        if (name.empty() || std::ranges::count(known, name)) continue;
        added.push_back(name);
        option.pData = treeText(sheet.core->hOEMHeap, name);
        option.Flags &= static_cast<BYTE>(~OPTPF_HIDE);
    }
    return added;
}

static bool isForUsers(std::u16string_view medium) {
    // The first prefix matches in any case of letters, the second only as written. A medium
    // shorter than the prefix is compared whole and doesn't match.
    return equalNoCase(medium.substr(0, kUserDefined.size()), kUserDefined) ||
           medium.starts_with(kCustomMedia);
}

std::vector<ListedName> namedMedia(const CZVUiContext& sheet) {
    const OPTITEM* const types = sheet.options().findById(DMPUB_MEDIATYPE);
    if (!types || !sheet.papers) return {};
    const auto keywords = sheet.options().keywords(Feature::MediaType);
    const std::vector<DWORD>& numbers = sheet.papers->mediaTypes;  // in the options' order
    std::vector<ListedName> named;
    // Keywords and numbers belong together by index. The shorter list sets the end, so a keyword
    // without a number is left out.
    for (std::size_t i = 0; i < std::min(keywords.size(), numbers.size()); ++i) {
        const OPTPARAM* const option = optionAt(*types, static_cast<LONG>(i));
        if (option && isForUsers(keywords[i]) && !isPlaceForMedium(*option))
            named.push_back({std::u16string(textAt(nameOf(*option))), numbers[i]});
    }
    return named;
}

/// By keyword and the word that tickets have for it: the name, marked where it would mean a type of the
/// driver's. The device's names are in the options' order, and known before the options have them.
static std::vector<std::pair<std::u16string, std::u16string>> mediaTicketsName(const CZVUiContext& sheet) {
    if (!sheet.papers) return {};
    const auto keywords = sheet.options().keywords(Feature::MediaType);
    const std::vector<std::u16string>& names = sheet.papers->mediaNames;
    std::vector<std::pair<std::u16string, std::u16string>> media;
    for (std::size_t i = 0; i < std::min(keywords.size(), names.size()); ++i) {
        if (!isForUsers(keywords[i]) || isBlank(names[i])) continue;
        // A name is marked if it equals any keyword or begins with the mark itself. Where Plain is
        // a keyword, a paper called Plain becomes Media:Plain and one called Media:Plain becomes
        // Media:Media:Plain, so the two stay apart.
        const bool isTaken =
            names[i].starts_with(kOwnType) ||
            std::ranges::any_of(keywords, [&](const auto& each) { return equalNoCase(each, names[i]); });
        media.emplace_back(keywords[i], std::u16string(isTaken ? kOwnType : u"") + names[i]);
    }
    return media;
}
std::u16string nameForTicket(const CZVUiContext& sheet, const std::u16string& keyword) {
    for (const auto& [own, word] : mediaTicketsName(sheet))
        if (own == keyword) return word;
    // The driver's own types aren't in that list and go into the ticket by their keywords.
    return keyword;
}
std::u16string keywordFromTicket(const CZVUiContext& sheet, const std::u16string& medium) {
    // With a medium that is listed as Matte, both Matte and Media:Matte lead to its keyword.
    for (const auto& [own, word] : mediaTicketsName(sheet))
        // Another printer may have had to mark a name that means nothing else here.
        if (medium == word || medium == std::u16string(kOwnType) + word) return own;
    // Anything else is taken for a keyword as it stands. A ticket that says Plain therefore means
    // the driver's type even beside a user's paper of that name, which is listed as Media:Plain.
    return medium;
}

bool isPlaceForMedium(const OPTPARAM& option) {
    const std::u16string_view name = textAt(nameOf(option));
    return name == u" " || name.starts_with(kCustomMedia) || name.starts_with(kBaseMedia);
}

void replaceDeletedMedium(CZVUiContext& sheet) {
    const OPTITEM* const types = sheet.options().findById(DMPUB_MEDIATYPE);
    const OPTPARAM* const chosen = types ? optionAt(*types, types->Sel) : nullptr;
    // An option that is still called by its keyword counts as deleted, so this must run after the
    // names were filled in. Otherwise a medium that still exists would lose its selection.
    if (!chosen || !isPlaceForMedium(*chosen)) return;
    const std::u16string usual = VGetInstallTimeOption(sheet, Feature::MediaType);
    // If the type from the installation isn't among the keywords, the first option is chosen.
    sheet.options().selectById(DMPUB_MEDIATYPE,
                               sheet.options().indexOfKeyword(usual, Feature::MediaType).value_or(0));
}

// --- derived papers

namespace {
/// Options and papers know each other by their names.
std::vector<PaperListEntry> papersNamed(const CZVUiContext& sheet,
                                        const std::optional<std::u16string>& name) {
    // Without a core or a name no paper can match, and the stored list isn't read.
    if (!sheet.core || !name || name->empty()) return {};
    std::vector<PaperListEntry> papers = readPaperList(sheet.core->hPrinter);
    std::erase_if(papers, [&](const PaperListEntry& paper) { return paper.name != *name; });
    return papers;
}
std::vector<PaperListEntry> papersOf(const CZVUiContext& sheet, std::u16string_view medium) {
    return papersNamed(sheet, sheet.options().nameOfKeyword(Feature::MediaType, medium));
}
std::optional<PaperListEntry> chosenPaper(const CZVUiContext& sheet) {
    if (!BIsPlotvanePrinter(sheet)) return {};
    const auto papers = papersNamed(sheet, sheet.options().selectedName(DMPUB_MEDIATYPE));
    // Several papers may share a name; the first in the list is taken.
    return papers.empty() ? std::nullopt : std::optional(papers.front());
}

// Ties a feature to the paper's field that allows it and the profile's field that asks for it, so
// that applyDerivedPaper can settle them in one loop. A new feature of this kind needs only
// another row in the table.
struct Ability {
    Feature feature;
    DWORD PaperListEntry::*can;
    DWORD PaperProfile::*wants;  // null: always when it can
};
constexpr Ability kAbilities[] = {
    {Feature::MaximumDetail, &PaperListEntry::maximumDetailSupport, &PaperProfile::maximumDetail},
    {Feature::DisableAutoCutter, &PaperListEntry::cutterSupport, nullptr},
    {Feature::MorePasses, &PaperListEntry::extraPassesSupport, &PaperProfile::extraPasses},
    {Feature::NKLGlossEnhancer, &PaperListEntry::glossEnhancerSupport, &PaperProfile::glossEnhancer},
};
/// One that the user has on all printers; nothing for another type.
std::optional<CustomMedium> chosenOwnMedium(const OptionItems& options) {
    const std::u16string medium = options.option(Feature::MediaType).value_or(u"");
    const auto own = medium.starts_with(kCustomMedia) ? CustomMediaList::read() : std::nullopt;
    const auto entry = own ? own->entryOf(medium) : std::nullopt;
    return entry ? std::optional(own->media()[*entry]) : std::nullopt;
}
/// Such a one knows how well it is printed.
void applyOwnQuality(CZVUiContext& sheet) {
    const auto medium = chosenOwnMedium(sheet.options());
    // A code of 0 leaves the quality alone. A code of 3 selects the option PQGroup_3; if that
    // can't be selected, neither the macros nor the photo correction run.
    const int quality = medium ? qualityCode(*medium) : 0;
    if (!quality || !sheet.options().select(Feature::PrintQualityGroup, formatText(u"PQGroup_%d", {quality})))
        return;
    VRunQualityGroupMacros(sheet);
    settlePhotoCorrection(sheet);
}
}  // namespace

std::optional<std::u16string> profileOfOwnMedium(const OptionItems& options) {
    const auto medium = chosenOwnMedium(options);
    // The list may hold this text in place of a profile's name, so it counts as having none.
    if (!medium || medium->colourProfile.empty() || medium->colourProfile == u"Not Profiled") return {};
    return medium->colourProfile;
}

std::optional<std::u16string> BMapUserDefinedMediaType(const CZVUiContext& sheet,
                                                       std::u16string_view medium) {
    if (!equalNoCase(medium.substr(0, kUserDefined.size()), kUserDefined)) return {};
    // Papers of this name are tried in turn until one has an original id that begins with a number
    // for which a keyword is known. An id without such a number only leads on to the next paper.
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

void applyDerivedPaper(CZVUiContext& sheet) {
    const auto paper = chosenPaper(sheet);
    // A type that isn't in the paper list may still be one of the user's own media, which brings
    // only a quality.
    if (!paper) return applyOwnQuality(sheet);
    ChangeableItems options = sheet.options();
    // The last profile counts. A paper without any gets an empty one, so its features are still
    // set below while the quality stays untouched.
    const PaperProfile profile = paper->profiles.empty() ? PaperProfile() : paper->profiles.back();
    for (const Ability& ability : kAbilities) {
        // A feature goes on only if the paper supports it and the profile, where it has a say,
        // asks for it with exactly 1. Support of 1 and a wish of 0 switch it off, so that nothing
        // is left over from the paper chosen before.
        const bool isOn = (*paper).*ability.can && (!ability.wants || profile.*ability.wants == 1);
        options.select(ability.feature, isOn);
    }
    if (paper->profiles.empty()) return;
    constexpr int kNormal = 1;
    // A profile name that is no quality keyword falls back to option 1. The same index then serves
    // the quality and its group, so both items must list their options in the same order. The
    // macros run only if the group could be selected.
    const int quality = options.indexOfKeyword(profile.name, Feature::PrintQuality).value_or(kNormal);
    options.select(Feature::PrintQuality, quality);
    if (options.select(Feature::PrintQualityGroup, quality)) VRunQualityGroupMacros(sheet);
}

void noteDerivedPaper(CZVUiContext& sheet) {
    // Only a derived paper writes its id here; for another type the setting keeps what it had.
    if (const auto paper = chosenPaper(sheet)) copyText(sheet.workingSettings.customMedium, paper->id);
}
