// Choices in any order, on all pages of each printer and among all its options.
// What was chosen last holds, a look at the other pages changes nothing, and
// neither does confirming a sheet as it opened. The sheet's picture shows what is
// printed then, sheet by sheet. WALKS=50 in the environment takes that many ways
// through each printer's sheet. STORY=FILE tells there what was chosen, confirmed and
// printed; scripts/compare builds this file with earlier commits, whose helpers may
// know less.
#include <array>
#include <cstdlib>
#include <fstream>
#include <map>
#include <random>
#include <set>

#include "../page_sheet.h"
#include "../seen_sheet.h"
#include "cells.h"
#include "escape_blocks.h"
#include "owned.h"
#include "printer_data.h"
#include "resources/colour_page.h"
#include "resources/group_controls.h"
#include "resources/job_storage_page.h"
#include "resources/paper_page.h"
#include "sheets/sheet_picture.h"

using namespace page_tests;
using platform::testing::click;
using platform::testing::currentPage;

namespace {
using Options = std::map<std::string, std::string>;

/// Choices that count once something else is typed, and the one that brings the
/// paper of single pages.
const std::set<int> kOnlyWithMore = {IDC_RB_SCALING,    IDC_RB_MANUAL,      IDC_CHK_MEDIA_PAPER_DIFF,
                                     IDC_CHK_REQ_PIN,   IDC_RB_USER_CUSTOM, IDC_RB_JOB_CUSTOM,
                                     IDC_RB_PRIVATE_JOB};

/// Choices that say on which side of which sheet a page lies. Many others stand around them.
const std::set<int> kSides = {IDC_CHK_DUPLEX, IDC_CHK_USE_AUTO_DUPLEX_UNIT, IDC_CBO_BOOKLET_PRINTING,
                              IDC_CBO_PAGES_PER_SHEET};

std::string textOfEntry(HWND list, WPARAM entry) {
    WCHAR text[256] = {};
    SendMessageW(list, CB_GETLBTEXT, entry, reinterpret_cast<LPARAM>(text));
    return platform::toUtf8(text);
}

unsigned wantedWalks() {
    const char* const wanted = std::getenv("WALKS");
    return wanted ? static_cast<unsigned>(std::atoi(wanted)) : 1;
}

const char* storyFile() {
    return std::getenv("STORY");
}

// --- in which sheets a document comes out

using Sheet = std::array<std::set<DWORD>, 2>;  // the pages on its front and on its back
using Sheets = std::vector<Sheet>;

Sheets copied(const Sheets& sheets, std::size_t copies, bool collated) {
    Sheets all;
    for (std::size_t i = 0; i < sheets.size() * copies; ++i)
        all.push_back(sheets[collated ? i % sheets.size() : i / copies]);
    return all;
}

bool isTurnedByHand(const platform::PrintLog& log) {
    const auto notices = log.escapesOf(escape::kSheetCount);
    return !notices.empty() && notices.back().block<SheetCountNotice>().secondSides;
}

/// Where both sides are printed by hand, as somebody finds them who puts the stack back as it came out.
Sheets printedSheets(const platform::PrintLog& log, bool faceUp) {
    Sheets sheets;
    for (const platform::PrintedSide& side : log.sides) {
        if (!side.back) sheets.emplace_back();
        for (const platform::PlayedPage& page : side.pages) sheets.back()[side.back].insert(page.page);
    }
    const platform::PrintedSide& first = log.sides.at(0);
    sheets =
        copied(sheets, static_cast<std::size_t>(first.copies), first.settings().dmCollate == DMCOLLATE_TRUE);
    if (!isTurnedByHand(log)) return sheets;
    const std::size_t count = sheets.size() / 2;
    for (std::size_t i = 0; i < count; ++i) sheets[count - 1 - i][1] = sheets[count + i][0];
    sheets.resize(count);
    if (faceUp) std::ranges::reverse(sheets);
    return sheets;
}

/// As the picture has it: the first page first, once.
Sheets sheetsInPicture(const PreviewSettings& picture, DWORD pages) {
    if (picture.booklet) return {{{{1, 8}, {2, 7}}}, {{{3, 6}, {4, 5}}}};
    const auto perSide = static_cast<DWORD>(pagesOfCode(picture.pagesPerSheetCode));
    const DWORD sides = picture.duplex == DMDUP_SIMPLEX ? 1 : 2;
    Sheets sheets((pages - 1) / perSide / sides + 1);
    for (DWORD page = 1; page <= pages; ++page) {
        const DWORD side = (page - 1) / perSide;
        sheets[side / sides][side % sides].insert(page);
    }
    if (!picture.poster) return sheets;
    const int perEdge = posterTilesPerSide(picture.posterSize);
    const auto* const tiles = picture.posterTiles.begin();
    const auto printed = std::count(tiles, tiles + perEdge * perEdge, true);
    return copied(sheets, static_cast<std::size_t>(printed), false);
}

/// "1 2 / 3 4 | 5 / | ".
std::string inWords(const Sheets& sheets) {
    std::string words;
    for (const auto& [front, back] : sheets) {
        for (const DWORD page : front) words += std::to_string(page) + " ";
        words += "/ ";
        for (const DWORD page : back) words += std::to_string(page) + " ";
        words += "| ";
    }
    return words;
}

class AnyOrder : public PageTest {
protected:
    void takeSheet(HWND opened) {
        sheet = opened;
        context = nullptr;
        for (int place = 0; !context && place < pages(); ++place)
            if (const Page* const page = pageObject(turnTo(place))) context = &contextOf(*page);
    }
    HWND turnTo(int place) const {
        SendMessageW(sheet, PSM_SETCURSEL, static_cast<WPARAM>(place), 0);
        return currentPage(sheet);
    }
    int pages() const {
        int count = 0;
        while (SendMessageW(sheet, PSM_INDEXTOPAGE, static_cast<WPARAM>(count), 0)) ++count;
        return count;
    }
    int any(std::size_t count) { return static_cast<int>(random() % count); }

