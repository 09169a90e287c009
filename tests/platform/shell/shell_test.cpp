#include "testing/shell.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <setupapi.h>

#include <fstream>
#include <map>

#include "kernel/machine.h"
#include "kernel/text.h"
#include "kernel/users.h"
#include "shell/help_note.h"
#include "shell/packing/cabinet_writer.h"

using namespace platform;
using packing::cabinet;
using ::testing::ElementsAre;
using ::testing::Pair;

namespace {

struct Shell : ::testing::Test {
    void SetUp() override {
        useMachineFolder({});
        std::filesystem::create_directories(hostPath(u"C:\\out"));
    }
    static void write(std::u16string_view path, const std::string& text) {
        std::ofstream(hostPath(path), std::ios::binary) << text;
    }
    static std::string read(std::u16string_view path) {
        std::ifstream in(hostPath(path), std::ios::binary);
        return {std::istreambuf_iterator<char>(in), {}};
    }
};

/// Unpacks what the test wants, and keeps what it was told.
struct Wanted {
    std::string name;
    std::vector<std::string> seen;
    std::vector<UINT> results;

    static UINT CALLBACK handle(PVOID context, UINT notification, UINT_PTR first, UINT_PTR) {
        auto* const self = static_cast<Wanted*>(context);
        if (notification == SPFILENOTIFY_FILEEXTRACTED) {
            self->results.push_back(reinterpret_cast<const FILEPATHS_W*>(first)->Win32Error);
            return 0;
        }
        auto* const file = reinterpret_cast<FILE_IN_CABINET_INFO_W*>(first);
        self->seen.push_back(toUtf8(file->NameInCabinet));
        if (self->seen.back() != self->name) return FILEOP_SKIP;
        std::u16string(u"C:\\out\\file").copy(file->FullTargetName, 260);
        return FILEOP_DOIT;
    }
};

}  // namespace

TEST_F(Shell, CabinetsGiveTheWantedFile) {
    std::string lines;
    for (int line = 0; line < 9000; ++line) lines += "line " + std::to_string(line * 7919 % 1000) + "\n";
    for (const bool compressed : {false, true}) {
        write(u"C:\\files.cab",
              cabinet({{"first.txt", "one"}, {"lines.txt", lines}, {"last.txt", "end"}}, compressed));
        Wanted wanted{.name = "lines.txt"};
        EXPECT_TRUE(SetupIterateCabinetW(u"C:\\files.cab", 0, Wanted::handle, &wanted));
        EXPECT_THAT(wanted.seen, ElementsAre("first.txt", "lines.txt", "last.txt"));
        EXPECT_THAT(wanted.results, ElementsAre(0u));
        EXPECT_TRUE(read(u"C:\\out\\file") == lines);
    }
}

