/*
 * Checks what showPreview hands to the component that displays the pages, and what it answers. The
 * fixture registers a printer, a device with fixed measures and an export that records the block
 * and its entries in globals, which SetUp clears for each test. A test changes devmode, settings
 * or job, calls show and compares the record. With major version 5 no notification is sent; with 6
 * the same data travels in one. The last test calls the entry point of the dialogs' library
 * directly.
 */
#include "preview.h"

#include <gmock/gmock.h>

#include <fstream>

#include "draw/device.h"
#include "kernel/machine.h"
#include "kernel/paths.h"
#include "preview_component.h"
#include "testing/notifications.h"
#include "testing/printers.h"
#include "testing/system.h"
#include "text.h"

namespace {
constexpr WCHAR kPrinter[] = u"Test printer";

/// Paper of 8.5 × 11 inches at 600 × 300 dots per inch.
class Paper : public platform::draw::Device {
public:
    QPaintDevice* canvas() override { return nullptr; }
    // The two resolutions differ on purpose of the check below: 3300 rows are 11 inches at 300
    // dots, but would be 5.5 at the horizontal 600. Other indexes, the left offset among them,
    // give 0.
    int capability(int index) const override {
        switch (index) {
            case LOGPIXELSX:
                return 600;
            case LOGPIXELSY:
                return 300;
            case PHYSICALWIDTH:
                return 5100;
            case PHYSICALHEIGHT:
                return 3300;
            case PHYSICALOFFSETY:
                return 50;
            default:
                return 0;
        }
    }
};

// What reached the preview component.
PreviewBlock shown;
std::vector<PreviewPageEntry> shownEntries;
BOOL userPrints = TRUE;
BOOL showPictures(PreviewBlock block) {
    shown = block;
    // Copies the entries, since the block holds just a pointer to them. A null pointer gives an
    // empty list whatever sheetCount says.
    shownEntries.assign(block.entries, block.entries + (block.entries ? block.sheetCount : 0));
    return userPrints;
}

class Preview : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        platform::TestPrinter printer;
        printer.driver.name = u"Any";
        printer.driver.driverFile = u"C:\\driver\\any.dll";
        platform::addPrinter(printer);
        // The host of the desktop runs the dialogs' library.
        const auto folder = platform::hostPath(platform::kDriverFolder);
        // The folder must exist before the link is made in it, and create_symlink throws if the
        // link is already there.
        std::filesystem::create_directories(folder);
        std::filesystem::create_symlink(platform::driverDisk() / "doravik.dll", folder / "pelmora.dll");
        platform::addModule(u"calvane.dll",
                            {{"BDisplayZVPrintPreview", reinterpret_cast<void*>(&showPictures)}});
        shown = {};
        shownEntries.clear();
        userPrints = TRUE;
        context = platform::draw::createContext(std::make_shared<Paper>());

        devmode.dmSize = sizeof devmode;
        devmode.dmPaperSize = DMPAPER_LETTER;
        devmode.dmOrientation = DMORIENT_PORTRAIT;
        // The number returns in the name of the picture file, as j0007.
        job.id = 7;
        job.queue = kPrinter;
        job.document = u"Report";
        job.printer = context;
        job.devmode = &devmode;
        job.settings = &settings;
        job.setUpSide = [this](DWORD page) {
            sidesSetUp.push_back(page);
            return &devmode;
        };
    }
    void TearDown() override {
        DeleteDC(context);
        platform::useMachineFolder({});
    }
    bool show(DWORD pages, int perSide = 1) {
        sidesSetUp.clear();
        job.pageCount = pages;
        job.placedPerSide = perSide;
        return showPreview(job);
    }

    HDC context = nullptr;
    DEVMODEW devmode{};
    DriverJobSettings settings{};
    // Points to the devmode and settings above, so a test changes the next preview by writing to
    // those members.
    PreviewedJob job;
    std::vector<DWORD> sidesSetUp;
};

TEST_F(Preview, ShowsEverySideInEitherSystem) {
    WCHAR folder[MAX_PATH];
    ASSERT_TRUE(GetTempPathW(MAX_PATH, folder));
    BITMAPINFOHEADER header{.biSize = sizeof header, .biWidth = 85, .biHeight = -110};
    std::filesystem::create_directories(platform::hostPath(folder));
    std::ofstream picture(platform::hostPath(folder + std::u16string(u"[j0007]-[p02].bmp")),
                          std::ios::binary);
    // Two letters and twelve spaces fill the 14 bytes of a bitmap's file header. No pixels follow
    // the info header, so the size can come from that header alone.
    picture << "BM" << std::string(12, ' ');
    picture.write(reinterpret_cast<const char*>(&header), sizeof header);
    picture.close();

    settings.manualDuplex = settings.shortEdgeBinding = 1;
    for (const DWORD system : {5, 6}) {
        platform::useSystem({.majorVersion = system});
        for (const BOOL answer : {FALSE, TRUE}) {
            userPrints = answer;
            EXPECT_EQ(show(9, 4), answer != FALSE);
        }
        EXPECT_EQ(textIn(shown.printer), kPrinter);
        EXPECT_EQ(textIn(shown.document), u"Report");
        EXPECT_EQ(textIn(shown.statusLibrary), u"C:\\driver\\tamsel.DLL");
        EXPECT_EQ(shown.duplex, DMDUP_HORIZONTAL);
        EXPECT_EQ(shown.shortEdge, 1);
        // Nine pages at four a side begin sides at 1, 5 and 9; then the first side is set up once
        // more. Since show clears the list, this is the last call alone.
        EXPECT_THAT(sidesSetUp, testing::ElementsAre(1, 5, 9, 1));
        ASSERT_EQ(shownEntries.size(), 3u);
        const PreviewPageEntry& second = shownEntries[1];
        EXPECT_EQ(second.sheetWidth / second.sheetHeight, 8.5f / 11);
        EXPECT_EQ(second.topOffset + second.heightBelow, second.sheetHeight);
        // The p02 in the file name counts sides, not pages: the second side, which begins with
        // page 5, gets the picture. Its negative height, which marks rows stored from the top,
        // arrives as 110.
        EXPECT_EQ(second.bitmapWidth, 85);
        EXPECT_EQ(second.bitmapHeight, 110);
        EXPECT_EQ(shownEntries[2].bitmapWidth, 0);
        EXPECT_EQ(platform::sentNotifications().size(), system == 6 ? 2u : 0u);
    }
    const auto sent = platform::sentNotifications().back();
    EXPECT_EQ((sent.xml.size() + 1) * 2 + sizeof(PreviewBlock), 2992u);  // where readers find the entries
    PreviewBlock block;
    std::memcpy(&block, sent.block.data(), sizeof block);
    EXPECT_EQ(block.entries, nullptr);  // an address of the spooler is nobody's business
}

