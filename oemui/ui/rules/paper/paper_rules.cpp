/*
 * Answers questions about the selected paper: its size, its kind and the numbers under which the
 * device knows it. Most answers combine two names for the same choice, the driver's keyword from
 * the PaperSize feature and the form's name from the DMPUB_FORMNAME item, because a user's own
 * form can be served by a driver paper whose keyword says something else. Sizes come from the
 * device's list or, for custom papers, from the public DEVMODE, and notePaperSize copies them into
 * the private settings. The last part writes constraint tables to the printer's data.
 */
#include "rules/paper/paper_rules.h"

#include <algorithm>

#include "options/trial_choice.h"
#include "printer/device_numbers.h"
#include "printer_data.h"
#include "rules/paper/device_papers.h"
#include "settings/user_forms.h"

namespace {
constexpr std::u16string_view kBanner = u"ZV_BANNER";
constexpr std::u16string_view kBorderless = u"ZV_BORDERLESS";

std::u16string selectedPaper(const CZVUiContext& sheet) {
    return sheet.options().option(Feature::PaperSize).value_or(std::u16string());
}
std::optional<std::u16string> selectedForm(const CZVUiContext& sheet) {
    return sheet.options().selectedName(DMPUB_FORMNAME);
}

// Goes from the item to its feature, then to the place of the keyword among that feature's
// options, and from there to the device's number. Empty as soon as one of these steps finds
// nothing.
std::optional<DeviceNumber> listedNumber(const CZVUiContext& sheet, BYTE id, std::u16string_view keyword,
                                         const PaperListCache& lists) {
    const OPTITEM* const item = sheet.options().findById(id);
    const auto feature = item ? keywordOf(*item) : std::nullopt;
    const auto place = feature ? sheet.options().indexOfKeyword(keyword, *feature, item) : std::nullopt;
    return place ? deviceNumber(*item, *place, lists) : std::nullopt;
}

}  // namespace

// A size of zero means unknown, which documentSize tests for.
SIZE paperSize(const CZVUiContext& sheet, int paper) {
    const auto size = sheet.papers ? sheet.papers->sizeOf(paper) : std::nullopt;
    return size ? SIZE{size->x, size->y} : SIZE{};
}

SIZE documentSize(const CZVUiContext& sheet) {
    // Measures typed in by the user come before any list, as the listed size of a custom paper
    // wouldn't be theirs.
    if (const auto asked = askedMeasures(sheet)) return *asked;
    const PrivateDevmode& settings = sheet.workingSettings;
    const SIZE listed =
        paperSize(sheet, sheet.publicPart ? sheet.publicPart->dmPaperSize : settings.paperSize);
    // Papers of the user's own size aren't listed everywhere.
    return listed.cx > 0 ? listed : SIZE{settings.paperWidth, settings.paperLength};
}

// Brings the width and length in the DEVMODE in line with the selected paper first, and then
// copies them, so the private settings never get the measures of the paper before. Without stored
// settings or a DEVMODE nothing changes.
void notePaperSize(CZVUiContext& sheet) {
    PrivateDevmode* const stored = sheet.storedSettings();
    DEVMODEW* const devmode = sheet.core ? sheet.core->pPublicDM : nullptr;
    if (!stored || !devmode) return;
    const auto listed = sheet.papers ? sheet.papers->sizeOf(devmode->dmPaperSize) : std::nullopt;
    // Custom measures are left alone, because the DEVMODE is the only place that holds them here;
    // a paper that isn't listed keeps what is there too.
    if (const auto size = askedMeasures(sheet) ? std::nullopt : listed) {
        // The fields are of type short: a length of 40000 would turn into -25536 without the
        // limit, and becomes 32767 with it.
        constexpr LONG kMost = 32767;  // rolls can be longer than the fields tell
        devmode->dmPaperWidth = static_cast<short>(std::min(size->x, kMost));
        devmode->dmPaperLength = static_cast<short>(std::min(size->y, kMost));
    }
    // The stored and the working settings get the same three values, so that neither brings back
    // an older size.
    for (PrivateDevmode* const settings : {stored, &sheet.workingSettings}) {
        settings->paperSize = devmode->dmPaperSize;
        settings->paperLength = devmode->dmPaperLength;
        settings->paperWidth = devmode->dmPaperWidth;
    }
}

