// What kind of paper is selected, and the device's numbers for it.
#include "frame/czv_ui_context.h"
#include "frame/maker_records.h"
#include "printer_data.h"
#include "rules/device_papers.h"
#include "rules/feature_names.h"
#include "rules/feature_tests.h"
#include "rules/printer_facts.h"

namespace {
// Papers are told apart by how the driver's keyword begins, with case counting: ZV_BANNER_A is a
// banner, a keyword with ZV_BANNER further on is not.
constexpr std::u16string_view kBanner = u"ZV_BANNER";
constexpr std::u16string_view kBorderless = u"ZV_BORDERLESS";

// Looks for the name among the spooler's forms without regard to case, and passes over those that
// no user added. Without the core's block there is no printer to ask, and the answer is false.
bool isUsersForm(const CZVUiContext& context, std::u16string_view name) {
    if (!context.block) return false;
    for (const SpoolerForm& form : spoolerForms(context.block->hPrinter))
        if (form.isUsers && equalNoCase(form.name, name)) return true;
    return false;
}

// Empty when the paper feature has no selection, so the searches for a prefix or a part of a
// keyword simply fail.
std::u16string selectedPaper(const CZVUiContext& context) {
    return context.options().option(keywordOf(DriverFeature::Paper, context)).value_or(std::u16string());
}
// The name of the form, not the driver's keyword. The two can disagree for a size that a user
// added, which is why the tests below ask for both.
std::optional<std::u16string> selectedForm(const CZVUiContext& context) {
    std::u16string name;
    return context.options().selectedName(DMPUB_FORMNAME, name) == kOptionDone ? std::optional(name)
                                                                               : std::nullopt;
}

// --- the device's number for an option: keyword, name as the driver shows it, name as the device lists it

struct DeviceNumber {
    // Without a match this is the first number that the device listed, or 0 if it listed none.
    DWORD number = 0;
    // Set only where a name matched. Code that must not take the first number for a match has to
    // look at this, as storeConstraints does.
    bool known = false;
};
// Goes from keyword to number by way of the shown name: finds the item by its public id, asks
// which name the keyword has there, and looks for that name in the device's list. Names and
// numbers belong together by position, so the third name has the third number; the shorter list
// ends the search. The first match wins.
template <class Number>
DeviceNumber deviceNumber(const OptionItems& options, BYTE id, const WCHAR* keyword,
                          const std::vector<std::u16string>& names, const std::vector<Number>& numbers) {
    // Names of paper sources count as equal when their first 22 characters are. Two sources that
    // differ only after that both get the number of the one listed first. Other names are compared
    // whole, because npos takes the full string.
    constexpr std::size_t kComparedOfSources = 22;
    const std::size_t compared = id == DMPUB_DEFSOURCE ? kComparedOfSources : std::u16string::npos;
    DeviceNumber result;
    if (!numbers.empty()) result.number = static_cast<DWORD>(numbers.front());
    OPTITEM* item;
    std::u16string name;
    if (!keyword || options.findById(id, 0, item) != kOptionDone) return result;
    const auto feature = keywordOf(*item);
    if (!feature || options.nameOfKeyword(*feature, keyword, name) != kOptionDone) return result;
    for (std::size_t i = 0; i < names.size() && i < numbers.size(); ++i)
        if (names[i].substr(0, compared) == name.substr(0, compared))
            return {static_cast<DWORD>(numbers[i]), true};
    return result;
}

// Success means that the device listed numbers at all, not that the name was found: an unmatched
// name still yields the first number and TRUE. On FALSE the caller's number is left as it was.
BOOL store(const DeviceNumber& found, bool any, DWORD* number) {
    if (!any || !number) return FALSE;
    *number = found.number;
    return TRUE;
}
}  // namespace

// ENV may stand anywhere in the keyword, in capitals.
BOOL CZVUiContext::BIsEnvelopeSelected() const {
    return selectedPaper(*this).find(u"ENV") != std::u16string::npos;
}

// A size that the user added may be served by one of the driver's banner papers. Then it is no banner.
BOOL CZVUiContext::BIsNonStandardBannerName(const WCHAR* paper, const WCHAR* name) const {
    return textAt(paper).starts_with(kBanner) && isUsersForm(*this, textAt(name));
}
BOOL CZVUiContext::BIsBannerPaperSelected() const {
    const auto form = selectedForm(*this);
    // Without a form name the paper stays empty. The prefix test then fails first, and the form
    // below is not read while it has no value.
    const std::u16string paper = form ? selectedPaper(*this) : std::u16string();
    return paper.starts_with(kBanner) && !BIsNonStandardBannerName(paper.c_str(), form->c_str());
}

BOOL CZVUiContext::BIsBorderlessPaperSelected() const {
    const auto form = selectedForm(*this);
    if (!form) return FALSE;
    // For the user's own sizes the driver's keyword says nothing.
    const bool byKeyword = selectedPaper(*this).starts_with(kBorderless) &&
                           (pdlOf(*this) == kPostScript || !isUsersForm(*this, *form));
    return byKeyword || isBorderlessForm(form->c_str());
}

BOOL CZVUiContext::BMapMediaTypeName(const WCHAR* medium, const PaperListCache& lists, DWORD* number) const {
    return store(deviceNumber(options(), DMPUB_MEDIATYPE, medium, lists.mediaNames, lists.mediaTypes),
                 !lists.mediaTypes.empty(), number);
}
BOOL CZVUiContext::BMapPaperSourceName(const WCHAR* source, const PaperListCache& lists,
                                       DWORD* number) const {
    return store(deviceNumber(options(), DMPUB_DEFSOURCE, source, lists.sourceNames, lists.sources),
                 !lists.sources.empty(), number);
}
// The name is compared whole here, unlike that of a source.
BOOL CZVUiContext::BMapPaperSizeName(const WCHAR* paper, const PaperListCache& lists, DWORD* number) const {
    return store(deviceNumber(options(), DMPUB_FORMNAME, paper, lists.paperNames, lists.papers),
                 !lists.papers.empty(), number);
}

