#include "exchange/print_ticket_provider.h"

#include <objbase.h>
#include <algorithm>
#include <new>
#include <string_view>

#include "device/name_lists.h"
#include "exchange/print_schema.h"
#include "text.h"

static constexpr INT kVersion = 1;

PrintTicketProvider::~PrintTicketProvider() {
    if (helper) helper->Release();
}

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

/// Printers that speak PostScript have no such helper, and do without.
HRESULT PrintTicketProvider::PublishPrintTicketHelperInterface(IUnknown* core) {
    if (!core) return E_INVALIDARG;
    if (helper) return S_OK;
    void* found = nullptr;
    const HRESULT result = core->QueryInterface(IID_IPrintCoreHelperUni, &found);
    if (SUCCEEDED(result)) helper = static_cast<IPrintCoreHelperUni*>(found);
    return result == E_NOINTERFACE ? S_OK : result;
}

HRESULT PrintTicketProvider::ConvertPrintTicketToDevMode(IXMLDOMDocument* ticket, ULONG, PDEVMODEW devmode,
                                                         ULONG, PVOID privatePart) {
    return ticket && devmode && privatePart ? S_OK : E_INVALIDARG;
}

/// Whether the document's other settings rule out what it asks of a feature.
bool PrintTicketProvider::isExcluded(const DEVMODEW& devmode, ULONG bytes, LPCSTR feature) const {
    LPCSTR chosen = nullptr;
    LPCSTR* excluded = nullptr;
    DWORD count = 0;
    if (FAILED(helper->GetOption(&devmode, bytes, feature, &chosen)) ||
        FAILED(helper->EnumConstrainedOptions(&devmode, bytes, feature, &excluded, &count)))
        return false;
    const bool result =
        std::any_of(excluded, excluded + count, [&](std::string_view option) { return option == chosen; });
    CoTaskMemFree(excluded);
    return result;
}

/// Settings that exclude each other are sorted out when the document prints. Until then a ticket promises
/// nobody a paper type, a quality or a resolution that may have to give way.
HRESULT PrintTicketProvider::ConvertDevModeToPrintTicket(ULONG bytes, PDEVMODEW devmode, ULONG,
                                                         PVOID privatePart, IXMLDOMDocument* ticket) {
    constexpr struct {
        LPCSTR keyword;
        const WCHAR* name;
    } kFeatures[] = {{"MediaType", u"PageMediaType"},
                     {"PrintQuality", u"PageOutputQuality"},
                     {"Resolution", u"PageResolution"}};
    if (!ticket || !devmode || !privatePart) return E_INVALIDARG;
    if (!helper) return S_OK;
    try {
        const PrintSchemaHelper schema(*ticket);
        for (const auto& [keyword, name] : kFeatures)
            if (const XmlNode asked = schema.feature(name); asked && isExcluded(*devmode, bytes, keyword))
                schema.remove(asked);
        return S_OK;
    } catch (const std::bad_alloc&) {
        return E_OUTOFMEMORY;
    }
}

/// Drivers keep some options for paper types that people name. Those without a name can't be chosen.
HRESULT PrintTicketProvider::CompletePrintCapabilities(IXMLDOMDocument*, IXMLDOMDocument* capabilities) {
    constexpr std::size_t kMostMedia = 20;
    if (!capabilities) return E_INVALIDARG;
    try {
        const auto names = printer ? usersMedia(printer) : std::vector<std::u16string>();
        const PrintSchemaHelper schema(*capabilities);
        for (std::size_t medium = 0; medium < kMostMedia; ++medium) {
            const XmlNode option = schema.option(
                u"PageMediaType", formatText(u"UserDefinedMedia%d", {static_cast<DWORD>(medium + 1)}));
            if (!option) continue;
            if (medium < names.size() && !isBlank(names[medium]))
                schema.setDisplayName(option, names[medium]);
            else
                schema.remove(option);
        }
        return S_OK;
    } catch (const std::bad_alloc&) {
        return E_OUTOFMEMORY;
    }
}
