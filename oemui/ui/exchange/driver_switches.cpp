#include "exchange/driver_switches.h"

#include "printer/printer_queries.h"
#include "registry_value.h"
#include "spooler_query.h"

bool isDriverSwitchOn(HANDLE printer, const WCHAR* name) {
    const auto key = driverRegistryPath(printer);
    const auto value = key ? readRegistryValue(HKEY_LOCAL_MACHINE, key->c_str(), name) : std::nullopt;
    return value && value->number() == DWORD{1};
}

void hideNativeItems(ChangeableItems items) {
    for (const Feature feature : {Feature::TextAsBlack, Feature::TTAsBitmapsSetting, Feature::Smoothing,
                                  Feature::TransparencyInterleave})
        items.hide(feature);
    for (const BYTE id :
         {DMPUB_ICMMETHOD, DMPUB_ICMINTENT, DMPUB_TTOPTION, DMPUB_PAGEORDER, DMPUB_COPIES_COLLATE})
        items.hideById(id);
    // Whatever has no standard meaning is a feature of the printer.
    for (int n = 0; items.hideById(DMPUB_NONE, n);) ++n;
}
