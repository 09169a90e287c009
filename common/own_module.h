// The library that this code has been linked into, and threads that outlive whoever loaded it.
#pragma once

#include <windows.h>
#include <functional>

/// Not the caller's to free.
HMODULE ownModule();

/// Does the work on a thread of its own. The library stays loaded until it is done, even when everybody else
/// frees it meanwhile. False: there is no thread, and nothing happens.
bool runInBackground(std::function<void()> work);

/// A member for objects that others may release at last, when everybody has freed the library: it stays
/// loaded until a moment after their end, so that the call of `Release` can return.
class KeepsModule {
public:
    KeepsModule();
    ~KeepsModule();
    KeepsModule(const KeepsModule&) = delete;
    KeepsModule& operator=(const KeepsModule&) = delete;

private:
    const HMODULE module;
};
