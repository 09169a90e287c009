#include "resources/find.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <QImage>

#include "kernel/machine.h"
#include "resources/format.h"
#include "signs.h"

using namespace platform;
using ::testing::ElementsAre;

namespace {

class Resources : public ::testing::Test {
protected:
    void SetUp() override {
        std::filesystem::create_directories(hostPath(u"C:\\signs"));
        std::filesystem::copy_file(driverDisk() / "signs.dll", hostPath(u"C:\\signs\\signs.dll"),
                                   std::filesystem::copy_options::overwrite_existing);
        library = LoadLibraryExW(u"C:\\signs\\signs.dll", nullptr, DONT_RESOLVE_DLL_REFERENCES);
        ASSERT_TRUE(library);
    }
    void TearDown() override { FreeLibrary(library); }

    std::u16string text(UINT number, WORD language) const {
        const HRSRC block = FindResourceExW(library, RT_STRING,
                                            MAKEINTRESOURCEW(static_cast<int>(number / 16 + 1)), language);
        const auto* at = static_cast<const char16_t*>(LockResource(LoadResource(library, block)));
        for (UINT slot = 0; at && slot < number % 16; ++slot) at += 1 + *at;
        return at ? std::u16string(at + 1, *at) : std::u16string();
    }

    HMODULE library = nullptr;
};

/// Reads a dialog template as a window maker does.
class TemplateReader {
public:
    explicit TemplateReader(std::span<const std::byte> data) : data_(data) {}
    template <class T>
    T take() {
        T value{};
        EXPECT_LE(at_ + sizeof value, data_.size());
        std::memcpy(&value, data_.data() + at_, sizeof value);
        at_ += sizeof value;
        return value;
    }
    std::u16string name() {
        std::u16string text;
        while (const char16_t unit = take<char16_t>()) {
            if (unit == 0xFFFF) return u"#" + std::u16string(1, take<char16_t>());
            text += unit;
        }
        return text;
    }
    void align() { at_ = (at_ + 3) / 4 * 4; }
    bool atEnd() const { return at_ == data_.size(); }

private:
    std::span<const std::byte> data_;
    std::size_t at_ = 0;
};

struct Item {
    DWORD exStyle, style;
    int x, width;
    DWORD id;
    std::u16string windowClass, title;
};

std::vector<Item> itemsOf(std::span<const std::byte> data) {
    TemplateReader reader(data);
    EXPECT_EQ(reader.take<DWORD>(), 0xFFFF0001u);
    reader.take<DWORD>();
    EXPECT_TRUE(reader.take<DWORD>() & WS_EX_CONTROLPARENT);
    EXPECT_EQ(reader.take<DWORD>(), DS_SHELLFONT | WS_CHILD | WS_CAPTION);
    std::vector<Item> items(reader.take<WORD>());
    reader.take<DWORD>();
    EXPECT_EQ(reader.take<DWORD>(), MAKELONG(200, 100));
    EXPECT_EQ(reader.name() + reader.name() + reader.name(), u"Signs");
    EXPECT_EQ(reader.take<WORD>(), 8);
    EXPECT_EQ(reader.take<WORD>(), 400);
    EXPECT_EQ(reader.take<WORD>(), 0x0100);
    EXPECT_EQ(reader.name(), u"MS Shell Dlg");
    for (Item& item : items) {
        reader.align();
        reader.take<DWORD>();
        item.exStyle = reader.take<DWORD>();
        item.style = reader.take<DWORD>();
        item.x = reader.take<SHORT>();
        reader.take<SHORT>();
        item.width = reader.take<SHORT>();
        reader.take<SHORT>();
        item.id = reader.take<DWORD>();
        item.windowClass = reader.name();
        item.title = reader.name();
        EXPECT_EQ(reader.take<WORD>(), 0);
    }
    EXPECT_TRUE(reader.atEnd());
    return items;
}

}  // namespace

