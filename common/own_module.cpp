#include "own_module.h"

#include <memory>

#include "owned.h"

static HMODULE findOwnModule(DWORD flags) {
    HMODULE module = nullptr;
    GetModuleHandleExW(flags | GET_MODULE_HANDLE_EX_FLAG_FROM_ADDRESS,
                       reinterpret_cast<LPCWSTR>(&findOwnModule), &module);
    return module;
}

HMODULE ownModule() {
    return findOwnModule(GET_MODULE_HANDLE_EX_FLAG_UNCHANGED_REFCOUNT);
}

namespace {
struct Background {
    std::function<void()> work;
    Library module;
};

DWORD run(LPVOID given) {
    HMODULE module = nullptr;
    {
        const std::unique_ptr<Background> own(static_cast<Background*>(given));
        own->work();
        module = own->module.release();
    }
    // This code may be gone with the last reference, so it can't free that itself.
    FreeLibraryAndExitThread(module, 0);
    return 0;
}
}  // namespace

bool runInBackground(std::function<void()> work) {
    auto background = std::make_unique<Background>(Background{std::move(work), Library(findOwnModule(0))});
    const KernelHandle thread(CreateThread(nullptr, 0, run, background.get(), 0, nullptr));
    if (!thread) return false;
    background.release();
    return true;
}

KeepsModule::KeepsModule() : module(findOwnModule(0)) {}
KeepsModule::~KeepsModule() {
    constexpr DWORD kLongEnough = 1000;
    runInBackground([module = module] {
        Sleep(kLongEnough);
        FreeLibrary(module);
    });
}
