// The sample printers as a person meets them: installed, their preferences opened and changed.
#include <winspool.h>

#include <cstdlib>
#include <fstream>
#include <regex>

#include "drivercore/job_settings.h"
#include "drivercore/options.h"
#include "drivercore/packages.h"
#include "kernel/machine.h"
#include "kernel/text.h"
#include "spooler/install.h"
#include "support.h"
#include "testing/windows.h"

using namespace platform::testing;
using platform::drivercore::DevmodeBlock;

namespace {

constexpr int kTree = 1001;
constexpr int kValue = 2000;

HTREEITEM next(HWND tree, HTREEITEM item, UINT relation) {
    return reinterpret_cast<HTREEITEM>(
        SendMessageW(tree, TVM_GETNEXTITEM, relation, reinterpret_cast<LPARAM>(item)));
}
TVITEMW entry(HWND tree, HTREEITEM item, std::u16string& text) {
    text.resize(200);
    TVITEMW read{.mask = TVIF_TEXT | TVIF_STATE,
                 .hItem = item,
                 .stateMask = TVIS_OVERLAYMASK,
                 .pszText = text.data(),
                 .cchTextMax = 200};
    SendMessageW(tree, TVM_GETITEMW, 0, reinterpret_cast<LPARAM>(&read));
    text.resize(text.find(u'\0'));
    return read;
}
/// The entry whose line begins with a text, anywhere below an item.
HTREEITEM find(HWND tree, std::u16string_view start, HTREEITEM below = nullptr) {
    for (HTREEITEM item = next(tree, below, below ? TVGN_CHILD : TVGN_ROOT); item;
         item = next(tree, item, TVGN_NEXT)) {
        std::u16string text;
        entry(tree, item, text);
        if (text.starts_with(start)) return item;
        if (HTREEITEM found = find(tree, start, item)) return found;
    }
    return nullptr;
}

void choose(HWND page, std::u16string_view feature, std::u16string_view option) {
    const HWND tree = GetDlgItem(page, kTree);
    SendMessageW(tree, TVM_SELECTITEM, TVGN_CARET, reinterpret_cast<LPARAM>(find(tree, feature)));
    pump();
    EXPECT_TRUE(chooseEntry(page, kValue, option)) << platform::toUtf8(option);
}

class Preferences : public testing::Test {
protected:
    void SetUp() override {
        platform::useMachineFolder({});
        platform::spooler::installPrinters();
        ASSERT_TRUE(OpenPrinterW(name.data(), &printer, nullptr));
        devmode = DevmodeBlock(static_cast<std::size_t>(
            DocumentPropertiesW(nullptr, printer, name.data(), nullptr, nullptr, 0)));
        ASSERT_EQ(DocumentPropertiesW(nullptr, printer, name.data(), devmode.get(), nullptr, DM_OUT_BUFFER),
                  IDOK);
    }
    void TearDown() override {
        ClosePrinter(printer);
        platform::useMachineFolder({});
    }
    /// Opens the sheet on its tree of options.
    LONG show(const std::function<void(HWND sheet, HWND page)>& act) {
        whenDialogOpens([&](HWND window) { return textOf(window).starts_with(name); },
                        [&](HWND sheet) {
                            act(sheet,
                                reinterpret_cast<HWND>(SendMessageW(sheet, PSM_GETCURRENTPAGEHWND, 0, 0)));
                        });
        return DocumentPropertiesW(GetDesktopWindow(), printer, name.data(), devmode.get(), devmode.get(),
                                   DM_IN_BUFFER | DM_IN_PROMPT | DM_OUT_BUFFER);
    }

    std::u16string name = u"Quorvane Officeline C640";
    HANDLE printer = nullptr;
    DevmodeBlock devmode;
};

}  // namespace

