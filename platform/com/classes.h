// The classes that CoCreateInstance knows.
#pragma once

#include <objbase.h>

#include <cstdint>
#include <functional>

namespace platform {

using CreateObject = std::function<HRESULT(REFIID id, void** object)>;

/// A class of the platform itself, there from the start. Call from a static initialiser, as
/// platform::onReset.
bool offerClass(REFCLSID classId, CreateObject create);

/// Adds a class or replaces one; without a way to create objects it is taken away. Possible at any time, as
/// a server that registers itself does it. A fresh machine has only the platform's own classes.
void registerClass(REFCLSID classId, CreateObject create);

/// Successful CoInitialize calls of this thread, less its CoUninitialize calls: below 0 when there were too
/// many.
int openApartments();

/// CoCreateGuid gives the same row of identifiers after the same seed.
void seedGuids(std::uint64_t seed);

}  // namespace platform