bool isOfAnySize(std::u16string_view paper) {
    return equalNoCase(paper, u"CUSTOMSIZE") || equalNoCase(paper, u"CustomPageSize");
}

bool isUsersForm(const CZVUiContext& sheet, std::u16string_view name) {
    const auto form = sheet.core ? findForm(sheet.core->hPrinter, name) : std::nullopt;
    return form && form->isUsers;
}

// Put before the name by wordOfOwnSize and taken off again by ownSizeOfWord; the two must agree.
constexpr std::u16string_view kOwnSize = u"Form:";  // before a name that means something else by itself

static bool isPaperOfDriver(const CZVUiContext& sheet, std::u16string_view word) {
    return isOfAnySize(word) || sheet.options().indexOfKeyword(word, Feature::PaperSize);
}

// Makes a word that ownSizeOfWord can turn back into the form. A form called "A4" becomes
// "Form:A4" if the driver has that keyword, and "Form:X" becomes "Form:Form:X", since just one
// prefix is taken off when reading. Other names stay plain unless the caller says that they are
// taken.
std::u16string wordOfOwnSize(const CZVUiContext& sheet, std::u16string_view name, bool isTaken) {
    const bool isPlain = !isTaken && !name.starts_with(kOwnSize) && !isPaperOfDriver(sheet, name);
    return std::u16string(isPlain ? u"" : kOwnSize).append(name);
}

std::optional<std::u16string> ownSizeOfWord(const CZVUiContext& sheet, std::u16string_view word) {
    // With the prefix the word means a form even if the driver has a paper of that name; without
    // it the driver's paper wins.
    if (word.starts_with(kOwnSize))
        word.remove_prefix(kOwnSize.size());
    else if (isPaperOfDriver(sheet, word))
        return {};
    auto form = sheet.core ? findForm(sheet.core->hPrinter, word) : std::nullopt;
    // Only forms that the user added count, and the name returned is the one in the form itself,
    // not the word that was asked for.
    return form && form->isUsers ? std::optional(std::move(form->name)) : std::nullopt;
}

// A user's size is searched by the name of its option, a driver's paper by its keyword. If the
// form exists but isn't offered in the list, the result is empty and the keywords aren't tried.
std::optional<int> paperOfWord(const CZVUiContext& sheet, std::u16string_view word) {
    const OPTITEM* const papers = sheet.options().findById(DMPUB_FORMNAME);
    const auto own = ownSizeOfWord(sheet, word);
    return own && papers ? optionNamed(*papers, *own)
                         : sheet.options().indexOfKeyword(word, Feature::PaperSize);
}

std::optional<SIZE> askedMeasures(const CZVUiContext& sheet) {
    const DEVMODEW* const devmode = sheet.core ? sheet.core->pPublicDM : nullptr;
    // A user's form may be served by the custom paper as well, but its measures are fixed, so
    // nothing is asked then.
    if (!devmode || !isOfAnySize(selectedPaper(sheet)) || isOwnSizeSelected(sheet)) return {};
    return SIZE{devmode->dmPaperWidth, devmode->dmPaperLength};
}

void askForMeasures(CZVUiContext& sheet, SIZE measures) {
    DEVMODEW* const devmode = sheet.core ? sheet.core->pPublicDM : nullptr;
    // Does nothing unless a custom paper is selected; otherwise the measures would overwrite those
    // of a paper with a fixed size.
    if (!devmode || !askedMeasures(sheet)) return;
    // The flags tell readers of the DEVMODE that its width and length are valid.
    devmode->dmFields |= DM_PAPERWIDTH | DM_PAPERLENGTH;
    devmode->dmPaperWidth = static_cast<short>(measures.cx);
    devmode->dmPaperLength = static_cast<short>(measures.cy);
    notePaperSize(sheet);
}

bool BIsEnvelopeSelected(const CZVUiContext& sheet) {
    // Looks anywhere in the keyword, unlike the tests for banners and borderless papers, which
    // look at its start.
    return selectedPaper(sheet).find(u"ENV") != std::u16string::npos;
}

bool isOwnSizeSelected(const CZVUiContext& sheet) {
    const auto form = selectedForm(sheet);
    return form && isUsersForm(sheet, *form);
}

