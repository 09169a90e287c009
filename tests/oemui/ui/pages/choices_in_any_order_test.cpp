// Choices in any order, on all pages of each printer and among all its options.
// What was chosen last holds, a look at the other pages changes nothing, and
// neither does confirming a sheet as it opened. The sheet's picture shows what is
// printed then, sheet by sheet, in whatever language it was chosen. WALKS=50 in the
// environment takes that many ways through each printer's sheet. STORY=FILE tells
// there what was chosen, confirmed and printed; scripts/compare builds this file and
// seen_sheet.h with earlier commits, whose other helpers may know less.
#include <sys/wait.h>
#include <unistd.h>
#include <cstdlib>
#include <fstream>
#include <map>
#include <random>
#include <set>
#include <thread>

#include <QThreadPool>

#include "../page_sheet.h"
#include "../seen_sheet.h"
#include "owned.h"
#include "printer_data.h"
#include "resources/colour_page.h"
#include "resources/group_controls.h"
#include "resources/job_storage_page.h"
#include "resources/paper_page.h"
#include "sheets/option_items.h"
#include "sheets/sheet_picture.h"
#include "testing/soon.h"
#include "testing/system.h"

using namespace page_tests;
using platform::testing::click;
using platform::testing::currentPage;

namespace {
using Options = std::map<std::string, std::string>;

/// Choices that count once a person says more, there or in a dialog.
const std::set<int> kOnlyWithMore = {IDC_RB_SCALING,    IDC_RB_MANUAL,      IDC_LB_PAGE_EXCEPTIONS_OPTIONS,
                                     IDC_CHK_REQ_PIN,   IDC_RB_USER_CUSTOM, IDC_RB_JOB_CUSTOM,
                                     IDC_RB_PRIVATE_JOB};

/// Choices that say on which side of which sheet a page lies. Many others stand around them.
const std::set<int> kSides = {IDC_CHK_DUPLEX, IDC_CHK_USE_AUTO_DUPLEX_UNIT, IDC_CBO_BOOKLET_PRINTING,
                              IDC_CBO_PAGES_PER_SHEET};

/// All that was confirmed: the driver's options, and the plug-in's settings as they lie in its block. Without
/// words, which are in somebody's language, and what the next sheet finds anew.
Options confirmed(const PageSheet& preferences) {
    Options all = platform::drivercore::jobSettings(preferences.name, preferences.devmode.get())->options;
    // A copy, since the fields dropped below are wiped in it and the confirmed block must stay as
    // it is.
    PrivateDevmode block = preferences.settings();
    // Fills each field with zeros. Bytes that are zero are left out of the result, so a dropped
    // field leaves no trace.
    const auto drop = [](auto&... fields) { (std::memset(&fields, 0, sizeof fields), ...); };
    if (!block.watermarkOn) drop(block.watermarkIndex);
    drop(block.watermark, block.jobName, block.recentMedia, block.shortcutText, block.shortcutName,
         block.startPage, block.paperSizeCopy);
    const auto* const bytes = reinterpret_cast<const BYTE*>(&block);
    // A byte that is 3 in one block and 0 in another shows up as "byte 12 3 instead of nothing"
    // when the two are compared.
    for (std::size_t place = 0; place < sizeof block; ++place)
        if (bytes[place]) all["byte " + std::to_string(place)] = std::to_string(bytes[place]);
    return all;
}
/// "Duplex None instead of Vertical, ".
std::string difference(const Options& found, const Options& wanted) {
    std::string words;
    Options all = found;
    // Adds the names that only the second one has. The values in this union aren't used: both
    // sides are looked up again by name, and a missing option counts as "nothing".
    all.insert(wanted.begin(), wanted.end());
    const auto in = [](const Options& options, const std::string& name) {
        const auto option = options.find(name);
        return option == options.end() ? "nothing" : option->second;
    };
    for (const auto& each : all)
        if (const auto is = in(found, each.first), was = in(wanted, each.first); is != was)
            words += each.first + " " + is + " instead of " + was + ", ";
    return words;
}

/// When a sheet is confirmed, the system's matching becomes what the colours chosen there need.
const std::set<BYTE> kFollowColours = {DMPUB_ICMMETHOD, DMPUB_ICMINTENT};

// The messages that put the same four questions to a drop-down list and to an open one, so that
// the code around them needn't tell the two apart.
struct ListMessages {
    UINT count, value, text, chosen;
};
constexpr ListMessages kDropDownList = {CB_GETCOUNT, CB_GETITEMDATA, CB_GETLBTEXT, CB_GETCURSEL},
                       kOpenList = {LB_GETCOUNT, LB_GETITEMDATA, LB_GETTEXT, LB_GETCURSEL};

// One way through each sheet when nothing is asked for. Text that isn't a number counts as 0, and
// then no way is taken.
unsigned wantedWalks() {
    const char* const wanted = std::getenv("WALKS");
    return wanted ? static_cast<unsigned>(std::atoi(wanted)) : 1;
}

const char* storyFile() {
    return std::getenv("STORY");
}

// Opens sheets, makes choices at random and keeps a record of them. The story begins with the
// words that seeded the generator and grows as choices are made, and many failures print it, so
// that a way can be followed again. The helpers that look at a sheet need takeSheet to have run
// inside the callback that got the window, and what they hold ends with that sheet.
class AnyOrder : public PageTest {
protected:
    // The context hangs on the sheet's own pages, so pages are turned until one of them is found.
    // It is cleared first, because one from an earlier sheet would be kept otherwise, and the loop
    // would not even begin.
    void takeSheet(HWND opened) {
        sheet = opened;
        context = nullptr;
        for (int place = 0; !context && place < pages(); ++place)
            if (const Page* const page = pageObject(turnTo(place))) context = &contextOf(*page);
    }
    // A property sheet makes the window of a page when the page is first shown. So it is brought
    // to the front before its window is asked for.
    HWND turnTo(int place) const {
        SendMessageW(sheet, PSM_SETCURSEL, static_cast<WPARAM>(place), 0);
        return currentPage(sheet);
    }
    int pages() const {
        int count = 0;
        while (SendMessageW(sheet, PSM_INDEXTOPAGE, static_cast<WPARAM>(count), 0)) ++count;
        return count;
    }
    // From 0 to count - 1; the count must not be 0, since the remainder would divide by it. All
    // choices share this generator: one draw more or less shifts everything drawn after it.
    int any(std::size_t count) { return static_cast<int>(random() % count); }

