/*
 * Decides from the selected paper which choice of margins is offered, and takes back options that
 * go beyond it. `marginChoice` looks the paper up in the description's lists.
 * `dropMarginsNotOffered` acts on its answer, so it has to run after the paper is selected.
 */
#include "rules/layout/margin_choice.h"

#include <algorithm>

#include "options/feature_tests.h"
#include "rules/description/feature_xml.h"
#include "rules/feature_questions.h"
#include "rules/paper/paper_rules.h"

MarginChoice marginChoice(const CZVUiContext& sheet) {
    constexpr Feature kInDialog[] = {Feature::PrintWithMargins, Feature::LayoutType, Feature::MarginType,
                                     Feature::Borderless};
    if (std::ranges::none_of(kInDialog, [&](Feature feature) { return exists(sheet.options(), feature); }))
        return MarginChoice::None;
    std::vector<std::u16string> withLayout, withExtended;
    if (sheet.description) sheet.description->groupLists(u"ZVMarginType", withLayout, withExtended);
    const auto paper = sheet.options().option(Feature::PaperSize);
    // An entry matches when it begins with the paper's name, so longer entries count as well.
    // Without a selected paper nothing matches.
    const auto names = [&](const std::vector<std::u16string>& papers) {
        return paper &&
               std::ranges::any_of(papers, [&](const auto& name) { return name.starts_with(*paper); });
    };
    const int language = pdlOf(sheet);
    const bool takesOwnSizes =
        language == kPcl3 || (language == kPlotterLanguage && BIsPlotvanePrinter(sheet));
    // A paper in both lists gets the whole layout.
    if (names(withLayout) || (takesOwnSizes && isOwnSizeSelected(sheet))) return MarginChoice::Layout;
    return names(withExtended) ? MarginChoice::Extended : MarginChoice::None;
}

void dropMarginsNotOffered(CZVUiContext& sheet) {
    constexpr int kExtended = 1;
    ChangeableItems options = sheet.options();
    const MarginChoice offered = marginChoice(sheet);
    if (offered == MarginChoice::Layout) return;
    for (const Feature feature : {Feature::PrintWithMargins, Feature::LayoutType, Feature::Borderless})
        options.select(feature, 0);
    // Larger margins, place 1, survive only where they are offered.
    if (offered == MarginChoice::None || options.selectedIndex(Feature::MarginType) != kExtended)
        options.select(Feature::MarginType, 0);
}
