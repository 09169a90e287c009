// Tickets, as their managers convert them: through what the library exports.
#include <fstream>
#include <regex>

#include "device/answer_cache.h"
#include "device/name_lists.h"
#include "devmode_view.h"
#include "drivercore/job_settings.h"
#include "drivercore/printer.h"
#include "exchange/convert_session.h"
#include "exchange/settings_source.h"
#include "exchange/unattended_sheets.h"
#include "exchange_test.h"
#include "kernel/paths.h"
#include "kernel/text.h"
#include "printer/device_lists.h"
#include "settings/user_forms.h"
#include "settings/user_store.h"
#include "testing/system.h"
#include "testing/users.h"
#include "text.h"

using namespace exchange_tests;

namespace {
constexpr WCHAR kManager[] = u"C:\\WINDOWS\\system32\\spool\\drivers\\w32x86\\3\\drumlet.DLL";
constexpr WCHAR kTicket[] = u"C:\\ticket.xml";
constexpr DWORD kDocument = 2, kBothParts = 3;

struct Tickets : ExchangeTest {
    void SetUp() override {
        ExchangeTest::SetUp();
        platform::useClock(platform::ClockMode::Instant);  // nobody waits for the device
        plugin = Library(LoadLibraryW(u"brenzat.dll"));
    }
    template <class... Arguments>
    int call(const char* name, Arguments... arguments) {
        return reinterpret_cast<int (*)(Arguments...)>(GetProcAddress(plugin.get(), name))(arguments...);
    }
    void begin(const SamplePrinter& sample) {
        ASSERT_EQ(call("InitializeConvertAPI", sample.name, kManager, &session), 0);
        printer = Printer(sample.name, PRINTER_ALL_ACCESS);
    }
    void end() { EXPECT_EQ(call("KillConvertAPI", session), 0); }

    static std::string ticketText() {
        std::ifstream file(platform::hostPath(kTicket));
        return {std::istreambuf_iterator<char>(file), {}};
    }

