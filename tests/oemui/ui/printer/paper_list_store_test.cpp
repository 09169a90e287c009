/*
 * Checks how the list of papers kept in a printer's registry data is turned into entries with
 * profiles. The tests write single values below the PaperList key, then read the whole list back
 * through the same printer handle. Missing or overlong texts must leave usable entries, and counts
 * that cannot be true must be cut down.
 */
#include "printer/paper_list_store.h"

#include <gtest/gtest.h>

#include "kernel/machine.h"
#include "owned.h"
#include "printer_data.h"
#include "testing/printers.h"

namespace {
class PaperList : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        platform::addPrinter();
        printer = Printer(u"Test printer", PRINTER_ALL_ACCESS);
    }
    void TearDown() override {
        // The handle goes first, before the machine folder is reset beneath it.
        printer = {};
        platform::useMachineFolder({});
    }
    // The text in below is appended to kKey, so an empty one writes to the list itself. A failed
    // ASSERT here ends only this helper, and the test goes on.
    void put(const std::u16string& below, const WCHAR* name, DWORD number) {
        ASSERT_TRUE(writePrinterNumber(printer.get(), (kKey + below).c_str(), name, number));
    }
    void put(const std::u16string& below, const WCHAR* name, std::u16string_view text) {
        ASSERT_TRUE(writePrinterText(printer.get(), (kKey + below).c_str(), name, text));
    }
    const std::u16string kKey = u"PrinterDriverData\\PaperList";
    Printer printer;
};

TEST_F(PaperList, HoldsThePapersThatTheUtilityListed) {
    EXPECT_TRUE(readPaperList(printer.get()).empty());
    put(u"", u"PaperCount", 2);
    put(u"\\Paper1", u"Id", u"matte");
    // Paper1 has no OriginalPaperId, so its Name is passed over and stays empty in the entry.
    put(u"\\Paper1", u"Name", u"not for originals");
    put(u"\\Paper1", u"CutterSupport", 1);
    put(u"\\Paper2", u"OriginalPaperId", u"matte");
    // Overlong texts fare differently: a name of 258 characters is cut to 255, an id of 300 is
    // dropped altogether.
    put(u"\\Paper2", u"Name", std::u16string(258, u'n'));
    put(u"\\Paper2", u"Id", std::u16string(300, u'i'));
    put(u"\\Paper2", u"ProfileCount", 2);
    // Values are numbered from 1, the vector from 0, so Profile2 arrives at index 1. Profile1 has
    // no values, yet still takes its place with an empty name.
    put(u"\\Paper2", u"Profile2-Name", u"Best");
    put(u"\\Paper2", u"Profile2-ExtraPasses", 3);

    const std::vector<PaperListEntry> papers = readPaperList(printer.get());
    ASSERT_EQ(papers.size(), 2u);
    EXPECT_EQ(papers[0].id, u"matte");
    EXPECT_EQ(papers[0].name, u"");
    EXPECT_EQ(papers[0].cutterSupport, 1u);
    EXPECT_EQ(papers[1].name.size(), 255u);
    EXPECT_EQ(papers[1].id, u"");
    ASSERT_EQ(papers[1].profiles.size(), 2u);
    EXPECT_EQ(papers[1].profiles[0].name, u"");
    EXPECT_EQ(papers[1].profiles[1].name, u"Best");
    EXPECT_EQ(papers[1].profiles[1].extraPasses, 3u);
}

TEST_F(PaperList, BelievesNoAbsurdCount) {
    // The largest DWORD: a loop that trusted it would run over four billion times, and adding one
    // to it would give 0.
    put(u"", u"PaperCount", 0xFFFFFFFF);
    put(u"\\Paper1", u"ProfileCount", 0xFFFFFFFF);
    const std::vector<PaperListEntry> papers = readPaperList(printer.get());
    EXPECT_LE(papers.size(), 200u);
    EXPECT_LE(papers[0].profiles.size(), 100u);
}
}  // namespace
