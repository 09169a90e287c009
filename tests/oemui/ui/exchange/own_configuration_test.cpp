// A printer's own configuration, and the user's paper types in it.
#include <filesystem>
#include <fstream>

#include "exchange/configuration_files.h"
#include "exchange/custom_media_export.h"
#include "exchange/kfg_library.h"
#include "exchange/own_configuration.h"
#include "exchange/unattended_sheets.h"
#include "exchange_test.h"
#include "kernel/access_lists.h"
#include "kernel/paths.h"
#include "registry_value.h"
#include "testing/system.h"

using namespace exchange_tests;
using testing::ElementsAre;

namespace {

// Creates a printer's own configuration file and exports the user's paper types from the registry
// into it. The paper tests write entries with make, read them back through CustomMediaList and
// pass that list to exportCustomMedia, which works on a configuration made beforehand by
// makeOwnConfiguration. The results are read from the file through the configuration library, as
// options with numbered keywords. An entry's place in the list determines its number, so deleting
// one moves the later ones up.
struct OwnConfiguration : ExchangeTest {
    static std::filesystem::path file() { return platform::hostPath(configurationFileOf(kWide.name)); }
};

TEST_F(OwnConfiguration, IsANewFileThatFollowsNoLink) {
    ASSERT_TRUE(makeOwnConfiguration(kWide.name));
    const auto first = file();
    // The size rules out an empty file or a mere stub.
    EXPECT_GT(std::filesystem::file_size(first), 1000u);
    printer = Printer(kWide.name, PRINTER_ACCESS_USE);
    EXPECT_EQ(readPrinterText(printer.get(), nullptr, u"KFGExportOnly"), u"True");

    // Everybody may write in its folder, so somebody may have put a link there.
    const auto target = first.parent_path().parent_path() / "system";
    // The temporary stream closes at the end of this statement, so the nine bytes are on disk
    // before the link is made. The same size afterwards shows that nothing was written through the
    // link.
    std::ofstream(target) << "important";
    std::filesystem::remove(first);
    std::filesystem::create_symlink(target, first);
    EXPECT_TRUE(makeOwnConfiguration(kWide.name));
    EXPECT_EQ(file(), first) << "a printer keeps its name";
    EXPECT_FALSE(std::filesystem::is_symlink(first));
    EXPECT_EQ(std::filesystem::file_size(target), 9u);

    // Now the folder itself is a link. Replacing the file would not help here, since the new one
    // would land wherever the link leads, so the call has to fail.
    std::filesystem::remove_all(first.parent_path());
    std::filesystem::create_directory_symlink(target.parent_path(), first.parent_path());
    EXPECT_FALSE(makeOwnConfiguration(kWide.name));
}

// --- paper types

struct OwnPaper : OwnConfiguration {
    // Calling this again with the same key overwrites that entry's values, which the export test
    // uses to change a paper type.
    static void make(const WCHAR* key, const CustomMedium& medium) {
        RegistryKey entry;
        ASSERT_EQ(
            RegCreateKeyExW(HKEY_CURRENT_USER,
                            (std::u16string(u"Software\\Quorvane\\AddNewPaper\\MediaList\\") + key).c_str(),
                            0, nullptr, 0, KEY_ALL_ACCESS, nullptr, entry.receive(), nullptr),
            ERROR_SUCCESS);
        const auto write = [&](const WCHAR* name, const std::u16string& text) {
            // REG_SZ data is counted in bytes with its terminator: "Silk" takes 4 * 2 + 2 = 10.
            RegSetValueExW(entry.get(), name, 0, REG_SZ, reinterpret_cast<const BYTE*>(text.c_str()),
                           static_cast<DWORD>(text.size() * 2 + 2));
        };
        write(u"Name", medium.name);
        write(u"ICCProfile", medium.colourProfile);
        write(u"Category", medium.category);
        write(u"Quality", medium.quality);
    }
};

TEST_F(OwnPaper, TakesThePlacesThatTheDriverKeeps) {
    EXPECT_TRUE(CustomMediaList::read()->media().empty());
    // The lower-case category and quality show that case is ignored: "best" gives code 1 below,
    // and "photo rag" still finds its base paper.
    make(u"a", {u"Silk", u"silk.icc", u"photo rag", u"best"});
    make(u"b", {u"Map paper", u"Not Profiled", u"Plain paper", u"Draft"});
    make(u"c", {std::u16string(200, u'x'), u"", u"Glossy", u"MaxDPI"});
    auto list = *CustomMediaList::read();
    ASSERT_EQ(list.media().size(), 3u);
    // An entry with an unusable name keeps its place with an empty name, so the entries around it
    // keep their numbers.
    EXPECT_EQ(list.media()[2].name, u"") << "too long";
    EXPECT_EQ(qualityCode(list.media()[0]), 1);
    EXPECT_EQ(qualityCode(list.media()[1]), 0);
    // Keywords count from 1 and entries from 0, so number 02 is entry 1. Number 04 finds nothing,
    // since there are three entries.
    EXPECT_EQ(list.entryOf(u"zv_custom_media02"), 1u);
    EXPECT_FALSE(list.entryOf(u"ZV_CUSTOM_MEDIA04"));
    EXPECT_EQ(list.baseOf(0), u"ZV_BASE_MEDIA03");
    EXPECT_EQ(list.baseOf(2), u"");

    WCHAR names[5][64] = {u"Bond", u"ZV_CUSTOM_MEDIA01", u"ZV_CUSTOM_MEDIA02", u"ZV_CUSTOM_MEDIA04",
                          u"ZV_BASE_MEDIA01"};
    // The names are replaced in place. Ordinary text stays, keywords with a named entry take its
    // name, and unused places and base types become empty.
    list.nameOptions(names);
    const auto shown = [&](int i) { return std::u16string(names[i]); };
    EXPECT_THAT((std::vector{shown(0), shown(1), shown(2), shown(3), shown(4)}),
                ElementsAre(u"Bond", u"Silk", u"Map paper", u"", u""));
}

TEST_F(OwnPaper, ReplacesEarlierOnesInTheConfiguration) {
    ASSERT_TRUE(makeOwnConfiguration(kWide.name));
    printer = Printer(kWide.name, PRINTER_ALL_ACCESS);
    const auto exported = [&] {
        // The registry is read anew on each call, so changes made between exports take effect.
        return exportCustomMedia(*CustomMediaList::read(), printer.get(), kWide.name);
    };
    const auto options = [&] {
        const auto library =
            KfgLibrary::load(configurationFiles(printer.get()).library, KfgLibrary::Functions::All);
        // The query below does not mention the document, but it has to stay open while the library
        // answers. Being declared later, it is also closed before the library.
        const KfgDocument document = KfgDocument::ofFile(*library, configurationFileOf(kWide.name));
        return library->options(u"factory/printing/MediaType");
    };
    // Three entries with identical contents still have to give three options; duplicates are not
    // combined.
    for (const WCHAR* const key : {u"a", u"b", u"c"}) make(key, {u"Silk", u"silk.icc", u"Photo", u"Best"});
    const auto size = std::filesystem::file_size(file());
    const auto before = file().parent_path() / "before";
    // The hard link keeps naming the original file. Had the export written into that file, the
    // link would show the new size; an unchanged size means that a new file took its place.
    std::filesystem::create_hard_link(file(), before);
    const auto rights = platform::accessOf(configurationFileOf(kWide.name));
    EXPECT_TRUE(exported());
    EXPECT_EQ(options().size(), 3u);
    EXPECT_EQ(std::filesystem::file_size(before), size) << "whoever is stopped leaves the earlier one whole";
    // Without this check, two empty results would compare equal and prove nothing about the
    // rights.
    EXPECT_FALSE(rights.empty());
    EXPECT_EQ(platform::accessOf(configurationFileOf(kWide.name)), rights);
    RegDeleteKeyW(HKEY_CURRENT_USER, u"Software\\Quorvane\\AddNewPaper\\MediaList\\a");
    // Quotes, angle brackets and ampersands have to be escaped on export, or the file could not be
    // read back. With "a" gone, "b" and "c" become numbers 01 and 02.
    make(u"b", {u"\"Silk\" <2> & more", u"a&b.icc", u"Canvas", u"Normal"});
    EXPECT_TRUE(exported());
    EXPECT_THAT(options(), ElementsAre(u"ZV_CUSTOM_MEDIA01", u"ZV_CUSTOM_MEDIA02"));

    // One entry with an unknown category makes the whole export fail, and the file keeps its two
    // earlier options.
    make(u"c", {u"Silk", u"silk.icc", u"Unheard of", u"Best"});
    EXPECT_FALSE(exported());
    EXPECT_EQ(options().size(), 2u);
    // The bad entry goes first, so that the next failure can come only from the active-export
    // mark.
    RegDeleteKeyW(HKEY_CURRENT_USER, u"Software\\Quorvane\\AddNewPaper\\MediaList\\c");
    writePrinterNumber(printer.get(), nullptr, u"KFGExportActive", 1);
    EXPECT_FALSE(exported());
}

/// It takes only options that it lists, and lists these by the driver's keywords.
TEST_F(OwnPaper, IsChosenThereAsItIsListed) {
    make(u"a", {u"Silk", u"silk.icc", u"Photo", u"Best"});
    ASSERT_TRUE(makeOwnConfiguration(kPhoto.name));
    DevmodeBuffer settings = confirmDocumentSheet(nullptr, kPhoto.name, nullptr);
    constexpr DWORD kFirstOwn = 401;
    settings.get()->dmMediaType = kFirstOwn;
    platform::useSystem({.processPath = u"C:\\WINDOWS\\explorer.exe"});
    settings = confirmDocumentSheet(nullptr, kPhoto.name, settings.get());
    EXPECT_EQ(settings.get()->dmMediaType, kFirstOwn);
    printer = Printer(kPhoto.name, PRINTER_ALL_ACCESS);
    const auto library =
        KfgLibrary::load(configurationFiles(printer.get()).library, KfgLibrary::Functions::All);
    const KfgDocument document = KfgDocument::ofFile(*library, configurationFileOf(kPhoto.name));
    (*library)->KFGSetContext(u"Printing");
    // This name is relative to the context set just before, unlike the full path in the export
    // test. Type 401 has to be stored as the first custom keyword.
    EXPECT_EQ(library->value(u"MediaType"), u"ZV_CUSTOM_MEDIA01");
}

}  // namespace
