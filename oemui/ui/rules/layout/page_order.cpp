/*
 * Keeps the page order the same in the plug-in's item and the driver's, and locks the driver's
 * first feature while the layout needs it. `VSetPageOrder` writes both items;
 * `VSyncPageOrderAndOrientation` copies from the plug-in's to the driver's when they differ.
 * `VSyncFirstFeatureItem` reads the driver's order, so it has to run after a change of it.
 */
#include "rules/layout/page_order.h"

#include "options/feature_tests.h"
#include "printer/printer_facts.h"
#include "rules/layout/orientation.h"
#include "rules/layout/two_sided.h"

void VSetPageOrder(CZVUiContext& sheet, int backToFront) {
    // A value other than 1 counts as front to back.
    const LONG order = backToFront == 1;
    if (OPTITEM* const own = sheet.options().findPluginItem(kOwnPageOrder)) {
        own->Sel = order;
        own->Flags |= OPTIF_CHANGED;
    }
    if (OPTITEM* const driver = sheet.options().findById(DMPUB_PAGEORDER))
        sheet.options().apply(*driver, {.select = order, .previous = order});
}

// The order is set either way: 1 for both sides, 0 for one.
void orderPagesForSides(CZVUiContext& sheet) {
    // Ink printers lay their sheets down face up.
    if (pdlOf(sheet) == kPcl3 && exists(sheet.options(), Feature::OutputOrderReverse))
        VSetPageOrder(sheet, hasBothSides(sheet));
}

void VSyncPageOrderAndOrientation(CZVUiContext& sheet) {
    struct Pair {
        BYTE driver, own;
    };
    for (const Pair& pair :
         {Pair{DMPUB_PAGEORDER, kOwnPageOrder}, Pair{DMPUB_ORIENTATION, kOwnOrientation}}) {
        OPTITEM* const driver = sheet.options().findById(pair.driver);
        const OPTITEM* const own = sheet.options().findPluginItem(pair.own);
        if (driver && own && driver->Sel != own->Sel)
            sheet.options().apply(*driver, {.select = own->Sel, .previous = own->Sel});
    }
}

// The driver's first feature of its own switches the layout functions on. What needs them takes the choice
// away.
void VSyncFirstFeatureItem(CZVUiContext& sheet) {
    OPTITEM* const functions = sheet.options().findById(DMPUB_NONE);
    // An item with the locked help topic is left as it is, needed or not.
    const bool isLocked = functions && functions->HelpIndex == kLockedHelpTopic;
    if (!sheet.storedSettings() || !functions || isLocked) return;
    const OPTITEM* const order = sheet.options().findById(DMPUB_PAGEORDER);
    const bool needed = (order && order->Sel == 1) || sheet.workingSettings.pagesPerSheetCode != 1 ||
                        sheet.workingSettings.booklet != 0;
    constexpr DWORD kTold = OPTIF_CHANGED | OPTIF_CALLBACK;
    // Only an item found disabled is released, so one that is free keeps the person's choice.
    if (needed)
        sheet.options().apply(*functions, {.select = 0, .set = kTold | OPTIF_DISABLED});
    else if (functions->Flags & OPTIF_DISABLED)
        sheet.options().apply(*functions, {.select = 0, .set = kTold, .clear = OPTIF_DISABLED});
}
