// What the driver core asks about print tickets: settings in the form of an XML document. Options of our own
// aren't part of the documents yet; what the core writes there stays as it is.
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
    HRESULT ConvertDevModeToPrintTicket(ULONG, PDEVMODEW, ULONG, PVOID, IXMLDOMDocument*) override {
        return E_NOTIMPL;
    }
    HRESULT CompletePrintCapabilities(IXMLDOMDocument*, IXMLDOMDocument*) override { return E_NOTIMPL; }
    HRESULT ExpandIntentOptions(IXMLDOMDocument* ticket) override { return ticket ? S_OK : E_INVALIDARG; }
    HRESULT ValidatePrintTicket(IXMLDOMDocument*) override { return S_PT_NO_CONFLICT; }

private:
    ~PrintTicketProvider() = default;

    LONG references = 1;
    HANDLE printer = nullptr;
};
