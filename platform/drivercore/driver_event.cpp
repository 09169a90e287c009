// What the spooler tells the plug-in about the driver itself, beside any printer.
#include <winddiui.h>

#include <stdexcept>

#include "drivercore/plugin.h"
#include "kernel/machine.h"
#include "kernel/text.h"

using namespace platform;
using namespace platform::drivercore;

BOOL DrvDriverEvent(DWORD event, DWORD level, LPBYTE driverInformation, LPARAM parameter) {
    // Only this level tells where the description lies that names the plug-in.
    if (level != 3 || !driverInformation) {
        SetLastError(level != 3 ? ERROR_INVALID_LEVEL : ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    try {
        const std::u16string_view file =
            viewOf(reinterpret_cast<const DRIVER_INFO_3W*>(driverInformation)->pDataFile);
        Printer driver;
        driver.driverFolder = file.substr(0, file.find_last_of(u'\\') + 1);
        driver.description = readDescription(hostPath(file));
        const auto plugin = Plugin::load(driver);
        if (!plugin) return TRUE;
        const HRESULT result = (*plugin)->DriverEvent(event, level, driverInformation, parameter);
        return SUCCEEDED(result) || result == E_NOTIMPL;
    } catch (const std::exception& error) {
        OutputDebugStringW((u"Printer driver: " + toUtf16(error.what()) + u"\n").c_str());
        SetLastError(ERROR_INVALID_DATA);
        return FALSE;
    }
}
