// Questions to a printer through the spooler: a request names a value by its path in the printer's schema.
#pragma once

#include <objbase.h>

inline constexpr DWORD BIDI_ACCESS_USER = 2;
// Tells how the bytes of a request's input or output are to be read.
enum BIDI_TYPE : DWORD {
    BIDI_NULL,
    BIDI_INT,
    BIDI_FLOAT,
    BIDI_BOOL,
    BIDI_STRING,
    BIDI_TEXT,
    BIDI_ENUM,
    BIDI_BLOB
};

inline constexpr CLSID CLSID_BidiRequest = {
    0xB9162A23, 0x45F9, 0x47CC, {0x80, 0xF5, 0xFE, 0x0F, 0xE9, 0xB9, 0xE1, 0xA2}};
inline constexpr IID IID_IBidiRequest = {
    0x8F348BD7, 0x4B47, 0x4755, {0x8A, 0x9D, 0x0F, 0x42, 0x2D, 0xF3, 0xDC, 0x89}};
// One question and its answers. Schema and input are set before it is sent; afterwards the result
// is read, and then the outputs by index, below the count. The order of the methods is the binary
// interface and must stay.
struct IBidiRequest : IUnknown {
    virtual HRESULT SetSchema(LPCWSTR schema) = 0;
    virtual HRESULT SetInputData(DWORD type, const BYTE* data, UINT bytes) = 0;
    virtual HRESULT GetResult(HRESULT* result) = 0;
    /// Schema and data are the caller's to free.
    virtual HRESULT GetOutputData(DWORD index, LPWSTR* schema, DWORD* type, BYTE** data, ULONG* bytes) = 0;
    virtual HRESULT GetEnumCount(DWORD* count) = 0;

protected:
    // Keeps callers from deleting through the interface; objects end with their last Release.
    ~IBidiRequest() = default;
};

inline constexpr CLSID CLSID_BidiSpl = {
    0x2A614240, 0xA4C5, 0x4C33, {0xBD, 0x87, 0x1B, 0xC7, 0x09, 0x33, 0x16, 0x39}};
inline constexpr IID IID_IBidiSpl = {
    0xD580DC0E, 0xDE39, 0x4649, {0xBA, 0xA8, 0xBF, 0x0B, 0x85, 0xA0, 0x3A, 0x97}};
// Bind to a printer first, then send requests, then unbind.
struct IBidiSpl : IUnknown {
    virtual HRESULT BindDevice(LPCWSTR printer, DWORD access) = 0;
    virtual HRESULT UnbindDevice() = 0;
    virtual HRESULT SendRecv(LPCWSTR action, IBidiRequest* request) = 0;

protected:
    ~IBidiSpl() = default;
};
