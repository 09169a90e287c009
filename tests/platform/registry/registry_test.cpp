/*
 * Checks the registry calls and the store that keeps their data. Most of the path goes from the
 * Win32 calls down to the store, but some tests use the store's own functions to try nested
 * changes and drafts, and others open its SQLite file directly to act as another process or to
 * damage it. Tests about what remains on disk give the store a folder of their own, since choosing
 * a folder makes it read the file there anew. The account lookups that access rights build on are
 * checked last.
 */
#include <windows.h>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sddl.h>
#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>
#include <chrono>
#include <csignal>
#include <fstream>
#include <functional>

#include "kernel/machine.h"
#include "registry/store.h"
#include "testing/users.h"

using namespace platform;
using ::testing::ElementsAre;

namespace {

class Registry : public ::testing::Test {
protected:
    void SetUp() override { useMachineFolder({}); }

    // Opens the key if it is there and makes it if not. The caller owns the handle and has to
    // close it; after a failure, which is reported here, it is null.
    static HKEY create(HKEY root, LPCWSTR path, REGSAM access = KEY_ALL_ACCESS) {
        HKEY key = nullptr;
        EXPECT_EQ(RegCreateKeyExW(root, path, 0, nullptr, 0, access, nullptr, &key, nullptr), 0);
        return key;
    }
    // Only tells whether the key can be opened with these rights: the handle is closed at once.
    static LONG open(HKEY root, LPCWSTR path, REGSAM access = KEY_READ) {
        HKEY key = nullptr;
        const LONG result = RegOpenKeyExW(root, path, 0, access, &key);
        if (key) RegCloseKey(key);
        return result;
    }
    static LONG put(HKEY key, LPCWSTR name, DWORD number) {
        return RegSetValueExW(key, name, 0, REG_DWORD, reinterpret_cast<const BYTE*>(&number), sizeof number);
    }
    // bytes goes in as the room there is. A failed read is reported and leaves the number at 0.
    static DWORD get(HKEY key, LPCWSTR name) {
        DWORD number = 0, bytes = sizeof number;
        EXPECT_EQ(RegQueryValueExW(key, name, nullptr, nullptr, reinterpret_cast<BYTE*>(&number), &bytes), 0);
        return number;
    }
};

}  // namespace

TEST_F(Registry, ValuesComeBackInOrderUnderNamesOfAnyCase) {
    const HKEY key = create(HKEY_CURRENT_USER, u"Software\\\\Signs\\Plates");
    for (const char16_t* name : {u"Zinc", u"alpha", u"Middle"}) EXPECT_EQ(put(key, name, 1), 0);
    // Replaces the value made as Zinc, which keeps its place and its first spelling, as the list
    // below shows.
    EXPECT_EQ(put(key, u"ZINC", 7), 0);
    EXPECT_EQ(get(key, u"zinc"), 7u);

    std::vector<std::u16string> names;
    WCHAR name[8];
    // length goes in as the room with the null and comes out as the length without it, so it is
    // set to 8 again on each turn. Left at the 4 of "Zinc", it would be too short for "alpha".
    for (DWORD index = 0, length = 8;
         RegEnumValueW(key, index, name, &length, nullptr, nullptr, nullptr, nullptr) == 0;
         ++index, length = 8)
        names.push_back(name);
    EXPECT_THAT(names, ElementsAre(u"Zinc", u"alpha", u"Middle"));
    // Four characters leave no room for the null after "Zinc".
    DWORD length = 4;
    EXPECT_EQ(RegEnumValueW(key, 0, name, &length, nullptr, nullptr, nullptr, nullptr),
              LONG{ERROR_MORE_DATA});
    EXPECT_EQ(RegEnumValueW(key, 3, name, &length, nullptr, nullptr, nullptr, nullptr),
              LONG{ERROR_NO_MORE_ITEMS});

    DWORD bytes = 0, type = 0;
    // Without a buffer the call succeeds and tells type and size only. With a buffer that is too
    // small it fails, but still tells the size needed.
    EXPECT_EQ(RegQueryValueExW(key, u"alpha", nullptr, &type, nullptr, &bytes), 0);
    EXPECT_EQ(bytes, 4u);
    EXPECT_EQ(type, REG_DWORD);
    BYTE small[2];
    bytes = sizeof small;
    EXPECT_EQ(RegQueryValueExW(key, u"alpha", nullptr, nullptr, small, &bytes), LONG{ERROR_MORE_DATA});
    EXPECT_EQ(bytes, 4u);
    EXPECT_EQ(RegQueryValueExW(key, u"none", nullptr, nullptr, nullptr, &bytes), LONG{ERROR_FILE_NOT_FOUND});
    EXPECT_EQ(RegCloseKey(key), 0);
    EXPECT_EQ(RegCloseKey(key), LONG{ERROR_INVALID_HANDLE});
}