TEST_F(Preferences, ShowConflictsAndKeepWhatIsChosen) {
    const LONG confirmed = show([&](HWND sheet, HWND page) {
        const HWND tree = GetDlgItem(page, kTree);
        choose(page, u"Print on both sides", u"Flip on long edge");
        choose(page, u"Paper type", u"Transparency");
        std::u16string line;
        EXPECT_NE(entry(tree, find(tree, u"Print on both sides"), line).state & TVIS_OVERLAYMASK, 0u)
            << platform::toUtf8(line);
        if (const char* folder = std::getenv("PICTURES"))
            savePicture(sheet, std::string(folder) + "/preferences.png");
        choose(page, u"Paper type", u"Labels");
        choose(page, u"Print on both sides", u"Off");
        EXPECT_TRUE(click(sheet, IDOK));
    });
    EXPECT_EQ(confirmed, IDOK);
    EXPECT_EQ(platform::drivercore::jobSettings(name, devmode.get())->options.at("MediaType"), "LABELS");
    const LONG cancelled = show([&](HWND sheet, HWND page) {
        EXPECT_NE(find(GetDlgItem(page, kTree), u"Paper type: Labels"), nullptr);
        choose(page, u"Paper type", u"Plain");
        EXPECT_TRUE(click(sheet, IDCANCEL));
    });
    EXPECT_EQ(cancelled, IDCANCEL);
    EXPECT_EQ(platform::drivercore::jobSettings(name, devmode.get())->options.at("MediaType"), "LABELS");
}

TEST(SamplePrinters, CanAlwaysBeBroughtToPeace) {
    const auto packages = platform::drivercore::packagesIn(platform::driverDisk());
    EXPECT_EQ(packages.size(), 4u);
    for (const auto& package : packages) {
        const auto description = platform::drivercore::readDescription(platform::driverDisk() /
                                                                       platform::toUtf8(package.dataFile));
        platform::drivercore::Choices choices(description);
        EXPECT_FALSE(choices.hasConflict()) << description->modelName;
        std::uint32_t random = 7;
        for (int round = 0; round < 200; ++round) {
            for (int i = 0; i < static_cast<int>(description->features.size()); ++i) {
                random = random * 1664525 + 1013904223;
                choices.choose(
                    i, static_cast<int>((random >> 8) %
                                        description->features[static_cast<std::size_t>(i)].options.size()));
            }
            choices.resolve();
            for (int i = 0; i < static_cast<int>(description->features.size()); ++i)
                EXPECT_FALSE(choices.conflicts(i, choices.chosen(i)) &&
                             !description->features[static_cast<std::size_t>(i)].printerWide)
                    << description->modelName << " "
                    << description->features[static_cast<std::size_t>(i)].keyword;
        }
        for (const std::u16string& file : package.dependentFiles) {
            // Libraries are built, the rest must have come along.
            const bool exists = std::filesystem::exists(platform::driverDisk() / platform::toUtf8(file));
            EXPECT_TRUE(exists || platform::foldCase(file).ends_with(u".dll")) << platform::toUtf8(file);
        }
    }
}

TEST(SamplePrinters, FeatureFilesNameWhatThePrinterHas) {
    for (const auto& package : platform::drivercore::packagesIn(platform::driverDisk())) {
        const std::filesystem::path file = platform::driverDisk() / platform::toUtf8(package.dataFile);
        const auto description = platform::drivercore::readDescription(file);
        std::ifstream in(std::filesystem::path(file).replace_extension(".xml"));
        const std::string text{std::istreambuf_iterator<char>(in), {}};
        const std::regex choice("<(?:select_option|setting)>([^.<]*)\\.([^<]*)<");
        int count = 0;
        for (std::sregex_iterator found(text.begin(), text.end(), choice), end; found != end;
             ++found, ++count) {
            // How a booklet is bound is the page's own choice beside the driver's.
            if (found->str(2).ends_with("EdgeBinding")) continue;
            const int feature = description->featureIndex((*found)[1].str());
            ASSERT_GE(feature, 0) << found->str();
            // How a shortcut asks for a booklet; the driver has no such option.
            if ((*found)[2].str().ends_with("EdgeBinding")) continue;
            EXPECT_GE(platform::drivercore::optionIndex(
                          description->features[static_cast<std::size_t>(feature)], (*found)[2].str()),
                      0)
                << found->str();
        }
        EXPECT_GT(count, 0) << file;
    }
}
