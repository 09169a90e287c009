// Component library: apartments, creating objects, identifiers, task memory.
#pragma once

#include <unknwn.h>

inline constexpr DWORD COINIT_MULTITHREADED = 0;
inline constexpr DWORD COINIT_APARTMENTTHREADED = 2;
inline constexpr DWORD CLSCTX_INPROC_SERVER = 1;
inline constexpr DWORD CLSCTX_ALL = 0x17;
PLATFORM_API HRESULT CoInitialize(LPVOID reserved);
PLATFORM_API HRESULT CoInitializeEx(LPVOID reserved, DWORD model);
PLATFORM_API void CoUninitialize();
PLATFORM_API HRESULT CoCreateInstance(REFCLSID classId, IUnknown* outer, DWORD context, REFIID id,
                                      void** object);
PLATFORM_API HRESULT CoCreateGuid(GUID* guid);
PLATFORM_API int StringFromGUID2(REFGUID guid, LPWSTR buffer, int characters);
PLATFORM_API LPVOID CoTaskMemAlloc(SIZE_T bytes);
PLATFORM_API void CoTaskMemFree(LPVOID memory);
