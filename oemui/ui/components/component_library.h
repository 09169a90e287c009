// One of the maker's components: a library of code and one of resources, both in the printer driver's folder,
// loaded when something of them is first asked for.
#pragma once

#include <string>
#include <string_view>

#include "owned.h"

class CComponentLibrary {
public:
    /// The code library's name without ".dll".
    CComponentLibrary(const WCHAR* printerName, std::string_view codeName);

    /// Null when there is no such function, library or printer.
    FARPROC getProcAddress(const char* name);

private:
    std::u16string codePath, resourcePath;  // empty when the driver's folder isn't known
    Library code, resources;
};