    /// By name, after each page had its turn, with the same in front.
    Options lookAround() const {
        const auto tabs = reinterpret_cast<HWND>(SendMessageW(sheet, PSM_GETTABCONTROL, 0, 0));
        const auto front = static_cast<int>(SendMessageW(tabs, TCM_GETCURSEL, 0, 0));
        // Of four pages with 1 in front it turns to 2, 3, 0 and 1. The page that was in front
        // comes last and stays there.
        for (int place = 1; place <= pages(); ++place) turnTo((front + place) % pages());
        return chosenOptions();
    }
    Options chosenOptions() const {
        Options chosen;
        // Read from the driver's items and not from the controls, so that options without a
        // control on a page count as well. Items whose name is a resource number, or whose
        // selection has no named option, are left out.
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
        // Rows up to Radio in the order of RowKind are those that choose can work on. What is
        // hidden, greyed or waits for further words isn't drawn.
        for (const SettingRow& row : object ? object->allRows() : std::vector<SettingRow>())
            if (row.kind <= RowKind::Radio && isShown(page, row.control) && isEnabled(page, row.control) &&
                !kOnlyWithMore.contains(row.control))
                rows.push_back(row);
        const auto isOther = [](const SettingRow& row) { return !kSides.contains(row.control); };
        // Every other time on average, a page that has controls of kSides offers nothing else;
        // otherwise they would seldom be drawn among the many around them. The check with all_of
        // keeps the list from becoming empty on a page that has none.
        if (any(2) && !std::ranges::all_of(rows, isOther)) std::erase_if(rows, isOther);
        if (!rows.empty()) return choose(page, rows[static_cast<std::size_t>(any(rows.size()))]);
        // A page that isn't one of the sheet's own is taken as the tree of all options. One of its
        // own with nothing to use is left alone, and the step passes without a choice.
        if (!object) chooseAmongAll(page);
    }
    void choose(HWND page, const SettingRow& row) {
        const HWND control = GetDlgItem(page, row.control);
        const Options before = chosenOptions();
        // Throws away boxes from earlier steps; isDeclined would otherwise take one of them for
        // the answer to this choice.
        platform::testing::takeMessageBoxes();
        if (row.kind == RowKind::Check || row.kind == RowKind::Radio) {
            story += std::to_string(row.control) + ", ";
            // What is checked already stays so: these steps switch boxes on and not off. After a
            // click the box has to be checked, and if it isn't, a message must have said so.
            if (!isChecked(page, row.control)) {
                EXPECT_TRUE(click(control)) << story;
                EXPECT_TRUE(isChecked(page, row.control) || isDeclined(before)) << story;
            }
            return;
        }
        const ListMessages& list = row.kind == RowKind::List ? kDropDownList : kOpenList;
        const auto entries = SendMessageW(control, list.count, 0, 0);
        const auto entry = static_cast<WPARAM>(entries > 0 ? any(static_cast<std::size_t>(entries)) : 0);
        // The others lead to a dialog.
        if (entries <= 0 || SendMessageW(control, list.value, entry, 0) < 0) return;
        WCHAR wanted[256] = {};
        SendMessageW(control, list.text, entry, reinterpret_cast<LPARAM>(wanted));
        story += std::to_string(row.control) + " " + platform::toUtf8(wanted) + ", ";
        EXPECT_TRUE(platform::testing::chooseEntry(page, row.control, wanted)) << story;
        // Paper that the unit can't turn is left to a person.
        const bool isForUnit = row.control == IDC_CBO_TWO_SIDED_PRINTING;
        // The entry was picked by its words and is now looked for at the place it was drawn from.
        // Another one there means that the choice gave way, which is allowed when a message told
        // so.
        if (SendMessageW(control, list.chosen, 0, 0) != static_cast<LRESULT>(entry) && !isForUnit)
            EXPECT_TRUE(isDeclined(before)) << story;
    }
    /// It would have changed what an administrator locked. The person is told, and nothing changes at all.
    bool isDeclined(const Options& before) {
        // Taking the boxes empties their list, so a second question about the same choice would be
        // answered with no. A box alone isn't enough: the options must be the same as before, by
        // name and value.
        const bool isTold = !platform::testing::takeMessageBoxes().empty();
        if (isTold) EXPECT_EQ(difference(chosenOptions(), before), "") << story;
        if (isTold) story += "(declined) ";
        return isTold;
    }
    void chooseAmongAll(HWND page) {
        const DWORD count = context->core->cDrvOptItems;
        const OPTITEM& item = context->core->pDrvOptItems[any(count)];
        // An item without options still needs a count of 1 for the draw; the check for a null
        // option below then ends the step.
        const OPTPARAM* const option =
            optionAt(item, any(static_cast<std::size_t>(std::max(optionCount(item), 1))));
        if (item.Flags & (OPTIF_HIDE | OPTIF_DISABLED) || IS_INTRESOURCE(item.pName) || !option ||
            !nameOf(*option) || option->Flags & OPTPF_HIDE)
            return;
        story += platform::toUtf8(item.pName) + " " + platform::toUtf8(nameOf(*option)) + ", ";
        platform::testing::chooseOption(page, item.pName + std::u16string(u":"), nameOf(*option));
    }