    /// By name, after each page had its turn.
    Options lookAround() const {
        for (int place = 0; place < pages(); ++place) turnTo(place);
        return chosenOptions();
    }
    Options chosenOptions() const {
        Options chosen;
        for (DWORD i = 0; i < context->core->cDrvOptItems; ++i) {
            const OPTITEM& item = context->core->pDrvOptItems[i];
            const OPTPARAM* const option = optionAt(item, item.Sel);
            if (option && nameOf(*option) && !IS_INTRESOURCE(item.pName))
                chosen[platform::toUtf8(item.pName)] = platform::toUtf8(nameOf(*option));
        }
        return chosen;
    }

    void choosePageOrder() {
        const OPTITEM* const order = context->options().findById(DMPUB_PAGEORDER);
        const OPTPARAM* const lastFirst = order ? optionAt(*order, any(2)) : nullptr;
        if (lastFirst && page_tests::choose(currentPage(sheet), order->pName, nameOf(*lastFirst)))
            story += platform::toUtf8(nameOf(*lastFirst)) + ", ";
    }
    void chooseSomething() {
        const HWND page = turnTo(any(static_cast<std::size_t>(pages())));
        const Page* const object = pageObject(page);
        std::vector<SettingRow> rows;
        for (const SettingRow& row : object ? object->allRows() : std::vector<SettingRow>())
            if ((row.kind == RowKind::List || row.kind == RowKind::Check || row.kind == RowKind::Radio) &&
                isShown(page, row.control) && isEnabled(page, row.control) &&
                !kOnlyWithMore.contains(row.control))
                rows.push_back(row);
        const auto isOther = [](const SettingRow& row) { return !kSides.contains(row.control); };
        if (any(2) && !std::ranges::all_of(rows, isOther)) std::erase_if(rows, isOther);
        if (!rows.empty()) return choose(page, rows[static_cast<std::size_t>(any(rows.size()))]);
        if (!object) chooseAmongAll(page);
    }
    void choose(HWND page, const SettingRow& row) {
        const HWND control = GetDlgItem(page, row.control);
        const Options before = chosenOptions();
        platform::testing::takeMessageBoxes();
        if (row.kind != RowKind::List) {
            story += std::to_string(row.control) + ", ";
            if (!isChecked(page, row.control)) {
                EXPECT_TRUE(click(control)) << story;
                EXPECT_TRUE(isChecked(page, row.control) || isDeclined(before)) << story;
            }
            return;
        }
        const auto entries = SendMessageW(control, CB_GETCOUNT, 0, 0);
        const auto entry = static_cast<WPARAM>(entries > 0 ? any(static_cast<std::size_t>(entries)) : 0);
        // The others lead to a dialog.
        if (entries <= 0 || SendMessageW(control, CB_GETITEMDATA, entry, 0) < 0) return;
        const std::string wanted = textOfEntry(control, entry);
        story += std::to_string(row.control) + " " + wanted + ", ";
        EXPECT_TRUE(platform::testing::chooseEntry(page, row.control, platform::toUtf16(wanted))) << story;
        if (shown(page, row.control) != wanted) EXPECT_TRUE(isDeclined(before)) << story;
    }
    /// It would have changed what an administrator locked. Then nothing changes at all.
    bool isDeclined(const Options& before) {
        const auto told = platform::testing::takeMessageBoxes();
        const bool isLocked = std::ranges::any_of(told, [](const auto& message) {
            return message.text.find(u"Your administrator") != std::u16string::npos;
        });
        if (isLocked) EXPECT_EQ(chosenOptions(), before) << story;
        if (isLocked) story += "(declined) ";
        return isLocked;
    }
    void chooseAmongAll(HWND page) {
        const DWORD count = context->core->cDrvOptItems;
        const OPTITEM& item = context->core->pDrvOptItems[any(count)];
        const OPTPARAM* const option =
            optionAt(item, any(static_cast<std::size_t>(std::max(optionCount(item), 1))));
        if (item.Flags & (OPTIF_HIDE | OPTIF_DISABLED) || IS_INTRESOURCE(item.pName) || !option ||
            !nameOf(*option) || option->Flags & OPTPF_HIDE)
            return;
        story += platform::toUtf8(item.pName) + " " + platform::toUtf8(nameOf(*option)) + ", ";
        platform::testing::chooseOption(page, item.pName, nameOf(*option));
    }