    Library plugin;
    GUID session{};
};

/// For each feature that a person can choose the option so many places on, or the next that goes with the
/// others.
DevmodeBuffer unusualSettings(HANDLE printer, const WCHAR* name, int places) {
    using namespace platform::drivercore;
    DevmodeBuffer devmode = confirmDocumentSheet(printer, name, nullptr);
    const platform::drivercore::Printer opened = printerOf(printer);
    Settings settings = printerSettings(opened);
    readDevmode(*devmode.get(), settings);
    const auto& features = opened.description->features;
    for (int i = 0; i < static_cast<int>(features.size()); ++i) {
        const auto& feature = features[static_cast<std::size_t>(i)];
        const int count = static_cast<int>(feature.options.size()), before = settings.choices.chosen(i);
        if (feature.printerWide || feature.hidden) continue;
        for (int step = 0; step < count; ++step) {
            const int option = (before + places + step) % count;
            if (settings.choices.conflicts(i, option)) continue;
            settings.choices.choose(i, option);
            break;
        }
    }
    updateDevmode(settings, *devmode.get());
    return confirmDocumentSheet(printer, name, devmode.get());
}

std::string withoutQualityGroup(const std::string& ticket) {
    return std::regex_replace(ticket, std::regex("PQGroup_[0-9]+"), "");
}

/// The settings that a ticket says weren't applied.
std::string refusedIn(const std::string& ticket) {
    std::string refused;
    const std::regex setting("<setting feature=\"([^\"]*)\" option=\"([^\"]*)\" applied=\"false\"");
    for (std::sregex_iterator each(ticket.begin(), ticket.end(), setting), end; each != end; ++each)
        refused += each->str(1) + "=" + each->str(2) + " ";
    return refused;
}

TEST_F(Tickets, BringEveryOptionToFreshSettings) {
    for (const auto& [description, name] : platform::testing::samplePrinters()) {
        const SamplePrinter sample = {description.c_str(), name.c_str()};
        begin(sample);
        for (const std::u16string& feature : lockedFeatures(printer.get(), kPrintingSection))
            storeLock(printer.get(), kPrintingSection, feature, false);
        for (const int places : {1, 2}) {
            SCOPED_TRACE(testing::Message() << sample.description << ' ' << places);
            DevmodeBuffer source = unusualSettings(printer.get(), sample.name, places);
            ASSERT_TRUE(source.get());
            ASSERT_EQ(call("ConvertDevModeEx", kTicket, source.get(), session, kBothParts), 0);
            const std::string ticket = ticketText();

            DevmodeBuffer target = confirmDocumentSheet(printer.get(), sample.name, nullptr);
            constexpr DWORD kAnnotated = 2;
            ASSERT_EQ(call("ReadTicket", kAnnotated, kTicket, session), 0);
            ASSERT_EQ(call("ConvertTicketEx", target.get(), session, kBothParts), 0);
            // It may contradict the quality, whose word counts.
            EXPECT_THAT(refusedIn(ticketText()),
                        testing::AnyOf("", testing::MatchesRegex("PrintQualityGroup=PQGroup_[0-9] ")));
            auto wanted = platform::drivercore::jobSettings(sample.name, source.get())->options;
            // Tickets name one mirror, and the driver's own comes before the core's.
            if (wanted.contains("ZVMirrorPrint")) wanted.erase("MirrorPrint");
            wanted.erase("PrintQualityGroup");
            wanted.erase("DeviceResolution");  // follows from the detail
            // The slider of wide printers shows the quality, which the source chose without it.
            if (name.find(u"Breadth") != name.npos) wanted["StandardPrintQuality"] = wanted["PrintQuality"];
            const auto got = platform::drivercore::jobSettings(sample.name, target.get())->options;
            for (const auto& [feature, option] : wanted) EXPECT_EQ(got.at(feature), option) << feature;
            ASSERT_EQ(call("ConvertDevModeEx", kTicket, target.get(), session, kBothParts), 0);
            EXPECT_EQ(withoutQualityGroup(ticketText()), withoutQualityGroup(ticket));
        }
        end();
    }
}

std::map<std::string, std::string> optionsOf(const SamplePrinter& sample, DevmodeBuffer& settings) {
    return platform::drivercore::jobSettings(sample.name, settings.get())->options;
}

TEST_F(Tickets, GoFromOnePrinterToAnother) {
    std::ofstream(platform::hostPath(kTicket)) << R"(<configuration><current>
        <printing>
          <feature><name>PaperSize</name><value>A6_CARD</value></feature>
          <feature><name>Duplex</name><value>TRUE</value><feature><name>DuplexEdge</name><value>ShortEdge</value></feature></feature>
          <feature><name>NUpChoice</name><value>TwoUp</value></feature>
          <feature><name>PrintQuality</name><value>Best</value></feature>
          <feature><name>PrintColorAsGray</name><value>True</value></feature>
          <feature><name>Folding</name><value>ZFold</value></feature>
        </printing>
        <physical><feature><name>ManualDuplex</name><value>Disabled</value></feature>
          <feature><name>DuplexUnit</name><value>NOTINSTALLED</value></feature></physical>
        </current></configuration>)";
    begin(kPhoto);
    DevmodeBuffer settings = confirmDocumentSheet(printer.get(), kPhoto.name, nullptr);
    constexpr DWORD kAnnotated = 2;
    ASSERT_EQ(call("ReadTicket", kAnnotated, kTicket, session), 0);
    constexpr DWORD kPartsOfTicket = 4;
    ASSERT_EQ(call("ConvertTicketEx", settings.get(), session, kPartsOfTicket), 0);
    auto options = optionsOf(kPhoto, settings);
    EXPECT_EQ(options["PaperSize"], "A6");
    EXPECT_EQ(options["Duplex"], "Horizontal");
    EXPECT_EQ(options["PagesPerSheet"], "2");
    EXPECT_EQ(options["PrintQuality"], "Best");
    EXPECT_EQ(options["ColorMode"], "Mono");
    EXPECT_EQ(options["ManualDuplex"], "False");
    EXPECT_EQ(options["DuplexUnit"], "INSTALLED") << "the device's own answers count more";
    const auto ticket = ticketText();
    EXPECT_THAT(ticket,
                testing::HasSubstr(R"(<setting feature="PaperSize" option="A6_CARD" applied="true")"));
    EXPECT_THAT(ticket, testing::HasSubstr(R"(<setting feature="Folding" option="ZFold" applied="false")"));
    EXPECT_THAT(ticket,
                testing::HasSubstr(R"(<setting feature="PrintQuality" option="Best" applied="true")"));

