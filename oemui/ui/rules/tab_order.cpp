#include "rules/tab_order.h"

#include "printer/printer_facts.h"
#include "rules/feature_questions.h"
#include "settings/settings_codes.h"

namespace {
struct Facts {
    Facts(const CZVUiContext& sheet, const PrivateDevmode& block)
        : settings(block),
          simplified(exists(sheet.options(), Feature::SimplifiedUI)),
          documents(exists(sheet.options(), Feature::DocUISUI)),
          wide(BIsPlotvanePrinter(sheet)),
          wideSimplified(BIsPlotvaneSimplifiedUI(sheet, &block)),
          proof(sheet.core && BIsPrintProofEnabled(sheet.core->hPrinter)),
          output(BIsFinishingDevicePresent(sheet)),
          services(sheet.servicesOffered),
          supportTools(sheet.core && exists(sheet.options(), Feature::Tarnwick) &&
                       isSetUp(sheet.core->hPrinter)) {}

    /// The pages that every printer had before there was a simplified interface.
    bool full() const { return (!simplified && !wideSimplified && !proof) || documents; }

    const PrivateDevmode& settings;
    bool simplified, documents;
    bool wide, wideSimplified;
    bool proof;
    bool output, services, supportTools;
};

struct Page {
    SheetPage page;
    bool (*isIncluded)(const Facts& facts);
};
constexpr Page kPages[] = {
    {SheetPage::SettingsInformation, [](const Facts& f) { return f.proof; }},
    {SheetPage::Shortcuts, [](const Facts& f) { return f.settings.hasShortcuts != 0; }},
    {SheetPage::PaperQuality,
     [](const Facts& f) { return (!f.simplified && !f.proof) || f.documents || f.wideSimplified; }},
    {SheetPage::Effects,
     [](const Facts& f) { return f.full() && (f.settings.spoolingMode == kAllLayoutFunctions || f.wide); }},
    {SheetPage::Finishing, [](const Facts& f) { return f.full(); }},
    {SheetPage::Output, [](const Facts& f) { return f.output; }},
    {SheetPage::JobStorage, [](const Facts& f) { return canStoreJobs(f.settings); }},
    {SheetPage::Features, [](const Facts& f) { return f.simplified && !f.wideSimplified; }},
    {SheetPage::WideFeatures, [](const Facts& f) { return f.wideSimplified; }},
    {SheetPage::Colour, [](const Facts& f) { return f.settings.colourMode == 2 && !f.proof; }},
    {SheetPage::Services,
     [](const Facts& f) {
         return (f.services && !f.simplified && !f.proof) || f.wide || f.documents ||
                (f.simplified && f.supportTools);
     }},
};
}  // namespace

std::vector<SheetPage> sheetPages(const CZVUiContext& sheet, const PrivateDevmode& settings) {
    const Facts facts(sheet, settings);
    if (facts.proof && settings.pdl == kPostScript) return {SheetPage::SettingsInformation};
    std::vector<SheetPage> pages;
    for (const Page& row : kPages)
        if (row.isIncluded(facts)) pages.push_back(row.page);
    return pages;
}
