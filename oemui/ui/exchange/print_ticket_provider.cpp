#include "exchange/print_ticket_provider.h"

#include <objbase.h>

static constexpr INT kVersion = 1;

HRESULT PrintTicketProvider::QueryInterface(REFIID id, void** object) {
    if (!object) return E_INVALIDARG;
    *object = id == IID_IUnknown || id == IID_IPrintOemPrintTicketProvider ? this : nullptr;
    if (!*object) return E_NOINTERFACE;
    AddRef();
    return S_OK;
}
ULONG PrintTicketProvider::AddRef() {
    return static_cast<ULONG>(InterlockedIncrement(&references));
}
ULONG PrintTicketProvider::Release() {
    const LONG left = InterlockedDecrement(&references);
    if (left == 0) delete this;
    return static_cast<ULONG>(left);
}

HRESULT PrintTicketProvider::GetSupportedVersions(HANDLE, INT** versions, INT* count) {
    if (!versions || !count) return E_INVALIDARG;
    *count = 0;
    *versions = static_cast<INT*>(CoTaskMemAlloc(sizeof(INT)));
    if (!*versions) return E_OUTOFMEMORY;
    **versions = kVersion;
    *count = 1;
    return S_OK;
}

HRESULT PrintTicketProvider::BindPrinter(HANDLE wanted, INT version, OEMPTOPTS* options, INT* namespaceCount,
                                         LPWSTR** namespaces) {
    if (!wanted || !options || !namespaceCount || !namespaces) return E_INVALIDARG;
    *namespaceCount = 0;
    *namespaces = nullptr;
    if (version != kVersion) return OLE_E_ADVF;
    printer = wanted;
    options->dwFlags = 0;
    return S_OK;
}

HRESULT PrintTicketProvider::PublishPrintTicketHelperInterface(IUnknown* helper) {
    return helper ? S_OK : E_INVALIDARG;
}

HRESULT PrintTicketProvider::ConvertPrintTicketToDevMode(IXMLDOMDocument* ticket, ULONG, PDEVMODEW devmode,
                                                         ULONG, PVOID privatePart) {
    return ticket && devmode && privatePart ? S_OK : E_INVALIDARG;
}
