/*
 * Connects the driver's page exceptions with the rest of the settings. pageExceptions tells which
 * exceptions the chosen layout allows, and layoutBesideExceptions the reverse: which layouts the
 * exceptions in use still allow. editPageExceptions calls an editor in the driver's library with a
 * block that points at the records in the working settings. havePageExceptionsChanged later
 * compares those records with the stored ones.
 */
#include "rules/paper/page_exceptions.h"

#include <cstring>

#include "component_files.h"
#include "components/resource_files.h"
#include "options/trial_choice.h"
#include "owned.h"
#include "printer/device_numbers.h"
#include "rules/feature_questions.h"
#include "rules/layout/two_sided.h"
#include "rules/layout/two_sided_choice.h"
#include "spooler_query.h"

namespace {
struct Known {
    const WCHAR* keyword;
    int code;
    bool (*isPossible)(const PrivateDevmode& settings);
};
// The setting is a code and not a count of pages: 2 to 6 mean several pages, 1 and 7 don't.
bool hasSeveralPages(const PrivateDevmode& settings) {
    return settings.pagesPerSheetCode >= 2 && settings.pagesPerSheetCode <= 6;
}
bool isPlain(const PrivateDevmode& settings) {
    return !hasSeveralPages(settings) && settings.manualTwoSided == 0 && settings.booklet == 0;
}
// The codes are single bits that are tested against the exceptions in use, so a new row needs a
// bit of its own.
constexpr Known kKnown[] = {
    {u"CoverInsertion", kCoverInsertion, [](const PrivateDevmode&) { return true; }},
    {u"PrintedInsertion", kPrintedInsertion, isPlain},
    {u"BlankInsertion", kBlankInsertion, isPlain},
    {u"ChapterPages", kChapterPages,
     [](const PrivateDevmode& settings) {
         // A booklet excuses several pages here, unlike in isPlain: with code 3, chapters are
         // possible in a booklet and impossible outside one.
         return settings.manualTwoSided == 0 && (!hasSeveralPages(settings) || settings.booklet != 0);
     }},
};

/// A bare name from the driver's description, looked for in the driver's folder alone.
Library libraryOf(const CZVUiContext& sheet) {
    const auto name = sheet.options().option(Feature::PageExceptionsFile);
    const auto folder = driverFolder(sheet.core->hPrinter);
    if (!name || !folder || !isPlainFileName(*name)) return {};
    const ActiveContext controls(sheet.controls);  // bound to the same ones as our dialogs
    return Library(LoadLibraryW((*folder + u'\\' + *name + u".dll").c_str()));
}
}  // namespace

std::vector<PageException> pageExceptions(const CZVUiContext& sheet) {
    std::vector<PageException> exceptions;
    const OptionItems options = sheet.options();
    const OPTITEM* const item = options.find(Feature::PageExceptions);
    const auto keywords = options.keywords(Feature::PageExceptions);
    // Options and keywords are matched by their index. Without the item the list stays empty.
    for (std::size_t i = 0; item && i < keywords.size(); ++i) {
        const OPTPARAM* const option = optionAt(*item, static_cast<LONG>(i));
        PageException exception{.name = option && nameOf(*option) ? nameOf(*option) : u""};
        for (const Known& known : kKnown) {
            if (!equalNoCase(known.keyword, keywords[i])) continue;
            exception.code = known.code;
            exception.possible = known.isPossible(sheet.workingSettings);
            exception.inUse = (sheet.workingSettings.pageExceptions.inUse & known.code) != 0;
        }
        // An unknown keyword is added too, with code 0 and not possible, so that the places in
        // this list stay those of the driver's options.
        exceptions.push_back(std::move(exception));
    }
    return exceptions;
}

