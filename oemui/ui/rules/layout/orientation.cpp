/*
 * Writes one orientation to the settings, the driver's items and the plug-in's own item, then
 * settles what depends on it. `layOnSide` and `switchOrientation` go through `setOrientation`, so
 * the same rules follow.
 */
#include "rules/layout/orientation.h"

#include "rules/description/feature_xml.h"
#include "rules/layout/rolls.h"
#include "rules/layout/two_sided.h"

void tellOrientation(CZVUiContext& sheet) {
    const bool lying = sheet.workingSettings.orientation == DMORIENT_LANDSCAPE;
    sheet.options().select(Feature::Orientation,
                           lying ? u"ZVOrientationLandscape" : u"ZVOrientationPortrait");
}

void setOrientation(CZVUiContext& sheet, short orientation) {
    const LONG lying = orientation == DMORIENT_LANDSCAPE;
    sheet.workingSettings.orientation = orientation;
    sheet.options().selectById(DMPUB_ORIENTATION, lying);
    // `tellOrientation` reads the settings, so they must have been written by now.
    tellOrientation(sheet);
    if (OPTITEM* const own = sheet.options().findPluginItem(kOwnOrientation)) {
        own->Sel = lying;
        own->Flags |= OPTIF_CHANGED;
    }
    settleBinding(sheet);
    settleQuarterTurn(sheet);
    // Staples may not go with the new way.
    runMacro(sheet, u"macro_StaplingConstraints");
}

// There is always a value here: 1 for landscape, 0 for the rest.
std::optional<int> liesOnSide(const CZVUiContext& sheet) {
    return sheet.workingSettings.orientation == DMORIENT_LANDSCAPE;
}
void layOnSide(CZVUiContext& sheet, int lying) {
    setOrientation(sheet, lying ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT);
}

void switchOrientation(CZVUiContext& sheet) {
    // Whatever isn't portrait becomes portrait.
    const bool stands = sheet.workingSettings.orientation == DMORIENT_PORTRAIT;
    setOrientation(sheet, stands ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT);
}
