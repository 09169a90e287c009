// Holders for what the platform hands out: each frees its thing on every way out of a scope.
#pragma once

#include <winspool.h>
#include <memory>
#include <string_view>
#include <utility>

/// One handle and the call that gives it back. An invalid handle (-1) counts as none.
template <class Handle, auto giveBack>
class Owned {
public:
    Owned() = default;
    explicit Owned(Handle taken) : handle(taken) {}
    Owned(Owned&& other) noexcept : handle(std::exchange(other.handle, Handle{})) {}
    Owned& operator=(Owned&& other) noexcept {
        if (this != &other) {
            reset();
            handle = std::exchange(other.handle, Handle{});
        }
        return *this;
    }
    ~Owned() { reset(); }

    Handle get() const { return handle; }
    explicit operator bool() const {
        return handle != Handle{} && reinterpret_cast<std::intptr_t>(handle) != -1;
    }
    void reset() {
        if (*this) giveBack(handle);
        handle = Handle{};
    }
    /// For calls that store the handle through a pointer.
    Handle* receive() {
        reset();
        return &handle;
    }
    /// The caller gives it back from now on.
    Handle release() { return std::exchange(handle, Handle{}); }

private:
    Handle handle{};
};

using Library = Owned<HMODULE, FreeLibrary>;
using RegistryKey = Owned<HKEY, RegCloseKey>;
using KernelHandle = Owned<HANDLE, CloseHandle>;
using FileSearch = Owned<HANDLE, FindClose>;
using MemoryContext = Owned<HDC, DeleteDC>;
using Bitmap = Owned<HBITMAP, DeleteObject>;
using Icon = Owned<HICON, DestroyIcon>;
using ActivationContext = Owned<HANDLE, ReleaseActCtx>;

class Printer : public Owned<HANDLE, ClosePrinter> {
public:
    Printer() = default;
    /// Holds nothing when the printer can't be opened with that access.
    Printer(const WCHAR* name, ACCESS_MASK access, DEVMODEW* devmode = nullptr) {
        PRINTER_DEFAULTSW defaults{nullptr, devmode, access};
        if (name && !OpenPrinterW(const_cast<WCHAR*>(name), receive(), &defaults)) release();
    }
};

/// An object selected into a context for as long as the scope lasts.
class SelectedObject {
public:
    SelectedObject(HDC target, HGDIOBJ object) : context(target), previous(SelectObject(target, object)) {}
    ~SelectedObject() {
        if (previous) SelectObject(context, previous);
    }
    SelectedObject(const SelectedObject&) = delete;

private:
    HDC context;
    HGDIOBJ previous;
};

/// What is loaded and created in this scope gets the controls of that manifest.
class ActiveContext {
public:
    explicit ActiveContext(const ActivationContext& context)
        : isActive(context && ActivateActCtx(context.get(), &cookie)) {}
    ~ActiveContext() {
        if (isActive) DeactivateActCtx(0, cookie);
    }
    ActiveContext(const ActiveContext&) = delete;

private:
    ULONG_PTR cookie = 0;
    bool isActive;
};

struct FreeLocal {
    void operator()(const void* memory) const { LocalFree(const_cast<void*>(memory)); }
};
/// Memory that may be handed to a caller who frees it with LocalFree.
template <class T>
using LocalBlock = std::unique_ptr<T, FreeLocal>;

/// Zero-filled room for at least one T; null when memory is short.
template <class T>
LocalBlock<T> localBlock(std::size_t bytes) {
    return LocalBlock<T>(static_cast<T*>(LocalAlloc(LPTR, std::max(bytes, sizeof(T)))));
}