    AnswerCache(printer.get()).remove(u"DevSetUpdate");
    ASSERT_EQ(call("ConvertTicketEx", settings.get(), session, kPartsOfTicket), 0);
    EXPECT_EQ(optionsOf(kPhoto, settings)["DuplexUnit"], "NOTINSTALLED");
    end();
    EXPECT_TRUE(SessionKey::forSession(session).texts().empty());
    EXPECT_TRUE(SessionKey::forProcess().texts().empty());
}

TEST_F(Tickets, TellAQualityByItsWord) {
    // The same group of qualities stands for other ones there.
    begin(kInk);
    std::ofstream(platform::hostPath(kTicket)) << R"(<configuration><current><printing>
        <feature><name>PrintQuality</name><value>Best</value></feature></printing></current></configuration>)";
    const auto convert = [&](const SamplePrinter& sample) {
        begin(sample);
        DevmodeBuffer settings = confirmDocumentSheet(printer.get(), sample.name, nullptr);
        EXPECT_EQ(call("ReadTicket", DWORD{1}, kTicket, session), 0);
        EXPECT_EQ(call("ConvertTicketEx", settings.get(), session, kDocument), 0);
        EXPECT_EQ(call("ConvertDevModeEx", kTicket, settings.get(), session, kDocument), 0);
        end();
        return optionsOf(sample, settings)["PrintQualityGroup"];
    };
    EXPECT_EQ(convert(kInk), "PQGroup_1");
    EXPECT_EQ(convert(kWide), "PQGroup_3");
    EXPECT_EQ(convert(kOffice), "PQGroup_3");
    EXPECT_EQ(convert(kInk), "PQGroup_1");
}

TEST_F(Tickets, TellTheNameOfASizeThatSomebodyMade) {
    begin(kPhoto);
    ASSERT_TRUE(saveUserForm(printer.get(), u"Card", {120000, 180000}, false));
    DevmodeBuffer settings = confirmDocumentSheet(printer.get(), kPhoto.name, nullptr);
    const SHORT usual = settings.get()->dmPaperWidth;
    copyText(settings.get()->dmFormName, u"Card");
    settings = confirmDocumentSheet(printer.get(), kPhoto.name, settings.get());
    const auto convert = [&] {
        EXPECT_EQ(call("ConvertDevModeEx", kTicket, settings.get(), session, kDocument), 0);
        settings = confirmDocumentSheet(printer.get(), kPhoto.name, nullptr);
        settings.get()->dmCollate = DMCOLLATE_TRUE;
        constexpr DWORD kAnnotated = 2;
        EXPECT_EQ(call("ReadTicket", kAnnotated, kTicket, session), 0);
        EXPECT_EQ(call("ConvertTicketEx", settings.get(), session, kDocument), 0);
        return settings.get()->dmPaperWidth;
    };
    settings.get()->dmCollate = DMCOLLATE_FALSE;
    EXPECT_EQ(convert(), 1200);
    EXPECT_EQ(settings.get()->dmCollate, DMCOLLATE_FALSE);

    // The driver's word for any other size tells no measures.
    settings.get()->dmPaperSize = DMPAPER_USER;
    settings.get()->dmPaperWidth = 1230;
    settings = confirmDocumentSheet(printer.get(), kPhoto.name, settings.get());
    EXPECT_EQ(settings.get()->dmPaperWidth, 1230);
    EXPECT_EQ(convert(), usual);
    EXPECT_THAT(ticketText(),
                testing::HasSubstr(R"(<setting feature="PaperSize" option="CUSTOMSIZE" applied="false")"));
    end();
}

