// The maker's server that talks to printers over their connection: the classes that its three libraries
// register, and the interfaces behind them. The plug-in asks it; platform/standins/device_server plays it.
//
// Only some of the operations are known; the others keep their places in the interfaces.
#pragma once

#include <objbase.h>

/// Where the printers' own values begin. 0 is a reserved maker; nobody's real printer answers to it.
inline constexpr WCHAR kMakerValues[] = u"1.3.6.1.4.1.0.2.3.9.4.2.";

/// A conversation with one printer.
inline constexpr CLSID CLSID_ZVBidiChannel = {
    0x88721C50, 0xBC58, 0x11D3, {0xA9, 0x9D, 0x81, 0xEA, 0xEC, 0x5E, 0x8E, 0x45}};
inline constexpr IID IID_IZVBidiChannel = {
    0x88721C4F, 0xBC58, 0x11D3, {0xA9, 0x9D, 0x81, 0xEA, 0xEC, 0x5E, 0x8E, 0x45}};
/// What it is asked at once, and the answers.
inline constexpr CLSID CLSID_ZVBidiRequestList = {
    0x88721C4D, 0xBC58, 0x11D3, {0xA9, 0x9D, 0x81, 0xEA, 0xEC, 0x5E, 0x8E, 0x45}};
inline constexpr IID IID_IZVBidiRequestList = {
    0x88721C4C, 0xBC58, 0x11D3, {0xA9, 0x9D, 0x81, 0xEA, 0xEC, 0x5E, 0x8E, 0x45}};
/// Whether a port talks both ways.
inline constexpr CLSID CLSID_ZVBidiPortProbe = {
    0x5A5AA0AA, 0x1DEB, 0x4683, {0x96, 0xB0, 0xB4, 0x33, 0x01, 0xE8, 0x39, 0x71}};
inline constexpr IID IID_IZVBidiPortProbe = {
    0x454CB2AB, 0x0024, 0x4434, {0xA5, 0xC0, 0x0D, 0xF0, 0xFB, 0x3C, 0x3E, 0x74}};
/// Its presence tells that the server is complete.
inline constexpr CLSID CLSID_ZVBidiObjectServer = {
    0xD713F357, 0x7920, 0x4B91, {0x9E, 0xB6, 0x49, 0x05, 0x47, 0x09, 0xEC, 0x7A}};
inline constexpr IID IID_IZVBidiObjectServer = {
    0x8AF30D93, 0xD46B, 0x456E, {0x8F, 0x70, 0xED, 0x6A, 0x07, 0x19, 0x7A, 0x3F}};

struct IZVBidiRequestList : IUnknown {
    virtual HRESULT reserved3() { return E_NOTIMPL; }
    virtual HRESULT reserved4() { return E_NOTIMPL; }
    virtual HRESULT reserved5() { return E_NOTIMPL; }
    /// The identifier as text: "1.3.6.1.2.1.25.2.2.0".
    virtual HRESULT AddRequest(int index, LPCWSTR identifier) = 0;
    virtual HRESULT reserved7() { return E_NOTIMPL; }
    virtual HRESULT Clear() = 0;
    virtual HRESULT reserved9() { return E_NOTIMPL; }
    virtual HRESULT reserved10() { return E_NOTIMPL; }
    virtual HRESULT reserved11() { return E_NOTIMPL; }
    virtual HRESULT reserved12() { return E_NOTIMPL; }
    /// What SendSettings is to write there.
    virtual HRESULT SetRequestData(int index, int type, const void* data, DWORD bytes) = 0;
    /// The caller frees the data with CoTaskMemFree.
    virtual HRESULT GetResult(int index, BYTE* type, BYTE** data, DWORD* bytes) = 0;
    virtual HRESULT reserved15() { return E_NOTIMPL; }
    virtual HRESULT reserved16() { return E_NOTIMPL; }
    virtual HRESULT reserved17() { return E_NOTIMPL; }
    /// S_OK when the printer answered this request.
    virtual HRESULT GetRequestStatus(int index, HRESULT* status) = 0;

protected:
    ~IZVBidiRequestList() = default;
};

struct IZVBidiChannel : IUnknown {
    virtual HRESULT Bind(LPCWSTR printer) = 0;
    virtual HRESULT reserved4() { return E_NOTIMPL; }
    virtual HRESULT SendRequests(IZVBidiRequestList* requests) = 0;
    virtual HRESULT reserved6() { return E_NOTIMPL; }
    virtual HRESULT SendSettings(IZVBidiRequestList* requests) = 0;
    virtual HRESULT Unbind() = 0;
    virtual HRESULT Configure(int, int, int, int, int, int, int) = 0;

protected:
    ~IZVBidiChannel() = default;
};

struct IZVBidiPortProbe : IUnknown {
    virtual HRESULT IsBidiPort(LPCWSTR printer, LPCWSTR port, int* isBidi, int* kind) = 0;

protected:
    ~IZVBidiPortProbe() = default;
};
