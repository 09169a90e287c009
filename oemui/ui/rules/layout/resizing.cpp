/*
 * Keeps the choice of the printed size in the working settings and derives from it what others
 * read. The choices set fitToPaper, fitPaperSize or scalePercent and end in settleResizing, which
 * works out documentScale and scaleFactor and hands the choice on to a PostScript driver's
 * options. Papers to scale to come from the driver's scaling option if it has one, else from its
 * list of papers, and are matched with the device's papers by name. Settings hold only a paper's
 * number, which can change, so followOutputPaper finds the paper again by its name in the list
 * from before.
 */
#include "rules/layout/resizing.h"

#include <algorithm>

#include "form_size.h"
#include "options/feature_tests.h"
#include "output_paper.h"
#include "rules/feature_questions.h"
#include "rules/layout/layout_choices.h"
#include "rules/layout/two_sided.h"
#include "rules/paper/borderless.h"
#include "rules/paper/custom_limits.h"
#include "rules/paper/device_papers.h"
#include "rules/paper/disc_media.h"
#include "rules/paper/large_paper.h"
#include "rules/paper/paper_rules.h"
#include "settings/user_forms.h"
#include "texts/paper_texts.h"

namespace {
constexpr int kNormal = 100;
constexpr std::u16string_view kAnySize = u"ZVCustomPaperSize";

bool isOffered(const OPTPARAM* option) {
    return option && nameOf(*option) && !(option->Flags & OPTPF_HIDE) && !isMarked(option);
}

// --- what PostScript drivers scale to is an option of their own: some papers, and sizes that people named

std::vector<std::u16string> ownSizes(const CZVUiContext& sheet) {
    const SizeLimits limits = ownSizeLimits(sheet);
    std::vector<std::u16string> names;
    for (const SpoolerForm& form : spoolerForms(sheet.core->hPrinter))
        if (form.isUsers && form.size.cx >= limits.minWidth && form.size.cx <= limits.maxWidth &&
            form.size.cy >= limits.minLength && form.size.cy <= limits.maxLength)
            names.push_back(form.name);
    return names;
}

std::vector<std::u16string> postScriptPapers(const CZVUiContext& sheet, const OPTITEM& scaling) {
    std::vector<std::u16string> names;
    const auto keywords = sheet.options().keywords(Feature::PSAutoScaling);
    // Begins at 1 because option 0 stands for no other paper, which is how tellPostScript uses it.
    // The option with the keyword kAnySize is no paper itself, so the sizes that people named take
    // its place in the list.
    for (int i = 1; i < optionCount(scaling); ++i) {
        const OPTPARAM* const option = optionAt(scaling, i);
        if (!isOffered(option)) continue;
        const auto place = static_cast<std::size_t>(i);
        if (place < keywords.size() && equalNoCase(keywords[place], kAnySize))
            std::ranges::copy(ownSizes(sheet), std::back_inserter(names));
        else
            names.emplace_back(nameOf(*option));
    }
    return names;
}

// --- others scale to all papers but those with rules of their own

bool isSpecial(std::u16string_view paper) {
    return paper.starts_with(u"ZV_BANNER") || paper.starts_with(u"ZV_BORDERLESS") || isOfAnySize(paper);
}

std::vector<std::u16string> driversPapers(const CZVUiContext& sheet) {
    std::vector<std::u16string> names;
    const OPTITEM* const forms = sheet.options().findById(DMPUB_FORMNAME);
    const auto keywords = sheet.options().keywords(Feature::PaperSize);
    for (int i = 0; forms && i < optionCount(*forms); ++i) {
        const OPTPARAM* const option = optionAt(*forms, i);
        // There may be fewer keywords than options. The place is checked before it is used, and a
        // paper without a keyword counts as an ordinary one.
        const auto place = static_cast<std::size_t>(i);
        if (!isOffered(option) || isBorderlessForm(nameOf(*option))) continue;
        // Sizes that people named have the keyword of a special one.
        if (place >= keywords.size() || !isSpecial(keywords[place]) || isUsersForm(sheet, nameOf(*option)))
            names.emplace_back(nameOf(*option));
    }
    return names;
}

int documentPaper(const CZVUiContext& sheet) {
    return sheet.publicPart ? sheet.publicPart->dmPaperSize : sheet.workingSettings.paperSize;
}

// Empty when no ratio can be found; both callers then go on with 1, which leaves pages at their
// size.
std::optional<float> ratioOf(const CZVUiContext& sheet) {
    return ratioToFit(documentSize(sheet), paperSize(sheet, sheet.workingSettings.fitPaperSize));
}

void tellPostScript(CZVUiContext& sheet) {
    ChangeableItems options = sheet.options();
    PrivateDevmode& settings = sheet.workingSettings;
    const Resizing resizing = resizingOf(settings);
    // The enum's value serves as the option's index, so the order of Resizing has to match the
    // order of the driver's options. If nothing could be selected, the scaling option isn't
    // touched either.
    if (!options.select(Feature::PSDocumentOptions, static_cast<int>(resizing))) return;
    if (resizing != Resizing::OtherPaper) {
        options.select(Feature::PSAutoScaling, 0);
        return;
    }
    const std::u16string paper(DevicePapers(sheet)->nameOf(settings.fitPaperSize));
    // The paper's own name is tried first. Only if the driver has no such option is the one for
    // any size taken, and since that one names no paper, the form's width and length have to go
    // along in the settings.
    if (options.selectByName(options.find(Feature::PSAutoScaling), paper) ||
        !options.select(Feature::PSAutoScaling, kAnySize))
        return;
    const auto form = findForm(sheet.core->hPrinter, paper);
    if (!form) return;
    settings.customTargetWidth = form->size.cx;
    settings.customTargetLength = form->size.cy;
}
}  // namespace