/// As people do at the printer, or in the colour utility for one large printer and for all others.
void nameTypes(const SamplePrinter& sample, const std::vector<std::u16string>& types) {
    const Printer printer(sample.name, PRINTER_ALL_ACCESS);
    if (std::u16string_view(sample.name).find(u"Officeline") != std::u16string_view::npos)
        return void(AnswerCache(printer.get()).put(kUserMedia, types));
    constexpr std::u16string_view kOfPrinter = u"PrinterDriverData\\PaperList",
                                  kOfUser = u"Software\\Quorvane\\AddNewPaper\\MediaList";
    for (int i = 1; i <= 3; ++i) {
        const std::u16string own = std::u16string(kOfUser) + formatText(u"\\Paper%d", {i}),
                             printers = std::u16string(kOfPrinter) + formatText(u"\\Paper%d", {i});
        RegDeleteKeyW(HKEY_CURRENT_USER, own.c_str());
        if (i > static_cast<int>(types.size())) continue;
        const std::u16string& name = types[static_cast<std::size_t>(i) - 1];
        writePrinterText(printer.get(), printers.c_str(), u"Name", name);
        writePrinterText(printer.get(), printers.c_str(), u"OriginalPaperId", u"4020");
        writeRegistryValueFlushed(HKEY_CURRENT_USER, own.c_str(), u"Name", REG_SZ, name.c_str(),
                                  static_cast<DWORD>((name.size() + 1) * sizeof(WCHAR)));
    }
    writePrinterNumber(printer.get(), kOfPrinter.data(), u"PaperCount", static_cast<DWORD>(types.size()));
}

/// The driver's options for them take the names in their order, and move on when an earlier one is deleted.
TEST_F(Tickets, AndProgramsKeepToATypeThatSomebodyNamed) {
    for (const SamplePrinter& sample : {kOffice, kOfficePostScript, kPhoto, kWide, kWidePostScript}) {
        SCOPED_TRACE(sample.description);
        begin(sample);
        nameTypes(sample, {u"Menus", u"Silk", u"Linen"});
        const auto chosen = [&](DevmodeBuffer& settings) {
            PaperListCache lists;
            lists.readMedia(sample.name, kAnyPort, settings.get());
            const auto place = std::ranges::find(lists.mediaTypes, settings.get()->dmMediaType);
            return place == lists.mediaTypes.end()
                       ? "none"
                       : platform::toUtf8(
                             lists.mediaNames.at(static_cast<std::size_t>(place - lists.mediaTypes.begin())));
        };
        const auto merge = [&](DEVMODEW* settings) {
            std::u16string text = sample.name;
            const auto ask = [&](DEVMODEW* out, DWORD mode) {
                return DocumentPropertiesW(nullptr, printer.get(), text.data(), out, settings, mode);
            };
            DevmodeBuffer result(static_cast<std::size_t>(ask(nullptr, 0)));
            EXPECT_EQ(ask(result.get(), (settings ? DM_IN_BUFFER : 0) | DM_OUT_BUFFER), IDOK);
            return result;
        };

        PaperListCache lists;
        lists.readMedia(sample.name, kAnyPort, nullptr);
        const auto silk = std::ranges::find(lists.mediaNames, u"Silk") - lists.mediaNames.begin();
        DevmodeBuffer program = merge(nullptr);
        const std::string usual = chosen(program);
        program.get()->dmMediaType = lists.mediaTypes.at(static_cast<std::size_t>(silk));
        program = merge(program.get());
        EXPECT_EQ(chosen(program), "Silk");
        ASSERT_EQ(call("ConvertDevModeEx", kTicket, program.get(), session, kDocument), 0);

        const auto expectLater = [&](std::vector<std::u16string> types, const std::string& wanted) {
            nameTypes(sample, types);
            DevmodeBuffer later = merge(program.get());
            EXPECT_EQ(chosen(later), wanted);
            DevmodeBuffer settings = confirmDocumentSheet(printer.get(), sample.name, nullptr);
            constexpr DWORD kAnnotated = 2;
            EXPECT_EQ(call("ReadTicket", kAnnotated, kTicket, session), 0);
            EXPECT_EQ(call("ConvertTicketEx", settings.get(), session, kDocument), 0);
            EXPECT_EQ(chosen(settings), wanted) << "by the ticket";
            EXPECT_EQ(refusedIn(ticketText()).find("MediaType=") == std::string::npos, wanted == "Silk");
        };
        expectLater({u"Silk", u"Linen"}, "Silk");
        expectLater({u"Linen"}, usual);
        end();
    }
}