    /// A story has all ways in it.
    bool goesOn() const { return !HasFailure() || storyFile(); }
    /// As many as are wanted, through each printer's sheet.
    void takeWalks(const std::function<void(PageSheet& preferences)>& take) {
        const unsigned walks = wantedWalks();
        platform::testing::answerAllMessageBoxes(IDOK);
        for (const auto& [description, printer] : platform::testing::samplePrinters())
            for (unsigned walk = 1; walk <= walks && goesOn(); ++walk) {
                story = platform::toUtf8(printer) + " " + std::to_string(walk) + ": ";
                std::seed_seq seed(story.begin(), story.end());
                random.seed(seed);
                PageSheet preferences(printer);
                take(preferences);
            }
    }

    /// A line for each option and side. Pages have their middle and size there, in percent.
    void tell(const PageSheet& preferences, const platform::PrintLog& log) const {
        if (!storyFile()) return;
        std::ofstream file(storyFile(), std::ios::app);
        file << story << "\n";
        const auto job = platform::drivercore::jobSettings(preferences.name, preferences.devmode.get());
        for (const auto& [feature, option] : job->options) file << "  " << feature << " " << option << "\n";
        const auto percent = [](double part) { return " " + std::to_string(std::lround(100 * part)); };
        for (const platform::PrintedSide& side : log.sides) {
            file << (side.back ? "  back" : "  front") << " x" << side.copies << ", " << side.paper.cx / 1000
                 << "x" << side.paper.cy / 1000 << " mm from " << side.settings().dmDefaultSource;
            Middles middles = side.pages.empty() ? Middles() : middlesOnPaper(side, preferences.name);
            for (const platform::PlayedPage& page : side.pages)
                file << ", page " << page.page << percent(middles[page.page].x())
                     << percent(middles[page.page].y())
                     << percent(std::hypot(page.world.eM11, page.world.eM12))
                     << percent(std::hypot(page.world.eM21, page.world.eM22));
            file << "\n";
        }
    }