// Replaces the paper that pages are fitted to when its form is marked as one that can't be had
// now. It then becomes the paper of the public settings, and the choice of manual two-sided
// printing for the old one is dropped. If the number has no name or no form bears it, all stays.
void CZVUiContext::VSyncPaperSizeWithDeviceList() {
    OPTITEM* forms;
    if (!block || !block->pPublicDM || options().findById(DMPUB_FORMNAME, 0, forms) != kOptionDone) return;
    const std::u16string name(DevicePapers(*this)->nameOf(workingSettings.fitPaperSize));
    for (int i = 0; i < optionCount(*forms) && !name.empty(); ++i) {
        const OPTPARAM* const form = optionAt(*forms, i);
        if (!form || !equalNoCase(textAt(nameOf(*form)), name)) continue;
        // The form was found and can be had, so there is nothing to replace.
        if (!isMarked(form)) return;
        workingSettings.fitPaperSize = block->pPublicDM->dmPaperSize;
        workingSettings.fitPaperManualTwoSided = 0;
        return;
    }
}

// A printer that can't feel how wide its paper is believes in wide paper once it was chosen.
void CZVUiContext::VUpdateMediaWidthSensor(int mode, const WCHAR* paper) const {
    constexpr const WCHAR* kWide[] = {u"11X17", u"SUPER_B", u"A3", u"B4"};
    constexpr int kWideNumbers[] = {DMPAPER_TABLOID, DMPAPER_A3, DMPAPER_B4};
    const auto sensor = options().option(u"MediaWidthSensor");
    if (!sensor || !equalNoCase(*sensor, u"NOTINSTALLED")) return;
    bool isWide = false;
    if (mode == 1) {
        // Beginnings are enough, so variants such as A3_ROTATED count as wide too.
        for (const WCHAR* const start : kWide) isWide |= textAt(paper).starts_with(start);
    } else if (mode == 2) {
        for (const int number : kWideNumbers) isWide |= workingSettings.paperSize == number;
        // Super B has no number of its own among those above, so it is known by the name that the
        // device gives it.
        isWide = isWide || equalNoCase(DevicePapers(*this)->nameOf(workingSettings.paperSize), u"Super B");
    }
    if (isWide) options().select(u"MediaWidthSensor", 1, kDocumentSheet);
}

// --- tables of what can't be combined, for the driver's rendering side

namespace {
struct ConstraintTable {
    const WCHAR* feature;  // its options are the papers or media
    BYTE item;
    const WCHAR* countName;
    const WCHAR* numbersName;
};

// Writes one entry of four bytes for each keyword of the table's feature, in the feature's order,
// and the count of entries beside them. The count includes keywords without a known number, so
// that it fits the length of the data.
BOOL storeConstraints(const CZVUiContext& context, const ConstraintTable& table) {
    std::vector<std::u16string> keywords;
    const OEMCUIPPARAM* const block = context.block;
    if (!block || context.options().keywords(table.feature, keywords, kDocumentSheet)) return FALSE;
    PaperListCache lists;
    if (table.item == DMPUB_MEDIATYPE)
        lists.readMedia(block->pPrinterName, kAnyPort, block->pPublicDM);
    else
        lists.readPapers(block->pPrinterName, kAnyPort, block->pPublicDM);

    std::vector<BYTE> numbers(keywords.size() * 4);
    for (std::size_t i = 0; i < keywords.size(); ++i) {
        const OptionItems options = context.options();
        const DeviceNumber found =
            table.item == DMPUB_MEDIATYPE
                ? deviceNumber(options, table.item, keywords[i].c_str(), lists.mediaNames, lists.mediaTypes)
                : deviceNumber(options, table.item, keywords[i].c_str(), lists.paperNames, lists.papers);
        // The entry stays zero. Taking the first listed number here would store a constraint for a
        // paper or medium that isn't meant.
        if (!found.known) continue;
        // The low byte comes first: number 258 becomes 2, 1, 0, 0. The upper two bytes of an entry
        // are always zero.
        numbers[i * 4] = static_cast<BYTE>(found.number);
        numbers[i * 4 + 1] = static_cast<BYTE>(found.number >> 8);
    }
    // The numbers are written only once the count has been stored.
    return writePrinterNumber(block->hPrinter, nullptr, table.countName,
                              static_cast<DWORD>(keywords.size())) &&
           writePrinterValue(block->hPrinter, nullptr, table.numbersName, REG_BINARY, numbers.data(),
                             static_cast<DWORD>(numbers.size()));
}
}  // namespace

BOOL CZVUiContext::BStorePaperSizeAlmConstraints() const {
    return storeConstraints(*this, {u"ZVPaperSizeALMConstraints", DMPUB_FORMNAME, u"ZVConstraintFormCount",
                                    u"ZVCONSTRAINTFORMINFOREGDATA"});
}
BOOL CZVUiContext::BStorePaperSizeDuplexConstraints() const {
    return storeConstraints(
        *this, {u"ZVPaperSizeDuplexConstraints", DMPUB_FORMNAME, u"ZVFormCount", u"ZVFORMINFOREGDATA"});
}
BOOL CZVUiContext::BStoreMediaTypeDuplexConstraints() const {
    return storeConstraints(*this, {u"ZVMediaTypeDuplexConstraints", DMPUB_MEDIATYPE,
                                    u"ZVMediaTypeCountRegKey", u"ZVMediaTypeInfoRegKey"});
}