TEST_F(Tickets, BringPagesToASizeThatSomebodyMade) {
    const struct {
        SamplePrinter sample;
        std::u16string paper;  // called like one of the driver's or of tickets
    } cases[] = {{kPhoto, u"B5"},       {kPhoto, u"Custom"},
                 {kOffice, u"b4_jis"},  {kOfficePostScript, u"Form:Card"},
                 {kInk, u"CUSTOMSIZE"}, {kWide, u"B1"}};
    for (const auto& test : cases) {
        const SamplePrinter& sample = test.sample;
        const std::u16string& paper = test.paper;
        SCOPED_TRACE(testing::Message() << sample.description << ' ' << narrow(paper).value_or(""));
        begin(sample);
        ASSERT_TRUE(saveUserForm(printer.get(), paper, {120000, 180000}, false));
        ASSERT_TRUE(saveUserForm(printer.get(), u"Ticket", {125000, 190000}, false));
        const auto confirm = [&](DevmodeBuffer& settings) {
            settings = confirmDocumentSheet(printer.get(), sample.name, settings.get());
        };
        DevmodeBuffer settings = confirmDocumentSheet(printer.get(), sample.name, nullptr);
        copyText(settings.get()->dmFormName, paper);
        confirm(settings);
        const auto forms = spoolerForms(printer.get());
        const int number =
            static_cast<int>(std::ranges::find(forms, u"Ticket", &SpoolerForm::name) - forms.begin() + 1);
        settingsBlockOf(settings.get())->fitToPaper = 1;
        settingsBlockOf(settings.get())->fitPaperSize = number;
        confirm(settings);
        ASSERT_EQ(call("ConvertDevModeEx", kTicket, settings.get(), session, kDocument), 0);
        const auto read = [&] {
            settings = confirmDocumentSheet(printer.get(), sample.name, nullptr);
            constexpr DWORD kAnnotated = 2;
            EXPECT_EQ(call("ReadTicket", kAnnotated, kTicket, session), 0);
            EXPECT_EQ(call("ConvertTicketEx", settings.get(), session, kDocument), 0);
            EXPECT_EQ(textIn(settings.get()->dmFormName), paper);
            return *settingsBlockOf(settings.get());
        };
        EXPECT_EQ(read().fitToPaper, 1);
        EXPECT_EQ(read().fitPaperSize, number);
        EXPECT_EQ(refusedIn(ticketText()), "");

        // Elsewhere nobody may know the size.
        ASSERT_TRUE(deleteUserForm(printer.get(), u"Ticket"));
        EXPECT_EQ(read().fitToPaper, 0);
        ASSERT_TRUE(deleteUserForm(printer.get(), paper));
        end();
    }
}

/// Also when it is called like one of the driver's.
TEST_F(Tickets, TellSuchATypeOfTheFirstPageAsWell) {
    constexpr int kFirstPlace = 266, kSecondPlace = 267, kThirdPlace = 268;
    begin(kOffice);
    nameTypes(kOffice, {u"Menus", u"Glossy", u"Linen"});
    DevmodeBuffer settings = confirmDocumentSheet(printer.get(), kOffice.name, nullptr);
    settingsBlockOf(settings.get())->useDifferentPaper = 1;
    settingsBlockOf(settings.get())->firstPage.media = kSecondPlace;
    settings.get()->dmMediaType = kThirdPlace;
    settings = confirmDocumentSheet(printer.get(), kOffice.name, settings.get());
    const auto media = [&] {
        const PrivateDevmode& block = *settingsBlockOf(settings.get());
        return std::pair(block.firstPage.media, block.otherPages.media);
    };
    ASSERT_EQ(media(), std::pair(kSecondPlace, kThirdPlace));
    ASSERT_EQ(call("ConvertDevModeEx", kTicket, settings.get(), session, kDocument), 0);
    nameTypes(kOffice, {u"Glossy", u"Linen"});
    settings = confirmDocumentSheet(printer.get(), kOffice.name, nullptr);
    EXPECT_EQ(call("ReadTicket", DWORD{1}, kTicket, session), 0);
    EXPECT_EQ(call("ConvertTicketEx", settings.get(), session, kDocument), 0);
    EXPECT_EQ(media(), std::pair(kFirstPlace, kSecondPlace));
    end();

    // Another printer has no such type of its own, and needs no mark.
    begin(kPhoto);
    nameTypes(kPhoto, {u"Menus", u"Glossy"});
    std::ofstream(platform::hostPath(kTicket)) << R"(<configuration><current><printing>
        <feature><name>MediaType</name><value>Media:Glossy</value></feature></printing></current></configuration>)";
    settings = confirmDocumentSheet(printer.get(), kPhoto.name, nullptr);
    constexpr DWORD kAnnotated = 2;
    EXPECT_EQ(call("ReadTicket", kAnnotated, kTicket, session), 0);
    EXPECT_EQ(call("ConvertTicketEx", settings.get(), session, kDocument), 0);
    EXPECT_EQ(refusedIn(ticketText()), "");
    end();
}