    /// In as many copies as a program asks for. A person confirms every dialog meanwhile.
    platform::PrintLog print(PageSheet& preferences, int pages) {
        const PrivateDevmode& settings = preferences.settings();
        const bool asks[] = {preferences.option("ZVPrintPreview") == "TRUE", settings.manualTwoSided != 0,
                             settings.retentionMode && settings.showJobId};
        for (auto dialogs = std::ranges::count(asks, true); dialogs > 0; --dialogs)
            platform::testing::whenDialogOpens(
                [](HWND dialog) { return GetDlgItem(dialog, IDOK) != nullptr; },
                [](HWND dialog) { click(dialog, IDOK); });
        preferences.devmode->dmFields |= DM_COPIES | DM_COLLATE;
        preferences.devmode->dmCopies = static_cast<SHORT>(1 + any(2));
        preferences.devmode->dmCollate = static_cast<SHORT>(any(2));
        platform::PrintLog log = preferences.print(pages);
        std::erase_if(log.sides, [](const platform::PrintedSide& side) { return side.preview; });
        return log;
    }

    void expectPrinted(const PreviewSettings& picture, PageSheet& preferences) {
        const int count = picture.booklet ? 8 : std::max(5, pagesOfCode(picture.pagesPerSheetCode) + 1);
        const platform::PrintLog log = print(preferences, count);
        tell(preferences, log);
        ASSERT_FALSE(log.sides.empty()) << story;
        expectSheets(picture, preferences, log, static_cast<DWORD>(count));
        const auto side = std::ranges::find_if(log.sides, [](const platform::PrintedSide& each) {
            return std::ranges::find(each.pages, 1u, &platform::PlayedPage::page) != each.pages.end();
        });
        ASSERT_NE(side, log.sides.end()) << story;
        const Marks shown = marksInPicture(picture), made = marksOnPaper(*side);
        // The picture draws some twice.
        EXPECT_EQ(std::set(shown.begin(), shown.end()), std::set(made.begin(), made.end())) << story;
        // Only part of the page is there, or its paper is as long as its text.
        if (picture.poster || picture.saveRollPaper) return;
        const Middles printed = middlesOnPaper(*side, preferences.name);
        for (const auto& [page, middle] : middlesInPicture(picture, static_cast<DWORD>(count))) {
            constexpr double kNear = 0.08;  // margins differ, and the picture has wider gaps
            const QPointF off = printed.contains(page) ? printed.at(page) - middle : QPointF(1, 1);
            EXPECT_TRUE(std::abs(off.x()) < kNear && std::abs(off.y()) < kNear) << page << " " << story;
        }
    }

    /// Each page comes as often as it was asked for, in order, and no sheet is empty.
    void expectSheets(const PreviewSettings& picture, const PageSheet& preferences,
                      const platform::PrintLog& log, DWORD pages) const {
        const DEVMODEW& asked = *preferences.devmode.get();
        const PrivateDevmode* const block = settingsBlockOf(&asked);
        const std::string face = preferences.option("FaceControl");  // else the printer has one way
        const bool faceUp = face.empty() ? block && block->outputFaceUp : face == "FaceUp";
        Sheets wanted = sheetsInPicture(picture, pages), printed = printedSheets(log, faceUp);
        // A pile that was turned by hand is in order when it comes out face up, and when it is to be folded.
        const bool comesInOrder = isTurnedByHand(log) && (faceUp || picture.booklet);
        if (preferences.option("PageOrder") == "BackToFront" && !comesInOrder) {
            if (!picture.booklet) std::ranges::reverse(wanted);
            // Its sheets lie in each other, either way up.
            if (picture.booklet)
                for (auto& [front, back] : wanted) std::swap(front, back);
        }
        wanted = copied(wanted, std::max<std::size_t>(asked.dmCopies, 1), asked.dmCollate == DMCOLLATE_TRUE);
        if (picture.frontCover || picture.backCover || picture.frontFeederCover || picture.backFeederCover)
            std::erase(printed, Sheet());
        EXPECT_EQ(inWords(printed), inWords(wanted)) << story;
    }