// Other paper comes before a percentage: with fitToPaper set and scalePercent at 50 this is
// OtherPaper. A percentage of exactly 100 can't be told from no resizing and gives None.
Resizing resizingOf(const PrivateDevmode& settings) {
    return settings.fitToPaper                ? Resizing::OtherPaper
           : settings.scalePercent != kNormal ? Resizing::Percentage
                                              : Resizing::None;
}

bool canKeepSize(const CZVUiContext& sheet) {
    return !BIsPlotvanePrinter(sheet) && !exists(sheet.options(), Feature::SimplifiedUI);
}

void chooseResizing(CZVUiContext& sheet, Resizing resizing) {
    // Indexed by the value of Resizing, so its order must follow the enum's.
    constexpr LayoutChoice kChoices[] = {LayoutChoice::ActualSize, LayoutChoice::OtherPaper,
                                         LayoutChoice::Percentage};
    makeRoomFor(sheet, kChoices[static_cast<int>(resizing)]);
    if (resizing != Resizing::OtherPaper) return settleResizing(sheet);
    // Has to be asked before fitToPaper is set. From then on outputPaper returns fitPaperSize,
    // whatever that last held, instead of looking for a paper that suits the document.
    const int paper = outputPaper(sheet);
    sheet.workingSettings.fitToPaper = 1;
    // A booklet is scaled in any case, and so are pages where the printer can't keep their size.
    // Otherwise scaleToFit stays as it was.
    if (sheet.workingSettings.booklet || !canKeepSize(sheet)) sheet.workingSettings.scaleToFit = 1;
    chooseOutputPaper(sheet, paper);
}

bool canResize(const CZVUiContext& sheet) {
    return !isDiscTransfer(sheet) &&
           !(sheet.workingSettings.sentAsBitmap && pdlOf(sheet) == kPlotterLanguage &&
             sheet.workingSettings.spoolingMode == kNoLayoutFunctions);
}

// --- other paper

std::vector<OutputPaper> outputPapers(const CZVUiContext& sheet) {
    const OPTITEM* const scaling = sheet.options().find(Feature::PSAutoScaling);
    const auto names = scaling ? postScriptPapers(sheet, *scaling) : driversPapers(sheet);
    const DevicePapers device(sheet);
    const PrivateDevmode& settings = sheet.workingSettings;
    std::vector<OutputPaper> papers;
    // Numbers and names belong together by their place, and the shorter list sets the end.
    for (std::size_t i = 0; i < device->papers.size() && i < device->paperNames.size(); ++i) {
        const int number = device->papers[i];
        const std::u16string& name = device->paperNames[i];
        // The chosen paper stays in the list as long as the device has it, even if the driver
        // doesn't offer it now or it is too large. Otherwise the current choice would have no
        // entry.
        const bool isChosen = settings.fitToPaper && settings.fitPaperSize == number;
        // Larger ones than the printer takes are scaled to others themselves.
        const bool isTarget = std::ranges::find(names, name) != names.end() &&
                              !isTooLarge(sheet, device->sizeOf(number).value_or(POINT{}));
        if (isChosen || isTarget) papers.push_back({name, number});
    }
    return papers;
}

