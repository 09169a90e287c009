/*
 * Reduces each of the driver's options to one mark, so that later marks show what changed, and
 * copies the outcome into the settings. VCollectDocumentOptions() notes the marks in the order of
 * pDrvOptItems, and hasChanged() and takeBack() find them again by that place: an item asked about
 * must lie in that array, not be a copy.
 */
#include "rules/document_options.h"

#include "options/feature_tests.h"
#include "rules/layout/layout_choices.h"
#include "rules/layout/mirrored_pages.h"
#include "rules/layout/page_order.h"
#include "rules/paper/paper_rules.h"

ChoiceMark choiceOf(const OPTITEM& item) {
    const OPTPARAM* const paper = item.DMPubID == DMPUB_FORMNAME ? optionAt(item, item.Sel) : nullptr;
    if (paper) return static_cast<ChoiceMark>(markOfForm(textAt(nameOf(*paper))));
    // The complement keeps both states apart in one number: selection 2 is 2 without the check and
    // -3 with it.
    return static_cast<ChoiceMark>(item.Flags & OPTIF_ECB_CHECKED ? ~item.Sel : item.Sel);
}

void VCollectDocumentOptions(CZVUiContext& sheet) {
    sheet.collectedOptions.clear();
    for (DWORD i = 0; sheet.core && sheet.core->pDrvOptItems && i < sheet.core->cDrvOptItems; ++i)
        sheet.collectedOptions.push_back(choiceOf(sheet.core->pDrvOptItems[i]));
}

bool hasChanged(const CZVUiContext& sheet, const OPTITEM& item) {
    const auto place = static_cast<std::size_t>(&item - sheet.core->pDrvOptItems);
    return place < sheet.collectedOptions.size() && sheet.collectedOptions[place] != choiceOf(item);
}

void takeBack(CZVUiContext& sheet, Feature feature) {
    const OPTITEM* const item = sheet.options().find(feature);
    if (!item || !hasChanged(sheet, *item)) return;
    const ChoiceMark before =
        sheet.collectedOptions[static_cast<std::size_t>(item - sheet.core->pDrvOptItems)];
    // Tries each selection on a copy until its mark is the noted one. The copy keeps the present
    // check box, so, papers aside, there is no match after a change of the box, and nothing is
    // selected.
    OPTITEM other = *item;
    for (other.Sel = 0; other.Sel < optionCount(*item); ++other.Sel)
        if (choiceOf(other) == before) return void(sheet.options().select(feature, other.Sel));
}

void VStoreDocumentItemsInSettings(CZVUiContext& sheet) {
    if (!sheet.core || !sheet.core->pPublicDM) return;
    PrivateDevmode& settings = sheet.workingSettings;
    if (!settings.fitToPaper && !BIsBorderlessPaperSelected(sheet))
        settings.fitPaperSize = sheet.core->pPublicDM->dmPaperSize;
    VSyncPaperSizeWithDeviceList(sheet);
    VSyncPageOrderAndOrientation(sheet);
    // Orientation and page order are read behind the two calls above, to store what holds after
    // them.
    settings.orientation = orientationOf(sheet.options());
    const OPTITEM* const order = sheet.options().findById(DMPUB_PAGEORDER);
    settings.pageOrder = order && order->Sel == 1;
    if (BIsBannerPaperSelected(sheet)) makeRoomForPaper(sheet);
    settings.mirror = BIsMirrorPrintOn(sheet);
}

void noteReportedQuality(CZVUiContext& sheet) {
    const OPTITEM* const quality = sheet.options().findById(DMPUB_PRINTQUALITY);
    const auto feature = quality ? keywordOf(*quality) : std::nullopt;
    const auto option = feature ? sheet.options().option(*feature) : std::nullopt;
    if (!sheet.workingSettings.reportQuality || !option) return;
    for (PrivateDevmode* const settings : {sheet.storedSettings(), &sheet.workingSettings})
        copyText(settings->qualityText, *option);
}