TEST_F(Tickets, LeaveAloneWhatAnAdministratorLocked) {
    std::ofstream(platform::hostPath(kTicket)) << R"(<configuration><current><printing>
        <feature><name>PrintQuality</name><value>Best</value></feature>
        <feature><name>Thriftmode</name><value>FALSE</value></feature>
        <feature><name>Folding</name><value>HalfFold</value></feature>
        <feature><name>OutputBin</name><value>Mailbox1</value></feature>
        </printing></current></configuration>)";
    begin(kOfficePostScript);
    DevmodeBuffer settings = confirmDocumentSheet(printer.get(), kOfficePostScript.name, nullptr);
    constexpr DWORD kAnnotated = 2;
    ASSERT_EQ(call("ReadTicket", kAnnotated, kTicket, session), 0);
    ASSERT_EQ(call("ConvertTicketEx", settings.get(), session, kBothParts), 0);
    end();
    auto options = optionsOf(kOfficePostScript, settings);
    EXPECT_EQ(options["JCLThriftmode"], "ON");
    EXPECT_EQ(options["PrintQualityGroup"], "PQGroup_2") << "the best saves no toner";
    EXPECT_EQ(options["Folding"], "HalfFold");
    for (const auto& [setting, isApplied] : {std::pair{R"("PrintQuality" option="Best")", false},
                                             {R"("Thriftmode" option="FALSE")", false},
                                             {R"("OutputBin" option="Mailbox1")", false},
                                             {R"("Folding" option="HalfFold")", true}})
        EXPECT_THAT(ticketText(),
                    testing::HasSubstr(std::string("<setting feature=") + setting +
                                       (isApplied ? R"( applied="true")" : R"( applied="false")")));
}

TEST_F(Tickets, ThatCantBeConvertedLeaveNothingBehind) {
    constexpr GUID kNobody{};
    DevmodeBuffer settings = confirmDocumentSheet(nullptr, kOffice.name, nullptr);
    EXPECT_EQ(call("InitializeConvertAPI", u"No such printer", kManager, &session), 22);
    EXPECT_EQ(call("InitializeConvertAPI", kOffice.name, u"missing.dll", &session), 22);
    EXPECT_EQ(call("ReadTicket", DWORD{1}, kTicket, session), 17);
    begin(kOffice);
    EXPECT_EQ(call("ReadTicket", DWORD{1}, kTicket, kNobody), 9);
    EXPECT_EQ(call("ReadTicket", DWORD{1}, kTicket, session), 17) << "there is no such file";
    EXPECT_EQ(call("ConvertTicketEx", static_cast<DEVMODEW*>(nullptr), kNobody, kBothParts), 10);
    EXPECT_EQ(call("ConvertTicketEx", settings.get(), kNobody, kBothParts), 9);
    EXPECT_EQ(call("ConvertDevModeEx", u"C:\\missing\\ticket.xml", settings.get(), session, kBothParts), 14);
    EXPECT_EQ(call("KillConvertAPI", kNobody), 9);

    // An older program has less room than the driver needs by now.
    std::ofstream(platform::hostPath(kTicket))
        << "<configuration><current><printing><feature><name>Copies</name>"
           "<value>3</value></feature></printing></current></configuration>";
    ASSERT_EQ(call("ReadTicket", DWORD{1}, kTicket, session), 0);
    settings.get()->dmDriverExtra -= 4;
    EXPECT_EQ(call("ConvertTicketEx", settings.get(), session, kBothParts), 14);
    settings.get()->dmDriverExtra = 0;
    EXPECT_EQ(call("ConvertTicketEx", settings.get(), session, kBothParts), 12);
    DEVMODEW empty{};
    EXPECT_EQ(call("ConvertTicketEx", &empty, session, kBothParts), 12);
    EXPECT_EQ(settings.get()->dmCopies, 1);
    end();
    for (const WCHAR* const name : {u"AlwaysExport", u"ExportTicketLocation", u"KFGExportActive"})
        EXPECT_FALSE(readPrinterValue(printer.get(), nullptr, name));
    EXPECT_TRUE(SessionKey::forSession(session).texts().empty());
    EXPECT_TRUE(SessionKey::forProcess().texts().empty());
}

