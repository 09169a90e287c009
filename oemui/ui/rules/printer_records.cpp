// What the rules write to the printer's data, for the driver's rendering side and for the next sheet.
#include "frame/czv_ui_context.h"
#include "frame/install_records.h"
#include "printer_data.h"
#include "rules/description/feature_xml.h"
#include "rules/feature_names.h"
#include "rules/feature_tests.h"
#include "rules/printer_facts.h"

// Needs a loaded description. The answer tells that the limits were read from it; the results of
// the single writes are not passed on.
BOOL CZVUiContext::BStoreCustomSizeLimits(HANDLE printer) const {
    if (!description || !description->isLoaded()) return FALSE;
    // Has to come first: the limits below are read from the results that these macros leave in the
    // description.
    description->BRunNodeMacros(u"CustomSize", block);
    const SizeLimits& limits = description->results.customSize;
    const auto store = [&](const WCHAR* name, int value) {
        return writePrinterNumber(printer, nullptr, name, static_cast<DWORD>(value));
    };
    store(u"ZVCustomMinLength", limits.minLength);
    store(u"ZVCustomMaxLength", limits.maxLength);
    store(u"ZVCustomMaxWidth", limits.maxWidth);
    store(u"ZVCustomMinWidth", limits.minWidth);
    // A whole division that drops the rest: 2159 is stored as 21.
    store(u"MaxPaperWidth", limits.maxWidth / 100);
    return TRUE;
}

// Written only while the printer is being set up and if the driver has the feature; otherwise the
// stored range stays.
BOOL CZVUiContext::BStoreCustomRange() const {
    const auto range = options().option(u"ActualCustomRange");
    return range && isBeingSetUp(block->hPrinter) &&
           writePrinterText(block->hPrinter, nullptr, u"CustomRange", *range);
}

void CZVUiContext::VWriteNotifyDate(HANDLE printer) {
    writePrinterText(printer, nullptr, u"NotifyDate", timeStamp());
}

// FALSE when the driver lacks the feature or the job couldn't be found or sent. With send off, or
// an option that is neither TRUE nor FALSE, nothing goes to the printer and the answer is TRUE, so
// a caller can use it just to ask for the feature.
BOOL CZVUiContext::BSendHardwareOffJob(HANDLE printer, BOOL send) const {
    constexpr WORD kJobs = 0x113;  // resources of this type are whole jobs
    const auto off = options().option(u"ZVHardwareAutoOff");
    if (!off) return FALSE;
    const WORD number = equalNoCase(*off, u"FALSE") ? 397 : equalNoCase(*off, u"TRUE") ? 403 : 0;
    if (!send || !number) return TRUE;
    const HRSRC job = FindResourceW(module, MAKEINTRESOURCEW(number), MAKEINTRESOURCEW(kJobs));
    const auto* const bytes =
        job ? static_cast<const BYTE*>(LockResource(LoadResource(module, job))) : nullptr;
    // Memory of a resource belongs to its module and is not freed here.
    return bytes && sendRawJob(printer, u"HardwareOff", {bytes, SizeofResource(module, job)});
}

BOOL CZVUiContext::BLoadVendorLogo() {
    int first = 0, second = 0;
    if (!readPair(options(), u"VendorLogo", &first, &second)) return FALSE;
    // Both copies get the pair, the one being edited and the stored one, which may be absent.
    for (PrivateDevmode* const settings : {&workingSettings, storedSettings()}) {
        if (!settings) continue;
        settings->vendorLogo[0] = first;
        settings->vendorLogo[1] = second;
    }
    return TRUE;
}

// --- the selections of the device's items, to see whether trays changed

static std::vector<LONG> selectionsOf(const OEMCUIPPARAM& block, DWORD count) {
    // As long as the whole tree, even if only the first count entries are filled and the rest stay
    // 0. BTrayTableChanged relies on that length to recognise the tree.
    std::vector<LONG> selections(block.pDrvOptItems ? block.cDrvOptItems : 0);
    for (DWORD i = 0; i < count && i < selections.size(); ++i) selections[i] = block.pDrvOptItems[i].Sel;
    return selections;
}
/// The paper sources with the heading above them.
static std::optional<DWORD> trayItems(const OEMCUIPPARAM& block) {
    const auto trays = readPrinterNumber(block.hPrinter, nullptr, u"ZVTrayCount");
    // Four trays give 5 items, one for the heading. In a tree that is all trays the sum can pass
    // its end by one, so users of this number also stop at the length of their table.
    return trays ? std::optional(std::min(*trays, block.cDrvOptItems) + 1) : std::nullopt;
}

// Kind 1 fills the first table, kind 2 the second, which BTrayTableChanged compares with. Kind 2
// with all equal to 1 records only the trays and their heading; the other cases record the whole
// tree. Without a stored tray count that case fails and keeps the old table.
BOOL CZVUiContext::BLoadTrayTable(int kind, BOOL all) {
    if (!block || (kind != 1 && kind != 2)) return FALSE;
    DWORD count = block->cDrvOptItems;
    if (kind == 2 && all == 1) {
        const auto trays = trayItems(*block);
        if (!trays) return FALSE;
        count = *trays;
    }
    trayOptions[kind - 1] = selectionsOf(*block, count);
    return TRUE;
}

// Needs a table from BLoadTrayTable of kind 2. Each comparison also takes over the present
// selections, so a second call without a change in between answers FALSE.
BOOL CZVUiContext::BTrayTableChanged() {
    std::vector<LONG>& known = trayOptions[1];
    const auto trays = block && block->hPrinter && !known.empty() ? trayItems(*block) : std::nullopt;
    if (!trays) return FALSE;
    // Another tree than before tells nothing about its trays.
    const bool sameTree = known.size() == block->cDrvOptItems;
    trayOptionsChanged = false;
    for (DWORD i = 0; sameTree && i < *trays && i < known.size(); ++i) {
        const LONG now = block->pDrvOptItems[i].Sel;
        trayOptionsChanged |= now != known[i];
        known[i] = now;
    }
    // The new tree becomes the measure for the next call, and this call reports no change.
    if (!sameTree) known = selectionsOf(*block, *trays);
    return trayOptionsChanged;
}

// Loads the table only for a printer that has no install date yet. TRUE means both: no date, and
// the table is there.
BOOL CZVUiContext::BCheckInstallDate(HANDLE printer) {
    return !readPrinterValue(printer, nullptr, u"InstallDate") && BLoadTrayTable(2, TRUE);
}

// Showing each option to the core leaves the item on the last one that the printer can have now.
BOOL CZVUiContext::BSelectFreeTrayOptions(OPTITEM& item) const {
    const int last = optionCount(item) - (pdlOf(*this) == kPostScript ? 2 : 1);
    bool selected = false;
    for (int i = 1; i <= last; ++i)
        if (!isMarked(optionAt(item, i)))
            selected |= options().apply(item, {.select = i, .mode = kPrinterSheet}) == kOptionDone;
    return selected;
}

// While the printer is being set up this does nothing unless always is set. A feature that the
// driver lacks is passed over.
BOOL CZVUiContext::BIsJobRetentionTree(BOOL always) const {
    if (!block || (!always && isBeingSetUp(block->hPrinter))) return FALSE;
    BOOL changed = FALSE;
    for (const WCHAR* const feature : {u"JobRetention", u"DeviceIsReplicor"}) {
        OPTITEM* item;
        if (options().find(feature, item) == kOptionDone) changed |= BSelectFreeTrayOptions(*item);
    }
    return changed;
}
