#include "rules/setup/printer_records.h"

#include "options/feature_tests.h"
#include "printer/install_records.h"
#include "printer/printer_facts.h"
#include "printer_data.h"
#include "rules/description/feature_xml.h"

bool BStoreCustomSizeLimits(const CZVUiContext& sheet, HANDLE printer) {
    if (!sheet.description || !sheet.description->isLoaded()) return false;
    sheet.description->runNodeMacros(std::u16string_view(u"CustomSize"), sheet.core);
    const SizeLimits& limits = sheet.description->results.customSize;
    const auto store = [&](const WCHAR* name, int value) {
        return writePrinterNumber(printer, nullptr, name, static_cast<DWORD>(value));
    };
    store(u"ZVCustomMinLength", limits.minLength);
    store(u"ZVCustomMaxLength", limits.maxLength);
    store(u"ZVCustomMaxWidth", limits.maxWidth);
    store(u"ZVCustomMinWidth", limits.minWidth);
    store(u"MaxPaperWidth", limits.maxWidth / 100);
    return true;
}

bool BStoreCustomRange(const CZVUiContext& sheet) {
    const auto range = sheet.options().option(Feature::ActualCustomRange);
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
    const WORD number = equalNoCase(*off, u"FALSE") ? 397 : equalNoCase(*off, u"TRUE") ? 403 : 0;
    if (!send || !number) return true;
    const HRSRC job = FindResourceW(sheet.module, MAKEINTRESOURCEW(number), MAKEINTRESOURCEW(kJobs));
    const auto* const bytes =
        job ? static_cast<const BYTE*>(LockResource(LoadResource(sheet.module, job))) : nullptr;
    return bytes && sendRawJob(printer, u"HardwareOff", {bytes, SizeofResource(sheet.module, job)});
}

bool BLoadVendorLogo(CZVUiContext& sheet) {
    const auto logo = readPair(sheet.options(), Feature::VendorLogo);
    if (!logo) return false;
    for (PrivateDevmode* const settings : {&sheet.workingSettings, sheet.storedSettings()}) {
        if (!settings) continue;
        settings->vendorLogo[0] = logo->first;
        settings->vendorLogo[1] = logo->second;
    }
    return true;
}

// --- the selections of the device's items, to see whether trays changed

static std::vector<LONG> selectionsOf(const OEMCUIPPARAM& core, DWORD count) {
    std::vector<LONG> selections(core.pDrvOptItems ? core.cDrvOptItems : 0);
    for (DWORD i = 0; i < count && i < selections.size(); ++i) selections[i] = core.pDrvOptItems[i].Sel;
    return selections;
}
/// The paper sources with the heading above them.
static std::optional<DWORD> trayItems(const OEMCUIPPARAM& core) {
    const auto trays = readPrinterNumber(core.hPrinter, nullptr, u"ZVTrayCount");
    return trays ? std::optional(std::min(*trays, core.cDrvOptItems) + 1) : std::nullopt;
}

bool BLoadTrayTable(CZVUiContext& sheet, int kind, bool all) {
    if (!sheet.core || (kind != 1 && kind != 2)) return false;
    DWORD count = sheet.core->cDrvOptItems;
    if (kind == 2 && all) {
        const auto trays = trayItems(*sheet.core);
        if (!trays) return false;
        count = *trays;
    }
    sheet.trayOptions[kind - 1] = selectionsOf(*sheet.core, count);
    return true;
}

bool BTrayTableChanged(CZVUiContext& sheet) {
    std::vector<LONG>& known = sheet.trayOptions[1];
    const auto trays =
        sheet.core && sheet.core->hPrinter && !known.empty() ? trayItems(*sheet.core) : std::nullopt;
    if (!trays) return false;
    // Another tree than before tells nothing about its trays.
    const bool sameTree = known.size() == sheet.core->cDrvOptItems;
    sheet.trayOptionsChanged = false;
    for (DWORD i = 0; sameTree && i < *trays && i < known.size(); ++i) {
        const LONG now = sheet.core->pDrvOptItems[i].Sel;
        sheet.trayOptionsChanged |= now != known[i];
        known[i] = now;
    }
    if (!sameTree) known = selectionsOf(*sheet.core, *trays);
    return sheet.trayOptionsChanged;
}

bool BCheckInstallDate(CZVUiContext& sheet, HANDLE printer) {
    return !readPrinterValue(printer, nullptr, u"InstallDate") && BLoadTrayTable(sheet, 2, TRUE);
}

// The core is shown each option that the printer could have now. Nothing is chosen: that is for a person.
bool BSelectFreeTrayOptions(const CZVUiContext& sheet, OPTITEM& item) {
    const int last = optionCount(item) - (pdlOf(sheet) == kPostScript ? 2 : 1);
    const LONG chosen = item.Sel;
    bool shown = false;
    for (int i = 1; i <= last; ++i)
        if (!isMarked(optionAt(item, i)))
            shown |= sheet.options().apply(item, {.select = i, .sheet = kPrinterSheet});
    if (shown) sheet.options().apply(item, {.select = chosen, .sheet = kPrinterSheet});
    return shown;
}

bool BIsJobRetentionTree(const CZVUiContext& sheet, bool always) {
    if (!sheet.core || (!always && isBeingSetUp(sheet.core->hPrinter))) return false;
    bool changed = false;
    for (const Feature feature : {Feature::JobRetention, Feature::DeviceIsReplicor}) {
        OPTITEM* const item = sheet.options().find(feature);
        if (item) changed |= BSelectFreeTrayOptions(sheet, *item);
    }
    return changed;
}