    /// A story has all ways in it.
    bool goesOn() const { return !HasFailure() || storyFile(); }
    /// The same words lead the same way.
    void setOut(const std::string& words) {
        // The seed comes from these words alone, not from walks before. The seventh way through
        // one printer is the same whether six others went first or not.
        std::seed_seq seed(words.begin(), words.end());
        random.seed(seed);
        story = words;
    }
    /// As many as are wanted, through each printer's sheet.
    void takeWalks(const std::function<void(PageSheet& preferences)>& take) {
        const unsigned walks = wantedWalks();
        platform::testing::answerAllMessageBoxes(IDOK);
        for (const auto& [description, printer] : platform::testing::samplePrinters())
            for (walk = 1; walk <= walks && goesOn(); ++walk) {
                setOut(platform::toUtf8(printer) + " " + std::to_string(walk) + ": ");
                PageSheet preferences(printer);
                take(preferences);
            }
    }

    static QSizeF printable(const PageSheet& preferences, const DEVMODEW& paper) {
        return platform::spooler::sheetSettings(preferences.name, &paper).format.printable().size();
    }
    /// A line for each option and side. Pages have their middle and size there, in percent of the sheet.
    void tell(const PageSheet& preferences, const platform::PrintLog& log) const {
        if (!storyFile()) return;
        std::ofstream file(storyFile(), std::ios::app);
        file << story << "\n";
        const auto job = platform::drivercore::jobSettings(preferences.name, preferences.devmode.get());
        for (const auto& [feature, option] : job->options) file << "  " << feature << " " << option << "\n";
        const auto percent = [](double part) { return " " + std::to_string(std::lround(100 * part)); };
        for (const platform::PrintedSide& side : log.sides) {
            // Measures come in thousandths of a millimetre: 210000 by 297000 is told as 210x297.
            file << (side.back ? "  back" : "  front") << " x" << side.copies << ", " << side.paper.cx / 1000
                 << "x" << side.paper.cy / 1000 << " mm from " << side.settings().dmDefaultSource;
            const QSizeF whole = printable(preferences, side.settings());
            Middles middles = side.pages.empty() ? Middles() : middlesOnPaper(side, preferences.name);
            for (const platform::PlayedPage& page : side.pages) {
                const QSizeF size = sizeOnPaper(page);
                file << ", page " << page.page << percent(middles[page.page].x())
                     << percent(middles[page.page].y()) << percent(size.width() / whole.width())
                     << percent(size.height() / whole.height());
            }
            file << "\n";
        }
    }

    /// In as many copies as a program asks for. A person confirms every dialog meanwhile.
    platform::PrintLog print(PageSheet& preferences, int pages) {
        const PrivateDevmode& settings = preferences.settings();
        // Each of these settings brings up one dialog while printing: the preview, the turning of
        // the pile by hand, and the job's number. As many answers are laid ready as are true,
        // before the print begins; one too few would leave a dialog open and the print waiting.
        const bool asks[] = {preferences.option("ZVPrintPreview") == "TRUE", settings.manualTwoSided != 0,
                             settings.retentionMode && settings.showJobId};
        for (auto dialogs = std::ranges::count(asks, true); dialogs > 0; --dialogs)
            platform::testing::whenDialogOpens(
                [](HWND dialog) { return GetDlgItem(dialog, IDOK) != nullptr; },
                // Two may be open at once, and a click would meet the one on top.
                [](HWND dialog) { SendMessageW(dialog, WM_COMMAND, IDOK, 0); });
        // A field of a devmode counts where its flag says so; without these two the numbers below
        // could be passed over. They stay in the preferences, where expectSheets reads them again.
        preferences.devmode->dmFields |= DM_COPIES | DM_COLLATE;
        preferences.devmode->dmCopies = static_cast<SHORT>(1 + any(2));
        preferences.devmode->dmCollate = static_cast<SHORT>(any(2));
        platform::PrintLog log = preferences.print(pages);
        // What the preview drew isn't on paper, so it mustn't be counted among the sheets.
        std::erase_if(log.sides, [](const platform::PrintedSide& side) { return side.preview; });
        return log;
    }

