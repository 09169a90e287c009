// The classes that CoCreateInstance knows.
#pragma once

#include <objbase.h>

#include <functional>

namespace platform {

using CreateObject = std::function<HRESULT(REFIID id, void** object)>;

/// A class of the platform itself, there from the start. Call from a static initialiser, as
/// platform::onReset.
bool offerClass(REFCLSID classId, CreateObject create);

}  // namespace platform
