// Basic types of the platform: whole numbers of fixed width, UTF-16 text, handles, small records.
#pragma once

#include <cstddef>
#include <cstdint>

#define PLATFORM_API extern "C" __attribute__((visibility("default")))
#define WINAPI
#define CALLBACK
#define APIENTRY
#define STDMETHODCALLTYPE
// An entry point that a library offers to callers who look it up by name.
#define PLATFORM_EXPORT extern "C" __attribute__((visibility("default")))

using BYTE = std::uint8_t;
using UCHAR = std::uint8_t;
using WORD = std::uint16_t;
using USHORT = std::uint16_t;
using SHORT = std::int16_t;
using DWORD = std::uint32_t;
using ULONG = std::uint32_t;
using UINT = std::uint32_t;
using LONG = std::int32_t;
using INT = std::int32_t;
using BOOL = std::int32_t;
using FLOAT = float;
using LONGLONG = std::int64_t;
using ULONGLONG = std::uint64_t;
using INT_PTR = std::intptr_t;
using UINT_PTR = std::uintptr_t;
using LONG_PTR = std::intptr_t;
using ULONG_PTR = std::uintptr_t;
using DWORD_PTR = std::uintptr_t;
using SIZE_T = std::size_t;
using WPARAM = std::uintptr_t;
using LPARAM = std::intptr_t;
using LRESULT = std::intptr_t;
using HRESULT = std::int32_t;
using ATOM = WORD;
using LANGID = WORD;
using LCID = DWORD;
using LCTYPE = DWORD;
using COLORREF = DWORD;
using ACCESS_MASK = DWORD;
using REGSAM = ACCESS_MASK;

// Text is UTF-16 in 2-byte units, whatever the compiler's wchar_t is.
using WCHAR = char16_t;
using LPSTR = char*;
using LPCSTR = const char*;
using LPWSTR = WCHAR*;
using LPCWSTR = const WCHAR*;
using LPVOID = void*;
using PVOID = void*;
using LPCVOID = const void*;
using LPBYTE = BYTE*;
using PBYTE = BYTE*;
using LPDWORD = DWORD*;
using PDWORD = DWORD*;
using LPLONG = LONG*;
using PLONG = LONG*;
using LPBOOL = BOOL*;

inline constexpr BOOL FALSE = 0;
inline constexpr BOOL TRUE = 1;
inline constexpr DWORD MAX_PATH = 260;

// Handles are numbers given out by the platform: above 0xFFFF and within 32 bits, so that records with
// 32-bit fields can carry them and small values can mean resource numbers or errors.
using HANDLE = void*;
using HGLOBAL = HANDLE;
using HLOCAL = HANDLE;
using HGDIOBJ = void*;

#define PLATFORM_HANDLE(name) \
    struct name##__;          \
    using name = name##__*

PLATFORM_HANDLE(HINSTANCE);
using HMODULE = HINSTANCE;
PLATFORM_HANDLE(HRSRC);
PLATFORM_HANDLE(HWND);
PLATFORM_HANDLE(HMENU);
PLATFORM_HANDLE(HHOOK);
PLATFORM_HANDLE(HACCEL);
PLATFORM_HANDLE(HKEY);
PLATFORM_HANDLE(HDC);
PLATFORM_HANDLE(HBITMAP);
PLATFORM_HANDLE(HBRUSH);
PLATFORM_HANDLE(HPEN);
PLATFORM_HANDLE(HFONT);
PLATFORM_HANDLE(HRGN);
PLATFORM_HANDLE(HPALETTE);
PLATFORM_HANDLE(HICON);
using HCURSOR = HICON;
PLATFORM_HANDLE(HENHMETAFILE);

// A function of unknown shape: the one type that compilers let callers cast to the real one without a word.
using FARPROC = void (*)();

struct POINT {
    LONG x;
    LONG y;
};
using LPPOINT = POINT*;

struct POINTS {
    SHORT x;
    SHORT y;
};

struct SIZE {
    LONG cx;
    LONG cy;
};
using SIZEL = SIZE;
using LPSIZE = SIZE*;

struct RECT {
    LONG left;
    LONG top;
    LONG right;
    LONG bottom;
};
using RECTL = RECT;
using LPRECT = RECT*;

struct GUID {
    std::uint32_t Data1;
    std::uint16_t Data2;
    std::uint16_t Data3;
    std::uint8_t Data4[8];
    friend bool operator==(const GUID&, const GUID&) = default;
};
using IID = GUID;
using CLSID = GUID;
using REFGUID = const GUID&;
using REFIID = const IID&;
using REFCLSID = const CLSID&;

union LARGE_INTEGER {
    struct {
        DWORD LowPart;
        LONG HighPart;
    } u;
    LONGLONG QuadPart;
};
union ULARGE_INTEGER {
    struct {
        DWORD LowPart;
        DWORD HighPart;
    } u;
    ULONGLONG QuadPart;
};

constexpr WORD LOWORD(std::uintptr_t value) {
    return static_cast<WORD>(value & 0xFFFF);
}
constexpr WORD HIWORD(std::uintptr_t value) {
    return static_cast<WORD>((value >> 16) & 0xFFFF);
}
constexpr BYTE LOBYTE(WORD value) {
    return static_cast<BYTE>(value & 0xFF);
}
constexpr BYTE HIBYTE(WORD value) {
    return static_cast<BYTE>(value >> 8);
}
constexpr WORD MAKEWORD(BYTE low, BYTE high) {
    return static_cast<WORD>(low | (high << 8));
}
constexpr DWORD MAKELONG(WORD low, WORD high) {
    return static_cast<DWORD>(low) | (static_cast<DWORD>(high) << 16);
}
constexpr WPARAM MAKEWPARAM(WORD low, WORD high) {
    return MAKELONG(low, high);
}
constexpr LPARAM MAKELPARAM(WORD low, WORD high) {
    return static_cast<LPARAM>(MAKELONG(low, high));
}
constexpr int GET_X_LPARAM(LPARAM value) {
    return static_cast<SHORT>(LOWORD(static_cast<std::uintptr_t>(value)));
}
constexpr int GET_Y_LPARAM(LPARAM value) {
    return static_cast<SHORT>(HIWORD(static_cast<std::uintptr_t>(value)));
}

// A resource or class may be named by a small number in place of a text.
inline LPCWSTR MAKEINTRESOURCEW(int number) {
    return reinterpret_cast<LPCWSTR>(static_cast<std::uintptr_t>(static_cast<WORD>(number)));
}
inline bool IS_INTRESOURCE(const void* name) {
    return (reinterpret_cast<std::uintptr_t>(name) >> 16) == 0;
}
