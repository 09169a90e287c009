/*
 * Tells whether a poster can be printed and which size is chosen. Both answers depend on whether
 * the driver has the simplified interface, which keeps the sizes in an option of its own.
 */
#include "rules/layout/poster.h"

#include <algorithm>

#include "options/feature_tests.h"

bool BIsPosterPrintingAvailable(const CZVUiContext& sheet) {
    if (exists(sheet.options(), Feature::SimplifiedUI))
        return exists(sheet.options(), Feature::PosterPrintingOptionSUI);
    return exists(sheet.options(), Feature::PosterPrinting) &&
           exists(sheet.options(), Feature::PosterPrintingOption) &&
           sheet.workingSettings.spoolingMode == kAllLayoutFunctions;
}

Feature posterSizes(const CZVUiContext& sheet) {
    return exists(sheet.options(), Feature::SimplifiedUI) ? Feature::PosterPrintingOptionSUI
                                                          : Feature::PosterPrintingOption;
}

std::optional<int> BGetPosterSelection(const CZVUiContext& sheet) {
    const Feature sizes = posterSizes(sheet);
    if (sizes == Feature::PosterPrintingOption && !isOn(sheet.options(), Feature::PosterPrinting)) return {};
    const auto size = sheet.options().option(sizes);  // "3x3"
    const int tiles = size ? leadingNumber(*size).value_or(0) : 0;
    if (tiles == 0) return {};
    // The size's leading number becomes the code: "3x3" gives 3 - 2 = 1. The clamp keeps it within
    // 0 to 3, so "1x2" gives 0.
    return std::clamp(tiles - 2, 0, 3);
}
