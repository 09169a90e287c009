// The binding to the library of configurations, against the one of the sample printers' disk.
#include <atomic>
#include <fstream>
#include <thread>

#include "exchange/kfg_library.h"
#include "exchange_test.h"
#include "kernel/paths.h"
#include "kernel/text.h"
#include "testing/system.h"

using namespace exchange_tests;
using testing::ElementsAre;

namespace {
// Tests the binding to the library that reads configurations: loading it, opening documents and
// asking for their features. Documents come from small files written by the tests or from a
// printer. A context has to be chosen before features are read or set. The library has one
// document open at a time, so the lifetime of a KfgDocument decides when the next can open.
constexpr WCHAR kLibrary[] = u"C:\\WINDOWS\\system32\\spool\\drivers\\w32x86\\3\\drumlet.DLL";

// Replaces the whole content, and has closed the file by the time it returns, so the library can
// open it at once.
std::filesystem::path writeText(const std::u16string& path, std::string_view text) {
    const auto file = platform::hostPath(path);
    std::ofstream(file) << text;
    return file;
}

TEST(ConfigurationLibrary, MustHaveAllItsFunctions) {
    platform::useMachineFolder({});
    const auto nothing = [] { return 0; };
    // One function of several isn't enough. The count of references below shows that the module is
    // released on this failing path too.
    platform::addModule(u"half.dll", {{"KFGGet", reinterpret_cast<void*>(+nothing)}});
    EXPECT_FALSE(KfgLibrary::load(u"half.dll", KfgLibrary::Functions::Exchange));
    EXPECT_FALSE(KfgLibrary::load(u"missing.dll", KfgLibrary::Functions::Exchange));
    EXPECT_EQ(platform::moduleUse(u"half.dll").references, 0);
    platform::useMachineFolder({});
}

struct Configurations : ExchangeTest {
    void SetUp() override {
        ExchangeTest::SetUp();
        // If this fails, the assertion below keeps the test's body from running, so tests may use
        // the library without checking it.
        library = KfgLibrary::load(kLibrary, KfgLibrary::Functions::All);
        ASSERT_TRUE(library);
    }
    void TearDown() override {
        // The library was loaded from the machine's disk, so it goes before the base class takes
        // the machine away.
        library.reset();
        ExchangeTest::TearDown();
    }
    std::unique_ptr<KfgLibrary> library;
};

TEST_F(Configurations, AreWalkedAsDeepAsTheyGo) {
    writeText(u"C:\\ticket.xml", R"(<configuration><current>
        <printing>
          <feature><name>Duplex</name><value>TRUE</value>
            <feature Lock="true"><name>DuplexEdge</name><value>LongEdge</value>
              <feature><name>Deeper</name><feature><name>Deepest</name><value>x &amp; y</value></feature></feature>
            </feature>
          </feature>
          <feature><name>Empty</name></feature>
          <feature><name>MediaType</name><value>BOND</value></feature>
        </printing></current></configuration>)");
    std::vector<std::string> seen;
    const KfgDocument ticket = KfgDocument::ofFile(*library, u"C:\\ticket.xml");
    ASSERT_TRUE(ticket);
    ASSERT_TRUE((*library)->KFGSetContext(u"Printing"));
    // A feature comes before those inside it, and neighbours come in the file's order. A missing
    // value is written as "-", as for "Deeper=-", and the lock of DuplexEdge doesn't pass to what
    // it contains.
    library->visit(u"Printing", library->features(), [&](const std::u16string& feature) {
        seen.push_back(platform::toUtf8(feature + u'=' + library->value(feature).value_or(u"-") +
                                        (library->isLocked(feature) ? u" locked" : u"")));
    });
    EXPECT_THAT(seen, ElementsAre("Duplex=TRUE", "DuplexEdge=LongEdge locked", "Deeper=-", "Deepest=x & y",
                                  "Empty=-", "MediaType=BOND"));
    EXPECT_FALSE((*library)->KFGSetContext(u"Physical"));
    // The first document is still in scope here, and the same thread gets a refusal instead of
    // waiting for itself.
    EXPECT_FALSE(KfgDocument::ofFile(*library, u"C:\\ticket.xml")) << "one at a time";
}

TEST_F(Configurations, AreReadWholeWithManyFeaturesAndOneWithoutAName) {
    std::string features;
    const std::string longWord(100, 'x');
    // The 399 names come to about 41,000 characters, far beyond a small fixed buffer. The second
    // feature has an empty name, which must be left out without ending the list: the last name
    // still has to be the one with 399.
    for (int i = 0; i < 400; ++i)
        features += "<feature><name>" + (i == 1 ? std::string() : longWord + std::to_string(i)) +
                    "</name><value>x</value></feature>";
    writeText(u"C:\\ticket.xml",
              "<configuration><current><printing>" + features + "</printing></current></configuration>");
    const KfgDocument ticket = KfgDocument::ofFile(*library, u"C:\\ticket.xml");
    ASSERT_TRUE((*library)->KFGSetContext(u"Printing"));
    const auto names = library->features();
    ASSERT_EQ(names.size(), 399u);
    EXPECT_TRUE(names.back().ends_with(u"399"));
}

TEST_F(Configurations, AreOpenInOneThreadAtATime) {
    writeText(u"C:\\ticket.xml", "<configuration><current><printing/></current></configuration>");
    std::atomic<int> opened = 0;
    {
        // The threads are joined at the end of this block, so the count is final when it is
        // compared.
        std::vector<std::jthread> threads;
        for (int i = 0; i < 4; ++i)
            threads.emplace_back([&] {
                for (int round = 0; round < 20; ++round)
                    if (KfgDocument::ofFile(*library, u"C:\\ticket.xml")) ++opened;
            });
    }
    // Four threads with 20 rounds each make 80. An attempt that meets another thread's document
    // has to wait for it, since a refusal would lower the count.
    EXPECT_EQ(opened, 80);
}

TEST_F(Configurations, ThatAreDamagedOrMissingDontOpen) {
    // In turn: nothing at all, an element that isn't closed, a foreign root, and a mark for UTF-16
    // before text in single bytes.
    for (const char* const text : {"", "<configuration>", "<other/>", "\xFF\xFE<configuration/>"}) {
        writeText(u"C:\\ticket.xml", text);
        EXPECT_FALSE(KfgDocument::ofFile(*library, u"C:\\ticket.xml")) << text;
    }
    EXPECT_FALSE(KfgDocument::ofFile(*library, u"C:\\missing.xml"));
    EXPECT_FALSE(KfgDocument::ofPrinter(*library, u"No such printer", false));
    // A failed opening that kept its hold on the library would make this one fail.
    EXPECT_TRUE(KfgDocument::forExport(*library, kOffice.name)) << "nothing was left open";
}

TEST_F(Configurations, TakeOnlyOptionsThatTheyKnow) {
    const KfgDocument configuration = KfgDocument::forExport(*library, kOffice.name);
    ASSERT_TRUE(configuration);
    // The options belong to the physical part, so that context comes first. One bin is refused and
    // the other accepted, which shows that the result depends on the option and not on the feature
    // alone.
    ASSERT_TRUE((*library)->KFGSetContextPRV(u"current/physical/"));
    EXPECT_FALSE((*library)->KFGSetExport(u"AccessoryOutputBins", u"AX101"));
    EXPECT_TRUE((*library)->KFGSetExport(u"AccessoryOutputBins", u"AX102"));
    EXPECT_EQ(library->value(u"AccessoryOutputBins"), u"AX102");
}

}  // namespace
