/*
 * Decides which property sheet pages are shown for a printer and its settings, and in which order.
 * The facts about both are gathered once, each row of the table asks them whether its page
 * belongs, and the rows that agree are returned in table order. The tab index is worked out from
 * that same list, so the two can't disagree about which pages are there.
 */
#include "rules/page_order.h"

#include <algorithm>

#include "rules/feature_tests.h"

namespace {
struct Facts {
    Facts(const CZVUiContext& context, const PrivateDevmode& block)
        : settings(block),
          simplified(exists(context.options(), u"ZVSimplifiedUI")),
          documents(exists(context.options(), u"ZVDocUISUI")),
          wide(context.BIsPlotvanePrinter()),
          wideSimplified(context.BIsPlotvaneSimplifiedUI(&block)),
          proof(context.block && CZVUiContext::BIsPrintProofEnabled(context.block->hPrinter)),
          output(CZVUiCommon::BIsFinishingDevicePresent(context.block)),
          services(context.servicesOffered),
          supportTools(context.supportToolsInstalled) {}

    /// The pages that every printer had before there was a simplified interface.
    bool full() const { return (!simplified && !wideSimplified && !proof) || documents; }

    // Held by reference, so the settings must outlive the facts.
    const PrivateDevmode& settings;
    bool simplified, documents;
    bool wide, wideSimplified;
    bool proof;
    bool output, services, supportTools;
};

// The test is a plain function pointer, so its lambda can't capture anything: whatever a row needs
// has to come in through Facts.
struct Page {
    SheetPage page;
    bool (*isIncluded)(const Facts& facts);
};
// The order of the rows is the order of the tabs. IGetPageTabIndex walks the same rows, so a row
// that is moved changes both together.
constexpr Page kPages[] = {
    {SheetPage::SettingsInformation, [](const Facts& f) { return f.proof; }},
    {SheetPage::Shortcuts, [](const Facts& f) { return f.settings.hasShortcuts != 0; }},
    {SheetPage::PaperQuality,
     [](const Facts& f) { return (!f.simplified && !f.proof) || f.documents || f.wideSimplified; }},
    {SheetPage::Effects,
     [](const Facts& f) { return f.full() && (f.settings.spoolingMode == kAllLayoutFunctions || f.wide); }},
    {SheetPage::Finishing, [](const Facts& f) { return f.full(); }},
    {SheetPage::Output, [](const Facts& f) { return f.output; }},
    {SheetPage::JobStorage,
     [](const Facts& f) { return CZVCommon::BIsJobStorageSelectionValid(&f.settings) != FALSE; }},
    {SheetPage::Features, [](const Facts& f) { return f.simplified && !f.wideSimplified; }},
    {SheetPage::WideFeatures, [](const Facts& f) { return f.wideSimplified; }},
    {SheetPage::Colour, [](const Facts& f) { return f.settings.colourMode == 2 && !f.proof; }},
    {SheetPage::Services,
     [](const Facts& f) {
         // With the simplified interface, offered services aren't enough by themselves: the
         // support tools must be installed, unless one of the other two facts opens the page.
         return (f.services && !f.simplified && !f.proof) || f.wide || f.documents ||
                (f.simplified && f.supportTools);
     }},
};
}  // namespace

std::vector<SheetPage> sheetPages(const CZVUiContext& context, const PrivateDevmode& settings) {
    const Facts facts(context, settings);
    // This case goes round the table, so its rows have no say here.
    if (facts.proof && settings.pdl == kPostScript) return {SheetPage::SettingsInformation};
    std::vector<SheetPage> pages;
    for (const Page& row : kPages)
        if (row.isIncluded(facts)) pages.push_back(row.page);
    return pages;
}

int CZVUiContext::IGetPageTabIndex(const PrivateDevmode* settings, int page) const {
    if (!settings) return 0;
    const auto pages = sheetPages(*this, *settings);
    // Count stands for no page and asks how many tabs there are.
    if (page == static_cast<int>(SheetPage::Count)) return static_cast<int>(pages.size());
    int place = 0;
    for (const Page& row : kPages) {
        // A page that isn't shown still gets the place where it would stand: if Shortcuts is shown
        // and PaperQuality isn't, asking for PaperQuality gives 1. Page 0 and unknown numbers end
        // at 0.
        if (page != 0 && static_cast<int>(row.page) == page) return place;
        place += std::find(pages.begin(), pages.end(), row.page) != pages.end();
    }
    return 0;
}