TEST_F(Registry, AKeyGoesWithItsValuesButNotWithKeysBelow) {
    const HKEY inner = create(HKEY_CURRENT_USER, u"Software\\Signs\\Plates");
    put(inner, u"x", 1);
    // A key that has others below it is refused with this error; its values alone would not keep
    // it.
    EXPECT_EQ(RegDeleteKeyW(HKEY_CURRENT_USER, u"Software\\Signs"), LONG{ERROR_ACCESS_DENIED});
    EXPECT_EQ(RegDeleteKeyW(HKEY_CURRENT_USER, u"Software\\Signs\\Plates"), 0);
    EXPECT_EQ(RegDeleteKeyW(HKEY_CURRENT_USER, u"Software\\Signs\\Plates"), LONG{ERROR_FILE_NOT_FOUND});
    // A handle outlives its key, but using it tells that the key was deleted.
    EXPECT_EQ(put(inner, u"x", 1), LONG{ERROR_KEY_DELETED});
    // Made again, it is another key.
    const HKEY again = create(HKEY_CURRENT_USER, u"Software\\Signs\\Plates");
    DWORD bytes = 0;
    EXPECT_EQ(RegQueryValueExW(again, u"x", nullptr, nullptr, nullptr, &bytes), LONG{ERROR_FILE_NOT_FOUND});
    // The new key under the same path doesn't bring the old handle back to life.
    EXPECT_EQ(RegQueryValueExW(inner, u"x", nullptr, nullptr, nullptr, &bytes), LONG{ERROR_KEY_DELETED});
    RegCloseKey(again);
    RegCloseKey(inner);
}

