// Print capabilities as the driver core hands them to the plug-in for its part.
#include <gmock/gmock.h>
#include <msxml.h>

#include "device/answer_cache.h"
#include "device/name_lists.h"
#include "exchange/print_ticket_provider.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "owned.h"
#include "rules/description/xml_node.h"
#include "settings/user_store.h"
#include "testing/printers.h"

namespace {
constexpr WCHAR kPrinter[] = u"Test printer";

constexpr char16_t kCapabilities[] =
    uR"(<psf:PrintCapabilities xmlns:psf="http://schemas.microsoft.com/windows/2003/08/printing/printschemaframework" )"
    uR"(xmlns:psk="http://schemas.microsoft.com/windows/2003/08/printing/printschemakeywords" )"
    uR"(xmlns:own="urn:quorvane:printing:keywords" xmlns:other="urn:other">)"
    uR"(<psf:Feature name="psk:PageMediaType"><psf:Option name="psk:Plain"/>)"
    uR"(<psf:Option name="own:UserDefinedMedia1"><psf:Property name="psk:DisplayName"><psf:Value>1</psf:Value></psf:Property></psf:Option>)"
    uR"(<psf:Option name="own:UserDefinedMedia2"/><psf:Option name="other:UserDefinedMedia3"/>)"
    uR"(<psf:Option name="own:UserDefinedMedia5"/></psf:Feature></psf:PrintCapabilities>)";

TEST(PrintTickets, NameTheUsersPaperTypesAndLeaveOutTheRest) {
    platform::useMachineFolder({});
    platform::addPrinter();
    createRestrictedUserGuid(kPrinter);
    const Printer printer(kPrinter, PRINTER_ALL_ACCESS);
    AnswerCache(printer.get()).put(kUserMedia, std::vector<std::u16string>{u"Silk", u"Map <thin>"});
    const ComponentLibrary components;
    void* made = nullptr;
    ASSERT_EQ(CoCreateInstance(CLSID_DOMDocument, nullptr, CLSCTX_ALL, IID_IXMLDOMDocument, &made), S_OK);
    auto* const document = static_cast<IXMLDOMDocument*>(made);
    const XmlNode owner(document);
    const BSTR text = SysAllocString(kCapabilities);
    ASSERT_EQ(document->loadXML(text, nullptr), S_OK);
    SysFreeString(text);

    auto* const provider = new PrintTicketProvider;
    OEMPTOPTS options{};
    INT count = 0;
    LPWSTR* namespaces = nullptr;
    EXPECT_EQ(provider->BindPrinter(printer.get(), 1, &options, &count, &namespaces), S_OK);
    EXPECT_EQ(provider->CompletePrintCapabilities(nullptr, nullptr), E_INVALIDARG);
    EXPECT_EQ(provider->CompletePrintCapabilities(nullptr, document), S_OK);
    provider->Release();

    std::vector<std::string> found;
    for (const XmlNode& option : owner.query(u"//psf:Feature/psf:Option"))
        found.push_back(platform::toUtf8(option.attribute(u"name").value_or(u"") + u" " + option.text()));
    EXPECT_THAT(found, testing::ElementsAre("psk:Plain ", "own:UserDefinedMedia1 Silk",
                                            "own:UserDefinedMedia2 Map <thin>", "other:UserDefinedMedia3 "));
    const XmlNode property = owner.first(u"//psf:Option/psf:Property");
    EXPECT_EQ(property.attribute(u"name"), u"psk:DisplayName");
    platform::useMachineFolder({});
}
}  // namespace