// A size that the user added may be served by one of the driver's banner papers. Then it is no banner.
bool BIsNonStandardBannerName(const CZVUiContext& sheet, std::u16string_view paper,
                              std::u16string_view name) {
    return paper.starts_with(kBanner) && isUsersForm(sheet, name);
}
bool BIsBannerPaperSelected(const CZVUiContext& sheet) {
    // Without a selected form the keyword is left empty, so the test below fails before the form
    // is used.
    const auto form = selectedForm(sheet);
    const std::u16string paper = form ? selectedPaper(sheet) : std::u16string();
    return paper.starts_with(kBanner) && !BIsNonStandardBannerName(sheet, paper, *form);
}

bool BIsBorderlessPaperSelected(const CZVUiContext& sheet) {
    const auto form = selectedForm(sheet);
    if (!form) return false;
    // For the user's own sizes the driver's keyword says nothing.
    const bool byKeyword = selectedPaper(sheet).starts_with(kBorderless) &&
                           (pdlOf(sheet) == kPostScript || !isUsersForm(sheet, *form));
    // The name of the form can make it borderless by itself, also where the keyword was
    // disregarded.
    return byKeyword || isBorderlessForm(form->c_str());
}

// A name that isn't listed falls back to the device's first number, so callers get an empty result
// only if the device lists none at all.
template <class Number>
static std::optional<DWORD> numberOrFirst(std::optional<DeviceNumber> listed,
                                          const std::vector<Number>& numbers) {
    if (numbers.empty()) return {};
    return listed ? static_cast<DWORD>(*listed) : static_cast<DWORD>(numbers.front());
}
std::optional<DWORD> BMapMediaTypeName(const CZVUiContext& sheet, std::u16string_view medium,
                                       const PaperListCache& lists) {
    return numberOrFirst(listedNumber(sheet, DMPUB_MEDIATYPE, medium, lists), lists.mediaTypes);
}
std::optional<DWORD> BMapPaperSourceName(const CZVUiContext& sheet, std::u16string_view source,
                                         const PaperListCache& lists) {
    return numberOrFirst(listedNumber(sheet, DMPUB_DEFSOURCE, source, lists), lists.sources);
}
std::optional<DWORD> BMapPaperSizeName(const CZVUiContext& sheet, std::u16string_view paper,
                                       const PaperListCache& lists) {
    return numberOrFirst(listedNumber(sheet, DMPUB_FORMNAME, paper, lists), lists.papers);
}

// Compares the driver's options with the device's list: if their counts differ, or one option has
// no number, the list is out of date and papersChanged is called. With 40 options and 39 names,
// for instance, that happens even if each option found a number.
void learnPapers(CZVUiContext& sheet) {
    const OPTITEM* const sizes = sheet.options().findById(DMPUB_FORMNAME);
    if (!sizes || !sheet.papers || !sheet.papersChanged) return;
    const auto numbers = deviceNumbers(*sizes, *sheet.papers);
    const auto isListed = [](const auto& number) { return number.has_value(); };
    if (numbers.size() != sheet.papers->paperNames.size() || !std::ranges::all_of(numbers, isListed))
        sheet.papersChanged();
}

// If the paper to print on has become impossible, that is, its option is marked, it is replaced by
// the selected paper and its manual two-sided setting is cleared. A paper that isn't among the
// options is left as it is.
void VSyncPaperSizeWithDeviceList(CZVUiContext& sheet) {
    const OPTITEM* const forms = sheet.options().findById(DMPUB_FORMNAME);
    if (!sheet.core || !sheet.core->pPublicDM || !forms) return;
    const std::u16string name(DevicePapers(sheet)->nameOf(sheet.workingSettings.fitPaperSize));
    const auto form = optionNamed(*forms, name);
    if (!form || !isMarked(optionAt(*forms, *form))) return;
    sheet.workingSettings.fitPaperSize = sheet.core->pPublicDM->dmPaperSize;
    sheet.workingSettings.fitPaperManualTwoSided = 0;
}

std::optional<int> printedPaper(const CZVUiContext& sheet) {
    const OPTITEM* const forms = sheet.options().findById(DMPUB_FORMNAME);
    // Empty unless pages are fitted to a paper; then it is the place of that paper among the
    // options.
    if (!sheet.workingSettings.fitToPaper || !forms) return {};
    return optionNamed(*forms, DevicePapers(sheet)->nameOf(sheet.workingSettings.fitPaperSize));
}

