// Classes of libraries that registered themselves: HKEY_CLASSES_ROOT names the library that makes the
// objects.
#pragma once

#include <objbase.h>

namespace platform {

/// REGDB_E_CLASSNOTREG for a class that no library has registered.
HRESULT createFromServer(REFCLSID classId, REFIID id, void** object);

/// Nobody uses components any more: libraries without objects go.
void freeServers();

}  // namespace platform