/// Whether the printer can't turn the paper that an exception asks for.
static bool isOnPaperForOneSide(const CZVUiContext& sheet) {
    const OptionItems options = sheet.options();
    const OPTITEM* const media = options.findById(DMPUB_MEDIATYPE);
    const OPTITEM* const sides = options.findById(DMPUB_DUPLEX);
    // The device's number of the medium that the exceptions ask for; 0 asks for none.
    const int medium = sheet.workingSettings.pageExceptions.words[1];
    if (!media || !sides || !sheet.papers || !medium) return false;
    // The medium is only tried, and option 1 of the two-sided item shows whether the driver
    // objects to it. The trial must last until that mark has been read.
    const TrialChoice exception(options, media,
                                optionOf(*media, *sheet.papers, static_cast<DeviceNumber>(medium)));
    return isMarked(optionAt(*sides, 1));
}

LayoutBesideExceptions layoutBesideExceptions(const CZVUiContext& sheet) {
    const PrivateDevmode& settings = sheet.workingSettings;
    const int inUse = settings.pageExceptions.inUse;
    // Inserted covers alone restrict nothing, so the defaults, with everything possible, are
    // returned.
    if (!BHasPageExceptions(sheet) || !(inUse & (kChapterPages | kBlankInsertion | kPrintedInsertion)))
        return {};
    // What is on already can always be switched off.
    const bool isOn = hasBothSides(settings);
    // Chapters alone leave the booklet possible, while blank or printed insertions rule it out.
    // Several pages on a sheet are ruled out by any of the three.
    return {.bothSides = isOn || !(isTurnedByHand(sheet) || isOnPaperForOneSide(sheet)),
            .booklet = !(inUse & (kBlankInsertion | kPrintedInsertion)),
            .severalPages = false};
}

bool havePageExceptionsChanged(const CZVUiContext& sheet) {
    const PrivateDevmode* const before = sheet.storedSettings();
    // The comparison is byte by byte, so the record has to remain plain data without pointers to
    // contents of its own. Without stored settings nothing counts as changed.
    return before && std::memcmp(&before->pageExceptions, &sheet.workingSettings.pageExceptions,
                                 sizeof before->pageExceptions) != 0;
}

bool editPageExceptions(CZVUiContext& sheet, const OEMUIPSPARAM* parameters, HWND page, int code) {
    if (!sheet.core) return false;
    // The entry point found below belongs to this library, so the variable has to live until the
    // call is over.
    const Library library = libraryOf(sheet);
    const auto entry = narrow(sheet.options().option(Feature::PageExceptionsInterface).value_or(u""));
    if (!library || !entry) return false;
    const auto edit = reinterpret_cast<PageExceptionsEditor>(GetProcAddress(library.get(), entry->c_str()));
    if (!edit) return false;

    PrivateDevmode& settings = sheet.workingSettings;
    const HANDLE printer = sheet.core->hPrinter;
    // The layout goes in as copies for the editor to take into account, whereas the records go in
    // by address, so that edits reach the working settings.
    PageExceptionsCallBlock call{.sheet = parameters,
                                 .core = sheet.core,
                                 .code = code,
                                 .page = page,
                                 .otherPagesMedia = settings.otherPages.media,
                                 .otherPagesSource = settings.otherPages.source,
                                 .bothSides = hasBothSides(settings),
                                 .bothSidesByHand = settings.manualTwoSided != 0,
                                 .pagesPerSheet = hasSeveralPages(settings),
                                 .booklet = settings.booklet != 0,
                                 .records = &settings.pageExceptions,
                                 .recordCount = 1,
                                 .lowEnd = BHasPageExceptionsLowEnd(sheet)};
    copyText(call.helpFile, helpFilePath(printer, HelpFile::PopUps).value_or(u""));
    // If no path is found for the texts, the bare file name is passed on.
    copyText(call.texts, componentPath(printer, Component::Texts).value_or(u"tamsel.DLL"));
    if (sheet.papers) copyText(call.port, sheet.papers->portName);
    return edit(&call) != FALSE;
}
