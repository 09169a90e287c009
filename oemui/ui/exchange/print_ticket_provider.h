// What the driver core asks about print tickets: settings, and what can be set, in the form of XML documents.
// The core writes them. The names of the user's paper types come from here, and a look at what can't be had.
#pragma once

#include <prcomoem.h>

class PrintTicketProvider final : public IPrintOemPrintTicketProvider {
public:
    HRESULT QueryInterface(REFIID id, void** object) override;
    ULONG AddRef() override;
    ULONG Release() override;

    HRESULT GetSupportedVersions(HANDLE printer, INT** versions, INT* count) override;
    HRESULT BindPrinter(HANDLE printer, INT version, OEMPTOPTS* options, INT* namespaceCount,
                        LPWSTR** namespaces) override;
    HRESULT PublishPrintTicketHelperInterface(IUnknown* helper) override;
    HRESULT QueryDeviceDefaultNamespace(LPWSTR*) override { return E_NOTIMPL; }
    HRESULT ConvertPrintTicketToDevMode(IXMLDOMDocument* ticket, ULONG, PDEVMODEW devmode, ULONG,
                                        PVOID privatePart) override;
    HRESULT ConvertDevModeToPrintTicket(ULONG, PDEVMODEW devmode, ULONG, PVOID privatePart,
                                        IXMLDOMDocument* ticket) override;
    HRESULT CompletePrintCapabilities(IXMLDOMDocument* ticket, IXMLDOMDocument* capabilities) override;
    HRESULT ExpandIntentOptions(IXMLDOMDocument* ticket) override { return ticket ? S_OK : E_INVALIDARG; }
    HRESULT ValidatePrintTicket(IXMLDOMDocument*) override { return S_PT_NO_CONFLICT; }

private:
    ~PrintTicketProvider();
    bool isExcluded(const DEVMODEW& devmode, ULONG bytes, LPCSTR feature) const;

    LONG references = 1;
    IPrintCoreHelperUni* helper = nullptr;
    HANDLE printer = nullptr;
};
