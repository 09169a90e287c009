/*
 * Runs settings pages in real dialog windows and checks how a table of rows ties controls to
 * printer options, settings fields or functions. The fixture holds the printer and the sheet that
 * the pages of a test share; open() builds a dialog and hands the page object to
 * Page::pageProcedure. Tests then click, type and send property sheet notifications, and compare
 * the controls with the settings. SamplePage notes which hooks were called and in what order,
 * while FreePage rebuilds its rows as a value changes.
 */
#include "sheets/page.h"

#include <commctrl.h>
#include <gmock/gmock.h>

#include "kernel/machine.h"
#include "preview/preview_renderer.h"
#include "resources/page_controls.h"
#include "testing/core.h"
#include "testing/dialog_builder.h"
#include "testing/windows.h"
#include "windows/window_tools.h"

using platform::testing::click;
using testing::ElementsAre;

namespace {
// The numbers run on from 100 and appear in expected texts, such as "chosen 103" for kQuiet. A new
// name belongs at the end, or those texts no longer match.
enum Control : int {
    kMedia = 100,
    kMediaLabel,
    kStaple,
    kQuiet,
    kOrder,
    kScale,
    kScaleSpin,
    kBorders,
    kMore,
    kNote,
    kSides,
    kCode
};

// Several options are here to be left out of what a page shows: Blank has a name of one space, and
// HelpIndex is no choice. Folding has nothing but HelpIndex, so its row has nothing to offer.
// Quiet printing and Film exclude each other, which gives the drawing test its conflict.
constexpr char kPrinter[] = R"(
*ModelName: "Test"
*Feature: MediaType { *Role: MEDIA_TYPE *Option: Blank " " { *Id: 1 } *Option: Plain "Plain" { *Id: 2 }
  *Option: Film "Film" { *Id: 3 } *Option: Photo "Photo" { *Id: 256 } *DefaultOption: Plain }
*Feature: Stapling { *Option: Off "Off" *Option: One "One" *Option: HelpIndex "?" }
*Feature: Folding { *Option: HelpIndex "?" }
*Switch: ZVQuietPrinting "Quiet"
*InvalidCombination: (ZVQuietPrinting.TRUE, MediaType.Film)
)";

/// One row of each kind.
constexpr SettingRow kRows[] = {
    {.control = kMedia, .label = kMediaLabel, .text = 5936, .item = DMPUB_MEDIATYPE},
    {.control = kStaple, .feature = Feature::Stapling, .help = 77},
    {.control = kQuiet,
     .text = RowText::ofFeature(),
     .kind = RowKind::Check,
     .feature = Feature::QuietPrinting},
    {.control = kOrder, .kind = RowKind::Radio, .field = &PrivateDevmode::pageOrderIndex, .value = 2},
    {.control = kScale,
     .kind = RowKind::Number,
     .field = &PrivateDevmode::scalePercent,
     .minimum = 25,
     .maximum = 400,
     .partner = kScaleSpin},
    {.control = kBorders,
     .kind = RowKind::Slider,
     .field = &PrivateDevmode::pageBorders,
     .maximum = 9,
     .isEnabled = [](const CZVUiContext& sheet) { return sheet.workingSettings.pageOrderIndex == 2; }},
    {.control = kMore, .kind = RowKind::Button},
    {.control = kNote, .kind = RowKind::Text, .feature = Feature::Folding},
};

// The hooks append to heard, so a test can compare both the calls and their order. The two flags
// let a test decide whether the page may be left and see whether it reported a change.
class SamplePage : public Page {
public:
    using Page::Page;
    std::vector<std::string> heard;
    bool mayLeave = true;
    // Mutable because tellWhetherChanged is const and still has to note its result.
    mutable bool canApply = false;
    using Page::helpTopic;
    // Left empty because open() creates the window from a template of its own.
    DialogTemplate dialogTemplate() const override { return {}; }

protected:
    std::span<const SettingRow> rows() const override { return kRows; }
    void changeEntries(const SettingRow& row, ListEntries& entries) const override {
        // The entry stands for no option of the feature. Choosing it leads to onOwnEntry with -5
        // and not to onChosen.
        if (row.control == kStaple) entries.push_back({u"As the sky says", -5});
    }
    void onOwnEntry(const SettingRow&, int value) override {
        heard.push_back("own " + std::to_string(value));
    }
    void onChosen(const SettingRow& row) override {
        heard.push_back("chosen " + std::to_string(row.control));
    }
    void onButton(int) override { heard.push_back("button"); }
    void onActivate() override { heard.push_back("activate"); }
    void tellWhetherChanged() const override { canApply = hasChangedRows(); }
    bool onLeave() override { return mayLeave; }
    bool onApply() override {
        heard.push_back("apply");
        return true;
    }
};