    void expectPrinted(const PreviewSettings& picture, PageSheet& preferences) {
        // Enough pages to go beyond one side. A booklet gets 8, which is two sheets of four.
        // Otherwise it is one more than a side holds but no fewer than 5: with 16 on a side 17 are
        // printed, with 2 on a side 5.
        const int count = picture.booklet ? 8 : std::max(5, pagesOfCode(picture.pagesPerSheetCode) + 1);
        const platform::PrintLog log = print(preferences, count);
        tell(preferences, log);
        ASSERT_FALSE(log.sides.empty()) << story;
        expectSheets(picture, preferences, log, static_cast<DWORD>(count));
        // The picture is compared with the side that has page 1, which needn't come out first, for
        // instance when the order is back to front.
        const auto side = std::ranges::find_if(log.sides, [](const platform::PrintedSide& each) {
            return std::ranges::find(each.pages, 1u, &platform::PlayedPage::page) != each.pages.end();
        });
        ASSERT_NE(side, log.sides.end()) << story;
        const Marks shown = marksInPicture(picture), made = marksOnPaper(*side);
        // The picture draws some twice.
        EXPECT_EQ(std::set(shown.begin(), shown.end()), std::set(made.begin(), made.end())) << story;
        // Only part of the page is there, or its paper is as long as its text.
        if (picture.poster || picture.saveRollPaper) return;
        const QSizeF whole = printable(preferences, *preferences.devmode.get());
        for (const platform::PlayedPage& page : side->pages) {
            const QSizeF size = sizeOnPaper(page);
            EXPECT_NEAR(size.width() / size.height(), whole.width() / whole.height(), 0.03)
                << "page " << page.page << " is stretched, " << story;
        }
        const Middles printed = middlesOnPaper(*side, preferences.name);
        for (const auto& [page, middle] : middlesInPicture(picture, static_cast<DWORD>(count))) {
            constexpr double kNear = 0.08;  // margins differ, and the picture has wider gaps
            // A page that the picture shows and the paper lacks gets an offset of 1, the whole
            // sheet, and so fails the check below like one in the wrong place.
            const QPointF off = printed.contains(page) ? printed.at(page) - middle : QPointF(1, 1);
            EXPECT_TRUE(std::abs(off.x()) < kNear && std::abs(off.y()) < kNear) << page << " " << story;
        }
    }

    /// Each page comes as often as it was asked for, in order, and no sheet is empty.
    void expectSheets(const PreviewSettings& picture, const PageSheet& preferences,
                      const platform::PrintLog& log, DWORD pages) const {
        const DEVMODEW& asked = *preferences.devmode.get();
        // May be null: a program can have sent a devmode without the driver's part, and then the
        // pile counts as face down unless the driver has an option for it.
        const PrivateDevmode* const block = settingsBlockOf(&asked);
        const std::string face = preferences.option("FaceControl");  // else the printer has one way
        const bool faceUp = face.empty() ? block && block->outputFaceUp : face == "FaceUp";
        Sheets wanted = sheetsInPicture(picture, pages), printed = printedSheets(log, faceUp);
        // A pile that was turned by hand is in order when it comes out face up, and when it is to be folded.
        const bool comesInOrder = isTurnedByHand(log) && (faceUp || picture.booklet);
        // Printing back to front changes what is expected, except where the pile comes out in
        // order anyway. Loose sheets are expected in reverse: 1, 2, 3 becomes 3, 2, 1. In a
        // booklet the order of the sheets stays, and each has its front and back exchanged.
        if (preferences.option("PageOrder") == "BackToFront" && !comesInOrder) {
            if (!picture.booklet) std::ranges::reverse(wanted);
            // Its sheets lie in each other, either way up.
            if (picture.booklet)
                for (auto& [front, back] : wanted) std::swap(front, back);
        }
        // A devmode with 0 copies is still expected to print once.
        wanted = copied(wanted, std::max<std::size_t>(asked.dmCopies, 1), asked.dmCollate == DMCOLLATE_TRUE);
        // Covers can bring sheets with nothing on them. Those are taken out before the comparison;
        // without covers an empty sheet stays in and counts.
        if (picture.frontCover || picture.backCover || picture.frontFeederCover || picture.backFeederCover)
            std::erase(printed, Sheet());
        EXPECT_EQ(inWords(printed), inWords(wanted)) << story;
    }

    // --- in the tree

