/*
 * Tells whether a named value under the driver's machine-wide key is 1; a missing key or value
 * counts as off.
 */
#include "exchange/driver_switches.h"

#include "printer/printer_queries.h"
#include "registry_value.h"
#include "spooler_query.h"

bool isDriverSwitchOn(HANDLE printer, const WCHAR* name) {
    const auto key = driverRegistryPath(printer);
    const auto value = key ? readRegistryValue(HKEY_LOCAL_MACHINE, key->c_str(), name) : std::nullopt;
    return value && value->number() == DWORD{1};
}