TEST_F(Resources, TextsAreFoundByExactLanguageAndTheFailureSaysWhatIsMissing) {
    EXPECT_EQ(text(IDS_HELLO, 0x0407), u"Grüß \"Gott\"\n");
    EXPECT_EQ(text(IDS_HELLO, 0x040C), u"Bonjour");
    const auto failure = [&](LPCWSTR type, int name, WORD language) {
        SetLastError(0);
        EXPECT_FALSE(FindResourceExW(library, type, MAKEINTRESOURCEW(name), language));
        return GetLastError();
    };
    EXPECT_EQ(failure(RT_STRING, 65, 0x0C0C), ERROR_RESOURCE_LANG_NOT_FOUND);
    EXPECT_EQ(failure(RT_STRING, 66, 0x0409), ERROR_RESOURCE_NAME_NOT_FOUND);
    EXPECT_EQ(failure(RT_BITMAP, 65, 0x0409), ERROR_RESOURCE_TYPE_NOT_FOUND);
}

TEST_F(Resources, LoadStringTakesTheUsersLanguageAndCutsToTheBuffer) {
    WCHAR buffer[12];
    EXPECT_EQ(LoadStringW(library, IDS_HELLO, buffer, 12), 5);
    EXPECT_EQ(std::u16string(buffer), u"Hello");
    EXPECT_EQ(LoadStringW(library, IDS_HELLO + 1, buffer, 12), 11);
    EXPECT_EQ(std::u16string(buffer), u"A text that");
    EXPECT_EQ(LoadStringW(library, IDS_HELLO + 2, buffer, 12), 0);
    EXPECT_EQ(LoadStringW(library, 5000, buffer, 12), 0);
}

TEST_F(Resources, EnumerationKeepsTheScriptsOrderAndStopsWhenTold) {
    std::vector<int> found;
    const auto number = [](const void* name) {
        return IS_INTRESOURCE(name) ? static_cast<int>(reinterpret_cast<std::uintptr_t>(name)) : -1;
    };
    static auto* const out = &found;
    static const auto numberOf = number;
    EXPECT_FALSE(EnumResourceNamesW(
        library, RT_STRING,
        [](HMODULE, LPCWSTR, LPWSTR name, LONG_PTR) -> BOOL { return out->push_back(numberOf(name)), FALSE; },
        0));
    EXPECT_THAT(found, ElementsAre(65));
    found.clear();
    EXPECT_TRUE(EnumResourceLanguagesW(
        library, RT_STRING, MAKEINTRESOURCEW(65),
        [](HMODULE, LPCWSTR, LPCWSTR, WORD language, LONG_PTR) -> BOOL {
            return out->push_back(language), TRUE;
        },
        0));
    EXPECT_THAT(found, ElementsAre(0x0407, 0x040C, 0x0409));
}

TEST_F(Resources, DataInPlaceIsFoundByNameInAnyCase) {
    const HRSRC plate = FindResourceW(library, u"PLATE", MAKEINTRESOURCEW(0x113));
    ASSERT_EQ(SizeofResource(library, plate), 10u);
    EXPECT_EQ(std::memcmp(LockResource(LoadResource(library, plate)),
                          "\1\0\0\0\1\0ab"
                          "c\0",
                          10),
              0);
    EXPECT_FALSE(LoadResource(library, nullptr));
}

TEST_F(Resources, ADialogAndItsMirroredTwin) {
    const std::vector<Item> items = itemsOf(resourceData(library, RT_DIALOG, IDD_SIGN));
    const std::vector<Item> turned = itemsOf(resourceData(library, RT_DIALOG, IDD_SIGN_RTL));
    ASSERT_EQ(items.size(), 4u);
    ASSERT_EQ(turned.size(), 4u);
    EXPECT_EQ(items[0].windowClass, u"#\x82");
    EXPECT_EQ(items[0].id, 0xFFFFFFFFu);
    EXPECT_EQ(items[1].style, WS_CHILD | WS_VISIBLE | WS_TABSTOP | ES_AUTOHSCROLL);
    EXPECT_EQ(items[2].windowClass, u"SysTreeView32");
    EXPECT_EQ(items[2].exStyle, WS_EX_CLIENTEDGE);
    for (std::size_t at = 0; at < items.size(); ++at) {
        EXPECT_EQ(turned[at].x, 200 - items[at].x - items[at].width);
        EXPECT_EQ(turned[at].id, items[at].id);
        EXPECT_TRUE(turned[at].exStyle & WS_EX_RTLREADING);
    }
    EXPECT_EQ(turned[0].style & SS_TYPEMASK, SS_RIGHT);
    EXPECT_EQ(turned[3].style & (BS_LEFTTEXT | BS_TYPEMASK), BS_LEFTTEXT | BS_AUTOCHECKBOX);
}

