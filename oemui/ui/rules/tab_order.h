// Which pages the preferences have, in which order.
#pragma once

#include "rules/ui_context.h"

/// The numbers that callers know the pages by.
enum class SheetPage {
    Colour = 1,
    JobStorage = 3,
    Output = 4,
    Finishing = 5,
    Effects = 6,
    PaperQuality = 7,
    Shortcuts = 9,
    Services = 10,
    Features = 12,
    WideFeatures = 13,
    SettingsInformation = 0,  // asked by nobody
    About = -1,               // of the printer's properties, where it is alone
};

/// The page for services depends on CZVUiContext::servicesOffered.
std::vector<SheetPage> sheetPages(const CZVUiContext& sheet, const PrivateDevmode& settings);
