/*
 * Checks where settings land in the registry, by whom they can be read and replaced, and when
 * deletion or writing must fail. SetUp gives each test an empty machine folder, one printer and
 * that printer's restricted-user identifier. Tests write and read through a UserStore, directly or
 * by way of a PoolStore that keeps numbered records in it. A Session opens the printer and builds
 * the store for whoever is signed in, so a test signs in first and opens a new Session afterwards.
 */
#include "settings/user_store.h"

#include <gmock/gmock.h>

#include <atomic>
#include <set>
#include <thread>

#include "kernel/machine.h"
#include "owned.h"
#include "private_devmode.h"
#include "settings/pool_store.h"
#include "testing/printers.h"
#include "testing/users.h"
#include "text.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {
constexpr WCHAR kPrinter[] = u"Test printer";
constexpr WCHAR kPool[] = u"ZVPresetRoot\\WatermarkPoolData";

class Store : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        platform::addPrinter();
        ASSERT_TRUE(createRestrictedUserGuid(kPrinter));
    }
    void TearDown() override { platform::useMachineFolder({}); }

    static bool write(const UserStore& store, const WCHAR* text) {
        // The size is in bytes and includes the terminator: "mine" has 4 units, so (4 + 1) * 2
        // gives 10.
        return store.write(kPool, u"Entry", REG_SZ, text, static_cast<DWORD>((textAt(text).size() + 1) * 2));
    }
    // A missing value becomes a text of its own, so a failed expectation shows that nothing was
    // found and can't be mistaken for an empty entry.
    static std::u16string read(const UserStore& store) {
        const auto value = store.read(kPool, u"Entry");
        return value ? value->text() : u"(nothing)";
    }
    // The printer is declared before the store because the store is built from its handle.
    // Destruction runs the other way round, so the store goes first.
    struct Session {
        Printer printer{kPrinter, PRINTER_ACCESS_USE};
        UserStore store{printer.get(), kPrinter, nullptr};
    };
};

TEST_F(Store, EachUserKeepsSettingsWhereTheyMayWrite) {
    {
        const Session administrator;
        EXPECT_FALSE(administrator.store.isPerUser());
        ASSERT_TRUE(write(administrator.store, u"for all"));
    }
    platform::testing::signIn(platform::testing::plainUser());
    {
        const Session user;
        EXPECT_TRUE(user.store.isPerUser());
        // The user has written nothing yet, so the read falls back to what the administrator
        // stored for the printer. The user's first write below ends that.
        EXPECT_EQ(read(user.store), u"for all");
        ASSERT_TRUE(write(user.store, u"mine"));
        EXPECT_EQ(read(user.store), u"mine");
        // The user's own key hides the printer's, also for values that it lacks.
        EXPECT_FALSE(user.store.read(kPool, u"Other"));
    }
    platform::testing::signIn({});
    const Session administrator;
    EXPECT_EQ(read(administrator.store), u"for all");
}

TEST_F(Store, ReplacesNumberedRecordsOfWhoeverMayWriteThem) {
    using Records = std::vector<std::vector<BYTE>>;
    const auto bytes = [](const std::vector<PoolValue>& values) {
        std::vector<int> first;
        for (const PoolValue& value : values) first.push_back(value.bytes.at(0));
        return first;
    };
    Records records;
    // Eleven records bring a number of two digits, 10. Sorting by text would put it right after 1,
    // which the ordered comparison below would notice.
    for (BYTE number = 0; number < 11; ++number) records.push_back({number});
    {
        const Session administrator;
        const PoolStore pool(administrator.store, kPool, u"Entry:");
        ASSERT_TRUE(pool.replace(records));
        // This name lacks the colon of the prefix "Entry:", so it is no record of the pool and
        // must outlive the next replace.
        ASSERT_TRUE(write(administrator.store, u"no record"));
        EXPECT_THAT(bytes(pool.printers()), ElementsAre(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10));
        // Two records take the place of eleven. Any leftover of the old ones would show up where
        // the user reads printers() below.
        ASSERT_TRUE(pool.replace(Records{{7}, {8}}));
        EXPECT_EQ(read(administrator.store), u"no record");
    }
    platform::testing::signIn(platform::testing::plainUser());
    const Session user;
    const PoolStore pool(user.store, kPool, u"Entry:");
    EXPECT_THAT(pool.users(), IsEmpty());
    ASSERT_TRUE(pool.replace(Records{{20}, {21}, {22}}));
    EXPECT_THAT(bytes(pool.users()), ElementsAre(20, 21, 22));
    EXPECT_THAT(bytes(pool.printers()), ElementsAre(7, 8));

    // With writing refused, replace must report failure and leave the three earlier records as
    // they were, not a half-changed list.
    platform::testing::refuseKey(u"HKEY_CURRENT_USER\\Software\\Quorvane", KEY_SET_VALUE);
    EXPECT_FALSE(pool.replace(Records{{30}}));
    EXPECT_THAT(bytes(pool.users()), ElementsAre(20, 21, 22));
}