namespace {

/// Runs the compiler on a script in a folder of its own; its answer, and the first line it wrote.
int compile(const std::string& script, std::string& line) {
    const auto folder = machineFolder() / "scripts";
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "bad.rc") << script;
    const auto compiler = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "resource_compiler";
    setenv("COMPILER", compiler.c_str(), 1);
    setenv("SCRIPTS", folder.c_str(), 1);
    FILE* const output = popen(R"("$COMPILER" "$SCRIPTS/bad.rc" "$SCRIPTS/out" 2>&1)", "r");
    char buffer[1000] = {};
    line = fgets(buffer, sizeof buffer, output) ? buffer : "";
    return WEXITSTATUS(pclose(output));
}

}  // namespace

TEST(ResourceCompiler, TakesPicturesOfAnyKind) {
    const auto folder = machineFolder() / "scripts";
    std::filesystem::create_directories(folder);
    QImage picture(3, 2, QImage::Format_ARGB32);
    picture.fill(qRgb(10, 20, 30));
    picture.setPixel(0, 1, 0);
    ASSERT_TRUE(picture.save(QString::fromStdString(folder / "clear.png")));
    ASSERT_TRUE(
        picture.convertToFormat(QImage::Format_RGB888).save(QString::fromStdString(folder / "plain.bmp")));
    std::string line;
    ASSERT_EQ(compile("1 BITMAP \"plain.bmp\"\n2 BITMAP \"clear.png\"\n3 ICON \"clear.png\"", line), 0)
        << line;

    std::ifstream in(folder / "out", std::ios::binary);
    const std::string data{std::istreambuf_iterator<char>(in), {}};
    ResourceEntry entries[4];
    ASSERT_GT(data.size(), sizeof(ResourceHeader) + sizeof entries);
    std::memcpy(entries, data.data() + sizeof(ResourceHeader), sizeof entries);
    const auto part = [&](int entry, std::size_t at, std::size_t size) {
        return data.substr(entries[entry].offset + at, size);
    };
    EXPECT_EQ(entries[0].size, 40u + 2 * 12);  // rows of three pixels, filled up to four bytes
    EXPECT_EQ(part(0, 40 + 12, 3), "\x1E\x14\x0A");
    EXPECT_EQ(entries[1].size, 40u + 2 * 12);
    EXPECT_EQ(part(1, 40, 8), std::string("\0\0\0\0\x1E\x14\x0A\xFF", 8));
    // The icon's picture comes first: its height counts the mask, which hides the first pixel of the lower
    // row.
    EXPECT_EQ(entries[2].size, 40u + 2 * 12 + 2 * 4);
    EXPECT_EQ(part(2, 8, 1), "\4");
    EXPECT_EQ(part(2, 40 + 24, 1), "\x80");
    EXPECT_EQ(entries[3].type, 14u);
    EXPECT_EQ(entries[3].name, 3u);
}

TEST(ResourceCompiler, NamesFileAndLineOfWhatIsWrong) {
    const struct {
        const char* script;
        const char* message;
    } cases[] = {
        {"\nSTRINGTABLE BEGIN\n IDS_X \"x\"\nEND", "bad.rc:3: no number is named IDS_X"},
        {"STRINGTABLE BEGIN\n 1 \"x", "bad.rc:2: this text has no closing quote"},
        {"STRINGTABLE BEGIN\n 1 \"x\"\n 1 \"y\"\nEND", "bad.rc:3: text 1 is there already in this language"},
        {"1 DIALOGEX 0,0,9,9\nBEGIN\n BUTTON 5\nEND", "bad.rc:3: no control begins with BUTTON"},
        {"\n2 DIALOGEX MIRRORS 1", "bad.rc:2: no dialog 1 to mirror"},
        {"1 BITMAP \"bad.rc\"", "bad.rc:1: "},
        {"#define A B\n#define B A\nA RCDATA BEGIN END", "this number is defined by itself"},
        {"#include \"bad.rc\"", "this file includes itself"},
    };
    for (const auto& one : cases) {
        std::string line;
        EXPECT_EQ(compile(one.script, line), 1);
        EXPECT_THAT(line, ::testing::HasSubstr(one.message));
    }
}