TEST_F(Shell, DamagedCabinetsLeaveNoFileBehind) {
    const std::string whole = cabinet({{"a", std::string(50'000, 'a')}}, true);
    const auto failure = [&](const std::string& data) {
        write(u"C:\\files.cab", data);
        Wanted wanted{.name = "a"};
        SetLastError(0);
        EXPECT_FALSE(SetupIterateCabinetW(u"C:\\files.cab", 0, Wanted::handle, &wanted));
        EXPECT_FALSE(std::filesystem::exists(hostPath(u"C:\\out\\file")));
        return GetLastError();
    };
    for (std::size_t size = 0; size < whole.size(); size += 3)
        EXPECT_EQ(failure(whole.substr(0, size)), ERROR_INVALID_DATA) << size;
    std::string changed = whole;
    changed[changed.size() - 20] ^= 0x55;
    EXPECT_EQ(failure(changed), ERROR_INVALID_DATA);
    Wanted wanted;
    EXPECT_FALSE(SetupIterateCabinetW(u"C:\\none.cab", 0, Wanted::handle, &wanted));
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
}

TEST_F(Shell, VersionRecordsOfLibraries) {
    std::filesystem::copy_file(driverDisk() / "signs.dll", hostPath(u"C:\\WINWORD.EXE"));
    const DWORD size = GetFileVersionInfoSizeW(u"C:\\winword.exe", nullptr);
    ASSERT_GT(size, 0u);
    std::vector<BYTE> block(size);
    EXPECT_FALSE(GetFileVersionInfoW(u"C:\\winword.exe", 0, size - 1, block.data()));
    ASSERT_TRUE(GetFileVersionInfoW(u"C:\\winword.exe", 0, size, block.data()));
    LPVOID found = nullptr;
    UINT length = 0;
    ASSERT_TRUE(VerQueryValueW(block.data(), u"\\", &found, &length));
    EXPECT_EQ(length, sizeof(VS_FIXEDFILEINFO));
    EXPECT_EQ(static_cast<const VS_FIXEDFILEINFO*>(found)->dwFileVersionMS, 0x00060001u);
    ASSERT_TRUE(VerQueryValueW(block.data(), u"\\VarFileInfo\\Translation", &found, &length));
    EXPECT_EQ(length, 4u);
    EXPECT_EQ(*static_cast<const DWORD*>(found), 0x04B00409u);
    ASSERT_TRUE(
        VerQueryValueW(block.data(), u"\\StringFileInfo\\040904B0\\FileDescription", &found, &length));
    EXPECT_EQ(static_cast<LPCWSTR>(found), std::u16string_view(u"Sample signs"));
    EXPECT_EQ(length, 13u);
    EXPECT_FALSE(VerQueryValueW(block.data(), u"\\StringFileInfo\\040904B0\\Comments", &found, &length));
    EXPECT_EQ(GetFileVersionInfoSizeW(u"C:\\none.exe", nullptr), 0u);
}

TEST_F(Shell, StartsAndHelpAreKeptForTests) {
    const auto start = [](LPCWSTR file) {
        return reinterpret_cast<std::uintptr_t>(ShellExecuteW(nullptr, u"open", file, nullptr, nullptr, 1));
    };
    EXPECT_GT(start(u"http://example.org/a"), 32u);
    EXPECT_EQ(start(u"C:\\none\\tool.exe"), ERROR_FILE_NOT_FOUND);
    platform::testing::failShellStarts(ERROR_ACCESS_DENIED);
    EXPECT_EQ(start(u"http://example.org/b"), ERROR_ACCESS_DENIED);
    ASSERT_EQ(platform::testing::shellStarts().size(), 1u);
    EXPECT_EQ(platform::testing::shellStarts()[0].file, u"http://example.org/a");

    const DWORD topics[] = {1020, 15220, 1021, 0, 0, 0};
    HtmlHelpW(nullptr, u"C:\\help.chm", HH_TP_HELP_WM_HELP, reinterpret_cast<DWORD_PTR>(topics));
    ASSERT_EQ(platform::testing::helpRequests().size(), 1u);
    EXPECT_THAT(platform::testing::helpRequests()[0].topics, ElementsAre(Pair(1020, 15220), Pair(1021, 0)));

    write(u"C:\\help.chm", ".topic 15220\nOne line.\nAnd another.\n.topic 152\nShort.\n");
    EXPECT_EQ(topicText(u"C:\\help.chm::/popups.txt", 15220), u"One line.\nAnd another.");
    EXPECT_EQ(topicText(u"C:\\help.chm", 152), u"Short.");
    EXPECT_EQ(topicText(u"C:\\help.chm", 15), u"");

    WCHAR folder[MAX_PATH];
    ASSERT_EQ(SHGetFolderPathW(nullptr, CSIDL_COMMON_APPDATA, nullptr, 0, folder), S_OK);
    EXPECT_TRUE(std::filesystem::is_directory(hostPath(folder)));
}

TEST_F(Shell, WhoIsCalledAnotherNameFindsHisFiles) {
    const auto folder = [] {
        WCHAR path[MAX_PATH] = {};
        SHGetFolderPathW(nullptr, CSIDL_APPDATA, nullptr, 0, path);
        return platform::toUtf8(path);
    };
    const std::string before = folder();
    platform::User user = platform::currentUser();
    user.folder = std::exchange(user.name, u"Anna");
    platform::signIn(user);
    EXPECT_EQ(folder(), before);
    platform::signIn({.name = u"Otto"});
    EXPECT_NE(folder(), before);
}