    /// Those that a person can reach and change there now.
    bool isOffered(const OPTITEM& item) const {
        // The place is worked out from the item's address. It must therefore be one in the core's
        // own array; a copy would give a place that means nothing.
        const std::span items(context->core->pDrvOptItems, context->core->cDrvOptItems);
        const auto place = static_cast<std::size_t>(&item - items.data());
        return platform::sheets::shownItems(items)[place] && item.pOptType &&
               !(item.Flags & OPTIF_DISABLED) && !IS_INTRESOURCE(item.pName);
    }
    static std::vector<LONG> offeredValues(const OPTITEM& item) {
        // Numbers are tried at two values: a range from 1 to 99 gives 99 and 2. For options the
        // selected one is left out, so that every value in the list is a change.
        const auto [least, most] = platform::sheets::rangeOf(item);
        if (platform::sheets::isNumber(item)) return {most, least + 1};
        std::vector<LONG> values;
        for (LONG i = 0; i < optionCount(item); ++i)
            if (!(optionAt(item, i)->Flags & (OPTPF_HIDE | OPTPF_DISABLED)) && i != item.Sel)
                values.push_back(i);
        return values;
    }
    static void chooseInTree(HWND tree, const OPTITEM& item, LONG value) {
        constexpr int kNumber = 2001;
        const std::u16string line = item.pName + std::u16string(u":");
        if (!platform::sheets::isNumber(item)) {
            EXPECT_TRUE(platform::testing::chooseOption(tree, line, nameOf(*optionAt(item, value))));
            return;
        }
        // A number has no entry to choose. Its line is selected, its field typed over, and Tab
        // leaves the field so that the typing is finished.
        EXPECT_TRUE(platform::testing::selectOption(tree, line));
        typeInto(tree, kNumber, platform::toUtf16(std::to_string(value)));
        platform::testing::press(VK_TAB);
    }
    /// Chooses all that it offers in turn. The last one that goes with the rest stays.
    void tryOut(HWND tree, const OPTITEM& item) {
        LONG possible = item.Sel;
        // The values are listed once, before the first is chosen. With options 0 to 3, 1 selected
        // and 3 in conflict, it tries 0, 2 and 3, and goes back to 2.
        for (const LONG value : offeredValues(item)) {
            const Options before = chosenOptions();
            // Asked before choosing, because a choice can move the marks.
            const bool isPossible = !isMarked(optionAt(item, value));
            chooseInTree(tree, item, value);
            if (item.Sel == value && isPossible) possible = value;
            if (item.Sel != value)
                EXPECT_TRUE(isDeclined(before)) << story << platform::toUtf8(item.pName) << " " << value;
        }
        // An item left in conflict would weigh on those that are tried after it.
        if (item.Sel != possible) chooseInTree(tree, item, possible);
    }
    std::optional<LONG> confirmedValue(const PageSheet& preferences, const OPTITEM& item) const {
        const DEVMODEW& devmode = *preferences.devmode.get();
        // Copies and scale are plain numbers in the public part. Anything else is read as a
        // keyword, which is turned back into an index so that it can be held against Sel.
        if (item.DMPubID == DMPUB_COPIES_COLLATE) return devmode.dmCopies;
        if (item.DMPubID == DMPUB_SCALE) return devmode.dmScale;
        const std::u16string feature = keywordOf(item).value_or(u"");
        const std::string option = preferences.option(platform::toUtf8(feature));
        return context->options().indexOfKeyword(platform::toUtf16(option), feature, &item);
    }

    // --- in pairs

    using Choices = std::map<std::string, std::function<void()>>;  // by their names

    /// All that pages and tree offer, each where it is found first.
    Choices offeredChoices() {
        Choices all;
        // A control that several pages show is entered for the first one that shows it. Because
        // insert comes after isShown, one that is hidden on an early page can still be entered
        // from a later one.
        std::set<int> known;
        for (int place = 0; place < pages(); ++place) {
            const Page* const page = pageObject(turnTo(place));
            for (const SettingRow& row : page ? page->allRows() : std::vector<SettingRow>())
                if (isShown(currentPage(sheet), row.control) && known.insert(row.control).second)
                    addChoices(all, place, row);
        }
        for (const OPTITEM& item : std::span(context->core->pDrvOptItems, context->core->cDrvOptItems))
            if (isOffered(item) && !platform::sheets::isNumber(item))
                for (const LONG value : offeredValues(item))
                    all[platform::toUtf8(item.pName) + ": " +
                        platform::toUtf8(nameOf(*optionAt(item, value)))] = [=, this, &item] {
                        // Shows the tree each time, as a choice before this one may have left
                        // another page in front. The item is held by reference, so these choices
                        // end with the sheet.
                        chooseInTree(platform::testing::showOptions(sheet), item, value);
                    };
        return all;
    }
    void addChoices(Choices& all, int place, const SettingRow& row) const {
        const HWND page = currentPage(sheet);
        const int control = row.control;
        // Names are made of the page, the label and the entry, and serve as keys: two choices with
        // the same words become one. A row without a label goes by the control's own text.
        const std::u16string words = platform::testing::textOf(page, row.label ? row.label : control);
        const std::string label = platform::toUtf8(platform::testing::textOf(page) + u", " + words + u" ");
        if (row.kind == RowKind::Check || row.kind == RowKind::Radio)
            all[label] = [=, this] { click(turnTo(place), control); };
        if (row.kind == RowKind::Number)
            all[label + "7"] = [=, this] { typeInto(turnTo(place), control, u"7"); };
        if (row.kind > RowKind::OpenList) return;
        const ListMessages& list = row.kind == RowKind::List ? kDropDownList : kOpenList;
        std::set<std::u16string> entries;
        WCHAR text[256] = {};
        for (WPARAM i = 0;
             SendDlgItemMessageW(page, control, list.text, i, reinterpret_cast<LPARAM>(text)) >= 0; ++i) {
            entries.insert(text);
            // This entry opens a tree with papers that the list doesn't show. They are added from
            // the driver's options, and the set drops those that stand in both.
            if (SendDlgItemMessageW(page, control, list.value, i, 0) != kMorePapersEntry) continue;
            const OPTITEM& papers = *itemOf(*context, row);
            for (const LONG paper : offeredValues(papers)) entries.insert(nameOf(*optionAt(papers, paper)));
        }
        for (const std::u16string& entry : entries)
            all[label + platform::toUtf8(entry)] = [=, this] {
                // Tries the list first. A paper that isn't in it, or no longer, is looked for in
                // the tree.
                if (!platform::testing::chooseEntry(turnTo(place), control, entry))
                    chooseFromTree(currentPage(sheet), control, entry);
            };
    }
    /// Takes each in a copy of this process, which ends with it; so many at a time.
    static void takeInCopies(const Choices& choices, unsigned atOnce,
                             const std::function<void(const Choices::value_type& choice)>& take) {
        // A copy lacks the other threads, and would wait for them and for what they hold.
        QThreadPool::globalInstance()->waitForDone();
        // /proc/self/task has one entry for each thread of the process. Copying waits until this
        // thread is the last.
        platform::testing::soon(
            [] { return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {}) == 1; });
        for (unsigned running = 0; const auto& choice : choices) {
            // With 8 at once, the ninth start waits until some copy has ended. What still runs
            // after the last start is waited for at the end.
            if (running++ >= atOnce) wait(nullptr);
            if (fork()) continue;
            take(choice);
            // Ends the copy at once. An ordinary exit would also run the exit handlers and write
            // out buffers that were copied from the first process.
            _exit(0);
        }
        while (wait(nullptr) > 0) continue;
    }

