/*
 * Reads and sets the margin options of the sheet. PrintWithMargins holds the layout in force and
 * LayoutType the one chosen last, so that leaving borderless printing can bring that layout back.
 */
#include "dialogs/page_margins.h"

namespace {
int chosen(const CZVUiContext& sheet, Feature feature) {
    // A feature without a selected index counts as its first option.
    return sheet.options().selectedIndex(feature).value_or(0);
}
}  // namespace

MarginChoices marginChoicesOf(const CZVUiContext& sheet) {
    return {.layout = static_cast<MarginLayout>(chosen(sheet, Feature::PrintWithMargins)),
            .margins = static_cast<MarginChoices::Set>(chosen(sheet, Feature::MarginType)),
            .enlargedInApplication = chosen(sheet, Feature::Borderless) == 1};
}

void printPastEdges(CZVUiContext& sheet, bool borderless) {
    // Borderless leaves LayoutType alone, so that a later call with false still finds the former
    // layout there.
    const int layout = borderless ? static_cast<int>(MarginLayout::None) : chosen(sheet, Feature::LayoutType);
    sheet.options().select(Feature::PrintWithMargins, layout);
}

void chooseMarginLayout(CZVUiContext& sheet, MarginLayout layout) {
    // Comes first, since printPastEdges() reads LayoutType back to set PrintWithMargins.
    sheet.options().select(Feature::LayoutType, static_cast<int>(layout));
    printPastEdges(sheet, false);
}

int usageOfLayout(const MarginChoices& choices) {
    switch (choices.layout) {
        case MarginLayout::Standard:
            return 5409;
        case MarginLayout::OversizePaper:
            return 5410;
        case MarginLayout::Clip:
            return 5411;
        default:
            return choices.enlargedInApplication ? 5412 : 5413;
    }
}

int usageOfMarginSet(const MarginChoices& choices) {
    switch (choices.margins) {
        case MarginChoices::Extended:
            return 4966;
        case MarginChoices::Small:
            return 4965;
        default:
            return 4964;
    }
}