TEST_F(Registry, TheNarrowViewIsAPlaceOfItsOwn) {
    // The flag leads to the part of the registry kept for 32-bit programs, so the ordinary view
    // below finds nothing under the same path.
    const HKEY narrow = create(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Signs", KEY_ALL_ACCESS | KEY_WOW64_32KEY);
    put(narrow, u"Path", 32);
    EXPECT_EQ(open(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Signs"), LONG{ERROR_FILE_NOT_FOUND});
    const HKEY software = create(HKEY_LOCAL_MACHINE, u"SOFTWARE");
    // The flag counts for this call even though the parent was opened in the ordinary view, so it
    // reaches the key made first.
    const HKEY same = create(software, u"signs", KEY_READ | KEY_WOW64_32KEY);
    EXPECT_EQ(get(same, u"Path"), 32u);
    for (const HKEY key : {narrow, software, same}) RegCloseKey(key);
}

TEST_F(Registry, RightsOfHandlesAndUsersAreKept) {
    const HKEY made = create(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Signs");
    const HKEY reading = create(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Signs", KEY_READ);
    // What counts is the access the handle was opened with: this user may write, as the first
    // handle shows.
    EXPECT_EQ(put(reading, u"x", 1), LONG{ERROR_ACCESS_DENIED});
    const HKEY mine = create(HKEY_CURRENT_USER, u"Software\\Mine");

    // From here on another user asks. HKEY_CURRENT_USER now means that user's own part, so Mine
    // isn't found, while the machine's keys can be read but not changed.
    platform::testing::signIn(platform::testing::plainUser());
    EXPECT_EQ(open(HKEY_CURRENT_USER, u"Software\\Mine"), LONG{ERROR_FILE_NOT_FOUND});
    EXPECT_EQ(open(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Signs", KEY_READ), 0);
    EXPECT_EQ(open(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Signs", KEY_WRITE), LONG{ERROR_ACCESS_DENIED});
    EXPECT_EQ(put(HKEY_LOCAL_MACHINE, u"x", 1), LONG{ERROR_ACCESS_DENIED});
    EXPECT_EQ(RegDeleteKeyW(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Signs"), LONG{ERROR_ACCESS_DENIED});
    HKEY none = nullptr;
    // Making a key changes its parent, so asking only to read the new key doesn't help.
    EXPECT_EQ(RegCreateKeyExW(HKEY_LOCAL_MACHINE, u"SOFTWARE\\New", 0, nullptr, 0, KEY_READ, nullptr, &none,
                              nullptr),
              LONG{ERROR_ACCESS_DENIED});

    // Only setting values is refused, so a handle for reading can be had, while KEY_ALL_ACCESS
    // includes the refused right and fails as a whole.
    platform::testing::refuseKey(u"HKEY_CURRENT_USER\\Software\\Locked", KEY_SET_VALUE);
    RegCloseKey(create(HKEY_CURRENT_USER, u"Software\\Locked", KEY_READ));
    EXPECT_EQ(open(HKEY_CURRENT_USER, u"software\\locked", KEY_ALL_ACCESS), LONG{ERROR_ACCESS_DENIED});
    for (const HKEY key : {made, reading, mine}) RegCloseKey(key);
}

TEST_F(Registry, AChangeHappensWhollyOrNotAtAll) {
    const StoreKey key = makeKey(kMachineKey, kPrintersPath);
    {
        // A change is given up when it goes out of scope without commit. The inner one sees both
        // values while it lasts and then takes only its own back; the outer one commits and keeps
        // the first.
        StoreChange outer;
        putValue(key, textValue(u"kept", u"text"));
        {
            StoreChange inner;
            putValue(key, numberValue(u"dropped", 1));
            EXPECT_EQ(valuesOf(key).size(), 2u);
        }
        EXPECT_EQ(valuesOf(key).size(), 1u);
        outer.commit();
    }
    {
        // Removing the key is undone as well, and its value returns with it.
        StoreChange given;
        removeKey(key);
    }
    const std::vector<StoredValue> values = valuesOf(key);
    ASSERT_EQ(values.size(), 1u);
    EXPECT_EQ(textOf(values[0]), u"text");
    // Case, a doubled backslash and one at the end make no difference to which key is found.
    EXPECT_EQ(findKey(kMachineKey, u"system\\currentcontrolset\\\\CONTROL\\Print\\printers\\"), key);
}

TEST_F(Registry, ADraftIsStoredWholeOrNotAtAll) {
    const std::filesystem::path folder = std::filesystem::path(::testing::TempDir()) / "draft_store";
    // A run that was broken off may have left the folder behind, and its data would count as this
    // test's.
    std::filesystem::remove_all(folder);
    useMachineFolder(folder);
    const auto write = [](std::u16string_view text) { putValue(kMachineKey, textValue(u"draft", text)); };
    const auto text = [] { return textOf(findValue(kMachineKey, u"draft").value()); };
    write(u"before");
    {
        // Writing while a draft lives goes to the draft. It ends here without keep, so the earlier
        // text holds again; the next draft is kept and has to reach the file.
        const StoreDraft draft;
        EXPECT_EQ(text(), u"before");
        write(u"given up");
    }
    EXPECT_EQ(text(), u"before");
    {
        StoreDraft draft;
        write(u"kept");
        draft.keep();
    }
    useMachineFolder(folder);  // reads the file anew
    EXPECT_EQ(text(), u"kept");
    std::filesystem::remove_all(folder);
}

TEST_F(Registry, AKilledProcessLosesNothingThatWasStored) {
    const std::filesystem::path folder = machineFolder() / "kept";
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    const pid_t writer = fork();
    if (writer == 0) {
        // The child chooses the folder after the fork, so the store it writes to is opened by the
        // child itself.
        useMachineFolder(folder);
        const StoreKey key = makeKey(kMachineKey, u"SOFTWARE\\Signs");
        putValue(key, numberValue(u"count", 41));
        putValue(key, numberValue(u"count", 42));
        // This change is still open when the process is killed, so 43 must never be seen, while 42
        // was stored and has to last.
        StoreChange unfinished;
        putValue(key, numberValue(u"count", 43));
        // The byte tells the parent that all is written, and then the child waits to be killed.
        // _exit keeps it from going on into the rest of the test program if that fails.
        if (write(ready[1], "x", 1) == 1) pause();
        _exit(1);
    }
    char signal;
    ASSERT_EQ(read(ready[0], &signal, 1), 1);
    // SIGKILL lets no destructor run, so nothing is given up or closed in an orderly way. The wait
    // makes sure that the process is gone before its files are copied.
    kill(writer, SIGKILL);
    waitpid(writer, nullptr, 0);
    const std::filesystem::path temporary = folder;
    std::filesystem::path copy = std::filesystem::temp_directory_path() / ("signs-" + std::to_string(writer));
    // Takes all files of the folder, also those that SQLite may keep beside the database and needs
    // to recover it. The writer's process number keeps the copy's name apart from other runs.
    std::filesystem::copy(temporary, copy);
    useMachineFolder(copy);
    EXPECT_EQ(numberOf(findValue(findKey(kMachineKey, u"SOFTWARE\\Signs"), u"count").value()), 42u);
    // Leaves the copy before it is deleted.
    useMachineFolder({});
    std::filesystem::remove_all(copy);
}

TEST_F(Registry, WhatAnotherProcessChangesIsSeenAtOnce) {
    const std::filesystem::path folder = std::filesystem::path(::testing::TempDir()) / "shared_store";
    std::filesystem::remove_all(folder);
    useMachineFolder(folder);
    const HKEY key = create(HKEY_CURRENT_USER, u"Software\\Shared");
    put(key, u"Number", 1);
    EXPECT_EQ(get(key, u"Number"), 1u);

    sqlite3* other = nullptr;
    // A second connection to the same file takes the place of another process.
    ASSERT_EQ(sqlite3_open((folder / "store.db").c_str(), &other), SQLITE_OK);
    const auto change = [&](const char* text) {
        ASSERT_EQ(sqlite3_exec(other, text, nullptr, nullptr, nullptr), SQLITE_OK);
    };
    // The number is stored as four bytes, lowest first, so this is 2. The handle opened earlier
    // has to show it, which rules out an answer remembered from the first read.
    change("UPDATE entries SET data = x'02000000' WHERE name = 'Number'");
    EXPECT_EQ(get(key, u"Number"), 2u);
    // SQLite normally leaves foreign keys off for a new connection, so they are turned on here for
    // the delete to follow the tables' own rules.
    change("PRAGMA foreign_keys = ON; DELETE FROM keys WHERE name = 'Shared'");
    EXPECT_EQ(open(HKEY_CURRENT_USER, u"Software\\Shared"), ERROR_FILE_NOT_FOUND);
    sqlite3_close(other);
    useMachineFolder({});
    std::filesystem::remove_all(folder);
}

TEST_F(Registry, AStoreThatCantBeReadIsNamedAndLeftAlone) {
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("damaged-" + std::to_string(getpid()));
    const std::string file = (folder / "store.db").string();
    // Opens and closes the database for each text, so no connection is left when the store opens
    // the file. SQLite makes the file if there is none.
    const auto runSql = [&](const char* text) {
        sqlite3* database = nullptr;
        EXPECT_EQ(sqlite3_open(file.c_str(), &database), SQLITE_OK);
        EXPECT_EQ(sqlite3_exec(database, text, nullptr, nullptr, nullptr), SQLITE_OK);
        sqlite3_close(database);
    };
    // Each case is a way to spoil the file with the problem the store has to name: no database at
    // all, an unknown version number, and a table of the right name with other columns.
    const std::pair<std::function<void()>, const char*> cases[] = {
        {[&] { std::ofstream(file) << std::string(4096, 'x'); }, " is damaged"},
        {[&] { runSql("PRAGMA user_version = 99"); }, " was written by another version"},
        {[&] { runSql("CREATE TABLE keys(number, label)"); }, " was written by another version"}};
    for (const auto& [write, problem] : cases) {
        // Neither a stream nor SQLite makes the folder, so it has to be there before the file is
        // written.
        std::filesystem::create_directories(folder);
        write();
        const auto size = std::filesystem::file_size(file);
        useMachineFolder(folder);
        // The Win32 call has to turn the failure into an error code, while the store's own
        // function below throws it with the file's path in front.
        EXPECT_NE(open(HKEY_LOCAL_MACHINE, u"SOFTWARE"), 0);
        try {
            makeKey(kMachineKey, u"SOFTWARE");
            ADD_FAILURE() << "a store that can't be read was taken";
        } catch (const StoreError& error) {
            EXPECT_THAT(error.what(), ::testing::StartsWith(file + problem));
        }
        // A refused file must not be repaired, replaced or filled with new tables; its size would
        // show that.
        EXPECT_EQ(std::filesystem::file_size(file), size);
        useMachineFolder({});
        std::filesystem::remove_all(folder);
    }
}

TEST_F(Registry, AccountsAreFoundByNameAndByIdentifier) {
    platform::testing::addAccount({u"S-1-5-21-1-2-3-513", u"Staff", u"OFFICE", SidTypeGroup});
    PSID sid = nullptr;
    // The identifier is allocated by the call and has to be given back with LocalFree.
    ASSERT_TRUE(ConvertStringSidToSidW(u"S-1-5-21-1-2-3-513", &sid));
    WCHAR name[10], domain[10];
    DWORD nameLength = 10, domainLength = 10;
    SID_NAME_USE use{};
    ASSERT_TRUE(LookupAccountSidW(nullptr, sid, name, &nameLength, domain, &domainLength, &use));
    EXPECT_EQ(std::u16string(domain) + u"/" + name, u"OFFICE/Staff");
    // The length went in as room for 10 and comes out as 5, without the null. Passed back as it
    // is, it is one too short, and the failed call asks for 6.
    EXPECT_EQ(nameLength, 5u);
    EXPECT_EQ(use, SidTypeGroup);
    nameLength = 5;
    EXPECT_FALSE(LookupAccountSidW(nullptr, sid, name, &nameLength, domain, &domainLength, &use));
    EXPECT_EQ(GetLastError(), ERROR_INSUFFICIENT_BUFFER);
    EXPECT_EQ(nameLength, 6u);
    LocalFree(sid);

    BYTE everyone[20];
    DWORD bytes = 0;
    domainLength = 0;
    // Without room for anything the call fails but tells the sizes. The identifier takes 8 bytes
    // and 4 for its single last number, and bytes keeps this 12 for the second call.
    EXPECT_FALSE(LookupAccountNameW(nullptr, u"everyone", nullptr, &bytes, nullptr, &domainLength, &use));
    EXPECT_EQ(bytes, 12u);
    domainLength = 10;
    ASSERT_TRUE(LookupAccountNameW(nullptr, u"everyone", everyone, &bytes, domain, &domainLength, &use));
    LPWSTR text = nullptr;
    ASSERT_TRUE(ConvertSidToStringSidW(everyone, &text));
    EXPECT_EQ(std::u16string(text), u"S-1-1-0");
    LocalFree(text);
    // Refused are an empty text, one that ends too early, a letter for a number, a dash with
    // nothing after it, a number beyond 32 bits (the largest is 4294967295) and a wrong first
    // letter.
    for (const char16_t* bad : {u"", u"S-1", u"S-1-x", u"S-1-5-", u"S-1-5-99999999999", u"X-1-5-1"})
        EXPECT_FALSE(ConvertStringSidToSidW(bad, &sid));
}
