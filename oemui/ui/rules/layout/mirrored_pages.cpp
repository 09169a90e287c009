/*
 * Reads and sets mirrored printing through the driver's feature, or failing that through the
 * core's own item.
 */
#include "rules/layout/mirrored_pages.h"

#include "options/feature_tests.h"
#include "printer/printer_facts.h"
#include "rules/feature_questions.h"

// Without a core this is 5.
int IGetMirrorItemIndex(const CZVUiContext& sheet) {
    return sheet.core && keepsPages(sheet.core->hPrinter) ? 6 : 5;
}

/// The core's own, where the driver has no feature for it. "On" is its first option.
static const OPTITEM* coresMirrorItem(const CZVUiContext& sheet) {
    return sheet.options().findById(DMPUB_NONE, IGetMirrorItemIndex(sheet));
}

// The core's item is asked just for PostScript without the feature; a missing one means off.
bool BIsMirrorPrintOn(const CZVUiContext& sheet) {
    if (!sheet.storedSettings()) return false;
    if (exists(sheet.options(), Feature::MirrorPrint)) return isOn(sheet.options(), Feature::MirrorPrint);
    if (pdlOf(sheet) != kPostScript) return false;
    const OPTITEM* const item = coresMirrorItem(sheet);
    return item && item->Sel == 0;
}

bool isMirroringOffered(const CZVUiContext& sheet) {
    return (pdlOf(sheet) == kPostScript || BIsMirrorPrintSupported(sheet)) &&
           !exists(sheet.options(), Feature::SimplifiedUI);
}

void mirrorPages(CZVUiContext& sheet, bool on) {
    sheet.workingSettings.mirror = on;
    if (sheet.options().select(Feature::MirrorPrint, on ? u"TRUE" : u"FALSE")) return;
    // An item that agrees is left alone: switching on at selection 1 applies 0, at selection 0
    // nothing.
    if (const OPTITEM* const item = coresMirrorItem(sheet); item && (item->Sel == 0) != on)
        sheet.options().apply(*item, {.select = on ? 0 : 1});
}