TEST_F(Store, RecordsThatMoveAreStoredAtEveryMoment) {
    constexpr BYTE kRecords = 60;
    const Session administrator;
    const PoolStore pool(administrator.store, kPool, u"Entry:");
    std::vector<std::vector<BYTE>> fewer, more;
    for (BYTE number = 0; number < kRecords; ++number) fewer.push_back({number});
    for (BYTE number = 0; number < 3; ++number) more.push_back({static_cast<BYTE>(200 + number)});
    // The three new records go in front, so the others all move by three places: 0 goes from the
    // first place to the fourth, and back again with the shorter list.
    more.insert(more.end(), fewer.begin(), fewer.end());
    ASSERT_TRUE(pool.replace(fewer));

    std::atomic<bool> isDone = false;
    std::size_t fewest = kRecords;
    std::thread reader([&] {
        while (!isDone) {
            // A set counts a record once even if it is found at both its old and its new place.
            // Values from 200 on are skipped, so a complete reading has 60 members.
            std::set<BYTE> stored;
            for (const PoolValue& value : pool.printers())
                if (value.bytes.at(0) < kRecords) stored.insert(value.bytes.at(0));
            fewest = std::min(fewest, stored.size());
        }
    });
    for (int i = 0; i < 10; ++i) EXPECT_TRUE(pool.replace(more) && pool.replace(fewer));
    isDone = true;
    reader.join();
    // The plain variable may be read here because join has ended the thread that wrote it.
    EXPECT_EQ(fewest, kRecords);
}

TEST_F(Store, AnIdentifierStaysAndIsNoOtherKey) {
    const Printer printer(kPrinter, PRINTER_ALL_ACCESS);
    const auto guid = restrictedUserGuid(printer.get());
    ASSERT_TRUE(guid);
    EXPECT_FALSE(createRestrictedUserGuid(kPrinter));
    EXPECT_EQ(restrictedUserGuid(printer.get()), guid);

    // A user's settings for this printer would be those for all, or something else of the maker's.
    for (const WCHAR* const other : {u"", u"ZVPresetRoot", u"1-2-3-4-5"}) {
        // Each text replaces the identifier in turn: nothing at all, the name of the preset root
        // itself, and digits with dashes that form no GUID. Writing and reading must both refuse
        // them.
        ASSERT_TRUE(writePrinterText(printer.get(), kPresetRoot, u"ZVRestrictedUserGuid", other));
        const DWORD value = 1;
        EXPECT_FALSE(writeStoredSetting(printer.get(), true, kPool, u"Entry", REG_DWORD, &value, 4));
        EXPECT_FALSE(readStoredSetting(printer.get(), kPool, u"Entry"));
    }
}

TEST_F(Store, DeletesATreeOrSaysWhyNot) {
    const auto make = [](const WCHAR* key) {
        // The 4 bytes are the letter and its terminator, two bytes each.
        return writeRegistryValueFlushed(HKEY_CURRENT_USER, key, u"Value", REG_SZ, u"x", 4);
    };
    ASSERT_TRUE(make(u"Software\\Quorvane\\1\\2\\3"));
    ASSERT_TRUE(make(u"Software\\Quorvane\\1\\4"));
    ASSERT_TRUE(make(u"Software\\Quorvane\\5"));
    EXPECT_EQ(deleteRegistryTree(u"Software\\Quorvane\\"), LONG{ERROR_INVALID_PARAMETER});
    // ERROR_FILE_NOT_FOUND is the result of success here: the key existed a moment ago, and the
    // open below shows that it is gone, while its neighbour 5 remains.
    EXPECT_EQ(deleteRegistryTree(u"Software\\Quorvane\\1"), LONG{ERROR_FILE_NOT_FOUND});
    RegistryKey key;
    EXPECT_NE(RegOpenKeyExW(HKEY_CURRENT_USER, u"Software\\Quorvane\\1", 0, KEY_READ, key.receive()), 0);
    EXPECT_EQ(RegOpenKeyExW(HKEY_CURRENT_USER, u"Software\\Quorvane\\5", 0, KEY_READ, key.receive()), 0);
    key.reset();

    ASSERT_TRUE(make(u"Software\\Quorvane\\5\\kept"));
    // The refusal is set on the child, yet the error must come back from deleting the parent.
    platform::testing::refuseKey(u"HKEY_CURRENT_USER\\Software\\Quorvane\\5\\kept", 0x00010000);
    EXPECT_EQ(deleteRegistryTree(u"Software\\Quorvane\\5"), LONG{ERROR_ACCESS_DENIED});
}
}  // namespace
