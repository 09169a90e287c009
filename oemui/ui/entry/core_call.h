// How the plug-in's methods answer the core.
#pragma once

#include <windows.h>
#include <exception>

#include "entry/module.h"

/// A call that counts as use of the library. Nothing thrown reaches the core.
template <class Body>
HRESULT answer(Body body) {
    markModuleBusy();
    try {
        return body() ? S_OK : E_FAIL;
    } catch (const std::exception& error) {
        OutputDebugStringA(error.what());
        return E_FAIL;
    }
}