TEST_F(Tickets, OfAKilledProgramGetNoSettingsOfOthers) {
    printer = Printer(kOffice.name, PRINTER_ALL_ACCESS);
    const auto request = [&] {
        constexpr std::string_view kPath = "C:\\ticket.xml";
        writePrinterNumber(printer.get(), nullptr, u"AlwaysExport", 1);
        writePrinterValue(printer.get(), nullptr, u"ExportTicketLocation", REG_SZ, kPath.data(),
                          kPath.size());
    };
    request();
    EXPECT_TRUE(confirmDocumentSheet(printer.get(), kOffice.name, nullptr).get());
    EXPECT_FALSE(std::filesystem::exists(platform::hostPath(kTicket)));
    EXPECT_FALSE(readPrinterValue(printer.get(), nullptr, u"AlwaysExport"));

    // Who may only print can't take the request away.
    request();
    platform::testing::signIn(platform::testing::plainUser());
    printer = Printer(kOffice.name, PRINTER_ACCESS_USE);
    EXPECT_TRUE(confirmDocumentSheet(printer.get(), kOffice.name, nullptr).get());
    EXPECT_FALSE(std::filesystem::exists(platform::hostPath(kTicket)));
    EXPECT_TRUE(readPrinterValue(printer.get(), nullptr, u"AlwaysExport"));
}

TEST_F(Tickets, AreConvertedInOneCallAsWell) {
    DevmodeBuffer settings = confirmDocumentSheet(nullptr, kWide.name, nullptr);
    settings.get()->dmOrientation = DMORIENT_LANDSCAPE;
    const auto convert = [&](const char* name) {
        const auto function =
            reinterpret_cast<void (*)(const WCHAR*, const WCHAR*, DEVMODEW*, const WCHAR*, DWORD)>(
                GetProcAddress(plugin.get(), name));
        function(kWide.name, kTicket, settings.get(), kManager, 1);
    };
    convert("ConvertDevmode");
    settings.get()->dmOrientation = DMORIENT_PORTRAIT;
    convert("ConvertTicket");
    EXPECT_EQ(settings.get()->dmOrientation, DMORIENT_LANDSCAPE);
    EXPECT_TRUE(SessionKey::forProcess().texts().empty());
}

TEST_F(Tickets, HaveAVersionThatAPrinterMayChange) {
    DWORD version = 0;
    EXPECT_EQ(call("GetConvertAPIVersion", &version), 0);
    EXPECT_EQ(version, 4u);
    printer = Printer(kOffice.name, PRINTER_ALL_ACCESS);
    const auto ask = [&] { return call("GetConvertAPIVersionEx", &version, kOffice.name); };
    EXPECT_EQ(ask(), 0);
    EXPECT_EQ(version, 4u);
    constexpr WCHAR kOverride[] = u"ZVConvertAPIVersionOverride";
    writePrinterText(printer.get(), nullptr, kOverride, u"5");
    EXPECT_EQ(ask(), 0);
    EXPECT_EQ(version, 5u);
    writePrinterValue(printer.get(), nullptr, kOverride, REG_SZ, u"", 0);
    EXPECT_EQ(ask(), 18);
}

}  // namespace
