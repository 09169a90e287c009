// Paper of their own for the first, the last and the other pages, and covers of up to four kinds.
//
// The driver knows only one source and one medium. They are those of the pages that the option of "ZVCovers"
// names, so that lists and constraints speak of these; the settings keep the paper of all of them. When the
// page is left, the driver has that of the other pages.
#pragma once

#include <functional>
#include <span>

#include "options/trial_choice.h"
#include "rules/ui_context.h"

enum class PageKind { First, Other, Last, BackCover, FrontCover, BackFeederCover, FrontFeederCover };

struct PagePaper {
    PageKind kind;
    const WCHAR* option;  // of "ZVCovers"
    SourceAndMedia PrivateDevmode::*
        paper;  // the device's numbers; as source of a feeder the place of its option
    std::int32_t PrivateDevmode::*isOn = nullptr;  // of covers; other pages are always there
    std::optional<Feature> feeder{};  // whose options are its sources; the paper is what lies there
};
std::span<const PagePaper> papersOfDocument();
const PagePaper& pagePaper(PageKind kind);

/// Whether the printer takes paper of its own for some pages.
bool canPagesDiffer(const CZVUiContext& sheet);
/// Trays may have gone since pages got theirs.
void replaceMissingSources(const CZVUiContext& sheet, PrivateDevmode& settings);
/// As the sheet opens: settings of another printer may have covers that nobody can take away here.
void dropUnknownPagePapers(CZVUiContext& sheet);
/// Whether pages may differ now.
bool havePagesOwnPaper(const CZVUiContext& sheet);
/// What a list of them offers.
struct PartEntry {
    int option;  // place in "ZVCovers", whose name it has
    const PagePaper* pages;
};
std::vector<PartEntry> pageEntries(const CZVUiContext& sheet);
/// Those whose paper is shown: the other pages when all are alike.
const PagePaper& shownPages(const CZVUiContext& sheet);
/// Whether there is any paper to choose for them: not for a cover that isn't printed.
bool takePaper(const CZVUiContext& sheet, const PagePaper& pages);
/// For a mark beside the entry: a cover that is printed, or pages on another paper than the printer's usual.
bool hasMark(const CZVUiContext& sheet, const PagePaper& pages);

void letPagesDiffer(CZVUiContext& sheet, bool differ);
void showPages(CZVUiContext& sheet, PageKind kind);
/// Those, if the list offers them now, else those that a person changes first.
void showPagesAgain(CZVUiContext& sheet, std::optional<PageKind> kind);
/// Whatever paper is shown, the driver has the document's for as long as this lives: all other choices are
/// judged by it.
class DocumentsPaper {
public:
    explicit DocumentsPaper(const CZVUiContext& sheet);

private:
    const TrialChoice source, type;
};
/// Gives the driver the paper of each part that takes any, in turn. What the action changes of it is stored.
void forEachPaper(CZVUiContext& sheet, const std::function<void()>& act);
void addCover(CZVUiContext& sheet, PageKind cover, bool add);
/// For the pages whose paper is shown.
void useDocumentsPaper(CZVUiContext& sheet);
/// After a choice of source or medium, which the driver has already.
void storeShownPaper(CZVUiContext& sheet);
/// The place of a feeder's option, which is never the first one: that means none.
void chooseFeeder(CZVUiContext& sheet, PageKind cover, int option);
/// For all who ask the driver next.
void leavePagePapers(CZVUiContext& sheet);
/// Any source, medium or cover, since the sheet was opened or applied.
bool havePapersChanged(const CZVUiContext& sheet);

struct PrintedCovers {
    bool frontFeeder = false, front = false, back = false, backFeeder = false;
    bool operator==(const PrintedCovers&) const = default;
};
PrintedCovers printedCovers(const CZVUiContext& sheet);
