// Print capabilities and tickets: the driver core writes them and hands them to the plug-in for its part.
#include <gmock/gmock.h>
#include <msxml.h>

#include "device/answer_cache.h"
#include "device/name_lists.h"
#include "drivercore/ticket_provider.h"
#include "exchange/print_ticket_provider.h"
#include "exchange_test.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "owned.h"
#include "rules/description/xml_node.h"
#include "settings/user_store.h"
#include "spooler/print_files.h"
#include "testing/printers.h"

namespace {
// Checks the paper types and other options in print capabilities and tickets from two sides. The
// first test gives a small handmade document straight to the plug-in's provider, so each kind of
// option can be followed through it. The last one asks the driver core for complete documents of a
// sample printer and reads them with optionsOf. In both, the user's paper names are put in the
// printer's answer cache before any document is completed.
constexpr WCHAR kPrinter[] = u"Test printer";

// Each option covers one case: type 1 already has a display name to overwrite, type 2 needs one
// added, type 3 belongs to another namespace and must stay as it is, and type 5 has no user's name
// and must go.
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
    // The position in this list gives the type's number, so "Map <thin>" belongs to type 2. Its
    // brackets show that names are inserted as text and not as markup.
    AnswerCache(printer.get()).put(kUserMedia, std::vector<std::u16string>{u"Silk", u"Map <thin>"});
    // The apartment is declared before everything that holds COM objects, so it is destroyed after
    // them.
    const ComApartment apartment;
    void* made = nullptr;
    ASSERT_EQ(CoCreateInstance(CLSID_DOMDocument, nullptr, CLSCTX_ALL, IID_IXMLDOMDocument, &made), S_OK);
    auto* const document = static_cast<IXMLDOMDocument*>(made);
    const XmlNode owner(document);
    // loadXML expects a BSTR, which carries its length in front of the text, so a plain string
    // pointer will not do. The caller still owns it and frees it afterwards.
    const BSTR text = SysAllocString(kCapabilities);
    ASSERT_EQ(document->loadXML(text, nullptr), S_OK);
    SysFreeString(text);

    auto* const provider = new PrintTicketProvider;
    OEMPTOPTS options{};
    INT count = 0;
    LPWSTR* namespaces = nullptr;
    // Binding comes first, because it tells the provider whose paper names to use.
    EXPECT_EQ(provider->BindPrinter(printer.get(), 1, &options, &count, &namespaces), S_OK);
    // A missing document is refused, and the provider must still work for the next call.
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
    // The machine folder is shared by the whole process, so it is reset for the tests that follow.
    platform::useMachineFolder({});
}

using PrintTicketsOfPrinters = exchange_tests::ExchangeTest;

/// Names of a feature's options, or what people read for them.
std::vector<std::string> optionsOf(const std::string& document, const std::string& feature, bool texts) {
    const ComApartment apartment;
    void* made = nullptr;
    CoCreateInstance(CLSID_DOMDocument, nullptr, CLSCTX_ALL, IID_IXMLDOMDocument, &made);
    const XmlNode root(static_cast<IXMLDOMDocument*>(made));
    const BSTR source = SysAllocString(platform::toUtf16(document).c_str());
    static_cast<IXMLDOMDocument*>(made)->loadXML(source, nullptr);
    SysFreeString(source);
    std::vector<std::string> found;
    // Features are compared by their written name, prefix included, so callers must use the same
    // prefix as the document.
    for (const XmlNode& node : root.query(u"//psf:Feature"))
        if (node.attribute(u"name") == platform::toUtf16(feature))
            for (const XmlNode& option : node.query(u"psf:Option"))
                found.push_back(platform::toUtf8(texts ? option.text() : *option.attribute(u"name")));
    return found;
}

TEST_F(PrintTicketsOfPrinters, TellWhatThePrinterHasAndTheDocumentCanGet) {
    using testing::ElementsAre;
    open(exchange_tests::kOffice);
    AnswerCache(printer.get()).put(kUserMedia, std::vector<std::u16string>{u"Menus"});
    auto bytes = platform::spooler::printingPreferences(name);
    // This refers into the byte buffer and the lambda captures it by reference, so later changes
    // to the fields show up in the next call to documents.
    auto& devmode = *reinterpret_cast<DEVMODEW*>(bytes.data());
    const auto documents = [&] { return platform::drivercore::printDocuments(name, &devmode); };

    const auto usual = documents();
    EXPECT_THAT(optionsOf(usual.ticket, "psk:PageMediaType", false), ElementsAre("own:PLAIN"));
    const auto media = optionsOf(usual.capabilities, "psk:PageMediaType", true);
    // "Menus" comes from the answer cache, while the other two are the printer's own types.
    EXPECT_THAT(media, testing::IsSupersetOf({"Plain", "Envelope", "Menus"}));
    EXPECT_EQ(std::ranges::count(media, ""), 0) << "nobody named the other places";
    EXPECT_THAT(optionsOf(usual.capabilities, "psk:PageInputBin", true),
                ElementsAre("Automatically Select", "Manual Feed", "Tray 1", "Tray 2", "Tray 3"))
        << "the printer has no more trays";
    EXPECT_THAT(optionsOf(usual.capabilities, "own:AccessoryOutputBins", true), testing::IsEmpty())
        << "no document chooses how the printer is fitted";

    constexpr DWORD kEnvelope = 265;  // there is none of that size
    devmode.dmMediaType = kEnvelope;
    // The type counts only when its bit in dmFields is set. As no paper of this type fits the
    // size, the ticket leaves the type out and keeps A4.
    devmode.dmFields |= DM_MEDIATYPE;
    const auto impossible = documents();
    EXPECT_THAT(optionsOf(impossible.ticket, "psk:PageMediaType", false), testing::IsEmpty());
    EXPECT_THAT(optionsOf(impossible.ticket, "psk:PageMediaSize", false), ElementsAre("own:A4"));
}
}  // namespace