    HWND sheet = nullptr;
    const CZVUiContext* context = nullptr;
    unsigned walk = 0;
    std::mt19937 random;
    std::string story;
};

TEST_F(AnyOrder, TheLastChoiceHoldsAndALookChangesNothing) {
    takeWalks([&](PageSheet& preferences) {
        // Opens the sheet, makes that many choices, confirms and gives back what was confirmed.
        // All pages are looked at before the first choice too, so with 0 it is a sheet that was
        // just seen and confirmed.
        const auto use = [&](int choices) {
            preferences.show([&](HWND opened, HWND) {
                takeSheet(opened);
                for (lookAround(); choices > 0 && !HasFailure(); --choices) {
                    chooseSomething();
                    // Options are taken before and after the turn through all pages; a page that
                    // corrects something when it is shown gives itself away here.
                    const Options chosen = chosenOptions();
                    EXPECT_EQ(lookAround(), chosen) << story;
                }
                EXPECT_TRUE(click(sheet, IDOK));
            });
            return confirmed(preferences);
        };
        const Options chosen = use(6);
        // The second sheet opens on what the first one confirmed; without a choice it has to
        // confirm the same.
        EXPECT_EQ(difference(use(0), chosen), "") << story;
    });
}

// And whoever chooses the same in another language gets the same.
TEST_F(AnyOrder, TheSheetThatComesOutIsTheOneThatWasShown) {
    constexpr LANGID kEnglish = 0x0409, kGerman = 0x0407;
    takeWalks([&](const PageSheet& any) {
        const std::string start = story;
        Options chosen;
        for (const LANGID language : {kEnglish, kGerman}) {
            if (!goesOn()) return;
            platform::useSystem({.userInterfaceLanguage = language});
            // Back to the same seed for each language. Draws are places and not words, so the same
            // numbers lead to the same controls and entries in both.
            setOut(start);
            PageSheet preferences(any.name);
            PreviewSettings picture;
            preferences.show([&](HWND opened, HWND) {
                takeSheet(opened);
                choosePageOrder();
                for (int choices = 0; choices < 12 && goesOn(); ++choices) chooseSomething();
                // Has to be read while the sheet is open, as it is made from the sheet's context.
                picture = shownSettings(describeSheet(*context));
                EXPECT_TRUE(click(sheet, IDOK));
            });
            // English sets the measure and is compared with itself; the comparison that counts is
            // the German one.
            if (chosen.empty()) chosen = confirmed(preferences);
            EXPECT_EQ(difference(confirmed(preferences), chosen), "") << story;
            expectPrinted(picture, preferences);
        }
    });
}

// From single sheets first, which can't have all that rolls can.
TEST_F(AnyOrder, WhatTheTreeOffersCanBeChosenAndIsConfirmed) {
    takeWalks([&](PageSheet& preferences) {
        preferences.show([&](HWND opened, HWND) {
            takeSheet(opened);
            const OPTITEM& sources = *context->options().findById(DMPUB_DEFSOURCE);
            // Each walk starts from another paper source that isn't in conflict at the moment:
            // with three of them, walk 4 begins with the first again.
            std::vector<LONG> others = offeredValues(sources);
            std::erase_if(others, [&](LONG source) { return isMarked(optionAt(sources, source)); });
            const WCHAR* const source = nameOf(*optionAt(sources, others.at((walk - 1) % others.size())));
            story += platform::toUtf8(source) + ", ";
            EXPECT_TRUE(page_tests::choose(turnTo(0), sources.pName, source)) << story;
            const HWND tree = platform::testing::showOptions(sheet);
            const std::span items(context->core->pDrvOptItems, context->core->cDrvOptItems);
            for (const OPTITEM& item : items)
                if (isOffered(item)) tryOut(tree, item);
            // Noted after the last item was tried, since a later choice may change an earlier
            // item, and before Apply, so that it is what the sheet showed and not what confirming
            // made of it.
            std::vector<LONG> chosen;
            for (const OPTITEM& item : items) chosen.push_back(item.Sel);
            EXPECT_TRUE(click(sheet, platform::testing::kApplyButton)) << story;
            for (std::size_t i = 0; i < items.size(); ++i)
                if (isOffered(items[i]) && !kFollowColours.contains(items[i].DMPubID))
                    EXPECT_EQ(confirmedValue(preferences, items[i]), chosen[i])
                        << story << platform::toUtf8(items[i].pName);
            EXPECT_TRUE(click(sheet, IDOK));
        });
    });
}

