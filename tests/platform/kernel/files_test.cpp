/*
 * Checks the Win32 calls for files, access lists and ini files against a simulated drive. The
 * fixture picks a machine folder before each test body, and hostPath turns a drive path into the
 * host's own path. That lets store and stored plant and fetch raw bytes with plain streams, so the
 * tests compare what the calls report with what is really on disk. Paths are often spelled in
 * another case than the one they were made with, because lookups have to ignore case but keep the
 * first spelling.
 */
#include <aclapi.h>
#include <windows.h>

#include <gmock/gmock.h>
#include <fstream>

#include "kernel/machine.h"
#include "testing/system.h"

using namespace platform;

namespace {

class Files : public ::testing::Test {
protected:
    Files() { useMachineFolder({}); }

    // Binary mode keeps each \r\n as given. The temporary stream closes at the end of the
    // statement, so the bytes are on disk before the next call reads them.
    static void store(LPCWSTR path, const std::string& bytes) {
        std::ofstream(hostPath(path), std::ios::binary) << bytes;
    }
    static std::string stored(LPCWSTR path) {
        std::ifstream file(hostPath(path), std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    // The buffer has one character more than the call is told of. That last '#' has to survive,
    // which shows that nothing was written past size. The text is built from the returned count,
    // so lists with embedded nulls come back whole.
    static std::u16string profile(LPCWSTR section, LPCWSTR key, DWORD size = 200) {
        std::vector<WCHAR> buffer(size + 1, u'#');
        const DWORD count =
            GetPrivateProfileStringW(section, key, u"none", buffer.data(), size, u"c:\\SETTINGS.INI");
        EXPECT_EQ(buffer[size], u'#');
        return {buffer.data(), count};
    }
    static DWORD openingFails(LPCWSTR path, DWORD disposition) {
        // Cleared first, so that an error left by an earlier call can't pass for this one's.
        SetLastError(0);
        EXPECT_EQ(CreateFileW(path, GENERIC_READ | GENERIC_WRITE, 0, nullptr, disposition, 0, nullptr),
                  INVALID_HANDLE_VALUE);
        return GetLastError();
    }
};

}  // namespace

TEST_F(Files, AreFoundWhateverTheCaseAndStayOnTheDrive) {
    const auto folder = hostPath(u"C:\\Windows\\System32");
    std::filesystem::create_directories(folder);
    EXPECT_EQ(hostPath(u"c:\\WINDOWS\\\\system32"), folder);
    // Going up from the root stays at the root, so this means C:\Windows and takes the spelling of
    // the folder made above.
    EXPECT_EQ(hostPath(u"C:\\..\\..\\windows"), folder.parent_path());
}

TEST_F(Files, ReadWriteAndTellWhyNot) {
    ASSERT_TRUE(CreateDirectoryW(u"C:\\Jobs", nullptr));
    EXPECT_FALSE(CreateDirectoryW(u"c:\\JOBS\\", nullptr));
    EXPECT_EQ(GetLastError(), ERROR_ALREADY_EXISTS);
    const HANDLE file =
        CreateFileW(u"C:\\Jobs\\One.txt", GENERIC_READ | GENERIC_WRITE, 0, nullptr, CREATE_NEW, 0, nullptr);
    ASSERT_NE(file, INVALID_HANDLE_VALUE);
    DWORD count = 0;
    EXPECT_TRUE(WriteFile(file, "abcdef", 6, &count, nullptr));
    // Four back from the end of six bytes is position 2. The read then asks for 10 bytes, succeeds
    // with the 4 that are left and says so in count.
    EXPECT_EQ(SetFilePointer(file, -4, nullptr, FILE_END), 2u);
    char buffer[10];
    EXPECT_TRUE(ReadFile(file, buffer, 10, &count, nullptr));
    EXPECT_EQ(std::string(buffer, count), "cdef");
    SYSTEMTIME date{.wYear = 2007, .wMonth = 3, .wDay = 7, .wHour = 23, .wMinute = 30};
    FILETIME moment{}, written{};
    SystemTimeToFileTime(&date, &moment);
    // The null leaves the time of last access as it is; creation and last write are set.
    EXPECT_TRUE(SetFileTime(file, &moment, nullptr, &moment));
    EXPECT_TRUE(GetFileTime(file, nullptr, nullptr, &written));
    EXPECT_EQ(CompareFileTime(&moment, &written), 0);
    EXPECT_TRUE(CloseHandle(file));

    EXPECT_EQ(openingFails(u"C:\\Jobs\\one.TXT", CREATE_NEW), ERROR_FILE_EXISTS);
    EXPECT_EQ(openingFails(u"C:\\Jobs\\two.txt", OPEN_EXISTING), ERROR_FILE_NOT_FOUND);
    // OPEN_ALWAYS would make the file but not the folder it lies in, so the missing folder decides
    // the error.
    EXPECT_EQ(openingFails(u"C:\\None\\two.txt", OPEN_ALWAYS), ERROR_PATH_NOT_FOUND);
    EXPECT_EQ(openingFails(u"C:\\Jobs", OPEN_EXISTING), ERROR_ACCESS_DENIED);
    // Neither a drive that isn't a letter nor a network path with dots may lead to the host's own
    // files.
    EXPECT_EQ(openingFails(u"/:\\etc\\passwd", OPEN_EXISTING), ERROR_PATH_NOT_FOUND);
    EXPECT_EQ(openingFails(u"\\\\..\\..\\etc\\passwd", OPEN_EXISTING), ERROR_PATH_NOT_FOUND);

    SetFileAttributesW(u"C:\\Jobs\\One.txt", FILE_ATTRIBUTE_READONLY);
    EXPECT_EQ(openingFails(u"C:\\Jobs\\One.txt", OPEN_EXISTING), ERROR_ACCESS_DENIED);
    EXPECT_FALSE(DeleteFileW(u"C:\\Jobs\\One.txt"));
    SetFileAttributesW(u"C:\\Jobs\\One.txt", FILE_ATTRIBUTE_NORMAL);
    EXPECT_TRUE(SetCurrentDirectoryW(u"c:\\jobs"));
    EXPECT_TRUE(CopyFileW(u"one.txt", u"Two.log", TRUE));
    // TRUE forbids overwriting, and two.LOG is the Two.log just made.
    EXPECT_FALSE(CopyFileW(u"one.txt", u"two.LOG", TRUE));
    WCHAR path[MAX_PATH];
    // Folder and file take their spelling from the disk, while the drive letter stays as it was
    // asked for. The call fills path before the string's constructor reads it.
    EXPECT_EQ(std::u16string(path, GetLongPathNameW(u"c:\\JOBS\\two.log", path, MAX_PATH)),
              u"c:\\Jobs\\Two.log");

    WIN32_FIND_DATAW data;
    const HANDLE search = FindFirstFileW(u"C:\\jobs\\*.*", &data);
    ASSERT_NE(search, INVALID_HANDLE_VALUE);
    EXPECT_EQ(std::u16string(data.cFileName), u"One.txt");
    EXPECT_EQ(data.nFileSizeLow, 6u);
    // This is Two.log, and then the search ends: the folder's own "." and ".." are not listed.
    EXPECT_TRUE(FindNextFileW(search, &data));
    EXPECT_FALSE(FindNextFileW(search, &data));
    EXPECT_EQ(GetLastError(), ERROR_NO_MORE_FILES);
    EXPECT_TRUE(FindClose(search));
    // Each question mark stands for one character, and "Two" has two after its T.
    EXPECT_EQ(FindFirstFileW(u"C:\\jobs\\T?.log", &data), INVALID_HANDLE_VALUE);
    EXPECT_FALSE(RemoveDirectoryW(u"C:\\jobs"));
    EXPECT_EQ(GetLastError(), ERROR_DIR_NOT_EMPTY);
}

TEST_F(Files, KeepTheAccessListsTheyWereMadeWith) {
    // An access list laid out by hand: the members must follow each other without gaps. The one
    // entry takes 20 bytes, 4 for its head, 4 for the mask and 12 for the identifier, and the
    // list's size counts them after its own header.
    struct {
        ACL list{ACL_REVISION, 0, sizeof(ACL) + 20, 1, 0};
        ACE_HEADER head{ACCESS_ALLOWED_ACE_TYPE, 0, 20};
        DWORD mask = GENERIC_READ;
        BYTE everyone[12] = {1, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0};
    } access;
    SECURITY_DESCRIPTOR descriptor{
        SECURITY_DESCRIPTOR_REVISION, 0, SE_DACL_PRESENT, nullptr, nullptr, nullptr, &access.list};
    SECURITY_ATTRIBUTES attributes{sizeof attributes, &descriptor, FALSE};
    ASSERT_TRUE(CreateDirectoryW(u"C:\\shared", &attributes));
    const auto make = [&](const char16_t* name, LPSECURITY_ATTRIBUTES security) {
        CloseHandle(CreateFileW(name, GENERIC_WRITE, 0, security, CREATE_NEW, 0, nullptr));
    };
    make(u"C:\\shared\\plain", nullptr);
    // A list that is present but null grants everyone everything. The attributes point to this
    // descriptor, so the change holds for the next make.
    descriptor.Dacl = nullptr;
    make(u"C:\\shared\\open", &attributes);
    ASSERT_TRUE(MoveFileW(u"C:\\shared\\open", u"C:\\moved"));
    EXPECT_EQ(accessOf(u"C:\\shared"), (std::vector<Access>{{u"Everyone", GENERIC_READ}}));
    // Made without attributes, the file reports no entries, not even those of its folder.
    EXPECT_TRUE(accessOf(u"C:\\shared\\plain").empty());
    EXPECT_EQ(accessOf(u"C:\\moved"), (std::vector<Access>{{u"Everyone", GENERIC_ALL}}));

    EXPECT_FALSE(MoveFileW(u"C:\\shared\\plain", u"C:\\moved"));
    // The replacement brings its content and disappears under its old name, but the replaced
    // file's access list stays.
    ASSERT_TRUE(ReplaceFileW(u"C:\\moved", u"C:\\shared\\plain", nullptr, 0, nullptr, nullptr));
    EXPECT_EQ(GetFileAttributesW(u"C:\\shared\\plain"), INVALID_FILE_ATTRIBUTES);
    EXPECT_EQ(accessOf(u"C:\\moved"), (std::vector<Access>{{u"Everyone", GENERIC_ALL}}));
}

TEST_F(Files, IniFilesAreReadWhateverTheyHold) {
    // Holds a line before the first section, blanks around names, quotes, a number with a tail, a
    // section without its closing bracket, an empty name, bytes above 127 and a section that
    // occurs twice.
    store(u"C:\\settings.ini",
          "; note\r\nlost=1\r\n[ Files ]\n Name = \"a b\" "
          "\r\ncount=-12x\r\n[Other\r\n=x\r\ncaf\xE9=\x80\r\n[files]\r\nname=second");
    // The first of the two sections answers, without the blanks and quotes around the value.
    EXPECT_EQ(profile(u"FILES", u"name"), u"a b");
    EXPECT_EQ(profile(u"other", u"CAF\u00C9"), u"\u20AC");
    EXPECT_EQ(profile(u"other", u"missing"), u"none");
    // Reading stops at the x, and the negative number comes back as its unsigned equivalent.
    EXPECT_EQ(GetPrivateProfileIntW(u"files", u"count", 5, u"C:\\settings.ini"), static_cast<UINT>(-12));
    EXPECT_EQ(GetPrivateProfileIntW(u"files", u"missing", 5, u"C:\\settings.ini"), 5u);
    EXPECT_EQ(profile(u"files", u"name", 3), u"a ");  // cut: the size less one
    EXPECT_EQ(profile(u"files", nullptr), std::u16string(u"Name\0count\0", 11));
    EXPECT_EQ(profile(u"files", nullptr, 9), std::u16string(u"Name\0co", 7));  // cut: the size less two
    // All three headers are listed, the repeated one too: Files, Other and files, each 5
    // characters and a null, make 18.
    EXPECT_EQ(profile(nullptr, nullptr).size(), 18u);

    // The length is given because the text is full of nulls. After the two-byte mark come UTF-16
    // units, low byte first, so 42 30 is U+3042. The 20th byte is the literal's own terminator,
    // which completes the final x.
    store(u"C:\\settings.ini", std::string("\xFF\xFE[\0a\0]\0\n\0b\0=\0\x42\x30\n\0x", 20));
    EXPECT_EQ(profile(u"A", u"B"), u"\u3042");
}

TEST_F(Files, IniFilesKeepWhatIsNotChanged) {
    const LPCWSTR path = u"C:\\settings.ini";
    store(path, "; by hand\r\n[One]\r\na=1\r\n; about b\r\nb=2\r\n\r\n[Two]\r\nc=3\r\n");
    // The value ends at its line break, so it can't smuggle in a second [Two]. The line is
    // replaced where it stands and takes the new spelling of the key.
    EXPECT_TRUE(WritePrivateProfileStringW(u"one", u"A", u"9\r\n[Two]", path));
    // A new key goes after the section's last filled line, ahead of the blank one that sets off
    // the next section.
    EXPECT_TRUE(WritePrivateProfileStringW(u"one", u"new", u"x", path));
    // A null value removes the key but leaves the comment above it; a null key, as in the next
    // call, removes the whole section.
    EXPECT_TRUE(WritePrivateProfileStringW(u"one", u"b", nullptr, path));
    EXPECT_TRUE(WritePrivateProfileStringW(u"two", nullptr, nullptr, path));
    EXPECT_TRUE(WritePrivateProfileStringW(u"Three", u"d", u"4", path));
    EXPECT_TRUE(WritePrivateProfileStringW(nullptr, nullptr, nullptr, path));
    EXPECT_EQ(stored(path), "; by hand\r\n[One]\r\nA=9\r\n; about b\r\nnew=x\r\n\r\n[Three]\r\nd=4\r\n");
    EXPECT_FALSE(WritePrivateProfileStringW(u"a", u"b", u"c", u"C:\\none\\x.ini"));
    EXPECT_EQ(GetLastError(), ERROR_PATH_NOT_FOUND);
}
