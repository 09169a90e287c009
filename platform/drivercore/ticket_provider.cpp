/*
 * Builds a printer's print capabilities and print ticket as XML and lets the driver's plug-in add
 * its part to both. The document's settings alone give two finished texts, which are returned
 * unchanged when there is no plug-in or none of its objects can be bound to the printer. Otherwise
 * both texts are parsed into XML documents. The plug-in first writes its part of the DEVMODE into
 * the ticket and then completes the capabilities with that ticket at hand.
 */
#include "drivercore/ticket_provider.h"

#include <msxml.h>

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "drivercore/document.h"
#include "drivercore/opened_printer.h"
#include "drivercore/print_schema.h"
#include "kernel/text.h"

namespace platform::drivercore {
namespace {

/// A document that the plug-in may change.
class XmlDocument {
public:
    explicit XmlDocument(const std::string& text) {
        void* made = nullptr;
        // Throwing here leaks nothing: no object was made, and the destructor doesn't run for an
        // object whose constructor threw.
        if (FAILED(CoCreateInstance(CLSID_DOMDocument, nullptr, CLSCTX_ALL, IID_IXMLDOMDocument, &made)))
            throw std::runtime_error("XML documents can't be made");
        document_ = static_cast<IXMLDOMDocument*>(made);
        // loadXML doesn't take over the string, so it is freed here whatever the parser made of
        // it.
        const BSTR source = SysAllocString(toUtf16(text).c_str());
        document_->loadXML(source, nullptr);
        SysFreeString(source);
    }
    ~XmlDocument() { document_->Release(); }
    XmlDocument(const XmlDocument&) = delete;
    XmlDocument& operator=(const XmlDocument&) = delete;

    IXMLDOMDocument* get() const { return document_; }
    // get_xml hands over a string that the caller must free, so it is turned into UTF-8 before it
    // goes.
    std::string text() const {
        BSTR source = nullptr;
        document_->get_xml(&source);
        std::string result = toUtf8(viewOf(source));
        SysFreeString(source);
        return result;
    }

private:
    IXMLDOMDocument* document_ = nullptr;
};

/// The plug-in's object for tickets, made ready for the printer; null when it has none that suits.
class Provider {
public:
    // A provider that can't be bound is released at once. A pointer that isn't null therefore
    // means one that is ready for use, and this is what operator bool tells.
    Provider(const Plugin& plugin, const Printer& printer)
        : provider_(
              static_cast<IPrintOemPrintTicketProvider*>(plugin.create(IID_IPrintOemPrintTicketProvider))) {
        if (provider_ && !bind(printer)) release();
    }
    ~Provider() { release(); }
    Provider(const Provider&) = delete;
    Provider& operator=(const Provider&) = delete;

    explicit operator bool() const { return provider_ != nullptr; }
    IPrintOemPrintTicketProvider* operator->() const { return provider_; }

private:
    // The steps build on each other: agree on a version, bind to the printer, then hand over the
    // helper interface. False at any of them makes the constructor drop the provider.
    bool bind(const Printer& printer) {
        constexpr INT kVersion = 1;
        INT* versions = nullptr;
        INT count = 0;
        if (FAILED(provider_->GetSupportedVersions(printer.handle, &versions, &count))) return false;
        const bool isKnown = std::find(versions, versions + count, kVersion) != versions + count;
        CoTaskMemFree(versions);
        OEMPTOPTS options{.cbSize = sizeof options};
        LPWSTR* namespaces = nullptr;
        if (!isKnown ||
            FAILED(provider_->BindPrinter(printer.handle, kVersion, &options, &count, &namespaces)))
            return false;
        // The count was that of the versions and is now that of the namespaces. Both the strings
        // and their array are the caller's to free, though nothing here reads them.
        for (INT i = 0; i < count; ++i) CoTaskMemFree(namespaces[i]);
        CoTaskMemFree(namespaces);
        IUnknown* const core = createCoreInterface(printer);
        const HRESULT published = provider_->PublishPrintTicketHelperInterface(core);
        // Gives up only this function's reference; a plug-in that keeps the interface holds one of
        // its own.
        core->Release();
        return SUCCEEDED(published);
    }
    void release() {
        // The pointer is cleared first, so the destructor does nothing after the constructor has
        // already released the provider.
        if (provider_) std::exchange(provider_, nullptr)->Release();
    }

    IPrintOemPrintTicketProvider* provider_;
};

// COM for the current thread. S_FALSE, for a thread that had it already, counts as success and
// needs its CoUninitialize too; a failed call must not get one.
struct Apartment {
    const HRESULT opened = CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED);
    ~Apartment() {
        if (SUCCEEDED(opened)) CoUninitialize();
    }
};

}  // namespace

PrintDocuments printDocuments(const std::u16string& name, const DEVMODEW* devmode) {
    const OpenedPrinter opened(name);
    const Printer printer = printerOf(opened.get());
    const auto plugin = Plugin::load(printer);
    Document document(printer, plugin.get(), devmode);
    PrintDocuments documents{printCapabilities(document.settings(), ChoiceTexts(printer)),
                             printTicket(document.settings())};
    if (!plugin) return documents;

    // Locals go in reverse order: the XML documents and the provider are released before COM
    // closes, and the plug-in, declared earlier, outlives the provider that it made.
    const Apartment apartment;
    const Provider provider(*plugin, printer);
    if (!provider) return documents;
    const XmlDocument ticket(documents.ticket), capabilities(documents.capabilities);
    // The ticket comes first because the capabilities are completed from it; if it fails, the
    // second call isn't made.
    if (FAILED(provider->ConvertDevModeToPrintTicket(static_cast<ULONG>(document.size()), document.devmode(),
                                                     static_cast<ULONG>(plugin->devmodeBytes()),
                                                     document.pluginPart(), ticket.get())) ||
        FAILED(provider->CompletePrintCapabilities(ticket.get(), capabilities.get())))
        throw std::runtime_error("the printer's plug-in can't tell what it adds");
    return {capabilities.text(), ticket.text()};
}

}  // namespace platform::drivercore