// One choice, another, and the first once more. A line for each pair tells what is confirmed then, and
// differs from what the sheet opened with.
TEST_F(AnyOrder, PairsOfChoices) {
    if (!storyFile()) GTEST_SKIP();
    platform::testing::answerAllMessageBoxes(IDOK);
    for (const auto& [description, printer] : platform::testing::samplePrinters()) {
        PageSheet preferences(printer);
        const Options start = confirmed(preferences);
        // A line is "printer|first|other", a tab and the differences. Line breaks in labels become
        // blanks, or one pair would take several lines.
        const auto tellPair = [&](const std::string& first, const std::string& other, const Options& before) {
            std::string line = platform::toUtf8(preferences.name) + "|" + first + "|" + other + "\t, " +
                               difference(confirmed(preferences), before);
            std::ranges::replace(line, '\n', ' ');
            // Opened for each line and for appending, because several copies of the process write
            // to this file.
            std::ofstream(storyFile(), std::ios::app) << line + "\n";
        };
        tellPair("as it opens", "as it opens", {});
        preferences.show([&](HWND opened, HWND) {
            takeSheet(opened);
            const Choices choices = offeredChoices();
            // A copy for each first choice, as many at a time as the machine has threads, and in
            // it a copy for each second one. So every pair starts from the same sheet, and no
            // choice has to be undone. Three choices give nine lines, as each is also paired with
            // itself.
            takeInCopies(choices, std::thread::hardware_concurrency(), [&](const auto& first) {
                platform::testing::setPatience({});  // dialogs behind choices are cancelled
                first.second();
                takeInCopies(choices, 1, [&](const auto& other) {
                    other.second();
                    first.second();
                    click(sheet, platform::testing::kApplyButton);
                    tellPair(first.first, other.first, start);
                });
            });
            EXPECT_TRUE(click(sheet, IDCANCEL));
        });
    }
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
            // Flag and field go together. What isn't said is also set to 0, so no value from the
            // printer's defaults is left to be found.
            asked.dmFields = isSaid ? asked.dmFields | flag : asked.dmFields & ~flag;
            asked.*field = isSaid ? value : SHORT{0};
            if (isSaid) story += std::string(name) + ", ";
        }
        asked.dmFields |= DM_COLLATE;  // else the driver may decide
        // The print copies dmSize and dmDriverExtra bytes, so with 0 the driver's block is really
        // missing from what is sent.
        if (any(2)) asked.dmDriverExtra = 0;
        if (!asked.dmDriverExtra) story += "nothing of the driver's";
        const auto log = preferences.print(5);
        tell(preferences, log);
        PreviewSettings picture;
        // Capability 1 means that the printer can print both sides. A field left at 0 counts as
        // one-sided, which is 1; for a printer that can't, the picture's own default stays.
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
            // Turning pages needs the window and not the context, so takeSheet isn't called. If
            // showing a page still brings something about, the options differ from those confirmed
            // before.
            sheet = opened;
            for (int place = 0; place < pages(); ++place) turnTo(place);
            EXPECT_TRUE(click(sheet, IDOK));
        });
        EXPECT_EQ(options(), confirmed) << platform::toUtf8(test.printer);
    }
}

// A key that goes down a list chooses each entry on its way.
TEST_F(AnyOrder, WhatGaveWayToAnEntryThatWasPassedIsBackBehindIt) {
    constexpr WCHAR kProof[] = u"Quorvane Breadth 600 Proof";
    // One row is one walk down a list. The first: Save toner is On, Best quality takes that away,
    // and with Normal it is On again. So "passed" must change the option and "behind" must bring
    // it back; "meanwhile" is a choice between the two and is left out when its list is null.
    const struct {
        const WCHAR *printer, *feature, *option, *list, *passed, *behind;
        struct {
            const WCHAR *list, *entry;
        } meanwhile{};
    } cases[] = {
        {kOffice, u"Save toner", u"On", u"Print quality", u"Best", u"Normal"},
        {kOffice, u"Save toner", u"On", u"Print quality", u"Best", u"Normal", {u"Staple", u"Two, left edge"}},
        {kOfficePostScript, u"Paper source", u"Tray 3", u"Paper size", u"Japanese Postcard", u"A4"},
        {kWide, u"Leave the paper uncut", u"On", u"Paper source", u"Sheet", u"Roll 1"},
        {kWide, u"Turn by 90 degrees", u"On", u"Paper source", u"Sheet", u"Roll 1"},
        {kWide, u"Turn drawings to save paper", u"On", u"Paper source", u"Sheet", u"Roll 1"},
        {kProof, u"Save paper on the roll", u"On", u"Paper type", u"Rigid coated board",
         u"Bright white bond"},
        // On plain paper, with which it was in conflict already.
        {kWide, u"Paper surface", u"Glossy", u"Paper type", u"Bright white bond", u"Glossy photo paper"},
        {kInk, u"Maximum detail", u"On", u"Print quality group", u"Fast draft", u"Normal"},
        {kInk, u"Paper type", u"Automatic", u"Colors of the document", u"Managed by the program", u"Hueloom"},
        {kInk, u"Colors of the document", u"Managed by the program", u"Print quality group", u"Fast normal",
         u"Best"},
        {kPhoto, u"Colors of the document", u"Managed by the program", u"Print quality group", u"Fast normal",
         u"Best"},
        {kInk, u"Colors of the document", u"Managed by the program", u"Print quality group", u"Fast normal",
         u"Normal"},
        {kPhoto, u"Colors of the document", u"Managed by the program", u"Paper type", u"Automatic",
         u"Plain paper"},
        {kPhoto, u"Photo correction", u"Full", u"Print quality group", u"Fast draft", u"Normal"},
        {kPhoto, u"Contrast", u"Strong", u"Print quality group", u"Fast draft", u"Normal"},
    };
    for (const auto& test : cases) {
        const std::string feature = platform::toUtf8(test.feature), option = platform::toUtf8(test.option);
        PageSheet(test.printer).show([&](HWND opened, HWND) {
            takeSheet(opened);
            const auto choose = [&](const WCHAR* list, const WCHAR* entry) {
                EXPECT_TRUE(page_tests::choose(currentPage(sheet), list, entry)) << feature;
                return chosenOptions()[feature];
            };
            EXPECT_EQ(choose(test.feature, test.option), option) << feature;
            EXPECT_NE(choose(test.list, test.passed), option) << feature;
            if (test.meanwhile.list) choose(test.meanwhile.list, test.meanwhile.entry);
            EXPECT_EQ(choose(test.list, test.behind), option) << feature;
            // Cancelled, so a case leaves nothing behind for the next one on the same printer.
            EXPECT_TRUE(click(sheet, IDCANCEL));
        });
    }
}

