#include "entry/page_table.h"

#include <algorithm>

#include "pages/about_page.h"
#include "pages/colour_page.h"
#include "pages/document_types_page.h"
#include "pages/effects_page.h"
#include "pages/features_page.h"
#include "pages/finishing_page.h"
#include "pages/job_storage_page.h"
#include "pages/notice_page.h"
#include "pages/output_page.h"
#include "pages/paper_page.h"
#include "pages/shortcuts_page.h"
#include "pages/wide_features_page.h"
#include "rules/feature_questions.h"

namespace {
template <class Kind>
constexpr auto made =
    [](CZVUiContext& sheet) -> std::unique_ptr<Page> { return std::make_unique<Kind>(sheet); };

std::unique_ptr<Page> makeShortcutsPage(CZVUiContext& sheet) {
    return hasSimplifiedShortcuts(sheet) ? made<ShortcutsPage>(sheet) : made<DocumentTypesPage>(sheet);
}

constexpr PageEntry kPages[] = {
    {SheetPage::SettingsInformation, 5468, made<NoticePage>},
    {SheetPage::Shortcuts, 4255, makeShortcutsPage},
    {SheetPage::PaperQuality, 832, made<PaperPage>},
    {SheetPage::Effects, 812, made<EffectsPage>},
    {SheetPage::Finishing, 813, made<FinishingPage>},
    {SheetPage::Output, 4029, made<OutputPage>},
    {SheetPage::JobStorage, 173, made<JobStoragePage>},
    {SheetPage::Features, 5198, made<FeaturesPage>},
    {SheetPage::WideFeatures, 5198, made<WideFeaturesPage>},
    {SheetPage::Colour, 798, made<ColourPage>},
    {SheetPage::Services, 3322, nullptr},  // a library of the printer's brings it, see services_page.h
    {SheetPage::About, 866, made<AboutPage>},
};
}  // namespace

const PageEntry& pageEntry(SheetPage kind) {
    return *std::find_if(std::begin(kPages), std::end(kPages),
                         [&](const PageEntry& entry) { return entry.kind == kind; });
}
