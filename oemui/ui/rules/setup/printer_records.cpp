/*
 * Writes facts about the printer to its data: limits for custom papers, the custom range and the
 * time of configuration. It also sends the job for automatic switching off, which is kept as a
 * resource of the module. The last two functions select options of a device item one after another
 * and then return to the chosen one, so that the core sees each.
 */
#include "rules/setup/printer_records.h"

#include "printer/install_records.h"
#include "printer/printer_facts.h"
#include "printer_data.h"
#include "rules/description/feature_xml.h"

bool BStoreCustomSizeLimits(const CZVUiContext& sheet, HANDLE printer) {
    if (!sheet.description || !sheet.description->isLoaded()) return false;
    // Has to come before the limits are used, as it reads them from the description.
    sheet.description->readSizeLimits(sheet.core);
    const SizeLimits& limits = sheet.description->results.customSize;
    const auto store = [&](const WCHAR* name, int value) {
        return writePrinterNumber(printer, nullptr, name, static_cast<DWORD>(value));
    };
    store(u"ZVCustomMinLength", limits.minLength);
    store(u"ZVCustomMaxLength", limits.maxLength);
    store(u"ZVCustomMaxWidth", limits.maxWidth);
    store(u"ZVCustomMinWidth", limits.minWidth);
    // Whole hundreds only, the rest is dropped: a width of 21590 is stored as 215.
    store(u"MaxPaperWidth", limits.maxWidth / 100);
    return true;
}

bool BStoreCustomRange(const CZVUiContext& sheet) {
    const auto range = sheet.options().option(Feature::ActualCustomRange);
    // The order matters: nothing is written unless there is a range and the printer is being set
    // up.
    return range && isBeingSetUp(sheet.core->hPrinter) &&
           writePrinterText(sheet.core->hPrinter, nullptr, u"CustomRange", *range);
}

void VWriteNotifyDate(HANDLE printer) {
    writePrinterText(printer, nullptr, u"NotifyDate", timeStamp());
}

bool BSendHardwareOffJob(const CZVUiContext& sheet, HANDLE printer, bool send) {
    constexpr WORD kJobs = 0x113;  // resources of this type are whole jobs
    const auto off = sheet.options().option(Feature::HardwareAutoOff);
    if (!off) return false;
    // The number of the job's resource. An option that is neither "FALSE" nor "TRUE" gives 0,
    // which counts as success with nothing sent.
    const WORD number = equalNoCase(*off, u"FALSE") ? 397 : equalNoCase(*off, u"TRUE") ? 403 : 0;
    if (!send || !number) return true;
    const HRSRC job = FindResourceW(sheet.module, MAKEINTRESOURCEW(number), MAKEINTRESOURCEW(kJobs));
    const auto* const bytes =
        job ? static_cast<const BYTE*>(LockResource(LoadResource(sheet.module, job))) : nullptr;
    return bytes && sendRawJob(printer, u"HardwareOff", {bytes, SizeofResource(sheet.module, job)});
}

// To choose one is for a person.
bool BSelectFreeTrayOptions(CZVUiContext& sheet, OPTITEM& item) {
    // The first option is never tried, and for PostScript the last one is left out too: of five
    // options, 1 to 4 are tried, or 1 to 3 for PostScript.
    const int last = optionCount(item) - (pdlOf(sheet) == kPostScript ? 2 : 1);
    // Kept because the selections in the loop replace it.
    const LONG chosen = item.Sel;
    bool shown = false;
    for (int i = 1; i <= last; ++i)
        if (!isMarked(optionAt(item, i)))
            shown |= sheet.options().apply(item, {.select = i, .sheet = kPrinterSheet});
    // Needed only if the loop applied something; otherwise the selection never moved.
    if (shown) sheet.options().apply(item, {.select = chosen, .sheet = kPrinterSheet});
    return shown;
}

bool BIsJobRetentionTree(CZVUiContext& sheet, bool always) {
    if (!sheet.core || (!always && isBeingSetUp(sheet.core->hPrinter))) return false;
    bool changed = false;
    for (const Feature feature : {Feature::JobRetention, Feature::DeviceIsReplicor}) {
        OPTITEM* const item = sheet.options().find(feature);
        // The item is always worked through, whatever the feature before it gave, because `|=`
        // doesn't skip its right side.
        if (item) changed |= BSelectFreeTrayOptions(sheet, *item);
    }
    return changed;
}
