/*
 * Checks how a pool of watermarks is read, edited and merged back when several users or programs
 * share one printer. An OpenSheet holds a pool of its own, edits stay there until save(), and
 * stored() opens a fresh sheet to see what has reached the store. Of two sheets adding the same
 * name, the one that saves later gets the numbered name.
 */
#include "rules/watermark_pool.h"

#include <gmock/gmock.h>
#include <thread>

#include "kernel/machine.h"
#include "kernel/text.h"
#include "settings/pool_store.h"
#include "testing/printers.h"
#include "testing/users.h"

using testing::ElementsAre;

namespace {
constexpr WCHAR kPrinter[] = u"Test printer";
constexpr WCHAR kPool[] = u"ZVPresetRoot\\WatermarkPoolData";

/// The preferences as somebody has them open.
struct OpenSheet {
    // The members are built in the order of their declaration before this body runs, so the pool
    // receives a sheet whose core is not set yet. The pool can reach the printer through it only
    // from here on.
    OpenSheet() {
        core.hPrinter = printer.get();
        core.pPrinterName = const_cast<WCHAR*>(kPrinter);
        sheet.core = &core;
    }
    std::size_t add(const std::u16string& name) {
        // Starting from the entry for no watermark fills the remaining fields with usable values.
        Watermark watermark{pool.entries()[WatermarkPool::kNone].watermark};
        copyText(watermark.name, name);
        copyText(watermark.text, name);
        return pool.add(watermark);
    }
    void rename(const std::u16string& from, const std::u16string& to) {
        // value() throws when the name is missing, so a misspelt name ends the test instead of
        // changing another entry.
        const std::size_t place = pool.find(from).value();
        Watermark watermark{pool.entries()[place].watermark};
        copyText(watermark.name, to);
        pool.change(place, watermark);
    }
    std::vector<std::string> names() {
        std::vector<std::string> result;
        for (const auto& entry : pool.entries())
            result.push_back(platform::toUtf8(std::u16string(textIn(entry.watermark.name))));
        return result;
    }

    Printer printer{kPrinter, PRINTER_ACCESS_USE};
    OEMCUIPPARAM core{};
    CZVUiContext sheet;
    WatermarkPool pool{sheet};
};

class Watermarks : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        platform::addPrinter();
        ASSERT_TRUE(createRestrictedUserGuid(kPrinter));
    }
    void TearDown() override { platform::useMachineFolder({}); }
    static std::vector<std::string> stored() { return OpenSheet().names(); }
};

TEST_F(Watermarks, OfTheDriverAreThereOnceForEverybody) {
    EXPECT_THAT(stored(), ElementsAre(" [none]", "Confidential", "Draft", "SAMPLE"));
    OpenSheet again;
    again.pool.addBuiltIns();
    EXPECT_FALSE(again.pool.hasChanged());
}

TEST_F(Watermarks, KeepWhatOthersStoredMeanwhile) {
    OpenSheet one, other;
    one.add(u"Ours");
    one.rename(u"Draft", u"Version 2");
    one.pool.remove(one.pool.find(u"SAMPLE").value());
    other.add(u"Theirs");
    // The name is free in this sheet, as the other one has not saved yet. The clash appears during
    // the second save, which turns it into "Ours #2".
    other.add(u"Ours");
    EXPECT_TRUE(one.pool.save());
    EXPECT_TRUE(other.pool.save());
    // Neither the old name nor what was deleted comes back.
    EXPECT_THAT(stored(), ElementsAre(" [none]", "Confidential", "Version 2", "Ours", "Theirs", "Ours #2"));
}

TEST_F(Watermarks, AreAllKeptWhenProgramsSaveAtOnce) {
    // Opening a sheet first puts the built-in four in place before the threads compete. Four
    // threads with five saves each then add 20, which makes 24; a lost update would lower the sum.
    EXPECT_EQ(stored().size(), 4u);
    std::vector<std::thread> programs;
    for (int program = 0; program < 4; ++program)
        programs.emplace_back([] {
            for (int i = 0; i < 5; ++i) {
                OpenSheet sheet;
                sheet.add(u"Ours");
                EXPECT_TRUE(sheet.pool.save());
            }
        });
    for (std::thread& program : programs) program.join();
    EXPECT_EQ(stored().size(), 24u);
}

TEST_F(Watermarks, OfAUserWithoutRightsStandBesideThePrinters) {
    EXPECT_EQ(stored().size(), 4u);
    platform::testing::signIn(platform::testing::plainUser());
    {
        OpenSheet user;
        EXPECT_FALSE(user.pool.entries()[1].isOwn);
        EXPECT_FALSE(user.pool.hasChanged());
        user.add(u"Mine");
        EXPECT_TRUE(user.pool.save());
    }
    // With writing refused, save() must fail and leave the pool marked as changed, so that the
    // edit is not taken for stored.
    platform::testing::refuseKey(u"HKEY_CURRENT_USER\\Software\\Quorvane", KEY_SET_VALUE);
    {
        OpenSheet user;
        user.add(u"Another");
        EXPECT_FALSE(user.pool.save());
        EXPECT_TRUE(user.pool.hasChanged());
    }
    EXPECT_THAT(stored(), ElementsAre(" [none]", "Confidential", "Draft", "SAMPLE", "Mine"));
    platform::testing::signIn({});
    EXPECT_EQ(stored().size(), 4u);
}

TEST_F(Watermarks, ThatNobodyCanReadAreLeftWhereTheyAre) {
    EXPECT_EQ(stored().size(), 4u);
    const Printer printer(kPrinter, PRINTER_ALL_ACCESS);
    const auto values = [&] { return printerValues(printer.get(), kPool); };
    const BYTE broken[] = {'A', 0, 'B'};
    ASSERT_TRUE(
        writePrinterValue(printer.get(), kPool, u"WatermarkPool:4", REG_BINARY, broken, sizeof broken));
    OpenSheet sheet;
    EXPECT_EQ(sheet.names().size(), 4u);
    sheet.add(u"Ours");
    EXPECT_TRUE(sheet.pool.save());
    // The unreadable value counts among the six: saving neither removed it nor wrote the new
    // watermark over it.
    EXPECT_EQ(values().size(), 6u);
}

TEST_F(Watermarks, NeverExceedTheirNumber) {
    OpenSheet sheet;
    // Four built-in entries leave room for 27 more. The first keeps the plain name and numbering
    // starts at 2, so the last is #27.
    for (int i = 0; !sheet.pool.isFull(); ++i) sheet.add(u"Untitled");
    EXPECT_EQ(sheet.names().size(), 31u);
    EXPECT_EQ(sheet.names().back(), "Untitled #27");
}
}  // namespace
