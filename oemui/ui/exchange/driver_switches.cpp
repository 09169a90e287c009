#include "exchange/driver_switches.h"

#include "frame/printer_queries.h"
#include "registry_value.h"
#include "spooler_query.h"
#include "text.h"

bool isDriverSwitchOn(HANDLE printer, const WCHAR* name) {
    const auto driver = driverInfo<DRIVER_INFO_2W>(printer);
    const auto key =
        driver ? driverRegistryPath(textAt(driver->pEnvironment), textAt(driver->pName)) : std::nullopt;
    const auto value = key ? readRegistryValue(HKEY_LOCAL_MACHINE, key->c_str(), name) : std::nullopt;
    return value && value->number() == DWORD{1};
}

void hideNativeItems(OptionItems items) {
    for (const WCHAR* const feature :
         {u"TextAsBlack", u"TTAsBitmapsSetting", u"Smoothing", u"TransparencyInterleave"})
        items.hide(feature, kDocumentSheet);
    for (const BYTE id :
         {DMPUB_ICMMETHOD, DMPUB_ICMINTENT, DMPUB_TTOPTION, DMPUB_PAGEORDER, DMPUB_COPIES_COLLATE})
        items.hideById(id, 0);
    // Whatever has no standard meaning is a feature of the printer.
    for (int n = 0;; ++n) {
        const OptItemStatus status = items.hideById(DMPUB_NONE, n);
        if (status != kOptionDone && status != kOptionAlreadyHidden) return;
    }
}