class Pages : public testing::Test {
protected:
    void SetUp() override {
        sheet.core = printer.block();
        // A value between the row's limits of 25 and 400, which the tests expect to see first and
        // to stay while a number is incomplete.
        sheet.workingSettings.scalePercent = 100;
        sheet.workingSettings.pagesPerSheetCode = 1;
    }
    void TearDown() override { platform::useMachineFolder({}); }

    HWND open(Page& page) {
        const auto dialog = platform::testing::DialogBuilder(u"Page", 200, 200, WS_POPUP | WS_VISIBLE)
                                .label(u"?", kMediaLabel, 5, 5, 60)
                                .add(u"ComboBox", u"", kMedia, 70, 5, 80, 60, CBS_DROPDOWNLIST | WS_TABSTOP)
                                .add(u"ComboBox", u"", kStaple, 70, 25, 80, 60, CBS_DROPDOWNLIST | WS_TABSTOP)
                                .button(u"?", kQuiet, 5, 45, 100, BS_AUTOCHECKBOX)
                                .button(u"Back to front", kOrder, 5, 60, 100, BS_AUTORADIOBUTTON)
                                .edit(kScale, 5, 75, 40)
                                .add(UPDOWN_CLASSW, u"", kScaleSpin, 45, 75, 10, 14)
                                .add(TRACKBAR_CLASSW, u"", kBorders, 5, 95, 100, 20)
                                .button(u"More", kMore, 5, 120)
                                .label(u"Folded", kNote, 5, 140, 60)
                                .add(u"ComboBox", u"", kSides, 70, 140, 80, 60, CBS_DROPDOWNLIST | WS_TABSTOP)
                                .edit(kCode, 5, 160, 40)
                                .button(u"", IDC_BTN_PREVIEW_PORT, 100, 100, 80, BS_OWNERDRAW)
                                .button(u"", IDC_BTN_PREVIEW_LAND, 100, 100, 80, BS_OWNERDRAW)
                                .build();
        // A property sheet passes this record with WM_INITDIALOG, and the page's pointer travels
        // in its lParam. The record is a local variable, so the procedure can use it only while
        // the window is being created.
        PROPSHEETPAGEW record{};
        record.lParam = reinterpret_cast<LPARAM>(&page);
        // The member is overwritten at every call, so control() looks in the window opened last. A
        // test with two pages has to keep the returned handles.
        return window = CreateDialogIndirectParamW(nullptr, dialog.data(), nullptr, Page::pageProcedure,
                                                   reinterpret_cast<LPARAM>(&record));
    }
    static LONG_PTR notify(HWND page, UINT code) {
        const NMHDR notification{page, 0, code};
        SendMessageW(page, WM_NOTIFY, 0, reinterpret_cast<LPARAM>(&notification));
        // A dialog procedure's return value just says whether it handled the message; the answer
        // to a notification is left in DWLP_MSGRESULT.
        return GetWindowLongPtrW(page, DWLP_MSGRESULT);
    }
    HWND control(int id) const { return GetDlgItem(window, id); }
    /// In place of what the field holds.
    void type(int field, std::u16string_view text) const {
        SetFocus(control(field));
        // From 0 to -1 selects the whole text, so the first letter typed replaces it.
        SendMessageW(control(field), EM_SETSEL, 0, -1);
        platform::testing::type(text);
    }
    std::vector<std::u16string> entries(int id) const {
        std::vector<std::u16string> texts;
        // The loop ends at the first index for which comboText has no text, so an empty list gives
        // an empty vector.
        for (int i = 0; const auto text = comboText(control(id), i); ++i) texts.push_back(*text);
        return texts;
    }

    // Declared before the sheet, whose core refers to this object's block, so that it is destroyed
    // after the sheet.
    platform::PrinterOptions printer = platform::PrinterOptions::fromText(kPrinter);
    CZVUiContext sheet;
    HWND window = nullptr;
};