TEST_F(AnyOrder, WhatComesBackLeavesAloneWhatWasChosenMeanwhile) {
    constexpr const WCHAR *kSize = u"Paper size", *kType = u"Paper type", *kSource = u"Paper source";
    constexpr std::pair kManaged{u"Colors of the document", u"Managed by the program"},
        kPhotoPaper{kType, u"Advanced photo paper"}, kCorrected{u"Photo correction", u"Full"};
    const struct {
        const WCHAR* printer;
        std::vector<std::pair<const WCHAR*, const WCHAR*>> choices;
        const char *feature, *option;
    } cases[] = {
        // Boards and discs ask for their source.
        {kWide, {{kType, u"Rigid coated board"}, {kSize, u"A2"}}, "Paper source", "Sheet"},
        {kWidePostScript,
         {{kType, u"Rigid coated board"}, {kType, u"Rigid photo board"}},
         "Paper source",
         "Sheet"},
        {kPhoto,
         {{kSize, u"A6"},
          {kSource, u"Photo tray"},
          {kType, u"Printable disc"},
          {kType, u"Transfer paper for discs"}},
         "Paper source",
         "Main tray"},
        {kPhoto,
         {kManaged, kPhotoPaper, kCorrected, {u"Print quality group", u"Best"}},
         "Photo correction",
         "Full"},
        {kInk, {kManaged, kPhotoPaper, kCorrected, {u"Print quality", u"Best"}}, "Photo correction", "Full"},
    };
    // The choices are made one after the other in one sheet, and the state at the end counts. In
    // the first case the board asks for Sheet, and A2, chosen after it, must not bring back the
    // source from before.
    for (const auto& test : cases)
        PageSheet(test.printer).show([&](HWND opened, HWND) {
            takeSheet(opened);
            for (const auto& [list, entry] : test.choices)
                EXPECT_TRUE(page_tests::choose(currentPage(sheet), list, entry)) << platform::toUtf8(entry);
            EXPECT_EQ(chosenOptions()[test.feature], test.option) << platform::toUtf8(test.printer);
            EXPECT_TRUE(click(sheet, IDCANCEL));
        });
}

// Each of these can't be had on this printer as it is, and neither has to do with the other.
TEST_F(AnyOrder, WhatIsInConflictWithOthersStaysBesideAChoice) {
    PageSheet(kWide).show([&](HWND opened, HWND) {
        takeSheet(opened);
        EXPECT_TRUE(page_tests::choose(currentPage(sheet), u"Paper surface", u"Glossy"));
        EXPECT_TRUE(page_tests::choose(currentPage(sheet), u"Drawings go to", u"The folder"));
        // Looked at after the second choice, which has a conflict of its own and mustn't sweep
        // this one away with it.
        EXPECT_EQ(chosenOptions()["Paper surface"], "Glossy");
        EXPECT_TRUE(click(sheet, IDCANCEL));
    });
}

TEST_F(AnyOrder, NothingChangesWhatAnAdministratorLocked) {
    const unsigned walks = wantedWalks();
    constexpr WCHAR kPrinter[] = u"Quorvane Officeline C640 PS";
    constexpr WCHAR kLocks[] = u"KFGLockData\\Printing";
    struct Lock {
        const WCHAR* feature;
        const char* item;
    };
    // Each lock has two names: the one under which it is stored for the printer, and the one that
    // the item has on the sheet.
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
        // Empty during the first sheet, so the check for locks passes there without looking. That
        // sheet fills it with all options, and then those that weren't locked are taken out.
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
                // With nothing changed the button is greyed and the click fails; that is accepted,
                // but a click that fails on a usable button isn't.
                EXPECT_TRUE(click(sheet, platform::testing::kApplyButton) || !canApply(currentPage(sheet)));
                expectLocksKept();
                if (decided.empty()) decided = chosenOptions();
                EXPECT_TRUE(click(sheet, IDOK));
            });
        };
        use(4);
        std::set<std::string> locked;
        for (int count = 0; count < 3; ++count) {
            // Three draws, which may meet the same feature twice; the set then holds fewer names.
            const Lock& lock = kFeatures[any(std::size(kFeatures))];
            ASSERT_TRUE(writePrinterText(printer.get(), kLocks, lock.feature, u"Lock"));
            locked.insert(lock.item);
            story += std::string("LOCK ") + lock.item + ", ";
        }
        std::erase_if(decided, [&](const auto& each) { return !locked.contains(each.first); });
        // First eight choices against the locks, then the sheet once more without a choice, as a
        // locked option must also outlast confirming and opening.
        use(8);
        use(0);
    }
}
}  // namespace