TEST_F(Preview, ShowsBothSidesOnlyWhereTheyArePrinted) {
    devmode.dmDuplex = DMDUP_VERTICAL;
    // Without DM_DUPLEX in dmFields the value in dmDuplex doesn't count, and the preview shows
    // single sides.
    for (const DWORD fields : {DWORD{DM_DUPLEX}, DWORD{0}}) {
        devmode.dmFields = fields;
        EXPECT_TRUE(show(2));
        EXPECT_EQ(shown.duplex, fields ? DMDUP_VERTICAL : DMDUP_SIMPLEX);
        EXPECT_EQ(shown.longEdge, fields ? 1 : 0);
    }
}

TEST_F(Preview, CountsSidesAsTheyWillBePrinted) {
    // Nine booklet pages are filled up to twelve, two a side, so six sides. A poster multiplies
    // pages by the tiles switched on, 3 × 3 = 9 for three of them. Counts above 8000 are cut to
    // 8000.
    const struct {
        const char* name;
        DWORD pages;
        int perSide;
        int booklet;
        int tiles;
        std::size_t sides;
    } cases[] = {{"booklet", 9, 2, 1, 0, 6},        {"booklet of one page", 1, 1, 1, 0, 1},
                 {"poster", 3, 1, 0, 4, 12},        {"some tiles of a poster", 3, 1, 0, 3, 9},
                 {"too many", 9000, 1, 0, 0, 8000}, {"two on a side", 5, 2, 0, 0, 3}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        settings = {};
        settings.bookletRequested = one.booklet;
        settings.posterOn = one.tiles > 0;
        std::fill_n(settings.posterTiles, one.tiles, 1);
        EXPECT_TRUE(show(one.pages, one.perSide));
        EXPECT_EQ(shownEntries.size(), one.sides);
        // Two pages lie across their sheet.
        EXPECT_EQ(shownEntries[0].orientation, one.perSide == 2 ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT);
    }
}

// The user would agree to print in each case, so a false answer comes from the refusal. The page
// setup and the queue are put back before the next case; the notification host stays changed,
// which system 5 doesn't use.
TEST_F(Preview, RefusesWhatItCantShow) {
    EXPECT_FALSE(show(0));
    const auto setUp = std::exchange(job.setUpSide, [](DWORD) { return nullptr; });
    EXPECT_FALSE(show(1));
    job.setUpSide = setUp;
    job.queue = u"No such printer";
    EXPECT_FALSE(show(1));
    job.queue = kPrinter;
    platform::useSystem({.majorVersion = 6});
    platform::useNotificationHost({platform::NotificationHost::CloseWithoutData});
    EXPECT_FALSE(show(1));
    platform::useSystem({.majorVersion = 5});
    platform::hideExport(u"calvane.dll", "BDisplayZVPrintPreview");
    EXPECT_FALSE(show(1));
}

/// The desktop's host gives the entry point whatever was sent.
TEST_F(Preview, TakesNoMoreEntriesThanASenderMayHave) {
    const HMODULE dialogs = LoadLibraryW(u"doravik.dll");
    ASSERT_TRUE(dialogs);
    const auto run = reinterpret_cast<LPWSTR (*)(const void*)>(
        GetProcAddress(dialogs, "EvtDlgAsyncUIEntryPointPrintPreview"));
    PreviewBlock block{};
    copyText(block.printer, kPrinter);
    // Zero entries are accepted and the user's consent gives OK. A negative count or one above
    // 8000 is answered with Cancel, although entries is null throughout.
    for (const int count : {0, -1, 8001, 0x7FFFFFFF}) {
        block.sheetCount = count;
        const LPWSTR answer = run(&block);
        EXPECT_EQ(std::u16string_view(answer), count == 0 ? u"OK" : u"Cancel") << count;
        // The answer belongs to the caller and is freed after the comparison, which still reads
        // it.
        LocalFree(answer);
    }
    EXPECT_TRUE(shownEntries.empty());
    FreeLibrary(dialogs);
}
}  // namespace
