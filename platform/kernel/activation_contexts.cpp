// Activation contexts, which choose between versions of the system's controls.
#include <windows.h>

#include <atomic>
#include <vector>

#include "kernel/handles.h"

namespace platform {
namespace {

struct ActivationContext : Object {};

}  // namespace

}  // namespace platform

using namespace platform;

// The platform has one set of controls, so a context changes nothing but is counted and must be used in
// order.
static thread_local std::vector<ULONG_PTR> activeContexts;

HANDLE CreateActCtxW(const ACTCTXW* context) {
    const bool fromModule = context && (context->dwFlags & ACTCTX_FLAG_HMODULE_VALID) != 0;
    WCHAR path[MAX_PATH];
    if (!context || (fromModule && GetModuleFileNameW(context->hModule, path, MAX_PATH) == 0))
        return SetLastError(ERROR_INVALID_PARAMETER), INVALID_HANDLE_VALUE;
    return handleFor<HANDLE>(std::make_shared<ActivationContext>());
}

void ReleaseActCtx(HANDLE context) {
    if (objectOf<ActivationContext>(context)) removeObject(reinterpret_cast<std::uintptr_t>(context));
}

BOOL ActivateActCtx(HANDLE context, ULONG_PTR* cookie) {
    if (context && !objectOf<ActivationContext>(context)) return SetLastError(ERROR_INVALID_HANDLE), FALSE;
    static std::atomic<ULONG_PTR> next = 0;
    *cookie = ++next;
    activeContexts.push_back(*cookie);
    return TRUE;
}

BOOL DeactivateActCtx(DWORD, ULONG_PTR cookie) {
    if (activeContexts.empty() || activeContexts.back() != cookie)
        return SetLastError(ERROR_INVALID_PARAMETER), FALSE;
    activeContexts.pop_back();
    return TRUE;
}
