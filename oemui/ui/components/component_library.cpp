#include "components/component_library.h"

#include "component_files.h"
#include "spooler_query.h"
#include "text.h"

CComponentLibrary::CComponentLibrary(const WCHAR* printerName, std::string_view codeName) {
    const Printer printer(printerName, 0);
    const auto folder = driverFolder(printer.get());
    if (!folder) return;
    codePath = *folder + u'\\' + widen(codeName).value_or(std::u16string()) + u".dll";
    resourcePath = *folder + u'\\' + componentName(printer.get(), Component::ServiceResources);
}

FARPROC CComponentLibrary::getProcAddress(const char* name) {
    if (!code && !codePath.empty()) {
        code = Library(LoadLibraryExW(codePath.c_str(), nullptr, LOAD_WITH_ALTERED_SEARCH_PATH));
        resources = Library(LoadLibraryExW(resourcePath.c_str(), nullptr, DONT_RESOLVE_DLL_REFERENCES));
    }
    return code ? GetProcAddress(code.get(), name) : nullptr;
}
