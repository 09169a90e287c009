#include "exchange/configuration_files.h"

#include "exchange/kfg_library.h"
#include "spooler_query.h"
#include "text.h"

ConfigurationFiles configurationFiles(HANDLE printer) {
    ConfigurationFiles files;
    const auto driver = driverInfo<DRIVER_INFO_3W>(printer);
    if (!driver) return files;
    for (const std::u16string& path : textsOf(driver->pDependentFiles)) {
        const std::u16string name = upperAscii(path.substr(path.rfind(u'\\') + 1));
        if (equalNoCase(name, kKfgLibrary)) files.library = path;
        if (name.ends_with(u".CFG")) files.configuration = path;
        if (name.ends_with(u".EXP")) files.exportTemplate = path;
    }
    return files;
}