TEST_F(Pages, ATableFillsAPage) {
    SamplePage page(sheet, SheetPage::PaperQuality);
    ASSERT_TRUE(open(page));
    EXPECT_EQ(platform::testing::textOf(window, kMediaLabel), u"Document Size");
    // Blank is missing, which makes Plain entry 0 and Film entry 1.
    EXPECT_THAT(entries(kMedia), ElementsAre(u"Plain", u"Film", u"Photo"));
    // HelpIndex is left out, and the page's own entry follows the options of the printer.
    EXPECT_THAT(entries(kStaple), ElementsAre(u"Off", u"One", u"As the sky says"));
    EXPECT_EQ(platform::testing::textOf(window, kQuiet), u"Quiet");
    EXPECT_EQ(platform::testing::textOf(window, kScale), u"100");
    // The row's condition asks for a pageOrderIndex of 2, which nobody has chosen yet.
    EXPECT_FALSE(IsWindowEnabled(control(kBorders)));
    EXPECT_FALSE(IsWindowVisible(control(kNote)));
    EXPECT_EQ(page.helpTopic(kStaple), 77);
    DestroyWindow(window);
}

TEST_F(Pages, ChoicesReachTheSettings) {
    SamplePage page(sheet, SheetPage::PaperQuality);
    ASSERT_TRUE(open(page));
    ASSERT_TRUE(platform::testing::chooseEntry(window, kMedia, u"Photo"));
    ASSERT_TRUE(platform::testing::chooseEntry(window, kStaple, u"As the sky says"));
    ASSERT_TRUE(click(window, kQuiet));
    ASSERT_TRUE(click(window, kOrder));
    ASSERT_TRUE(click(window, kMore));
    // The own entry and the button have hooks of their own, so neither leaves a "chosen" for its
    // control.
    EXPECT_THAT(page.heard, ElementsAre("chosen 100", "own -5", "chosen 103", "chosen 104", "button"));
    EXPECT_EQ(printer.chosen("MediaType"), "Photo");
    // The own entry changes no option, so the list has to go back from it to Off, the option still
    // in force.
    EXPECT_EQ(printer.chosen("Stapling"), "Off");
    EXPECT_EQ(
        comboText(control(kStaple), static_cast<int>(SendMessageW(control(kStaple), CB_GETCURSEL, 0, 0))),
        u"Off");
    EXPECT_EQ(printer.chosen("ZVQuietPrinting"), "TRUE");
    // The radio button stores its row's value, 2. The slider depends on the same field and must be
    // enabled without the page being opened again.
    EXPECT_EQ(sheet.workingSettings.pageOrderIndex, 2);
    EXPECT_TRUE(IsWindowEnabled(control(kBorders)));
    DestroyWindow(window);
}

TEST_F(Pages, ANumberCountsWhenItIsComplete) {
    SamplePage page(sheet, SheetPage::PaperQuality);
    ASSERT_TRUE(open(page));
    // 9 is below the minimum of 25 but may be the start of 90, so the setting keeps its 100 while
    // the page already reports a change.
    type(kScale, u"9");
    EXPECT_EQ(sheet.workingSettings.scalePercent, 100);
    EXPECT_TRUE(page.canApply);  // already now
    // Typed without the fixture's helper, which would select the 9 and replace it. The field now
    // holds 90, and moving the focus ends the entry.
    platform::testing::type(u"0");
    SetFocus(control(kMore));
    EXPECT_EQ(sheet.workingSettings.scalePercent, 90);
    type(kScale, u"7");
    // Leaving the page ends the entry too, though the focus stays in the field. 7 is raised to the
    // minimum, 25, in the setting and in the text.
    notify(window, PSN_KILLACTIVE);
    EXPECT_EQ(sheet.workingSettings.scalePercent, 25);
    EXPECT_EQ(platform::testing::textOf(window, kScale), u"25");
    // The setting is 25 already, so correcting 7 changes nothing in it. The text must be put right
    // all the same.
    type(kScale, u"7");
    SetFocus(control(kMore));
    EXPECT_EQ(platform::testing::textOf(window, kScale),
              u"25");  // though nothing changes
    DestroyWindow(window);
}

