/*
 * Builds a small group of items that stand in for the driver's orientation and page order, and
 * keeps the two sets in step. The group is built once into the room that the core offers, each
 * item as a copy of its driver item. From then on the selection and the lock flow from the
 * driver's item to the copy, so a rule has to change the driver's item and then call
 * `followLayoutItems`. That call also hides the driver's item.
 */
#include "rules/trees/layout_items.h"

#include "options/tree_memory.h"
#include "printer/printer_queries.h"
#include "rules/layout/orientation.h"
#include "rules/layout/page_order.h"

namespace {
constexpr int kHeading = 3004, kHeadingTopic = 15251;

struct LayoutItem {
    BYTE own, driver;
    int name;  // 0 for the driver's own
    int options[2];
    int topic;
};
constexpr LayoutItem kItems[] = {{kOwnOrientation, DMPUB_ORIENTATION, 3021, {3072, 3073}, 15200},
                                 {kOwnPageOrder, DMPUB_PAGEORDER, 0, {3074, 3075}, 15201}};

bool isOnPage(const CZVUiContext& sheet, const OPTITEM* driver) {
    const auto& shown = sheet.itemsOnPages;
    return std::find(shown.begin(), shown.end(), driver) != shown.end();
}

/// Both share the list of options, so that a conflict shows on the one that people see.
OPTITEM itemFor(const CZVUiContext& sheet, const LayoutItem& row, OPTITEM& driver) {
    const HANDLE heap = sheet.core->hOEMHeap;
    // The copy keeps the driver's pointer to its options, so the texts written below through
    // `driver` appear in both items.
    OPTITEM item = driver;
    item.Level = 2;
    item.DMPubID = row.own;
    item.UserData = 0;
    item.HelpIndex = static_cast<DWORD>(row.topic);
    if (row.name) item.pName = treeText(heap, sheet.text(row.name));
    for (int i = 0; i < 2; ++i)
        if (OPTPARAM* const option = optionAt(driver, i))
            option->pData = treeText(heap, sheet.text(row.options[i]));
    return item;
}
}  // namespace

void BBuildLayoutItems(CZVUiContext& sheet, OIEXT& help) {
    OEMCUIPPARAM& core = *sheet.core;
    // The core's count serves as the room and then starts again from 0. With too little room the
    // group stays empty, and a driver item that is missing only makes it shorter.
    const DWORD room = std::exchange(core.cOEMOptItems, 0);
    if (room < kLayoutItems) return;
    const auto add = [&](OPTITEM item) {
        item.Flags |= OPTIF_HAS_POIEXT;
        item.pOIExt = &help;
        core.pOEMOptItems[core.cOEMOptItems++] = item;
    };
    add({.cbSize = sizeof(OPTITEM),
         .Level = 1,
         .pName = treeText(core.hOEMHeap, sheet.text(kHeading)),
         .HelpIndex = kHeadingTopic});
    for (const LayoutItem& row : kItems)
        if (OPTITEM* const driver = sheet.options().findById(row.driver)) add(itemFor(sheet, row, *driver));
    // Hides the driver's items at once, so the tree doesn't open with both.
    followLayoutItems(sheet);
}

void followLayoutItems(CZVUiContext& sheet) {
    const bool hasPageOrder =
        !sheet.hidesNativeSettings && sheet.core && printProcessorCanReverse(sheet.core->hPrinter);
    for (const LayoutItem& row : kItems) {
        OPTITEM* const own = sheet.options().findPluginItem(row.own);
        OPTITEM* const driver = sheet.options().findById(row.driver);
        if (!own || !driver) continue;
        const bool shown = !isOnPage(sheet, driver) && (hasPageOrder || row.own != kOwnPageOrder);
        own->Sel = driver->Sel;
        // Hidden and disabled are cleared first and then set anew, or an old lock would remain
        // after the driver's item was released.
        own->Flags = (own->Flags & ~(OPTIF_HIDE | OPTIF_DISABLED)) | (driver->Flags & OPTIF_DISABLED) |
                     (shown ? 0 : OPTIF_HIDE);
        driver->Flags |= OPTIF_HIDE;
    }
}