std::set<const OPTPARAM*> impossibleOptions(const CZVUiContext& sheet,
                                            std::span<const OPTITEM* const> items) {
    const OptionItems options = sheet.options();
    auto excluded = options.ruledOut(items);
    if (const auto printed = items.empty() ? std::nullopt : printedPaper(sheet)) {
        // Joins what the selected paper rules out with what the paper really printed on does. For
        // the second half that paper is selected on trial, until the end of this block, so the
        // user's choice remains.
        const TrialChoice paper(options, options.findById(DMPUB_FORMNAME), printed);
        excluded.merge(options.ruledOut(items));
    }
    return excluded;
}

// A printer that can't feel how wide its paper is believes in wide paper once it was chosen.
void VUpdateMediaWidthSensor(CZVUiContext& sheet, std::u16string_view paper) {
    constexpr std::u16string_view kWide[] = {u"11X17", u"SUPER_B", u"A3", u"B4"};
    const auto sensor = sheet.options().option(Feature::MediaWidthSensor);
    const bool isWide =
        std::ranges::any_of(kWide, [&](std::u16string_view start) { return paper.starts_with(start); });
    // Only a sensor that is reported as not installed is switched, for keywords that start with
    // one of these names; nothing here switches it back for narrower paper.
    if (isWide && sensor && equalNoCase(*sensor, u"NOTINSTALLED"))
        sheet.options().select(Feature::MediaWidthSensor, 1);
}

// --- tables of what can't be combined, for the driver's rendering side

namespace {
struct ConstraintTable {
    Feature feature;  // its options are the papers or media
    BYTE item;
    const WCHAR* countName;
    const WCHAR* numbersName;
};

// Writes the number of entries, then four bytes for each: the low byte, the high byte and two
// zeros. The number 300 gives 44, 1, 0, 0. If writing the count fails, the table isn't written.
bool storeConstraints(const CZVUiContext& sheet, const ConstraintTable& table) {
    const OEMCUIPPARAM* const core = sheet.core;
    const auto keywords = sheet.options().keywords(table.feature);
    if (!core || keywords.empty()) return false;
    std::vector<BYTE> numbers(keywords.size() * 4);
    for (std::size_t i = 0; i < keywords.size(); ++i) {
        const auto found = listedNumber(sheet, table.item, keywords[i], *sheet.papers);
        // An unknown keyword leaves its four bytes at zero, so the entries after it keep their
        // places and the count stays right.
        if (!found) continue;
        numbers[i * 4] = static_cast<BYTE>(*found);
        numbers[i * 4 + 1] = static_cast<BYTE>(static_cast<DWORD>(*found) >> 8);
    }
    return writePrinterNumber(core->hPrinter, nullptr, table.countName,
                              static_cast<DWORD>(keywords.size())) &&
           writePrinterValue(core->hPrinter, nullptr, table.numbersName, REG_BINARY, numbers.data(),
                             static_cast<DWORD>(numbers.size()));
}
}  // namespace

// The feature supplies the keywords, while their numbers are looked up through the paper item, so
// a keyword has to be known there as well. False if the printer has no such feature.
bool BStorePaperSizeAlmConstraints(const CZVUiContext& sheet) {
    return storeConstraints(sheet, {Feature::PaperSizeALMConstraints, DMPUB_FORMNAME,
                                    u"ZVConstraintFormCount", u"ZVCONSTRAINTFORMINFOREGDATA"});
}
bool BStorePaperSizeDuplexConstraints(const CZVUiContext& sheet) {
    return storeConstraints(
        sheet, {Feature::PaperSizeDuplexConstraints, DMPUB_FORMNAME, u"ZVFormCount", u"ZVFORMINFOREGDATA"});
}
// Here the numbers come from the media type item instead of the papers.
bool BStoreMediaTypeDuplexConstraints(const CZVUiContext& sheet) {
    return storeConstraints(sheet, {Feature::MediaTypeDuplexConstraints, DMPUB_MEDIATYPE,
                                    u"ZVMediaTypeCountRegKey", u"ZVMediaTypeInfoRegKey"});
}