/// Settings that no option or field holds: a page asks functions, and takes words.
class FreePage : public Page {
public:
    using Page::hasChangedRows;
    using Page::Page;
    DialogTemplate dialogTemplate() const override { return {}; }
    // The rows' functions capture nothing, so what they read and write has to be static. These
    // values outlive a page, and a test sets the starting side itself.
    static inline int sides = 0, choices = 0;
    static inline std::u16string code;

protected:
    void makeRows() override {
        // The whole table is assigned anew, so a code row from an earlier state doesn't remain.
        // With takesAgain, choosing the entry that is already selected calls choose once more.
        table = {{.control = kSides,
                  .read = [](const CZVUiContext&) { return std::optional(sides); },
                  .choose = [](CZVUiContext&, int value) { sides = value, ++choices; },
                  .choices = kSidesOffered,
                  .takesAgain = true}};
        // Only who prints on both sides is asked for a code.
        if (sides == 2)
            table.push_back(
                {.control = kCode,
                 .kind = RowKind::Words,
                 .words = {.read = [](const CZVUiContext&) { return code; },
                           .write = [](CZVUiContext&, const std::u16string& words) { code = words; },
                           .takes = [](WCHAR letter) { return letter >= u'0' && letter <= u'9'; },
                           .longest = 4}});
    }
    std::span<const SettingRow> rows() const override { return table; }
    void onChosen(const SettingRow& row) override {
        // The code row depends on the side just chosen. makeRows assigns the table in which row
        // can lie, so row isn't used after this call.
        if (row.control == kSides) renewRows();
    }

private:
    // The first number of a choice is the value given to choose: "Both sides" sets sides to 2,
    // which brings in the code row.
    static constexpr ListChoice kSidesOffered[] = {{1, {-1, u"One side"}}, {2, {-1, u"Both sides"}}};
    std::vector<SettingRow> table;
};

TEST_F(Pages, SettingsOfNoOptionAreReadAndChosenByFunctions) {
    FreePage::sides = 1;
    FreePage page(sheet, SheetPage::Finishing);
    ASSERT_TRUE(open(page));
    EXPECT_FALSE(page.hasChangedRows());
    ASSERT_TRUE(platform::testing::chooseEntry(window, kSides, u"Both sides"));
    ASSERT_TRUE(platform::testing::chooseEntry(window, kSides, u"Both sides"));
    EXPECT_EQ(FreePage::choices, 2);
    EXPECT_TRUE(page.hasChangedRows());
    // Applying makes the present values the ones that later changes are measured against.
    notify(window, PSN_APPLY);
    EXPECT_FALSE(page.hasChangedRows());

    // The letters are refused and the digits 1, 2, 3, 4 and 5 pass, but the row takes four at the
    // longest, so 1234 remains.
    type(kCode, u"a12b345");
    EXPECT_EQ(platform::testing::textOf(window, kCode), u"1234");
    EXPECT_TRUE(page.hasChangedRows());
    // Words are held in the field until the page is left, though they count as a change at once.
    EXPECT_EQ(FreePage::code, u"");
    notify(window, PSN_KILLACTIVE);
    EXPECT_EQ(FreePage::code, u"1234");

    // What isn't asked any more does nothing, and the rest knows how it began.
    ASSERT_TRUE(platform::testing::chooseEntry(window, kSides, u"One side"));
    // With one side there is no code row, so this 9 stays in the control and isn't written. When
    // the row returns, the field is filled from the stored 1234.
    type(kCode, u"9");
    notify(window, PSN_KILLACTIVE);
    EXPECT_EQ(FreePage::code, u"1234");
    // Both sides were applied above, so one side differs from that state even after the rows were
    // rebuilt.
    EXPECT_TRUE(page.hasChangedRows());
    ASSERT_TRUE(platform::testing::chooseEntry(window, kSides, u"Both sides"));
    EXPECT_EQ(platform::testing::textOf(window, kCode), u"1234");
    DestroyWindow(window);
}

TEST_F(Pages, AnythingStartedOverIsShownAnew) {
    SamplePage page(sheet, SheetPage::PaperQuality);
    ASSERT_TRUE(open(page));
    ASSERT_TRUE(printer.choose("MediaType", "Film"));
    // Both values change behind the page's back, and the controls learn of it when the page is
    // activated.
    sheet.workingSettings.scalePercent = 50;
    notify(window, PSN_SETACTIVE);
    EXPECT_EQ(comboText(control(kMedia), static_cast<int>(SendMessageW(control(kMedia), CB_GETCURSEL, 0, 0))),
              u"Film");
    EXPECT_EQ(platform::testing::textOf(window, kScale), u"50");
    DestroyWindow(window);
}

