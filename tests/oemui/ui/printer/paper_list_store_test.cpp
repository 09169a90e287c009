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
        printer = {};
        platform::useMachineFolder({});
    }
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
    EXPECT_TRUE(readPaperList(printer.get()).papers.empty());
    put(u"", u"PaperCount", 2);
    put(u"", u"IsUpdated", 1);
    put(u"", u"ListVersion", 7);
    put(u"\\Paper1", u"Id", u"matte");
    put(u"\\Paper1", u"Name", u"not for originals");
    put(u"\\Paper1", u"CutterSupport", 1);
    put(u"\\Paper2", u"OriginalPaperId", u"matte");
    put(u"\\Paper2", u"Name", std::u16string(258, u'n'));
    put(u"\\Paper2", u"Category", std::u16string(300, u'c'));
    put(u"\\Paper2", u"ProfileCount", 2);
    put(u"\\Paper2", u"Profile2-Name", u"Best");
    put(u"\\Paper2", u"Profile2-ExtraPasses", 3);

    const PaperListStore list = readPaperList(printer.get());
    EXPECT_EQ(list.version, 7u);
    EXPECT_TRUE(list.isUpdated);
    ASSERT_EQ(list.papers.size(), 2u);
    EXPECT_EQ(list.papers[0].id, u"matte");
    EXPECT_EQ(list.papers[0].name, u"");
    EXPECT_EQ(list.papers[0].cutterSupport, 1u);
    EXPECT_EQ(list.papers[1].name.size(), 255u);
    EXPECT_EQ(list.papers[1].category, u"");
    ASSERT_EQ(list.papers[1].profiles.size(), 2u);
    EXPECT_EQ(list.papers[1].profiles[0].name, u"");
    EXPECT_EQ(list.papers[1].profiles[1].name, u"Best");
    EXPECT_EQ(list.papers[1].profiles[1].extraPasses, 3u);
}

TEST_F(PaperList, BelievesNoAbsurdCount) {
    put(u"", u"PaperCount", 0xFFFFFFFF);
    put(u"\\Paper1", u"ProfileCount", 0xFFFFFFFF);
    const PaperListStore list = readPaperList(printer.get());
    EXPECT_LE(list.papers.size(), 200u);
    EXPECT_LE(list.papers[0].profiles.size(), 100u);
}
}  // namespace