int outputPaper(const CZVUiContext& sheet) {
    if (sheet.workingSettings.fitToPaper) return sheet.workingSettings.fitPaperSize;
    const DevicePapers device(sheet);
    // The order is the preference: the document's paper, then the bordered counterpart of a
    // borderless one, then Letter. The first of them that is on offer wins. If none is, the first
    // paper on offer is taken, and with nothing on offer the document's own.
    std::vector<int> wanted = {documentPaper(sheet)};
    const auto addNamed = [&](std::u16string_view keyword) {
        if (const auto number = BMapPaperSizeName(sheet, keyword, *device))
            wanted.push_back(static_cast<int>(*number));
    };
    if (const auto bordered = BGetBorderlessCounterpartPaper(sheet)) addNamed(*bordered);
    wanted.push_back(DMPAPER_LETTER);
    const auto papers = outputPapers(sheet);
    for (const int number : wanted)
        if (std::ranges::find(papers, number, &OutputPaper::number) != papers.end()) return number;
    return papers.empty() ? documentPaper(sheet) : papers.front().number;
}

void chooseOutputPaper(CZVUiContext& sheet, int number) {
    sheet.workingSettings.fitPaperSize = number;
    BSyncDuplexItem(sheet);  // the unit may not turn this one
    settleResizing(sheet);
}

void followOutputPaper(CZVUiContext& sheet, const PaperListCache& before) {
    // Without papers there is nothing to find a name in, so the settings keep the numbers they
    // have.
    if (sheet.papers->papers.empty()) return;
    // False when the size is gone.
    const auto follow = [&](PrivateDevmode& settings) {
        const std::u16string_view name =
            settings.fitToPaper ? before.nameOf(settings.fitPaperSize) : std::u16string_view();
        // No other paper is chosen, or the old list had no name for its number. There is nothing
        // to follow then, which doesn't count as a lost size.
        if (name.empty()) return true;
        const auto number = sheet.papers->paperNamed(name);
        bringToPaper(settings, number, documentPaper(sheet));
        // Comes after bringToPaper so that the note is made for the paper that the settings hold
        // from now on.
        noteOutputPaper(sheet, settings);
        return number.has_value();
    };
    // Stored, saved and working settings are all brought to the new numbers. Only the working ones
    // are settled anew, and only if their size is gone.
    if (PrivateDevmode* const stored = sheet.storedSettings()) follow(*stored);
    follow(sheet.savedSettings);
    if (!follow(sheet.workingSettings)) settleResizing(sheet);
}

void noteOutputPaper(const CZVUiContext& sheet, PrivateDevmode& settings) {
    // Another program may just have deleted the size. Then its number is the next one's.
    const std::u16string name(settings.fitToPaper &&
                                      isNumberOfUsersForm(static_cast<DWORD>(settings.fitPaperSize))
                                  ? DevicePapers(sheet)->nameOf(settings.fitPaperSize)
                                  : std::u16string_view());
    // Without a name the note is emptied, so that no size from an earlier choice stays behind.
    settings.namedFitPaper =
        name.empty() ? NamedMedium{} : NamedMedium{settings.fitPaperSize, markOfForm(name)};
}

// --- percentages

std::pair<int, int> scaleRange(const CZVUiContext& sheet) {
    return {25, BIsPlotvanePrinter(sheet) ? 1000 : 400};
}

void chooseScale(CZVUiContext& sheet, int percent) {
    sheet.workingSettings.scalePercent = percent;
    sheet.options().selectById(DMPUB_SCALE, percent);
    settleResizing(sheet);
}

int printedScale(const CZVUiContext& sheet) {
    const PrivateDevmode& settings = sheet.workingSettings;
    // On other paper scalePercent plays no part: pages are at 100 unless they are scaled to fit.
    // The cast cuts off the fraction, so a ratio of 0.707 gives 70.
    if (!settings.fitToPaper) return settings.scalePercent;
    return settings.scaleToFit ? static_cast<int>(ratioOf(sheet).value_or(1) * kNormal) : kNormal;
}

void settleResizing(CZVUiContext& sheet) {
    PrivateDevmode& settings = sheet.workingSettings;
    // Pages that fill other paper get the exact ratio as their factor, while documentScale has
    // only whole percents: 0.707 stays 0.707 in the one and becomes 70 in the other. In the other
    // cases the factor comes from the percentage, so 50 gives 0.5.
    const bool fills = settings.fitToPaper && settings.scaleToFit;
    settings.documentScale = static_cast<short>(printedScale(sheet));
    settings.scaleFactor =
        fills ? ratioOf(sheet).value_or(1) : static_cast<float>(settings.documentScale) / kNormal;
    tellPostScript(sheet);
}
