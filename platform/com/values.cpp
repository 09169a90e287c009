// Identifiers as text, task memory, counted texts and variants.
#include <oleauto.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "kernel/text.h"

namespace {

constexpr int kGuidCharacters = 38;

}  // namespace

int StringFromGUID2(REFGUID guid, LPWSTR buffer, int characters) {
    if (!buffer || characters <= kGuidCharacters) return 0;
    char text[kGuidCharacters + 1];
    const std::uint8_t* const rest = guid.Data4;
    std::snprintf(text, sizeof text, "{%08X-%04X-%04X-%02X%02X-%02X%02X%02X%02X%02X%02X}", guid.Data1,
                  guid.Data2, guid.Data3, rest[0], rest[1], rest[2], rest[3], rest[4], rest[5], rest[6],
                  rest[7]);
    for (int at = 0; at <= kGuidCharacters; ++at) buffer[at] = static_cast<char16_t>(text[at]);
    return kGuidCharacters + 1;
}

LPVOID CoTaskMemAlloc(SIZE_T bytes) {
    return std::malloc(bytes ? bytes : 1);
}
void CoTaskMemFree(LPVOID memory) {
    std::free(memory);
}

// A counted text lies behind its length in bytes, and has a NUL after its end.
BSTR SysAllocString(const WCHAR* text) {
    return text ? SysAllocStringLen(text, static_cast<UINT>(std::char_traits<WCHAR>::length(text))) : nullptr;
}

BSTR SysAllocStringLen(const WCHAR* text, UINT characters) {
    const std::size_t bytes = characters * sizeof(WCHAR);
    auto* const block = static_cast<char*>(std::calloc(1, sizeof(UINT) + bytes + sizeof(WCHAR)));
    if (!block) return nullptr;
    const auto counted = static_cast<UINT>(bytes);
    std::memcpy(block, &counted, sizeof counted);
    if (text) std::memcpy(block + sizeof counted, text, bytes);
    return reinterpret_cast<BSTR>(block + sizeof counted);
}

void SysFreeString(BSTR text) {
    if (text) std::free(reinterpret_cast<char*>(text) - sizeof(UINT));
}

UINT SysStringLen(BSTR text) {
    UINT bytes = 0;
    if (text) std::memcpy(&bytes, reinterpret_cast<const char*>(text) - sizeof bytes, sizeof bytes);
    return bytes / sizeof(WCHAR);
}

HRESULT VariantClear(VARIANT* value) {
    if (value->vt == VT_BSTR) SysFreeString(value->bstrVal);
    if ((value->vt == VT_UNKNOWN || value->vt == VT_DISPATCH) && value->punkVal) value->punkVal->Release();
    *value = {};
    return S_OK;
}