    HWND sheet = nullptr;
    const CZVUiContext* context = nullptr;
    std::mt19937 random;
    std::string story;
};

TEST_F(AnyOrder, TheLastChoiceHoldsAndALookChangesNothing) {
    takeWalks([&](PageSheet& preferences) {
        const auto use = [&](int choices) {
            preferences.show([&](HWND opened, HWND) {
                takeSheet(opened);
                for (lookAround(); choices > 0 && !HasFailure(); --choices) {
                    chooseSomething();
                    const Options chosen = chosenOptions();
                    EXPECT_EQ(lookAround(), chosen) << story;
                }
                EXPECT_TRUE(click(sheet, IDOK));
            });
            return platform::drivercore::jobSettings(preferences.name, preferences.devmode.get())->options;
        };
        const auto confirmed = use(6);
        EXPECT_EQ(use(0), confirmed) << story;
    });
}

TEST_F(AnyOrder, TheSheetThatComesOutIsTheOneThatWasShown) {
    takeWalks([&](PageSheet& preferences) {
        PreviewSettings picture;
        preferences.show([&](HWND opened, HWND) {
            takeSheet(opened);
            choosePageOrder();
            for (int choices = 0; choices < 12 && goesOn(); ++choices) chooseSomething();
            picture = shownSettings(describeSheet(*context));
            EXPECT_TRUE(click(sheet, IDOK));
        });
        expectPrinted(picture, preferences);
    });
}

// They fill in a few fields, and may have lost the driver's part.
TEST_F(AnyOrder, TheSheetsOfAProgramAreThoseThatItAskedFor) {
    const struct {
        const char* name;
        DWORD flag;
        SHORT DEVMODEW::*field;
        SHORT value;
    } fields[] = {
        {"landscape", DM_ORIENTATION, &DEVMODEW::dmOrientation, DMORIENT_LANDSCAPE},
        {"A4", DM_PAPERSIZE, &DEVMODEW::dmPaperSize, DMPAPER_A4},
        {"half as large", DM_SCALE, &DEVMODEW::dmScale, 50},
        {"two copies", DM_COPIES, &DEVMODEW::dmCopies, 2},
        {"collated", DM_COLLATE, &DEVMODEW::dmCollate, DMCOLLATE_TRUE},
        {"any tray", DM_DEFAULTSOURCE, &DEVMODEW::dmDefaultSource, DMBIN_AUTO},
        {"both sides", DM_DUPLEX, &DEVMODEW::dmDuplex, DMDUP_VERTICAL},
    };
    takeWalks([&](PageSheet& preferences) {
        DEVMODEW& asked = *preferences.devmode.get();
        for (const auto& [name, flag, field, value] : fields) {
            const bool isSaid = any(2) == 1;
            asked.dmFields = isSaid ? asked.dmFields | flag : asked.dmFields & ~flag;
            asked.*field = isSaid ? value : SHORT{0};
            if (isSaid) story += std::string(name) + ", ";
        }
        asked.dmFields |= DM_COLLATE;  // else the driver may decide
        if (any(2)) asked.dmDriverExtra = 0;
        if (!asked.dmDriverExtra) story += "nothing of the driver's";
        const auto log = preferences.print(5);
        tell(preferences, log);
        PreviewSettings picture;
        if (DeviceCapabilitiesW(preferences.name.c_str(), nullptr, DC_DUPLEX, nullptr, nullptr) == 1)
            picture.duplex = std::max<int>(asked.dmDuplex, DMDUP_SIMPLEX);
        expectSheets(picture, preferences, log, 5);
    });
}

// Whoever confirms at once gets what follows as well, and not with the next look at a page.
TEST_F(AnyOrder, WhatFollowsFromAChoiceIsConfirmedWithIt) {
    struct Choice {
        const WCHAR *feature, *option;
    };
    const struct {
        const WCHAR *printer, *page;
        std::vector<Choice> choices;
    } cases[] = {
        {kPhoto, u"Features", {{u"Smallest margins", u"On"}, {u"Paper size", u"A4 banner"}}},
        {kWide, u"Features", {{u"Turn by 90 degrees", u"On"}, {u"Paper type", u"Rigid coated board"}}},
    };
    platform::testing::answerAllMessageBoxes(IDOK);
    for (const auto& test : cases) {
        PageSheet preferences(test.printer);
        const auto options = [&] {
            return platform::drivercore::jobSettings(preferences.name, preferences.devmode.get())->options;
        };
        preferences.use(test.page, [&](HWND page) {
            for (const Choice& each : test.choices)
                EXPECT_TRUE(page_tests::choose(page, each.feature, each.option))
                    << platform::toUtf8(each.option);
        });
        const auto confirmed = options();
        preferences.show([&](HWND opened, HWND) {
            sheet = opened;
            for (int place = 0; place < pages(); ++place) turnTo(place);
            EXPECT_TRUE(click(sheet, IDOK));
        });
        EXPECT_EQ(options(), confirmed) << platform::toUtf8(test.printer);
    }
}

TEST_F(AnyOrder, NothingChangesWhatAnAdministratorLocked) {
    const unsigned walks = wantedWalks();
    constexpr WCHAR kPrinter[] = u"Quorvane Officeline C640 PS";
    constexpr WCHAR kLocks[] = u"KFGLockData\\Printing";
    struct Lock {
        const WCHAR* feature;
        const char* item;
    };
    constexpr Lock kFeatures[] = {
        {u"Thriftmode", "Save toner"}, {u"PaperSize", "Paper size"},     {u"MediaType", "Paper type"},
        {u"InputBin", "Paper source"}, {u"PrintColorAsGray", "Colour"},  {u"OutputBin", "Output bin"},
        {u"Stapling", "Staple"},       {u"Punching", "Punch holes"},     {u"Folding", "Fold"},
        {u"Resolution", "Resolution"}, {u"NUpChoice", "Pages per sheet"}};
    platform::testing::answerAllMessageBoxes(IDOK);
    for (unsigned walk = 1; walk <= walks && !HasFailure(); ++walk) {
        random.seed(walk);
        story = std::to_string(walk) + ": ";
        const Printer printer(kPrinter, PRINTER_ALL_ACCESS);
        // Without values of the administrator's own, which would replace what was chosen.
        for (const WCHAR* const key : {kLocks, u"KFGDriverData\\Printing\\OptItems"})
            for (const Lock& lock : kFeatures) DeletePrinterDataExW(printer.get(), key, lock.feature);
        PageSheet preferences(kPrinter);
        Options decided;
        const auto use = [&](int choices) {
            preferences.show([&](HWND opened, HWND) {
                takeSheet(opened);
                const auto expectLocksKept = [&] {
                    for (const auto& [item, option] : decided)
                        EXPECT_EQ(lookAround()[item], option) << item << story;
                };
                for (expectLocksKept(); choices > 0 && !HasFailure(); --choices) {
                    chooseSomething();
                    expectLocksKept();
                }
                EXPECT_TRUE(click(sheet, platform::testing::kApplyButton) || !canApply(currentPage(sheet)));
                expectLocksKept();
                if (decided.empty()) decided = chosenOptions();
                EXPECT_TRUE(click(sheet, IDOK));
            });
        };
        use(4);
        std::set<std::string> locked;
        for (int count = 0; count < 3; ++count) {
            const Lock& lock = kFeatures[any(std::size(kFeatures))];
            ASSERT_TRUE(writePrinterText(printer.get(), kLocks, lock.feature, u"Lock"));
            locked.insert(lock.item);
            story += std::string("LOCK ") + lock.item + ", ";
        }
        std::erase_if(decided, [&](const auto& each) { return !locked.contains(each.first); });
        use(8);
        use(0);
    }
}
}  // namespace