TEST_F(Pages, TheLastOneShownAppliesForAll) {
    SamplePage first(sheet, SheetPage::PaperQuality), second(sheet, SheetPage::Colour);
    // This is the number expected in highestActivatedPage below, although the first page is
    // activated again after the second.
    second.position = 1;
    const HWND firstWindow = open(first);
    const HWND secondWindow = open(second);
    ASSERT_TRUE(firstWindow && secondWindow);

    notify(firstWindow, PSN_SETACTIVE);
    notify(secondWindow, PSN_SETACTIVE);
    notify(firstWindow, PSN_SETACTIVE);
    first.mayLeave = false;
    // A nonzero answer to PSN_KILLACTIVE keeps the property sheet on the page, so it is the
    // opposite of what onLeave returns.
    EXPECT_TRUE(notify(firstWindow, PSN_KILLACTIVE));
    first.mayLeave = true;
    EXPECT_FALSE(notify(firstWindow, PSN_KILLACTIVE));
    EXPECT_EQ(notify(firstWindow, PSN_APPLY), PSNRET_NOERROR);
    EXPECT_EQ(notify(secondWindow, PSN_APPLY), PSNRET_NOERROR);
    EXPECT_EQ(sheet.highestActivatedPage, 1);
    // Two activations are heard for the first page and one for the second, but one apply for each.
    EXPECT_THAT(first.heard, ElementsAre("activate", "activate", "apply"));
    EXPECT_THAT(second.heard, ElementsAre("activate", "apply"));
    DestroyWindow(firstWindow);
    DestroyWindow(secondWindow);
}

TEST_F(Pages, ADrawnEntryCarriesTheSignOfItsConflict) {
    SamplePage page(sheet, SheetPage::PaperQuality);
    // Chosen before the page opens, so Film conflicts from the start and Plain doesn't.
    ASSERT_TRUE(printer.choose("ZVQuietPrinting", "TRUE"));
    ASSERT_TRUE(open(page));
    sheet.warningIcon = Icon(LoadIconW(nullptr, IDI_WARNING));
    const HDC screen = GetDC(window);
    const MemoryContext memory(CreateCompatibleDC(screen));
    // Made from the window's context, because a new memory context holds a monochrome bitmap and
    // would yield one without colours.
    const Bitmap bitmap(CreateCompatibleBitmap(screen, 120, 32));
    ReleaseDC(window, screen);
    std::vector<int> painted;
    // Declared last of the three, so the bitmap is deselected before it and the context are
    // destroyed.
    const SelectedObject selected(memory.get(), bitmap.get());
    for (const UINT entry : {0u, 1u}) {  // Plain, Film
        DRAWITEMSTRUCT draw{.CtlID = kMedia, .itemID = entry, .hDC = memory.get(), .rcItem = {0, 0, 120, 32}};
        SendMessageW(window, WM_DRAWITEM, kMedia, reinterpret_cast<LPARAM>(&draw));
        int& dark = painted.emplace_back();
        // Counts the pixels that differ from the window's background in the left 24 columns, along
        // the middle of the 32 rows. Plain must leave them blank, and the sign has to colour more
        // than five for Film.
        for (int x = 0; x < 24; ++x) dark += GetPixel(memory.get(), x, 16) != GetSysColor(COLOR_WINDOW);
    }
    // LoadIconW returns a shared icon that must not be destroyed, so the owner gives it up before
    // its end.
    sheet.warningIcon.release();  // the system's own
    EXPECT_EQ(painted[0], 0);
    EXPECT_GT(painted[1], 5);
    DestroyWindow(window);
}

TEST_F(Pages, AWindowWithoutItsObjectIsLeftAlone) {
    const HWND stray =
        CreateWindowExW(0, u"Static", u"", WS_POPUP, 0, 0, 10, 10, nullptr, nullptr, nullptr, nullptr);
    // The procedure must cope with a message for which no page was ever attached, and answer that
    // it wasn't handled.
    EXPECT_FALSE(Page::pageProcedure(stray, WM_COMMAND, 0, 0));
    DestroyWindow(stray);
}
}  // namespace
