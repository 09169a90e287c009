#include "rules/layout/poster.h"

#include "options/feature_tests.h"

bool BIsPosterPrintingAvailable(const CZVUiContext& sheet) {
    if (exists(sheet.options(), Feature::SimplifiedUI))
        return exists(sheet.options(), Feature::PosterPrintingOptionSUI);
    return exists(sheet.options(), Feature::PosterPrinting) &&
           exists(sheet.options(), Feature::PosterPrintingOption) &&
           sheet.workingSettings.spoolingMode == kAllLayoutFunctions;
}

std::optional<int> BGetPosterSelection(const CZVUiContext& sheet) {
    const bool simplified = exists(sheet.options(), Feature::SimplifiedUI);
    if (!simplified) {
        const auto on = sheet.options().option(Feature::PosterPrinting);
        if (!on || !equalNoCase(*on, u"TRUE")) return {};
    }
    const OPTITEM* const item =
        sheet.options().find(simplified ? Feature::PosterPrintingOptionSUI : Feature::PosterPrintingOption);
    if (!item || (simplified && item->Sel == 0)) return {};
    const int size = simplified ? item->Sel - 1 : item->Sel;
    return size >= 1 && size <= 3 ? size : 0;
}
